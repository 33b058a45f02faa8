// A take, or any other sound file with a start, as a clip of the project.

import { type Clipe, normalizarClipe, novaTrilha, type Projeto, porInicio } from '../../filme/projeto.ts';

export type SomComInicio = { arquivo?: string | null; inicioNaLinha?: number; de?: number };

/** The latency is part of `inicioNaLinha`: whoever adds it again shifts the take twice. */
export function comoClipe(
  take: SomComInicio | null,
): Pick<Clipe, 'caminho' | 'inicio' | 'entrada' | 'saida' | 'volume'> {
  if (!take?.arquivo) throw new Error('take sem arquivo');
  return {
    caminho: take.arquivo,
    inicio: take.inicioNaLinha ?? take.de ?? 0,
    entrada: 0,
    saida: null,
    volume: 1,
  };
}

/** Into the track of that id, else the first audio track, else a new one. The caller saves the project. */
export function inserirNoProjeto(
  projeto: Projeto,
  take: SomComInicio | null,
  idDaTrilha?: string,
): { projeto: Projeto; trilha: string; nomeTrilha: string } {
  const clipe = normalizarClipe(comoClipe(take));
  const { trilhas } = projeto;
  const trilha =
    trilhas.find(({ id }) => id === idDaTrilha) ??
    trilhas.find(({ tipo }) => tipo === 'audio') ??
    novaTrilha(projeto, 'audio');
  if (trilha.tipo !== 'audio') throw new Error(`a trilha "${trilha.nome}" não é de áudio`);
  if (!trilhas.includes(trilha)) trilhas.push(trilha);
  trilha.clipes = [...trilha.clipes, clipe].sort(porInicio);
  return { projeto, trilha: trilha.id, nomeTrilha: trilha.nome };
}
