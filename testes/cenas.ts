// Films for tests of what a command takes along, as records alone. All of them say the words of ouvir-e-ver.ts: whole or
// cut, with their sound separated or not, and with captions of every kind.

import { type Clipe, normalizarClipe, normalizarTexto, type Trilha } from '../comum/projeto.ts';
import { FALA, FILME, FRASES, LAPELA } from './ouvir-e-ver.ts';

export const trilha = (id: string, tipo: Trilha['tipo'], campos: object) => ({
  id,
  tipo,
  nome: id,
  ...campos,
});
export const clipe = (inicio: number, entrada: number, saida: number, campos: object = {}) =>
  normalizarClipe({ caminho: FILME, _duracaoArquivo: 12, inicio, entrada, saida, ...campos });
const mudo = (inicio: number, entrada: number, saida: number, grupo?: string) =>
  clipe(inicio, entrada, saida, { mudo: true, ...(grupo && { grupo }) });
const som = (inicio: number, entrada: number, saida: number, grupo: string) =>
  clipe(inicio, entrada, saida, { grupo });

/** A microphone that was recorded with the film: the words are in the film's own sound. */
const lapela = (inicio: number, entrada: number, saida: number, grupo: string) =>
  clipe(inicio, entrada, saida, { caminho: LAPELA, grupo });

/** A clip that says nothing. */
function porCima(nome: string, inicio: number, dura: number, campos: Partial<Clipe> = {}): Clipe {
  const { entrada = 1 } = campos;
  const caminho = `por cima/${nome}.mp4`;
  return normalizarClipe({ caminho, _duracaoArquivo: 9, inicio, entrada, saida: entrada + dura, ...campos });
}

/** `n` words each. */
const legendas = (n: number, campos: object = {}) =>
  FALA.filter((_, i) => i % n === 0).map(({ de }, i) => {
    const ditas = FALA.slice(i * n, i * n + n);
    return normalizarTexto({
      texto: ditas.map(({ texto }) => texto.toUpperCase()).join(' '),
      inicio: de,
      fim: ditas.at(-1)!.ate,
      palavras: ditas.map((dita) => ({ ...dita, de: dita.de - de, ate: dita.ate - de })),
      ...campos,
    });
  });
const emBloco = legendas(3, { palavras: null, _ouvidaEm: FILME });
export const filmes = trilha('v', 'video', { clipes: [clipe(0, 0, 6), clipe(6, 6, 12)] });
export const texto = trilha('t', 'texto', { textos: legendas(1) });
export const musica = trilha('m', 'audio', {
  ducking: 'v',
  clipes: [{ caminho: 'musica.mp3', inicio: 0, saida: 12, _duracaoArquivo: 60 }],
});

/** Its sentences lie end to end, and each photo is still to be drawn to the end of its own. */
export const POR_PUXAR = 'fotos puxadas até as suas frases';

/** Without captions. */
export const FILMES: Record<string, object[]> = {
  simples: [filmes],
  'som separado': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 6, 'g1'), mudo(6, 6, 12, 'g2')] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 6, 'g1'), som(6, 6, 12, 'g2')] }),
    musica,
  ],
  'som separado que vai além do filme': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 5, 'g1'), mudo(6, 6, 12, 'g2')] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 6, 'g1'), som(6, 6, 12, 'g2')] }),
  ],
  'som separado sob um corte da lâmina': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 4, 'g1'), mudo(4, 4, 8), mudo(8, 8, 12)] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 12, 'g1')] }),
  ],
  'som separado e a lâmina em cada um': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 4, 'g1'), mudo(4, 4, 12)] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 2, 'g1'), clipe(2, 2, 7), clipe(7, 7, 12)] }),
  ],
  'uma foto atrás': [
    trilha('f', 'video', { clipes: [{ caminho: 'foto.png', inicio: 0, congelar: 6 }] }),
    filmes,
  ],
  'um pedaço noutra trilha': [
    trilha('v', 'video', { clipes: [clipe(0, 0, 4), clipe(4, 4, 8)] }),
    trilha('w', 'video', { clipes: [clipe(8, 8, 12)] }),
  ],
  // Between the two halves, a shot without sound.
  'uma voz que segue sobre o próximo plano': [
    trilha('v', 'video', {
      clipes: [
        mudo(0, 0, 5, 'g1'),
        { caminho: 'rua.mp4', _duracaoArquivo: 9, inicio: 5, saida: 1, mudo: true },
        mudo(6, 6, 12, 'g2'),
      ],
    }),
    trilha('a', 'audio', { clipes: [som(0, 0, 6, 'g1'), som(6, 6, 12, 'g2')] }),
  ],
  'um microfone ao lado da câmera': [
    trilha('v', 'video', { clipes: [som(0, 0, 6, 'g1'), som(6, 6, 12, 'g2')] }),
    trilha('l', 'audio', { clipes: [lapela(0, 0, 6, 'g1'), lapela(6, 6, 12, 'g2')] }),
  ],
};

/** Photos that last so long, one after the other. */
const fotos = (...duram: number[]) =>
  trilha('v', 'video', {
    clipes: duram.map((congelar, i) => ({
      caminho: `retrato ${i}.jpg`,
      inicio: duram.slice(0, i).reduce((soma, dura) => soma + dura, 0),
      congelar,
    })),
  });
/** The sentence that was recorded for this photo, with so many silent seconds at its end. */
const frase = (
  i: number,
  inicio: number,
  { resto = 0, ...campos }: { resto?: number; atraso?: number } = {},
) => clipe(inicio, 3 * i, 3 * i + 3 + resto, { caminho: FRASES[i], ...campos });

/** Films that are told over silent shots. */
export const CONTADOS: Record<string, object[]> = {
  // The second photo is shorter than its sentence, so the third sentence has to wait.
  'fotos com uma frase cada': [
    fotos(3, 2.6, 3.4, 3),
    trilha('a', 'audio', { clipes: FRASES.map((_, i) => frase(i, 3 * i)) }),
  ],
  // Whatever is dropped on the film sounds on the first track for sound, which the song has made.
  'frases na trilha da canção': [
    fotos(3.4, 3, 3.7, 3.2),
    trilha('a', 'audio', {
      clipes: [
        { caminho: 'musica.mp3', inicio: 0, saida: 60, _duracaoArquivo: 60 },
        ...[0, 3.4, 6.4, 10.1].map((inicio, i) => frase(i, inicio)),
      ],
    }),
  ],
  // Nobody speaks at the very moment at which a photo comes.
  'frases gravadas sobre as fotos': [
    fotos(4, 4, 4, 4),
    trilha('a', 'audio', {
      clipes: [0.4, 0.9, 0.2, 0.7].map((atraso, i) => frase(i, 4 * i + atraso, { atraso })),
    }),
  ],
  [POR_PUXAR]: [
    fotos(4, 4, 4, 4),
    trilha('a', 'audio', {
      clipes: [0, 4.7, 9.9, 12.9].map((inicio, i) => frase(i, inicio, { resto: [1.7, 2.2, 0, 0][i]! })),
    }),
  ],
  'planos mudos sob uma narração': [
    trilha('v', 'video', {
      clipes: [0, 3, 6, 9].map((inicio, i) => ({
        caminho: `retrato ${i}.mp4`,
        _duracaoArquivo: 9,
        mudo: true,
        inicio,
        entrada: 2,
        saida: 5,
      })),
    }),
    trilha('a', 'audio', { clipes: [clipe(0, 0, 12)] }),
  ],
};

/**
 * Pictures with and without sound, a transition between two of them, effects, narrations in one recording and in several, the
 * song of "Simples", and a frame over all: tracks to lay over any of the films.
 */
export const POR_CIMA: Partial<Trilha>[] = [
  trilha('w', 'video', {
    clipes: [
      porCima('praia', 1.2, 2, { mudo: true, grupo: 'praia' }),
      porCima('mar', 3.4, 1.4, { transicao: 'fade', transicaoDuracao: 0.3 }),
      porCima('sol', 4.5, 0.5),
      porCima('lua', 8.9, 3),
    ],
  }),
  trilha('e', 'audio', {
    clipes: [
      porCima('praia', 1, 2.2, { entrada: 0.8, grupo: 'praia' }),
      porCima('sino', 4.1, 0.4),
      porCima('palmas', 5.7, 1),
      porCima('vento', 10.05, 4),
    ],
  }),
  trilha('n', 'audio', {
    clipes: [porCima('narração', 2.6, 1.6), porCima('resto', 4.2, 1.1), porCima('adeus', 7.3, 1.2)],
  }),
  trilha('r', 'audio', {
    clipes: [
      [0.2, 3],
      [3.3, 2.4],
      [6, 2.9],
      [9.5, 1.8],
    ].map(([inicio, saida], i) => ({ caminho: `recado ${i}.m4a`, _duracaoArquivo: 9, inicio, saida })),
  }),
  trilha('c', 'audio', {
    clipes: [{ caminho: 'canção.mp3', inicio: 0, saida: 12, _duracaoArquivo: 60, _simplesMusica: true }],
  }),
  trilha('x', 'video', {
    clipes: [porCima('moldura', 0, 12, { entrada: 0, _duracaoArquivo: 12 })],
  }),
];

/**
 * For films that are told by a voice already: without the narrations, and with pictures of which nothing is heard. A frame would be
 * the film wherever a shot is drawn away from under it.
 */
export const SEM_VOZES = POR_CIMA.filter(({ id }) => !['n', 'r', 'x'].includes(id!)).map(
  ({ clipes, ...uma }) => ({
    ...uma,
    clipes: clipes!
      .filter(({ grupo }) => uma.tipo === 'video' || !grupo)
      .map(({ grupo: _, ...um }) => ({ ...um, mudo: uma.tipo === 'video' })),
  }),
);

/** With captions: of one word each, unless their name says otherwise. */
export const CENAS: Record<string, object[]> = {
  ...Object.fromEntries(Object.entries(FILMES).map(([nome, trilhas]) => [nome, [...trilhas, texto]])),
  'legendas de três palavras': [filmes, trilha('t', 'texto', { textos: legendas(3) })],
  'legendas de um agente': [
    trilha('v', 'video', { clipes: [clipe(0, 0, 6, { id: 'c' }), clipe(6, 6, 12, { id: 'c' })] }),
    trilha('t', 'texto', { textos: legendas(2, { origem: 'legenda', clipe: 'c' }) }),
  ],
  'legendas em bloco': [filmes, trilha('t', 'texto', { textos: emBloco })],
  'legendas corrigidas à mão': [
    filmes,
    trilha('t', 'texto', {
      textos: emBloco.map((cartela) => ({ ...cartela, texto: cartela.texto.replace(/\w$/, '$&S, SIM!') })),
    }),
  ],
};
