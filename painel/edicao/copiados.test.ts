/*
 * Builds small films in memory, runs the real copy, paste and removal functions on them, and
 * compares where the clips end up. Each test sets the shared mode to Simple first, since pasting
 * and cutting out read it. The functions change the project in place, so every step starts from
 * what the step before left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cortarNoFilme, sobreporNaPausa } from '../../comum/cortes.ts';
import { type Clipe, criarNormalizador, fimDoClipe } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { colarEm, copiadosDe, recortadosDe } from './copiados.ts';
import { removerComTudo } from './ripple.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('a copy of a shot is one of its own: with it goes its sentence alone', () => {
  APP.modo = 'simples';
  const nomes = ['mar', 'rua', 'sol'];
  const projeto = normalizar({
    trilhas: [
      { id: 'v', clipes: nomes.map((um, i) => ({ caminho: `${um}.png`, inicio: 4 * i, congelar: 4 })) },
      {
        id: 'a',
        tipo: 'audio',
        clipes: nomes.map((um, i) => ({ caminho: `${um}.m4a`, inicio: 4 * i, saida: 3 })),
      },
    ],
  });
  const [filme, vozes] = projeto.trilhas as [(typeof projeto.trilhas)[0], (typeof projeto.trilhas)[0]];
  const tirar = (clipe: Clipe): void => removerComTudo(projeto, [{ trilha: filme, clipe }], () => null);
  tirar(filme.clipes[0]!);
  // Looked up after the first removal, when "sol" starts at 4 on both tracks. Its offset is then
  // 0, and pasting at 8 puts both copies right behind the last shot, which runs from 4 to 8.
  const par = [filme, vozes].map((trilha) => ({ trilha, clipe: trilha.clipes.at(-1)! }));
  colarEm(projeto, copiadosDe(par), 8);
  assert.equal(vozes.clipes.length, 3);
  tirar(filme.clipes.at(-1)!);
  const ficam = [filme, vozes].map(({ clipes }) =>
    clipes.map(({ caminho, inicio }) => `${caminho} ${inicio}`),
  );
  assert.deepEqual(ficam, [
    ['rua.png 0', 'sol.png 4'],
    ['rua.m4a 0', 'sol.m4a 4'],
  ]);
});

test('no black comes before a pasted piece of a talk with transitions when its pause is cut', () => {
  APP.modo = 'simples';
  const silencio = { quieto: [{ inicio: 0, fim: 9 }], ditas: null };
  // Index 1 is the middle piece, which dissolves into the next; index 2 is the last, which only
  // gets dissolved into.
  for (const qual of [1, 2]) {
    const projeto = normalizar({
      trilhas: [
        {
          clipes: [0, 1, 2].map((i) => ({
            caminho: 'a.mp4',
            inicio: 2 * i,
            entrada: 3 * i,
            saida: 3 * i + 2,
            transicao: i < 2 ? 'dissolver' : 'corte',
          })),
        },
      ],
    });
    const [trilha] = projeto.trilhas as [(typeof projeto.trilhas)[0]];
    const [um, dois, tres] = trilha.clipes as [Clipe, Clipe, Clipe];
    // The pieces use seconds 0–2, 3–5 and 6–8 of the source, so each cut has an unused second to
    // overlap in.
    for (const [a, b] of [
      [um, dois],
      [dois, tres],
    ] as const)
      sobreporNaPausa(projeto, { a, b }, { segundos: 0.4, silencioDe: () => silencio }, () => {});

    const alvo = [{ trilha, clipe: trilha.clipes[qual]! }];
    // Copied before the removal, while the clip still has its place among its neighbours.
    const recortados = recortadosDe(projeto, alvo);
    removerComTudo(projeto, alvo, () => null);
    const fim = Math.max(...trilha.clipes.map(fimDoClipe));
    const { clipe } = colarEm(projeto, recortados, fim)[0]!;
    const trechos = [{ inicio: clipe.entrada + 0.3, fim: clipe.saida! }];
    cortarNoFilme(projeto, { trilha, clipe, trechos });
    const [antes, colado] = trilha.clipes.slice(-2) as [Clipe, Clipe];
    assert.equal(colado.inicio, fimDoClipe(antes), `${qual}`);
  }
});
