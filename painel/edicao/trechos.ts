// Replaces a clip by the stretches of it that stay, as one undo step, and lets the pieces slide together on screen.
// Whether the clip's track is locked is not looked at here: each tool refuses a locked track before it starts.

import type { ComSom } from '../../comum/clipes.ts';
import {
  assentarTransicoes,
  type CorteDoFilme,
  cortarNoFilme,
  cortarVariosNoFilme,
  type PedidoDeCorte,
  separarAntesDoCorte,
} from '../../comum/cortes.ts';
import { ajustarCrossfades } from '../../comum/crossfades.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { trilhaDoClipe } from '../app/projeto.ts';
import { chave } from '../i18n.ts';
import { animarFechamento } from '../timeline.ts';
import { comAgulhaNoMomento } from './agulha-no-momento.ts';
import { silencioConhecido } from './silencio.ts';

const ROTULO = chave('corte automático');
const FECHAMENTO_MS = 360;

/**
 * `comSom` is what `medirAoLado` answers for the clip: what was recorded with it is cut along.
 * Answers the pieces and the shift, or null when nothing was changed: the clip is not in the open project, or no
 * stretch lies inside its present trim.
 */
export function aplicarTrechosAoClipe(
  clipe: Clipe,
  trechos: PedidoDeCorte['trechos'],
  comSom: ComSom,
  fala?: PedidoDeCorte['fala'],
): CorteDoFilme | null {
  const trilha = trilhaDoClipe(clipe);
  if (!trilha) return null;
  let corte: CorteDoFilme | null = null;
  const cortar = (): CorteDoFilme[] => {
    separarAntesDoCorte(APP.projeto, { trilha, clipe }, { trechos, silencioDe: silencioConhecido });
    corte = cortarNoFilme(APP.projeto, { trilha, clipe, trechos, fala, comSom });
    // The last piece may be too short for the transition that the whole clip had.
    if (clipe._crossfadeAuto) ajustarCrossfades(trilha);
    if (corte) assentarTransicoes(APP.projeto, trilha, silencioConhecido);
    return corte ? [corte] : [];
  };
  mudar(ROTULO, () => comAgulhaNoMomento(cortar));
  if (corte) animar(trilha.id, corte);
  return corte;
}

/** The same for many clips, as one undo step. One of which no stretch is to stay goes whole. */
export function aplicarTrechosAosClipes(
  cortes: readonly Pick<PedidoDeCorte, 'clipe' | 'trechos' | 'fala'>[],
  comSom: ComSom,
): void {
  const pedidos = cortes.flatMap((corte) => {
    const trilha = trilhaDoClipe(corte.clipe);
    return trilha ? { ...corte, trilha, comSom } : [];
  });
  const cortar = (): CorteDoFilme[] => {
    for (const { trilha, clipe, trechos } of pedidos)
      separarAntesDoCorte(APP.projeto, { trilha, clipe }, { trechos, silencioDe: silencioConhecido });
    const cortes = cortarVariosNoFilme(APP.projeto, pedidos);
    for (const trilha of new Set(pedidos.map((pedido) => pedido.trilha))) {
      if (trilha.clipes.some(({ _crossfadeAuto }) => _crossfadeAuto)) ajustarCrossfades(trilha);
      assentarTransicoes(APP.projeto, trilha, silencioConhecido);
    }
    return cortes;
  };
  mudar(ROTULO, () => comAgulhaNoMomento(cortar));
}

function animar(trilha: string, { pedacos, lugaresAntigos }: CorteDoFilme): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  animarFechamento({ trilha, novos: pedacos, de: lugaresAntigos, dur: FECHAMENTO_MS });
}
