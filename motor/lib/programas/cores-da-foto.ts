// A photo's own colour space, such as Display P3 of phones or Adobe RGB of cameras, becomes that of screens. ffmpeg
// leaves the numbers as they are, and the colours come out dull.

import { createHash } from 'node:crypto';
import { open } from 'node:fs/promises';
import { inflateSync } from 'node:zlib';
import { RE_IMAGEM } from '../../../comum/midia.ts';
import { arquivoDeCache } from '../sistema/cache.ts';
import { caminhoParaFiltro } from '../sistema/plataforma.ts';
import { ehHeif } from './heif.ts';
import { EM_RGBA } from './rec709.ts';

type Rgb = readonly [r: number, g: number, b: number];

/** Three primaries, mixed as light, and the curve from a stored value to light. */
type Perfil = { matriz: readonly [Rgb, Rgb, Rgb]; luz: (valor: number) => number };

/** Profiles stand before the picture; a large thumbnail may stand before them. */
const COMECO = 1 << 20;
const GRADE = 33;
/** Profiles of the common space differ by their makers' roundings. */
const QUASE_IGUAL = 0.02;

/** The filters that convert the photo's colours, as RGBA; none for the common colour space and for films. */
export async function coresDaFoto(arquivo: string): Promise<readonly string[]> {
  if (!RE_IMAGEM.test(arquivo)) return [];
  const comeco = await lerComeco(arquivo);
  // The colours of such a photo are converted as its tiles are joined (see `foto-inteira`).
  if (ehHeif(comeco)) return EM_RGBA;
  const icc = acharPerfil(comeco);
  return icc ? coresDoPerfil(icc) : [];
}

/** The same for the colours of one profile. */
export async function coresDoPerfil(icc: Buffer): Promise<readonly string[]> {
  const perfil = lerPerfil(icc);
  return perfil && !comum(perfil) ? converterCores(perfil, icc) : [];
}

/** The same for Display P3 in a photo that only names it. */
export const coresDoP3 = (): Promise<readonly string[]> =>
  converterCores({ matriz: matrizDe(P3), luz: luzDaTela }, 'Display P3');

async function converterCores(perfil: Perfil, identidade: string | Buffer): Promise<readonly string[]> {
  const nome = createHash('sha256').update(identidade).digest('hex').slice(0, 16);
  const tabela = await arquivoDeCache(`qb-foto-${nome}.cube`, () => escreverTabela(perfil));
  return [...EM_RGBA, `lut3d=file=${caminhoParaFiltro(tabela)}:interp=tetrahedral`];
}

async function lerComeco(arquivo: string): Promise<Buffer> {
  const aberto = await open(arquivo).catch(() => null);
  if (!aberto) return Buffer.alloc(0);
  try {
    const { buffer, bytesRead } = await aberto.read(Buffer.alloc(COMECO), 0, COMECO, 0);
    return buffer.subarray(0, bytesRead);
  } finally {
    await aberto.close();
  }
}

/** JPEG, WebP and TIFF hold the profile as it is, which has its mark at byte 36; PNG compresses it. */
function acharPerfil(dados: Buffer): Buffer | null {
  const noPng = dados.indexOf('iCCP');
  if (noPng > 0 && dados.toString('latin1', 1, 4) === 'PNG') {
    const pedaco = dados.subarray(noPng + 4, noPng + 4 + dados.readUInt32BE(noPng - 4));
    try {
      // After the profile's name: a zero, and another one for the only method that there is.
      return inflateSync(pedaco.subarray(pedaco.indexOf(0) + 2), { maxOutputLength: COMECO });
    } catch {
      return null;
    }
  }
  const inicio = dados.indexOf('acsp') - 36;
  return inicio >= 0 ? dados.subarray(inicio, inicio + dados.readUInt32BE(inicio)) : null;
}

/** Null for profiles of other kinds, such as those of printers, and for damaged ones. */
function lerPerfil(icc: Buffer): Perfil | null {
  try {
    const marcas = new Map(
      Array.from({ length: Math.min(100, icc.readUInt32BE(128)) }, (_, i) => {
        const [nome, onde] = [132 + 12 * i, icc.readUInt32BE(136 + 12 * i)];
        return [
          icc.toString('latin1', nome, nome + 4),
          icc.subarray(onde, onde + icc.readUInt32BE(nome + 8)),
        ];
      }),
    );
    const primaria = (nome: string): Rgb => {
      const marca = marcas.get(nome)!;
      return [0, 1, 2].map((i) => marca.readInt32BE(8 + 4 * i) / 65536) as [number, number, number];
    };
    return {
      matriz: matrizDe([primaria('rXYZ'), primaria('gXYZ'), primaria('bXYZ')]),
      luz: lerCurva(marcas.get('rTRC')!),
    };
  } catch {
    return null;
  }
}

/** From the light of a profile's common ground, which is seen under D50, to that of sRGB. */
const DE_XYZ: readonly [Rgb, Rgb, Rgb] = [
  [3.1338561, -1.6168667, -0.4906146],
  [-0.9787684, 1.9161415, 0.033454],
  [0.0719453, -0.2289914, 1.4052427],
];

/** The primaries of Display P3, seen so. */
const P3: readonly [Rgb, Rgb, Rgb] = [
  [0.5151, 0.2412, -0.0011],
  [0.292, 0.6922, 0.0419],
  [0.1571, 0.0666, 0.7841],
];

function matrizDe([r, g, b]: readonly [Rgb, Rgb, Rgb]): Perfil['matriz'] {
  const linha = (pesos: Rgb): Rgb => [produto(pesos, r), produto(pesos, g), produto(pesos, b)];
  return [linha(DE_XYZ[0]), linha(DE_XYZ[1]), linha(DE_XYZ[2])];
}

const produto = (a: Rgb, b: Rgb): number => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];

const comum = ({ matriz }: Perfil): boolean =>
  matriz.every((linha, i) => linha.every((peso, j) => Math.abs(peso - Number(i === j)) < QUASE_IGUAL));

/** A table of values, a single exponent, or the numbers of a formula. */
function lerCurva(marca: Buffer): Perfil['luz'] {
  if (marca.toString('latin1', 0, 4) === 'para') {
    const forma = marca.readUInt16BE(8);
    const n = (i: number): number => marca.readInt32BE(12 + 4 * i) / 65536;
    const [gama, a, b] = forma ? [n(0), n(1), n(2)] : [n(0), 1, 0];
    const potencia = (x: number): number => Math.max(0, a * x + b) ** gama;
    if (forma < 3) return (x) => (forma && x < -b / a ? 0 : potencia(x)) + (forma === 2 ? n(3) : 0);
    const [e, f] = forma === 4 ? [n(5), n(6)] : [0, 0];
    return (x) => (x >= n(4) ? potencia(x) + e : n(3) * x + f);
  }
  const pontos = marca.readUInt32BE(8);
  if (pontos === 0) return (x) => x;
  if (pontos === 1) return (x) => x ** (marca.readUInt16BE(12) / 256);
  return (x) => {
    const lugar = x * (pontos - 1);
    const antes = Math.min(pontos - 2, Math.floor(lugar));
    const [de, ate] = [0, 1].map((i) => marca.readUInt16BE(12 + 2 * (antes + i)) / 65535) as [number, number];
    return de + (ate - de) * (lugar - antes);
  };
}

function escreverTabela({ matriz, luz }: Perfil): string {
  const luzes = Array.from({ length: GRADE }, (_, i) => luz(i / (GRADE - 1)));
  const linhas = [`LUT_3D_SIZE ${GRADE}`];
  // Red innermost, as the format has it.
  for (const b of luzes)
    for (const g of luzes)
      for (const r of luzes)
        linhas.push(matriz.map((pesos) => sinal(produto(pesos, [r, g, b])).toFixed(5)).join(' '));
  return `${linhas.join('\n')}\n`;
}

/** From a value of sRGB to light. */
const luzDaTela = (valor: number): number =>
  valor <= 0.04045 ? valor / 12.92 : ((valor + 0.055) / 1.055) ** 2.4;

/** The curve of sRGB, beyond both ends too: colours between the table's points would suffer from a cut there. */
function sinal(luz: number): number {
  const forca = Math.abs(luz);
  return Math.sign(luz) * (forca <= 0.0031308 ? 12.92 * forca : 1.055 * forca ** (1 / 2.4) - 0.055);
}
