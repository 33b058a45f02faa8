/*
 * Pins the pose arithmetic of single words, and of the box behind the spoken one, to fixed
 * numbers. A helper takes a style from the shared table, poses one sample word in a 1000×600 frame
 * with text size 80, and rounds the result. Whole poses are compared, so a field that an entrance
 * sets unexpectedly fails as well.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ESTILOS } from '../../../comum/legendas.ts';
import { type Pose, poseDaPalavra, poseDaTarja } from './poses.ts';

/** The third word of a card that starts at 0: lit from 1 s to 2 s, and spoken for 0.4 s. */
function pose(id: string, t: number, texto = 'CASA'): Pose | null {
  const estilo = ESTILOS[id];
  assert.ok(estilo && 'motor' in estilo);
  const palavra = { de: 1, ate: 2, dita: 0.4, texto, indice: 2 };
  return arredondado(poseDaPalavra(estilo, palavra, { t, inicio: 0, S: 80, L: 1000, A: 600 }));
}

/**
 * The trip through JSON also drops undefined fields and turns -0 into 0, both of which the strict
 * comparison would count as differences; null passes unchanged.
 */
const arredondado = <T>(valor: T): T =>
  JSON.parse(JSON.stringify(valor, (_, um) => (typeof um === 'number' ? Number(um.toFixed(3)) : um)));

const REPOUSO = { escala: 1, sx: 1, sy: 1, opacidade: 1, giro: 0, dx: 0, dy: 0 };

test('each entry poses the spoken word by its own curve', () => {
  // Here `u` counts from the moment the word lights up at 1 s. For `preencher`, 0.1 s of the 0.4 s
  // spoken uncovers 0.25.
  const casos: [estilo: string, u: number, esperada: Partial<Pose>][] = [
    ['adesivo', 0, { escala: 0.694, opacidade: 0 }],
    ['salto', 0, { escala: 1.49 }],
    ['virar', 0, { escala: 1.08, sy: 0.04, opacidade: 0 }],
    ['digitar', 0.1, { recorte: { forma: 'esquerda', fracao: 0.5 } }],
    ['preencher', 0.1, { recorte: { forma: 'esquerda', fracao: 0.25 }, sobreParada: true }],
    ['cascata', 0, { escala: 1.1 }],
    ['tarja', 0, { naTarja: true }],
    ['girar', 0, { escala: 0.88, giro: -25, opacidade: 0 }],
    ['queda', 0, { escala: 1.1, dy: -270 }],
    ['queda', 0.4, { escala: 1.1, sx: 1.054, sy: 0.925 }],
    ['varrer', 0.11, { escala: 1.08, dx: 43.75 }],
    ['pulsar', 1 / 8.8, { escala: 1.166 }],
    ['piscar', 0.06, { escala: 1.08, opacidade: 0.25 }],
    ['piscar', 0.5, { escala: 1.08 }],
    ['cortina', 0.125, { escala: 1.08, recorte: { forma: 'cortina', fracao: 0.875 } }],
    ['iris', 0.125, { escala: 1.08, recorte: { forma: 'iris', fracao: 0.875 } }],
    ['persiana', 0.15, { escala: 1.08, recorte: { forma: 'persiana', fracao: 0.5 } }],
    ['gigante', 0, { escala: 2.42, giro: -6, opacidade: 0 }],
    ['carimbar', 0, { escala: 1.792, giro: 8 }],
    ['bolha', 0, { escala: 0.022 }],
    ['extrusao', 0.25, { escala: 1.1, sombra: 8 }],
    ['eco', 0.3, { escala: 1.1, fantasma: { escala: 1.76, opacidade: 0.4 } }],
    ['brilho', 0.25, { escala: 1.1, feixe: 0.5 }],
    ['letras', 0.055, { escala: 1.1, letras: [0.872, 0.504, 0, 0] }],
  ];
  for (const [id, u, esperada] of casos)
    assert.deepEqual(pose(id, 1 + u), { ...REPOUSO, ...esperada }, `${id} after ${u} s`);
  // Typing time follows the letter count: a lone letter is hidden at 0.11 s and whole at 0.13 s.
  assert.deepEqual(
    [1.11, 1.13].map((t) => pose('digitar', t, 'É')?.recorte?.fracao),
    [0, 1],
  );
});

test('a word rests before and after its time, but for the styles in which it is yet to come', () => {
  const ids = Object.keys(ESTILOS).filter((id) => 'motor' in ESTILOS[id]!);
  const ocultas = (t: number): string[] => ids.filter((id) => !pose(id, t));
  // In `cascata` each word waits by its index from the card's start, so the third is still missing
  // at 0.13 s but half faded in at 0.18 s.
  assert.deepEqual(ocultas(0.13), ['acumular', 'digitar', 'cascata']);
  assert.deepEqual(ocultas(0.99), ['acumular', 'digitar']);
  assert.deepEqual(pose('cascata', 0.18), { ...REPOUSO, escala: 0.76, opacidade: 0.5 });
  // The end of the window is exclusive: at exactly 2 s the word already rests.
  for (const id of ids) assert.deepEqual(pose(id, 2), REPOUSO, id);
});

test('the box grows on the first word and slides on to the next, on another line too', () => {
  const primeira = { cx: 100, cy: 50, largura: 200, altura: 90 };
  const segunda = { cx: 400, cy: 150, largura: 100, altura: 90 };
  // Growth starts at 0.7 about a fixed centre: 200 × 0.7 = 140 and 90 × 0.7 = 63.
  assert.deepEqual(arredondado(poseDaTarja(primeira, undefined, 0)), {
    ...primeira,
    largura: 140,
    altura: 63,
  });
  assert.deepEqual(arredondado(poseDaTarja(segunda, primeira, 0)), primeira);
  assert.deepEqual(arredondado(poseDaTarja(segunda, primeira, 0.18)), segunda);
});
