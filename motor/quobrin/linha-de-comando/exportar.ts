// One render after the other, one for each format asked for.

import { constants } from 'node:os';
import { extname, resolve } from 'node:path';
import { arredondar } from '../../../comum/numeros.ts';
import { DESTINOS, RE_VIDEO, resolverId, SAIDA } from '../../lib/codecs.ts';
import { existe } from '../../lib/imagens.ts';
import type { Projeto } from '../../lib/projeto.ts';
import { caminhoDeSaida } from '../renderizar/destino.ts';
import { renderizar } from '../renderizar.ts';
import { mensagemDe } from './recusa.ts';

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

/** Gives the exit code. A render that fails doesn't stop the next one, a signal stops all. */
export async function exportar(pedido: Exportacao, dizer: (linha: string) => void): Promise<number> {
  const cancelamento = new AbortController();
  let codigoDeFalha = 1;
  // Ended at once, the process would leave gigabytes of frames behind. A second signal still does it.
  const cancelar = (sinal: NodeJS.Signals): void => {
    codigoDeFalha = 128 + constants.signals[sinal];
    cancelamento.abort(new Error('exportação cancelada'));
  };
  process.once('SIGINT', cancelar).once('SIGTERM', cancelar);
  let prontos = 0;
  try {
    for (const formato of pedido.formatos) {
      if (cancelamento.signal.aborted) break;
      try {
        await exportarFormato(pedido, formato, cancelamento.signal, dizer);
        prontos++;
      } catch (erro) {
        dizer(`\n❌ ${mensagemDe(erro)}\n`);
      }
    }
  } finally {
    process.off('SIGINT', cancelar).off('SIGTERM', cancelar);
  }
  return prontos === pedido.formatos.length ? 0 : codigoDeFalha;
}

async function exportarFormato(
  { projeto, formatos, saida: base, destino, cartelaFinal, estimar }: Exportacao,
  formato: string,
  signal: AbortSignal,
  dizer: (linha: string) => void,
): Promise<void> {
  const saida = nomeDaSaida(base || resolve('quobrin'), formatos.length > 1 ? formato : null);
  const opcoes = { saida, destino, aviso: dizer, signal };
  const pedido = { ...projeto, formato };
  if (estimar) {
    const { estimativaSegundos, quadros } = await renderizar(pedido, { ...opcoes, soEstimar: true });
    dizer(
      estimativaSegundos === null
        ? '\n⏱  sem upscale neural neste pedido: nada a estimar além do render normal\n'
        : `\n⏱  estimativa do upscale: ~${arredondar(estimativaSegundos / 60, 1)} min (${quadros} quadros)\n`,
    );
    return;
  }
  const alvo = arquivoFinal(saida, projeto.codec, destino || projeto.destino);
  if (await existe(alvo))
    dizer(`\n⚠️  ${alvo} já existe e será SUBSTITUÍDO (para guardar o anterior, mude --saida)`);
  const { saida: pronta, tamanho, duracao, segundos } = await renderizar(pedido, { ...opcoes, cartelaFinal });
  dizer(`\n✅ ${pronta}`);
  dizer(
    `   ${(tamanho / 1_048_576).toFixed(1)} MB · ${duracao.toFixed(1)}s · render em ${segundos}s · nada saiu do seu disco\n`,
  );
}

/** What the render will write: the profile, which a destination may choose, brings its own extension. */
function arquivoFinal(saida: string, codec: string, destino: string | null): string {
  const lugar = Object.entries(DESTINOS).find(([id]) => id === destino)?.[1];
  return caminhoDeSaida(saida, SAIDA[resolverId(lugar?.codec ?? codec) || 'h264'].ext);
}

/**
 * "video.mp4" becomes "video-9x16.mp4" in a batch. What no film ends with is part of the name: without an
 * extension of its own, "aula 1.2" would lose its number to that of the profile.
 */
function nomeDaSaida(base: string, formato: string | null): string {
  const ext = RE_VIDEO.test(base) ? extname(base) : '';
  const nome = base.slice(0, base.length - ext.length);
  return `${nome}${formato ? `-${formato.replace(':', 'x')}` : ''}${ext || '.mp4'}`;
}
