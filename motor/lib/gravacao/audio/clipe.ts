// A take, or any other sound file with a start, as a clip of the project.

import { tomarLugar, trilhaDoSom } from '../../../../comum/cortes.ts';
import { type Clipe, normalizarClipe, novaTrilha, type Projeto, porInicio } from '../../filme/projeto.ts';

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
 * Into the track of that id; else into the place of an earlier version, or to where a new sound goes, among the tracks called
 * `nome` if there is one. The caller saves the project.
 */
export function inserirNoProjeto(
  projeto: Projeto,
  take: SomComInicio | null,
  idDaTrilha?: string,
  nome?: string,
): { projeto: Projeto; trilha: string; nomeTrilha: string; clipe: Clipe; semLegendas?: boolean } {
  const { duracao, _feito, _narra } = take ?? {};
  const clipe = normalizarClipe({ ...comoClipe(take), _duracaoArquivo: duracao, _feito, _narra });
  const { trilhas } = projeto;
  const pedida = trilhas.find(({ id }) => id === idDaTrilha);
  if (pedida && pedida.tipo !== 'audio') throw new Error(`a trilha "${pedida.nome}" não é de áudio`);
  const doAnterior = tomarLugar(projeto, clipe, { em: pedida });
  if (doAnterior) {
    const { trilha, semLegendas } = doAnterior;
    return { projeto, trilha: trilha.id, nomeTrilha: trilha.nome, clipe, semLegendas };
  }
  const fim = clipe.inicio + (duracao ?? 0);
  const trilha =
    pedida ?? trilhaDoSom(projeto, { ...clipe, fim }, { nome }) ?? novaTrilha(projeto, 'audio', nome);
  if (!trilhas.includes(trilha)) trilhas.push(trilha);
  trilha.clipes = [...trilha.clipes, clipe].sort(porInicio);
  return { projeto, trilha: trilha.id, nomeTrilha: trilha.nome, clipe };
}
