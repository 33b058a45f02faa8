// Captions from speech: the words of a media file as cards that can be read in time. They keep the time of
// the file; where they go on a timeline is for the caller to say.

import type { CartelaDeFala } from '../../../comum/api.ts';
import { emBloco, type OpcoesDeCartela, porPalavra } from '../../../comum/cartelas.ts';
import { numero } from '../../../comum/numeros.ts';
import { type Cabecalho, lerCabecalho } from '../programas/cabecalho.ts';
import { ajustar, type Contagens, type Restante } from './legibilidade.ts';
import { type OpcoesDeTranscricao, transcrever as ouvir, type Transcricao } from './transcricao.ts';

export type OpcoesDeLegenda = OpcoesDeCartela &
  Omit<OpcoesDeTranscricao, 'prompt' | 'guiado'> & {
    /** "dinamica": a few words at a time, large. Anything else: short lines at the bottom. */
    modo?: string | undefined;
    /** Of the frame in which the cards are meant to be read, in pixels. */
    larguraQuadro?: number | undefined;
  };

export type Legendas = Pick<Transcricao, 'idioma' | 'idiomaChutado' | 'modelo' | 'doCache' | 'ajustes'> & {
  /** In time order; none when nobody speaks. */
  cartelas: CartelaDeFala[];
  /** What had to be done for them to be readable. */
  legibilidade: Contagens & { restantes: Restante[] };
};

export async function transcrever(arquivo: string, opcoes: OpcoesDeLegenda = {}): Promise<Legendas> {
  const { modo, larguraQuadro: L = 1080 } = opcoes;
  const { semAprendizado, refazer, idioma, modelo, filme, aoAndar, signal } = opcoes;
  const fala = await ouvir(arquivo, { semAprendizado, refazer, idioma, modelo, filme, aoAndar, signal });
  const limiteFim = await duracaoDe(arquivo);
  const montar = modo === 'dinamica' ? porPalavra : emBloco;
  const { cartelas, ...legibilidade } = await ajustar(montar(fala.palavras, opcoes, limiteFim), {
    L,
    limiteFim,
  });
  return {
    cartelas,
    legibilidade,
    ...(fala.idiomaChutado && { idiomaChutado: true }),
    idioma: fala.idioma,
    modelo: fala.modelo,
    doCache: fala.doCache,
    ajustes: fala.ajustes,
  };
}

/** Seconds; without an end when the file doesn't tell. */
async function duracaoDe(arquivo: string): Promise<number> {
  const { format } = await lerCabecalho(arquivo).catch((): Cabecalho => ({}));
  return numero(format?.duration) || Number.POSITIVE_INFINITY;
}
