// One render after the other, one for each format asked for.

import { constants } from 'node:os';
import { mensagemDe } from '../../../comum/erros.ts';
import { emFormato } from '../../../comum/formatos.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { arquivoDoFormato } from '../../lib/filme/exportar/arquivos.ts';
import { anunciarFilme, anunciarRecusa, devePreservar } from '../../lib/filme/exportar/recados.ts';
import type { Projeto } from '../../lib/filme/projeto.ts';
import { existe } from '../../lib/sistema/existe.ts';
import { quandoOrfao } from '../../lib/sistema/orfao.ts';
import { suportarFimDoTerminal } from '../../lib/sistema/terminal.ts';
import { renderizar } from '../renderizar.ts';

export type Exportacao = {
  projeto: Projeto;
  /** One file for each. */
  formatos: readonly string[];
  /** Empty for a name of the program's own in the working folder. */
  saida: string;
  destino: string;
  cartelaFinal: boolean;
  /** Only tell how long the neural upscale would take. */
  estimar: boolean;
};

const SINAIS = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;

/** Gives the exit code. A render that fails doesn't stop the next one, a signal stops all. */
export async function exportar(pedido: Exportacao, dizer: (linha: string) => void): Promise<number> {
  const cancelamento = new AbortController();
  let codigoDeFalha = 1;
  // Ended at once, the process would leave gigabytes of frames behind. A second signal still does it.
  const cancelar = (sinal: NodeJS.Signals): void => {
    codigoDeFalha = 128 + constants.signals[sinal];
    cancelamento.abort(new Error('exportação cancelada'));
  };
  suportarFimDoTerminal();
  for (const sinal of SINAIS) process.once(sinal, cancelar);
  quandoOrfao(() => cancelar('SIGHUP'));
  let prontos = 0;
  try {
    for (const formato of pedido.formatos) {
      if (cancelamento.signal.aborted) break;
      try {
        await exportarFormato(pedido, formato, cancelamento.signal, dizer);
        prontos++;
      } catch (erro) {
        dizer(`\n❌ ${mensagemDe(erro)}\n`);
        await anunciarRecusa(erro);
      }
    }
  } finally {
    for (const sinal of SINAIS) process.off(sinal, cancelar);
  }
  return prontos === pedido.formatos.length ? 0 : codigoDeFalha;
}

async function exportarFormato(
  exportacao: Exportacao,
  formato: string,
  signal: AbortSignal,
  dizer: (linha: string) => void,
): Promise<void> {
  const { projeto, destino, cartelaFinal, estimar } = exportacao;
  const saida = arquivoDoFormato(exportacao, formato);
  const preservar = devePreservar(saida);
  const opcoes = { saida, preservar, destino, aviso: dizer, signal };
  const pedido = emFormato(projeto, formato);
  if (estimar) {
    const { estimativaSegundos, quadros } = await renderizar(pedido, { ...opcoes, soEstimar: true });
    dizer(
      estimativaSegundos === null
        ? '\n⏱  sem upscale neural neste pedido: nada a estimar além do render normal\n'
        : `\n⏱  estimativa do upscale: ~${arredondar(estimativaSegundos / 60, 1)} min (${quadros} quadros)\n`,
    );
    return;
  }
  if (!preservar && (await existe(saida)))
    dizer(`\n⚠️  ${saida} já existe e será SUBSTITUÍDO (para guardar o anterior, mude --saida)`);
  const conferirTextos = formato !== projeto.formato;
  const render = await renderizar(pedido, { ...opcoes, cartelaFinal, conferirTextos });
  const { saida: pronta, tamanho, duracao, segundos, ressalvas } = render;
  await anunciarFilme({ filme: pronta, ressalvas });
  dizer(`\n✅ ${pronta}`);
  dizer(
    `   ${(tamanho / 1_048_576).toFixed(1)} MB · ${duracao.toFixed(1)}s · render em ${segundos}s · nada saiu do seu disco\n`,
  );
}
