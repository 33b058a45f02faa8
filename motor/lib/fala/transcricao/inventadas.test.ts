import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ditoPorAlguem } from './inventadas.ts';

/** A sentence of words that last half a second, and the moments of whisper's attention. */
const frase = (texto: string, ...instantes: number[]) => ({
  tokens: texto.split(' ').map((palavra, i) => ({
    ...{ text: ` ${palavra}`, offsets: { from: i * 500, to: i * 500 + 500 }, p: 0.9 },
    t_dtw: instantes[i] ?? instantes.at(-1) ?? -1,
  })),
});

/** Five seconds: so many steps of voice, then so many of silence, and so on. */
const som = (voz: number, silencio: number) =>
  Uint8Array.from({ length: 250 }, (_, i) => (i % (voz + silencio) < voz ? 1 : 0));

test('a sentence is said by nobody where no voice is, or where it fits neither its moments nor the sound', () => {
  const fala = som(30, 5);
  const casos: [porque: string, dito: boolean, voz: Uint8Array, ReturnType<typeof frase>][] = [
    ['speech', true, fala, frase('hoje eu fiz um bolo', 40, 90, 140, 190, 240)],
    ['typing', false, som(3, 5), frase('one two three four four', 40, 90, 140, 190, 240)],
    ['silence', false, som(0, 5), frase('Obrigado!', 40)],
    ['a tune', false, som(20, 10), frase('thank you for watching this', 40)],
    ['misheard speech', true, fala, frase('thank you for watching this', 40)],
    // The plain times lie in the pause before it.
    [
      'a short answer',
      true,
      Uint8Array.from({ length: 250 }, (_, i) => (i > 200 ? 1 : 0)),
      frase('Sim.', 440),
    ],
    ['no words', true, som(0, 5), frase('...', 40)],
  ];
  for (const [porque, dito, voz, segmento] of casos) assert.equal(ditoPorAlguem(segmento, voz), dito, porque);
});
