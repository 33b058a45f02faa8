/*
 * Paints small photos of one colour, gives them a colour profile, and checks which of them get
 * converting filters. Those that do are then read in two ways, straight through ffmpeg with the
 * filters of `quadroEm` and as a clip in a finished film, and both must show the same expected
 * colour.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { filmar } from '../../../testes/filme.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { ADOBE, COMUM, EXPOENTE, FORMULA, P3, perfil, porPerfil } from '../../../testes/perfil-de-cor.ts';
import { coresDaFoto } from './cores-da-foto.ts';
import { exec } from './ff.ts';
import { quadroEm } from './leitura-de-cor.ts';

async function foto(nome: string, cor: string, icc: Buffer): Promise<string> {
  const arquivo = join(pastaDeTeste(), nome);
  const desenho = ['-f', 'lavfi', '-i', `color=${cor}:s=32x32,format=rgb24`, '-frames:v', '1', '-q:v', '1'];
  await exec(['-v', 'error', '-y', ...desenho, '-update', '1', arquivo]);
  await porPerfil(arquivo, icc);
  return arquivo;
}

test("a photo's own colours become those of screens", async () => {
  // The colours are written in the profile's own numbers: 0xEA3323 is 234,51,35, which in Display
  // P3 is the pure red of sRGB. A null expects no filters. The profile cut at 140 bytes ends
  // inside its first tag entry, which spans bytes 132 to 144, so no primaries can be read.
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
    // Byte 1500 begins pixel 500, at row 15 and column 20 of the 32 by 32 picture, well away from
    // its edges.
    for (const pixel of [[...pontos.subarray(1500, 1503)], filme.pixel(0)]) {
      const longe = vista.map((canal, i) => Math.abs(canal - pixel[i]!));
      assert.ok(Math.max(...longe) <= 6, `${nome}: ${pixel}`);
    }
  }
});
