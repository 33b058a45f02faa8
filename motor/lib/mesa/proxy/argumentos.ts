// The small copy of a video that the desk plays while the original is edited.

import { AAC } from '../../programas/codecs.ts';
import { semSequencia } from '../../programas/ff.ts';
import { ROTULO_REC709 } from '../../programas/grafo.ts';
import { EM_RGBA, recalcular, recalcularDe } from '../../programas/rec709.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';

export type PedidoDeProxy = {
  entrada: string;
  saida: string;
  /** What the H.264 profile uses on this machine; MPEG-4, which every build has, when there is none. */
  encoder?: string | null;
  aceleracao?: boolean;
  /** Of the source's colours, as `matrizDe` tells it. */
  matriz?: string | null;
  /** The filters that convert a photo's own colours. */
  cores?: readonly string[] | undefined;
  /** For a source that is see-through in places: ffmpeg's options that make it read them. */
  furos?: readonly string[] | undefined;
  /** Only these places, in grey and without sound: white where the picture hides all below it. */
  soFuros?: boolean;
};

export function argumentosProxy(pedido: PedidoDeProxy, maquina: Maquina = MAQUINA): string[] {
  const { entrada, saida, encoder, aceleracao = true, furos, soFuros, cores = [] } = pedido;
  const matriz = furos || cores.length ? null : pedido.matriz;
  const leitura = matriz || cores.length ? cores : EM_RGBA;
  // Builds of other systems refuse the whole line over this one.
  const decodificacao = aceleracao && maquina.sistema === 'darwin' ? ['-hwaccel', 'videotoolbox'] : [];
  // Slower presets would keep the person waiting for a difference that nobody sees at this size.
  const pressa = encoder === 'libx264' ? ['-preset', 'ultrafast'] : [];
  // Black, as in the film: a see-through pixel still has a colour, which nobody was meant to see.
  const sobrePreto = furos ? ['format=gbrap', 'premultiply=inplace=1'] : [];
  const imagem = soFuros ? [...EM_RGBA, 'alphaextract', 'format=gbrp'] : [...leitura, ...sobrePreto];
  const som = soFuros ? ['-an'] : [...AAC, '-b:a', '128k', '-ac', '2'];
  return [
    ...['-y', '-loglevel', 'error', ...decodificacao],
    ...[...(furos ?? []), ...semSequencia(entrada), '-i', entrada],
    ...['-vf', [...imagem, 'scale=540:-2', emRec709(matriz)].join(',')],
    ...['-c:v', encoder || 'mpeg4', ...pressa, '-b:v', '2M', '-g', '15'],
    ...[...som, '-movflags', '+faststart', saida],
  ];
}

/**
 * The source's signal, HDR and log too, in the numbers that every browser reads alike. Primaries and curve
 * are said to be what they become, so that nothing but the numbers changes: developing it is up to the page.
 */
function emRec709(matriz?: string | null): string {
  if (!matriz) return [recalcular(), 'format=yuv420p', ROTULO_REC709].join(',');
  return `${recalcularDe(matriz)}:format=yuv420p`;
}
