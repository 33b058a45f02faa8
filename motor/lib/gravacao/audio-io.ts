// The machine's sound devices. A device is known by its name and never by its place in a list: plugging
// anything in renumbers the list, and a stored number would record from another input without a word.

import type {
  AberturaDeAudio,
  DispositivosDeAudio,
  EntradaDeAudio,
  SaidaDeAudio,
  SomDoComputador,
} from '../../../comum/api.ts';
import { MAQUINA, type Maquina } from '../sistema/plataforma.ts';
import { abrirSimulada, entradasSimuladas } from './audio-io/simuladas.ts';
import { ehBluetooth, FONTES, type Fontes, SISTEMAS } from './audio-io/sistemas.ts';
import {
  ENTRADA_NATIVA,
  ID_SISTEMA,
  relatarSomDoComputador,
  temCapturaNativa,
} from './audio-io/som-do-computador.ts';

export { ehSomDoComputador, ID_SISTEMA, temCapturaNativa } from './audio-io/som-do-computador.ts';

/** Nothing here fails: what can't be listed is absent. */
export type Inventario = {
  maquina: Maquina;
  /** Whether sound can be recorded on this system at all. */
  gravavel: boolean;
  /** The best for recording first. */
  entradas(): Promise<EntradaDeAudio[]>;
  saidas(): Promise<SaidaDeAudio[]>;
  /** From a fresh list; null when the device is gone. */
  comoAbrir(id: string): Promise<AberturaDeAudio | null>;
  somDoComputador(): Promise<SomDoComputador>;
  /** Makes the next request list again. */
  esquecer(): void;
};

/** A listing takes up to 3 s and every menu asks for it; kept longer, it would hide a card just plugged in. */
const TTL = 4000;

export const INVENTARIO = criarInventario();
export const { entradas, saidas, comoAbrir, somDoComputador, esquecer } = INVENTARIO;

export function criarInventario(maquina: Maquina = MAQUINA, fontes: Fontes = FONTES): Inventario {
  const sistema = SISTEMAS[maquina.sistema];
  const simulacao = () => maquina.env.QUOBRIN_AUDIO_SIMULADO;
  let cache: { listas: Promise<DispositivosDeAudio>; validade: number } | undefined;

  async function montar(): Promise<DispositivosDeAudio> {
    if (!sistema) return { entradas: [], saidas: [] };
    if (cache && Date.now() < cache.validade) return cache.listas;
    // All who ask while the listing runs share it.
    const novo = { listas: sistema.listar(maquina, fontes), validade: Number.POSITIVE_INFINITY };
    cache = novo;
    return novo.listas.finally(() => {
      novo.validade = Date.now() + TTL;
    });
  }

  async function entradas(): Promise<EntradaDeAudio[]> {
    if (simulacao() === '1') return entradasSimuladas();
    return [
      ...(await montar()).entradas.toSorted(porPreferencia),
      ...(temCapturaNativa(maquina) ? [ENTRADA_NATIVA] : []),
      ...(simulacao() === 'junto' ? entradasSimuladas() : []),
    ];
  }

  return {
    maquina,
    gravavel: sistema !== undefined,
    entradas,
    saidas: async () => (await montar()).saidas,
    async comoAbrir(id) {
      if (['1', 'junto'].includes(simulacao() ?? '') && id.startsWith('simulado:')) return abrirSimulada(id);
      if (id === ID_SISTEMA && temCapturaNativa(maquina))
        return { formato: 'sistema', entrada: ID_SISTEMA, nome: ENTRADA_NATIVA.nome };
      return sistema ? sistema.abrir(id, maquina, fontes) : null;
    },
    somDoComputador: async () => relatarSomDoComputador(await entradas(), maquina),
    esquecer() {
      cache = undefined;
    },
  };
}

/** With a headset connected no input may be the default, and more channels tell a real interface. */
function porPreferencia(a: EntradaDeAudio, b: EntradaDeAudio): number {
  return (
    Number(ehBluetooth(a.transporte)) - Number(ehBluetooth(b.transporte)) ||
    Number(b.padrao) - Number(a.padrao) ||
    b.canais - a.canais
  );
}
