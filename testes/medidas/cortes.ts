// How long the person waits for proposed cuts, and for a plan that holds them.

import { monitorEventLoopDelay } from 'node:perf_hooks';
import * as receitas from '../../motor/lib/agente/receitas.ts';
import { cortarPausas } from '../../motor/lib/analise/cortes.ts';
import { escolherCortes } from '../../motor/lib/analise/cortes-virais/escolher.ts';
import { MEDIDOR, ouvirCom } from '../../motor/lib/analise/medidor.ts';
import { batidas } from '../../motor/lib/clipe/audio.ts';
import { exec } from '../../motor/lib/programas/ff.ts';
import { midia } from '../midia.ts';
import { dizer } from '../palavras.ts';
import { type Medida, mediana, tempo } from './medida.ts';

export const CORTES: readonly Medida[] = [
  {
    nome: 'cortes de pausas em 5 minutos de filme',
    unidade: 'vezes uma leitura do som',
    meta: 7,
    medir: pausas,
  },
  {
    nome: 'planejar 5 minutos de som, rápido',
    unidade: 'vezes uma medição de loudness',
    meta: 4,
    medir: plano,
  },
  { nome: 'cortes virais de 30 s em uma hora de fala', unidade: 'ms', meta: 2000, medir: virais },
  {
    nome: 'maior espera de outro pedido durante as batidas de uma hora',
    unidade: 'ms',
    meta: 100,
    medir: espera,
  },
];

/** Five minutes in which three seconds of sound alternate with one of pause, over the noise of a room. */
function aula(): Promise<string> {
  const fala = '0.3*sin(1400*t)*lt(mod(t,4),3)+0.002*(random(0)-0.5)';
  return midia('aula.mp4', [
    ...['-f', 'lavfi', '-i', 'color=gray:s=640x360:r=30:d=300'],
    ...['-f', 'lavfi', '-i', `aevalsrc='${fala}':s=48000:d=300`],
    ...['-c:v', 'libx264', '-preset', 'ultrafast', '-c:a', 'aac', '-ac', '2'],
  ]);
}

async function pausas(): Promise<number> {
  const caminho = await aula();
  const corte = await tempo('', () => cortarPausas({ caminho })).medir();
  return corte / (await tempo('', () => exec(['-i', caminho, '-vn', '-f', 'null', '-'])).medir());
}

/** All that `planejar` does with `rapido`, against the meter that the networks' loudness is read with. */
async function plano(): Promise<number> {
  const caminho = await aula();
  const planejar = async () => receitas.gerar('aula', await receitas.medir(caminho, { rapido: true }));
  return (
    (await tempo('', planejar).medir()) / (await tempo('', () => exec(ouvirCom(MEDIDOR, caminho))).medir())
  );
}

/** 9,000 words, without the time that hearing them takes. */
function virais(): Promise<number> {
  const frase = 'então a gente abre o projeto e vê a edição inteira aqui.';
  const palavras = dizer(Array(750).fill(frase).join(' '), 0, 0.4, 0.3);
  const curva = Array.from({ length: 36_000 }, (_, i) => ({ t: i / 10, m: -20 + 6 * Math.sin(i / 70) }));
  const procura = { minDur: 29.7, maxDur: 30.3, duracao: 30, quantos: 5 };
  return tempo('', async () => escolherCortes(palavras, curva, procura)).medir();
}

/** The longest that the search for beats holds the loop. */
async function espera(): Promise<number> {
  const bumbo = "aevalsrc='0.8*sin(380*t)*exp(-20*t)':s=8000:d=0.5,aloop=7199:4000";
  const musica = await midia('hora.wav', ['-f', 'lavfi', '-i', bumbo]);
  return mediana(async () => {
    const atrasos = monitorEventLoopDelay();
    atrasos.enable();
    await batidas(musica);
    atrasos.disable();
    return atrasos.max / 1e6;
  });
}
