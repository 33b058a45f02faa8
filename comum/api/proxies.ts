// Edit proxies: the light copies that the page plays in place of heavy files.

import type { Bytes } from '../api.ts';

export type RotasDosProxies = {
  /** `v` is not read: it gives a file that was written anew another address. */
  'GET /api/proxy': { query: { f: string; v?: string }; resposta: Bytes };
  'GET /api/proxy-estado': { query: { f: string }; resposta: RespostaProxyEstado };
  /** Whether a photo is see-through anywhere, which its proxy doesn't show. */
  'GET /api/transparencia': { query: { f: string }; resposta: { transparente: boolean } };
  /** A film in grey of the same length: black where the picture is see-through, white where it hides all below it. */
  'GET /api/furos': { query: { f: string; v?: string }; resposta: Bytes };
  /** The first file is the most urgent. */
  'POST /api/proxy-aquecer': { corpo: { arquivos: string[] }; resposta: RespostaProxyAquecer };
  'GET /api/proxies': { resposta: ResumoDeProxies };
};

/** A path and its place in the queue; a smaller number is more urgent, 0 is what the person waits for. */
export type ProxyPedido = { chave: string; nome: string; arquivo: string; prioridade: number };

export type ResumoDeProxies = {
  /** Being made, in the order in which they were begun. */
  ativos: (ProxyPedido & { progresso: number })[];
  /** Waiting, the next one first. */
  naFila: ProxyPedido[];
  /** Of both lists. */
  total: number;
  /** Since the engine started. */
  concluidos: number;
  falhas: number;
  ocupado: boolean;
  /** A fraction of 1, like every progress here. */
  progressoGeral: number;
};

export type EstadoNaFila = {
  estado: 'gerando' | 'na-fila' | 'falhou' | 'ocioso';
  gerando: boolean;
  naFila: boolean;
  /** 1 for the next one to be begun; 0 outside the queue. */
  posicao: number;
  progresso: number;
  erro?: string;
};

/** `/api/proxy` while there is nothing to play yet. */
export type RespostaProxyEmObras = { gerando: true; posicao: number; progresso: number };

export type RespostaProxyEstado = Omit<EstadoNaFila, 'estado' | 'erro'> & {
  pronto: boolean;
  /** Changes when the file is written anew. */
  versao: string;
  estado: EstadoNaFila['estado'] | 'pronto';
  erro: string | null;
};

export type RespostaProxyAquecer = ResumoDeProxies & {
  pedidos: number;
  prontos: number;
  /** The files whose proxies are ready. */
  prontosLista: string[];
  /** The `versao` of every file that exists. */
  versoes: Record<string, string>;
  rejeitados: number;
};
