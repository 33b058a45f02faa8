// The treatments of one take in their order, each on the file that the one before it wrote.

import type { TakeTratado } from '../../../../comum/api.ts';
import { escrito } from '../../../../comum/registro.ts';
import { exigirAudio } from '../../programas/cabecalho.ts';
import { finito } from '../../programas/grafo.ts';
import { andamento } from './andamento.ts';
import { ajustarGanho, exigirAlvo } from './ganho.ts';
import { reduzirRuido } from './ruido.ts';

/** As in `PedidoDeTratamento`, not yet checked. */
export type Tratamentos = { readonly [Campo in 'ruido' | 'forca' | 'nivelar' | 'andamento']?: unknown };

export async function tratar(take: string, pedido: Tratamentos): Promise<TakeTratado> {
  const forca = finito(pedido.forca ?? 1, 'forca');
  const lufs = pedido.nivelar === undefined || pedido.nivelar === null ? null : exigirAlvo(pedido.nivelar);
  await exigirAudio(take, 'não há som para tratar');
  const feito: TakeTratado = { cru: take, resultado: take };
  if (pedido.ruido) {
    feito.limpo = await reduzirRuido(take, { perfil: escrito(pedido.ruido), forca });
    feito.resultado = feito.limpo.arquivo;
  }
  if (lufs !== null) {
    feito.nivelado = await ajustarGanho(feito.resultado, { lufs });
    feito.resultado = feito.nivelado.arquivo;
  }
  // The raw take is read, because noise reduction softens the attacks.
  if (pedido.andamento) feito.andamento = await andamento(take);
  return feito;
}
