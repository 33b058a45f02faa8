/*
 * Checks the ffmpeg arguments as text, for the channel chain and the options of each input, and
 * then by running them. The last test swaps the capture device in a take's command for a file with
 * prepared timestamps, and counts the samples in the WAV that comes out.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste } from '../../../../testes/midia.ts';
import { exec } from '../../programas/ff.ts';
import { argumentosDoTake, cadeiaDeCanais } from './argumentos.ts';

test('no channel is dropped or left silent by chance', () => {
  for (const [canais, canal, disponiveis, cadeia] of [
    [2, 3, 8, 'pan=stereo|c0=c2|c1=c2'],
    [1, 3, 8, 'pan=mono|c0=c2'],
    [1, null, 2, 'pan=mono|c0=0.5*c0+0.5*c1'],
    [1, null, 1, 'pan=mono|c0=c0'],
    [2, null, 8, 'pan=stereo|c0=c0|c1=c1'],
    [2, null, 1, 'pan=stereo|c0=c0|c1=c0'],
  ] as const)
    assert.equal(cadeiaDeCanais(canais, canal, disponiveis), cadeia);
});

test('DirectShow is asked for the format of the take, and avfoundation for nothing that it would refuse', () => {
  // The take has one channel, yet all 8 are requested, since the filter picks the third
  // afterwards.
  const op = { taxa: 96_000, bits: 24, canais: 1, canal: 3, canaisDisponiveis: 8, ate: 0 } as const;
  for (const [formato, entrada, esperado] of [
    ['avfoundation', ':2', 'info -f avfoundation -i :2 '],
    [
      'dshow',
      'audio=Mesa',
      'info -f dshow -audio_buffer_size 50 -sample_rate 96000 -channels 8 -i audio=Mesa ',
    ],
  ] as const) {
    const comando = argumentosDoTake({ ...op, abrir: { formato, entrada, nome: '' } }, 'a.wav').join(' ');
    assert.ok(comando.includes(esperado), comando);
  }
});

test('what follows a lost buffer on a Mac stays where it was, and a wrong timestamp moves nothing', async () => {
  // A beep at 0.8 s of 0.9, from a microphone whose first timestamp isn't zero.
  const som = "aevalsrc='0.5*gte(t,0.8)':s=48000:n=512:d=0.9";
  // Each row gives a clock, the buffers that arrive and where the beep must start. A buffer has
  // 512 samples: a clock 1% slow or fast shifts each by about 5, far below the 256 that count as a
  // hole, while a jump of 3600 s runs ahead of real time.
  const casos = [
    ['inteiro', 'PTS', '1', 0.8],
    ['furado', 'PTS+96000', 'not(between(t,0.2,0.5)+eq(mod(n,20),9))', 0.8],
    ['relogio', 'PTS*1.01', '1', 0.8],
    ['errado', 'PTS+gt(T,0.4)*3600/TB', '1', 0.8],
  ] as const;
  const op = { taxa: 48_000, bits: 32, canais: 1, canal: null, canaisDisponiveis: 1, ate: 0 } as const;
  for (const [nome, relogio, chega, esperado] of casos) {
    const filtros = `aselect='${chega}',asetpts='${relogio}'`;
    const fonte = await midia(`${nome}.nut`, ['-f', 'lavfi', '-i', som, '-af', filtros, '-c:a', 'pcm_f32le']);
    const arquivo = join(pastaDeTeste(), `${nome}.wav`);
    const abrir = { formato: 'avfoundation', entrada: ':0', nome: '' } as const;
    const comando = argumentosDoTake({ ...op, abrir }, arquivo);
    // Replaces the four entries "-f avfoundation -i :0" with the file; the filters stay those of a
    // Mac take.
    comando.splice(comando.indexOf('-f'), 4, '-i', fonte);
    await exec(comando);
    const wav = readFileSync(arquivo);
    // Skips the "data" tag and its size, 4 bytes each.
    const amostras = new Float32Array(new Uint8Array(wav.subarray(wav.indexOf('data') + 8)).buffer);
    // 0.9 s at 48,000 is 43,200 samples, and the beep starts at sample 38,400.
    assert.deepEqual(
      [amostras.findIndex((valor) => valor > 0) / 48_000, amostras.length],
      [esperado, 43_200],
      nome,
    );
  }
});
