/*
 * Checks how far a new framing spreads from the clip that gets it, and when a second value turns
 * into a motion. Projects go through `normalizar`, then the selection and the needle are set by
 * hand in the shared `APP` and `TL`, which the framing functions read, so each case must set them
 * before it calls.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizar } from '../../motor/lib/filme/projeto.ts';
import { APP } from '../app/estado.ts';
import { TL } from '../timeline/estado.ts';
import { comecarAEnquadrar, definirEnquadramento } from './enquadrar-juntos.ts';

test('a value goes to all selected clips that stand, and a whole framing to the pieces of a take that stood alike', () => {
  // With `entrada` 0, 2 and 4 the pieces start at 0, 1 and 2 and last a second each: back to back
  // in the film, with a second of the file left out between them.
  const pedaco = (entrada: number, rotacao: number) => {
    return {
      caminho: 'fala.mp4',
      inicio: entrada / 2,
      entrada,
      saida: entrada + 1,
      chaves: [{ t: 0, rotacao }],
    };
  };
  const trilha = () => {
    const outros = [
      { caminho: 'foto.jpg', inicio: 10, congelar: 2, chaves: [{ t: 0, rotacao: 1 }] },
      { caminho: 'praia.mp4', inicio: 12, saida: 2, chaves: [{ t: 0, rotacao: 1 }, { t: 2 }] },
    ];
    const clipes = [pedaco(0, 1), pedaco(2, 1), pedaco(4, 2), ...outros];
    APP.projeto = normalizar({ trilhas: [{ id: 'v', clipes }] });
    APP.selecaoMultipla = clipes.map((_, indice) => ({ trilha: 'v', tipo: 'clipe', indice }));
    TL.cursor = 0.5;
    return APP.projeto.trilhas[0]!;
  };
  // One "scale rotation" pair per key: the beach clip's '1 1, 1 0' are its two keys, the second
  // filled with defaults. Having two, it counts as moving and is passed over.
  const quadros = ({ clipes }: ReturnType<typeof trilha>) =>
    clipes.map(({ chaves }) => chaves?.map(({ escala, rotacao }) => `${escala} ${rotacao}`).join(', '));

  const doPainel = trilha();
  definirEnquadramento({ trilha: doPainel, c: doPainel.clipes[0]! }, 'escala', 2);
  assert.deepEqual(quadros(doPainel), ['2 1', '2 1', '2 2', '2 1', '1 1, 1 0']);
  // Elsewhere in the same clip, the next value is still meant for all of them, and begins no motion in this one.
  doPainel.clipes[0]!.chaves![0]!._momento = 0.5;
  // The moment 0.5 was noted by the first call, so it is the group of several clips that makes it
  // forgotten here.
  TL.cursor = 0.1;
  definirEnquadramento({ trilha: doPainel, c: doPainel.clipes[0]! }, 'escala', 3);
  assert.deepEqual(quadros(doPainel), ['3 1', '3 1', '3 2', '3 1', '1 1, 1 0']);

  const doPalco = trilha();
  const [c] = doPalco.clipes;
  // Who stood alike is settled now, while the scale is still 1; after the change the second piece
  // would no longer match.
  const levarJuntos = comecarAEnquadrar({ trilha: doPalco, c: c! });
  c!.chaves![0]!.escala = 3;
  levarJuntos();
  assert.deepEqual(quadros(doPalco), ['3 1', '3 1', '1 2', '1 1', '1 1, 1 0']);
});

test('values at two moments begin a motion, but not where the film was opened anew between them', () => {
  for (const [reabertas, esperadas] of [
    [0, '1: 2, 3: 3'],
    [1, '3: 3'],
  ] as const) {
    const clipes = [{ caminho: 'foto.jpg', congelar: 5 }];
    APP.projeto = normalizar({ trilhas: [{ id: 'v', clipes }] });
    // A group would drop the first moment in both cases.
    APP.selecaoMultipla = [];
    const [trilha] = APP.projeto.trilhas;
    const [c] = trilha!.clipes;
    TL.cursor = 1;
    definirEnquadramento({ trilha: trilha!, c: c! }, 'escala', 2);
    // Moments are noted under this number, so the key made at 1 is no longer recognised and the
    // value at 3 replaces it.
    APP.abertura += reabertas;
    TL.cursor = 3;
    definirEnquadramento({ trilha: trilha!, c: c! }, 'escala', 3);
    assert.equal(c!.chaves?.map(({ t, escala }) => `${t}: ${escala}`).join(', '), esperadas);
  }
});
