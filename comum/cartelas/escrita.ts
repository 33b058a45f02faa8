// What new captions take over from those in whose place they go: the words that somebody has written there, and the silence
// where they have deleted some. All other words are written as they are heard now.

import { semPontuacao, textoDe } from '../palavras.ts';
import { porSegundo, ultimoAte } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, fimDoClipe, meioDe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, PalavraCronometrada } from '../projeto/tipos.ts';
import { comDitas, type DitaNoTempo, ditasDe, ditasNoTempo, foiEscrita, marcasDe } from './ditas.ts';
import { espera } from './encadear.ts';
import { comEscrita, repartir } from './texto.ts';

/** A new caption with timed words, on the clock of the film. */
export type Nova = Pick<Cartela, 'texto' | 'inicio' | 'fim'> & Partial<Pick<Cartela, 'palavras' | '_ditas'>>;

/** A word of an old caption. `deAlguem` says that somebody wrote it, and `alta` that the whole caption is in capitals. */
type Parte = DitaNoTempo & { deAlguem: boolean; alta: boolean };

/** A word that was said, with those that stand in its place or were typed beside it. */
type Velha = Trecho & { partes: readonly Parte[] };

/** Seconds by which two readings of one file may place a word apart. */
export const DE_NOVO = 0.15;

/** Seconds from a word within which the words beside it were deleted. What follows the last caption may never have had one. */
const [MAIOR_APAGADO, NA_PONTA] = [3, 1];

export function comEscritaDe<N extends Nova>(
  velhas: readonly Cartela[],
  novas: readonly N[],
  clipes: readonly Clipe[],
): N[] {
  const faladas = novas.map(ditasNoTempo);
  const em = porSegundo(faladas.flat());
  const escritas = velhas.flatMap(comoEscritas);
  const sobre = porSegundo(escritas);
  const lugares = new Map(
    escritas.map((velha) => [velha, lugarDe(velha, em(velha.inicio - DE_NOVO, velha.fim + DE_NOVO))]),
  );
  const apagada = criarApagada(velhas, clipes);
  const ouvidas = novas.map((nova, n) =>
    ditasDe(nova).map((dita, i) => {
      const falada = faladas[n]![i]!;
      const ali = sobre(falada.inicio - DE_NOVO, falada.fim + DE_NOVO);
      const nela = ali.filter((velha) => lugares.get(velha) === falada);
      if (nela.length) return { dita, nela, sai: false };
      // Somebody has corrected several words to one, which has the time of all.
      const sob = ali.find(({ partes }) => partes.some((parte) => parte.deAlguem && contem(parte, falada)));
      const havia = ali.some((velha) => contem(velha, falada) || contem(falada, velha));
      return { dita, nela, sob, sai: havia ? Boolean(sob) : apagada(falada) };
    }),
  );
  const todas = ouvidas.flat();
  const ficam = todas.filter(({ sai }) => !sai);
  const aoLado = todas.flatMap(({ sai }, i) =>
    sai ? (todas.slice(0, i).findLast((outra) => !outra.sai) ?? ficam[0] ?? []) : [],
  );
  // Made anew once more, nothing else would tell.
  const calaram = new Set(aoLado.map(({ dita }) => dita));
  return novas.flatMap((nova, n) => {
    const ditas = ouvidas[n]!.flatMap(({ dita, nela, sai }): PalavraCronometrada[] => {
      const caladas = ouvidas[n]!.flatMap(({ sob, ...outra }) =>
        sob && nela.includes(sob) ? outra.dita : [],
      );
      const calou = calaram.has(dita) || nela.some((velha) => velha.partes.some((parte) => parte.calou));
      return sai ? [] : escreverEm([dita, ...caladas], nela, calou);
    });
    if (!ditas.length) return [];
    const texto = textoDe(ditas);
    return {
      ...nova,
      texto: emMaiusculas(nova.texto) ? texto.toUpperCase() : texto,
      ...comDitas(
        nova,
        ditas.map((dita) => ({ ...dita, texto: dita.texto.trimEnd() })),
      ),
    };
  });
}

/** The same word, heard or written. */
export function mesma(
  texto: string,
  { texto: escrita, ouvida = escrita }: Partial<PalavraCronometrada>,
): boolean {
  return [escrita, ouvida].some((outro) => outro && semPontuacao(texto) === semPontuacao(outro));
}

export function contem({ inicio, fim }: Trecho, outro: Trecho): boolean {
  return inicio <= meioDe(outro) && meioDe(outro) < fim;
}

function emMaiusculas(texto: string): boolean {
  return texto === texto.toUpperCase() && texto !== texto.toLowerCase();
}

/** What was typed goes with the said word before it, or else with the next. So does the rest of what was written for one word. */
function comoEscritas(velha: Cartela): Velha[] {
  const alta = emMaiusculas(textoDe(ditasDe(velha)));
  const partes = comEscrita(velha).map(({ escrita, ...dita }) => ({
    ...{ ...dita, alta, deAlguem: foiEscrita(dita) },
    // Beside a script without blanks, only the card's text tells where somebody has typed one.
    texto: escrita.at(-1)?.endsWith(' ') ? `${dita.texto} ` : dita.texto,
  }));
  const comecos = partes.flatMap(({ posta, ouvida }, i) => (posta || (i && ouvida === '') ? [] : i));
  comecos[0] = 0;
  return comecos.map((de, i) => {
    const suas = partes.slice(de, comecos[i + 1]);
    return { inicio: suas[0]!.inicio, fim: suas.at(-1)!.fim, partes: suas };
  });
}

/** The same word nearby. What somebody has written or deleted there needs a place even where another one is heard now. */
function lugarDe(velha: Velha, novas: readonly DitaNoTempo[]): DitaNoTempo | undefined {
  const perto = novas
    .filter((nova) => emComum(nova, velha) > -DE_NOVO)
    .sort((a, b) => emComum(b, velha) - emComum(a, velha));
  // A word that was deleted and typed again is the next one that is said.
  const ditas = velha.partes.filter(({ posta }) => !posta);
  const igual = perto.find((nova) => ditas.some((dita) => mesma(nova.texto, dita)));
  if (igual || !velha.partes.some(({ deAlguem, calou }) => deAlguem || calou)) return igual;
  return perto.find((nova) => contem(nova, velha) || contem(velha, nova));
}

/** What is written where the first of these words is heard, in the time of all of them. */
function escreverEm(
  ditas: readonly PalavraCronometrada[],
  nela: readonly Velha[],
  calou: boolean,
): PalavraCronometrada[] {
  const dita = ditas[0]!;
  const velhas = nela.flatMap(({ partes }) => partes);
  const partes = new Set<PalavraCronometrada | Parte>(velhas.map((velha) => (velha.deAlguem ? velha : dita)));
  const corrigida = velhas.some(({ deAlguem, posta }) => deAlguem && !posta);
  if (corrigida && !velhas.some((velha) => !velha.deAlguem && mesma(dita.texto, velha))) partes.delete(dita);
  else partes.add(dita);
  const escritas = [...partes].map((parte, i) => ({
    ...marcasDe(parte),
    ...(calou && { calou }),
    texto:
      'alta' in parte && parte.alta
        ? emMinusculas(parte.texto, i ? '' : (dita.ouvida ?? dita.texto))
        : parte.texto,
  }));
  const [de, ate] = [Math.min(...ditas.map((uma) => uma.de)), Math.max(...ditas.map((uma) => uma.ate))];
  const tempos = repartir(
    escritas.map(({ texto }) => texto),
    de,
    ate,
  );
  return tempos.map((palavra, i) => ({ ...palavra, ...escritas[i]! }));
}

/** A word from a caption in capitals, which don't tell how it is written elsewhere: what is heard there does. */
function emMinusculas(texto: string, ouvida: string): string {
  if (texto.toUpperCase() === ouvida.toUpperCase()) return ouvida;
  const minusculas = texto.toLowerCase();
  return /^\P{L}*\p{Lu}/u.test(ouvida)
    ? minusculas.replace(/\p{L}/u, (letra) => letra.toUpperCase())
    : minusculas;
}

/** Whether somebody has deleted what is said there: words beside others, or a whole caption, for which the one before waited. */
function criarApagada(velhas: readonly Cartela[], clipes: readonly Clipe[]): (falada: Trecho) => boolean {
  const cartelas = velhas.toSorted(porInicio);
  const ditas = cartelas.flatMap(ditasNoTempo).sort(porInicio);
  const emVolta = <T extends Trecho>(lista: readonly T[], t: number): (T | undefined)[] => {
    const i = ultimoAte(lista, t, ({ inicio }) => inicio);
    return [lista[i], lista[i + 1]];
  };
  return (falada) => {
    const t = meioDe(falada);
    const vizinhas = emVolta(ditas, t);
    const longe = vizinhas.includes(undefined) ? NA_PONTA : MAIOR_APAGADO;
    if (vizinhas.some((dita) => dita?.calou && emComum(dita, falada) > -longe)) return true;
    const [antes, depois] = emVolta(cartelas, t);
    if (!antes || !depois || t < antes.fim || !espera(antes, depois)) return false;
    // A trim may have brought back what never had a caption.
    return clipes.some((clipe) => clipe.inicio < antes.fim && depois.inicio < fimDoClipe(clipe));
  };
}
