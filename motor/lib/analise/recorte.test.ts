/*
 * Makes masks end to end from small generated films and photos, with a shell script in the matte
 * maker's place, and reads the result back as pixels. Some tests decode the mask itself; others
 * render a clip with it and look for the background's blue. Finished masks stay in the cache
 * folder under a name made from content and mode, so a case that expects no mask must run before
 * one that makes it, or use another mode. Failed and cancelled runs are also checked for partial
 * files and for programs still alive.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { filmar } from '../../../testes/filme.ts';
import { midia, pastaDeTeste, som, video } from '../../../testes/midia.ts';
import { macCom, recortador, vivosCom } from '../../../testes/nativos.ts';
import { exec } from '../programas/ff.ts';
import * as recorte from './recorte.ts';

/** Red on its left half from the sixth of its ten frames on, and with a sound that goes on for a second more. */
const filme = (): Promise<string> =>
  midia('sujeito.mkv', [
    ...['-f', 'lavfi', '-i', "color=blue:s=64x36:r=10:d=1,drawbox=w=32:c=red:t=fill:enable='gte(n,5)'"],
    ...['-f', 'lavfi', '-i', 'sine=d=2', '-c:v', 'ffv1', '-c:a', 'pcm_s16le'],
  ]);

/** Larger than the pipes hold, so that the decoder is still writing when the matte maker stops. */
const longo = (): Promise<string> => video({ largura: 320, altura: 180, tom: 0 });

/** The left and the right half of each frame. */
async function metades(mascara: string): Promise<number[]> {
  // Nearest-neighbour scaling takes one sample from each half, with no blending across the edge.
  // The mask is grey, so a pixel is one byte and ten frames give twenty numbers.
  const args = ['-v', 'error', '-i', mascara, '-vf', 'scale=2:1:flags=neighbor', '-f', 'rawvideo', '-'];
  return [...(await exec(args, { encoding: 'buffer' }))];
}

/**
 * Throws if the folder does not exist, so it is called after a run that got far enough to create
 * it.
 */
const sobras = (): string[] =>
  readdirSync(recorte.pastaDeRecortes()).filter((nome) => nome.includes('parcial'));

test('a mask has a grey frame for each frame of the picture, and is made once for a content and a mode', async () => {
  const [mac, arquivo] = [macCom(), await filme()];
  mkdirSync(recorte.pastaDeRecortes(), { recursive: true });
  // Planted as if an earlier run had died: gerar must clear it away before it makes the mask,
  // which the check of sobras below confirms.
  writeFileSync(join(recorte.pastaDeRecortes(), `${'a'.repeat(20)}-pessoa.99999999-0.parcial.mkv`), 'morto');
  const passos: number[] = [];
  const feita = await recorte.gerar(arquivo, { aoProgresso: ({ porcento }) => passos.push(porcento) }, mac);
  // Spreading feita into the expected value leaves just the named fields to be compared. The ten
  // frames count as whole although the sound makes the file twice as long, because the decoder's
  // own count goes before the estimate.
  assert.deepEqual(feita, { ...feita, cache: false, quadros: 10, largura: 64, altura: 36, fps: 10 });
  assert.match(basename(feita.mascara), /^[0-9a-f]{20}-pessoa\.mkv$/);
  // Five frames without a subject give ten zeros; the five after them are white on the left and
  // black on the right.
  assert.deepEqual(await metades(feita.mascara), [...Array(10).fill(0), ...Array(5).fill([255, 0]).flat()]);
  // Holds only if the percentages rise without repeats and end in 100: a missing 100 would make
  // the expected list longer.
  assert.deepEqual(
    passos,
    [...new Set([...passos, 100])].sort((a, b) => a - b),
  );
  assert.deepEqual(sobras(), []);

  const copia = join(pastaDeTeste(), 'outro nome.mkv');
  copyFileSync(arquivo, copia);
  assert.equal((await recorte.gerar(copia, {}, mac)).cache, true);
  assert.deepEqual(
    [await recorte.existente(copia), await recorte.existente(copia, 'objeto')],
    [feita.mascara, null],
  );
  // Without a matte maker gerar refuses even a file whose mask is cached, while existente still
  // finds it.
  await assert.rejects(recorte.gerar(copia, {}, macCom({})), { codigo: 'indisponivel' });
  // An emptied file must not pass for a finished mask.
  writeFileSync(feita.mascara, '');
  assert.equal(await recorte.existente(copia), null);
});

test('a film of half the frame rate keeps the same frames of the mask as of the picture', async () => {
  const piscando = "color=blue:s=64x36:r=60:d=0.5,drawbox=c=red:t=fill:enable='mod(n,2)'";
  const caminho = await midia('piscando.mp4', ['-f', 'lavfi', '-i', piscando]);
  const { mascara } = await recorte.gerar(caminho, {}, macCom());
  // The film keeps the even frames, which hold no subject: blue shows under the mask of an odd one.
  for (const reverso of [false, true]) {
    const clipes = [{ caminho, saida: 0.5, reverso, recorte: { mascara } }];
    const { quadros, pixel } = await filmar(
      { fps: 30, trilhas: [{ tipo: 'video', clipes }] },
      { L: 64, A: 36 },
    );
    // Lists the frames in which any channel is bright. With the right mask frames the whole
    // picture is hidden, so the list stays empty.
    const acesos = Array.from({ length: quadros }, (_, n) => n).filter((n) => Math.max(...pixel(n)) > 128);
    assert.deepEqual([quadros, acesos], [15, []], `reverso: ${reverso}`);
  }
});

test('the mask stays on its picture where frames come unevenly or the picture begins late', async () => {
  // The argument extends the filter chain, and passthrough keeps the uneven times that select
  // leaves behind.
  const fontes = (quadros: string): string[] => [
    ...[
      '-f',
      'lavfi',
      '-i',
      `color=blue:s=64x36:r=30:d=1.6,drawbox=c=red:t=fill:enable='mod(n,2)'${quadros}`,
    ],
    ...['-f', 'lavfi', '-i', 'sine=d=1.6', '-fps_mode', 'passthrough', '-preset', 'ultrafast'],
  ];
  // The first drops every fifth frame, the second leaves a gap of four frames inside the clip, and
  // the third is an MPEG-TS whose picture may not start at zero.
  const casos = [
    { nome: 'irregular.mp4', args: fontes(",select='mod(n+1,5)'"), clipe: { entrada: 1.12 } },
    {
      nome: 'pausado.mp4',
      args: fontes(",select='not(between(n,38,41))'"),
      clipe: { entrada: 1.12, reverso: true },
    },
    { nome: 'atrasado.ts', args: [...fontes(''), '-c:v', 'libx264'], clipe: { entrada: 1.12 } },
  ];
  for (const { nome, args, clipe } of casos) {
    const caminho = await midia(nome, args);
    const { mascara, fps } = await recorte.gerar(caminho, {}, macCom());
    // From 1.12 to 1.52 s is 0.4 s, or 12 frames at 30 per second.
    const clipes = [{ caminho, saida: 1.52, ...clipe, recorte: { mascara } }];
    const { quadros, pixel } = await filmar(
      { fps: 30, trilhas: [{ tipo: 'video', clipes }] },
      { L: 64, A: 36 },
    );
    const cores = Array.from({ length: quadros }, (_, n) => pixel(n));
    // Channel 0 is the red of the subject and 2 the blue of the background. Red and blue alternate
    // frame by frame, so a mask that is one frame off would let blue through.
    const com = (canal: number): boolean => cores.some((cor) => cor[canal]! > 128);
    const visto = { fps, quadros, sujeito: com(0), fundo: com(2) };
    // The first film averages about 24 frames per second, yet its mask must run at 30, the rate
    // between its gaps.
    assert.deepEqual(visto, { fps: 30, quadros: 12, sujeito: true, fundo: false }, nome);
  }
});

test('a photo gives one PNG, no larger than a mask may be', async () => {
  const desenho = ['-f', 'lavfi', '-i', 'color=blue:s=2560x90,drawbox=w=1280:c=red:t=fill', '-frames:v', '1'];
  const foto = await midia('foto.png', desenho);
  const feita = await recorte.gerar(foto, { modo: 'objeto' }, macCom());
  // The long side is halved to 1280, which makes the short one 45; it becomes 46 because the sides
  // must be even.
  assert.deepEqual(feita, { ...feita, quadros: 1, largura: 1280, altura: 46, fps: 1 });
  assert.deepEqual(await metades(feita.mascara), [255, 0]);
  assert.match(`${await recorte.existente(foto, 'objeto')}`, /-objeto\.png$/);
});

test('a run that fails or comes short says why, and leaves nothing', async () => {
  const arquivo = await longo();
  const casos: [script: string, codigo: string, message: RegExp][] = [
    [
      'head -c 500000 >/dev/null; printf "a\\nsem\\nmemória\\n" >&2; exit 3',
      'falha',
      /\.mp4" falhou: sem memória$/,
    ],
    ['kill -9 $$', 'falha', /\.mp4" falhou$/],
    [recortador(27), 'incompleto', /\(27 de 30 quadros\)/],
  ];
  for (const [script, codigo, message] of casos) {
    await assert.rejects(recorte.gerar(arquivo, {}, macCom({ recorte: script })), { codigo, message });
    assert.deepEqual([await recorte.existente(arquivo), sobras(), await vivosCom(arquivo)], [null, [], []]);
  }
  // Two frames short of 30 is still accepted, where 27 was not. This comes after the failures
  // because it leaves a finished mask in the cache.
  assert.equal((await recorte.gerar(arquivo, {}, macCom({ recorte: recortador(28) }))).quadros, 28);

  // No machine is passed here or in the next case: the mode and the file are checked before the
  // matte maker is looked for.
  await assert.rejects(recorte.gerar(arquivo, { modo: 'cor' }), { codigo: 'modo' });
  await assert.rejects(recorte.gerar('/nada.mp4'), { codigo: 'arquivo' });
  await assert.rejects(recorte.gerar(await som(), {}, macCom()), { codigo: 'sem-video' });
});

test('a cancel, before the start or halfway, ends all three programs', async () => {
  // The lone byte from echo is less than one plane, so it counts as 0 frames, but that moves the
  // percentage from −1 to 0 and triggers the first progress call. exec puts sleep in the shell's
  // place, so that the kill reaches it.
  const [arquivo, mac] = [await longo(), macCom({ recorte: 'echo; exec sleep 600' })];
  const noMeio = new AbortController();
  for (const sinal of [AbortSignal.abort(), noMeio.signal]) {
    // Mode "rapido" has a mask name of its own, apart from the "pessoa" mask that the test before
    // leaves for this film. The callback aborts just the second signal, as the first is aborted
    // from the start.
    const opcoes = { modo: 'rapido', sinal, aoProgresso: () => sinal === noMeio.signal && noMeio.abort() };
    await assert.rejects(recorte.gerar(arquivo, opcoes, mac), { codigo: 'cancelado' });
    assert.deepEqual(
      [await recorte.existente(arquivo, 'rapido'), sobras(), await vivosCom(arquivo)],
      [null, [], []],
    );
  }
});
