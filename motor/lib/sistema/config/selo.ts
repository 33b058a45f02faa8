// Seals the person's keys for outside services, so that a settings file which gets copied, shared or
// backed up gives none of them away. What opens them lies in a file of its own.

import { createCipheriv, createDecipheriv, randomBytes, randomUUID } from 'node:crypto';
import {
  constants,
  copyFileSync,
  existsSync,
  linkSync,
  mkdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { pastaDados } from '../plataforma.ts';

const MARCA = 'selada:1:';
const CIFRA = 'aes-256-gcm';
const BYTES_DA_CHAVE = 32;
const BYTES_DO_INICIO = 12;
const BYTES_DA_PROVA = 16;

/** Sealed text stays as it is. Under any other `nome` the result doesn't open. */
export function selar(nome: string, texto: string): string {
  if (texto.startsWith(MARCA)) return texto;
  const inicio = randomBytes(BYTES_DO_INICIO);
  const cifra = createCipheriv(CIFRA, chaveDoSelo(), inicio).setAAD(Buffer.from(nome));
  const corpo = Buffer.concat([cifra.update(texto, 'utf8'), cifra.final()]);
  return MARCA + Buffer.concat([inicio, cifra.getAuthTag(), corpo]).toString('base64');
}

/** Clear text is given back. Null for what was sealed on another machine, under another name, or changed. */
export function abrirSelo(nome: string, texto: string): string | null {
  if (!texto.startsWith(MARCA)) return texto;
  const dados = Buffer.from(texto.slice(MARCA.length), 'base64');
  const inicio = dados.subarray(0, BYTES_DO_INICIO);
  const prova = dados.subarray(BYTES_DO_INICIO, BYTES_DO_INICIO + BYTES_DA_PROVA);
  const corpo = dados.subarray(BYTES_DO_INICIO + BYTES_DA_PROVA);
  try {
    const chave = readFileSync(arquivoDoSelo());
    const cifra = createDecipheriv(CIFRA, chave, inicio, { authTagLength: BYTES_DA_PROVA });
    cifra.setAAD(Buffer.from(nome)).setAuthTag(prova);
    return Buffer.concat([cifra.update(corpo), cifra.final()]).toString('utf8');
  } catch {
    return null;
  }
}

function arquivoDoSelo(): string {
  return join(pastaDados(), 'selo.chave');
}

function chaveDoSelo(): Buffer {
  const arquivo = arquivoDoSelo();
  if (!existsSync(arquivo)) criarChave(arquivo);
  const chave = readFileSync(arquivo);
  if (chave.length === BYTES_DA_CHAVE) return chave;
  // Cut short by a full disk or a bad restore, it opens nothing any more.
  rmSync(arquivo);
  criarChave(arquivo);
  return readFileSync(arquivo);
}

/** Of several processes that need it at the same moment, the first one makes it for all. */
function criarChave(arquivo: string): void {
  mkdirSync(dirname(arquivo), { recursive: true, mode: 0o700 });
  const provisorio = `${arquivo}.${randomUUID()}.tmp`;
  try {
    writeFileSync(provisorio, randomBytes(BYTES_DA_CHAVE), { mode: 0o600, flush: true });
    publicar(provisorio, arquivo);
  } finally {
    rmSync(provisorio, { force: true });
  }
}

/** A link appears with its whole content, and never in the place of another file. */
function publicar(provisorio: string, arquivo: string): void {
  try {
    linkSync(provisorio, arquivo);
  } catch {
    // Either another process was first, or this disk knows no links, as many network folders.
    if (!existsSync(arquivo)) copyFileSync(provisorio, arquivo, constants.COPYFILE_EXCL);
  }
}
