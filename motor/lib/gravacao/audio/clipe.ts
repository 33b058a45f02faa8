// A take, or any other sound file with a start, as a clip of the project.

import { tomarLugar, trilhaDaVoz } from '../../../../comum/cortes.ts';
import {
  type Clipe,
  normalizarClipe,
  novaTrilha,
  type Projeto,
  porInicio,
  type Trilha,
} from '../../filme/projeto.ts';

export type SomComInicio = {
  arquivo?: string | null;
  inicioNaLinha?: number;
  de?: number;
  duracao?: number;
} & Pick<Clipe, '_feito' | '_narra'>;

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

/**
 * Into the track of that id; else into the place of what was made for the same moment before, or into the track that `padrao`
 * gives, which is the first on which a voice is heard, or a new one. The caller saves the project.
 */
export function inserirNoProjeto(
  projeto: Projeto,
  take: SomComInicio | null,
  idDaTrilha?: string,
  padrao?: () => Trilha,
): { projeto: Projeto; trilha: string; nomeTrilha: string; inicio: number } {
  const { duracao, _feito, _narra } = take ?? {};
  const clipe = normalizarClipe({ ...comoClipe(take), _duracaoArquivo: duracao, _feito, _narra });
  const { trilhas } = projeto;
  const pedida = trilhas.find(({ id }) => id === idDaTrilha);
  if (pedida && pedida.tipo !== 'audio') throw new Error(`a trilha "${pedida.nome}" não é de áudio`);
  const doAnterior = tomarLugar(projeto, clipe, { em: pedida });
  const { inicio } = clipe;
  if (doAnterior) return { projeto, trilha: doAnterior.id, nomeTrilha: doAnterior.nome, inicio };
  const trecho = { inicio: clipe.inicio, fim: clipe.inicio + (duracao ?? 0) };
  const trilha =
    pedida ??
    padrao?.() ??
    trilhaDaVoz(projeto, trecho, _feito === 'gravado') ??
    novaTrilha(projeto, 'audio');
  if (!trilhas.includes(trilha)) trilhas.push(trilha);
  trilha.clipes = [...trilha.clipes, clipe].sort(porInicio);
  return { projeto, trilha: trilha.id, nomeTrilha: trilha.nome, inicio };
}
