// Gives time to the cards that pass too quickly: from the pause after them, by joining a neighbour, and as
// a last resort by showing them a little before or after their words.

import { PAUSA_CURTA } from '../../../../comum/cartelas.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { acabaFrase, fimDeFrase, textoDe } from '../../../../comum/palavras.ts';
import { cartelaCom, encurtar, falasDe, juntar, moverInicio } from './falas.ts';
import {
  cabe,
  ehRajada,
  FOLGA,
  type Legivel,
  paraBaixo,
  paraCima,
  type Regua,
  tempoNecessario,
} from './regua.ts';

/** In seconds. */
const MAIOR_ANTECIPACAO = 0.4;
const MAIOR_EMPRESTIMO = 0.3;
/** Left free before a card that is shown early. */
const RESPIRO = 0.02;
/** Cards this near to each other count as touching. */
const ENCOSTO = 0.05;

export function darTempo<C extends Legivel>(
  partes: readonly C[],
  regua: Regua,
): { prontas: C[]; estendidas: number } {
  const lista = [...partes];
  let estendidas = 0;
  for (let i = 0; i < lista.length; ) {
    if (estender(lista, i, regua)) estendidas++;
    if (falta(lista[i]!, regua) === 0) i++;
    // What was joined is looked at again: it may still be too short.
    else if (unir(lista, i, regua)) continue;
    else if (unir(lista, i - 1, regua)) i--;
    else {
      if (antecipar(lista, i, regua)) estendidas++;
      i++;
    }
  }
  return { prontas: lista, estendidas };
}

/** Seconds that a card lacks to be read. */
function falta(cartela: Legivel, { limites }: Regua): number {
  if (!maleavel(cartela)) return 0;
  const segundos = tempoNecessario(cartela, limites) - (cartela.fim - cartela.inicio);
  return segundos > FOLGA ? arredondar(segundos, 2) : 0;
}

/** The others keep their place and their time. */
function maleavel(cartela: Legivel | undefined): cartela is Legivel {
  return cartela !== undefined && !ehRajada(cartela) && cartela.texto.trim() !== '';
}

function estender<C extends Legivel>(lista: C[], i: number, regua: Regua): boolean {
  const cartela = lista[i]!;
  if (falta(cartela, regua) === 0) return false;
  const { limites, limiteFim } = regua;
  const proximo = lista[i + 1]?.inicio ?? Number.POSITIVE_INFINITY;
  const teto = paraBaixo(Math.min(proximo, limiteFim, cartela.inicio + limites.durMax));
  const fim = Math.min(paraCima(cartela.inicio + tempoNecessario(cartela, limites)), teto);
  if (fim <= cartela.fim + FOLGA) return false;
  lista[i] = { ...cartela, fim };
  return true;
}

/** Makes one card of this and the next one, if they say one sentence and it can hold both. */
function unir<C extends Legivel>(lista: C[], i: number, regua: Regua): boolean {
  const [cartela, proxima] = [lista[i], lista[i + 1]];
  if (!cartela || !proxima || !maleavel(cartela) || !maleavel(proxima)) return false;
  if (acabaFrase(textoDe([cartela]))) return false;
  const [daqui, dali] = [falasDe(cartela), falasDe(proxima)];
  const [ultima, seguinte] = [daqui.palavras.at(-1)!, dali.palavras[0]!];
  const calou = daqui.reais ? ultima.ate : cartela.fim;
  if (seguinte.de - calou > PAUSA_CURTA + FOLGA) return false;
  // Words of one phrase touch, as far as their times were heard.
  if (daqui.reais && seguinte.de > ultima.ate + FOLGA)
    ultima.texto = fimDeFrase(ultima.texto, seguinte.texto);
  const falas = juntar(daqui, dali);
  const { inicio } = cartela;
  if (!cabe(regua, cartela, textoDe(falas.palavras), proxima.fim - inicio)) return false;
  lista.splice(i, 2, cartelaCom(cartela, falas, inicio, proxima.fim));
  return true;
}

/** Shows a card before its words, or for a moment longer than its neighbour would leave it. */
function antecipar<C extends Legivel>(lista: C[], i: number, regua: Regua): boolean {
  const cartela = lista[i]!;
  const [anterior, proxima] = [lista[i - 1], lista[i + 1]];
  const total = falta(cartela, regua);
  const livre = cartela.inicio - Math.max(anterior?.fim ?? 0, regua.limiteInicio) - RESPIRO;
  const antes = Math.max(0, paraBaixo(Math.min(total, MAIOR_ANTECIPACAO, livre)));
  const depois = arredondar(total - antes, 2);
  if (depois === 0 || (proxima && encostam(cartela, proxima) && podeCeder(proxima, depois, regua))) {
    lista[i] = { ...moverInicio(cartela, -antes), fim: arredondar(cartela.fim + depois, 2) };
    // The next card comes after its words have begun, never before.
    if (proxima && depois) lista[i + 1] = moverInicio(proxima, depois);
    return true;
  }
  if (anterior && encostam(anterior, cartela) && podeCeder(anterior, total, regua)) {
    lista[i - 1] = encurtar(anterior, total);
    lista[i] = moverInicio(cartela, -total);
    return true;
  }
  return false;
}

function encostam(a: Legivel, b: Legivel): boolean {
  return Math.abs(b.inicio - a.fim) <= ENCOSTO + FOLGA;
}

function podeCeder(cartela: Legivel, segundos: number, { limites }: Regua): boolean {
  const sobram = cartela.fim - cartela.inicio - segundos;
  return (
    maleavel(cartela) && segundos <= MAIOR_EMPRESTIMO && sobram >= tempoNecessario(cartela, limites) - FOLGA
  );
}
