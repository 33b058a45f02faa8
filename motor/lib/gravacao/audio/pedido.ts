// From a request to how the input is opened. The device is looked up at every start: it may have been
// unplugged since it was chosen.

import type { ParametrosDeGravacao } from '../../../../comum/api.ts';
import { numero } from '../../../../comum/numeros.ts';
import { escrito } from '../../../../comum/registro.ts';
import type { Inventario } from '../audio-io.ts';

/** As it came from a route or from an agent. */
export type PedidoDeEntrada = Partial<
  Record<'entrada' | 'canais' | 'canal' | 'taxa' | 'bits' | 'ate', unknown>
>;

export type EntradaResolvida = {
  op: ParametrosDeGravacao;
  /** The device's own warning. */
  aviso: string;
  /** 0 when the system doesn't tell. */
  canaisDaPlaca: number;
};

const TAXA_PADRAO = 48_000;

export async function resolverEntrada(
  pedido: PedidoDeEntrada,
  inventario: Inventario,
): Promise<EntradaResolvida> {
  const id = escrito(pedido.entrada);
  // The list comes first, since it may take seconds and the device's number must be fresh.
  const lista = await inventario.entradas();
  const abrir = await inventario.comoAbrir(id);
  if (!abrir) throw new Error(`não achei a entrada "${id}" — a placa foi desconectada?`);
  const placa =
    lista.find(({ alternativo }) => alternativo === id) ??
    lista.find(({ nome }) => nome.normalize('NFC') === abrir.nome.normalize('NFC'));
  const canaisDaPlaca = abrir.formato === 'simulado' ? abrir.canaisSimulados : (placa?.canais ?? 0);
  const canais = pedido.canais === 2 ? 2 : 1;
  const bits = numero(pedido.bits);
  const op: ParametrosDeGravacao = {
    abrir,
    taxa: Math.max(0, Math.round(numero(pedido.taxa))) || placa?.taxa || TAXA_PADRAO,
    bits: bits === 16 || bits === 32 ? bits : 24,
    canais,
    canal: numero(pedido.canal) || null,
    canaisDisponiveis: canaisDaPlaca || canais,
    ate: Math.max(0, numero(pedido.ate)),
  };
  return { op, aviso: placa?.aviso ?? '', canaisDaPlaca };
}
