// What a HEIF photo (HEIC, as phones take them) says about its picture: the tiles that it is made of, its size, and
// how it is turned. Thumbnails, depth maps and the like lie beside it in the same file.

import { type FileHandle, open } from 'node:fs/promises';

export type FotoHeif = {
  /** Of the picture as it is shown. */
  largura: number;
  altura: number;
  /** By the numbers that ffmpeg gives their streams, row by row. A photo that isn't divided has one. */
  azulejos: readonly number[];
  /** Of each tile. */
  lado: Lados;
  /** Of the picture before it is turned. */
  inteira: Lados;
  /** In the order in which they apply. */
  voltas: readonly Volta[];
  /** Its colour profile. */
  icc: Buffer | undefined;
  /** What it says by the codes of the standard H.273. */
  codigos: { primarias: number; matriz: number; faixaCheia: boolean } | undefined;
};

type Lados = readonly [largura: number, altura: number];

export type Volta =
  /** Quarter turns to the left. */
  | { tipo: 'girar'; quartos: number }
  | { tipo: 'espelhar'; eixo: 'deitado' | 'em pé' }
  | { tipo: 'cortar'; lados: Lados; canto: Lados };

/** By the first bytes of a picture's file. */
export const ehHeif = (comeco: Buffer): boolean => comeco.toString('latin1', 4, 8) === 'ftyp';

/** A damaged or half-copied one has no `foto`. Null for any other file. */
export async function lerHeif(arquivo: string): Promise<{ foto: FotoHeif | null } | null> {
  const aberto = await open(arquivo).catch(() => null);
  if (!aberto) return null;
  try {
    if (!ehHeif(await lerEm(aberto, 0, 8))) return null;
    const meta = await acharMeta(aberto);
    return { foto: meta && lerMeta(meta) };
  } catch {
    return { foto: null };
  } finally {
    await aberto.close();
  }
}

/** The description, which may lie behind the pictures. Null when the file ends before its last part does. */
async function acharMeta(arquivo: FileHandle): Promise<Buffer | null> {
  const { size: fim } = await arquivo.stat();
  let meta: Buffer | null = null;
  for (let onde = 0; onde < fim; ) {
    const cabeca = await lerEm(arquivo, onde, 16);
    const curto = cabeca.readUInt32BE(0);
    // 0 reaches to the end of the file, 1 is followed by a length that doesn't fit in here.
    const bytes = curto === 1 ? Number(cabeca.readBigUInt64BE(8)) : curto || fim - onde;
    if (bytes < 8 || onde + bytes > fim) return null;
    if (cabeca.toString('latin1', 4, 8) === 'meta' && bytes < MAIOR_META)
      meta = await lerEm(arquivo, onde + 12, bytes - 12);
    onde += bytes;
  }
  return meta;
}

const MAIOR_META = 2 ** 24;

async function lerEm(arquivo: FileHandle, onde: number, bytes: number): Promise<Buffer> {
  const { buffer, bytesRead } = await arquivo.read(Buffer.alloc(bytes), 0, bytes, onde);
  return buffer.subarray(0, bytesRead);
}

function lerMeta(meta: Buffer): FotoHeif | null {
  const partes = caixas(meta);
  const principal = lerId(achar(partes, 'pitm'), 4, achar(partes, 'pitm')[0]! > 0);
  const deCada = propriedades(caixas(achar(partes, 'iprp')));
  const suas = deCada.get(principal) ?? [];
  const azulejos = pedacosDe(principal, partes) ?? [principal];
  const inteira = lados(suas);
  const lado = lados(deCada.get(azulejos[0]!) ?? []);
  const voltas = suas.flatMap(({ tipo, corpo }) => VOLTAS[tipo]?.(corpo, inteira) ?? []);
  const [largura, altura] = voltas.reduce(virar, inteira);
  const cor = (...tipos: string[]): Buffer | undefined =>
    suas.find(({ tipo, corpo }) => tipo === 'colr' && tipos.includes(corpo.toString('latin1', 0, 4)))?.corpo;
  return largura && altura && lado[0] && lado[1]
    ? {
        largura,
        altura,
        azulejos,
        lado,
        inteira,
        voltas,
        icc: cor('prof', 'rICC')?.subarray(4),
        codigos: lerCodigos(cor('nclx')),
      }
    : null;
}

type Caixa = { tipo: string; corpo: Buffer };

function caixas(dados: Buffer): Caixa[] {
  const achadas: Caixa[] = [];
  for (let i = 0; i + 8 <= dados.length; ) {
    const bytes = dados.readUInt32BE(i) || dados.length - i;
    if (bytes < 8) throw new Error('a box shorter than its header');
    achadas.push({ tipo: dados.toString('latin1', i + 4, i + 8), corpo: dados.subarray(i + 8, i + bytes) });
    i += bytes;
  }
  return achadas;
}

function achar(partes: readonly Caixa[], tipo: string): Buffer {
  const caixa = partes.find((parte) => parte.tipo === tipo);
  if (!caixa) throw new Error(`no ${tipo}`);
  return caixa.corpo;
}

/** Later versions of a box have longer numbers. */
const lerId = (dados: Buffer, onde: number, longo: boolean): number =>
  longo ? dados.readUInt32BE(onde) : dados.readUInt16BE(onde);

/** The items from which the picture is put together. */
function pedacosDe(principal: number, partes: readonly Caixa[]): number[] | undefined {
  const referencias = partes.find(({ tipo }) => tipo === 'iref')?.corpo;
  if (!referencias) return undefined;
  const longo = referencias[0]! > 0;
  const bytes = longo ? 4 : 2;
  const dela = caixas(referencias.subarray(4)).find(
    ({ tipo, corpo }) => tipo === 'dimg' && lerId(corpo, 0, longo) === principal,
  );
  return (
    dela &&
    Array.from({ length: dela.corpo.readUInt16BE(bytes) }, (_, i) =>
      lerId(dela.corpo, 2 + bytes * (i + 1), longo),
    )
  );
}

/** Those of each item, in its own order. */
function propriedades(iprp: readonly Caixa[]): Map<number, Caixa[]> {
  const todas = caixas(achar(iprp, 'ipco'));
  const deCada = new Map<number, Caixa[]>();
  for (const { tipo, corpo } of iprp) {
    if (tipo !== 'ipma') continue;
    const [idLongo, numeroLongo] = [corpo[0]! > 0, (corpo[3]! & 1) === 1];
    let onde = 8;
    for (let item = corpo.readUInt32BE(4); item > 0; item--) {
      const id = lerId(corpo, onde, idLongo);
      onde += idLongo ? 4 : 2;
      const quantas = corpo[onde++]!;
      const suas = Array.from({ length: quantas }, (_, i) =>
        // The highest bit only says that a reader has to know the property.
        numeroLongo ? corpo.readUInt16BE(onde + 2 * i) & 0x7fff : corpo[onde + i]! & 0x7f,
      );
      onde += quantas * (numeroLongo ? 2 : 1);
      deCada.set(
        id,
        suas.flatMap((numero) => todas[numero - 1] ?? []),
      );
    }
  }
  return deCada;
}

function lados(suas: readonly Caixa[]): Lados {
  const tamanho = suas.find(({ tipo }) => tipo === 'ispe')?.corpo;
  return tamanho ? [tamanho.readUInt32BE(4), tamanho.readUInt32BE(8)] : [0, 0];
}

const VOLTAS: Readonly<Record<string, (corpo: Buffer, inteira: Lados) => Volta>> = {
  irot: (corpo) => ({ tipo: 'girar', quartos: corpo[0]! & 3 }),
  imir: (corpo) => ({ tipo: 'espelhar', eixo: corpo[0]! & 1 ? 'em pé' : 'deitado' }),
  // Each number is a fraction. The offsets are those of the centre.
  clap: (corpo, inteira) => {
    const numero = (i: number): number => corpo.readInt32BE(8 * i) / corpo.readInt32BE(8 * i + 4);
    const lados: Lados = [Math.round(numero(0)), Math.round(numero(1))];
    const canto = (i: 0 | 1): number => Math.max(0, Math.round((inteira[i] - lados[i]) / 2 + numero(2 + i)));
    return { tipo: 'cortar', lados, canto: [canto(0), canto(1)] };
  },
};

function virar(lados: Lados, volta: Volta): Lados {
  if (volta.tipo === 'cortar') return volta.lados;
  return volta.tipo === 'girar' && volta.quartos % 2 ? [lados[1], lados[0]] : lados;
}

function lerCodigos(nclx: Buffer | undefined): FotoHeif['codigos'] {
  return (
    nclx && {
      primarias: nclx.readUInt16BE(4),
      matriz: nclx.readUInt16BE(8),
      faixaCheia: nclx[10]! > 127,
    }
  );
}
