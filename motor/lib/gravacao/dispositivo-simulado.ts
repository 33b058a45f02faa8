// A program that stands in for a sound card: it writes samples into a named pipe at the pace of the clock,
// so that recording can be tried without a microphone and without another path through the recorder.

import { openSync, readFileSync, writeFileSync } from 'node:fs';
import { setTimeout as esperar } from 'node:timers/promises';
import { iniciadoDireto } from '../sistema/direto.ts';

export type PedidoDePlaca = { perfil: string; atrasoMs?: number; taxa?: number; fifo: string };

type Perfil = {
  canais: number;
  /** Hz by channel; a channel without one is silent. */
  tons: readonly number[];
  /** The peak, with full scale at 1. */
  amplitude: number;
  /** Opens the pipe and never delivers, like a stuck Bluetooth headset. */
  trava?: true;
  /** Seconds after which it ends, like a card whose cable is pulled. */
  dura?: number;
  /** Plays the file that QUOBRIN_FALA_SIMULADA names: mono, as 32-bit floats. */
  fala?: true;
};

const CALADO = { canais: 2, tons: [], amplitude: 0 };

export const PERFIS: ReadonlyMap<string, Perfil> = new Map<string, Perfil>([
  ['tom', { canais: 2, tons: [440, 660], amplitude: 0.25 }],
  ['esquerdo', { canais: 2, tons: [440], amplitude: 0.5 }],
  ['estouro', { canais: 2, tons: [440, 440], amplitude: 2 }],
  ['oito', { canais: 8, tons: [220, 440, 660, 880, 1100, 1320, 1540, 1760], amplitude: 0.25 }],
  ['mudo', CALADO],
  ['travado', { ...CALADO, trava: true }],
  ['morre', { canais: 2, tons: [440, 660], amplitude: 0.25, dura: 1 }],
  ['fala', { ...CALADO, fala: true }],
]);

/** The value of a frame's channel. */
type Sinal = (quadro: number, canal: number) => number;

const PASSO_MS = 10;
const BYTES = 4;

if (iniciadoDireto(import.meta.url)) void tocar(JSON.parse(process.argv[2] ?? '{}'));

async function tocar({ perfil: nome, atrasoMs = 0, taxa: pedida, fifo }: PedidoDePlaca): Promise<void> {
  const perfil = PERFIS.get(nome);
  if (!perfil) {
    console.error(`perfil simulado desconhecido: ${nome}`);
    process.exit(2);
  }
  const taxa = pedida || 48_000;
  // Opening a pipe waits for its reader.
  const cano = openSync(fifo, 'w');
  while (perfil.trava) await esperar(60_000);
  const sinal = perfil.fala ? frase() : tons(perfil, taxa);
  await esperar(atrasoMs);

  const inicio = performance.now();
  const ultimo = (perfil.dura ?? Number.POSITIVE_INFINITY) * taxa;
  for (let escritos = 0; escritos < ultimo; ) {
    await esperar(PASSO_MS);
    const devidos = Math.floor(((performance.now() - inicio) / 1000) * taxa);
    // After a stall it catches up by at most a second at a time.
    const ate = Math.min(devidos, escritos + taxa, ultimo);
    try {
      writeFileSync(cano, quadros(sinal, perfil.canais, escritos, ate));
    } catch {
      // The reader has left, which is the normal end.
      return;
    }
    escritos = ate;
  }
}

function frase(): Sinal {
  let amostras = Buffer.alloc(0);
  try {
    amostras = readFileSync(process.env.QUOBRIN_FALA_SIMULADA ?? '');
  } catch {
    // Without a phrase the card is silent.
  }
  return (quadro) => ((quadro + 1) * BYTES <= amostras.length ? amostras.readFloatLE(quadro * BYTES) : 0);
}

function tons({ tons, amplitude }: Perfil, taxa: number): Sinal {
  return (quadro, canal) => amplitude * Math.sin((2 * Math.PI * (tons[canal] ?? 0) * quadro) / taxa);
}

function quadros(sinal: Sinal, canais: number, de: number, ate: number): Buffer {
  const bytes = Buffer.alloc((ate - de) * canais * BYTES);
  for (let quadro = de, posicao = 0; quadro < ate; quadro++)
    for (let canal = 0; canal < canais; canal++) posicao = bytes.writeFloatLE(sinal(quadro, canal), posicao);
  return bytes;
}
