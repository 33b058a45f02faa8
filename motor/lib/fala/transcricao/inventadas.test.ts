import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ditoPorAlguem } from './inventadas.ts';

/** A sentence of words that last half a second, and the moments of whisper's attention. */
const frase = (texto: string, ...instantes: number[]) => ({
  tokens: texto.split(' ').map((palavra, i) => ({
    text: ` ${palavra}`,
    offsets: { from: i * 500, to: i * 500 + 500 },
    p: 0.9,
    t_dtw: instantes[i] ?? instantes.at(-1) ?? -1,
  })),
});

/** Five seconds of sound that stands out by so many dB for `passos` in turn with as many of `silencio`. */
const som = (relevo: number, passos: number, silencio: number) =>
  Uint8Array.from({ length: 250 }, (_, i) => (i % (passos + silencio) < passos ? relevo : 0));

test('a sentence is said by nobody where no voice is, or where it belongs neither to its moments nor to speech', () => {
  const casos: [porque: string, dito: boolean, voz: Uint8Array, ReturnType<typeof frase>][] = [
    ['speech', true, som(40, 30, 30), frase('hoje eu fiz um bolo', 40, 90, 140, 190, 240)],
    ['typing', false, som(30, 3, 5), frase('one two three four four', 40, 90, 140, 190, 240)],
    ['silence', false, som(0, 1, 1), frase('Obrigado!', 40)],
    ['a tune', false, som(15, 20, 10), frase('thank you for watching this', 40)],
    ['misheard speech', true, som(40, 30, 30), frase('thank you for watching this', 40)],
    // The plain times lie in the pause before it.
    ['a short answer', true, som(0, 200, 50).fill(30, 200), frase('Sim.', 440)],
  ];
  for (const [porque, dito, voz, segmento] of casos) assert.equal(ditoPorAlguem(segmento, voz), dito, porque);
});
