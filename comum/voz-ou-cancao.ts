// Whether somebody speaks in a sound, or it is music, or mere noise. Whoever would remove or replace a sound needs a 'canção', and
// whoever keeps clear of songs asks that it isn't a 'voz'.

import type { TrechoFalado } from './api.ts';
import type { Colunas, Timbre } from './onda.ts';
import type { Clipe } from './projeto/tipos.ts';

/** What is known of the clip's file. Without `palavras`, or with null, nobody has heard it. `onda` is null where there is none to read. */
export type Escutado = {
  palavras?: readonly TrechoFalado[] | null | undefined;
  onda?: Colunas | null | undefined;
};

/** Undefined where nobody knows yet. */
export type OQueSoa = 'voz' | 'canção' | 'ruído' | undefined;

/** Tells what is known of a clip's sound. */
export type OQueE = (clipe: Clipe) => OQueSoa;

/** Seconds. */
const PASSO = 0.1;
/** Seconds around a word in which a voice pauses, if only for a breath. */
const EM_VOLTA = 5;
/** The share of these seconds that counts as quiet. */
const QUIETO = 0.1;
/** dB. Words that stand out by less from what is quiet around them are sung, since the music plays on; without music, none are. */
const CANTADAS: Readonly<Record<Timbre, number>> = {
  ruído: Number.NEGATIVE_INFINITY,
  voz: Number.NEGATIVE_INFINITY,
  melodia: 3.5,
  música: 8,
};
/** dB. Without words, sparse music comes up to 11. */
const SO_SOM = 12;
/** Seconds of the stretches that stand for words there. */
const TRECHO = 0.4;
/** In steps of the waveform, which has 255. Of what is quieter it can't tell by how much it stands out. */
const MENOR_NIVEL = 4;

/** Where nobody has heard the words, or there are none, what the sound is made of tells. */
export function vozOuCancao(
  { _feito, _simplesMusica }: Pick<Clipe, '_feito' | '_simplesMusica'>,
  { palavras, onda }: Escutado = {},
): OQueSoa {
  if (_simplesMusica || _feito === 'composto') return 'canção';
  if (_feito) return 'voz';
  // Rain is heard without words, too: until the waveform was read, nobody can tell it from a tune.
  if (!onda) return onda === null && palavras?.length === 0 ? 'canção' : undefined;
  const { timbre } = onda;
  if (palavras?.length) return relevo(onda, palavras) < CANTADAS[timbre] ? 'canção' : 'voz';
  // Birds and pots have a pitch, too.
  if (palavras) return timbre === 'música' || timbre === 'melodia' ? 'canção' : 'ruído';
  const destaque = relevo(onda, trechosDe(onda));
  // Drums stand out as well, and so does the only sentence of a long take.
  if (timbre === 'ruído') return destaque >= SO_SOM ? undefined : 'ruído';
  if (destaque >= SO_SOM) return 'voz';
  return timbre === 'música' && destaque < CANTADAS.música ? 'canção' : undefined;
}

/** For whoever would rather hear a song too many than lose a voice. */
export function podeSerVoz(soa: OQueSoa): boolean {
  return soa === 'voz' || soa === undefined;
}

function trechosDe({ duracao }: Colunas): TrechoFalado[] {
  return Array.from({ length: Math.floor(duracao / TRECHO) }, (_, i) => ({
    de: i * TRECHO,
    ate: (i + 1) * TRECHO,
  }));
}

/** By how many dB these words stand out from the quietest moments around them, as a median; NaN where that can't be told. */
function relevo(onda: Colunas, palavras: readonly TrechoFalado[]): number {
  const { passo, potencias } = emPassos(onda);
  const destaques = palavras.flatMap(({ de, ate }) => {
    const ditos = potencias.slice(Math.floor(de / passo), Math.ceil(ate / passo));
    const nivel = ditos.reduce((soma, um) => soma + um, 0) / ditos.length;
    if (!(nivel >= MENOR_NIVEL ** 2)) return [];
    const primeiro = Math.max(0, Math.floor(((de + ate) / 2 - EM_VOLTA / 2) / passo));
    const emVolta = potencias.slice(primeiro, primeiro + Math.ceil(EM_VOLTA / passo)).sort((a, b) => a - b);
    return 10 * Math.log10(nivel / emVolta[Math.floor(QUIETO * emVolta.length)]!);
  });
  return destaques.sort((a, b) => a - b)[destaques.length >> 1] ?? Number.NaN;
}

/** The level of each tenth of a second, as power in steps of the waveform. */
function emPassos({ duracao, niveis }: Colunas): { passo: number; potencias: readonly number[] } {
  const colunas = niveis.length / 3;
  const porPasso = Math.max(1, Math.round((PASSO * colunas) / duracao));
  const potencias = Array.from({ length: Math.floor(colunas / porPasso) }, (_, i) => {
    let soma = 0;
    // The third of a column's bytes is its RMS level, and 0 stands for less than half a step.
    for (let j = i * porPasso; j < (i + 1) * porPasso; j++) soma += Math.max(0.5, niveis[3 * j + 2]!) ** 2;
    return soma / porPasso;
  });
  return { passo: (porPasso * duracao) / colunas, potencias };
}
