// A clip that was divided sounds and looks as it did whole, whatever is done to it.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dividirClipeEm, dividirTodas } from '../comum/clipes.ts';
import { type Clipe, fimDoClipe, normalizarClipe } from '../comum/projeto.ts';
import { doModelo, MODELOS } from '../motor/lib/clipe/audio-cadeia.ts';
import { normalizar } from '../motor/lib/filme/projeto.ts';
import { type Filme, filmar } from './filme.ts';
import { midia } from './midia.ts';

/**
 * The test pattern is made at this rate and quadro() counts frames with it, so the two must stay
 * equal for the compared ranges to fit the clips.
 */
const FPS = 30;
const QUADRO = { L: 96, A: 54 };

/** A picture that moves, and two tones that swell and sink like a voice. */
const canto = (): Promise<string> =>
  midia('canto.mp4', [
    ...['-f', 'lavfi', '-i', `testsrc2=s=96x54:r=${FPS}:d=3`, '-f', 'lavfi', '-i'],
    "aevalsrc='(0.25*sin(440*PI*t)+0.1*sin(2660*PI*t))*(0.6+0.4*sin(6*PI*t))':s=48000:d=3",
    ...['-pix_fmt', 'yuv420p', '-preset', 'ultrafast', '-crf', '10', '-b:a', '256k'],
  ]);

/** `depois` is changed in the second piece: too little to be seen or heard, but the pieces are no longer alike. */
type Caso = { nome: string; campos?: object; depois?: object };

/**
 * An uncut clip here lasts 2 s (0.5 to 2.5 of its file). The cuts near 0.4 and 0.7 s thus fall
 * into the picture's fade-in of 0.9 s, and the one near 1.1 s falls where its fade-out begins, at
 * 2 - 0.9.
 */
const FADES = { fadeEntrada: 0.9, fadeAudioEntrada: 1, fadeSaida: 0.9, fadeAudioSaida: 0.6 };
const RAMPA = { envelopeVelocidade: '0:1,1:2.5,2:0.6' };
/**
 * The cases that use this have no ready move, so the value merely makes the pieces unequal.
 */
const OUTRA_IMAGEM = { movimentoForca: 1.5 };
/**
 * At 16 bits this shifts a full-scale sample by about 16 (32768 * 0.0005), half of what the
 * comparison below tolerates.
 */
const OUTRO_SOM = { volume: 0.9995 };

const FILMES: Caso[] = [
  { nome: 'plain' },
  { nome: 'faster', campos: { velocidade: 1.5 } },
  { nome: 'a ramp', campos: RAMPA },
  { nome: 'a ramp, in pieces that differ', campos: RAMPA, depois: OUTRO_SOM },
  { nome: 'backwards', campos: { reverso: true } },
  { nome: 'fades', campos: FADES },
  { nome: 'fades, in pieces whose pictures differ', campos: FADES, depois: OUTRA_IMAGEM },
  { nome: 'fades, in pieces whose sounds differ', campos: FADES, depois: OUTRO_SOM },
  {
    nome: 'keyframes',
    campos: {
      chaves: [
        { t: 0, escala: 1 },
        { t: 2, escala: 1.8, x: 0.1 },
      ],
    },
  },
  { nome: 'a grade', campos: { cor: { exposicao: 0.5 }, vinheta: 0.4 } },
  { nome: 'a ready pan over a still', campos: { movimento: 'panCima', congelar: 2 } },
  { nome: 'a ready move', campos: { movimento: 'afastar' } },
  {
    nome: 'a ready zoom, in pieces that differ',
    campos: { movimento: 'aproximar', ...RAMPA },
    depois: OUTRO_SOM,
  },
];

/**
 * These lie on a sound track, so their pictures are not compared. Every audio model gets a case of
 * its own.
 */
const SONS: Caso[] = [
  ...Object.keys(MODELOS).map((id) => ({ nome: id, campos: { audio: doModelo(id) } })),
  { nome: 'backwards, in pieces that differ', campos: { reverso: true }, depois: OUTRA_IMAGEM },
];

/** Seconds after the start of each clip, at frames of the film. */
const CORTES = [0.4, 0.7, 1.1];
/** Where nothing is changed since, the needle may have stood anywhere between them. */
const ENTRE_QUADROS = 0.013;

test('a split alone changes neither sound nor picture', async () => {
  const caminho = await canto();
  // Builds new clips on each call. Dividing those of one film therefore leaves the other film
  // alone, and a later call yields the same times again for the comparison.
  const emSerie = (casos: readonly Caso[]): Clipe[] => {
    let inicio = 0;
    return casos.map(({ campos }) => {
      const corte = { caminho, inicio, entrada: 0.5, saida: 2.5, _duracaoArquivo: 3 };
      const clipe = normalizarClipe({ ...corte, ...campos });
      // Starts on a whole second, hence on a whole frame, with at least 0.1 s of gap. A clip from
      // 0 to 2 s puts the next one at 3, the ceiling of 2.1.
      inicio = Math.ceil(fimDoClipe(clipe) + 0.1);
      return clipe;
    });
  };
  const dividir = (clipe: Clipe, depois?: object): Clipe[] => {
    const inicio = clipe.inicio + (depois ? 0 : ENTRE_QUADROS);
    const pedacos = [clipe];
    // What the division returns is the piece that the next cut divides, so the cuts must be in
    // rising order. Three cuts make four pieces.
    for (const corte of CORTES) pedacos.push(dividirClipeEm(pedacos.at(-1)!, inicio + corte));
    // Alters the piece between the first two cuts. Without `depois` nothing is assigned.
    Object.assign(pedacos[1]!, depois);
    return pedacos;
  };
  const filmarAssim = (preparar: (clipe: Clipe, depois?: object) => Clipe[]): Promise<Filme> => {
    const trilha = (casos: readonly Caso[]) => ({
      clipes: emSerie(casos).flatMap((clipe, i) => preparar(clipe, casos[i]!.depois)),
    });
    const trilhas = [trilha(FILMES), { ...trilha(SONS), tipo: 'audio', envelope: '0:1,5:0.5,9:1' }];
    return filmar({ encaixe: 'cortar', trilhas }, QUADRO);
  };
  const [inteiro, dividido] = [await filmarAssim((clipe) => [clipe]), await filmarAssim(dividir)];
  // Lengths come first: a missing value would make the difference NaN, which is not above any
  // limit and would pass below.
  assert.equal(dividido.quadros, inteiro.quadros);
  assert.equal(dividido.som.length, inteiro.som.length);

  // Index of the first value of the frame at `t`, with three values to a pixel. One frame has 96 *
  // 54 * 3 = 15552 of them, so second 3 starts at 90 * 15552 = 1399680.
  const quadro = (t: number): number => Math.round(t * FPS) * QUADRO.L * QUADRO.A * 3;
  // Collects each case that differs instead of stopping at the first. Both tracks sound together,
  // so a fault in one can also be reported under a case of the other.
  const faltas = [FILMES, SONS].flatMap((casos) =>
    emSerie(casos).flatMap((clipe, i) => {
      const [de, ate] = [clipe.inicio, fimDoClipe(clipe)];
      const som = maiorDiferenca(inteiro.som, dividido.som, Math.round(de * 48000), Math.round(ate * 48000));
      const imagem =
        casos === FILMES ? maiorDiferenca(inteiro.pontos, dividido.pontos, quadro(de), quadro(ate)) : 0;
      // -60 dB of full scale, and two levels of 255.
      return som > 32 || imagem > 2 ? [`${casos[i]!.nome}: sound ${som}, picture ${imagem}`] : [];
    }),
  );
  assert.deepEqual(faltas, []);
});

test('a split inside of a transition leaves it as it is', async () => {
  const caminho = await canto();
  const pares = [{}, { congelar: 2 }, { chaves: [{ t: 0, escala: 1.2 }] }];
  // Each pair has its own track and its own four seconds. Its clips overlap from 1.4 to 2 s, which
  // is the 0.6 s of the transition.
  const projeto = normalizar({
    encaixe: 'cortar',
    trilhas: pares.map((campos, i) => ({
      clipes: [
        { caminho, inicio: 4 * i, saida: 2, transicao: 'fade', transicaoDuracao: 0.6, ...campos },
        { caminho, inicio: 4 * i + 1.4, entrada: 1, saida: 3, espelhar: true, ...campos },
      ],
    })),
  });
  // Must be filmed before the division, which changes this same project in place.
  const inteiro = await filmar(projeto, QUADRO);
  // Two cuts fall into the overlap and the third just after the first clip's end.
  for (const i of pares.keys()) for (const corte of [1.6, 1.9, 2.1]) dividirTodas(projeto, 4 * i + corte);
  const dividido = await filmar(projeto, QUADRO);
  assert.ok(maiorDiferenca(inteiro.pontos, dividido.pontos) <= 2);
});

/**
 * Compares from `de` up to but not including `ate`. An empty range gives 0, and a value missing on
 * either side gives NaN.
 */
function maiorDiferenca(a: ArrayLike<number>, b: ArrayLike<number>, de = 0, ate = a.length): number {
  let maior = 0;
  for (let i = de; i < ate; i++) maior = Math.max(maior, Math.abs(a[i]! - b[i]!));
  return maior;
}
