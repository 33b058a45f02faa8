// Whether somebody speaks in a sound, or it is music. What only its length tells isn't known: whoever would remove, replace or
// lower a sound needs a 'canção', and whoever keeps clear of songs asks that it isn't a 'voz'.

import type { TrechoFalado } from './api.ts';
import type { Colunas } from './onda.ts';
import type { Clipe } from './projeto/tipos.ts';

/** What is known of the clip's file. Without `palavras`, or with null, nobody has heard it. */
export type Escutado = {
  palavras?: readonly TrechoFalado[] | null | undefined;
  onda?: Colunas | null | undefined;
};

/** The level of each tenth of a second, as power in steps of the waveform. */
type Passos = { passo: number; niveis: readonly number[] };

/** Seconds. */
const PASSO = 0.1;
/** Seconds around a word in which a voice pauses, if only for a breath. */
const EM_VOLTA = 5;
/** The share of these seconds that counts as quiet. */
const QUIETO = 0.1;
/** dB by which words stand out from what is quiet around them: sung ones hardly do, since the music plays on. */
const FALADAS = 8;
const CANTADAS = 3.5;
/** dB. Without words, sparse music comes up to 11. */
const SO_SOM = 12;
/** Seconds of the stretches that stand for words there. */
const TRECHO = 0.4;
/** In steps of the waveform, which has 255. Of what is quieter it can't tell by how much it stands out. */
const MENOR_NIVEL = 4;
/** The least likeness of a sound to itself a moment later that only a beat has. Speech comes up to 0.5. */
const COMPASSO = 0.65;
/** Seconds from one beat, or bar, to the next. */
const MAIOR_COMPASSO = 2.5;

/** The first evidence that tells something decides; undefined where none does. */
export function vozOuCancao(
  { _feito, _simplesMusica }: Pick<Clipe, '_feito' | '_simplesMusica'>,
  { palavras, onda }: Escutado = {},
): 'voz' | 'canção' | undefined {
  if (_simplesMusica || _feito === 'composto') return 'canção';
  if (_feito) return 'voz';
  if (palavras?.length === 0) return 'canção';
  if (!onda) return undefined;
  const som = emPassos(onda);
  if (!palavras) return relevo(som, trechosDe(onda)) >= SO_SOM && !temCompasso(som) ? 'voz' : undefined;
  const destaque = relevo(som, palavras);
  if (destaque >= FALADAS) return 'voz';
  return destaque < CANTADAS ? 'canção' : undefined;
}

function emPassos({ duracao, niveis }: Colunas): Passos {
  const colunas = niveis.length / 3;
  const porPasso = Math.max(1, Math.round((PASSO * colunas) / duracao));
  const passos = Array.from({ length: Math.floor(colunas / porPasso) }, (_, i) => {
    let soma = 0;
    // The third of a column's bytes is its RMS level, and 0 stands for less than half a step.
    for (let j = i * porPasso; j < (i + 1) * porPasso; j++) soma += Math.max(0.5, niveis[3 * j + 2]!) ** 2;
    return soma / porPasso;
  });
  return { passo: (porPasso * duracao) / colunas, niveis: passos };
}

function trechosDe({ duracao }: Colunas): TrechoFalado[] {
  return Array.from({ length: Math.floor(duracao / TRECHO) }, (_, i) => ({
    de: i * TRECHO,
    ate: (i + 1) * TRECHO,
  }));
}

/** By how many dB these words stand out from the quietest moments around them, as a median; NaN where that can't be told. */
function relevo({ passo, niveis }: Passos, palavras: readonly TrechoFalado[]): number {
  const destaques = palavras.flatMap(({ de, ate }) => {
    const ditos = niveis.slice(Math.floor(de / passo), Math.ceil(ate / passo));
    const nivel = ditos.reduce((soma, um) => soma + um, 0) / ditos.length;
    if (!(nivel >= MENOR_NIVEL ** 2)) return [];
    const primeiro = Math.max(0, Math.floor(((de + ate) / 2 - EM_VOLTA / 2) / passo));
    const emVolta = niveis.slice(primeiro, primeiro + Math.ceil(EM_VOLTA / passo)).sort((a, b) => a - b);
    return 10 * Math.log10(nivel / emVolta[Math.floor(QUIETO * emVolta.length)]!);
  });
  return destaques.sort((a, b) => a - b)[destaques.length >> 1] ?? Number.NaN;
}

/** Whether it repeats itself evenly. Drums are as silent between their beats as a voice between its words. */
function temCompasso({ passo, niveis }: Passos): boolean {
  const alturas = niveis.map((nivel) => Math.log10(nivel));
  const media = alturas.reduce((soma, altura) => soma + altura, 0) / alturas.length;
  const desvios = alturas.map((altura) => altura - media);
  const parecido = (depois: number): number =>
    desvios.reduce((soma, desvio, i) => soma + desvio * (desvios[i + depois] ?? 0), 0) /
    (desvios.length - depois);
  const igual = parecido(0);
  // Long sentences and pauses are like themselves a moment later, too, and then less and less.
  let menor = 1;
  for (let depois = 1; depois * passo <= MAIOR_COMPASSO; depois++) {
    const agora = parecido(depois) / igual;
    if (agora > COMPASSO && menor < COMPASSO / 2) return true;
    menor = Math.min(menor, agora);
  }
  return false;
}
