// What captions write for the words that are heard in a file, in seconds of that file.

import { trechoNoArquivo } from '../clipes.ts';
import { juntarPalavras, palavrasDe, textoDe } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { emComum, fimDoClipe, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada } from '../projeto/tipos.ts';
import { comAsSuas, foiEscrita } from './ditas.ts';
import { criarOndeSeFala } from './dono.ts';
import { comEscrita } from './texto.ts';

/** Words that stand for one that is heard, or one for several, with what was typed beside them. */
export type Lida = Trecho & {
  texto: string;
  /** With what was typed beside it, which may have taken some of the next word's time. */
  toda: Trecho;
  /** Somebody wrote it, or may have: captions of earlier versions don't tell. */
  deAlguem: boolean;
  /** The card stands over the film that says it. */
  noLugar: boolean;
  /** Earlier versions noted so that something was deleted beside it. */
  calou: boolean;
  /** Whether it tells what was heard. */
  sabeOuvida: boolean;
};

/**
 * For these clips of one file. A caption in capitals doesn't tell how its words are written elsewhere: what is heard there does. Those
 * of earlier versions don't hold that, but `palavras` may tell.
 */
export function criarLeitura(
  clipes: readonly Clipe[],
  palavras: readonly PalavraCronometrada[] = [],
): (cartela: Cartela) => Lida[] {
  const ondeSeFala = criarOndeSeFala(clipes);
  const em = porSegundo(clipes.map((clipe) => ({ ...trechoDoClipe(clipe), clipe })));
  const faladas = porSegundo(palavras.map(({ de, ate, texto }) => ({ texto, inicio: de, fim: ate })));
  const ouvidaEm = (trecho: Trecho): string =>
    textoDe(
      faladas(trecho.inicio, trecho.fim).filter(
        (dita) => emComum(dita, trecho) > (dita.fim - dita.inicio) / 3,
      ),
    );
  return (cartela) => {
    const fala = ondeSeFala(cartela);
    if (!fala || !cartela.texto.trim()) return [];
    const noArquivo = ({ inicio, fim }: Trecho): Trecho => {
      const aqui = { inicio: inicio - fala.atraso, fim: fim - fala.atraso };
      const t = meioDe(aqui);
      const toca = { inicio: fala.clipe.inicio, fim: fimDoClipe(fala.clipe), clipe: fala.clipe };
      const { clipe = fala.clipe } = [toca, ...em(t)].find((um) => um.inicio <= t && t < um.fim) ?? {};
      return trechoNoArquivo(clipe, aqui);
    };
    const noLugar = fala.atraso === 0;
    const emCapitais = emMaiusculas(cartela.texto);
    const ditas = comEscrita(cartela);
    if (!ditas.length) {
      const { texto } = cartela;
      const toda = noArquivo(cartela);
      return [{ ...toda, toda, texto, noLugar, deAlguem: true, calou: false, sabeOuvida: false }];
    }
    return comAsSuas(ditas).map(({ dita, suas, fim }) => {
      const trecho = noArquivo({ inicio: dita.inicio, fim });
      const ouvida = dita.ouvida ?? ouvidaEm(trecho);
      const deUma = palavrasDe(ouvida).length === 1;
      const textos = suas.map(({ texto, posta, escrita }, j) => {
        const noLugarDe = posta || (j && !deUma) ? '' : ouvida;
        const escrito = emCapitais && emMaiusculas(texto) ? emMinusculas(texto, noLugarDe) : texto;
        // Beside a script without blanks, only the card's text tells where somebody has typed one.
        return escrita.at(-1)?.endsWith(' ') ? `${escrito} ` : escrito;
      });
      return {
        ...{ ...trecho, noLugar, texto: juntarPalavras(textos), sabeOuvida: dita.ouvida !== undefined },
        toda: noArquivo({ inicio: suas[0]!.inicio, fim: suas.at(-1)!.fim }),
        deAlguem: suas.length > 1 || foiEscrita(dita),
        calou: suas.some((uma) => uma.calou),
      };
    });
  };
}

export function emMaiusculas(texto: string): boolean {
  return texto === texto.toUpperCase() && texto !== texto.toLowerCase();
}

/** Letters of which no word is made, measures, which are written in small ones, and titles before a name. */
const SIGLA = /^(?:\P{L}|[B-DF-HJ-NP-TV-XZ])+$/u;
const MEDIDA = /^\P{L}*(?:K[GM]|[CM]M|M[GL])\P{L}*$/u;
const TRATAMENTO = /^(?:[DMS]RS?|ST)\.$/;

function emMinusculas(texto: string, ouvida: string): string {
  if (texto.toUpperCase() === ouvida.toUpperCase()) return ouvida;
  const minusculas = texto.toLowerCase();
  if (MEDIDA.test(texto)) return minusculas;
  if (SIGLA.test(texto) && !TRATAMENTO.test(texto)) return texto;
  return /^\P{L}*\p{Lu}/u.test(ouvida)
    ? minusculas.replace(/\p{L}/u, (letra) => letra.toUpperCase())
    : minusculas;
}
