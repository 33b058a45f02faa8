// The waveform of a media file as numbers, from which the timeline draws it at any zoom: each column holds
// the highest and the lowest peak and the RMS level of its share of the file.
//
// The file format, little-endian: "QBE1", the number of columns (32 bits), the seconds of the media file that
// they share evenly (32-bit float), three bytes a column, and one for what the sound is made of: the timbre's
// index in TIMBRES.

import { open, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { TIMBRES } from '../../../comum/onda.ts';
import { exec } from '../programas/ff.ts';
import { lerComoEsta } from '../programas/leitura.ts';
import { AUDIVEL, emUmCanal, formatoCru, lerNoRelogio } from '../programas/som.ts';
import { pastaTemporaria } from '../sistema/cache.ts';
import { chaveDeCache } from '../sistema/preparados.ts';
import { feitoUmaVez } from '../sistema/uma-vez.ts';
import { timbreDe } from './timbre.ts';

/** A higher number makes every waveform anew. Up to 5 they had the numbers of the proxies. */
const VERSAO_ENVELOPE = 7;
const POR_SEGUNDO_ENVELOPE = 200;
const TETO_ENVELOPE = 120_000;
const TAXA = 48_000;
const BLOCO = 4 * 1024 * 1024;
const CABECALHO = 12;

/** The path of the file's envelope; fails when there is no sound to read. */
export function envelopeEmCache(arquivo: string): Promise<string> {
  return lerComoEsta(arquivo, async () => {
    const chave = chaveDeCache(arquivo, await stat(arquivo), VERSAO_ENVELOPE);
    const alvo = join(await pastaTemporaria('quobrin-ondas'), `${chave}.env`);
    return feitoUmaVez(alvo, (provisorio) => calcularEnvelope(arquivo, provisorio));
  });
}

/** Writes the envelope to `destino`. */
export async function calcularEnvelope(arquivo: string, destino: string): Promise<void> {
  // First `destino` takes all the sound, 350 MB an hour: where a column ends depends on how much there is.
  // At the full rate, since a lower one would soften the transients.
  const saida = [...formatoCru(TAXA), destino];
  const ler = async (filtros: string[]): Promise<Uint8Array> => {
    const leitura = await lerNoRelogio(arquivo, { ateOFim: true, filtros, saida });
    await exec(['-y', '-loglevel', 'error', ...leitura], { timeout: 300_000 });
    return lerDecodificado(destino);
  };
  const ouve = (envelope: Uint8Array) =>
    envelope.subarray(CABECALHO, -1).some((pico) => pico > AUDIVEL * 255);
  await writeFile(destino, await emUmCanal(ler, ouve));
}

async function lerDecodificado(cru: string): Promise<Uint8Array> {
  const aberto = await open(cru);
  try {
    const total = Math.floor((await aberto.stat()).size / 2);
    if (total === 0) throw new Error('sem áudio');
    const colunas = await resumir(total, async (destino) => (await aberto.read(destino)).bytesRead);
    const timbre = await timbreDe(total, (amostras, de) =>
      aberto.read(new Uint8Array(amostras.buffer), 0, amostras.byteLength, 2 * de),
    );
    const cabecalho = Buffer.alloc(CABECALHO);
    cabecalho.write('QBE1', 'latin1');
    cabecalho.writeUInt32LE(colunas.length / 3, 4);
    cabecalho.writeFloatLE(total / TAXA, 8);
    return Buffer.concat([cabecalho, colunas, Buffer.of(TIMBRES.indexOf(timbre))]);
  } finally {
    await aberto.close();
  }
}

/** Writes what comes next at the beginning of `destino`, and tells how many bytes; 0 at the end. */
type Leitor = (destino: Uint8Array) => Promise<number>;

/** The columns for `total` samples of 16 bits, three bytes each. */
export async function resumir(total: number, ler: Leitor): Promise<Uint8Array> {
  const desejadas = Math.round((total / TAXA) * POR_SEGUNDO_ENVELOPE);
  const quantas = Math.max(1, Math.min(TETO_ENVELOPE, total, desejadas));
  const largura = total / quantas;
  const colunas = new Uint8Array(3 * quantas);
  let coluna = 0;
  let lidas = 0;
  let nivel = SILENCIO;
  for await (const amostras of emAmostras(ler)) {
    for (let i = 0; i < amostras.length; ) {
      // From the whole length each time: adding up a rounded width would drift away from the sound.
      const fim = Math.round((coluna + 1) * largura);
      const ate = Math.min(amostras.length, i + fim - lidas);
      nivel = juntar(nivel, amostras, i, ate);
      lidas += ate - i;
      i = ate;
      if (lidas < fim) continue;
      colunas.set(emBytes(nivel), 3 * coluna);
      nivel = SILENCIO;
      coluna += 1;
    }
  }
  return colunas;
}

/** One buffer serves all: each block is gone when the next one comes. */
async function* emAmostras(ler: Leitor): AsyncGenerator<Int16Array> {
  const amostras = new Int16Array(BLOCO / 2);
  const bytes = new Uint8Array(amostras.buffer);
  // A piece may end within a sample: its first byte waits for the other.
  let sobra = 0;
  for (let chegaram = await ler(bytes); chegaram > 0; chegaram = await ler(bytes.subarray(sobra))) {
    const ha = sobra + chegaram;
    yield amostras.subarray(0, ha >> 1);
    sobra = ha & 1;
    if (sobra) bytes[0] = bytes[ha - 1]!;
  }
}

/** Of the samples of one column. */
type Nivel = { maior: number; menor: number; quadrados: number; quantas: number };

const SILENCIO: Nivel = { maior: 0, menor: 0, quadrados: 0, quantas: 0 };

function juntar(nivel: Nivel, amostras: Int16Array, de: number, ate: number): Nivel {
  let { maior, menor, quadrados } = nivel;
  for (let i = de; i < ate; i++) {
    const amostra = amostras[i]!;
    if (amostra > maior) maior = amostra;
    else if (amostra < menor) menor = amostra;
    quadrados += amostra * amostra;
  }
  return { maior, menor, quadrados, quantas: nivel.quantas + ate - de };
}

/** Full scale is 32768: the highest sample stays just below it. */
function emBytes({ maior, menor, quadrados, quantas }: Nivel): number[] {
  const rms = Math.sqrt(quadrados / quantas);
  return [maior, -menor, rms].map((nivel) => Math.round((nivel / 32768) * 255));
}
