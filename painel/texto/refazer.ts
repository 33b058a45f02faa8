// Captions of a talk that has some already: which of those the new ones replace, and what they take over from them.

import { ditasNoTempo, lidasCom } from '../../comum/cartelas.ts';
import { semPontuacao, textoDe } from '../../comum/palavras.ts';
import { porSegundo } from '../../comum/por-segundo.ts';
import { type Cartela, meioDe, type PalavraCronometrada, type Trecho } from '../../comum/projeto.ts';
import type { CartelaDita } from './legendar.ts';

/**
 * Of the captions that stand over the talk, those that write the same words. What stands between these belongs to them, as
 * do words that somebody has corrected or struck. Captions in another language are read along with them, and stay.
 */
export function legendasRefeitas(velhas: readonly Cartela[], novas: readonly CartelaDita[]): Cartela[] {
  const em = porSegundo(novas.flatMap(ditasNoTempo));
  const iguais = velhas.filter((velha) => {
    const ditas = ditasNoTempo(velha);
    const escritas = ditas.filter((dita) =>
      em(meioDe(dita)).some(
        (nova) => contem(nova, dita) && semPontuacao(nova.texto) === semPontuacao(dita.texto),
      ),
    );
    return escritas.length > ditas.length / 2;
  });
  const [sao, lida] = [new Set(iguais), lidasCom(iguais)];
  return lida(novas) ? velhas.filter((velha) => sao.has(velha) || !lida([velha])) : [];
}

/** The same captions in the writing of the old ones, which the person may have corrected. */
export function comEscritaDe(velhas: readonly Cartela[], novas: readonly CartelaDita[]): CartelaDita[] {
  const em = porSegundo(velhas.flatMap(ditasNoTempo));
  return novas.flatMap((nova) => {
    const _ditas = ditasNoTempo(nova).flatMap((dita, i): PalavraCronometrada[] => {
      const ali = em(dita.inicio, dita.fim);
      const texto = textoDe(ali.filter((velha) => contem(dita, velha)));
      // Two words may have been corrected to one.
      if (!texto && ali.some((velha) => contem(velha, dita))) return [];
      return [{ ...nova._ditas![i]!, ...(texto && { texto }) }];
    });
    return _ditas.length ? { ...nova, texto: textoDe(_ditas), _ditas } : [];
  });
}

function contem({ inicio, fim }: Trecho, outro: Trecho): boolean {
  return inicio <= meioDe(outro) && meioDe(outro) < fim;
}
