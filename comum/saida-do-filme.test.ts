/*
 * Checks that a requested output is honoured, and that the film gives up its network only when the
 * request differs from what that network delivers.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pedirSaida, saidaDoFilme } from './saida-do-filme.ts';

test('what is asked for holds, and what the network gave the film stays with it', () => {
  // The network already gives -14, so the first request keeps the destination.
  const casos: [pedido: Parameters<typeof pedirSaida>[1], destino: string | null, ...saida: unknown[]][] = [
    [{ normalizar: -14 }, 'youtube', 'h264', 'aac320', -14],
    [{ normalizar: -16 }, null, 'h264', 'aac320', -16],
    [{ normalizar: null }, null, 'h264', 'aac320', null],
    [{ codec: 'prores' }, null, 'prores', 'aac320', -14],
  ];
  for (const [pedido, destino, ...saida] of casos) {
    // Made anew for each case, since pedirSaida changes the film itself.
    const filme = { destino: 'youtube', codec: 'h265', codecAudio: 'flac', audio: { normalizar: null } };
    assert.deepEqual(Object.values(saidaDoFilme(filme)), ['h264', 'aac320', -14]);
    pedirSaida(filme, pedido);
    assert.deepEqual([filme.destino, ...Object.values(saidaDoFilme(filme))], [destino, ...saida]);
  }
});
