import assert from 'node:assert/strict';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { deflateSync } from 'node:zlib';
import { filmar } from '../../../testes/filme.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { coresDaFoto } from './cores-da-foto.ts';
import { exec } from './ff.ts';
import { quadroEm } from './leitura-de-cor.ts';

type Primarias = [r: number[], g: number[], b: number[]];

/** As the makers publish them, seen under D50. */
const P3: Primarias = [
  [0.5151, 0.2412, -0.0011],
  [0.292, 0.6922, 0.0419],
  [0.1571, 0.0666, 0.7841],
];
const ADOBE: Primarias = [
  [0.6097, 0.3111, 0.0195],
  [0.2053, 0.6257, 0.0609],
  [0.1492, 0.0632, 0.7446],
];
const COMUM: Primarias = [
  [0.4361, 0.2225, 0.0139],
  [0.3851, 0.7169, 0.0971],
  [0.1431, 0.0606, 0.7141],
];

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
function perfil(primarias: Primarias, curva: Buffer): Buffer {
  const dados = [
    ...primarias.map((xyz) => Buffer.concat([Buffer.from('XYZ \0\0\0\0'), ...xyz.map(fixo)])),
    curva,
  ];
  let onde = 132 + 12 * dados.length;
  const tabela = ['rXYZ', 'gXYZ', 'bXYZ', 'rTRC'].map((nome, i) => {
    const marca = Buffer.concat([Buffer.from(nome), inteiro(onde), inteiro(dados[i]!.length)]);
    onde += dados[i]!.length;
    return marca;
  });
  const cabeca = Buffer.alloc(128);
  cabeca.writeUInt32BE(onde);
  cabeca.write('acsp', 36);
  return Buffer.concat([cabeca, inteiro(dados.length), ...tabela, ...dados]);
}

const FORMULA = Buffer.concat([
  Buffer.from('para\0\0\0\0\0\x03\0\0'),
  ...[2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045].map(fixo),
]);
const EXPOENTE = Buffer.from('curv\0\0\0\0\0\0\0\x01\x02\x33', 'latin1');

async function foto(nome: string, cor: string, icc: Buffer): Promise<string> {
  const arquivo = join(pastaDeTeste(), nome);
  const desenho = ['-f', 'lavfi', '-i', `color=${cor}:s=32x32,format=rgb24`, '-frames:v', '1', '-q:v', '1'];
  await exec(['-v', 'error', '-y', ...desenho, '-update', '1', arquivo]);
  const dados = await readFile(arquivo);
  const png = nome.endsWith('.png');
  const corpo = png
    ? Buffer.concat([Buffer.from('iCCPcor\0\0'), deflateSync(icc)])
    : Buffer.concat([Buffer.from('ICC_PROFILE\0\x01\x01'), icc]);
  // Nobody checks the sum of that piece.
  const pedaco = png
    ? Buffer.concat([inteiro(corpo.length - 4), corpo, inteiro(0)])
    : Buffer.concat([Buffer.from([0xff, 0xe2, (corpo.length + 2) >> 8, (corpo.length + 2) & 255]), corpo]);
  const lugar = png ? 33 : 2;
  await writeFile(arquivo, Buffer.concat([dados.subarray(0, lugar), pedaco, dados.subarray(lugar)]));
  return arquivo;
}

test("a photo's own colours become those of screens", async () => {
  const casos: [nome: string, cor: string, icc: Buffer, vista: number[] | null][] = [
    ['celular.jpg', '0xEA3323', perfil(P3, FORMULA), [255, 0, 0]],
    ['celular.png', '0x75FB4C', perfil(P3, FORMULA), [0, 255, 0]],
    ['camera.jpg', '0xDB0000', perfil(ADOBE, EXPOENTE), [255, 0, 0]],
    ['cinza.png', '0x808080', perfil(P3, FORMULA), [128, 128, 128]],
    ['comum.jpg', '0xEA3323', perfil(COMUM, FORMULA), null],
    ['quebrado.jpg', '0xEA3323', perfil(P3, FORMULA).subarray(0, 140), null],
  ];
  for (const [nome, cor, icc, vista] of casos) {
    const arquivo = await foto(nome, cor, icc);
    assert.equal((await coresDaFoto(arquivo)).length > 0, vista !== null, nome);
    if (!vista) continue;
    const { entrada, leitura } = await quadroEm(arquivo, 0);
    const filtros = ['-vf', [...leitura, 'format=rgb24'].join(',')];
    const pontos = await exec(['-v', 'error', ...entrada, ...filtros, '-f', 'rawvideo', '-'], {
      encoding: 'buffer',
    });
    const clipes = [{ caminho: arquivo, congelar: 0.1 }];
    const filme = await filmar({ encaixe: 'cortar', trilhas: [{ clipes }] }, { L: 32, A: 32 });
    for (const pixel of [[...pontos.subarray(1500, 1503)], filme.pixel(0)]) {
      const longe = vista.map((canal, i) => Math.abs(canal - pixel[i]!));
      assert.ok(Math.max(...longe) <= 6, `${nome}: ${pixel}`);
    }
  }
});
