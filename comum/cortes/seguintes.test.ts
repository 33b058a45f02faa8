/*
 * Checks what mudarDuracoes does to the rest of a film when clips get shorter, longer or faster. A
 * project is normalized from plain objects, a callback changes the chosen clips, and the start and
 * end times of the tracks are compared afterwards. Several tests change the same project twice or
 * more, since an edit that is taken back has to bring everything to its old place.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { mudarVelocidade } from '../clipes.ts';
import { type Clipe, criarNormalizador, fimDoClipe, type Projeto } from '../projeto.ts';
import { mudarDuracoes } from './seguintes.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

/**
 * A clip plays its file from 0 to `dura`, so at normal speed it lasts `dura` seconds, and the 60
 * seconds of the file leave room to make it longer. A photo is written with a `dura` of 0 and gets
 * its length from `congelar` in `campos`, which overrides the rest.
 */
const clipe = (caminho: string, inicio: number, dura: number, campos: object = {}) => ({
  caminho,
  inicio,
  entrada: 0,
  saida: dura,
  _duracaoArquivo: 60,
  ...campos,
});

/** A talk of two takes under three shots that touch, with a title, a narration in two pieces, an effect and a song. */
function filme() {
  // Built anew on each call, because the edits change the project itself and the tests compare it
  // with an untouched one. The picture lua, at 5-7, lies across the cut at 6.
  return normalizar({
    trilhas: [
      { clipes: [clipe('a', 0, 6), clipe('b', 6, 6)] },
      { clipes: [clipe('mar', 1, 2), clipe('sol', 3, 2), clipe('lua', 5, 2), clipe('rio', 9, 1)] },
      { tipo: 'audio', clipes: [clipe('voz', 7, 1), clipe('voz 2', 8, 1), clipe('voz 3', 10, 1)] },
      { tipo: 'audio', clipes: [clipe('sino', 5.5, 0.2)] },
      { tipo: 'audio', clipes: [clipe('canção', 0, 12)] },
      { tipo: 'texto', textos: [{ texto: 'título', inicio: 5.2, fim: 7.2 }] },
    ],
  });
}

/**
 * One string for each track, clips before titles, rounded to hundredths so that sums of fractions
 * compare cleanly.
 */
const ver = ({ trilhas }: Pick<Projeto, 'trilhas'>): string[] =>
  trilhas.map(({ clipes, textos }) =>
    [...clipes.map((um) => [um.inicio, fimDoClipe(um)]), ...textos.map(({ inicio, fim }) => [inicio, fim])]
      .map((tempos) => tempos.map((t) => Number(t!.toFixed(2))).join('-'))
      .join(' '),
  );

const acabarEm = (saida: number) => (um: Clipe) => Object.assign(um, { saida });
const tocarA = (velocidade: number) => (um: Clipe) => mudarVelocidade(um, { velocidade });

test('what begins over the film keeps its moment, and comes back with one that was trimmed away', () => {
  // With a cut to 4 seconds, what began in the lost part comes to the cut: lua to 4-6, and the
  // effect from 5.5 to 4. At double speed, moments within a are halved instead: the effect comes
  // to 2.75 and the title from 5.2 to 2.6, each as long as before. Pictures that touched still do,
  // so sol ends where lua now begins.
  const casos: [muda: (um: Clipe) => void, volta: (um: Clipe) => void, depois: string[]][] = [
    [acabarEm(4), acabarEm(6), ['0-4 4-10', '1-3 3-4 4-6 7-8', '5-6 6-7 8-9', '4-4.2', '0-12', '4-6']],
    [
      tocarA(2),
      tocarA(1),
      ['0-3 3-9', '0.5-1.5 1.5-2.5 2.5-4.5 6-7', '4-5 5-6 7-8', '2.75-2.95', '0-12', '2.6-4.6'],
    ],
  ];
  for (const [muda, volta, depois] of casos) {
    const projeto = filme();
    const trilha = projeto.trilhas[0]!;
    const clipes = [trilha.clipes[0]!];
    mudarDuracoes(projeto, { trilha, clipes }, muda);
    assert.deepEqual(ver(projeto), depois);
    // Must run on the same project: sol was shortened to 3-4 and has to get its end at 5 back.
    mudarDuracoes(projeto, { trilha, clipes }, volta);
    assert.deepEqual(ver(projeto), ver(filme()));
  }
});

test('a sentence that began under the end of the one before still waits for it', () => {
  const projeto = normalizar({
    trilhas: [
      { clipes: [clipe('a', 0, 6), clipe('b', 6, 6)] },
      { tipo: 'audio', clipes: [clipe('um', 0, 6.1), clipe('dois', 6, 5)] },
    ],
  });
  const trilha = projeto.trilhas[0]!;
  // The cut would bring dois to 4 with its shot, but um speaks until 6.1. It stays at 6, with the
  // tenth of a second by which the two already overlapped.
  mudarDuracoes(projeto, { trilha, clipes: [trilha.clipes[0]!] }, acabarEm(4));
  assert.deepEqual(ver(projeto), ['0-4 4-10', '0-6.1 6-11']);
});

test('a picture over the film moves nothing, and a sound only what follows it without a gap', () => {
  const casos: [trilha: number, depois: string][] = [
    [1, '1-2 3-5 5-7 9-10'],
    [2, '7-7.5 7.5-8.5 10-11'],
  ];
  for (const [i, depois] of casos) {
    const projeto = filme();
    const trilha = projeto.trilhas[i]!;
    mudarDuracoes(projeto, { trilha, clipes: [trilha.clipes[0]!] }, tocarA(2));
    // Only the edited track may differ. The pieces of the voice that touch close up, while the one
    // at 10, behind a gap, stays.
    assert.deepEqual(ver(projeto), ver(filme()).with(i, depois));
  }
});

test('a separated sound that gets longer leaves those of a locked film in step', () => {
  const nomes = ['a', 'b', 'c'];
  const projeto = normalizar({
    trilhas: [
      { trancada: true, clipes: nomes.map((nome, i) => clipe(nome, i * 5, 5, { mudo: true, grupo: nome })) },
      { tipo: 'audio', clipes: [clipe('a', 0, 5, { grupo: 'a' }), clipe('c', 10, 5, { grupo: 'c' })] },
    ],
  });
  const trilha = projeto.trilhas[1]!;
  // The sound of a now ends at 6.5. That of c must stay at 10, where its locked picture is.
  mudarDuracoes(projeto, { trilha, clipes: [trilha.clipes[0]!] }, acabarEm(6.5));
  assert.deepEqual(ver(projeto), ['0-5 5-10 10-15', '0-6.5 10-15']);
});

test('a voice that was laid to a shot a little early goes along with it', () => {
  const vozes = [clipe('um', 0, 5.9), clipe('dois', 5.9, 5.9), clipe('tres', 11.8, 5)];
  const projeto = normalizar({
    trilhas: [
      { clipes: [clipe('a', 0, 6), clipe('b', 6, 6), clipe('c', 12, 6)] },
      { tipo: 'audio', clipes: vozes },
    ],
  });
  const trilha = projeto.trilhas[0]!;
  // Each voice keeps its small lead: dois stays 0.1 seconds before b and tres 0.2 before c, so
  // both move by the full 2 seconds.
  mudarDuracoes(projeto, { trilha, clipes: [trilha.clipes[0]!] }, acabarEm(8));
  assert.deepEqual(ver(projeto), ['0-8 8-14 14-20', '0-5.9 7.9-13.8 13.8-18.8']);
});

test('the next sentences wait for one that gets longer, and are back with their shots once it is as it was', () => {
  const projeto = normalizar({
    trilhas: [
      { clipes: [0, 1, 2, 3].map((i) => clipe(`foto ${i}`, i * 4, 0, { congelar: 4 })) },
      { tipo: 'audio', clipes: [0, 1, 2, 3].map((i) => clipe(`nota ${i}`, i * 4, 3.8)) },
    ],
  });
  const trilha = projeto.trilhas[1]!;
  const comecos = (velocidade: number): number[] => {
    // At speed 0.8 the 3.8 seconds of the second note become 4.75, so it ends at 8.75. The third
    // waits until then and ends at 12.55, which holds up the fourth. At speed 1 both return to 8
    // and 12.
    mudarDuracoes(projeto, { trilha, clipes: [trilha.clipes[1]!] }, tocarA(velocidade));
    return trilha.clipes.map(({ inicio }) => inicio);
  };
  assert.deepEqual([0.8, 1].map(comecos), [
    [0, 4, 8.75, 12.55],
    [0, 4, 8, 12],
  ]);
});

test('photos that are made as long as their voice notes move none of these, and take them along from then on', () => {
  // At first the last photo happens to begin with the sixth note, and before the seventh is pulled almost with its own.
  const duracoes = [5.861, 7.563, 3.674, 6.423, 4.545, 5.445, 4.13, 6.375];
  // The running sums of the lengths above: the notes lie end to end, while the photos begin every
  // 4 seconds.
  const comecos = [0, 5.861, 13.424, 17.098, 23.521, 28.066, 33.511, 37.641];
  const projeto = normalizar({
    trilhas: [
      { clipes: duracoes.map((_, i) => clipe(`foto ${i}`, i * 4, 0, { congelar: 4 })) },
      { tipo: 'audio', clipes: duracoes.map((dura, i) => clipe(`nota ${i}`, comecos[i]!, dura)) },
    ],
  });
  const [trilha, notas] = [projeto.trilhas[0]!, projeto.trilhas[1]!];
  for (const [i, congelar] of duracoes.entries()) {
    mudarDuracoes(projeto, { trilha, clipes: [trilha.clipes[i]!] }, (um) => Object.assign(um, { congelar }));
    // Checked after each photo, as a note could be dragged along halfway and only seem right at
    // the end.
    assert.deepEqual(
      notas.clipes.map(({ inicio }) => inicio),
      comecos,
    );
  }
  const maior = { congelar: duracoes[0]! + 1 };
  // Now each photo begins exactly with its note, so one more second for the first moves all later
  // pairs together.
  mudarDuracoes(projeto, { trilha, clipes: [trilha.clipes[0]!] }, (um) => Object.assign(um, maior));
  assert.deepEqual(
    notas.clipes.map(({ inicio }) => inicio),
    trilha.clipes.map(({ inicio }) => inicio),
  );
});
