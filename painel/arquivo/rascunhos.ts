// Drafts in the browser's storage: the whole project, one key for each. A draft holds work that no file
// has, so one that another session wrote is never written over. The engine keeps copies of them all.

import type { CopiaDeRascunho } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { ehRegistro, escrito, type Registro, registro, registros } from '../../comum/registro.ts';
import { guardar, lerJson } from '../kit/armazenamento.ts';
import { digital, SEM_NOME } from './conteudo.ts';
import { anotarCopia, copiar, lerCopias } from './copias.ts';
import {
  autorDe,
  CHAVE_RASCUNHO,
  chaves,
  lerRegistro,
  lerTexto,
  por,
  porNaMemoria,
  tirar,
} from './estante.ts';
import { type Retrato, retratar, type Sessao, sessaoAberta, soFoiEsvaziado } from './sessao.ts';

/** `d` is the stored record: `quando`, `nome`, `arquivo`, `projeto`, and its session's `autor`, `base` and `sumida`. */
export type RascunhoGuardado = {
  chave: string;
  d: Registro;
  clipes: number;
  cartelas: number;
  quando: number;
};

/** Those that hold a clip or a text card, the newest first. */
export function rascunhosGuardados(): RascunhoGuardado[] {
  return chaves()
    .flatMap((chave) => lerRascunho(chave) ?? [])
    .sort((a, b) => b.quando - a.quando);
}

/**
 * Brings the drafts in line with the copies: those that a crash, another port or another browser left only there, and the
 * deletions. The engine gets what it lacks. It may answer so late that new work has taken the key of a draft.
 */
export async function restaurarRascunhos(): Promise<void> {
  const copias = await lerCopias();
  const daqui = new Map<string, string[]>();
  for (const chave of chaves()) {
    const autor = autorDe(lerRegistro(chave));
    daqui.set(autor, [...(daqui.get(autor) ?? []), chave]);
  }
  // Deletions come first, since they make room.
  for (const copia of copias.toSorted((a, b) => Number(a.texto !== null) - Number(b.texto !== null)))
    trazer(copia, daqui.get(copia.autor) ?? []);
  const copiados = new Map(copias.map(({ autor, desde }) => [autor, desde]));
  for (const chave of chaves()) {
    const d = lerRegistro(chave);
    const desde = numero(d.quando);
    if (desde > (copiados.get(autorDe(d)) ?? -1))
      copiar({ autor: autorDe(d), chave, desde, texto: lerTexto(chave) });
  }
}

/** The record as it is stored now, where a later state of the same work has arrived since it was listed. */
export function maisRecente({ d, quando }: RascunhoGuardado): Registro {
  return (
    rascunhosGuardados().find((outro) => outro.quando > quando && autorDe(outro.d) === autorDe(d))?.d ?? d
  );
}

/**
 * False when the storage refused it. While the file keeps the film before this one, the draft is a film by itself: whoever
 * goes on with it must not write over that one.
 */
export function gravarRascunho(sessao: Sessao, retrato: Retrato): boolean {
  const { autor, sumida } = sessao;
  const { nome, texto } = retrato;
  const deOutro = retrato.deOutroFilme || retrato.renomeado || soFoiEsvaziado(retrato);
  const [arquivo, base] = deOutro ? ['', null] : [retrato.arquivo, sessao.base];
  const chave = chaveDoRascunho({ ...retrato, arquivo });
  // A window writes once more as it closes. That makes its work no newer than what was done since in another.
  if (sessao.noRascunho?.texto !== texto) {
    // Nor does a clock that was set back make this draft older than the one that it replaces.
    const antes = sessao.noRascunho?.desde ?? numero(lerRascunho(chave)?.d.quando);
    sessao.noRascunho = { texto, desde: Math.max(Date.now(), antes) };
  }
  const cabeca = JSON.stringify({ quando: sessao.noRascunho.desde, nome, arquivo, autor, base, sumida });
  const inteiro = `${cabeca.slice(0, -1)},"projeto":${texto}}`;
  // Nothing is new where a window only closes or is hidden, and long drafts would cost it a copy each time.
  const guardado = lerTexto(chave);
  if (guardado === inteiro) return true;
  // Another window has taken this work over, and not gone on with it yet.
  if (guardado?.endsWith(`"projeto":${texto}}`) && autorDe(lerRegistro(chave)) !== autor) return true;
  if (!liberar(sessao.autor, chave) || !por(chave, inteiro)) return false;
  copiar({ autor, chave, desde: sessao.noRascunho.desde, texto: inteiro });
  apagarOsSeus(sessao, chave);
  sessao.rascunhos.add(chave);
  return true;
}

/** After a save: the file is newer than any draft, and the next start must not offer an older state. */
export function apagarRascunho(sessao = sessaoAberta()): void {
  const chave = chaveDoRascunho(retratar(sessao));
  // One that names its session never reached any file, or that session would have deleted it.
  if (!lerRascunho(chave)?.d.autor || liberar(sessao.autor, chave)) apagar(chave);
  apagar(CHAVE_RASCUNHO);
  apagarOsSeus(sessao);
}

/**
 * Deletes what the session wrote or was recovered from, and what others have not put there since. With `menos`, the session
 * has its draft under that key now.
 */
export function apagarOsSeus(sessao: Sessao, menos?: string): void {
  for (const chave of [...sessao.rascunhos, chaveAfastada(sessao.autor)]) {
    if (chave === menos) continue;
    if (autorDe(lerRegistro(chave)) === sessao.autor) (menos ? tirar : apagar)(chave);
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
  const { autor } = sessao;
  for (const { chave, d: guardado } of ateEste(d)) {
    const texto = JSON.stringify({ ...guardado, autor });
    if (!por(chave, texto)) continue;
    sessao.rascunhos.add(chave);
    const desde = numero(guardado.quando);
    copiar({ autor, chave, desde, texto });
    copiar({ autor: autorDe(d), chave, desde, texto: null });
  }
}

/**
 * A draft that holds just what its file does may outlive its saves. Whoever opens that file goes on with both; its next draft
 * would otherwise push this one aside, as a film of its own.
 */
export function herdarDoArquivo(sessao: Sessao, arquivo: string, doArquivo: string): void {
  const d = arquivo && lerRascunho(`${CHAVE_RASCUNHO}:${arquivo}`)?.d;
  if (d && digital(d.projeto) === doArquivo) herdar(sessao, d);
}

export function descartar(d: Registro): void {
  for (const { chave } of ateEste(d)) apagar(chave);
}

/** `suas` are the keys under which this page had work of the copy's author. Another copy may have moved it away. */
function trazer({ autor, chave, desde, texto }: CopiaDeRascunho, suas: readonly string[]): void {
  const ainda = [...suas, chaveAfastada(autor)].filter((uma) => autorDe(lerRegistro(uma)) === autor);
  if (ainda.some((uma) => numero(lerRegistro(uma).quando) > desde)) return;
  const d = registro(lerJson(texto));
  anotarCopia(autor, numero(d.quando));
  if (ainda.some((uma) => lerTexto(uma) === texto)) return;
  for (const uma of ainda) tirar(uma);
  if (texto === null) return;
  // Of two drafts with one key, the later one keeps it, and the other loses its file.
  const outro = lerRascunho(chave);
  const afastado = outro !== null && outro.quando > desde;
  const seu = afastado ? semArquivo(d) : texto;
  const lugar = afastado ? chaveAfastada(autor) : chave;
  if (!liberar(autor, lugar) || !guardar(lugar, seu)) porNaMemoria(chaveAfastada(autor), seu);
}

/** For all browsers. */
function apagar(chave: string): void {
  if (lerTexto(chave) === null) return;
  const d = lerRegistro(chave);
  tirar(chave);
  copiar({ autor: autorDe(d), chave, desde: numero(d.quando), texto: null });
}

/** Where this work is stored now, unless it has gone on since. Its old key may hold other work. */
function ateEste(d: Registro): RascunhoGuardado[] {
  return rascunhosGuardados().filter(
    (outro) => autorDe(outro.d) === autorDe(d) && numero(outro.d.quando) <= numero(d.quando),
  );
}

function lerRascunho(chave: string): RascunhoGuardado | null {
  const d = lerRegistro(chave);
  const trilhas = registros(registro(d.projeto).trilhas);
  const clipes = trilhas.flatMap((trilha) => registros(trilha.clipes)).length;
  const cartelas = trilhas.flatMap((trilha) => registros(trilha.textos)).length;
  return clipes + cartelas > 0 ? { chave, d, clipes, cartelas, quando: Math.max(0, numero(d.quando)) } : null;
}

function chaveDoRascunho({ arquivo, nome }: Retrato): string {
  return `${CHAVE_RASCUNHO}:${arquivo || nome || SEM_NOME}`;
}

/** Moves another author's draft out of the way; false when it had to stay. */
function liberar(autor: string, chave: string): boolean {
  const d = lerRascunho(chave)?.d;
  if (!d || autorDe(d) === autor) return true;
  // First out, then in: a storage that is nearly full has no room for both.
  tirar(chave);
  if (por(chaveAfastada(autorDe(d)), semArquivo(d))) return true;
  guardar(chave, JSON.stringify(d));
  return false;
}

/** The draft loses its file, which goes on without it: recovered, it is a project of its own. */
function semArquivo(d: Registro): string {
  return JSON.stringify({ ...d, autor: autorDe(d), arquivo: '', base: null, sumida: null });
}

function chaveAfastada(autor: string): string {
  return `${CHAVE_RASCUNHO}:#${autor}`;
}
