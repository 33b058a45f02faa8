// Reads from a font file what FFmpeg doesn't tell: which letters it holds and how high its line is.
// Font files come from anywhere, so nothing in them is believed: whatever lies outside the file reads
// as zero, and every loop ends with the bytes.

import { type FileHandle, open, stat } from 'node:fs/promises';

export type DadosDaFonte = {
  /** Path, size and time of the file: changes when the font is replaced. */
  identidade: string;
  tem: (letra: string) => boolean;
  /** False for one that holds pictures in place of outlines, which FFmpeg can't draw with. */
  desenha: boolean;
  /** How far a line reaches above and below the baseline, as fractions of the font size. */
  ascendente: number;
  descendente: number;
};

const lidas = new Map<string, Promise<DadosDaFonte | null>>();

/** Null when there is no such file, and for one that nothing can be drawn with. */
export async function lerFonte(arquivo: string): Promise<DadosDaFonte | null> {
  const identidade = await identificar(arquivo);
  if (!identidade) return null;
  const lida = lidas.get(identidade) ?? interpretar(arquivo, identidade);
  lidas.set(identidade, lida);
  return lida;
}

/** For a search through hundreds of fonts: their character maps would fill the memory. */
export async function examinarFonte(arquivo: string): Promise<DadosDaFonte | null> {
  const identidade = await identificar(arquivo);
  return identidade ? interpretar(arquivo, identidade) : null;
}

async function identificar(arquivo: string): Promise<string | null> {
  const ficha = await stat(arquivo).catch(() => null);
  return ficha?.isFile() ? `${arquivo}|${ficha.size}|${ficha.mtimeMs}` : null;
}

async function interpretar(arquivo: string, identidade: string): Promise<DadosDaFonte | null> {
  const tabelas = await lerTabelas(arquivo).catch(() => null);
  const tem = tabelas && lembrando(buscaDeLetras(tabelas.get('cmap') ?? NADA));
  const desenha = ['glyf', 'CFF ', 'CFF2'].some((nome) => tabelas?.has(nome));
  return tem && { identidade, ...alturaDaLinha(tabelas), desenha, tem };
}

const NADA = Buffer.alloc(0);
const LIDAS = new Set(['cmap', 'head', 'hhea']);
/** FFmpeg can't open a font that was cut off within one of these. */
const INDISPENSAVEIS = new Set([...LIDAS, 'hmtx', 'maxp', 'loca', 'glyf', 'CFF ', 'CFF2']);
/** The largest real character map is under 1 MB. */
const TETO_DE_TABELA = 8 * 1024 * 1024;

/** Null for a font that was cut short. */
async function lerTabelas(arquivo: string): Promise<Map<string, Buffer> | null> {
  const aberto = await open(arquivo);
  try {
    const { size } = await aberto.stat();
    let inicio = await ler(aberto, 0, 16);
    // A collection begins with the places of its fonts; FFmpeg draws with the first.
    const base = inicio.toString('latin1', 0, 4) === 'ttcf' ? u32(inicio, 12) : 0;
    if (base) inicio = await ler(aberto, base, 12);
    const indice = await ler(aberto, base + 12, u16(inicio, 4) * 16);
    const tabelas = new Map<string, Buffer>();
    for (let linha = 0; linha < indice.length; linha += 16) {
      const nome = indice.toString('latin1', linha, linha + 4);
      const [posicao, tamanho] = [u32(indice, linha + 8), u32(indice, linha + 12)];
      if (INDISPENSAVEIS.has(nome) && posicao + tamanho > size) return null;
      tabelas.set(nome, LIDAS.has(nome) ? await ler(aberto, posicao, tamanho) : NADA);
    }
    return tabelas;
  } finally {
    await aberto.close();
  }
}

/** The bytes that the file really has there. */
async function ler(aberto: FileHandle, posicao: number, tamanho: number): Promise<Buffer> {
  const { size } = await aberto.stat();
  const presentes = Math.max(0, Math.min(tamanho, size - posicao, TETO_DE_TABELA));
  const { buffer, bytesRead } = await aberto.read(Buffer.alloc(presentes), 0, presentes, posicao);
  return buffer.subarray(0, bytesRead);
}

function alturaDaLinha(tabelas: Map<string, Buffer>): { ascendente: number; descendente: number } {
  const linha = tabelas.get('hhea') ?? NADA;
  const porTamanho = u16(tabelas.get('head') ?? NADA, 18);
  const ascendente = i16(linha, 4) / porTamanho;
  // What most text faces have, for a file that doesn't say or can't be right.
  if (!(ascendente > 0 && ascendente < 3)) return { ascendente: 0.93, descendente: 0.24 };
  return { ascendente, descendente: Math.max(0, -i16(linha, 6) / porTamanho) };
}

/**
 * Prefers the map of all of Unicode (format 12) to that of its first 65,536 letters (format 4). Null for a
 * font with neither.
 */
function buscaDeLetras(cmap: Buffer): ((letra: string) => boolean) | null {
  const mapas = new Map<number, number>();
  for (let i = 0; i < u16(cmap, 2) && 12 + i * 8 <= cmap.length; i++) {
    const plataforma = u16(cmap, 4 + i * 8);
    const codificacao = u16(cmap, 6 + i * 8);
    const posicao = u32(cmap, 8 + i * 8);
    const unicode = plataforma === 0 || (plataforma === 3 && (codificacao === 1 || codificacao === 10));
    if (unicode) mapas.set(u16(cmap, posicao), posicao);
  }
  const completo = mapas.get(12);
  const basico = mapas.get(4);
  if (completo !== undefined) return (letra) => desenhoNoFormato12(cmap, completo, codigoDe(letra)) !== 0;
  if (basico !== undefined) return (letra) => desenhoNoFormato4(cmap, basico, codigoDe(letra)) !== 0;
  return null;
}

/** A map has thousands of groups, and a long film asks for the same letters again and again. */
function lembrando(tem: ((letra: string) => boolean) | null): ((letra: string) => boolean) | null {
  const respostas = new Map<string, boolean>();
  return (
    tem &&
    ((letra) => {
      const resposta = respostas.get(letra) ?? tem(letra);
      respostas.set(letra, resposta);
      return resposta;
    })
  );
}

const codigoDe = (letra: string): number => letra.codePointAt(0) ?? 0;

/** Groups of letters in a row: first, last, and the drawing of the first. */
function desenhoNoFormato12(cmap: Buffer, mapa: number, codigo: number): number {
  const fim = Math.min(cmap.length, mapa + 16 + u32(cmap, mapa + 12) * 12);
  for (let grupo = mapa + 16; grupo < fim; grupo += 12) {
    const primeira = u32(cmap, grupo);
    if (codigo >= primeira && codigo <= u32(cmap, grupo + 4)) return u32(cmap, grupo + 8) + codigo - primeira;
  }
  return 0;
}

/** Four lists side by side: last letters, first letters, shifts, and ways into a list of drawings. */
function desenhoNoFormato4(cmap: Buffer, mapa: number, codigo: number): number {
  const lado = u16(cmap, mapa + 6);
  const ultimas = mapa + 14;
  if (ultimas + 2 + 4 * lado > cmap.length) return 0;
  for (let i = 0; i < lado; i += 2) {
    if (codigo > u16(cmap, ultimas + i)) continue;
    const primeira = u16(cmap, ultimas + 2 + lado + i);
    if (codigo < primeira) return 0;
    const deslocamento = u16(cmap, ultimas + 2 + 2 * lado + i);
    const caminho = ultimas + 2 + 3 * lado + i;
    const salto = u16(cmap, caminho);
    if (!salto) return (codigo + deslocamento) & 0xffff;
    const desenho = u16(cmap, caminho + salto + (codigo - primeira) * 2);
    return desenho && (desenho + deslocamento) & 0xffff;
  }
  return 0;
}

const u16 = (bytes: Buffer, posicao: number): number =>
  posicao + 2 <= bytes.length ? bytes.readUInt16BE(posicao) : 0;
const i16 = (bytes: Buffer, posicao: number): number => (u16(bytes, posicao) << 16) >> 16;
const u32 = (bytes: Buffer, posicao: number): number =>
  posicao + 4 <= bytes.length ? bytes.readUInt32BE(posicao) : 0;
