// The stand-in for the matte maker, as a program: `recortador.js <frames> <mode> <width> <height>`. What is
// red is the subject. It answers no more than `frames` frames, and reads the rest without an answer.

import { readSync, writeSync } from 'node:fs';

const [maximo = 0, , l = 0, a = 0] = process.argv.slice(2).map(Number);
const quadro = Buffer.alloc(l * a * 4);
const plano = Buffer.alloc(l * a);

for (let lidos = 0; lerQuadro(); lidos++) {
  if (lidos >= maximo) continue;
  for (let i = 0; i < plano.length; i++) plano[i] = quadro[i * 4 + 2]! > 160 ? 255 : 0;
  for (let feito = 0; feito < plano.length; ) feito += writeSync(1, plano, feito);
}

function lerQuadro(): boolean {
  for (let feito = 0; feito < quadro.length; ) {
    const lido = readSync(0, quadro, feito, quadro.length - feito, null);
    if (!lido) return false;
    feito += lido;
  }
  return true;
}
