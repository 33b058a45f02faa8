// What the card of a film shows, whether a file or a draft holds it.

import { arredondar } from '../numeros.ts';
import { type Registro, registros } from '../registro.ts';
import { tempoParado } from './duracao.ts';
import { completarClipe } from './itens.ts';
import { fimDoClipe } from './tempo.ts';
import type { Clipe } from './tipos.ts';

export type ResumoDoFilme = {
  formato: string | null;
  /** Seconds, without the effect of speed ramps. */
  duracao: number;
  clipes: number;
  /** The files of the video tracks, of which the first that exists may serve as the cover. */
  imagens: unknown[];
};

/** Takes any record: a project as it was written, whoever wrote it. */
export function resumirFilme(projeto: Registro): ResumoDoFilme {
  const trilhas = registros(projeto.trilhas);
  const clipesDe = (lista: readonly Registro[]): Registro[] =>
    lista.flatMap((trilha) => registros(trilha.clipes));
  const clipes = clipesDe(trilhas);
  const fim = clipes.reduce((maior, clipe) => Math.max(maior, fimConhecido(completarClipe(clipe))), 0);
  return {
    formato: typeof projeto.formato === 'string' ? projeto.formato : null,
    duracao: arredondar(fim, 1),
    clipes: clipes.length,
    imagens: clipesDe(trilhas.filter(({ tipo }) => tipo === 'video')).map(({ caminho }) => caminho),
  };
}

/** A clip whose length nobody has measured yet counts with its start alone. */
function fimConhecido(clipe: Clipe): number {
  const medido = clipe.saida !== null || clipe._duracaoArquivo || tempoParado(clipe);
  return medido ? fimDoClipe(clipe) : clipe.inicio;
}
