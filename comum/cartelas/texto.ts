// Changes to a card's text that its timed words must follow: preview and export draw a spoken caption from
// those words, not from the text.

import { alinhar, trechosMudados } from '../alinhar.ts';
import { MINIMO_POR_PALAVRA, repartir } from '../legendas.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import { juntarPalavras, palavrasDe } from '../palavras.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';
import { comDitas, type DitaNoTempo, ditasDe, ditasNoTempo, emOutroInicio, marcasDe } from './ditas.ts';

type Partivel = Trecho &
  Pick<Cartela, 'texto'> &
  Partial<Pick<Cartela, 'palavras' | '_ditas' | '_ouvidaAos' | '_narrada'>>;

/**
 * The timed words of the card once its text is `texto`: the unchanged ones keep their times. `vizinhas` are the words of the
 * cards around it, timed like its own: one that is moved over from there is still said at its time.
 */
export function corrigirPalavras(
  cartela: Pick<Cartela, 'inicio' | 'fim' | 'palavras' | '_ditas'>,
  texto: string,
  vizinhas: readonly PalavraCronometrada[] = [],
): PalavraCronometrada[] | null {
  const suas = umaAUma(ditasDe(cartela));
  const novas = palavrasDe(texto).map((palavra) => palavra.trimEnd());
  if (!suas.length || !novas.length) return null;
  const duracao = cartela.fim - cartela.inicio;
  let ditas = comAsDoLado(suas, vizinhas, novas);
  const eram = ditas.map((dita) => dita.texto);
  const passos = alinhar(eram, novas, letrasDe);
  for (const { ate } of trechosMudados(passos)) {
    const ateAli = passos.filter(({ tipo }, i) => tipo !== (i < ate ? 'tirada' : 'posta'));
    const textos = ateAli.map(({ palavra }) => palavra);
    ditas = trocarTrecho(ditas, textos, duracao);
  }
  // Capitals and punctuation were no difference.
  return trocarTrecho(ditas, novas, duracao);
}

/**
 * The same for a text that differs in one place. As many words as before keep their times there, too. Otherwise they share
 * that time by their length. Those that replace no said word are marked, since they go with the words beside them.
 */
function trocarTrecho(
  velhas: readonly PalavraCronometrada[],
  novas: readonly string[],
  duracao: number,
): PalavraCronometrada[] {
  const noTempoDe = (mantidas: readonly PalavraCronometrada[], primeira: number): PalavraCronometrada[] =>
    mantidas.map((velha, i) => ({ ...velha, texto: novas[primeira + i]! }));
  if (velhas.length === novas.length) return noTempoDe(velhas, 0);

  const comuns = Math.min(velhas.length, novas.length);
  let [antes, depois] = [0, 0];
  while (antes < comuns && mesma(velhas[antes]!, novas[antes])) antes++;
  while (antes + depois < comuns && mesma(velhas.at(-1 - depois)!, novas.at(-1 - depois))) depois++;

  const trocadas = (): PalavraCronometrada[] => velhas.slice(antes, velhas.length - depois);
  const meio = (): string[] => novas.slice(antes, novas.length - depois);
  // What was typed beside a word takes its place once that word is deleted.
  if (!meio().length && trocadas().some(({ posta }) => !posta)) {
    while (velhas[antes - 1]?.posta) antes--;
    while (velhas[velhas.length - depois]?.posta) depois--;
  }
  const marcas = marcasDasNovas(trocadas());
  const [primeira, seguinte] = [antes, novas.length - depois];
  let de = trocadas()[0]?.de ?? velhas[antes - 1]?.ate ?? 0;
  let ate = velhas[velhas.length - depois]?.de ?? trocadas().at(-1)?.ate ?? duracao;
  // Opening a project drops words without length, so one put between two that touch shares a neighbour's time.
  if (meio().length && ate - de < meio().length * MINIMO_POR_PALAVRA) {
    if (antes) antes--;
    else if (depois) depois--;
    [de, ate] = [trocadas()[0]!.de, trocadas().at(-1)!.ate];
  }
  const marcasEm = (i: number, nova: PalavraCronometrada): Partial<PalavraCronometrada> => {
    const velha = i < primeira ? velhas[i] : i >= seguinte && velhas[i + velhas.length - novas.length];
    // It has given some of its time to what was typed beside it.
    if (velha) return { ...marcasDe(velha), ...(velha.aos && { aos: noTempoDa(nova, velha, velha.aos) }) };
    const { aos, ...outras } = marcas;
    return i > primeira ? { ...outras, ...(marcas.ouvida && { ouvida: '' }) } : marcas;
  };
  return [
    ...noTempoDe(velhas.slice(0, antes), 0),
    ...repartir(meio(), de, ate).map((palavra, i) => ({ ...palavra, ...marcasEm(antes + i, palavra) })),
    ...noTempoDe(velhas.slice(velhas.length - depois), novas.length - depois),
  ];
}

/** From when to when the file says what is left of a word. */
function noTempoDa(
  nova: PalavraCronometrada,
  velha: PalavraCronometrada,
  [de, ate]: readonly [number, number],
): readonly [number, number] {
  return [arredondar(de + nova.de - velha.de, 3), arredondar(ate + nova.ate - velha.ate, 3)];
}

/** Of words that are written in the place of these. In the place of none, nobody says them. */
function marcasDasNovas(trocadas: readonly PalavraCronometrada[]): Partial<PalavraCronometrada> {
  const ouvidas = trocadas.flatMap(({ ouvida }) => ouvida ?? []);
  const [de, ate] = [trocadas[0]?.aos?.[0], trocadas.at(-1)?.aos?.[1]];
  return {
    ...(de !== undefined && ate !== undefined && { aos: [de, ate] as const }),
    ...(trocadas.every(({ posta }) => posta) && { posta: true }),
    ...(trocadas.some(({ calou }) => calou) && { calou: true }),
    ...(ouvidas.length === trocadas.length && { ouvida: juntarPalavras(ouvidas.filter(Boolean)) }),
  };
}

/** With those that were said right before or after, where the text begins or ends with them. */
function comAsDoLado(
  ditas: readonly PalavraCronometrada[],
  vizinhas: readonly PalavraCronometrada[],
  novas: readonly string[],
): PalavraCronometrada[] {
  const antes = vizinhas.filter(({ ate }) => ate <= ditas[0]!.de + ENCOSTADO);
  const depois = vizinhas.filter(({ de }) => de >= ditas.at(-1)!.ate - ENCOSTADO);
  for (let quantas = novas.length - ditas.length; quantas > 0; quantas--) {
    const [ultimas, primeiras] = [antes.slice(-quantas), depois.slice(0, quantas)];
    if (ultimas.length === quantas && ultimas.every((dita, i) => mesma(dita, novas[i])))
      return [...ultimas, ...ditas];
    if (primeiras.length === quantas && primeiras.every((dita, i) => mesma(dita, novas.at(i - quantas))))
      return [...ditas, ...primeiras];
  }
  return [...ditas];
}

/**
 * The card's first words, half of them unless `primeiras` says how many, and the others; null when one of the two parts
 * would be empty. The second begins with its first word. Without timed words that match the text, the parts share its time
 * by their length in characters, and such words are dropped, since there is no telling which part says them.
 */
export function partirCartela<C extends Partivel>(
  cartela: C,
  primeiras = Math.ceil(palavrasDe(cartela.texto).length / 2),
): [C, C] | null {
  const { inicio, fim } = cartela;
  const linhas = cartela.texto.split('\n').map(palavrasDe);
  const palavras = linhas.flat();
  const ditas = umaAUma(ditasDe(cartela));
  if (!primeiras || primeiras >= palavras.length) return null;
  const primeira = juntarLinhas(linhas, 0, primeiras);
  const segunda = juntarLinhas(linhas, primeiras);
  const batem =
    ditas.length === palavras.length && ditas.every((dita, i) => mesma(dita, palavras[i]?.trimEnd()));
  const dita = batem ? ditas[primeiras]!.de : 0;
  const letras = primeira.length;
  const porLetras = ((fim - inicio) * letras) / (letras + segunda.length);
  // Whoever has trimmed the card may have left that word outside of it.
  const duracao = dita > 0 && dita < fim - inicio ? dita : porLetras;
  const corte = arredondar(inicio + duracao, 3);
  const daPrimeira = comDitas(cartela, batem ? ditas.slice(0, primeiras) : null);
  const depois = {
    ...cartela,
    texto: segunda,
    inicio: corte,
    ...comDitas(cartela, batem ? emOutroInicio(ditas.slice(primeiras), duracao) : null),
  };
  delete depois._ouvidaAos;
  delete depois._narrada;
  return [{ ...cartela, texto: primeira, fim: corte, ...daPrimeira }, depois];
}

/** The words from one place to another, with the line breaks between them. */
function juntarLinhas(linhas: readonly (readonly string[])[], de: number, ate?: number): string {
  let lidas = 0;
  const partes = linhas.map((palavras) => {
    const antes = lidas;
    lidas += palavras.length;
    return juntarPalavras(palavras.slice(Math.max(0, de - antes), ate && Math.max(0, ate - antes)));
  });
  return partes.join('\n').trim();
}

/**
 * The text without the words that go: one flag for each timed word. It is taken from the card's own writing, whose
 * letter case and corrections the timed words may lack.
 */
export function textoSoCom(
  texto: string,
  palavras: readonly Pick<PalavraCronometrada, 'texto'>[],
  ficam: readonly boolean[],
): string {
  // While somebody types it, the text may end with a blank, which is part of the next words.
  if (!ficam.includes(false)) return texto;
  const escritas = palavrasDe(texto);
  // A timed word may be a term of several.
  const restantes = palavras.flatMap((palavra, i) => {
    const dela = escritas.splice(0, palavrasDe(palavra.texto).length);
    return ficam[i] ? dela : [];
  });
  return juntarPalavras(restantes).trimEnd();
}

/** The timed words, with what the card's text writes for each. */
export function comEscrita(cartela: Cartela): (DitaNoTempo & { escrita: string[] })[] {
  const escritas = palavrasDe(cartela.texto);
  return ditasNoTempo(cartela).map((dita) => ({
    ...dita,
    escrita: escritas.splice(0, palavrasDe(dita.texto).length),
  }));
}

/** In capitals, which is how a caption from speech writes its text, and without the marks that somebody put since. */
function letrasDe(palavra: string): string {
  return palavra.toUpperCase().replace(/[^\p{L}\p{N}]/gu, '');
}

function mesma({ texto }: PalavraCronometrada, escrita = ''): boolean {
  return letrasDe(texto) === letrasDe(escrita);
}

/** The vocabulary may have put a term of several words in the place of one. */
function umaAUma(ditas: readonly PalavraCronometrada[]): PalavraCronometrada[] {
  return ditas.flatMap((dita) => {
    const [palavras, ouvidas] = [dita.texto, dita.ouvida ?? ''].map(palavrasDe) as [string[], string[]];
    if (palavras.length < 2) return dita;
    const { ouvida: _, aos, ...marcas } = marcasDe(dita);
    return repartir(palavras, dita.de, dita.ate).map((palavra, i) => ({
      ...palavra,
      ...marcas,
      ...(!i && aos && { aos }),
      ...(ouvidas.length === palavras.length && { ouvida: ouvidas[i]!.trimEnd() }),
    }));
  });
}
