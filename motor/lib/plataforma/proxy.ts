// The small copy of a video that the desk plays while the original is edited.

import { MAQUINA, type Maquina } from './maquina.ts';

export type PedidoDeProxy = {
  entrada: string;
  saida: string;
  /** What the H.264 profile uses on this machine; MPEG-4, which every build has, when there is none. */
  encoder?: string | null;
  aceleracao?: boolean;
};

export function argumentosProxy(pedido: PedidoDeProxy, maquina: Maquina = MAQUINA): string[] {
  const { entrada, saida, encoder, aceleracao = true } = pedido;
  // Builds of other systems refuse the whole line over this one.
  const decodificacao = aceleracao && maquina.sistema === 'darwin' ? ['-hwaccel', 'videotoolbox'] : [];
  return [
    ...['-y', '-loglevel', 'error', ...decodificacao, '-i', entrada, '-vf', 'scale=540:-2'],
    ...['-c:v', encoder || 'mpeg4', '-b:v', '2M', '-g', '15'],
    ...['-c:a', 'aac', '-b:a', '128k', '-ac', '2', '-movflags', '+faststart', saida],
  ];
}
