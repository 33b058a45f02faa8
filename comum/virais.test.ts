/*
 * Checks cortesNoFilme, with the falaNoFilme that feeds it, on a film that skips seconds 4 to 7 of
 * its file. Each result is read back as one string of length and words, so an empty one means that
 * no cut came back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe, TRILHA_PADRAO } from './projeto.ts';
import { cortesNoFilme, falaNoFilme } from './virais.ts';

test('what the film plays too little of is not offered, and the rest is told as it is played', () => {
  const clipes = [
    [0, 4, 0],
    [7, 20, 4],
  ].map(([entrada, saida, inicio]) => normalizarClipe({ caminho: 'fala', entrada, saida, inicio }));
  const fala = falaNoFilme({ trilhas: [{ ...TRILHA_PADRAO, clipes }] }, 'fala', new Map());
  // Of 2 to 12 the film plays 2 to 4 and 7 to 12: 7 s, without the words 4 and 6. Of 3.5 to 9 it
  // plays 2.5 s, less than half of 5.5.
  const casos: [de: number, ate: number, minDur: number, fica: string][] = [
    [8, 18, 8, '10 s: 8 10 12 14 16'],
    [2, 12, 8, '7 s: 2 8 10'],
    [0, 7, 10, '4 s: 0 2'],
    [3.5, 9, 12, ''],
    [4, 7, 3, ''],
  ];
  for (const [de, ate, minDur, fica] of casos) {
    const palavras = Array.from({ length: 15 }, (_, i) => ({ texto: `${2 * i}`, de: 2 * i, ate: 2 * i + 1 }));
    const ditas = palavras.filter((palavra) => palavra.de >= de && palavra.ate <= ate);
    const texto = ditas.map((dita) => dita.texto).join(' ');
    const corte = { de, ate, dur: ate - de, pontos: 50, motivos: [], texto, palavras: ditas };
    const lidos = cortesNoFilme([corte], fala, minDur).map((um) => `${um.dur} s: ${um.texto}`);
    assert.equal(lidos.join(), fica, `${de}-${ate}`);
  }
});
