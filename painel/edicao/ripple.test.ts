/*
 * Checks where clips land, and which transitions they keep, after a removal, a trim or a change of
 * speed. Tracks are written as short strings of places, edited through the ripple functions, and
 * read back as starts, places or transitions. The functions read the ripple switch, and some the
 * project, from the shared `APP`, so a test sets what it depends on before it edits.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ajustarCrossfades } from '../../comum/crossfades.ts';
import { type Clipe, fimDoClipe, normalizarClipe, TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { comRipple, comRippleDaTomada, removerComRipple } from './ripple.ts';

/** From "0-5 6-8": where each clip begins and ends. */
function trilhaCom(lugares: string, campos: Partial<Clipe> = {}): Trilha {
  // The length goes into `saida`, so at normal speed a clip fills exactly the place that was
  // written for it.
  const clipes = lugares.split(' ').map((lugar) => {
    const [inicio = 0, fim = 0] = lugar.split('-').map(Number);
    return normalizarClipe({ caminho: 'a.mp4', inicio, saida: fim - inicio, ...campos });
  });
  return { ...TRILHA_PADRAO, clipes };
}

const inicios = ({ clipes }: Trilha) => clipes.map(({ inicio }) => inicio);

/** With the length of those that an overlap set. */
const transicoes = ({ clipes }: Trilha) =>
  clipes.map((c) => c.transicao + (c._crossfadeAuto ? ` ${c.transicaoDuracao}` : '')).join(', ');

test('a removal takes the gap before the clip along, and keeps the one after it', () => {
  // In the first row the gaps are 0, 1 and 2, so without the middle clip the last one lands at 5 +
  // 2 = 7. In the fifth, gaps of 0.03 and an overlap of 0.03 count as touching and close, while
  // the gap of 0.04 is kept: 7.94 + 2.03 + 0.04 = 10.01. In the last, the fourth clip moves to
  // 9.5, ahead of the second at 10, and the new gap of 5 puts the fifth at 20.5.
  const casos: [lugares: string, indices: number[], ripple: boolean, inicios: number[]][] = [
    ['0-5 6-8 10-12', [1], true, [0, 7]],
    ['0-5 6-8 10-12', [1], false, [0, 10]],
    ['2-5 6-8', [0], true, [1]],
    ['0-5 4-8 9-10', [0], true, [0, 5]],
    ['0.03-5 5.03-8 7.97-10 10.04-12 12-13', [4], true, [0, 4.97, 7.94, 10.01]],
    ['0-5 6-8 10-12 15-16 20-21', [1, 3], true, [0, 7, 13]],
    // The third was laid over the second to replace it.
    ['0-4 4-8 4.3-8.3 8-12', [1], true, [0, 4, 8]],
    ['0-4 4-8 4.1-7.1 8-12', [1], true, [0, 4, 7]],
    // The fourth overtakes the second when the third goes, and the gaps are others from then on.
    ['0-9 10-10.5 10.5-15 14-20 20-21', [1, 2], true, [0, 9.5, 20.5]],
  ];
  for (const [lugares, indices, ripple, esperados] of casos) {
    APP.ripple = ripple;
    const trilha = trilhaCom(lugares);
    // As after the drags that laid them there.
    ajustarCrossfades(trilha);
    removerComRipple(
      trilha,
      indices.map((indice) => trilha.clipes[indice]!),
    );
    assert.deepEqual(inicios(trilha), esperados, lugares);
  }
});

test('a track closes up alone, but for sounds whose picture is locked', () => {
  APP.ripple = true;
  // Each character of `grupos` belongs to the clip at the same position, and a dash leaves that
  // clip unlinked.
  const ligados = (tipo: Trilha['tipo'], lugares: string, grupos: string): Trilha => {
    const trilha = trilhaCom(lugares);
    for (const [i, clipe] of trilha.clipes.entries()) if (grupos[i] !== '-') clipe.grupo = grupos[i]!;
    return { ...trilha, tipo };
  };
  const encurtar = (som: Trilha) => comRipple(som, () => Object.assign(som.clipes[1]!, { saida: 1 }));
  const tirar = (som: Trilha) => removerComRipple(som, [som.clipes[1]!]);
  // With the film locked, the linked sounds stay at 0, 4 and 12. After the shortening, the two
  // unlinked ones count on from 8, where the second sound used to end; after the removal, they
  // follow the first from 4.
  const casos: [trancada: boolean, editar: (som: Trilha) => unknown, inicios: number[]][] = [
    [false, encurtar, [0, 4, 5, 7, 9]],
    [false, tirar, [0, 4, 6, 8]],
    [true, encurtar, [0, 4, 8, 10, 12]],
    [true, tirar, [0, 4, 6, 12]],
  ];
  for (const [trancada, editar, esperados] of casos) {
    const filme = { ...ligados('video', '0-4 4-8 12-14', 'abc'), trancada };
    const som = ligados('audio', '0-4 4-8 8-10 10-12 12-14', 'ab--c');
    // The locked groups are looked up in `APP.projeto`, so the tracks must be in it before the
    // edit. It stays set for the tests below, whose groups have other names.
    APP.projeto = { ...APP.projeto, trilhas: [filme, som] };
    editar(som);
    assert.deepEqual(inicios(som), esperados, `${editar.name}, ${trancada}`);
  }
});

test('a change of speed moves what follows, and rounding does not add up along the track', () => {
  APP.ripple = true;
  const trilha = trilhaCom('1-2 2-3 3-4 4-5 4.5-6');
  comRipple(trilha, () => {
    for (const clipe of trilha.clipes.slice(0, 3)) clipe.velocidade = 3;
  });
  // Each of the first three clips now lasts a third of a second. Adding up lengths rounded to
  // 0.333 would put the fourth at 1.999 instead of 2. The last keeps its overlap of 0.5.
  assert.deepEqual(inicios(trilha), [1, 1.333, 1.667, 2, 2.5]);
});

test('where nobody thinks of tracks, the speed of a separated sound moves the films behind it, too', () => {
  // A letter after a place is the clip's link group. `depois` holds the film's places and then the
  // sound's, and the last number says how many sounds, from the first on, change speed.
  type Caso = [
    filmes: string,
    sons: string,
    rapidez: number,
    depois: string[],
    ripple?: boolean,
    sons?: number,
  ];
  // In the first row the sound at double speed takes 3 s, its film shrinks with it, and the
  // unlinked film behind moves from 6 to 3.
  const casos: Caso[] = [
    ['0-6g 6-12', '0-6g', 2, ['0-3 3-9', '0-3']],
    ['0-6g 6-12', '0-6g', 0.5, ['0-12 12-18', '0-12']],
    ['0-6g 6-12h', '0-4g 6-12h', 0.5, ['0-12 12-18', '0-8 12-18']],
    // The blade has cut the film alone, or the sound alone.
    ['0-3g 3-6 6-8', '0-6g', 2, ['0-1.5 1.5-3 3-5', '0-1.5 1.5-3']],
    ['0-6g 6-8', '0-3g 3-6', 2, ['0-1.5 1.5-4.5 4.5-6.5', '0-1.5 1.5-4.5']],
    // The middle of the film is gone, and what it said is still heard, at its own speed.
    ['0-4g 8-12 12-14', '0-12g', 2, ['0-2 6-8 8-10', '0-2 2-6 6-8']],
    ['0-2g 4-6 6-8', '0-6g', 2, ['0-1 4-5 6-8', '0-1 1-3 4-5'], false],
    // The middle sound has no film of its own.
    ['0-5g 6-12h', '0-5g 5-6g 6-12h', 2, ['0-2.5 3-6', '0-2.5 2.5-3 3-6'], true, 3],
  ];
  for (const [filmes, sons, velocidade, depois, ripple = true, quantos = 1] of casos) {
    APP.ripple = ripple;
    const [video, som] = [filmes, sons].map((lugares, i) => {
      // The group letters have to go before the places are parsed, or an end such as `6g` would
      // not be a number.
      const trilha = trilhaCom(lugares.replace(/[gh]/g, ''), { mudo: i === 0 });
      for (const [j, lugar] of lugares.split(' ').entries()) {
        const clipe = trilha.clipes[j]!;
        const grupo = /[gh]/.exec(lugar)?.[0];
        // File time is made equal to timeline time, so clips of the same stretch are in step, as
        // pieces of one recording are. The end is worked out before the assignment changes
        // `entrada`.
        Object.assign(clipe, { entrada: clipe.inicio, saida: fimDoClipe(clipe) }, grupo && { grupo });
      }
      return { ...trilha, tipo: i ? 'audio' : 'video' } as Trilha;
    }) as [Trilha, Trilha];
    const clipes = som.clipes.slice(0, quantos);
    comRippleDaTomada({ trilhas: [video, som] }, { trilha: som, clipes }, (clipe) => {
      clipe.velocidade = velocidade;
    });
    // Read from the tracks and not from `clipes`, since the edit may split a sound: the fourth row
    // starts with one and ends with two.
    const lugares = [video, som].map(({ clipes }) =>
      clipes.map((clipe) => `${clipe.inicio}-${fimDoClipe(clipe)}`).join(' '),
    );
    assert.deepEqual(lugares, depois, `${filmes} / ${sons}`);
  }
});

test('an overlap is a crossfade, and only a transition that an overlap set goes with it', () => {
  const automatica = { transicao: 'dissolver', _crossfadeAuto: true };
  // An overlap of 0.08 s still makes a fade, of 0.1, while 0.079 is too little and takes an
  // automatic transition back to a cut. Seven seconds of overlap give only 2. A chosen `dissolver`
  // takes the length of its overlap and stays where there is none.
  const casos: [lugares: string, campos: Partial<Clipe>, transicoes: string][] = [
    ['0-4 3.92-8 7.5-12', {}, 'fade 0.1, fade 0.5, corte'],
    ['0-10 3-13', {}, 'fade 2, corte'],
    ['0-1 0-4', {}, 'fade 0.8, corte'],
    ['0-4 3-8 9-10', { transicao: 'dissolver' }, 'dissolver 1, dissolver, dissolver'],
    ['0-4 3.921-8', automatica, 'corte, corte'],
  ];
  for (const [lugares, campos, esperadas] of casos) {
    const trilha = trilhaCom(lugares, campos);
    ajustarCrossfades(trilha);
    assert.equal(transicoes(trilha), esperadas);
  }
});

test('a removal takes back the dissolve into the clip that left, and looks at no other seam', () => {
  // In the third row the last clip keeps its overlap of 0.5 and now lies over the first, which
  // gives a new fade. Without ripple it stays at 7.5, far from the first clip's end at 4, and the
  // seam is a cut.
  const casos: [lugares: string, removido: number, ripple: boolean, transicoes: string][] = [
    ['0-4 3-8', 1, true, 'corte'],
    ['0-4 3-8 8-12', 1, true, 'corte, corte'],
    ['0-4 3-8 7.5-12', 1, true, 'fade 0.5, corte'],
    ['0-4 3-8 7.5-12', 1, false, 'corte, corte'],
    ['0-4 3-8 7.5-12', 0, true, 'fade 0.5, corte'],
  ];
  for (const [lugares, removido, ripple, esperadas] of casos) {
    APP.ripple = ripple;
    const trilha = trilhaCom(lugares);
    ajustarCrossfades(trilha);
    removerComRipple(trilha, [trilha.clipes[removido]!]);
    assert.equal(transicoes(trilha), esperadas, lugares);
  }
  // After a chosen one, the next clip takes the place of the one that left.
  for (const [lugares, esperados, campos] of [
    ['0-4 4-8 7.5-12', [0, 4]],
    ['0-4 5-8 7.5-12', [0, 4]],
    ['0-4 3-8 7.5-12', [0, 3]],
    // As its separated sound does, which has no chosen one.
    ['0-4 4-8 7.5-12', [0, 3.5], { grupo: 'g' }],
  ] as const) {
    APP.ripple = true;
    // The crossfades are not adjusted first here, so `dissolver` counts as chosen and not as set
    // by an overlap.
    const trilha = trilhaCom(lugares, { transicao: 'dissolver', ...campos });
    removerComRipple(trilha, [trilha.clipes[1]!]);
    assert.deepEqual(inicios(trilha), esperados, lugares);
  }
  // The first two clips overlap but still have a cut, as no adjustment has run. Removing the third
  // must not turn that seam into a fade.
  const comCorteSeco = trilhaCom('0-4 3-8 8-12');
  removerComRipple(comCorteSeco, [comCorteSeco.clipes[2]!]);
  assert.equal(transicoes(comCorteSeco), 'corte, corte');
});

test('the transitions of a locked track are left as they are', () => {
  // The overlap of one second would become a crossfade on a track that is not locked.
  const trilha = { ...trilhaCom('0-4 3-8', { transicao: 'corte' }), trancada: true };
  ajustarCrossfades(trilha);
  assert.equal(trilha.clipes[0]?.transicao, 'corte');
});
