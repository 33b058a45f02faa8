// The conversations with the Director. They live in memory and go with the engine.

import { criarFila, type Fila } from '../../../../comum/fila.ts';
import type { Registro } from '../../../../comum/registro.ts';

/** In the service's own shape. Whatever the person says is a text, and all else a list of blocks. */
export type Mensagem =
  { role: 'user'; content: string | Registro[] } | { role: 'assistant'; content: Registro[] };

export type Sessao = {
  readonly id: string;
  /** The project file that the whole conversation is about. */
  readonly projeto: string;
  mensagens: Mensagem[];
  /** When a turn last began, in milliseconds since 1970. */
  tocadaEm: number;
  /** Two turns at once would mix their messages. */
  readonly naVez: Fila;
};

const VIDA_SESSAO_MS = 2 * 60 * 60 * 1000;
const MAX_SESSOES = 50;
const MAX_MENSAGENS = 40;

/** In the order of their creation. */
const sessoes = new Map<string, Sessao>();

/** The conversation `pedida`, or a new one when there is none, or when that is about another project. */
export function abrirSessao(pedida: string | undefined, projeto: string, agora = Date.now()): Sessao {
  const conhecida = sessoes.get(pedida ?? '');
  const id = conhecida?.projeto === projeto ? conhecida.id : novoId(agora);
  podarSessoes(agora);
  const sessao = sessoes.get(id) ?? { id, projeto, mensagens: [], tocadaEm: agora, naVez: criarFila() };
  sessao.tocadaEm = agora;
  sessoes.set(id, sessao);
  podarSessoes(agora);
  return sessao;
}

/** Drops the idle ones, and the oldest of too many. A turn that still runs ends as if nothing had happened. */
export function podarSessoes(agora = Date.now()): void {
  for (const { id, tocadaEm } of sessoes.values()) if (agora - tocadaEm > VIDA_SESSAO_MS) sessoes.delete(id);
  for (const id of sessoes.keys()) {
    if (sessoes.size <= MAX_SESSOES) return;
    sessoes.delete(id);
  }
}

/** The last messages, from one on that the person wrote: the service takes no tool results without their calls. */
export function ultimasMensagens(mensagens: readonly Mensagem[]): Mensagem[] {
  const ultimas = mensagens.slice(-MAX_MENSAGENS);
  return ultimas.slice(ultimas.findIndex(({ content }) => typeof content === 'string'));
}

function novoId(agora: number): string {
  const id = `dir${agora.toString(36)}`;
  return sessoes.has(id) ? novoId(agora + 1) : id;
}
