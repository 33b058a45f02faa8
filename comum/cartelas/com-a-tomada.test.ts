/*
 * Gives two neighbouring cards to `acabarComATomada` and compares their ends. The film has ana's
 * take in two clips up to 2 s and bia's after it; only the audio track changes between the cases.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador, normalizarTexto } from '../projeto.ts';
import { acabarComATomada } from './com-a-tomada.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('the last word of a take ends with it, also where its sound goes on, and a narration waits for its next sentence', () => {
  const tomada = (caminho: string, inicio: number, saida: number) => ({ caminho, inicio, saida });
  const video = { tipo: 'video', clipes: [tomada('ana', 0, 1), tomada('ana', 1, 1), tomada('bia', 2, 3)] };
  // BOLO ends at 2 with ana's picture, or at 2.4 where her separated sound lasts longer. A voice
  // without a picture sets no limit, so 2.8 stays.
  const casos: [som: Record<string, unknown>[], ouvidaEm: string, fim: number][] = [
    [[], 'ana', 2],
    [[tomada('ana', 1, 1.4)], 'ana', 2.4],
    [[tomada('voz', 0, 2)], 'voz', 2.8],
  ];
  for (const [clipes, _ouvidaEm, fim] of casos) {
    const projeto = normalizar({ trilhas: [video, { tipo: 'audio', clipes }] });
    const cartelas = [
      normalizarTexto({ texto: 'BOLO', inicio: 1.5, fim: 2.8, _ouvidaEm }),
      normalizarTexto({ texto: 'OI', inicio: 2.8, fim: 4, _ouvidaEm: 'bia' }),
    ];
    assert.deepEqual(
      acabarComATomada(projeto, cartelas).map((uma) => uma.fim),
      [fim, 4],
      _ouvidaEm,
    );
  }
});
