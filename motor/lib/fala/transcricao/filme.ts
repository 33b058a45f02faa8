// In which language the takes of a film are heard that don't tell their own. Whisper finds out the language of a talk, but
// takes a sentence of a second or two for any, and sometimes only guesses. What is kept of the film's other files tells, so
// that nobody has to remember it.

import { lerConfig } from '../../sistema/config.ts';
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
import { IDIOMAS } from './idiomas.ts';
import type { Pedido } from './pedido.ts';

/** Seconds of speech from which on a take keeps the language that whisper finds. */
export const TOMADA_LONGA = 5;
/**
 * Where whisper is less sure of a language, it has guessed. Of English and the interface's language it has never been as sure
 * where another one was spoken. Of others it has: up to 0.96 in takes that are too short to tell, and below 0.9 in longer ones.
 */
const CERTEZA = { provavel: 0.5, outro: 0.9, outroEmTomadaCurta: 0.97 };
/**
 * Seconds of speech that leave no doubt about a film's language, or a talk's own. Until then, whisper is asked for that of each
 * take.
 */
const SEM_DUVIDA = 10;
/** Seconds of speech that are too few to decide between the interface's language and another one. */
const DUVIDA = 2;

/** In which language a take was heard, and where that comes from. */
type EmQueIdioma = { idioma: string | null } & Pick<
  Registro,
  'certezaDoIdioma' | 'idiomaAchado' | 'idiomaDoFilme'
>;

/** `certo` where no other take can change it. */
export type IdiomaDoFilme = { idioma: string; certo: boolean };

type Ouvida = EmQueIdioma & { falado: number };

/** For how many seconds a take speaks for a language: fewer than it has, where whisper isn't sure. */
type Voto = { idioma: string; segundos: number };

/**
 * In which language to hear a take without asking whisper for it, and what it has taken it for in an earlier film. Null where it
 * must be asked. The `falado` seconds are those in which somebody seems to speak.
 */
export async function idiomaSabido(
  hash: string,
  falado: number,
  pedido: Pedido,
): Promise<EmQueIdioma | null> {
  const doFilme = pedido.idioma === 'auto' && falado > 0 ? await idiomaDoFilme(pedido.filme) : null;
  if (!doFilme) return null;
  const antes = await lerAtual(hash, pedido);
  if (antes && !sabeIdioma(ouvidaEm(antes))) return noIdiomaDoFilme(antes, doFilme);
  if (antes || falado >= TOMADA_LONGA || !doFilme.certo) return null;
  return { idioma: doFilme.idioma, idiomaDoFilme: true };
}

/** The film's language, where the take was heard in another one and doesn't tell its own. */
export async function idiomaMelhor(tomada: Ouvida, filme: readonly string[]): Promise<string | null> {
  if (sabeIdioma(tomada)) return null;
  const doFilme = await idiomaDoFilme(filme, tomada);
  return doFilme && doFilme.idioma !== tomada.idioma ? doFilme.idioma : null;
}

/** How a take is kept that is heard in the film's language: what whisper has taken it for tells later films of it. */
export function noIdiomaDoFilme(antes: EmQueIdioma, { idioma }: Pick<IdiomaDoFilme, 'idioma'>): EmQueIdioma {
  const idiomaAchado = acharIdioma(antes) ?? undefined;
  const certezaDoIdioma = idiomaAchado ? antes.certezaDoIdioma : undefined;
  return { idioma, idiomaDoFilme: true, idiomaAchado, certezaDoIdioma };
}

/** The reading that is kept for the request. The take may have been heard in the language of another film before. */
export async function leituraPedida(hash: string, pedido: Pedido): Promise<Registro | null> {
  const exata = await lerAtual(hash, pedido);
  if (pedido.idioma !== 'auto') return exata;
  const sabe = exata && sabeIdioma(ouvidaEm(exata));
  const doFilme = sabe ? null : await idiomaDoFilme(pedido.filme);
  // What another film has told of the take isn't known of it in this one.
  if (!doFilme && exata?.idiomaDoFilme && pedido.filme.length) return null;
  if (!doFilme) return exata && maisSegura(exata, hash, pedido);
  if (exata?.idioma === doFilme.idioma) return exata;
  const outra = await lerAtual(hash, { ...pedido, idioma: doFilme.idioma });
  if (!outra || (!exata && sabeIdioma(ouvidaEm(outra)))) return null;
  // Whoever looks the take up without naming a film gets what was heard last.
  await guardarLeitura(hash, pedido, outra).catch(() => {});
  return outra;
}

export function segundosFalados({ palavras }: Pick<Leitura, 'palavras'>): number {
  return palavras.reduce((soma, { de, ate }) => soma + ate - de, 0);
}

/** Has whisper only guessed the language? It then tells nothing of the film's other takes. */
export function foiChute(tomada: Ouvida): boolean {
  return !convence(tomada, TOMADA_LONGA);
}

/** Is whisper sure enough of the language? From so many seconds of speech on, any is as likely as the interface's. */
function convence({ idioma, idiomaAchado, certezaDoIdioma = 1, falado }: Ouvida, longa: number): boolean {
  const achado = idiomaAchado ?? idioma;
  const provavel = achado === 'en' || achado === idiomaDaInterface() || falado >= longa;
  const outro = falado >= DUVIDA ? CERTEZA.outro : CERTEZA.outroEmTomadaCurta;
  return certezaDoIdioma >= (provavel ? CERTEZA.provavel : outro);
}

/** Might the film's other takes still tell another language for this one? */
export async function podeMudar(lida: Registro, { idioma, filme }: Pedido): Promise<boolean> {
  if (idioma !== 'auto' || sabeIdioma(ouvidaEm(lida))) return false;
  if (foiChute(ouvidaEm(lida)) && !lida.idiomaDoFilme) return true;
  return filme.length > 1 && !(await idiomaDoFilme(filme))?.certo;
}

/** People speak the language that they have the interface in. */
export function idiomaDaInterface(): string | null {
  return IDIOMAS.find((idioma) => idioma === lerConfig().idioma) ?? null;
}

async function lerAtual(hash: string, pedido: Pedido): Promise<Registro | null> {
  const lida = await lerLeitura(nomeDaLeitura(hash, pedido));
  return lida && ehAtual(lida) ? lida : null;
}

function ouvidaEm(lida: Registro): Ouvida {
  return { ...lida, falado: segundosFalados(lida.cru) };
}

/** Does the take tell its language itself? Where no word was heard, another language wouldn't bring any. */
function sabeIdioma(tomada: Ouvida): boolean {
  const { falado, idiomaDoFilme } = tomada;
  return falado === 0 || (falado >= TOMADA_LONGA && !idiomaDoFilme && convence(tomada, SEM_DUVIDA));
}

/** What whisper itself has taken it for; null where it wasn't asked. */
function acharIdioma({ idioma, idiomaAchado, idiomaDoFilme }: EmQueIdioma): string | null {
  return idiomaAchado ?? (idiomaDoFilme ? null : idioma);
}

/** The language in which most is said in these files and in `tomada`; null where none of them tells any. */
export async function idiomaDoFilme(
  arquivos: readonly string[],
  tomada?: Ouvida,
): Promise<IdiomaDoFilme | null> {
  const votos = [...(await Promise.all(arquivos.map(votoDe))), tomada && votoDaTomada(tomada)];
  const total = new Map<string, number>();
  for (const voto of votos) if (voto) total.set(voto.idioma, (total.get(voto.idioma) ?? 0) + voto.segundos);
  const daInterface = idiomaDaInterface();
  const pontos = [...total].map(([idioma, segundos]) => ({
    idioma,
    segundos: segundos + (idioma === daInterface ? DUVIDA : 0),
  }));
  const [primeiro, segundo] = pontos.sort((a, b) => b.segundos - a.segundos);
  if (!primeiro) return null;
  return { idioma: primeiro.idioma, certo: primeiro.segundos - (segundo?.segundos ?? 0) >= SEM_DUVIDA };
}

/** What is kept of the file, as far as it is known without reading it. */
async function votoDe(arquivo: string): Promise<Voto | null> {
  const hash = await hashLembrado(arquivo);
  const lidas = (hash ? await leiturasDe(hash) : []).filter(
    (lida) => lida.idioma !== 'auto' && lida.cru.palavras.length,
  );
  // What the person has named is as sure as what whisper finds in a long take.
  const nomeada = lidas.filter(({ pedido }) => pedido !== 'auto').sort(porMedia)[0];
  if (nomeada)
    return { idioma: nomeada.idioma, segundos: Math.max(segundosFalados(nomeada.cru), TOMADA_LONGA) };
  const votos = lidas.sort(porMedia).map((lida) => votoDaTomada(ouvidaEm(lida)));
  return votos.find((voto) => voto !== null) ?? null;
}

const porMedia = (a: Registro, b: Registro): number => b.cru.media - a.cru.media;

function votoDaTomada(tomada: Ouvida): Voto | null {
  const idioma = acharIdioma(tomada);
  const { falado, certezaDoIdioma = 1 } = tomada;
  return idioma && falado > 0 && !foiChute(tomada) ? { idioma, segundos: falado * certezaDoIdioma } : null;
}
