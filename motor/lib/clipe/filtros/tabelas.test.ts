/*
 * Guards the tables of looks and transitions: the order of their ids, and that FFmpeg accepts each
 * filter text. One graph draws all of them as tiles of 32 by 32 in a single row, of which one grey
 * frame is read back. Pixels of two hand-written transitions then show the direction in which they
 * open.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { exec } from '../../programas/ff.ts';
import { FILTROS_COR, MOVIMENTOS, TRANSICOES } from './tabelas.ts';

test('the tables keep their order, and the stock circle is not the hand-written one', () => {
  assert.deepEqual(Object.keys(FILTROS_COR), [
    'nenhum',
    'quente',
    'frio',
    'cinema',
    'tealorange',
    'vivido',
    'pastel',
    'vintage',
    'pb',
  ]);
  assert.equal(
    Object.keys(TRANSICOES).join(' '),
    'corte fade preto branco dissolver zoom desliza sobe cortina circulo borrao ' +
      'varredura abrir persiana mosaico barra circuloAbre',
  );
  assert.equal(
    Object.keys(MOVIMENTOS).join(' '),
    'nenhum aproximar afastar panDireita panEsquerda panCima panBaixo',
  );
  assert.deepEqual(TRANSICOES.circulo, { nome: 'Círculo', x: 'circleopen' });
});

test('FFmpeg draws every transition and every look', async () => {
  // `corte` and `nenhum` have no filter, so they get no tile.
  const transicoes = Object.values(TRANSICOES).filter(({ x }) => x);
  const looks = Object.values(FILTROS_COR).filter(({ f }) => f);
  const fonte = (cor: string): string => `color=c=${cor}:s=32x32:r=10:d=1,format=yuv420p`;
  const grafo = [
    ...transicoes.flatMap(({ x, expr }, i) => [
      `${fonte('black')}[a${i}]`,
      `${fonte('white')}[b${i}]`,
      `[a${i}][b${i}]xfade=transition=${x}:duration=1:offset=0${expr ? `:expr=${expr}` : ''}[r${i}]`,
    ]),
    ...looks.map(({ f }, i) => `${fonte('0x6080A0')},${f},format=yuv420p[r${transicoes.length + i}]`),
  ];
  const total = transicoes.length + looks.length;
  const entradas = Array.from({ length: total }, (_, i) => `[r${i}]`).join('');
  // At 10 frames a second, frame 5 is the middle of a transition of one second. Grey gives one
  // byte a pixel.
  grafo.push(`${entradas}hstack=inputs=${total},trim=start_frame=5:end_frame=6,setpts=0,format=gray[v]`);
  const pontos = await exec(
    [
      ...['-v', 'error', '-filter_complex_threads', '1', '-filter_complex', grafo.join(';')],
      ...['-map', '[v]', '-f', 'rawvideo', '-'],
    ],
    { encoding: 'buffer' },
  );
  assert.equal(pontos.length, total * 32 * 32);

  // Half-way: where the incoming picture, which is white, already shows.
  const claro = (id: string, x: number, y: number): boolean => {
    // Found by identity, as both lists hold the table's own objects; the position is also the
    // tile's number.
    const i = transicoes.indexOf(TRANSICOES[id]!);
    return pontos[y * total * 32 + i * 32 + x]! > 128;
  };
  // Half-way the circle's radius is 0.5 · 0.80 = 0.4 of the height: the centre lies at 0, the
  // corner at 0.71.
  assert.deepEqual([claro('circuloAbre', 16, 16), claro('circuloAbre', 0, 0)], [true, false]);
  assert.deepEqual([claro('varredura', 1, 1), claro('varredura', 30, 30)], [true, false]);
});
