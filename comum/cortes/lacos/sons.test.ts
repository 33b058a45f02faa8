/*
 * Puts sounds that differ in length, origin and captions on tracks beside a film, and checks which
 * of them `sonsLongosDe` takes for songs or long narrations.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador } from '../../projeto.ts';
import { sonsLongosDe } from './sons.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('songs are told by what made them, by their captions, and by the length of their files', () => {
  const som = (caminho: string, saida: number, campos: object = {}): object => ({
    caminho,
    saida,
    ...campos,
  });
  const { trilhas } = normalizar({
    trilhas: [
      { clipes: [som('filme', 60, { mudo: true })] },
      ...[
        [som('trazida', 40)],
        [som('cortada', 8, { _duracaoArquivo: 180 })],
        [som('curta', 9, { _feito: 'composto' })],
        [som('tema', 9, { _simplesMusica: true })],
        [som('frase', 9)],
        [som('narrada', 40, { _feito: 'narrado' })],
        [som('gravada', 40, { _feito: 'gravado' })],
        [som('ouvida', 40)],
        [som('sino', 1)],
        [som('filme', 60)],
        [som('primeira', 10), som('segunda', 40, { inicio: 10 })],
      ].map((clipes) => ({ tipo: 'audio', clipes })),
      { tipo: 'texto', textos: [{ texto: 'oi', inicio: 0, fim: 1, _ouvidaEm: 'ouvida' }] },
    ],
  });
  const longos = [...sonsLongosDe({ trilhas })].map(({ caminho }) => caminho);
  // cortada is heard for 8 seconds, but its file lasts 180, and that decides. segunda is as long
  // as trazida, yet counts as a voice, because it follows one on its track without a pause.
  assert.deepEqual(longos, ['trazida', 'cortada', 'curta', 'tema']);
});
