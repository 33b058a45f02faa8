/*
 * Checks when an edit counts as having parted a sound from the picture it is linked to. The same
 * small film is built twice, as it was before the edit and as it is after, and `deixouVinculadas`
 * compares the two. Clips are matched by `_id`, so both builds must give the same ids.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, normalizarClipe, TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
import { deixouVinculadas } from './quem-ficou.ts';

type Campos = Partial<Clipe>;

/** A camera and its microphone, or two, cut at the first second. */
function filme(campos: { camera?: Campos; microfone?: Campos; outro?: Campos; trilha?: Partial<Trilha> }): {
  trilhas: Trilha[];
} {
  // Only the second piece takes the overrides. It starts at 1 on the timeline and at 1 in its
  // file, so untouched, both times agree.
  const pedacos = (caminho: string, segundo: Campos = {}): Clipe[] => [
    normalizarClipe({ _id: `${caminho}1`, caminho, grupo: 'g1', saida: 1 }),
    normalizarClipe({
      _id: `${caminho}2`,
      caminho,
      grupo: 'g2',
      inicio: 1,
      entrada: 1,
      saida: 9,
      ...segundo,
    }),
  ];
  return {
    trilhas: [
      { ...TRILHA_PADRAO, id: 'v', tipo: 'video', clipes: pedacos('camera', campos.camera) },
      {
        ...TRILHA_PADRAO,
        id: 'a',
        tipo: 'audio',
        clipes: pedacos('mic', campos.microfone),
        ...campos.trilha,
      },
      {
        ...TRILHA_PADRAO,
        id: 'b',
        tipo: 'audio',
        clipes: campos.outro ? pedacos('outro', campos.outro) : [],
      },
    ],
  };
}

test('a voice and its linked picture are parted when one moves alone, and only where they ran in step', () => {
  // Without `antes`, the film started out untouched. A camera start of 0.77 is a shift of 0.23 s,
  // well over the tolerance of 0.01, while the microphone stays. A start and an `entrada` of 2
  // with an end at 7 is only a trim: seconds 2 and 7 of the file still play when they did.
  const casos: [parte: boolean, depois: Parameters<typeof filme>[0], antes?: Parameters<typeof filme>[0]][] =
    [
      [true, { camera: { inicio: 0.77 } }],
      [true, { camera: { velocidade: 2 } }],
      [true, { microfone: { inicio: 0.77 } }],
      // What was trimmed off a beginning is closed.
      [true, { camera: { entrada: 2 } }],
      [false, {}],
      [false, { camera: { inicio: 0.77 }, microfone: { inicio: 0.77 } }],
      [false, { camera: { inicio: 2, entrada: 2, saida: 7 } }],
      [false, { camera: { inicio: 0.5 } }, { camera: { inicio: 0.77 } }],
      // The first of two microphones is cut like the camera before it.
      [
        false,
        { camera: { inicio: 0.77 }, microfone: { inicio: 0.77 }, outro: {} },
        { camera: { inicio: 0.77 }, outro: {} },
      ],
      [false, { camera: { inicio: 0.77 } }, { microfone: { mudo: true } }],
      [false, { camera: { inicio: 0.77 } }, { trilha: { trancada: true } }],
      [false, { camera: { inicio: 0.77 } }, { microfone: { grupo: 'outro' } }],
    ];
  for (const [parte, depois, antes = {}] of casos)
    assert.equal(deixouVinculadas(filme(antes), filme(depois)), parte, JSON.stringify([antes, depois]));
});
