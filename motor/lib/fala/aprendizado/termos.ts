// Which of the person's terms recognition should expect. All of them at once would make it hear them
// everywhere.

import type { PalavraCronometrada } from '../../../../comum/projeto.ts';
import { chaveFrase, semelhancaDeSons, somDe } from '../fonetica.ts';
import { soPalavras } from '../palavras.ts';
import type { Aprendizado, Termo } from './estado.ts';
import { comoNome, comoSeOuve } from './formas.ts';

/** The person's own terms tend to come together. */
const COMPANHEIROS = 8;
/** From here on, some words may be the term. */
const PLAUSIVEL = 0.62;
const MEIA_VIDA = 30 * 86_400_000;

/**
 * The terms that seem to be among these words, then the others that were taught most; none when none seems to. Words of the
 * language and first names are no news to recognition: told of a Fernanda, it would hear her where a Fernando was named.
 */
export function termosPlausiveis(
  aprendido: Aprendizado,
  palavras: readonly PalavraCronometrada[],
  idioma = 'auto',
): string[] {
  const lexico = new Map([...aprendido.lexico].filter(([termo]) => !soPalavras(termo, idioma)));
  if (lexico.size === 0) return [];
  const grupos = [1, 2, 3].map((tamanho) => gruposDe(palavras, tamanho).map(somDe));
  const soa = (forma: string): boolean => {
    const som = somDe(forma);
    // A name may be heard as one word more than it has.
    const possiveis = grupos.slice(0, forma.split(/\s+/).length + 1);
    return possiveis.some((sons) => sons.some((grupo) => semelhancaDeSons(grupo, som, PLAUSIVEL) > 0));
  };
  const ouvidos = [...lexico.keys()].filter(soa);
  if (ouvidos.length === 0) return [];
  // What a term was misheard as is too vague a sign to hear the whole again, but where others are it may be one more.
  const deNovo = [...lexico]
    .filter(([, { variantes }]) => [...variantes.keys()].some(soa))
    .map(([termo]) => termo);
  const presentes = new Set([...ouvidos, ...deNovo]);
  const companheiros = maisPesados(lexico, ({ contagem }) => contagem).filter(
    (termo) => !presentes.has(termo),
  );
  return [...presentes, ...companheiros.slice(0, COMPANHEIROS)];
}

/**
 * The terms, and how else whisper spells their sound: it finds "Cobrin" where it would miss "Quobrin". All have the capital of a
 * name, or it would write them as ordinary words.
 */
export function comGrafias({ lexico }: Aprendizado, termos: readonly string[]): string[] {
  const grafias = termos.flatMap((termo) => {
    const ouvidas = [...(lexico.get(termo)?.variantes.keys() ?? [])];
    const iguais = ouvidas.filter((outra) => chaveFrase(outra) === chaveFrase(termo));
    return [comoSeOuve(termo), ...iguais.map((outra) => comoNome(outra.toUpperCase()))];
  });
  return [...new Set([...termos, ...grafias])];
}

/** The `limite` terms that count most, old ones less and less, in the form that whisper takes for speech. */
export function promptDoWhisper({ lexico }: Aprendizado, limite = 60): string {
  const agora = Date.now();
  const peso = ({ contagem, quando }: Termo) => contagem * 0.5 ** ((agora - quando) / MEIA_VIDA);
  const termos = maisPesados(lexico, peso).slice(0, limite);
  return termos.length > 0 ? `${termos.join(', ')}.` : '';
}

function maisPesados(lexico: ReadonlyMap<string, Termo>, peso: (termo: Termo) => number): string[] {
  return [...lexico].sort(([, a], [, b]) => peso(b) - peso(a)).map(([termo]) => termo);
}

/** All runs of so many words. */
function gruposDe(palavras: readonly PalavraCronometrada[], tamanho: number): string[] {
  const textos = palavras.map(({ texto }) => texto);
  return textos.slice(tamanho - 1).map((_, de) => textos.slice(de, de + tamanho).join(' '));
}
