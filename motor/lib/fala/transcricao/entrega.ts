// A reading as its callers get it: the person's corrections of today over the words that were heard.

import type { TrechoFalado } from '../../../../comum/api.ts';
import { textoDe } from '../../../../comum/palavras.ts';
import { type Confianca, type Corrigida, carregar, corrigir } from '../aprendizado.ts';
import { podeMudar } from './filme.ts';
import { acharLeitura, guiadaDe, leiturasDe, type Registro } from './guardadas.ts';
import { hashDoConteudo } from './hash.ts';
import { lerPedido, type OpcoesDeTranscricao, type Pedido } from './pedido.ts';

/** Words in seconds of the file. */
export type Transcricao = Corrigida & {
  comVoz?: TrechoFalado[];
  /** The path that was heard; the same content may lie under another one too. */
  arquivo: string;
  /** The language heard. */
  idioma: string;
  /** See `FalaOuvida`. */
  idiomaChutado?: true;
  idiomaPedido: string;
  modelo: string;
  guiado: boolean;
  /** The end of the last word. */
  duracao: number;
  texto: string;
  confianca: Confianca;
  /** The person's terms that guided the hearing. */
  promptUsado: string | null;
  ajustes: { aparadasNoSom: number; descartadasSemFala: number };
  semFala: boolean;
  /** Nothing was heard for this answer. */
  doCache: boolean;
};

export async function entregar(lida: Registro, pedido: Pedido, doCache: boolean): Promise<Transcricao> {
  const aprendido = carregar();
  const guiada = pedido.guiado ? guiadaDe(lida, aprendido) : null;
  const { palavras: ouvidas, aparadas, descartadas, confianca } = guiada ?? lida.cru;
  const corrigida = pedido.semAprendizado
    ? { palavras: ouvidas, trocas: [], sugestoes: [] }
    : await corrigir(aprendido, ouvidas, lida.idioma);
  const { palavras } = corrigida;
  return {
    ...corrigida,
    ...(lida.comVoz && { comVoz: lida.comVoz }),
    arquivo: lida.arquivo,
    idioma: lida.idioma,
    ...((await podeMudar(lida, pedido)) && { idiomaChutado: true }),
    idiomaPedido: lida.pedido || lida.idioma,
    modelo: lida.modelo,
    guiado: guiada !== null,
    duracao: palavras.at(-1)?.ate ?? 0,
    texto: textoDe(palavras),
    confianca,
    promptUsado: guiada?.prompt ?? null,
    ajustes: { aparadasNoSom: aparadas ?? 0, descartadasSemFala: descartadas ?? 0 },
    semFala: palavras.length === 0,
    doCache,
  };
}

/** The best reading that is kept, also of another language or model; null without one. Never hears the file. */
export async function doCache(
  arquivo: string,
  opcoes: OpcoesDeTranscricao = {},
): Promise<Transcricao | null> {
  const pedido = lerPedido(opcoes);
  try {
    const lida = await acharLeitura(arquivo, pedido);
    return lida && (await entregar(lida, pedido, true));
  } catch {
    return null;
  }
}

/**
 * What is kept of the file in exactly so many words, as they were heard; null without any. A hearing counts here even where a
 * term that guided it was forgotten or is written otherwise now.
 */
export async function doCacheCom(quantas: number, arquivo: string): Promise<Transcricao | null> {
  const pedido = lerPedido({ semAprendizado: true });
  // A film may have lost its file.
  const hash = await hashDoConteudo(arquivo).catch(() => null);
  for (const lida of hash ? await leiturasDe(hash) : [])
    for (const cru of [lida.guiada, lida.cru])
      if (cru?.palavras.length === quantas) return entregar({ ...lida, cru }, pedido, true);
  return null;
}

/** False also when it can't be told. */
export async function existeNoCache(arquivo: string, opcoes: OpcoesDeTranscricao = {}): Promise<boolean> {
  try {
    return (await acharLeitura(arquivo, lerPedido(opcoes))) !== null;
  } catch {
    return false;
  }
}
