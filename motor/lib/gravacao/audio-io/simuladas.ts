// The simulated sound card's profiles as inputs. An id may ask for a slow opening: "simulado:tom:atraso=300".

import type { AberturaDeAudio, EntradaDeAudio } from '../../../../comum/api.ts';
import { PERFIS } from '../dispositivo-simulado.ts';

export function entradasSimuladas(): EntradaDeAudio[] {
  return Array.from(PERFIS, ([perfil, { canais }]) => ({
    id: `simulado:${perfil}`,
    nome: `simulado:${perfil}`,
    fabricante: 'Quobrin (prova)',
    somDoComputador: false,
    canais,
    taxa: 48_000,
    transporte: 'simulado',
    padrao: false,
    aviso: '',
  }));
}

/**
 * An unknown profile gives null instead of an error.
 */
export function abrirSimulada(id: string): AberturaDeAudio | null {
  // "simulado:tom:atraso=300" yields `perfil` "tom" and `atraso` "300"; of a repeated suffix the
  // last number counts. An id that doesn't match leaves `perfil` empty and the delay 0, and the
  // lookup below then decides.
  const [, perfil = '', atraso = 0] = /^simulado:(\w+)(?::atraso=(\d+))*$/.exec(id) ?? [];
  const canaisSimulados = PERFIS.get(perfil)?.canais;
  if (!canaisSimulados) return null;
  return { formato: 'simulado', entrada: id, nome: id, perfil, atrasoMs: Number(atraso), canaisSimulados };
}
