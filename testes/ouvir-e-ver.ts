// What a project plays at a moment, worked out from its records alone: which second of which file is heard and
// seen, and which words are written. The material says one word a second, from `COMECA` to `ACABA`.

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
import { trechoNaTimeline } from '../comum/trechos.ts';

const COMECA = 0.25;
const ACABA = 0.75;

const PALAVRAS = 'abacaxi banana caju damasco embaúba figo goiaba hortelã ingá jaca kiwi limão'.split(' ');

/** The transcript of the file, in seconds of it. */
export const FALA: readonly PalavraCronometrada[] = PALAVRAS.map((texto, i) => ({
  texto,
  de: i + COMECA,
  ate: i + ACABA,
}));

export const FILME = 'fala.mp4';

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
      .filter((clipe) => clipe.inicio <= t && t < fimDoClipe(clipe))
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
    .flatMap(({ clipes }) => clipes.filter((clipe) => ehFala(clipe.caminho) && clipeSoa(clipe)))
    .flatMap((clipe) => {
      const acaba = fimDoClipe(clipe);
      return FALA.flatMap(({ texto, de, ate }) => {
        const inteira = trechoNaTimeline(clipe, { inicio: de, fim: ate });
        const inicio = Math.max(clipe.inicio, inteira.inicio);
        const fim = Math.min(acaba, inteira.fim);
        const parte = (fim - inicio) / (inteira.fim - inteira.inicio);
        return parte > 0 ? { texto, inicio, fim, parte, clipe } : [];
      });
    });
}

function ehFala(caminho: string): boolean {
  return caminho === FILME;
}

function palavraEm(caminho: string, segundo: number): string | undefined {
  if (!ehFala(caminho)) return undefined;
  return FALA.find(({ de, ate }) => de <= segundo && segundo < ate)?.texto ?? '';
}
