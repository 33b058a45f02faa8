// The small copy of a video that the desk plays while the original is edited.

import { RECALCULAR } from '../filtros/rec709.ts';
import { ROTULO_REC709 } from '../grafo.ts';
import { MAQUINA, type Maquina } from './maquina.ts';

export type PedidoDeProxy = {
  entrada: string;
  saida: string;
  /** What the H.264 profile uses on this machine; MPEG-4, which every build has, when there is none. */
  encoder?: string | null;
  aceleracao?: boolean;
  /** Filters that tell how the source's colours are to be read, where the file doesn't. */
  leitura?: readonly string[];
};

/** The source's signal, HDR and log too, in the numbers that browsers read. Giving it a look is up to the page. */
const COR = [RECALCULAR, 'format=yuv420p', ROTULO_REC709];

export function argumentosProxy(pedido: PedidoDeProxy, maquina: Maquina = MAQUINA): string[] {
  const { entrada, saida, encoder, aceleracao = true, leitura = [] } = pedido;
  // Builds of other systems refuse the whole line over this one.
  const decodificacao = aceleracao && maquina.sistema === 'darwin' ? ['-hwaccel', 'videotoolbox'] : [];
  // Made smaller first: turning the colours of a whole 4K frame takes longer than encoding the proxy.
  const filtros = [...leitura, 'scale=540:-2', ...COR].join(',');
  // Slower presets would keep the person waiting for a difference that nobody sees at this size.
  const pressa = encoder === 'libx264' ? ['-preset', 'ultrafast'] : [];
  return [
    ...['-y', '-loglevel', 'error', ...decodificacao, '-i', entrada, '-vf', filtros],
    ...['-c:v', encoder || 'mpeg4', ...pressa, '-b:v', '2M', '-g', '15'],
    ...['-c:a', 'aac', '-b:a', '128k', '-ac', '2', '-movflags', '+faststart', saida],
  ];
}
