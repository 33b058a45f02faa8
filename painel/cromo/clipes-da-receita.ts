// What a recipe makes of the chosen files: one clip for each, end to end.

import { arredondar } from '../../comum/numeros.ts';
import { type Clipe, duracaoNaTimeline, tempoParado } from '../../comum/projeto.ts';
import { type Info, novoClipe } from '../trilhas/chegada.ts';
import type { Receita } from './receitas.ts';

const SEGUNDOS_DA_TRANSICAO = 0.4;
/** Of a file that could not be measured. */
const SEGUNDOS_PRESUMIDOS = 4;

export function clipesDaReceita(
  receita: Receita,
  arquivos: readonly { caminho: string; info: Info }[],
): Clipe[] {
  const { transicao, filtro, movimento = 'nenhum', limparIA = 0 } = receita;
  const sobreposicao = transicao === 'corte' ? 0 : SEGUNDOS_DA_TRANSICAO;
  let inicio = 0;
  return arquivos.map(({ caminho, info }) => {
    const inteiro = novoClipe(caminho, info, inicio);
    const clipe: Clipe = {
      ...inteiro,
      ...(!tempoParado(inteiro) && corteDe(inteiro.saida ?? SEGUNDOS_PRESUMIDOS, receita)),
      ...{ filtro, movimento, limparIA, transicao, transicaoDuracao: SEGUNDOS_DA_TRANSICAO },
    };
    const duracao = duracaoNaTimeline(clipe);
    // A clip shorter than the transition must still start before the next one.
    inicio = arredondar(inicio + Math.max(duracao - sobreposicao, duracao / 2), 3);
    return clipe;
  });
}

function corteDe(duracao: number, { aparar }: Receita): { entrada: number; saida: number } {
  if (!aparar) return { entrada: 0, saida: duracao };
  const saida = Math.max(0.6, duracao - Math.min(0.35, 0.05 * duracao));
  return {
    entrada: arredondar(Math.min(0.4, 0.06 * duracao), 3),
    saida: Math.min(duracao, arredondar(saida, 3)),
  };
}
