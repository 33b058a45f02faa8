// How sure speech recognition was of what it heard.

import type { ConfiancaNaFala } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import type { Aprendizado } from './estado.ts';

export type Confianca = ConfiancaNaFala;

/**
 * From the highest down, as the first one reached is taken. The last begins at 0, so a verdict is
 * always found.
 */
const VEREDITOS = [
  { desde: 0.78, veredito: 'bom' },
  { desde: 0.62, veredito: 'razoável — vale revisar os nomes próprios' },
  { desde: 0, veredito: 'baixo — áudio difícil, um modelo maior tende a mudar o resultado' },
];

/** Of one pass of recognition, which also counts among all that came before. */
export function avaliarConfianca({ confianca }: Aprendizado, tokens: readonly { p?: unknown }[]): Confianca {
  const certezas = tokens.flatMap(({ p }) => (typeof p === 'number' && p > 0 ? [p] : []));
  // Leaves before anything is counted: a mean of no values would be NaN and spoil the running one
  // for good.
  if (certezas.length === 0) return { media: null, veredito: null };
  const media = certezas.reduce((soma, p) => soma + p, 0) / certezas.length;
  const { amostras } = confianca;
  // Needs the count from before this pass: after one pass of 0.75, a pass of 0.25 gives (0.75 * 1
  // + 0.25) / 2 = 0.5.
  confianca.media = (confianca.media * amostras + media) / (amostras + 1);
  confianca.amostras++;
  if (media < 0.6) confianca.baixas++;
  return {
    media: arredondar(media, 3),
    fracas: arredondar(certezas.filter((p) => p < 0.5).length / certezas.length, 3),
    veredito: VEREDITOS.find(({ desde }) => media >= desde)!.veredito,
    sugereModeloMaior: media < 0.66,
  };
}
