// An agent names clips and cards by their places on the tracks, as the last answer told them. A person who works on the same
// film may have changed those places since, and the call would then change another clip than the one that is meant.

import type { Cartela, Clipe, Projeto, Trilha } from '../../comum/projeto.ts';
import { chamada } from '../chamada.ts';

/** Tracks on which the places stand for other clips or cards than the agent was told. */
const mudadas = new WeakSet<Trilha>();

/** Call it for each project that was just read. */
export function compararComContado(projeto: Projeto): void {
  const { contado } = chamada();
  // Another tool of the agent has written since, which has not answered yet, or doesn't tell the tracks.
  if (!contado || edicaoDe(projeto) > edicaoDe(contado)) return;
  for (const [i, trilha] of projeto.trilhas.entries())
    if (!mesmosLugares(contado.trilhas[i], trilha)) mudadas.add(trilha);
}

/** Call it with each project that an answer tells. */
export function contar(projeto: Projeto): void {
  chamada().aoContar?.(
    projeto,
    projeto.trilhas.some((trilha) => mudadas.has(trilha)),
  );
}

/** Refuses to look for a clip or a card by its place where that has changed. */
export function exigirComoContada(trilha: Trilha): void {
  if (mudadas.has(trilha))
    throw new Error(
      `a pessoa mudou o filme desde a última resposta, e os índices da trilha "${trilha.nome}" podem ser outros — veja estado_projeto e tente de novo. Nada foi alterado.`,
    );
}

function edicaoDe({ _edicaoDeAgente = '' }: Projeto): string {
  return _edicaoDeAgente;
}

function mesmosLugares(era: Trilha | undefined, agora: Trilha): boolean {
  const { clipes, textos } = era ?? { clipes: [], textos: [] };
  return (
    clipes.length === agora.clipes.length &&
    textos.length === agora.textos.length &&
    clipes.every((clipe, i) => mesmoClipe(clipe, agora.clipes[i]!)) &&
    textos.every((cartela, i) => mesmaCartela(cartela, agora.textos[i]!, textos))
  );
}

/** Also when it was trimmed. Only the page gives clips an `_id`. */
function mesmoClipe(era: Clipe, agora: Clipe): boolean {
  if (era._id && agora._id) return era._id === agora._id;
  return era.caminho === agora.caminho && (era.entrada === agora.entrada || era.saida === agora.saida);
}

/** Also when its words were corrected: they are then no other card's. */
function mesmaCartela(era: Cartela, agora: Cartela, todas: readonly Cartela[]): boolean {
  if (era.texto === agora.texto) return true;
  return era.inicio === agora.inicio && !todas.some(({ texto }) => texto === agora.texto);
}
