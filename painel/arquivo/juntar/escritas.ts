// What both sides have written over the heard words, or deleted.

import { cartelasComEscritas, quemDizEm } from '../../../comum/cartelas.ts';
import { emPassagens, trechoNoClipe } from '../../../comum/clipes.ts';
import {
  type Cartela,
  type Clipe,
  type Escrita,
  emComum,
  type Projeto,
  porInicio,
} from '../../../comum/projeto.ts';
import { iguais, type Versoes } from './campos.ts';

/** All of it stays, but what one of them took back. Over the same words, the person has the last word. */
export function juntarEscritas({ base, minha, alheia }: Versoes<Projeto>): Pick<Projeto, '_escritas'> {
  const [eram = {}, minhas = {}, alheias = {}] = [base, minha, alheia].map(({ _escritas }) => _escritas);
  const juntas = Object.keys({ ...alheias, ...minhas }).map((arquivo) => {
    const [antes = [], daqui = [], dali = []] = [eram, minhas, alheias].map((lista) => lista[arquivo]);
    const novas = daqui.filter(foraDe(antes));
    const [nova, tirada] = [foraDe(antes), foraDe(daqui)];
    const ficam = dali.filter(
      (uma) => (nova(uma) || !tirada(uma)) && !novas.some((minha) => emComum(minha, uma) > 0),
    );
    return [arquivo, [...ficam, ...novas].sort(porInicio)];
  });
  return juntas.length ? { _escritas: Object.fromEntries(juntas) } : {};
}

/** For captions of one file that were made without knowing these entries. They stand on the timeline, over these clips. */
export function escreverPorCima(
  cartelas: readonly Cartela[],
  escritas: readonly Escrita[],
  clipes: readonly Clipe[],
): readonly Cartela[] {
  // A film and its separated sound say the same words: written once more over themselves, they stay as they are.
  return emPassagens(clipes).reduce((escritasAli, passagem) => {
    const quemDiz = quemDizEm(passagem);
    const noFilme = escritas.flatMap((escrita) => {
      const clipe = quemDiz(escrita);
      return clipe ? { ...escrita, ...trechoNoClipe(clipe, escrita) } : [];
    });
    return cartelasComEscritas(escritasAli, noFilme);
  }, cartelas);
}

export function foraDe(lista: readonly Escrita[]): (escrita: Escrita) => boolean {
  return (escrita) => !lista.some((outra) => iguais(outra, escrita));
}
