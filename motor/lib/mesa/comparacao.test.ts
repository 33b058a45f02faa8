/*
 * Runs `quadroDeComparacao` with the real ffmpeg on a generated film of a single colour, and with
 * a shell script in place of the upscaler. One base request is varied throughout: first the
 * accepted treatments, whose JPEG is decoded again to compare size and colour, then the requests
 * that must be refused. Last comes a look at the temporary folder, which covers the successes and
 * the failures before it.
 */
import assert from 'node:assert/strict';
import { chmod, mkdir, readdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste } from '../../../testes/midia.ts';
import { exec } from '../programas/ff.ts';
import { MAQUINA, type Maquina } from '../sistema/plataforma.ts';
import { type PedidoDeComparacao, quadroDeComparacao, type Tratamento } from './comparacao.ts';

const NEUTRO: Tratamento = { nitidez: '0.7', brilho: 0, contraste: 1, saturacao: 1, neural: '' };
const { signal } = new AbortController();

/** A machine whose upscaler doubles the image with ffmpeg. */
async function comNeural(): Promise<Maquina> {
  // The script reads its folders by position, `$2` for the input and `$4` for the output, so it
  // depends on the order of the arguments that `ampliar` passes.
  const raiz = join(pastaDeTeste(), 'neural');
  const pasta = join(raiz, 'ferramentas', 'bin');
  const programa = join(pasta, 'realesrgan-ncnn-vulkan');
  await mkdir(join(pasta, 'models'), { recursive: true });
  await writeFile(join(pasta, 'models', 'realesr-animevideov3-x2.param'), '');
  await writeFile(
    programa,
    '#!/bin/sh\nffmpeg -v error -i "$2/quadro.png" -vf scale=iw*2:-1 "$4/quadro.png"\n',
  );
  await chmod(programa, 0o755);
  return { ...MAQUINA, sistema: 'linux', raiz, pacote: null };
}

/** Size and middle pixel (R, G, B) of a JPEG. */
async function ver(foto: Uint8Array): Promise<{ bytes: number; meio: number[] }> {
  const args = ['-v', 'error', '-f', 'mjpeg', '-i', '-', '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-'];
  const pontos = await exec(args, { encoding: 'buffer', input: foto });
  // Half of 2,046,000 bytes is 1,023,000, a multiple of 3, so the slice starts on a pixel's red
  // byte. That pixel opens row 550, which serves because the picture is flat.
  return { bytes: pontos.length, meio: [...pontos.subarray(pontos.length / 2, pontos.length / 2 + 3)] };
}

test('both sides show the colours of the film in a window of the final size', async () => {
  // As screen recorders write it: the numbers of Rec.709 without a label.
  const filme = await midia('tela.mp4', [
    ...['-f', 'lavfi', '-i', 'color=s=1280x720:r=10:d=0.3,format=yuv420p,geq=lum=92:cb=105:cr=190'],
    ...['-c:v', 'libx264', '-crf', '1', '-preset', 'ultrafast'],
  ]);
  const maquina = await comNeural();
  const pedido: PedidoDeComparacao = { arquivo: filme, t: '0.1', resolucao: '1080p', tratamento: null };
  // Read as Rec.709, luma 92 with chroma 105 and 190 gives about 200, 60, 40. Read as Rec.601, red
  // would be near 187, well outside the tolerance of 3.
  const lados: [tratamento: Tratamento | null, cor: number[]][] = [
    [null, [200, 60, 40]],
    [{ ...NEUTRO, neural: 'video' }, [200, 60, 40]],
    // Without saturation ffmpeg's `eq` leaves both colour planes one below their middle.
    [{ ...NEUTRO, nitidez: 0, saturacao: '0' }, [87, 89, 86]],
  ];
  for (const [tratamento, cor] of lados) {
    const { bytes, meio } = await ver(await quadroDeComparacao({ ...pedido, tratamento }, signal, maquina));
    assert.equal(bytes, 620 * 1100 * 3);
    for (const [i, valor] of cor.entries())
      assert.ok(Math.abs(meio[i]! - valor) <= 3, `${meio} instead of ${cor}`);
  }

  // Each entry changes one field of the base request. The comma in `brilho` would begin another
  // filter in ffmpeg's chain, and 50 seconds lies far beyond the film's 0.3.
  const recusados: [Partial<PedidoDeComparacao>, RegExp][] = [
    [{ t: 'x' }, /^t="x" não é um número$/],
    [{ t: 50 }, /^não há nenhum quadro neste ponto$/],
    [{ tratamento: { ...NEUTRO, brilho: '0,hue=h=90' } }, /^brilho=/],
    [
      { tratamento: { ...NEUTRO, neural: 'foto' } },
      /^o modelo neural "foto" não está neste computador — instalados: video$/,
    ],
  ];
  for (const [mudanca, message] of recusados)
    await assert.rejects(quadroDeComparacao({ ...pedido, ...mudanca }, signal, maquina), { message });
  assert.deepEqual(
    (await readdir(tmpdir())).filter((nome) => /^(qb-pv|quobrin-lixo)/.test(nome)),
    [],
  );
});
