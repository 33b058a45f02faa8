// Which clips of a track are one sound, and where it gives way to the next.

import { FRESTA } from '../../../../comum/limites.ts';
import { duracaoBruta, fimNoArquivo } from '../../../../comum/projeto/tempo.ts';
import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { transicaoDe } from './plano.ts';
import type { FonteDeClipe } from './tipos.ts';

/** Clips of a track, each of which plays on where the one before ends. */
export type Voz = {
  clipes: Clipe[];
  /** Seconds over which it takes over from the sound before it, and gives way to the next. */
  cruzamentos: { entrada: number; saida: number };
};

/** The clips are those of a track that are heard, in time order. */
export function separarVozes(clipes: readonly Clipe[], fonteDe: (clipe: Clipe) => FonteDeClipe): Voz[] {
  const vozes: Voz[] = [];
  for (const clipe of clipes) {
    const { continua } = fonteDe(clipe);
    const anterior =
      continua && vozes.findLast((voz) => voz.clipes.at(-1) === continua && emDia(voz, clipe, fonteDe));
    if (anterior) anterior.clipes.push(clipe);
    else vozes.push({ clipes: [clipe], cruzamentos: { entrada: 0, saida: 0 } });
  }
  for (const [i, b] of clipes.entries()) {
    const a = clipes[i - 1];
    const [sai, entra] = [
      vozes.find((voz) => voz.clipes.at(-1) === a),
      vozes.find((voz) => voz.clipes[0] === b),
    ];
    if (!a || !sai || !entra) continue;
    const cruzado = cruzamento(a, b, fonteDe);
    sai.cruzamentos.saida = cruzado;
    entra.cruzamentos.entrada = cruzado;
  }
  return vozes;
}

/** Whether the sound would still be in step with the clip's picture: what rounding leaves at each seam adds up. */
function emDia({ clipes }: Voz, clipe: Clipe, fonteDe: (clipe: Clipe) => FonteDeClipe): boolean {
  const primeiro = clipes[0]!;
  const tocados = clipes.reduce((soma, um) => soma + fonteDe(um).duracao, 0);
  const lidos = clipes.reduce((soma, um) => soma + duracaoBruta(um), 0);
  // A reversed clip was turned around, and is no longer known by anything but its place in the file.
  const saltos = [clipe.entrada - primeiro.entrada, fimNoArquivo(primeiro) - fimNoArquivo(clipe)];
  return (
    Math.abs(primeiro.inicio + tocados - clipe.inicio) <= DESVIO &&
    saltos.some((salto) => Math.abs(salto - lidos) <= DESVIO)
  );
}

/** Seconds between sound and picture that nobody notices. */
const DESVIO = 0.01;

/** Seconds for which a transition has both clips play. A fade that the person has set there counts for its own clip alone. */
function cruzamento(a: Clipe, b: Clipe, fonteDe: (clipe: Clipe) => FonteDeClipe): number {
  if (!transicaoDe(a)) return 0;
  const [fimDeA, fimDeB] = [a.inicio + fonteDe(a).duracao, b.inicio + fonteDe(b).duracao];
  const juntos = fimDeA - b.inicio;
  // Into a clip that ends behind the earlier one, no transition is seen either.
  return fimDeB > fimDeA && juntos > FRESTA ? juntos : 0;
}
