/*
 * Builds small envelopes by hand and checks what lerOnda and maioresEntre make of them, then the
 * tones from tomDeOnda. The helper can be given another signature or a bucket count that its bytes
 * don't hold, which yields the refused inputs. The expected stretches come from comparing indices
 * alone, so they test the pyramid of levels independently.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { arredondar } from '../../comum/numeros.ts';
import { tomDeOnda } from './cores.ts';
import { lerOnda, maioresEntre } from './onda.ts';

function envelope(baldes: number[][], assinatura = 'QBE1', n = baldes.length): ArrayBuffer {
  const bytes = Buffer.concat([Buffer.from(assinatura), Buffer.alloc(8), Buffer.from([...baldes.flat(), 0])]);
  bytes.writeUInt32LE(n, 4);
  // Copied because a small Buffer may be a view into a larger shared pool, whose whole memory its
  // own buffer would expose.
  return new Uint8Array(bytes).buffer;
}

test('only a whole envelope is a waveform', () => {
  assert.equal(lerOnda(envelope([[1, 2, 3]], 'RIFF')), null);
  assert.equal(lerOnda(envelope([[1, 2, 3]], 'QBE1', 2)), null);
  assert.equal(lerOnda(new ArrayBuffer(1)), null);
});

test('the loudest peak of the file sets its gain, which leaves hiss low', () => {
  // The gain is 0.92 * 255 = 234.6 over the larger of the first two bytes: 234.6 / 13 = 18.05,
  // with the 200 ignored. For 9 it would be 26.07, so the cap of 24 holds; silence counts as 255.
  const casos: [balde: number[], ganho: number][] = [
    [[255, 0, 0], 0.92],
    [[2, 13, 200], 18.05],
    [[9, 0, 0], 24],
    [[0, 0, 0], 0.92],
  ];
  for (const [balde, ganho] of casos)
    assert.equal(arredondar(lerOnda(envelope([[0, 0, 0], [0, 0, 0], balde]))!.ganho, 2), ganho);
});

test('a lone click shows in every stretch that holds it, and in no other', () => {
  // Thirteen buckets halve to 7, 4, 2 and 1, so odd levels with an unpaired last bucket are
  // covered too.
  const N = 13;
  const lido = new Uint8Array(3);
  for (let estalo = 0; estalo < N; estalo++) {
    const onda = lerOnda(
      envelope(Array.from({ length: N }, (_, i) => (i === estalo ? [90, 80, 1] : [1, 1, 7]))),
    )!;
    for (let de = 0; de < N; de++)
      for (let ate = de + 1; ate <= N + 2; ate++) {
        maioresEntre(onda, de, ate, lido, 0);
        // Each byte is maximised separately, so the neighbours' 7 beats the click's 1 unless the
        // stretch, cut at the last bucket, holds the click alone.
        const sozinho = de === estalo && Math.min(ate, N) === de + 1;
        assert.deepEqual([...lido], de <= estalo && estalo < ate ? [90, 80, sozinho ? 1 : 7] : [1, 1, 7]);
      }
  }
});

test('the tone stands out from what it is drawn on', () => {
  const casos: [cor: string | undefined, sombra: number, tom: string][] = [
    [undefined, 0, '#1f3c5a'],
    ['#FFF', 0, '#6b6b6b'],
    ['#000000', 0, '#8c8c8c'],
    ['#4a8fd6', 0.45, '#9fb0c1'],
  ];
  for (const [cor, sombra, tom] of casos) assert.equal(tomDeOnda(cor, sombra), tom);
});
