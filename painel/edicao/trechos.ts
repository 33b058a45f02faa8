// Replaces a clip by the stretches of it that stay, and closes its own track behind them. The cards over a film
// go along, or its captions would part from its speech. Whether the clip's own track is locked is not looked at
// here: each tool refuses a locked track before it starts.

import { cartelasSemTrechos } from '../../comum/cartelas.ts';
import { arredondar } from '../../comum/numeros.ts';
import { type Clipe, fimDoClipe, porInicio, type Trecho, type Trilha } from '../../comum/projeto.ts';
import { type CorteEmPedacos, cortarEmPedacos, vaosFechados } from '../../comum/trechos.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { chave } from '../i18n.ts';
import { animarFechamento } from '../timeline.ts';
import { ajustarCrossfades } from './crossfades.ts';

const FECHAMENTO_MS = 360;

/**
 * One undo step. Answers the pieces and the shift, or null when nothing was changed: the clip is not in the
 * open project, or no stretch lies inside its present trim.
 */
export function aplicarTrechosAoClipe(
  clipe: Clipe,
  trechos: readonly Trecho[],
  rotulo: string = chave('corte automático'),
): CorteEmPedacos | null {
  const trilha = APP.projeto.trilhas.find(({ clipes }) => clipes.includes(clipe));
  const corte = trilha && cortarEmPedacos(clipe, trechos);
  if (!trilha || !corte) return null;

  const seguintes = trilha.clipes.filter(({ inicio }) => inicio > clipe.inicio);
  const de = new Map<Clipe, number>([
    ...corte.pedacos.map((pedaco, i) => [pedaco, corte.lugaresAntigos[i]!] as const),
    ...seguintes.map((seguinte) => [seguinte, seguinte.inicio] as const),
  ]);
  const saem = levaLegendas(trilha, clipe) ? vaosFechados(clipe, corte, seguintes) : [];
  mudar(rotulo, () => {
    for (const seguinte of seguintes)
      seguinte.inicio = Math.max(0, arredondar(seguinte.inicio + corte.deslocamento, 3));
    trocarNaTrilha(trilha, clipe, corte.pedacos);
    for (const outra of APP.projeto.trilhas)
      if (!outra.trancada) outra.textos = cartelasSemTrechos(outra.textos, saem);
  });
  if (!matchMedia('(prefers-reduced-motion: reduce)').matches)
    animarFechamento({ trilha: trilha.id, novos: corte.pedacos, de, dur: FECHAMENTO_MS });
  return corte;
}

/** Captions follow one film, the first that is heard there: pauses cut out of another leave them on their words. */
function levaLegendas(trilha: Trilha, clipe: Clipe): boolean {
  const ouvida = APP.projeto.trilhas.find(
    ({ tipo, mudo, clipes }) =>
      tipo === 'video' &&
      !mudo &&
      clipes.some((um) => !um.mudo && um.inicio < fimDoClipe(clipe) && fimDoClipe(um) > clipe.inicio),
  );
  return trilha.tipo === 'video' && (ouvida ?? trilha) === trilha;
}

function trocarNaTrilha(trilha: Trilha, clipe: Clipe, pedacos: readonly Clipe[]): void {
  trilha.clipes.splice(trilha.clipes.indexOf(clipe), 1, ...pedacos);
  trilha.clipes.sort(porInicio);
  // The last piece may be too short for the transition that the whole clip had.
  if (clipe._crossfadeAuto) ajustarCrossfades(trilha);
}
