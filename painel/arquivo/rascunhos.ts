// Drafts in the browser's storage: the whole project, one key for each. A draft holds work that no file
// has, so one that another session wrote is never written over.

import { numero } from '../../comum/numeros.ts';
import { ehRegistro, escrito, type Registro, registro, registros } from '../../comum/registro.ts';
import { chavesGuardadas, lerJson, lerJsonGuardado } from '../kit/armazenamento.ts';
import { SEM_NOME } from './conteudo.ts';
import { apagarComCopia, guardarComCopia, restaurarCopias } from './copias.ts';
import { type Retrato, retratar, type Sessao, sessaoAberta } from './sessao.ts';

/** `d` is the stored record: `quando`, `nome`, `arquivo`, `projeto`, and its session's `autor`, `base` and `sumida`. */
export type RascunhoGuardado = {
  chave: string;
  d: Registro;
  clipes: number;
  cartelas: number;
  quando: number;
};

/** Alone, it is the key of the single draft that older versions kept. */
const CHAVE_RASCUNHO = 'quobrin.rascunho';

/** Those that hold a clip or a text card, the newest first. */
export function rascunhosGuardados(): RascunhoGuardado[] {
  return chavesGuardadas()
    .filter((chave) => chave === CHAVE_RASCUNHO || chave.startsWith(`${CHAVE_RASCUNHO}:`))
    .flatMap((chave) => lerRascunho(chave) ?? [])
    .sort((a, b) => b.quando - a.quando);
}

/**
 * Brings back the drafts that a crash left only in the copies. On a slow disk they come so late that new
 * work may have taken the key of one, which then goes aside.
 */
export async function restaurarRascunhos(): Promise<void> {
  for (const { chave, texto } of await restaurarCopias()) {
    const d = registro(lerJson(texto));
    if (d.autor && d.autor !== lerRascunho(chave)?.d.autor) afastar(d);
  }
}

/** The record as it is stored now, where a later state of the same work has arrived since it was listed. */
export function maisRecente({ d, quando }: RascunhoGuardado): Registro {
  return (
    rascunhosGuardados().find((outro) => outro.quando > quando && autorDe(outro.d) === autorDe(d))?.d ?? d
  );
}

/** False when the storage refused it. */
export function gravarRascunho(sessao: Sessao, retrato: Retrato): boolean {
  const { autor, base, sumida } = sessao;
  const { nome, arquivo, texto } = retrato;
  const chave = chaveDoRascunho(retrato);
  // A window writes once more as it closes. That makes its work no newer than what was done since in another.
  if (sessao.noRascunho?.texto !== texto) {
    // Nor does a clock that was set back make this draft older than the one that it replaces.
    const antes = sessao.noRascunho?.desde ?? numero(lerRascunho(chave)?.d.quando);
    sessao.noRascunho = { texto, desde: Math.max(Date.now(), antes) };
  }
  const cabeca = JSON.stringify({ quando: sessao.noRascunho.desde, nome, arquivo, autor, base, sumida });
  if (!liberar(sessao, chave) || !guardarComCopia(chave, `${cabeca.slice(0, -1)},"projeto":${texto}}`))
    return false;
  apagarOsSeus(sessao, chave);
  sessao.rascunhos.add(chave);
  return true;
}

/** After a save: the file is newer than any draft, and the next start must not offer an older state. */
export function apagarRascunho(sessao = sessaoAberta()): void {
  const chave = chaveDoRascunho(retratar(sessao));
  // One that names its session never reached any file, or that session would have deleted it.
  if (!lerRascunho(chave)?.d.autor || liberar(sessao, chave)) apagarComCopia(chave);
  apagarComCopia(CHAVE_RASCUNHO);
  apagarOsSeus(sessao);
}

/** Deletes what the session wrote or was recovered from, and what others have not put there since. */
export function apagarOsSeus(sessao: Sessao, menos?: string): void {
  for (const chave of [...sessao.rascunhos, chaveAfastada(sessao.autor)]) {
    if (chave === menos) continue;
    if (autorDe(registro(lerJsonGuardado(chave))) === sessao.autor) apagarComCopia(chave);
    sessao.rascunhos.delete(chave);
  }
}

/**
 * The session goes on with the work of this draft, which becomes its own. Where the window that wrote it is still
 * open, the two keep a draft each from now on.
 */
export function herdar(sessao: Sessao, d: Registro): void {
  sessao.base = escrito(d.base) || null;
  if (ehRegistro(d.sumida))
    sessao.sumida = { quando: numero(d.sumida.quando), digital: escrito(d.sumida.digital) || null };
  for (const { chave, d: guardado } of ateEste(d))
    if (guardarComCopia(chave, JSON.stringify({ ...guardado, autor: sessao.autor })))
      sessao.rascunhos.add(chave);
}

export function descartar(d: Registro): void {
  for (const { chave } of ateEste(d)) apagarComCopia(chave);
}

/** Where this work is stored now, unless it has gone on since. Its old key may hold other work. */
function ateEste(d: Registro): RascunhoGuardado[] {
  return rascunhosGuardados().filter(
    (outro) => autorDe(outro.d) === autorDe(d) && numero(outro.d.quando) <= numero(d.quando),
  );
}

function lerRascunho(chave: string): RascunhoGuardado | null {
  const d = lerJsonGuardado(chave);
  if (!ehRegistro(d)) return null;
  const trilhas = registros(registro(d.projeto).trilhas);
  const clipes = trilhas.flatMap((trilha) => registros(trilha.clipes)).length;
  const cartelas = trilhas.flatMap((trilha) => registros(trilha.textos)).length;
  return clipes + cartelas > 0 ? { chave, d, clipes, cartelas, quando: Math.max(0, numero(d.quando)) } : null;
}

function chaveDoRascunho({ arquivo, nome }: Retrato): string {
  return `${CHAVE_RASCUNHO}:${arquivo || nome || SEM_NOME}`;
}

/** Moves another session's draft out of the way; false when it had to stay. */
function liberar(sessao: Sessao, chave: string): boolean {
  const d = lerRascunho(chave)?.d;
  if (!d || autorDe(d) === sessao.autor) return true;
  // First out, then in: a storage that is nearly full has no room for both.
  apagarComCopia(chave);
  if (afastar(d)) return true;
  guardarComCopia(chave, JSON.stringify(d));
  return false;
}

/** The draft loses its file, which goes on without it: recovered, it is a project of its own. */
function afastar(d: Registro): boolean {
  const autor = autorDe(d);
  return guardarComCopia(
    chaveAfastada(autor),
    JSON.stringify({ ...d, autor, arquivo: '', base: null, sumida: null }),
  );
}

function chaveAfastada(autor: string): string {
  return `${CHAVE_RASCUNHO}:#${autor}`;
}

function autorDe({ autor, quando, nome, arquivo }: Registro): string {
  return escrito(autor) || `${escrito(quando)} ${escrito(arquivo) || escrito(nome)}`;
}
