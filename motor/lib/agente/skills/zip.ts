// Reads a skill package: a ZIP file whose entries are stored or deflated. Any refusal is of the whole package.

import { promisify } from 'node:util';
import { inflateRaw } from 'node:zlib';
import { codigoDoErro } from '../../../../comum/erros.ts';

export type Entrada = { nome: string; link: false; dados: Buffer } | { nome: string; link: true };

/** What the central directory says of an entry; `local` is the offset of its local header. */
type Ficha = {
  nome: string;
  link: boolean;
  metodo: number;
  comprimido: number;
  tamanho: number;
  local: number;
};

/** A record's signature, and the length of its fixed part. */
type Marca = { assinatura: number; bytes: number };

const FIM: Marca = { assinatura: 0x06054b50, bytes: 22 };
const CENTRAL: Marca = { assinatura: 0x02014b50, bytes: 46 };
const LOCAL: Marca = { assinatura: 0x04034b50, bytes: 30 };

const MAIOR_COMENTARIO = 0xffff;
/** A size or an offset with this value stands in a zip64 record. */
const EM_ZIP64 = 0xffffffff;
const GUARDADO = 0;
const DEFLATE = 8;
/** Of all entries once they are inflated: a few megabytes of package can declare gigabytes. */
const TETO_MB = 64;

/** The files of a package, in the order of its central directory. */
export async function lerZip(pacote: Buffer): Promise<Entrada[]> {
  const fichas = lerDiretorio(pacote).filter(({ nome }) => !nome.endsWith('/'));
  const hostil = fichas.find(({ nome }) => saiDaPasta(comBarras(nome)));
  if (hostil)
    throw new Error(`o pacote tenta gravar fora da pasta de destino ("${hostil.nome}") — recusado inteiro`);
  if (fichas.reduce((soma, { tamanho }) => soma + tamanho, 0) > TETO_MB * 2 ** 20)
    throw new Error(`o pacote passa de ${TETO_MB} MB depois de aberto — uma skill é critério, não acervo`);

  const entradas: Entrada[] = [];
  for (const ficha of fichas) {
    const { nome, link } = ficha;
    entradas.push(
      link ? { nome, link } : { nome: comBarras(nome), link, dados: await extrair(pacote, ficha) },
    );
  }
  return entradas;
}

function lerDiretorio(pacote: Buffer): Ficha[] {
  const fim = acharFim(pacote);
  const quantas = pacote.readUInt16LE(fim + 10);
  let onde = pacote.readUInt32LE(fim + 16);
  if (quantas === 0xffff || onde === EM_ZIP64)
    throw new Error('zip64 não é lido — uma skill cabe num .zip comum de até 4 GB; reempacote sem zip64');
  const fichas: Ficha[] = [];
  while (fichas.length < quantas) {
    if (!comeca(pacote, onde, CENTRAL)) throw new Error('diretório central corrompido — reempacote a skill');
    const cabecalho = pacote.subarray(onde);
    fichas.push(lerFicha(cabecalho));
    // The name, the extra field and the comment follow the fixed part.
    onde +=
      CENTRAL.bytes + cabecalho.readUInt16LE(28) + cabecalho.readUInt16LE(30) + cabecalho.readUInt16LE(32);
  }
  return fichas;
}

/** Only the archive's comment may follow the end record. */
function acharFim(pacote: Buffer): number {
  const ultimo = pacote.length - FIM.bytes;
  for (let onde = ultimo; onde >= Math.max(0, ultimo - MAIOR_COMENTARIO); onde--)
    if (comeca(pacote, onde, FIM)) return onde;
  throw new Error('não é um .zip válido (sem diretório central) — reempacote a skill');
}

function comeca(pacote: Buffer, onde: number, { assinatura, bytes }: Marca): boolean {
  return onde + bytes <= pacote.length && pacote.readUInt32LE(onde) === assinatura;
}

function lerFicha(cabecalho: Buffer): Ficha {
  const nome = cabecalho.toString('utf8', CENTRAL.bytes, CENTRAL.bytes + cabecalho.readUInt16LE(28));
  if (cabecalho.readUInt16LE(8) & 1)
    throw new Error(`"${nome}" está cifrado — o Quobrin não lê zip com senha; reempacote sem senha`);
  const comprimido = cabecalho.readUInt32LE(20);
  const tamanho = cabecalho.readUInt32LE(24);
  if (comprimido === EM_ZIP64 || tamanho === EM_ZIP64)
    throw new Error('zip64 não é lido — reempacote a skill sem zip64');
  // The upper half of the external attributes is a Unix file mode.
  const link = (cabecalho.readUInt16LE(40) & 0xf000) === 0xa000;
  return {
    nome,
    link,
    comprimido,
    tamanho,
    metodo: cabecalho.readUInt16LE(10),
    local: cabecalho.readUInt32LE(42),
  };
}

function comBarras(nome: string): string {
  return nome.replaceAll('\\', '/');
}

function saiDaPasta(nome: string): boolean {
  return nome.includes('\0') || /^(\/|[a-z]:)/i.test(nome) || nome.split('/').includes('..');
}

async function extrair(pacote: Buffer, ficha: Ficha): Promise<Buffer> {
  const { nome, metodo, comprimido, tamanho, local } = ficha;
  if (!comeca(pacote, local, LOCAL)) throw new Error(`cabeçalho local de "${nome}" corrompido`);
  if (metodo !== GUARDADO && metodo !== DEFLATE)
    throw new Error(
      `"${nome}" usa compressão ${metodo} (só deflate e guardado são lidos) — reempacote com o zip do sistema`,
    );
  // The local extra field often has another length than the one in the central directory.
  const inicio = local + LOCAL.bytes + pacote.readUInt16LE(local + 26) + pacote.readUInt16LE(local + 28);
  const bruto = pacote.subarray(inicio, inicio + comprimido);
  const dados = metodo === GUARDADO ? bruto : await inflar(bruto, tamanho);
  if (dados?.length === tamanho) return dados;
  const tem = dados?.length ?? `mais de ${tamanho}`;
  throw new Error(`"${nome}" declara ${tamanho} bytes e tem ${tem} — pacote corrompido`);
}

/** Null as soon as the output passes the declared size. */
async function inflar(bruto: Buffer, tamanho: number): Promise<Buffer | null> {
  try {
    // zlib takes no limit of 0, which an empty file would set.
    return await promisify(inflateRaw)(bruto, { maxOutputLength: Math.max(1, tamanho) });
  } catch (erro) {
    if (codigoDoErro(erro) === 'ERR_BUFFER_TOO_LARGE') return null;
    throw erro;
  }
}
