// What a project plays at a moment, worked out from its records alone: which second of which file is heard and
// seen, and which words are written. The material says one word a second.

import { trechoNaTimeline } from '../comum/clipes.ts';
import { janelas } from '../comum/legendas.ts';
import { clipeSoa, trilhaSoa } from '../comum/ouvidos.ts';
import { palavrasDe } from '../comum/palavras.ts';
import {
  type Clipe,
  fimDoClipe,
  type PalavraCronometrada,
  type Projeto,
  type Trecho,
  tempoNoArquivoComReverso,
} from '../comum/projeto.ts';

const PALAVRAS = 'abacaxi banana caju damasco embaúba figo goiaba hortelã ingá jaca kiwi limão'.split(' ');

export const FILME = 'fala.mp4';
export const LAPELA = 'lapela.wav';
/** A file for each sentence of a narration, which says three of the words. */
export const FRASES = ['frase 0.m4a', 'frase 1.m4a', 'frase 2.m4a', 'frase 3.m4a'];

/** The transcript of each file, in seconds of it: one word a second, with long pauses or with hardly any. */
const FALAS: Record<string, readonly PalavraCronometrada[]> = {
  [FILME]: comPausas(0.25),
  'fala-corrida.mp4': comPausas(0.02),
};
export const ARQUIVOS: readonly string[] = Object.keys(FALAS);
export const FALA = FALAS[FILME]!;
for (const [i, frase] of FRASES.entries()) FALAS[frase] = FALA.slice(3 * i, 3 * i + 3);

/** Clips that are laid over a film: these tests ask what it shows below them. */
export const ehPorCima = ({ caminho }: Pick<Clipe, 'caminho'>): boolean => caminho.startsWith('por cima/');

/** What has taken the place of a shot or of a sentence has its name, in a folder of its own. */
export const nomeDe = ({ caminho }: Pick<Clipe, 'caminho'>): string => caminho.split('/').at(-1)!;

/** The silent shots of a film that is told over them. */
export const ehRetrato = (clipe: Pick<Clipe, 'caminho'>): boolean => nomeDe(clipe).startsWith('retrato');

/** Whether this sentence was recorded for this shot, or for the one whose place that has taken. */
export const ehDele = (frase: Pick<Clipe, 'caminho'>, plano: Pick<Clipe, 'caminho'>): boolean =>
  FRASES.includes(nomeDe(frase)) && nomeDe(plano).startsWith(`retrato ${FRASES.indexOf(nomeDe(frase))}.`);

export type Momento = {
  ouvidas: string[];
  /** What is said in the files at the seconds that are seen, empty between two words: two under a transition. */
  vistas: string[];
  escritas: string[];
  /** Of the clips that play speech, silent ones too. */
  grupos: (string | undefined)[];
};

export function noMomento({ trilhas }: Pick<Projeto, 'trilhas'>, t: number): Momento {
  const postos = trilhas.flatMap((trilha) =>
    trilha.clipes
      .filter((clipe) => clipe.inicio <= t && t < fimDoClipe(clipe) && !ehPorCima(clipe))
      .map((clipe) => ({
        trilha,
        clipe,
        palavra: palavraEm(clipe.caminho, tempoNoArquivoComReverso(clipe, t - clipe.inicio)),
      })),
  );
  const filmes = postos.filter(({ trilha }) => trilha.tipo === 'video');
  const dita = ({ palavra }: { palavra: string | undefined }): string[] => (palavra ? [palavra] : []);
  const escritas = trilhas
    .flatMap(({ textos }) => textos)
    .filter(({ inicio, fim }) => inicio <= t && t < fim)
    .flatMap((cartela) => {
      const vez = janelas(cartela).findIndex(({ de, ate }) => de <= t && t < ate);
      return cartela.palavras ? (cartela.palavras[vez]?.texto ?? []) : palavrasDe(cartela.texto);
    });
  return {
    ouvidas: postos
      .filter(({ trilha, clipe }) => clipeSoa(clipe) && trilhaSoa(trilha, trilhas))
      .flatMap(dita),
    vistas: filmes
      .filter(({ trilha }) => trilha === filmes.at(-1)?.trilha)
      .flatMap(({ palavra }) => palavra ?? []),
    escritas: escritas.map((palavra) => palavra.toLowerCase()),
    grupos: postos.filter(({ palavra }) => palavra).map(({ clipe }) => clipe.grupo),
  };
}

/** A word in one clip, where the timeline plays it; `parte` is how much of it that is, from 0 to 1. */
export type Ouvida = Trecho & { texto: string; parte: number; clipe: Clipe };

/** All that is heard, in the order of tracks and clips. */
export function ouvidasEm({ trilhas }: Pick<Projeto, 'trilhas'>): Ouvida[] {
  return trilhas
    .filter((trilha) => trilhaSoa(trilha, trilhas))
    .flatMap(({ clipes }) => clipes.filter(clipeSoa))
    .flatMap((clipe) => {
      const acaba = fimDoClipe(clipe);
      return falaDoArquivo(clipe.caminho).flatMap(({ texto, de, ate }) => {
        const inteira = trechoNaTimeline(clipe, { inicio: de, fim: ate });
        const inicio = Math.max(clipe.inicio, inteira.inicio);
        const fim = Math.min(acaba, inteira.fim);
        const parte = (fim - inicio) / (inteira.fim - inteira.inicio);
        return parte > 0 ? { texto, inicio, fim, parte, clipe } : [];
      });
    });
}

/** Nothing is said in any other file. */
export function falaDoArquivo(caminho: string): readonly PalavraCronometrada[] {
  const nome = nomeDe({ caminho });
  return Object.hasOwn(FALAS, nome) ? FALAS[nome]! : [];
}

function comPausas(metade: number): PalavraCronometrada[] {
  return PALAVRAS.map((texto, i) => ({ texto, de: i + metade, ate: i + 1 - metade }));
}

function palavraEm(caminho: string, segundo: number): string | undefined {
  const fala = falaDoArquivo(caminho);
  if (!fala.length) return undefined;
  return fala.find(({ de, ate }) => de <= segundo && segundo < ate)?.texto ?? '';
}
