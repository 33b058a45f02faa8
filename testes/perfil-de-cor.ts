// Colour profiles as they lie in photos.

import { readFile, writeFile } from 'node:fs/promises';
import { deflateSync } from 'node:zlib';

type Primarias = [r: number[], g: number[], b: number[]];

/** As the makers publish them, seen under D50. */
export const P3: Primarias = [
  [0.5151, 0.2412, -0.0011],
  [0.292, 0.6922, 0.0419],
  [0.1571, 0.0666, 0.7841],
];
export const ADOBE: Primarias = [
  [0.6097, 0.3111, 0.0195],
  [0.2053, 0.6257, 0.0609],
  [0.1492, 0.0632, 0.7446],
];
export const COMUM: Primarias = [
  [0.4361, 0.2225, 0.0139],
  [0.3851, 0.7169, 0.0971],
  [0.1431, 0.0606, 0.7141],
];

/**
 * Signed 16.16 fixed point, big-endian: 1 becomes 65536, and P3's -0.0011 becomes -72, which an
 * unsigned write would refuse.
 */
const fixo = (valor: number): Buffer => {
  const bytes = Buffer.alloc(4);
  bytes.writeInt32BE(Math.round(valor * 65536));
  return bytes;
};
const inteiro = (valor: number): Buffer => {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(valor);
  return bytes;
};

/** A profile of three primaries and one curve. */
export function perfil(primarias: Primarias, curva: Buffer): Buffer {
  const dados = [
    ...primarias.map((xyz) => Buffer.concat([Buffer.from('XYZ \0\0\0\0'), ...xyz.map(fixo)])),
    curva,
  ];
  // The data begins after the 128-byte header, the count and 12 bytes per tag: 132 + 48 = 180 for
  // four. Each primary takes 20 bytes, so the curve starts at 240.
  let onde = 132 + 12 * dados.length;
  const tabela = ['rXYZ', 'gXYZ', 'bXYZ', 'rTRC'].map((nome, i) => {
    const marca = Buffer.concat([Buffer.from(nome), inteiro(onde), inteiro(dados[i]!.length)]);
    onde += dados[i]!.length;
    return marca;
  });
  const cabeca = Buffer.alloc(128);
  // By now `onde` has moved past the last piece and equals the whole size, so the header must be
  // filled after the table.
  cabeca.writeUInt32BE(onde);
  cabeca.write('acsp', 36);
  return Buffer.concat([cabeca, inteiro(dados.length), ...tabela, ...dados]);
}

export const FORMULA = Buffer.concat([
  Buffer.from('para\0\0\0\0\0\x03\0\0'),
  ...[2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045].map(fixo),
]);
export const EXPOENTE = Buffer.from('curv\0\0\0\0\0\0\0\x01\x02\x33', 'latin1');

/** Writes the profile into a JPEG or PNG photo. */
export async function porPerfil(arquivo: string, icc: Buffer): Promise<void> {
  const dados = await readFile(arquivo);
  const png = arquivo.endsWith('.png');
  // A PNG keeps the profile compressed behind a name; a JPEG keeps it raw behind a signature and
  // its numbering, piece 1 of 1.
  const corpo = png
    ? Buffer.concat([Buffer.from('iCCPcor\0\0'), deflateSync(icc)])
    : Buffer.concat([Buffer.from('ICC_PROFILE\0\x01\x01'), icc]);
  // Nobody checks the sum of that piece.
  const pedaco = png
    ? Buffer.concat([inteiro(corpo.length - 4), corpo, inteiro(0)])
    : Buffer.concat([Buffer.from([0xff, 0xe2, (corpo.length + 2) >> 8, (corpo.length + 2) & 255]), corpo]);
  // Right after PNG's 8-byte signature and 25-byte first chunk, or after JPEG's two-byte opening
  // marker.
  const lugar = png ? 33 : 2;
  await writeFile(arquivo, Buffer.concat([dados.subarray(0, lugar), pedaco, dados.subarray(lugar)]));
}
