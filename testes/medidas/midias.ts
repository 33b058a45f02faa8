// What the media browser and the timeline wait for.

import { link, mkdir, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { calcularEnvelope } from '../../motor/lib/mesa/envelope-de-som.ts';
import { exec } from '../../motor/lib/programas/ff.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midia, pastaDeTeste, video } from '../midia.ts';
import { type Medida, tempo } from './medida.ts';
import { baixar, subir } from './motor.ts';

/**
 * Times the engine's answers for a folder with this many films: the listing, thumbnails, strip
 * frames and waveforms. Each of these measures starts its own engine, but the folder is made once
 * and shared. The hour-long waveform is different: it calls the motor's function directly and is
 * given as a ratio to plain decoding, not as a time.
 */
const QUANTAS = 500;

export const MIDIAS: readonly Medida[] = [
  espera(`listar ${QUANTAS} mídias conhecidas`, 50, (pasta) => `listar?dir=${pasta}`),
  espera(
    `listar ${QUANTAS} mídias novas, sem esperar por elas`,
    50,
    (pasta) => `listar?parcial=1&dir=${pasta}`,
    { depois: renovar },
  ),
  espera('cada miniatura já feita, de 100', 5, (pasta) => `thumb?f=${pasta}/0.mp4`, { vezes: 100 }),
  espera('cada quadro da tira já feito, de 100', 5, (pasta) => `thumb-em?t=0.5&f=${pasta}/0.mp4`, {
    vezes: 100,
  }),
  espera('cada forma de onda já feita, de 100', 5, (pasta) => `envelope?f=${pasta}/0.mp4`, { vezes: 100 }),
  { nome: 'forma de onda de uma hora', unidade: 'vezes a decodificação', meta: 1.5, medir: ondaDeUmaHora },
];

/** With `vezes` it asks that often, one after the other, as a folder full of media does. */
function espera(
  nome: string,
  meta: number,
  rota: (pasta: string) => string,
  { vezes = 1, depois }: { vezes?: number; depois?: () => Promise<void> } = {},
): Medida {
  const medir = async (): Promise<number> => {
    const motor = await subir();
    const caminho = `/api/${rota(encodeURIComponent(await pastaCheia()))}`;
    const pedir = async (): Promise<void> => {
      for (let vez = 0; vez < vezes; vez++) await baixar(motor.porta, caminho);
    };
    // `tempo` serves only as the clock here. It calls `depois` after each pass, the warm-up
    // included, so with `renovar` the films are changed again before every timed listing.
    const valor = await esperar(`the answers to ${caminho}`, tempo(nome, pedir, depois).medir(), PRAZO_LONGO);
    await motor.parar();
    // From the whole pass to one question: 100 thumbnails in 500 ms are 5 ms each.
    return valor / vezes;
  };
  return { nome, unidade: 'ms', meta, medir };
}

let cheia: Promise<string> | undefined;

/** One film under many names. */
function pastaCheia(): Promise<string> {
  // Keeps the promise, not the path, so callers that come while the folder is being filled wait
  // for the same work. Filling it twice would fail, since `link` refuses a name that exists.
  cheia ??= (async () => {
    const pasta = join(pastaDeTeste(), 'pessoas', 'teste', 'Downloads', 'cheia');
    await mkdir(pasta, { recursive: true });
    const filme = await video();
    await Promise.all(Array.from({ length: QUANTAS }, (_, i) => link(filme, join(pasta, `${i}.mp4`))));
    return pasta;
  })();
  return cheia;
}

let idade = 0;

/** Of one name and thereby of all: none is known any more. */
async function renovar(): Promise<void> {
  // Must grow each time: an unchanged modification time would leave the files looking the same as
  // before. Hard links share one file's times, so touching the original ages every name in the
  // folder.
  idade += 1;
  await utimes(await video(), idade, idade);
}

async function ondaDeUmaHora(): Promise<number> {
  const minuto = await midia('minuto.m4a', ['-f', 'lavfi', '-i', 'anoisesrc=a=0.3:r=48000:d=60', '-ac', '2']);
  // The minute plays once and is repeated 59 times, which makes 60 minutes. Copying the stream
  // avoids encoding it again.
  const hora = await midia('hora.m4a', ['-stream_loop', '59', '-i', minuto, '-c', 'copy']);
  const onda = await tempo('', () => calcularEnvelope(hora, `${hora}.env`)).medir();
  // Dividing by the time to decode the same file takes much of the machine's speed out of the
  // figure: 6 s against 4 s gives 1.5.
  return onda / (await tempo('', () => exec(['-v', 'error', '-i', hora, '-f', 'null', '-'])).medir());
}
