// What a recipe makes of the chosen files: one clip for each, end to end, and its transition between them.

import { arredondar } from '../../comum/numeros.ts';
import { type Clipe, duracaoNaTimeline, type Trecho, type Trilha, tempoParado } from '../../comum/projeto.ts';
import type { SilencioPorArquivo } from '../../comum/silencio.ts';
import { temTransicao } from '../../comum/transicoes.ts';
import { juncoesDe, porTransicao } from '../galerias/juncoes.ts';
import { type Info, novoClipe } from '../trilhas/chegada.ts';
import type { Receita } from './receitas.ts';

const SEGUNDOS_DA_TRANSICAO = 0.4;
/** Of a file that could not be measured. */
const SEGUNDOS_PRESUMIDOS = 4;
/** Seconds of quiet that stay before the first sound and after the last one, beside the 0.08 that `comSom` holds of it. */
const SOBRA = 0.02;

/** `comSom` are the stretches that carry sound; absent for a silent film. */
export type ArquivoEscolhido = { caminho: string; info: Info; comSom?: readonly Trecho[] | undefined };

export function clipesDaReceita(receita: Receita, arquivos: readonly ArquivoEscolhido[]): Clipe[] {
  const { filtro, movimento = 'nenhum', limparIA = 0 } = receita;
  let inicio = 0;
  return arquivos.map(({ caminho, info, comSom }) => {
    const inteiro = novoClipe(caminho, info, inicio);
    const clipe: Clipe = {
      ...inteiro,
      ...(!tempoParado(inteiro) && corteDe(inteiro.saida ?? SEGUNDOS_PRESUMIDOS, receita, comSom)),
      filtro,
      movimento,
      limparIA,
      transicaoDuracao: SEGUNDOS_DA_TRANSICAO,
    };
    inicio = arredondar(inicio + duracaoNaTimeline(clipe), 3);
    return clipe;
  });
}

/**
 * Call it once the pauses are out: each take then begins and ends with a word, and a transition that was there before would lie
 * over both. What comes to lie behind the last clip gets the same one.
 */
export function porTransicoes(trilha: Trilha, receita: Receita, silencioDe: SilencioPorArquivo): void {
  if (!temTransicao(receita)) return;
  const { transicao } = receita;
  const emendas = juncoesDe([trilha]).filter(({ a, b }) => a.caminho !== b.caminho);
  for (const emenda of emendas.toReversed()) porTransicao([trilha], emenda, transicao, silencioDe);
  trilha.clipes.at(-1)!.transicao = transicao;
}

/** Trims both ends a little, but nothing that is said there. */
function corteDe(
  duracao: number,
  { aparar }: Receita,
  comSom: readonly Trecho[] = [],
): { entrada: number; saida: number } {
  if (!aparar) return { entrada: 0, saida: duracao };
  const [primeiro, ultimo] = [comSom[0], comSom.at(-1)];
  const antes = primeiro ? Math.max(0, primeiro.inicio - SOBRA) : duracao;
  const depois = ultimo ? Math.max(0, duracao - ultimo.fim - SOBRA) : duracao;
  const saida = Math.max(0.6, duracao - Math.min(0.35, 0.05 * duracao, depois));
  return {
    entrada: arredondar(Math.min(0.4, 0.06 * duracao, antes), 3),
    saida: Math.min(duracao, arredondar(saida, 3)),
  };
}
