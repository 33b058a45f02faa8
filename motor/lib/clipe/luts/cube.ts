// `.cube` tables: their check before FFmpeg sees them, the numbers that the preview's GPU takes, and
// a spelling of them that FFmpeg reads.

import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { codigoDoErro, mensagemDe } from '../../../../comum/erros.ts';
import { arquivoDeCache } from '../../sistema/cache.ts';

type Cube = {
  /** The declared sizes; null when there is none. */
  tamanho3D: number | null;
  tamanho1D: number | null;
  /** The other lines that begin with a word: title, domain, … */
  chaves: string[];
  /** The lines that should be colours. */
  dados: string[];
};

export function ehCube(caminho: string): boolean {
  return /\.cube$/i.test(caminho);
}

/** Null for a file that FFmpeg can be given, else the sentence that says what is wrong with it. */
export async function validarCube(caminho: string): Promise<string | null> {
  const nome = basename(caminho);
  let texto: string;
  try {
    texto = await readFile(caminho, 'utf8');
  } catch (erro) {
    return `não consegui abrir a LUT "${nome}" (${codigoDoErro(erro) ?? mensagemDe(erro)}) — confira se o arquivo ainda existe e se você pode lê-lo.`;
  }
  if (!texto.trim())
    return `a LUT "${nome}" está vazia (0 byte útil) — reexporte o .cube do programa de cor ou escolha outra LUT.`;

  const { tamanho3D, tamanho1D, dados } = lerCube(texto);
  const ruins = dados.filter((linha) => !ehCor(linha)).length;
  const esperado = tamanho3D === null ? tamanho1D : tamanho3D ** 3;
  if (esperado === null)
    return `"${nome}" não é um .cube válido: falta a linha LUT_3D_SIZE — reexporte a LUT do programa de cor ou escolha outra.`;
  if (tamanho3D !== null && (tamanho3D < 2 || tamanho3D > 256))
    return `a LUT "${nome}" declara LUT_3D_SIZE ${tamanho3D}, fora do que o ffmpeg lê (2 a 256) — reexporte-a.`;
  if (ruins)
    return `a LUT "${nome}" tem ${ruins} linha(s) que não são "R G B" — o arquivo está corrompido; reexporte o .cube ou escolha outra LUT.`;
  if (dados.length !== esperado)
    return `a LUT "${nome}" está incompleta ou corrompida: declara ${esperado} cores e tem ${dados.length} — reexporte o .cube ou escolha outra LUT.`;
  return null;
}

function lerCube(texto: string): Cube {
  const cube: Cube = { tamanho3D: null, tamanho1D: null, chaves: [], dados: [] };
  for (const bruta of texto.split('\n')) {
    const linha = bruta.trim();
    if (!linha || linha.startsWith('#')) continue;
    if (!/^[a-z_]/i.test(linha)) cube.dados.push(linha);
    else {
      const tamanho = /^LUT_([13]D)_SIZE\s+(\d+)/i.exec(linha);
      if (!tamanho) cube.chaves.push(linha);
      else cube[tamanho[1]!.toUpperCase() === '3D' ? 'tamanho3D' : 'tamanho1D'] = Number(tamanho[2]);
    }
  }
  return cube;
}

function ehCor(linha: string): boolean {
  const campos = linha.split(/\s+/);
  return campos.length === 3 && campos.every((campo) => Number.isFinite(Number(campo)));
}

/**
 * The path to give to FFmpeg's `lut3d`, or to `lut1d` for a table that is three curves. Besides the
 * size FFmpeg knows only title and domain, at the start of their lines and in capitals; it gives up at
 * any other word, such as the LUT_3D_INPUT_RANGE of many colour programs. Such a file gets a copy.
 */
export async function tabelaParaFiltro(caminho: string): Promise<{ caminho: string; filtro: string }> {
  if (!ehCube(caminho)) return { caminho, filtro: 'lut3d' };
  const texto = await readFile(caminho, 'utf8');
  const filtro = /^\s*LUT_3D_SIZE\s+\d/im.test(texto) ? 'lut3d' : 'lut1d';
  if (!/^(?!TITLE|DOMAIN_MIN |DOMAIN_MAX |LUT_[13]D_SIZE )[^\S\n]*[A-Za-z_]/m.test(texto))
    return { caminho, filtro };

  const { tamanho3D, tamanho1D, chaves, dados } = lerCube(texto);
  const tamanho = tamanho3D === null ? `LUT_1D_SIZE ${tamanho1D}` : `LUT_3D_SIZE ${tamanho3D}`;
  const copia = [tamanho, ...chaves.flatMap(dominio), ...dados, ''].join('\n');
  const marca = createHash('sha256').update(copia).digest('hex').slice(0, 24);
  return { caminho: await arquivoDeCache(`qb-lut-${marca}.cube`, () => copia), filtro };
}

/** What a keyword line says about the range of the input, in FFmpeg's words. */
function dominio(linha: string): string[] {
  const [palavra = '', a, b, c] = linha.split(/\s+/);
  if (/^DOMAIN_M(IN|AX)$/i.test(palavra)) return [`${palavra.toUpperCase()} ${a} ${b} ${c}`];
  if (/^LUT_[13]D_INPUT_RANGE$/i.test(palavra))
    return [`DOMAIN_MIN ${a} ${a} ${a}`, `DOMAIN_MAX ${b} ${b} ${b}`];
  return [];
}

export type Textura = {
  /** Points along each side. */
  grade: number;
  /** R, G, B of every point, red varying fastest. */
  dados: Float32Array;
};

/** Values as written: not clamped, and the domain lines don't count. */
export async function paraTextura(caminho: string): Promise<Textura> {
  const cube = lerCube(await readFile(caminho, 'utf8'));
  const grade = cube.tamanho3D ?? 0;
  const numeros: number[] = [];
  for (const linha of cube.dados) {
    const campos = linha.split(/\s+/).map(Number.parseFloat);
    if (campos.length >= 3 && !campos.some(Number.isNaN)) numeros.push(campos[0]!, campos[1]!, campos[2]!);
  }
  if (grade === 0 || numeros.length !== grade ** 3 * 3)
    throw new Error(`LUT inesperada: grade ${grade}, ${numeros.length / 3} pontos`);
  return { grade, dados: Float32Array.from(numeros) };
}

/** Grid size and title, for showing: tables of 17 and 65 points look alike by name. */
export async function informacoes(caminho: string): Promise<{ grade: number | null; titulo: string | null }> {
  const texto = await readFile(caminho, 'utf8').catch(() => '');
  const inicio = texto.slice(0, 4096);
  const grade = /LUT_3D_SIZE\s+(\d+)/i.exec(inicio)?.[1];
  return {
    grade: grade === undefined ? null : Number(grade),
    titulo: /TITLE\s*"([^"]*)"/i.exec(inicio)?.[1] ?? null,
  };
}
