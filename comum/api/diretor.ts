// The Director: the person says what the film should become, and a language model edits it with the agents' tools.

import type { Registro } from '../registro.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDoDiretor = {
  'POST /api/diretor': { corpo: PedidoAoDiretor; resposta: RespostaNovaTarefa<TurnoDoDiretor> };
};

export type PedidoAoDiretor = {
  /** Of the conversation that goes on. A new one begins without it, and when that was about another project. */
  sessao?: string | undefined;
  mensagem: string;
  /** Path of the saved project. */
  projeto: string;
};

/** What a turn leaves on its task. `passos` grows while the task still runs. */
export type TurnoDoDiretor = {
  sessao: string;
  passos: PassoDoDiretor[];
  /** False when the turn was cut off after its last allowed call. */
  fim: boolean;
  /** Tokens that the service counted. */
  uso: { entrada: number; saida: number };
  /** Names of the person's skills that took part. */
  skills: string[];
  aviso?: string;
};

export type PassoDoDiretor =
  | { tipo: 'fala'; texto: string }
  /** `resultado` and `erro` exclude each other, and come when the call has ended. */
  | { tipo: 'ferramenta'; nome: string; args: Registro; resultado?: string; erro?: string };
