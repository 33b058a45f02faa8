// In which language the short takes of a film are heard. Whisper finds out the language of a talk, but takes a sentence
// of a second or two for any. What is kept of the film's other files tells, so that nobody has to remember it.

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
const TOMADA_LONGA = 5;

/** The language that the film gives to a take with so many seconds of speech; null where whisper is to find out. */
export async function idiomaDaTomada(falado: number, pedido: Pedido): Promise<string | null> {
  return pedido.idioma === 'auto' && ehCurta(falado) ? idiomaDoFilme(pedido.filme) : null;
}

/** The reading that is kept for the request. A short take of the film may have been heard in another language before. */
export async function leituraPedida(hash: string, pedido: Pedido): Promise<Registro | null> {
  const ler = async (idioma: string): Promise<Registro | null> => {
    const lida = await lerLeitura(nomeDaLeitura(hash, { ...pedido, idioma }));
    return lida && ehAtual(lida) ? lida : null;
  };
  const exata = await ler(pedido.idioma);
  if (pedido.idioma !== 'auto') return exata;
  const daTomada = exata && !ehCurta(segundosFalados(exata.cru));
  const idioma = daTomada ? null : await idiomaDoFilme(pedido.filme);
  if (!idioma) return exata && maisSegura(exata, hash, pedido);
  if (exata?.idioma === idioma) return exata;
  const doFilme = await ler(idioma);
  if (!doFilme || !ehCurta(segundosFalados(doFilme.cru))) return null;
  // Whoever looks the take up without naming a film gets what was heard last.
  await guardarLeitura(hash, pedido, doFilme).catch(() => {});
  return doFilme;
}

export function segundosFalados({ palavras }: Pick<Leitura, 'palavras'>): number {
  return palavras.reduce((soma, { de, ate }) => soma + ate - de, 0);
}

/** Where no word was heard, another language wouldn't bring any. */
function ehCurta(falado: number): boolean {
  return falado > 0 && falado < TOMADA_LONGA;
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
    .filter(({ idioma, cru }) => idioma !== 'auto' && cru.palavras.length)
    .map((lida) => ({ ...lida, nomeado: lida.pedido !== 'auto' }))
    .sort((a, b) => Number(b.nomeado) - Number(a.nomeado) || b.cru.media - a.cru.media);
  if (!fala) return null;
  const falado = segundosFalados(fala.cru);
  // What the person named is as sure as what whisper finds in a long take, and what the film gave counts last.
  const peso = fala.nomeado ? Math.max(falado, TOMADA_LONGA) : fala.idiomaDoFilme ? 0 : falado;
  return { idioma: fala.idioma, peso };
}
