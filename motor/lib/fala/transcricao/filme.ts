// In which language the takes of a film are heard that don't tell their own. Whisper finds out the language of a talk, but
// takes a sentence of a second or two for any, and sometimes only guesses. What is kept of the film's other files tells, so
// that nobody has to remember it.

import {
  ehAtual,
  guardarLeitura,
  type Leitura,
  leiturasDe,
  lerLeitura,
  maisSegura,
  nomeDaLeitura,
  type Registro,
} from './guardadas.ts';
import { hashLembrado } from './hash.ts';
import type { Pedido } from './pedido.ts';

/** Seconds of speech from which on a take keeps the language that whisper finds. */
export const TOMADA_LONGA = 5;
/** Where whisper is less sure of a language, it has guessed: wrong ones were at 0.25 to 0.37, right ones above 0.95. */
const CERTEZA = 0.5;

/** What is known of where a take's language comes from. */
type Origem = Pick<Registro, 'certezaDoIdioma' | 'idiomaDoFilme'>;

/** The language that the film gives to a take with so many seconds of speech; null where it tells its own. */
export async function idiomaDaTomada(falado: number, pedido: Pedido, origem: Origem): Promise<string | null> {
  return pedido.idioma === 'auto' && !sabeIdioma(falado, origem) ? idiomaDoFilme(pedido.filme) : null;
}

/** The reading that is kept for the request. The take may have been heard in the language of another film before. */
export async function leituraPedida(hash: string, pedido: Pedido): Promise<Registro | null> {
  const ler = async (idioma: string): Promise<Registro | null> => {
    const lida = await lerLeitura(nomeDaLeitura(hash, { ...pedido, idioma }));
    return lida && ehAtual(lida) ? lida : null;
  };
  const exata = await ler(pedido.idioma);
  if (pedido.idioma !== 'auto') return exata;
  const sabe = (lida: Registro): boolean => sabeIdioma(segundosFalados(lida.cru), lida);
  const idioma = exata && sabe(exata) ? null : await idiomaDoFilme(pedido.filme);
  if (!idioma) return exata && maisSegura(exata, hash, pedido);
  if (exata?.idioma === idioma) return exata;
  const doFilme = await ler(idioma);
  if (!doFilme || (!exata && sabe(doFilme))) return null;
  // Whoever looks the take up without naming a film gets what was heard last.
  await guardarLeitura(hash, pedido, doFilme).catch(() => {});
  return doFilme;
}

export function segundosFalados({ palavras }: Pick<Leitura, 'palavras'>): number {
  return palavras.reduce((soma, { de, ate }) => soma + ate - de, 0);
}

/** Has whisper only guessed the language? It then tells nothing of the film's other takes. */
export function foiChute({ certezaDoIdioma = 1 }: Origem): boolean {
  return certezaDoIdioma < CERTEZA;
}

/** Does the take tell its language itself? Where no word was heard, another language wouldn't bring any. */
function sabeIdioma(falado: number, origem: Origem): boolean {
  return falado === 0 || (falado >= TOMADA_LONGA && !origem.idiomaDoFilme && !foiChute(origem));
}

/** The language of the longest speech that was heard in these files. */
async function idiomaDoFilme(arquivos: readonly string[]): Promise<string | null> {
  const falas = (await Promise.all(arquivos.map(falaDe))).filter((fala) => fala !== null);
  const [maior] = falas.sort((a, b) => b.peso - a.peso);
  if (!maior || maior.peso >= TOMADA_LONGA) return maior?.idioma ?? null;
  // Any short take may have been taken for another language, but hardly most of them.
  const total = (idioma: string): number =>
    falas.reduce((soma, fala) => soma + (fala.idioma === idioma ? fala.peso : 0), 0);
  return falas.sort((a, b) => total(b.idioma) - total(a.idioma))[0]!.idioma;
}

/** What was heard in the file, as far as that is known without reading it; null without any words. */
async function falaDe(arquivo: string): Promise<{ idioma: string; peso: number } | null> {
  const hash = await hashLembrado(arquivo);
  const lidas = hash ? await leiturasDe(hash) : [];
  const [fala] = lidas
    .filter((lida) => lida.idioma !== 'auto' && lida.cru.palavras.length && !foiChute(lida))
    .map((lida) => ({ ...lida, nomeado: lida.pedido !== 'auto' }))
    .sort((a, b) => Number(b.nomeado) - Number(a.nomeado) || b.cru.media - a.cru.media);
  if (!fala) return null;
  const falado = segundosFalados(fala.cru);
  // What the person named is as sure as what whisper finds in a long take, and what the film gave counts last.
  const peso = fala.nomeado ? Math.max(falado, TOMADA_LONGA) : fala.idiomaDoFilme ? 0 : falado;
  return { idioma: fala.idioma, peso };
}
