import assert from 'node:assert/strict';
import { test } from 'node:test';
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
