// Puts a sound that a tool has just made (a take, a narration, music) on an audio track of a project.

import { basename } from 'node:path';
import { mensagemDe } from '../../comum/erros.ts';
import { ARQUIVO_DE_PROJETO } from '../../comum/nomes.ts';
import { novaTrilha, type Projeto } from '../../motor/lib/filme/projeto.ts';
import { inserirNoProjeto } from '../../motor/lib/gravacao/audio.ts';
import { alterar, carregar } from './arquivo.ts';
import type { Resumo } from './resumo.ts';

export type DestinoDoSom = {
  /** The project's name, for naming the sound's file or folder. */
  nome: string;
  /** The summary is nested, because its `duracao` is the timeline's and would hide the sound's. */
  colocar(arquivo: string, inicioNaLinha: number): Promise<SomColocado>;
};

/** `trilha` is the name of the track. */
type SomColocado = { trilha: string; inicioNaLinha: number; projeto: Resumo };

/**
 * Null without a project. Call it before the slow work: it refuses a project or a track that won't do. Without
 * `trilha` the sound goes to the audio track named `nomeDaTrilha`, else to the first; either is made if missing.
 */
export async function destinoDoSom(
  args: { projeto?: string; trilha?: string },
  nomeDaTrilha?: string,
): Promise<DestinoDoSom | null> {
  if (!args.projeto) return null;
  const inserir = (projeto: Projeto, arquivo: string, inicioNaLinha: number): string => {
    const id = args.trilha || (nomeDaTrilha && trilhaChamada(projeto, nomeDaTrilha));
    return inserirNoProjeto(projeto, { arquivo, inicioNaLinha }, id).nomeTrilha;
  };
  const lido = await carregar(args.projeto);
  // A trial on a copy that is never saved.
  inserir(lido.projeto, 'ensaio.wav', 0);
  return {
    nome: basename(lido.arquivo).replace(ARQUIVO_DE_PROJETO, ''),
    async colocar(arquivo, inicioNaLinha) {
      try {
        const { valor, resumo } = await alterar(lido.arquivo, (atual) =>
          inserir(atual, arquivo, inicioNaLinha),
        );
        return { trilha: valor, inicioNaLinha, projeto: resumo };
      } catch (erro) {
        // A performance can't be repeated, so the refusal must say where it is.
        throw new Error(`o áudio ficou em ${arquivo}, mas não entrou no projeto: ${mensagemDe(erro)}`);
      }
    },
  };
}

/** The id of the audio track of that name, which is made if it is missing. */
export function trilhaChamada(projeto: Projeto, nome: string): string {
  const achada = projeto.trilhas.find((trilha) => trilha.tipo === 'audio' && trilha.nome === nome);
  if (achada) return achada.id;
  const nova = { ...novaTrilha(projeto, 'audio'), nome };
  projeto.trilhas.push(nova);
  return nova.id;
}
