// Keeps a copy of every draft, and a note of every deletion, in IndexedDB. Chromium writes its key-value
// storage to the disk up to a minute late, so a crash would lose drafts and bring deleted ones back.

import { numero } from '../../comum/numeros.ts';
import { registro, registros } from '../../comum/registro.ts';
import { apagarGuardado, guardar, lerGuardado, lerJsonGuardado } from '../kit/armazenamento.ts';

/** What last happened to a key, and when. `texto` is null for a deletion. */
type Copia = { chave: string; quando: number; texto: string | null };

const BANCO = 'quobrin';
const TABELA = 'rascunhos';
/** Milliseconds after which a deletion has surely reached the disk in the key-value storage too. */
const VALIDADE_DA_EXCLUSAO = 86_400_000;

let banco: Promise<IDBDatabase> | undefined;

/** False when the key-value storage refused it. */
export function guardarComCopia(chave: string, texto: string): boolean {
  if (!guardar(chave, texto)) return false;
  copiar(chave, texto, quandoDe(texto));
  return true;
}

export function apagarComCopia(chave: string): void {
  const texto = lerGuardado(chave);
  if (texto === null) return;
  apagarGuardado(chave);
  copiar(chave, null, quandoDe(texto));
}

/**
 * Puts into the key-value storage whatever the copies know of later than it does, and answers the copies
 * that it has overtaken. Never fails.
 */
export async function restaurarCopias(): Promise<Copia[]> {
  // Without IndexedDB the drafts are those that the key-value storage has kept.
  const copias = await lerCopias().catch(() => []);
  const novas = copias.filter(
    ({ chave, quando }) => quando >= numero(registro(lerJsonGuardado(chave)).quando),
  );
  // Deletions come first, since they make room.
  for (const { chave, quando, texto } of novas) {
    if (texto !== null) continue;
    if (lerGuardado(chave) !== null) apagarComCopia(chave);
    else if (Date.now() - quando > VALIDADE_DA_EXCLUSAO) alterar((tabela) => tabela.delete(chave));
  }
  for (const { chave, texto } of novas) if (texto !== null) guardar(chave, texto);
  return copias.filter((copia) => !novas.includes(copia));
}

/** `desde` is the time of the draft itself, which the clock may have been set back behind. */
function copiar(chave: string, texto: string | null, desde: number): void {
  const copia: Copia = { chave, quando: Math.max(Date.now(), desde), texto };
  alterar((tabela) => tabela.put(copia));
}

/** A draft begins with its time, so that a large project needn't be parsed for it. */
function quandoDe(texto: string): number {
  return numero(/^\{"quando":(\d+)/.exec(texto)?.[1]);
}

function alterar(mudanca: (tabela: IDBObjectStore) => void): void {
  abrirBanco()
    .then((aberto) => {
      // Only a strict transaction is flushed to the disk, and so outlasts a power cut.
      const transacao = aberto.transaction(TABELA, 'readwrite', { durability: 'strict' });
      mudanca(transacao.objectStore(TABELA));
      // A page that is closing would be gone before the transaction commits by itself.
      transacao.commit();
    })
    // The key-value storage still has the change, which only a crash in the next minute would lose.
    .catch(() => {});
}

async function lerCopias(): Promise<Copia[]> {
  const tabela = (await abrirBanco()).transaction(TABELA).objectStore(TABELA);
  return registros(await resultadoDe(tabela.getAll())).map(({ chave, quando, texto }) => ({
    chave: String(chave),
    quando: numero(quando),
    texto: typeof texto === 'string' ? texto : null,
  }));
}

async function abrirBanco(): Promise<IDBDatabase> {
  if (!banco) {
    const pedido = indexedDB.open(BANCO, 1);
    pedido.onupgradeneeded = () => pedido.result.createObjectStore(TABELA, { keyPath: 'chave' });
    banco = resultadoDe(pedido);
    // The browser closes the connection after a fault of the disk, or when the site's data are cleared.
    const esquecer = (): void => {
      banco = undefined;
    };
    banco.then((aberto) => aberto.addEventListener('close', esquecer), esquecer);
  }
  return banco;
}

function resultadoDe<T>(pedido: IDBRequest<T>): Promise<T> {
  return new Promise((resolver, rejeitar) => {
    pedido.onsuccess = () => resolver(pedido.result);
    pedido.onerror = () => rejeitar(pedido.error);
  });
}
