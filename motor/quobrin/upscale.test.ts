import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { chmod, mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../testes/esperar.ts';
import { midia, pastaDeTeste, video } from '../../testes/midia.ts';
import { exec, probe } from '../lib/programas/ff.ts';
import { disponivel } from '../lib/programas/neural.ts';
import { MAQUINA, type Maquina } from '../lib/sistema/plataforma.ts';
import { bytesNecessarios, filtrosDeAcabamento, filtrosDePreparo, upscaleNeural } from './upscale.ts';

/** A machine whose upscaler is this script; it gets -i, the frames, -o, the enlarged ones, -n, the model … */
async function comPrograma(nome: string, script: string): Promise<Maquina> {
  const raiz = join(pastaDeTeste(), nome);
  const pasta = join(raiz, 'ferramentas', 'bin');
  await mkdir(join(pasta, 'models'), { recursive: true });
  await writeFile(join(pasta, 'models', 'realesr-animevideov3-x2.param'), '');
  await writeFile(join(pasta, 'realesrgan-ncnn-vulkan'), `#!/bin/sh\n${script}\n`);
  await chmod(join(pasta, 'realesrgan-ncnn-vulkan'), 0o755);
  return { ...MAQUINA, sistema: 'linux', raiz, pacote: null };
}

const AMPLIA = 'ffmpeg -v error -i "$2/%06d.png" -vf "scale=iw*$8:-1" "$4/%06d.png"';

const restos = async (): Promise<string[]> =>
  (await readdir(tmpdir())).filter((nome) => /^(qb|quobrin)-neural/.test(nome));

/** The middle pixel at `t`, as the file holds it: Y, U, V. */
async function meio(arquivo: string, t: number): Promise<number[]> {
  const saida = ['-frames:v', '1', '-vf', 'crop=2:2', '-pix_fmt', 'yuv420p', '-f', 'rawvideo', '-'];
  const bytes = await exec(['-v', 'error', '-ss', String(t), '-i', arquivo, ...saida], {
    encoding: 'buffer',
  });
  return [...bytes.subarray(3)];
}

/** Half a second of red at 30 frames a second, then blue at 6: phones and screen recorders write such files. */
const desigual = (): Promise<string> =>
  midia('desigual.mp4', [
    ...['-f', 'lavfi', '-i', 'color=0xB04040:s=64x96:r=30:d=1', '-vf'],
    "drawbox=color=0x4040B0:t=fill:enable='gte(t,0.5)',select='lt(t,0.5)+not(mod(n,5))'," +
      'setparams=colorspace=bt709:color_primaries=bt709:color_trc=bt709:range=tv',
    ...['-fps_mode', 'vfr', '-c:v', 'libx264', '-crf', '5', '-pix_fmt', 'yuv420p'],
  ]);

test('an enlarged clip has the size asked for, and the colours and times of its source', async () => {
  const maquina = await comPrograma('amplia', AMPLIA);
  const origem = await desigual();
  const { saida, base, frames } = await upscaleNeural(origem, 180, 270, 'video', {}, maquina);
  const campos = 'stream=width,height,nb_frames,color_space,color_primaries,color_transfer';
  const texto = await probe(saida, { campos, como: 'valores' });
  assert.deepEqual(texto.trim().split(/[\s,]+/), ['180', '270', 'bt709', 'bt709', 'bt709', `${frames}`]);
  for (const t of [0.4, 0.6]) {
    const [antes, depois] = await Promise.all([meio(origem, t), meio(saida, t)]);
    for (const [i, valor] of antes.entries())
      assert.ok(Math.abs(valor - depois[i]!) <= 2, `${t} s: ${antes} became ${depois}`);
  }
  assert.deepEqual(await restos(), [basename(base)]);
  // The frames of one clip don't take the room of the next.
  assert.deepEqual(await readdir(base), [basename(saida)]);
  await rm(base, { recursive: true });
});

test('the real program enlarges a piece of a clip', async (t) => {
  if (!disponivel()) return t.skip('Real-ESRGAN is not installed: ./ferramentas/instalar-neural.sh');
  const origem = await video({ largura: 64, altura: 96, fps: 25, imagem: 'color=0x80A060', tom: 0 });
  const pedido = { entrada: 0.2, duracao: 0.2 };
  const { saida, base, frames } = await upscaleNeural(origem, 128, 192, 'video', pedido);
  assert.equal(frames, 5);
  const [antes, depois] = await Promise.all([meio(origem, 0.2), meio(saida, 0.1)]);
  for (const [i, valor] of antes.entries())
    assert.ok(Math.abs(valor - depois[i]!) <= 6, `${antes} became ${depois}`);
  await rm(base, { recursive: true });
});

test('a run that fails or is cancelled leaves neither frames nor a lock', async () => {
  const origem = await desigual();
  const casos: [nome: string, script: string, RegExp][] = [
    ['falha', 'echo no gpu >&2; exit 1', /^o realesrgan falhou: no gpu$/],
    // It ends well also when single images fail.
    ['parcial', 'cp "$2/000001.png" "$4"', /^o upscale neural parou no meio: ampliou 1 de \d+ quadros$/],
  ];
  for (const [nome, script, message] of casos) {
    const maquina = await comPrograma(nome, script);
    await assert.rejects(upscaleNeural(origem, 180, 270, 'video', {}, maquina), { message });
  }
  const marca = join(pastaDeTeste(), 'comecou');
  const maquina = await comPrograma('eterno', `touch "$4/000001.png" "${marca}"; exec sleep 60`);
  const cancelar = new AbortController();
  const upscale = upscaleNeural(origem, 180, 270, 'video', { signal: cancelar.signal }, maquina);
  await esperar('the upscaler to start', () => existsSync(marca));
  cancelar.abort();
  await esperar('the cancelled run to end', assert.rejects(upscale));
  await assert.rejects(upscaleNeural(origem, 180, 270, 'video', { entrada: 5 }, maquina), {
    message: /^não há nenhum quadro para ampliar neste trecho de "\d+-desigual\.mp4"$/,
  });
  assert.deepEqual(await restos(), []);
});

test('what can not be done is refused before the first frame', async () => {
  const maquina = await comPrograma('recusa', 'exit 1');
  const origem = await desigual();
  await assert.rejects(
    upscaleNeural(origem, 180, 270, 'foto', {}, maquina),
    /^Error: o modelo neural "foto" não está neste computador — instalados: video$/,
  );
  await assert.rejects(upscaleNeural(origem, 180, 270, 'video', {}, { ...maquina, raiz: '/nada' }), {
    message:
      'o upscale neural não está disponível nesta máquina.\nem desenvolvimento, rode: ./ferramentas/instalar-neural.sh',
  });
  await assert.rejects(upscaleNeural(origem, 180, 270, 'video', { duracao: 1e9, fps: 30 }, maquina), {
    semEspaco: true,
    message:
      /^não há espaço em disco para o upscale neural: ele despeja os quadros em ".+" e precisa de uns 5529600\.5 GB livres \(há \d+\.\d GB\)\. Libere espaço ou amplie um trecho menor\. Nada foi gerado\.$/,
  });
  assert.deepEqual(await restos(), []);
});

test('the room for the frames follows the larger of the two enlargements', () => {
  const trecho = { taxa: 30, segundos: 10, pixels: 640 * 360 };
  assert.equal(bytesNecessarios(trecho, 1920 * 1080, 2), 2_573_600_000);
  assert.equal(bytesNecessarios(trecho, 640 * 360, 4), 4_025_120_000);
});

test('strengths decide which filters run before and after the network', () => {
  const trecho = { taxa: 25, segundos: 2 };
  const preparos: [number, typeof trecho, string][] = [
    [1, trecho, 'hqdn3d=1.5:1.2:4.0:3.5'],
    [0.5, trecho, 'hqdn3d=0.8:0.6:2.0:1.8'],
    [0, trecho, 'null'],
    [1, { taxa: 25, segundos: 0.1 }, 'null'],
  ];
  for (const [denoise, pedaco, filtro] of preparos)
    assert.ok(filtrosDePreparo(denoise, pedaco).startsWith(`${filtro},fps=25,`));
  const ultimo = (nitidez: number, grao: number): string | undefined =>
    filtrosDeAcabamento(8, 6, 'yuv420p', { nitidez, grao }).at(-1);
  assert.equal(ultimo(0, 0), 'crop=8:6');
  assert.equal(ultimo(0.25, 0), 'unsharp=3:3:0.25:3:3:0.0');
  assert.equal(ultimo(0.25, 0.5), 'noise=alls=6:allf=t+u:all_seed=20260821');
});
