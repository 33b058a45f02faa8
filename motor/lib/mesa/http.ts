// What every route uses to read a request and to answer it.

import { type FileHandle, open, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Readable } from 'node:stream';
import { codigoDoErro, mensagemDe } from '../../../comum/erros.ts';
import { ehRegistro, type Registro } from '../../../comum/registro.ts';

const TETO_CORPO = 64 * 1024 * 1024;
const PEDACO = 2 * 1024 * 1024;
/** Eight times Node's own measure: a film leaves several times as fast, with fewer turns of the loop. */
const LEITURA = 512 * 1024;

/** A refusal that the client brought about: its message is the whole answer. */
export class Recusa extends Error {
  readonly status: number;

  constructor(status: number, mensagem: string) {
    super(mensagem);
    this.status = status;
  }
}

/** Bytes and texts go out as they are, anything else as JSON. */
export function responder(
  resposta: ServerResponse,
  status: number,
  corpo: unknown,
  tipo = 'application/json; charset=utf-8',
): void {
  const dados = typeof corpo === 'string' || corpo instanceof Uint8Array ? corpo : JSON.stringify(corpo);
  resposta.statusCode = status;
  resposta.setHeader('Content-Type', tipo);
  resposta.end(dados);
}

/** The request's JSON record; an empty body is an empty one. */
export async function corpoDe(req: IncomingMessage): Promise<Registro> {
  const texto = (await bytesDe(req)).toString('utf8');
  if (!texto.trim()) return {};
  const corpo = lerJson(texto);
  if (!ehRegistro(corpo)) throw new Recusa(400, 'o corpo da requisição não é um objeto JSON');
  return corpo;
}

async function bytesDe(req: IncomingMessage): Promise<Buffer> {
  let pedacos: Buffer[] = [];
  let total = 0;
  try {
    for await (const pedaco of req) {
      total += pedaco.length;
      if (total <= TETO_CORPO) pedacos.push(pedaco);
      // Read on to the end: a client that is still sending would see a reset instead of the answer.
      else pedacos = [];
    }
  } catch (erro) {
    throw new Recusa(400, mensagemDe(erro));
  }
  if (total > TETO_CORPO) throw new Recusa(413, 'o corpo da requisição passa de 64 MB');
  return Buffer.concat(pedacos);
}

function lerJson(texto: string): unknown {
  let corpo: unknown;
  try {
    corpo = JSON.parse(texto);
  } catch {
    throw new Recusa(400, 'o corpo da requisição não é JSON válido');
  }
  exigirComum(corpo);
  return corpo;
}

/** Four times as deep as any request of ours. Thousands of levels can be read, but not written again. */
const TETO_DE_NIVEIS = 64;

/** Refuses what no route could handle. A field "toString" breaks whatever makes a text of its record. */
function exigirComum(valor: unknown, nivel = 0): void {
  if (typeof valor !== 'object' || valor === null) return;
  if (nivel === TETO_DE_NIVEIS)
    throw new Recusa(400, `o corpo da requisição passa de ${TETO_DE_NIVEIS} níveis`);
  for (const campo in valor) {
    if (campo in Object.prototype)
      throw new Recusa(400, `o corpo da requisição tem um campo "${campo}", nome que não pode ser usado`);
    exigirComum(valor[campo as keyof typeof valor], nivel + 1);
  }
}

/** Places of the first and the last byte. */
export type Intervalo = { ini: number; fim: number };

/** The bytes that a `Range` header asks for, or null when they can't be given. */
export function intervaloRange(cabecalho: string, tamanho: number, pedacoPadrao = PEDACO): Intervalo | null {
  const [, a, b] = /^bytes=(\d*)-(\d*)$/.exec(cabecalho.trim()) ?? [];
  if ((!a && !b) || tamanho <= 0) return null;
  const ini = a ? Number(a) : tamanho - Math.min(Number(b), tamanho);
  const pedido = a ? (b ? Number(b) : ini + pedacoPadrao) : tamanho;
  const fim = Math.min(pedido, tamanho - 1);
  return ini < tamanho && fim >= ini ? { ini, fim } : null;
}

export function responder416(resposta: ServerResponse, tamanho: number): void {
  resposta.setHeader('Content-Range', `bytes */${tamanho}`);
  responder(resposta, 416, 'intervalo fora do arquivo', 'text/plain');
}

/** A reading that fails cuts the connection, and a client that leaves ends the reading. */
export function canalSeguro(fluxo: Readable, resposta: ServerResponse): void {
  fluxo.on('error', () => resposta.destroy());
  resposta.on('close', () => fluxo.destroy());
  if (resposta.destroyed) fluxo.destroy();
  else fluxo.pipe(resposta);
}

export type OpcoesDeEnvio = {
  tipo: string;
  /** How far an open range ("bytes=5-") reaches; Infinity gives the rest of the file. */
  pedaco?: number;
};

/**
 * Streams a file, whole or the range that the request names. Headers set before go out with it.
 * False when there is no such file: nothing is answered then.
 */
export async function enviarArquivo(
  req: IncomingMessage,
  resposta: ServerResponse,
  arquivo: string,
  { tipo, pedaco }: OpcoesDeEnvio,
): Promise<boolean> {
  // Asked before opening: opening a named pipe waits until somebody writes to it.
  const dados = await stat(arquivo).catch(() => null);
  if (!dados?.isFile()) return false;
  const tamanho = dados.size;
  const { range } = req.headers;
  const intervalo = range ? intervaloRange(range, tamanho, pedaco) : { ini: 0, fim: tamanho - 1 };
  if (!intervalo) {
    responder416(resposta, tamanho);
    return true;
  }
  const { ini, fim } = intervalo;
  const vazio = req.method === 'HEAD' || tamanho === 0;
  let aberto: FileHandle | null = null;
  try {
    // Opened before the headers are set: a file that may not be read is answered as a failure.
    if (!vazio) aberto = await open(arquivo);
  } catch (erro) {
    // What is made by the engine can be cleared right after it was asked for.
    if (codigoDoErro(erro) === 'ENOENT') return false;
    throw erro;
  }
  resposta.statusCode = range ? 206 : 200;
  if (range) resposta.setHeader('Content-Range', `bytes ${ini}-${fim}/${tamanho}`);
  resposta.setHeader('Content-Type', tipo);
  resposta.setHeader('Accept-Ranges', 'bytes');
  resposta.setHeader('Content-Length', fim - ini + 1);
  if (aberto) transmitir(aberto, intervalo, resposta);
  else resposta.end();
  return true;
}

function transmitir(aberto: FileHandle, { ini, fim }: Intervalo, resposta: ServerResponse): void {
  const fluxo = aberto.createReadStream({ start: ini, end: fim, highWaterMark: LEITURA });
  // The file was cut short meanwhile: the client would wait for ever for the bytes it was promised.
  fluxo.on('end', () => fluxo.bytesRead <= fim - ini && resposta.destroy());
  canalSeguro(fluxo, resposta);
}
