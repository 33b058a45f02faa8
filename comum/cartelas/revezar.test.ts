/*
 * Builds a film of three overlapping clips with captions and a title on one text track, lets
 * revezarLegendas change the cards in place, and compares their times. The list is read in order
 * of start, since the cards are sorted at the end.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador } from '../projeto.ts';
import { revezarLegendas } from './revezar.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('where a captioned clip overlaps its neighbour, one caption is read at a time', () => {
  const legenda = (texto: string, inicio: number, fim: number, _ouvidaEm = 'fala.mp4') => ({
    texto,
    inicio,
    fim,
    _ouvidaEm,
    ritmo: 'rajada',
  });
  const projeto = normalizar({
    trilhas: [
      {
        clipes: [
          { caminho: 'fala.mp4', saida: 10 },
          { caminho: 'fala.mp4', inicio: 9.6, entrada: 20, saida: 30 },
          { caminho: 'outra.mp4', inicio: 19, saida: 5 },
        ],
      },
      {
        tipo: 'texto',
        textos: [
          legenda('um', 8, 10),
          { texto: 'Título', inicio: 9, fim: 12 },
          legenda('dois', 9.7, 12),
          legenda('três', 17, 19.6),
          legenda('quatro', 19.2, 21, 'outra.mp4'),
          // Who captions a clip twice wants to see both.
          legenda('cinco', 21, 23, 'outra.mp4'),
          legenda('five', 21, 23, 'outra.mp4'),
        ],
      },
    ],
  });
  const tempos = () => projeto.trilhas[1]!.textos.map(({ inicio, fim }) => `${inicio}-${fim}`);
  revezarLegendas(projeto);
  // The first caption ends at 9.7 and the third at 19.2, where one of the next clip begins. The
  // title overlaps two captions but is none itself, so all three keep sharing the screen.
  assert.deepEqual(tempos(), ['8-9.7', '9-12', '9.7-12', '17-19.2', '19.2-21', '21-23', '21-23']);
});
