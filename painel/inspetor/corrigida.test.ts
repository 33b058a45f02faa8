/*
 * Plays typing into a card's field through `ditasPara` and checks what comes of it: when the
 * card's first word is said, and which corrections the project notes. Each test has an `escrever`
 * that merges the result into the card, so its calls build on each other and their order counts.
 * The first passes a new copy of the card each time, the second the same one throughout, which
 * makes it a single visit.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acompanharFilme, riscadoNosCortes } from '../../comum/cartelas.ts';
import { normalizarClipe, normalizarTexto, TRILHA_PADRAO } from '../../comum/projeto.ts';
import { ditasPara } from './corrigida.ts';

test('a word that was moved from one card to the next is the one that goes when it is struck', () => {
  // At double speed, from second 10 of the file on: "quero ver se" until 1.2, and "você vem" until 2.
  const clipe = normalizarClipe({ caminho: 'a.mp4', entrada: 10, saida: 14, velocidade: 2 });
  // Counted from the card's start, hence negative: "se" at -0.4 is second 0.8 of the timeline, and
  // 10 + 0.8 × 2 = 11.6 in the file.
  const vizinhas = [
    { texto: 'ver', de: -0.8, ate: -0.4 },
    { texto: 'se', de: -0.4, ate: 0 },
  ];
  const palavras = [
    { texto: 'você', de: 0, ate: 0.4 },
    { texto: 'vem', de: 0.4, ate: 0.8 },
  ];
  const cartela = normalizarTexto({
    texto: 'VOCÊ VEM',
    inicio: 1.2,
    fim: 2,
    palavras,
    _ouvidaEm: 'a.mp4',
    _ouvidaAos: 12.4,
  });
  const filme = { ...TRILHA_PADRAO, clipes: [clipe] };
  const escrever = (texto: string): number | undefined => {
    Object.assign(cartela, ditasPara(texto, { ...cartela }, vizinhas, { trilhas: [filme] }), { texto });
    return cartela._ouvidaAos;
  };
  // Taking the word in moves the start from 12.4 to 11.6, and giving it back restores 12.4.
  assert.deepEqual(['SE VOCÊ VEM', 'VOCÊ VEM', 'SE VOCÊ VEM'].map(escrever), [11.6, 12.4, 11.6]);

  const texto = { ...TRILHA_PADRAO, tipo: 'texto' as const, textos: [cartela] };
  const fala = { palavras: [{ texto: 'se', de: 11.6, ate: 12.4 }], mantidas: [0] };
  const riscado = riscadoNosCortes([{ clipe, fala }]);
  // Called while the track still holds the whole clip; the function it returns runs after the cut.
  const levar = acompanharFilme({ trilhas: [filme, texto] });
  // The cut takes out 11.6 to 12.4. The first piece lasts (11.6 - 10) / 2 = 0.8, where the second
  // begins, and so does "VOCÊ".
  filme.clipes = [
    { ...clipe, saida: 11.6 },
    { ...clipe, inicio: 0.8, entrada: 12.4 },
  ];
  levar(new Map([[clipe, filme.clipes]]), riscado);
  assert.deepEqual(
    texto.textos.map(({ texto, inicio }) => [texto, inicio]),
    [['VOCÊ VEM', 0.8]],
  );
});

test('one visit to a field is one correction, whatever was typed on the way', () => {
  const palavras = ['Oi', 'gente'].map((texto, i) => ({ texto, ouvida: texto, de: i, ate: i + 1 }));
  const cartela = normalizarTexto({ texto: 'Oi gente', inicio: 0, fim: 2, palavras, _ouvidaEm: 'a.mp4' });
  const clipes = [normalizarClipe({ caminho: 'a.mp4', saida: 2 })];
  // Lies outside the card's two seconds, so each step must leave it alone.
  const doAgente = { inicio: 9, fim: 10, texto: 'Ana' };
  const projeto = {
    trilhas: [{ ...TRILHA_PADRAO, clipes, textos: [cartela] }],
    _escritas: { 'a.mp4': [doAgente] },
  };
  const antes = { ...cartela };
  const escrever = (texto: string): unknown => {
    Object.assign(cartela, ditasPara(texto, antes, [], projeto), { texto });
    return projeto._escritas['a.mp4'];
  };
  // Each call starts again from the notes as they were before the visit, so the two emptied words
  // leave no trace once the text is back.
  assert.deepEqual(escrever(''), [{ inicio: 0, fim: 1 }, { inicio: 1, fim: 2 }, doAgente]);
  assert.deepEqual(escrever('Oi povo'), [{ inicio: 1, fim: 2, texto: 'povo' }, doAgente]);
  assert.deepEqual(escrever('Oi gente'), [doAgente]);
});
