// Puts a sound that a tool has just made (a take, a narration, music) on an audio track of a project.

import { basename } from 'node:path';
import { mensagemDe } from '../../comum/erros.ts';
import { ARQUIVO_DE_PROJETO } from '../../comum/nomes.ts';
import { duracaoDoFilme } from '../../comum/projeto.ts';
import type { Clipe, Projeto } from '../../motor/lib/filme/projeto.ts';
import { inserirNoProjeto, type SomComInicio } from '../../motor/lib/gravacao/audio.ts';
import { naChamada } from '../chamada.ts';
import { exigirDestrancada } from './achar.ts';
import { alterar, carregar } from './arquivo.ts';
import { avisoDaSobra } from './avisos-do-export.ts';
import { avisos } from './cartelas.ts';
import type { Resumo } from './resumo.ts';
import { segundoDeAgora } from './segundos.ts';

export type DestinoDoSom = {
  /** The project's name, for naming the sound's file or folder. */
  nome: string;
  /** The summary is nested, because its `duracao` is the timeline's and would hide the sound's. */
  colocar(som: SomPronto): Promise<SomColocado>;
};

type SomPronto = Required<Pick<SomComInicio, 'inicioNaLinha' | 'duracao' | '_feito'>> & {
  arquivo: string;
  _narra?: string;
};

/** `trilha` is the name of the track. `noLugarDe` are the files of an earlier version, which has left for it: it then begins where that did. */
type SomColocado = {
  trilha: string;
  inicioNaLinha: number;
  noLugarDe?: string[];
  projeto: Resumo & { aviso?: string };
};

/**
 * Null without a project. Call it before the slow work: it refuses a project or a track that won't do. Without
 * `trilha` the sound goes to the audio track named `nomeDaTrilha`, else to the first for a voice; either is made if missing.
 */
export async function destinoDoSom(
  args: { projeto?: string; trilha?: string },
  nomeDaTrilha?: string,
): Promise<DestinoDoSom | null> {
  if (!args.projeto) return null;
  const inserir = (
    projeto: Projeto,
    som: SomComInicio,
  ): Pick<SomColocado, 'trilha' | 'inicioNaLinha'> & { semLegendas: boolean | undefined } => {
    const pedida = projeto.trilhas.find(({ id }) => id === args.trilha);
    if (pedida) exigirDestrancada(pedida);
    const { nomeTrilha, clipe, semLegendas } = inserirNoProjeto(projeto, som, args.trilha, nomeDaTrilha);
    return { trilha: nomeTrilha, inicioNaLinha: clipe.inicio, semLegendas };
  };
  const lido = await carregar(args.projeto);
  const antes = structuredClone(lido.projeto);
  // A trial on a copy that is never saved.
  inserir(lido.projeto, { arquivo: 'ensaio.wav' });
  return {
    nome: basename(lido.arquivo).replace(ARQUIVO_DE_PROJETO, ''),
    async colocar(som) {
      try {
        let projeto = lido.projeto;
        const por = (atual: Projeto) => {
          projeto = atual;
          const eram = clipesDe(atual);
          // What is narrated belongs to a picture, which the person may have moved meanwhile.
          const onde = inserir(atual, {
            ...som,
            ...(som._feito === 'narrado' && {
              inicioNaLinha: segundoDeAgora(antes, atual, som.inicioNaLinha),
            }),
          });
          const ficam = new Set(clipesDe(atual));
          const sairam = eram.flatMap((clipe) => (ficam.has(clipe) ? [] : clipe.caminho));
          return { ...onde, ...(sairam.length && { noLugarDe: [...new Set(sairam)] }) };
        };
        // Its second was asked for before the work: what is made by now is not refused for it.
        const { valor, resumo, aviso } = await naChamada({ segundos: [] }, () => alterar(lido.arquivo, por));
        const { semLegendas, ...posto } = valor;
        const fim = duracaoDoFilme(projeto);
        const cortada = ({ caminho, inicio }: Clipe): boolean => caminho === som.arquivo && inicio < fim;
        const sobra = som._feito === 'narrado' && (await avisoDaSobra(projeto, cortada));
        const legendas =
          semLegendas &&
          `as legendas do que se dizia antes saíram — para ter as novas, chame legendar com trilha "${posto.trilha}"`;
        const ditos = avisos(aviso, sobra, legendas);
        return { ...posto, projeto: { ...resumo, ...(ditos && { aviso: ditos }) } };
      } catch (erro) {
        // A performance can't be repeated, so the refusal must say where it is.
        throw new Error(`o áudio ficou em ${som.arquivo}, mas não entrou no projeto: ${mensagemDe(erro)}`);
      }
    },
  };
}

function clipesDe({ trilhas }: Projeto): Clipe[] {
  return trilhas.flatMap(({ clipes }) => clipes);
}
