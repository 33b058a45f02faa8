/*
 * Checks which text track is picked for new captions. The tracks are normalised first and the
 * chosen one is taken from that result, because `indexOf` finds the answer by identity.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Cartela, criarNormalizador, normalizarTexto } from '../projeto.ts';
import { trilhaDasLegendas } from './na-trilha.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

const legenda = (inicio: number): Cartela =>
  normalizarTexto({ texto: 'dito', inicio, fim: inicio + 1, origem: 'srt' });

test('captions join those that are there, and go to an empty track if they would lie over them', () => {
  const titulo = normalizarTexto({ texto: 'título', inicio: 0, fim: 9 });
  const primeiras = [legenda(1), legenda(2)];
  // Captions at 2.9 and 4 share only 0.1 of their 2 seconds with those up to 3, so they join them.
  // At 1.2 and 2.2 they share 1.8, more than half, and take the empty track.
  const casos: [trilhas: Cartela[][], novas: Cartela[], escolhida: number, destino: number][] = [
    [[[titulo], []], primeiras, 0, 0],
    [[[titulo], primeiras, []], [legenda(3)], 0, 1],
    [[primeiras, []], [legenda(2.9), legenda(4)], 0, 0],
    [[[titulo], [], primeiras], [legenda(1.2), legenda(2.2)], 0, 1],
    [[primeiras, [titulo]], [legenda(1.2)], 1, 0],
    // A phrase over single words.
    [[primeiras, []], [{ ...legenda(1), fim: 3 }], 0, 1],
    [[primeiras, [legenda(1)]], [legenda(3)], 1, 1],
  ];
  for (const [textos, novas, escolhida, destino] of casos) {
    const { trilhas } = normalizar({ trilhas: textos.map((uns) => ({ tipo: 'texto', textos: uns })) });
    assert.equal(trilhas.indexOf(trilhaDasLegendas(trilhas, novas, trilhas[escolhida]!)), destino);
  }
  const tipo = 'texto';
  // Captions on a hidden track don't count as seen, so the chosen track is kept.
  const { trilhas } = normalizar({ trilhas: [{ tipo, textos: primeiras, oculta: true }, { tipo }] });
  assert.equal(trilhaDasLegendas(trilhas, [legenda(3)], trilhas[1]!), trilhas[1]);
});
