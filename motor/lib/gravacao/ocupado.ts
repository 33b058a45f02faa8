// The takes that are being recorded, of whatever kind: the app asks for them before it closes.

import type { RespostaOcupado } from '../../../comum/api.ts';

type Ocupacao = RespostaOcupado['tarefas'][number];

const emCurso = new Set<Ocupacao>();

/** Counts a take as running until the returned function is called. */
export function ocupar(id: string, saida: string | null): () => void {
  const ocupacao = { id, tipo: 'gravacao', saida };
  emCurso.add(ocupacao);
  return () => void emCurso.delete(ocupacao);
}

export function gravacoesEmCurso(): Ocupacao[] {
  return [...emCurso];
}
