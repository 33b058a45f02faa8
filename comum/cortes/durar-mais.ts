// A transition lies over both of its clips. Where the first one is silent, it lasts longer for that, and each picture stays
// over its words:
//
//     film      | a    | b    |          | a     >< b    |
//     voices    | um   | dois |    ->    | um   | dois   |

import { segundoDoArquivo } from '../clipes.ts';
import { A_OLHO, FRESTA, LIMITES } from '../limites.ts';
import { arredondar, limitar, numero } from '../numeros.ts';
import { quemSoaSemSolo } from '../ouvidos.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { duracaoNaTimeline, fimDoClipe, fimNoArquivo, MENOR_CORTE } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { sobreposicao, temTransicao } from '../transicoes.ts';
import { ativa } from '../velocidade.ts';
import { porFim } from './ceder.ts';

/** The clip ends so many seconds later, and nothing else moves. False where it can't, and then nothing is changed. */
export function durarMais(projeto: Pick<Projeto, 'trilhas'>, clipe: Clipe, segundos: number): boolean {
  const acabava = fimDe(clipe);
  const fim = arredondar(
    tempoParado(clipe) ? acabava + segundos : segundoDoArquivo(clipe, fimDoClipe(clipe) + segundos),
    3,
  );
  if (segundos <= 0 || fim > maiorFim(projeto, clipe)) return false;
  porFim(clipe, fim, campoDe(clipe));
  clipe._duraMais = arredondar(fim - acabava, 3);
  return true;
}

/**
 * The clip is as short again as it was without its transition, but no picture comes to be missing before `seguinte`: somebody may
 * have trimmed or moved one of them since.
 */
export function durarComoAntes(clipe: Clipe, seguinte?: Clipe): void {
  if (clipe._duraMais === undefined) return;
  const curto = { ...clipe };
  porFim(curto, fimDe(clipe) - clipe._duraMais, campoDe(clipe));
  const passa = fimDoClipe(clipe) - fimDoClipe(curto);
  const comum = seguinte && sobreposicao(clipe, seguinte) > -FRESTA ? sobreposicao(clipe, seguinte) : passa;
  const parte = limitar(comum / passa, 0, 1);
  if (passa > 0 && duracaoNaTimeline(curto) >= MENOR_CORTE)
    porFim(clipe, arredondar(fimDe(clipe) - parte * clipe._duraMais, 3), campoDe(clipe));
  if (temTransicao(clipe)) clipe._duraMais = 0;
  else delete clipe._duraMais;
}

/**
 * A new clip has come to hide all of these but what they last longer for their transitions. They would be seen again for that
 * moment:
 *
 *     | a        >< b    |          | a      | b    |
 *     | new    |               ->   | new    |
 */
export function durarComoAntesSob(novo: Clipe, clipes: readonly Clipe[]): void {
  const acaba = fimDoClipe(novo);
  for (const clipe of clipes.filter(({ inicio }) => Math.abs(inicio - novo.inicio) < A_OLHO)) {
    const curto = { ...clipe };
    durarComoAntes(curto);
    if (fimDoClipe(curto) - FRESTA < acaba && acaba < fimDoClipe(clipe)) durarComoAntes(clipe);
  }
}

/** Reversed since then, it still lasts longer at the end of its file. */
function campoDe(clipe: Clipe): 'congelar' | 'saida' {
  return tempoParado(clipe) ? 'congelar' : 'saida';
}

function fimDe(clipe: Clipe): number {
  return tempoParado(clipe) || fimNoArquivo(clipe);
}

/** The latest such end. One that is heard would speak on over the next clip, also once no other track is heard alone. */
function maiorFim({ trilhas }: Pick<Projeto, 'trilhas'>, clipe: Clipe): number {
  if (tempoParado(clipe)) return LIMITES.clipe.congelar.estrito[1];
  const soa = quemSoaSemSolo(trilhas);
  const preso = clipe.grupo || clipe.reverso || ativa(clipe.envelopeVelocidade) || soa(clipe);
  return preso ? Number.NEGATIVE_INFINITY : numero(clipe._duracaoArquivo);
}
