// The record of what generated clips have cost, and the ceiling that it holds. A price is entered before the
// service is asked: neither two requests at once nor a second engine can then pass the ceiling. It is taken out
// again only when the service has refused. An entry whose answer never came stays, since it may have been billed.

import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { codigoDoErro } from '../../../../comum/erros.ts';
import { arredondar, numero } from '../../../../comum/numeros.ts';
import { ehRegistro, type Registro } from '../../../../comum/registro.ts';
import { passaDoTeto } from '../../../../comum/veo.ts';
import { mudarGuardado } from '../../sistema/guardado.ts';
import { FalhaVeo } from './falha.ts';
import { custo, type Resolucao } from './precos.ts';

type Clipe = { modelo: string; segundos: number; resolucao: Resolucao };

/** `operacao` is the service's name for the generation; of one that it hasn't answered, a name of our own. */
export type Gasto = Clipe & { dia: string; quando: string; usd: number; operacao: string };

/** `teto` is in US$ a day; null or a negative one is none. */
type PedidoDeGasto = Clipe & { teto: number | null; arqGastos: string };

const MAXIMO_DE_ENTRADAS = 2000;

/** US$ on a day of UTC. Fails when there is a record that can't be read: that doesn't mean that nothing was spent. */
export function gastoDoDia(arquivo: string, dia: string = agora().dia): number {
  const doDia = lerGastos(arquivo).filter((gasto) => gasto.dia === dia);
  return arredondar(
    doDia.reduce((soma, { usd }) => soma + numero(usd), 0),
    2,
  );
}

/** What the clip will cost. Refuses one that would pass the ceiling. */
export function conferirTeto({ modelo, segundos, resolucao, teto, arqGastos }: PedidoDeGasto): number {
  const usd = custo(modelo, segundos, resolucao);
  if (usd === null)
    throw new FalhaVeo('preco', `não sei o preço de ${modelo} — escolha Veo 3.1 Lite, Fast ou Standard`);
  const gasto = gastoDoDia(arqGastos);
  if (teto !== null && teto >= 0 && passaDoTeto(usd, gasto, teto))
    throw new FalhaVeo(
      'teto',
      `passaria do teto de US$ ${dinheiro(teto)} por dia (hoje já foram US$ ${dinheiro(gasto)}; este vídeo custa US$ ${dinheiro(usd)}) — aumente o teto em Configurações ▸ Modelos de IA ou espere amanhã`,
    );
  return usd;
}

/** Checks the ceiling and enters the price in one step, which no other request can get into. */
export async function reservar(pedido: PedidoDeGasto): Promise<Gasto> {
  const { modelo, segundos, resolucao, arqGastos } = pedido;
  const clipe = { modelo, segundos, resolucao };
  let reserva!: Gasto;
  await mudarGastos(arqGastos, (gastos) => {
    reserva = { ...agora(), ...clipe, usd: conferirTeto(pedido), operacao: `pedido/${randomUUID()}` };
    return [...gastos, reserva];
  });
  return reserva;
}

/** Closes a reservation: with the operation that the service has accepted, or with null when it has refused. */
export function registrarGasto(arquivo: string, reserva: Gasto, operacao: string | null): Promise<void> {
  return mudarGastos(arquivo, (gastos) => {
    const outros = gastos.filter((gasto) => gasto.operacao !== reserva.operacao);
    return operacao === null ? outros : [...outros, { ...reserva, operacao }];
  });
}

async function mudarGastos(
  arquivo: string,
  mudar: (gastos: readonly Registro[]) => readonly Registro[],
): Promise<void> {
  await mudarGuardado(arquivo, () => {
    const gastos = mudar(lerGastos(arquivo)).slice(-MAXIMO_DE_ENTRADAS);
    return { texto: JSON.stringify(gastos, null, 1), resultado: undefined };
  });
}

function lerGastos(arquivo: string): readonly Registro[] {
  try {
    const lidos: unknown = JSON.parse(readFileSync(arquivo, 'utf8'));
    if (Array.isArray(lidos) && lidos.every(ehRegistro)) return lidos;
  } catch (erro) {
    if (codigoDoErro(erro) === 'ENOENT') return [];
  }
  throw new FalhaVeo(
    'gastos',
    `não consigo ler quanto já foi gasto hoje, e sem isso o teto não vale — apague ${arquivo} para recomeçar a conta`,
  );
}

function agora(): { dia: string; quando: string } {
  const quando = new Date().toISOString();
  return { dia: quando.slice(0, 10), quando };
}

function dinheiro(usd: number): string {
  return usd.toFixed(2).replace('.', ',');
}
