// Changes to a card's text that its timed words must follow: preview and export draw a spoken caption from
// those words, not from the text.

import { MINIMO_POR_PALAVRA } from '../legendas.ts';
import { arredondar } from '../numeros.ts';
import { juntarPalavras, palavrasDe } from '../palavras.ts';
import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';
import { comDitas, ditasDe } from './ditas.ts';

/**
 * The timed words of the card once its text is `texto`. With as many words as before, each keeps its times.
 * Otherwise the unchanged words at both ends keep theirs, and the rest share the time between by their length. Those that
 * replace no said word are marked, since they go with the words beside them.
 */
export function corrigirPalavras(
  cartela: Pick<Cartela, 'inicio' | 'fim' | 'palavras' | '_ditas'>,
  texto: string,
): PalavraCronometrada[] | null {
  const velhas = umaAUma(ditasDe(cartela));
  const novas = palavrasDe(texto).map((palavra) => palavra.trimEnd());
  if (!velhas.length || !novas.length) return null;
  const noTempoDe = (mantidas: PalavraCronometrada[], primeira: number): PalavraCronometrada[] =>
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
  const postas = trocadas().every(({ posta }) => posta) ? meio() : [];
  let de = trocadas()[0]?.de ?? velhas[antes - 1]?.ate ?? 0;
  let ate = velhas[velhas.length - depois]?.de ?? trocadas().at(-1)?.ate ?? cartela.fim - cartela.inicio;
  // Opening a project drops words without length, so one put between two that touch shares a neighbour's time.
  if (meio().length && ate - de < meio().length * MINIMO_POR_PALAVRA) {
    if (antes) antes--;
    else if (depois) depois--;
    [de, ate] = [trocadas()[0]!.de, trocadas().at(-1)!.ate];
  }
  const marcar = (palavra: PalavraCronometrada): PalavraCronometrada =>
    postas.includes(palavra.texto) ? { ...palavra, posta: true } : palavra;
  return [
    ...noTempoDe(velhas.slice(0, antes), 0),
    ...repartir(meio(), de, ate).map(marcar),
    ...noTempoDe(velhas.slice(velhas.length - depois), novas.length - depois),
  ];
}

/**
 * The card's two halves, which share its time by their length in characters, or what it says before and after second `em`
 * of it; null when one of them is empty. Timed words that don't match the text are dropped, since there is no telling which
 * half says them.
 */
export function partirCartela(cartela: Readonly<Cartela>, em?: number): [Cartela, Cartela] | null {
  const { inicio, fim } = cartela;
  const palavras = palavrasDe(cartela.texto);
  const ditas = umaAUma(ditasDe(cartela));
  const metade = em === undefined ? Math.ceil(palavras.length / 2) : ditas.filter(({ de }) => de < em).length;
  if (!metade || metade >= palavras.length) return null;
  const primeira = juntarPalavras(palavras.slice(0, metade)).trimEnd();
  const segunda = juntarPalavras(palavras.slice(metade));
  const duracao = em ?? ((fim - inicio) * primeira.length) / (primeira.length + segunda.length);
  const batem =
    ditas.length === palavras.length && ditas.every((dita, i) => mesma(dita, palavras[i]?.trimEnd()));
  const recuar = (t: number, menor: number): number => arredondar(Math.max(menor, t - duracao), 3);
  const recuadas = ditas.slice(metade).map((p) => ({ ...p, de: recuar(p.de, 0), ate: recuar(p.ate, 0.01) }));
  const daPrimeira = comDitas(cartela, batem ? ditas.slice(0, metade) : null);
  const { _ouvidaAos, ...resto } = cartela;
  return [
    { ...cartela, texto: primeira, fim: inicio + duracao, ...daPrimeira },
    { ...resto, texto: segunda, inicio: inicio + duracao, ...comDitas(cartela, batem ? recuadas : null) },
  ];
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
  const escritas = palavrasDe(texto);
  // A timed word may be a term of several.
  const restantes = palavras.flatMap((palavra, i) => {
    const dela = escritas.splice(0, palavrasDe(palavra.texto).length);
    return ficam[i] ? dela : [];
  });
  return juntarPalavras(restantes).trimEnd();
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
    const palavras = palavrasDe(dita.texto);
    return palavras.length > 1 ? repartir(palavras, dita.de, dita.ate) : dita;
  });
}

/** Shares a time among words by their length. */
export function repartir(textos: readonly string[], de: number, ate: number): PalavraCronometrada[] {
  const total = textos.join('').length;
  const em = (letras: number): number => arredondar(de + ((ate - de) * letras) / total, 3);
  let letras = 0;
  return textos.map((texto) => {
    letras += texto.length;
    return { texto, de: em(letras - texto.length), ate: em(letras) };
  });
}
