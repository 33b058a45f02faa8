// The update feed: its signed envelope, and what its payload offers to one platform.

import { sign, verify } from 'node:crypto';
import { numero } from '../../../../comum/numeros.ts';
import { escrito, type Registro, registro } from '../../../../comum/registro.ts';
import { SITE } from '../../../../comum/site.ts';

/** The signature covers exactly the UTF-8 bytes of `payload`, so nothing has to be canonicalised. */
export type Envelope = { payload: string; assinatura: string };

export type Feed = Registro & { versao: string };

export type Novidade = {
  versao: string;
  data: unknown;
  rotulo: string | null;
  /** By language: a list of lines, or one text with line breaks. */
  notas: Registro;
  /** `tamanho` is in bytes, and 0 when the feed doesn't tell it. */
  arquivo: { url: string; sha256: string; tamanho: number } | null;
  paginaDownload: string;
};

const VERSAO = /^\d+\.\d+\.\d+(?:-[\w.]+)?$/;
const MAXIMO_DE_NOTAS = 12;

/** For the tool that publishes a release; the key is an Ed25519 one in PEM form. */
export function assinarFeed(conteudo: object | string, chavePrivada: string): Envelope {
  const payload = typeof conteudo === 'string' ? conteudo : JSON.stringify(conteudo);
  return { payload, assinatura: sign(null, Buffer.from(payload), chavePrivada).toString('base64') };
}

/** Nothing of the payload is read before its signature has checked out. */
export function lerFeed(envelope: unknown, chavePublica: string): Feed {
  const { payload, assinatura } = registro(envelope);
  if (typeof payload !== 'string' || typeof assinatura !== 'string') throw new Error('feed sem assinatura');
  if (!confere({ payload, assinatura }, chavePublica)) throw new Error('assinatura do feed inválida');
  const feed = registro(lerJson(payload));
  const { produto, versao } = feed;
  if (produto !== 'quobrin' || typeof versao !== 'string' || !VERSAO.test(versao))
    throw new Error('feed com formato desconhecido');
  return { ...feed, versao };
}

export function lerJson(texto: string): unknown {
  try {
    return JSON.parse(texto);
  } catch {
    throw new Error('feed ilegível');
  }
}

export function novidadeDe(feed: Feed, plataforma: string): Novidade {
  const { url, sha256, tamanho } = registro(registro(feed.plataformas)[plataforma]);
  return {
    versao: feed.versao,
    data: feed.data ?? null,
    rotulo: escrito(feed.rotulo) || null,
    notas: registro(feed.notas),
    arquivo: url
      ? { url: escrito(url), sha256: escrito(sha256).toLowerCase(), tamanho: numero(tamanho) }
      : null,
    paginaDownload: escrito(feed.paginaDownload) || SITE,
  };
}

export function notasEm({ notas = {} }: { notas?: Registro }, idioma: string): string[] {
  const escolhidas = notas[idioma] ?? notas.en ?? notas.pt;
  const linhas = Array.isArray(escolhidas) ? escolhidas : escrito(escolhidas).split('\n');
  return linhas
    .map((linha) => String(linha).trim())
    .filter(Boolean)
    .slice(0, MAXIMO_DE_NOTAS);
}

/** −1 when `a` is the older version, 1 when it is the newer. A suffix such as "-beta" never counts. */
export function comparar(a: string | undefined, b: string | undefined): number {
  const [deA, deB] = [numerosDe(a), numerosDe(b)];
  for (let i = 0; i < Math.max(deA.length, deB.length); i++) {
    const diferenca = (deA[i] ?? 0) - (deB[i] ?? 0);
    if (diferenca) return Math.sign(diferenca);
  }
  return 0;
}

function confere({ payload, assinatura }: Envelope, chavePublica: string): boolean {
  try {
    return verify(null, Buffer.from(payload), chavePublica, Buffer.from(assinatura, 'base64'));
  } catch {
    // A key that can't be read proves nothing.
    return false;
  }
}

function numerosDe(versao = '0'): number[] {
  return versao
    .replace(/-.*/s, '')
    .split('.')
    .map((parte) => Number.parseInt(parte, 10) || 0);
}
