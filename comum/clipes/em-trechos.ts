// What becomes of a clip when only some stretches of its file stay. What the rest of the film does then is told in
// ../cortes/no-filme.ts.

import { arredondar } from '../numeros.ts';
import { fimDoClipe, type Trecho } from '../projeto/tempo.ts';
import type { Clipe } from '../projeto/tipos.ts';
import { repartirRiscos } from '../riscos.ts';
import { porPassagem } from '../transicoes.ts';
import { pedacosDoClipe } from './dividir.ts';
import { trechoNaTimeline, trechosNoAparo } from './momentos.ts';

export type CorteEmPedacos = {
  /** In the order of the timeline. */
  pedacos: Clipe[];
  /** Seconds by which the clips after it move; negative when the clip got shorter. */
  deslocamento: number;
  /** For each piece, the timeline second at which its material began before the cut. */
  lugaresAntigos: number[];
};

/**
 * The pieces that replace the clip, as splitting would give them; null when no stretch lies inside its trim.
 * The first piece inherits the clip's identity and the last one its transition. The clip is not changed.
 */
export function cortarEmPedacos(clipe: Clipe, trechos: readonly Trecho[]): CorteEmPedacos | null {
  const ficam = trechosNoAparo(clipe, trechos);
  const pedacos = pedacosComIdentidade(clipe, ficam);
  const ultimo = pedacos.at(-1);
  if (!ultimo) return null;
  const lugares = ficam.map((trecho) => trechoNaTimeline(clipe, trecho).inicio);
  return {
    pedacos,
    deslocamento: arredondar(fimDoClipe(ultimo) - fimDoClipe(clipe), 3),
    lugaresAntigos: clipe.reverso ? lugares.toReversed() : lugares,
  };
}

/** One piece for each stretch of the clip's file, end to end. */
export function pedacosComIdentidade(clipe: Clipe, ficam: readonly Trecho[]): Clipe[] {
  // These lists describe the whole clip, and are long: they go before the clip is copied once per piece.
  const { textoCortado, _silencios, _trechosComSom, id, ...molde } = clipe;
  const pedacos = pedacosDoClipe(molde, ficam);
  const [primeiro, ultimo] = [pedacos[0], pedacos.at(-1)];
  if (!primeiro || !ultimo) return [];
  if (textoCortado) repartirRiscos(textoCortado, pedacos);
  if (id) primeiro.id = id;
  if (clipe._id) primeiro._id = clipe._id;
  porPassagem(ultimo, clipe);
  return pedacos;
}
