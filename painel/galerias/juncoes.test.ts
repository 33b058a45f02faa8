/*
 * Checks how seams between clips are found and picked, and what laying a transition on one does to
 * the clips around it. Tracks are built from short strings of times, a seam is taken from
 * `juncoesDe`, `porTransicao` changes the clips in place, and the starts, ends and lengths that
 * result are compared. Since the clips are mutated, seams are looked up afresh before a further
 * transition is laid, and in several tests a step starts from what the step before left behind.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dividirClipeEm } from '../../comum/clipes.ts';
import { ajustarCrossfades, notarEscolha } from '../../comum/crossfades.ts';
import {
  type Clipe,
  fimDoClipe,
  normalizarClipe,
  normalizarTexto,
  TRILHA_PADRAO,
  type Trilha,
} from '../../comum/projeto.ts';
import { aoAlcance, emFoco, juncoesDe, porTransicao } from './juncoes.ts';

/** From "0-5 6-8": where each clip, or each card of a text track, begins and ends. */
function trilhaCom(lugares: string, campos: Partial<Trilha> = {}): Trilha {
  const trilha: Trilha = { ...TRILHA_PADRAO, id: 'v', clipes: [], textos: [], ...campos };
  for (const lugar of lugares.split(' ')) {
    // The clip's `saida` is its length, so "5-9" plays the file from its beginning for 4 s and not
    // from second 5. Tests that need footage before a clip's first frame set `entrada` themselves.
    const [inicio = 0, fim = 0] = lugar.split('-').map(Number);
    if (trilha.tipo === 'texto') trilha.textos.push(normalizarTexto({ texto: 'Oi', inicio, fim }));
    else trilha.clipes.push(normalizarClipe({ caminho: 'a.mp4', inicio, saida: fim - inicio }));
  }
  return trilha;
}

/**
 * Keeps the order of the array, so a comparison also notices when a track was sorted anew.
 */
const inicios = ({ clipes }: Trilha) => clipes.map(({ inicio }) => inicio);

test('clips of a video track have a seam where they overlap or leave at most 0.02 s', () => {
  // The clips are out of order on purpose, since seams are sought by start. The overlap of 5.015-8
  // and 7-9 is 1 s, so its seam is the middle, 7.5. The gap of 0.03 s after 11 gives none, nor
  // does the audio track.
  const trilhas = [trilhaCom('7-9 0-5 5.015-8 9.02-11 11.03-12'), trilhaCom('0-1 1-2', { tipo: 'audio' })];
  assert.deepEqual(
    juncoesDe(trilhas).map(({ t }) => t),
    [5, 7.5, 9],
  );
});

test('the seam in focus is after the selected clip, else before it, else nearest to the playhead', () => {
  // The gap from 6 to 8 leaves two seams, at 2 and 4. So clip 2 has only the one before it, clip 3
  // has none and falls back to the playhead, and -1 stands for no selection. At 3 both seams are
  // equally near and the first wins.
  const trilha = trilhaCom('0-2 2-4 4-6 8-9');
  const casos: [selecionado: number, agulha: number, emenda: number][] = [
    [1, 0, 4],
    [2, 0, 4],
    [3, 0, 2],
    [-1, 3, 2],
    [-1, 3.1, 4],
  ];
  for (const [selecionado, agulha, emenda] of casos)
    assert.equal(emFoco(juncoesDe([trilha]), trilha.clipes[selecionado], agulha)?.t, emenda);
});

test('a drop reaches a seam within 0.35 s or 10 px, and prefers the track under the pointer', () => {
  const juncoes = juncoesDe([trilhaCom('0-5 5-9'), trilhaCom('0-5.25 5.25-9', { id: 'cima' })]);
  // At 100 pixels a second 10 px are only 0.1 s, so 0.35 s decides; at 5 they are 2 s, which
  // reaches from 3.1 to 5. The track under the pointer wins even over an exact hit, but only with
  // a seam within reach: from 4.7 the one at 5.25 is too far.
  const casos: [t: number, escala: number, trilha: string, emenda: number | undefined][] = [
    [4.7, 100, 'v', 5],
    [4.6, 100, 'v', undefined],
    [3.1, 5, 'v', 5],
    [5, 100, 'cima', 5.25],
    [4.7, 100, 'cima', 5],
  ];
  for (const [t, escala, trilha, emenda] of casos)
    assert.equal(aoAlcance(juncoes, t, escala, trilha)?.t, emenda);
});

test('a transition takes the overlap there is, or makes its own', () => {
  // `antes` is what the first clip carried before. An overlap of 0.05 s is too small to take, so
  // `b` is pulled by the missing 0.35 s. Short clips cap the length at four fifths of the shorter
  // one: 0.3 s allows 0.24. A former length counts only if a transition was really there, so a
  // lone `transicaoDuracao` of 1 still gives 0.4.
  const casos: [lugares: string, antes: Partial<Clipe>, id: string, duracao: number, inicios: number[]][] = [
    ['0-5 5-9 10-11', {}, 'fade', 0.4, [0, 4.6, 9.6]],
    ['0-5 4.95-9', {}, 'fade', 0.4, [0, 4.6]],
    ['0-5 5.015-9', {}, 'fade', 0.4, [0, 4.615]],
    ['0-5 4.7-9', {}, 'fade', 0.3, [0, 4.7]],
    ['0-5 4.92-9', {}, 'fade', 0.1, [0, 4.92]],
    ['0-5 2-9', {}, 'fade', 2, [0, 2]],
    ['0-5 4-5.1', {}, 'fade', 0.88, [0, 4]],
    ['0-5 5-5.3', {}, 'fade', 0.24, [0, 4.76]],
    ['0-5 5-9', { transicaoDuracao: 1 }, 'zoom', 0.4, [0, 4.6]],
    ['0-5 5-9', { transicao: 'fade', transicaoDuracao: 1 }, 'zoom', 1, [0, 4]],
    ['0-5 5-6', { transicao: 'fade', transicaoDuracao: 2 }, 'zoom', 0.8, [0, 4.2]],
    ['0-5 5-9', { transicao: 'fade', transicaoDuracao: 1, _crossfadeAuto: true }, 'corte', 1, [0, 5]],
  ];
  for (const [lugares, antes, id, duracao, esperados] of casos) {
    const trilha = trilhaCom(lugares);
    const a = Object.assign(trilha.clipes[0]!, antes);
    porTransicao([trilha], juncoesDe([trilha])[0]!, id);
    assert.deepEqual(
      [a.transicao, a.transicaoDuracao, a._crossfadeAuto, inicios(trilha)],
      [id, duracao, undefined, esperados],
      lugares,
    );
  }
});

test('what was chosen for an overlap stays through the next drags, until the clips overlap otherwise', () => {
  const trilha = trilhaCom('0-5 4-9 9-12');
  const [a, b] = trilha.clipes as [Clipe, Clipe];
  const passa = (): string => `${a.transicao} ${a.transicaoDuracao}`;
  // Stands for the end of a drag: `b` lands at its new start, or where it was, and the crossfades
  // are adjusted again.
  const soltar = (inicio = b.inicio): string => {
    b.inicio = inicio;
    ajustarCrossfades(trilha);
    return passa();
  };
  const escolher = (id: string): void => porTransicao([trilha], juncoesDe([trilha])[0]!, id);
  escolher('desliza');
  a.transicaoDuracao = 0.5;
  notarEscolha(trilha, a);
  assert.equal(soltar(), 'desliza 0.5');
  escolher('corte');
  // A click may move a clip by a pixel.
  assert.deepEqual([soltar(), soltar(4.01)], ['corte 0.5', 'corte 0.5']);
  // An overlap of 1.5 s instead of 1 s voids the choice, and the automatic fade returns.
  assert.equal(soltar(3.5), 'fade 1.5');
  escolher('corte');
  // Once the clips have been apart the choice is forgotten, even when they come back to the very
  // same overlap.
  assert.deepEqual([soltar(6), soltar(3.5)], ['corte 1.5', 'fade 1.5']);

  escolher('corte');
  // The later half is now the one that overlaps `b`, so the choice must move to it and leave `a`.
  const metade = dividirClipeEm(a, 2);
  trilha.clipes.splice(1, 0, metade);
  soltar();
  assert.deepEqual([a._escolhidaEm, metade.transicao], [undefined, 'corte']);
});

test('a photo lasts longer for its transitions, and nothing else moves', () => {
  const trilha = trilhaCom('0-5 5-9 9-12');
  const vozes = trilhaCom('0-5 5-9 9-12', { tipo: 'audio' });
  const trilhas = [trilha, vozes];
  // The second one is a film that is heard.
  for (const i of [0, 2]) trilha.clipes[i]!.caminho = 'foto.jpg';
  // The rows run on the same tracks, one after the other. The photo lends 0.4 s at its end and
  // "corte" takes them back, from 5.4 to 5. The film at the second seam can't last longer, so
  // there the photo after it is pulled to 8.6, and "corte" doesn't undo that pull.
  const casos: [id: string, emenda: number, fim: number, inicios: number[]][] = [
    ['fade', 0, 5.4, [0, 5, 9]],
    ['zoom', 0, 5.4, [0, 5, 9]],
    ['corte', 0, 5, [0, 5, 9]],
    ['fade', 0, 5.4, [0, 5, 9]],
    ['fade', 1, 5.4, [0, 5, 8.6]],
    ['corte', 1, 5.4, [0, 5, 8.6]],
  ];
  for (const [id, emenda, fim, esperados] of casos) {
    porTransicao(trilhas, juncoesDe(trilhas)[emenda]!, id);
    assert.deepEqual(
      [fimDoClipe(trilha.clipes[0]!), inicios(trilha), inicios(vozes)],
      [fim, esperados, esperados],
      `${id} ${emenda}`,
    );
  }
});

test('a transition that lies in a pause is laid again with another length, and where an edge was trimmed', () => {
  const trilha = trilhaCom('0-3 3-6');
  const [a, b] = trilha.clipes as [Clipe, Clipe];
  // `b` now starts 5 s into its file, so it has earlier footage to give. Both the end of `a` and
  // the start of `b` lie in the pause from 2 to 6.
  Object.assign(b, { entrada: 5, saida: 8 });
  const silencio = { quieto: [{ inicio: 2, fim: 6 }], ditas: null };
  const por = (id: string): number[] => {
    porTransicao([trilha], juncoesDe([trilha])[0]!, id, () => silencio);
    return [a.saida!, b.inicio, b.entrada];
  };
  // Each side gives half of the length: 0.2 s more at the end of `a`, 0.2 s earlier for `b`,
  // around the seam at 3.
  assert.deepEqual(por('fade'), [3.2, 2.8, 4.8]);
  a.transicaoDuracao = 0.8;
  assert.deepEqual(por('zoom'), [3.4, 2.6, 4.6]);
  // The trimmed end becomes the new seam. With 0.8 s the transition reaches 0.4 s to each side of
  // 2.4, so `a` ends at 2.8 and `b` starts at 2.
  Object.assign(a, { saida: 2.4 });
  b.inicio = 1.6;
  assert.deepEqual(por('fade'), [2.8, 2, 4.6]);
});

test('short clips in a row are all seen between their transitions', () => {
  const meios = '0-0.5 0.5-1 1-1.5 1.5-2';
  // A middle clip of 0.5 s keeps half of itself for its other cut, so the result is the same in
  // whichever order the seams are filled.
  const casos: [lugares: string, emendas: number[], duracoes: number[], inicios: number[]][] = [
    [meios, [0, 1, 2], [0.25, 0.25, 0.25], [0, 0.25, 0.5, 0.75]],
    [meios, [1, 0, 2], [0.25, 0.25, 0.25], [0, 0.25, 0.5, 0.75]],
    // What the transition before has taken is gone, and the last clip has no other cut.
    ['0-5 4.9-5.4 5.4-9', [0, 1], [0.1, 0.4], [0, 4.9, 5]],
  ];
  for (const [lugares, emendas, duracoes, esperados] of casos) {
    const trilha = trilhaCom(lugares);
    for (const i of emendas) porTransicao([trilha], juncoesDe([trilha])[i]!, 'fade');
    // The transition belongs to the clip before the seam, so the last clip has none to measure.
    const medidas = trilha.clipes.slice(0, -1).map(({ transicaoDuracao }) => transicaoDuracao);
    assert.deepEqual([medidas, inicios(trilha)], [duracoes, esperados]);
  }
});

test('the pull takes all that starts at the seam or later, on every track that is not locked', () => {
  const som = trilhaCom('4.8-4.9 4.9996-6 7-8', { tipo: 'audio' });
  const trancada = trilhaCom('5-6', { tipo: 'audio', trancada: true });
  const texto = trilhaCom('4-6 6-7', { tipo: 'texto' });
  const trilhas = [trilhaCom('0-5 5-9'), som, trancada, texto];
  porTransicao(trilhas, juncoesDe(trilhas)[0]!, 'fade');
  // The sound at 4.9996 counts as starting at the seam and moves by 0.4 s, past the one at 4.8,
  // which stays. The track is in order of start again afterwards.
  assert.deepEqual(inicios(som), [4.6, 4.8, 6.6]);
  assert.deepEqual(inicios(trancada), [5]);
  // The card that spans the seam keeps its start and only ends earlier.
  assert.deepEqual(
    texto.textos.map(({ inicio, fim }) => `${inicio}-${fim}`),
    ['4-5.6', '5.6-6.6'],
  );
});

test('a song that was cut on the beat plays on under a transition, and a film keeps its separated sound', () => {
  // Cuts one source into pieces that follow on without a break, each at the same time in the file
  // as on the timeline.
  const seguidos = (caminho: string, ...cortes: number[]): Clipe[] =>
    cortes
      .slice(1)
      .map((saida, i) => normalizarClipe({ caminho, inicio: cortes[i], entrada: cortes[i], saida }));
  const filme = { ...trilhaCom('0-1'), clipes: seguidos('a.mp4', 0, 2, 5, 7, 9) };
  const separado = { ...trilhaCom('0-1', { tipo: 'audio' }), clipes: seguidos('a.mp4', 0, 2, 5, 7, 9) };
  const musica = { ...trilhaCom('0-1', { tipo: 'audio' }), clipes: seguidos('musica.mp3', 0, 2, 5, 6, 9) };
  const trilhas = [filme, separado, musica];
  // The seam at 5 exists on all three tracks. Film and separated sound move together and both get
  // the fade, while the song's pieces stay where they are.
  porTransicao(trilhas, juncoesDe(trilhas)[1]!, 'fade');
  assert.deepEqual(trilhas.map(inicios), [
    [0, 2, 4.6, 6.6],
    [0, 2, 4.6, 6.6],
    [0, 2, 5, 6],
  ]);
  assert.deepEqual(
    trilhas.map(({ clipes }) => clipes.map(({ transicao }) => transicao).join(' ')),
    ['corte fade corte corte', 'corte fade corte corte', 'corte corte corte corte'],
  );
});
