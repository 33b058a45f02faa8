// What captions write for the words that are heard in a file, in seconds of that file.

import { trechoNoArquivo } from '../clipes.ts';
import { juntarPalavras, palavrasDe, textoDe } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { contem, emComum, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada } from '../projeto/tipos.ts';
import { comAsSuas, foiEscrita } from './ditas.ts';
import { criarOndeSeFala } from './onde-se-fala.ts';
import { comEscrita } from './texto.ts';

/** Words that stand for one that is heard, or one for several, with what was typed beside them. */
export type Lida = Trecho & {
  texto: string;
  /** With what was typed beside it, which may have taken some of the next word's time. */
  toda: Trecho;
  /** Somebody wrote it, or may have: captions of earlier versions don't tell. */
  deAlguem: boolean;
  /** The card stands over the film that says it, or was only nudged. */
  noLugar: boolean;
  /** Earlier versions noted so that something was deleted beside it. */
  calou: boolean;
};

/** Seconds. Whoever drags a caption a little ahead of its words moves it no further. */
export const EMPURRADA = 0.5;

/**
 * For these clips of one file. A caption in capitals doesn't tell how its words are written elsewhere: what was heard there
 * does. Captions of earlier versions don't hold that; `palavras`, which are heard in the file today, tell it for them.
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
      const toca = (clipe: Clipe): boolean => contem(trechoDoClipe(clipe), t);
      const clipes = [fala.clipe, ...em(t).map(({ clipe }) => clipe)];
      return trechoNoArquivo(clipes.find(toca) ?? fala.clipe, aqui);
    };
    const { texto } = cartela;
    const noLugar = Math.abs(fala.atraso) < EMPURRADA;
    const ditas = comEscrita(cartela);
    if (!ditas.length) {
      const toda = noArquivo(cartela);
      return [{ ...toda, toda, texto, noLugar, deAlguem: true, calou: false }];
    }
    return comAsSuas(ditas).map(({ dita, suas, fim }) => {
      const trecho = noArquivo({ inicio: dita.inicio, fim });
      const ouvida = emMaiusculas(texto) ? (dita.ouvida ?? ouvidaEm(trecho)) : undefined;
      return {
        ...trecho,
        noLugar,
        texto: textoDas(suas, ouvida),
        toda: noArquivo({ inicio: suas[0]!.inicio, fim: suas.at(-1)!.fim }),
        deAlguem: suas.length > 1 || foiEscrita(dita),
        calou: suas.some((uma) => uma.calou),
      };
    });
  };
}

/** What these words write for the one that was heard; that one is only given for a card in capitals. */
function textoDas(suas: ReturnType<typeof comEscrita>, ouvida: string | undefined): string {
  const textos = suas.map(({ texto, posta, escrita }, i) => {
    const noLugarDela = !posta && (i === 0 || palavrasDe(ouvida ?? '').length === 1);
    const emCapitais = ouvida !== undefined && emMaiusculas(texto);
    const escrito = emCapitais ? emMinusculas(texto, noLugarDela ? ouvida : '') : texto;
    // Beside a script without blanks, only the card's text tells where somebody has typed one.
    return escrita.at(-1)?.endsWith(' ') ? `${escrito} ` : escrito;
  });
  return juntarPalavras(textos);
}

function emMaiusculas(texto: string): boolean {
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
