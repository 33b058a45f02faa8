// The files of a project: those that its tracks use, and those that were imported and wait.

import type { ItemMidia } from '../../comum/api.ts';
import type { Trilha } from '../../comum/projeto.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { ehSoAudio, type Info } from '../trilhas/chegada.ts';

export type ArquivoDoProjeto = {
  caminho: string;
  nome: string;
  /** How many clips show it. */
  usos: number;
  /** 0 when nothing tells it. */
  duracao: number;
  soAudio: boolean;
};

/** The most used first, then by name. */
export function juntarPiscina(
  trilhas: readonly Trilha[],
  importados: readonly ItemMidia[],
  infoDe: (caminho: string) => Info,
): ArquivoDoProjeto[] {
  const arquivos = new Map<string, ArquivoDoProjeto>();
  const arquivoDe = (caminho: string): ArquivoDoProjeto => {
    const conhecido = arquivos.get(caminho);
    if (conhecido) return conhecido;
    const info = infoDe(caminho);
    const duracao = info.duracao ?? 0;
    const novo = {
      caminho,
      nome: nomeDoArquivo(caminho),
      usos: 0,
      duracao,
      soAudio: ehSoAudio(caminho, info),
    };
    arquivos.set(caminho, novo);
    return novo;
  };
  for (const clipe of trilhas.flatMap(({ clipes }) => clipes)) {
    const arquivo = arquivoDe(clipe.caminho);
    arquivo.usos++;
    arquivo.duracao ||= clipe._duracaoArquivo ?? 0;
  }
  for (const { caminho } of importados) arquivoDe(caminho);
  return [...arquivos.values()].sort((a, b) => b.usos - a.usos || a.nome.localeCompare(b.nome));
}
