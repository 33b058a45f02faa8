/*
 * Runs a table of small tracks through `planejar` and compares the chains of pieces it returns,
 * number by number. Each case gives starts and lengths in seconds and expects whole frames, so it
 * pins rounding, gaps, overlaps and transitions together.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe } from '../../../../comum/projeto.ts';
import { planejar } from './plano.ts';

/**
 * `dura` is no part of the project's clip here: `planejar` takes lengths as a second list, matched
 * to the clips by position.
 */
type Clipe = { inicio: number; dura: number; transicao?: string; transicaoDuracao?: number };

/**
 * Set on the earlier clip, since `planejar` reads a transition from the piece before; on the last
 * clip of a chain it changes nothing.
 */
const fade = (transicaoDuracao: number) => ({ transicao: 'fade', transicaoDuracao });

/** Chains of pieces: the clip's place, its first frame, its frames, its head, its transition's frames. */
const CASOS: { nome: string; clipes: Clipe[]; fps?: number; pedacos: number[][][] }[] = [
  {
    nome: 'a gap of a hundredth is none, one of five hundredths is',
    clipes: [
      { inicio: 0, dura: 4 },
      { inicio: 4.01, dura: 1 },
      { inicio: 5.06, dura: 1 },
    ],
    pedacos: [
      [
        [0, 0, 120, 0, 0],
        [1, 120, 30, 0, 0],
      ],
      [[2, 152, 30, 0, 0]],
    ],
  },
  {
    nome: 'cuts between frames add up to the timeline, not to the sum of rounded clips',
    clipes: [
      { inicio: 0, dura: 0.47 },
      { inicio: 0.47, dura: 0.47 },
      { inicio: 0.94, dura: 0.47 },
      { inicio: 1.41, dura: 0.47 },
    ],
    pedacos: [
      [
        [0, 0, 14, 0, 0],
        [1, 14, 14, 0, 0],
        [2, 28, 14, 0, 0],
        [3, 42, 14, 0, 0],
      ],
    ],
  },
  {
    // Which is a hair less than 17.65 s, where its captions end.
    nome: 'a clip whose length was subtracted ends on the frame on which the film ends',
    clipes: [{ inicio: 0, dura: 108.57 - 90.92 }],
    pedacos: [[[0, 0, 530, 0, 0]]],
  },
  {
    // The film lasts 7.06 s, and its last frame begins at 7.04 s.
    nome: 'so does one behind a ramp, whose end is no whole millisecond',
    clipes: [{ inicio: 0, dura: 7.059794 }],
    fps: 25,
    pedacos: [[[0, 0, 177, 0, 0]]],
  },
  {
    nome: 'a transition takes at most 0.8 of the shorter clip, and its first frame stands in for what it lacks',
    clipes: [
      { inicio: 0, dura: 4, ...fade(0.4) },
      { inicio: 4, dura: 0.3 },
    ],
    fps: 25,
    pedacos: [
      [
        [0, 0, 100, 0, 0],
        // 0.24 s before the end of the earlier clip.
        [1, 94, 14, -6, 6],
      ],
    ],
  },
  {
    nome: 'overlap beyond a transition, or without one, is cut from the head of the later clip',
    clipes: [
      { inicio: 0, dura: 2, ...fade(0.4) },
      { inicio: 1, dura: 2 },
      { inicio: 2.5, dura: 2, ...fade(1) },
    ],
    pedacos: [
      [
        [0, 0, 60, 0, 0],
        [1, 48, 42, 18, 12],
        [2, 90, 45, 15, 0],
      ],
    ],
  },
  {
    nome: 'a clip behind a longer one is never seen, and the longer one goes on to its own end',
    clipes: [
      { inicio: 0, dura: 10, ...fade(1) },
      { inicio: 2, dura: 2, transicao: 'corte' },
      { inicio: 10, dura: 2 },
    ],
    pedacos: [
      [
        [0, 0, 300, 0, 0],
        [2, 270, 90, -30, 30],
      ],
    ],
  },
];

// In the overlap case at 30 fps, the first clip ends at frame 60 and its fade takes 12, so the
// second piece begins at 48. Its clip starts at frame 30, hence 18 frames off its head, and 42 are
// left until 90.
test('where each picture of a track stands', async (t) => {
  for (const { nome, clipes, fps = 30, pedacos } of CASOS) {
    await t.test(nome, () => {
      // Order must stay as in the table, because `indice` in the expected rows counts every clip,
      // even one that is never seen.
      const prontos = clipes.map(({ dura: _, ...clipe }) => normalizarClipe(clipe));
      const planejados = planejar(
        prontos,
        clipes.map(({ dura }) => dura),
        fps,
      );
      // A plain cut has a null `passagem` and counts as 0 frames. Which transition was chosen
      // isn't compared, only its length.
      assert.deepEqual(
        planejados.map((corrente) =>
          corrente.map(({ indice, inicio, quadros, cabeca, passagem }) => [
            ...[indice, inicio, quadros, cabeca],
            passagem?.quadros ?? 0,
          ]),
        ),
        pedacos,
      );
    });
  }
});
