/*
 * Checks edit proxies by running ffmpeg on small generated media and looking at what comes out, so
 * arguments, file type and cache place are tested together. A source goes through `fazer`, which
 * returns where its copy may lie, and the test then probes or decodes the file there. Other tests
 * need no finished copy: one pins the cache key, one puts a script in ffmpeg's place to make an
 * encoder hang, and one fills a cache folder with dummies to see which are deleted. That last one
 * leaves the configuration changed, so a test added after it would run with its folder and limit.
 */
import assert from 'node:assert/strict';
import { chmod, mkdir, readdir, readFile, stat, utimes, writeFile } from 'node:fs/promises';
import { getPriority } from 'node:os';
import { basename, delimiter, extname, join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { midia, pastaDeTeste, video } from '../../../testes/midia.ts';
import { comPacotesVazios } from '../../../testes/ogg.ts';
import { exec, probe } from '../programas/ff.ts';
import { mudarConfig } from '../sistema/config.ts';
import { chaveDeCache, pastaCacheProxies, podarCacheProxies } from '../sistema/preparados.ts';
import type { JobDeProxy } from './proxies.ts';
import { alvosDoProxy, gerarProxy } from './proxy.ts';

test('a proxy is found by the place, size and time of its source', () => {
  // printf '/m/a.mov|10|1500|v5' | sha1sum
  const chave = '8ba91636165752a27227eb76564949f249a8df52';
  // The time is rounded, 1499.6 to 1500, before it is hashed. Any change to the hashed text, its
  // version included, gives a new key, and copies made under the old one are no longer found.
  assert.equal(chaveDeCache('/m/a.mov', { size: 10, mtimeMs: 1499.6 }), chave);
});

async function fazer(arquivo: string): Promise<{ mp4: string; m4a: string }> {
  const alvos = await alvosDoProxy(arquivo, await stat(arquivo));
  // The key has to come from the same path and stat as the targets, or the copy would land beside
  // the returned paths. Only one of the two will exist, depending on whether the source has a
  // picture.
  await gerarProxy({ chave: alvos.chave, nome: basename(arquivo), arquivo }, () => {}, 0);
  return alvos;
}

/**
 * These containers get codecs of their own; any other extension falls back to nearly lossless
 * H.264. Losses must stay tiny, since the colours are compared to within one step.
 */
const CODECS: { [ext: string]: string[] } = {
  '.avi': ['-c:v', 'mjpeg', '-q:v', '1'],
  '.mkv': ['-c:v', 'ffv1'],
};

/** One colour, R 200, G 60, B 40, as files hold it. */
const laranja = (nome: string, tamanho: string, matriz: string, ...fim: string[]): Promise<string> =>
  midia(nome, [
    ...['-f', 'lavfi', '-i', `color=0xC83C28:s=${tamanho}:r=10:d=0.2`, '-vf'],
    `format=gbrp,scale=flags=accurate_rnd+full_chroma_int:out_color_matrix=${matriz},${fim.join()}`,
    ...(CODECS[extname(nome)] ?? ['-c:v', 'libx264', '-crf', '1', '-preset', 'ultrafast']),
  ]);
/**
 * `setparams` only labels the frames and converts no pixel, so the label can be set apart from the
 * matrix that `scale` really used.
 */
const rotulo = (matriz: string, primarias: string, curva: string): string =>
  `setparams=colorspace=${matriz}:color_primaries=${primarias}:color_trc=${curva}`;
const SEM_ROTULO = rotulo('unknown', 'unknown', 'unknown');

test('every source keeps its colours in the one kind of file that browsers read right', async () => {
  const hlg = rotulo('bt2020nc', 'bt2020', 'arib-std-b67');
  // The width becomes 540 and the height the nearest even number: 720 * 540 / 1280 = 303.75 gives
  // 304, and 240 * 540 / 320 = 405 gives 406. The two sources without a label differ in matrix,
  // yet must end in the same colour.
  const fontes: [arquivo: Promise<string>, tamanho: string][] = [
    [laranja('celular.mp4', '270x480', 'bt2020', 'format=yuv420p10le', hlg), '540x960'],
    [laranja('tela.mp4', '1280x720', 'bt709', 'format=yuv420p', SEM_ROTULO), '540x304'],
    [laranja('antigo.mp4', '320x240', 'bt601', 'format=yuv420p', SEM_ROTULO), '540x406'],
    [laranja('gravado.mkv', '320x240', 'bt601', 'format=bgr0'), '540x406'],
    [laranja('camera.avi', '1280x720', 'bt601:out_range=pc', 'format=yuvj420p'), '540x304'],
  ];
  const conferir = async (fonte: string, tamanho: string): Promise<void> => {
    const { mp4 } = await fazer(fonte);
    const campos = 'stream=width,height,color_range,color_space,color_transfer,color_primaries';
    const texto = await probe(mp4, { campos, como: 'valores' });
    const esperados = [...tamanho.split('x'), 'tv', 'bt709', 'bt709', 'bt709'];
    assert.deepEqual(texto.trim().split(/[\s,]+/), esperados, fonte);
    // The middle 2x2 pixels in yuv420p are six bytes: four of Y, one of U, one of V. Dropping
    // three leaves one of each.
    const ponto = ['-frames:v', '1', '-vf', 'crop=2:2', '-f', 'rawvideo', '-'];
    const yuv = [...(await exec(['-v', 'error', '-i', mp4, ...ponto], { encoding: 'buffer' }))].slice(3);
    // R 200, G 60, B 40 in limited-range BT.709: luma is 88.3 of 255, so Y = 16 + 88.3 * 219 / 255
    // = 92, and the colour differences give U 105 and V 190.
    for (const [i, valor] of [92, 105, 190].entries())
      assert.ok(Math.abs(yuv[i]! - valor) <= 1, `${fonte}: ${yuv}`);
  };
  await Promise.all(fontes.map(async ([fonte, tamanho]) => conferir(await fonte, tamanho)));
});

test('sound without a picture becomes a sound file, whatever its name says', async () => {
  const som = await midia('som.mp4', ['-f', 'lavfi', '-i', 'sine=d=1:r=96000', '-c:a', 'aac']);
  const { m4a, mp4 } = await fazer(som);
  const campos = 'stream=codec_name,channels';
  const texto = await probe(m4a, { campos, como: 'valores' });
  assert.equal(texto.trim(), 'aac,2');
  // With no width in the probe, the job writes to the .m4a path, so nothing may appear at the
  // other one.
  await assert.rejects(stat(mp4), { code: 'ENOENT' });
});

test('a song with a cover keeps both', async () => {
  const entradas = ['-f', 'lavfi', '-i', 'sine=d=1', '-f', 'lavfi', '-i', 'color=red:s=64x64:d=0.04'];
  // `attached_pic` marks the picture as a cover. The proxy has to clear that mark, because an MP4
  // can't hold an H.264 cover.
  const capa = ['-map', '0', '-map', '1', '-c:v', 'mjpeg', '-disposition:v', 'attached_pic'];
  const { mp4 } = await fazer(await midia('musica.m4a', [...entradas, ...capa]));
  const campos = 'stream=codec_name,width';
  const texto = await probe(mp4, { campos, como: 'valores' });
  assert.deepEqual(texto.trim().split(/\s+/), ['h264,540', 'aac']);
});

test('a picture is black where it is see-through, whatever colour lies there', async () => {
  // Alpha is 0 in the left 32 columns and 255 in the rest, while the hidden pixels stay white:
  // without premultiplying, the left half would come out white.
  const furada = "color=white:s=64x64,format=rgba,geq=r='r(X,Y)':a='255*gte(X,32)'";
  for (const [nome, ...codec] of [
    ['logo.png'],
    ['logo.webp', '-c:v', 'libwebp'],
    ['titulo.webm', '-pix_fmt', 'yuva420p'],
  ] as const) {
    const args = ['-f', 'lavfi', '-i', furada, '-frames:v', '1', ...codec];
    const { mp4 } = await fazer(await midia(nome, args));
    // Area scaling to two points averages each half into one grey byte.
    const pontos = ['-vf', 'scale=2:1:flags=area', '-pix_fmt', 'gray', '-f', 'rawvideo', '-'];
    // The defaults are the wrong way round on purpose: if ffmpeg gives no bytes, the check fails.
    const [furo = 255, resto = 0] = await exec(['-v', 'error', '-i', mp4, ...pontos], {
      encoding: 'buffer',
    });
    assert.ok(furo < 20 && resto > 235, `${nome}: ${furo}, ${resto}`);
  }
});

test('a recording whose sound is mostly empty packets keeps its picture and its sound', async () => {
  const args = ['-f', 'lavfi', '-i', 'testsrc2=s=64x64:r=30:d=2', '-f', 'lavfi', '-i', 'sine=d=2'];
  const { mp4 } = await fazer(await comPacotesVazios('tela.ogv', args));
  const texto = await probe(mp4, { campos: 'stream=codec_type,nb_frames', como: 'valores' });
  const [quadros, pacotes] = texto
    .trim()
    .split('\n')
    .map((linha) => Number(linha.split(',')[1]));
  // 30 frames a second for two seconds: none may be lost along with the empty packets.
  assert.equal(quadros, 60);
  // Two seconds of 44,100 samples each, in packets of 1024.
  assert.ok(Math.abs(pacotes! - 88) < 3, texto);
});

test('an encoder that gets stuck is ended, and nothing is left of its work', async (t) => {
  const arquivo = await video();
  const { chave } = await alvosDoProxy(arquivo, await stat(arquivo));
  const job: JobDeProxy = { chave, nome: 'clipe.mp4', arquivo };
  const pasta = join(pastaDeTeste(), 'preso');
  // The loop leaves the last argument, the output path, in `saida`. The script writes its process
  // id there before it reports progress, so the file can be read once progress arrives. `exec`
  // keeps that id for the sleeping process, which is the one to be killed.
  const programa =
    '#!/bin/sh\nfor saida; do :; done\necho $$ > "$saida"\necho sei la >&2\necho out_time_us=500000\nexec sleep 61\n';
  await mkdir(pasta);
  await writeFile(join(pasta, 'ffmpeg'), programa);
  await chmod(join(pasta, 'ffmpeg'), 0o755);
  const caminhos = process.env.PATH;
  // The folder holds nothing but `ffmpeg`, so other programs are still found further along.
  process.env.PATH = pasta + delimiter + caminhos;
  t.after(() => {
    process.env.PATH = caminhos;
  });
  // Must come before the job starts, or its deadline would run on the real clock. Other timers
  // stay real.
  t.mock.timers.enable({ apis: ['setInterval'] });
  const dito = t.mock.method(console, 'error', () => {});

  const antes = await readdir(await pastaCacheProxies());
  let fim: Promise<unknown> | undefined;
  const progresso = await esperar(
    'the first progress',
    new Promise((resolver) => {
      // `resolver` serves as the progress callback, so the first report ends the wait while the
      // job goes on. Priority 1 makes it a job done in advance, which yields the processor.
      fim = gerarProxy(job, resolver, 1);
    }),
  );
  // 500,000 microseconds are half of a clip of one second.
  assert.equal(progresso, 0.5);
  const parcial = (await readdir(await pastaCacheProxies())).find((nome) => nome.startsWith(chave));
  const pid = Number(await readFile(join(await pastaCacheProxies(), parcial!), 'utf8'));
  // On Unix, below normal is a nice value of 10.
  assert.equal(getPriority(pid), 10);
  // Exactly the ten minutes without progress after which the encoder is killed.
  t.mock.timers.tick(600_000);
  await assert.rejects(esperar('the stalled job to be ended', fim!), {
    message: 'o ffmpeg não conseguiu gerar a prévia de clipe.mp4',
  });
  assert.deepEqual(dito.mock.calls.at(-1)?.arguments, ['proxy falhou (clipe.mp4): sei la\n']);
  // The partial file, seen above under the job's key, has to be gone after the failure.
  assert.deepEqual(await readdir(await pastaCacheProxies()), antes);

  await assert.rejects(
    gerarProxy({ ...job, arquivo: `${arquivo}x` }, () => {}, 0),
    {
      message: 'o arquivo não existe mais',
    },
  );
});

test('what was used longest ago goes first, and only as much as must', async () => {
  const pastaCache = join(pastaDeTeste(), 'prévias');
  // Forty hexadecimal digits, the shape of a real key; the pruning passes over other names.
  const proxy = (letra: string): string => `${letra.repeat(40)}.mp4`;
  const restam = async (limiteCacheMB: unknown, tamanhos: { [letra: string]: number }): Promise<string> => {
    await mkdir(pastaCache, { recursive: true });
    // The spaces around the path check that it is trimmed.
    await mudarConfig({ pastaCache: ` ${pastaCache} `, limiteCacheMB });
    for (const [i, [letra, bytes]] of Object.entries(tamanhos).entries()) {
      await writeFile(join(pastaCache, proxy(letra)), Buffer.alloc(bytes));
      // The newest file is the one used longest ago.
      await utimes(join(pastaCache, proxy(letra)), 1000 + i, 9000 - i);
    }
    await podarCacheProxies();
    return (await readdir(pastaCache)).map((nome) => nome.replace(/^(\w)\1{39}\.mp4$/, '$1')).join();
  };
  await mkdir(pastaCache);
  // Twice the limit used below, but not named like a proxy: it neither counts nor gets deleted.
  await writeFile(join(pastaCache, 'ferias.mp4'), Buffer.alloc(2_000_000));
  const quatro = { c: 300_000, a: 300_000, d: 300_000, b: 300_000 };
  // Zero means no limit, and the text '1' in the next case isn't taken as a number, so all four
  // stay both times.
  assert.equal(await restam(0, quatro), 'a,b,c,d,ferias.mp4');
  assert.equal(await restam('1', quatro), 'a,b,c,d,ferias.mp4');
  // 1,200,000 bytes are too many; without `c`, the first in the list and so the longest unused,
  // 900,000 fit.
  assert.equal(await restam(1, quatro), 'a,b,d,ferias.mp4');
  // `e` was used last and stays, though it exceeds the limit alone; the three small ones go first.
  assert.equal(await restam(1, { a: 10, b: 10, d: 10, e: 5_000_000 }), 'e,ferias.mp4');
});
