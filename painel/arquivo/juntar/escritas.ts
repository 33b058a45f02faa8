// What both sides have written over the heard words, or deleted.

import { type Escrita, emComum, type Projeto, porInicio } from '../../../comum/projeto.ts';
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

function foraDe(lista: readonly Escrita[]): (escrita: Escrita) => boolean {
  return (escrita) => !lista.some((outra) => iguais(outra, escrita));
}
