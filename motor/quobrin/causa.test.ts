/*
 * Compares the whole answer of `causaDoFfmpeg`, order included, for output with a cause amid noise
 * and for output without one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { causaDoFfmpeg } from './causa.ts';

test('the cause is found above the lines that only tell the end, with what to do about it', () => {
  const stderr = `
frame=   12 fps=0.0 q=-0.0 size=       0kB
out_time_ms=400000
stream_0_0_q=-0.0
[h264_videotoolbox @ 0x14f704080] [enc:h264] Cannot create compression session: -12903
[h264_videotoolbox @ 0x14f70aa00] [enc:h264] Cannot create compression session: -12903
Stream mapping:
[vost#0:0 @ 0x600] Task finished with error code: -22 (Invalid argument)
[vost#0:0 @ 0x600] Terminating thread with return code -22 (Invalid argument)
`;
  // Both session lines become one once their tags, which differ in the address, are gone. "Invalid
  // argument" would count as a cause too, but its lines open with an `ENCERRAMENTO` phrase.
  assert.deepEqual(causaDoFfmpeg(stderr, '8192×3432 h264').split('\n'), [
    'Cannot create compression session: -12903',
    'dica: o codificador de hardware recusou 8192×3432 h264 — tente outro codec (--codec=h265) ou uma resolução menor',
  ]);
});

test('without a telling line the first ones stand, five at most', () => {
  // The sixth line is cut, yet its hint appears: hints are sought in all lines.
  const linhas = ['a', 'b', 'c', 'd', 'e', 'f: Resource temporarily unavailable'];
  assert.deepEqual(causaDoFfmpeg(linhas.join('\r\n')).split('\n'), [
    ...['a', 'b', 'c', 'd', 'e'],
    'dica: faltou memória/threads — feche outros programas ou reduza a resolução',
  ]);
});
