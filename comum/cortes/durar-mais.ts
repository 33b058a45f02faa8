// A transition lies over both of its clips. Where the first one is silent, it lasts longer for that, and each picture stays
// over its words:
//
//     film      | a    | b    |          | a     >< b    |
//     voices    | um   | dois |    ->    | um   | dois   |

import { segundoDoArquivo } from '../clipes.ts';
import { LIMITES } from '../limites.ts';
import { arredondar, numero } from '../numeros.ts';
import { quemSoa } from '../ouvidos.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { fimDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { sobreposicao, temTransicao } from '../transicoes.ts';
import { ativa } from '../velocidade.ts';
import { porFim } from './ceder.ts';

/** The clip ends so many seconds later, and nothing else moves. False where it can't, and then nothing is changed. */
export function durarMais(projeto: Pick<Projeto, 'trilhas'>, clipe: Clipe, segundos: number): boolean {
  const fim = fimDepoisDe(clipe, segundos);
  if (segundos <= 0 || fim > maiorFim(projeto, clipe)) return false;
  porFim(clipe, fim);
  clipe._duraMais = arredondar(segundos, 3);
  return true;
}

/** The clip is as short again as it was without its transition, as far as the next one lies over it. */
export function durarComoAntes({ a, b }: { a: Clipe; b: Clipe }): void {
  if (a._duraMais === undefined) return;
  const segundos = Math.min(a._duraMais, sobreposicao(a, b));
  if (segundos > 0) porFim(a, fimDepoisDe(a, -segundos));
  if (temTransicao(a)) a._duraMais = 0;
  else delete a._duraMais;
}

/** Where the clip would end: a second of its file, or the length of a still. */
function fimDepoisDe(clipe: Clipe, segundos: number): number {
  const parado = tempoParado(clipe);
  return arredondar(parado ? parado + segundos : segundoDoArquivo(clipe, fimDoClipe(clipe) + segundos), 3);
}

/** The latest such end. One that is heard would speak on over the next clip. */
function maiorFim({ trilhas }: Pick<Projeto, 'trilhas'>, clipe: Clipe): number {
  if (tempoParado(clipe)) return LIMITES.clipe.congelar.estrito[1];
  const preso = clipe.grupo || clipe.reverso || ativa(clipe.envelopeVelocidade) || quemSoa(trilhas)(clipe);
  return preso ? Number.NEGATIVE_INFINITY : numero(clipe._duracaoArquivo);
}
