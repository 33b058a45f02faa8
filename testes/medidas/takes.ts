// What cleaning and levelling a take costs beyond ffmpeg's own work.

import { monitorEventLoopDelay } from 'node:perf_hooks';
import { tratar } from '../../motor/lib/gravacao/take-ia.ts';
import { exigirPrograma } from '../../motor/lib/sistema/processo.ts';
import { midia } from '../midia.ts';
import { type Medida, tempo } from './medida.ts';

export const TAKES: readonly Medida[] = [
  {
    nome: 'limpar e nivelar um take de um minuto',
    unidade: 'vezes o ffmpeg à mão',
    meta: 1.3,
    medir: contraAMao,
  },
  {
    nome: 'maior espera de outro pedido durante o tratamento de um take',
    unidade: 'ms',
    meta: 100,
    medir: espera,
  },
];

/**
 * The level must match the I=-16 of aMao, or the two would not do the same work.
 */
const PEDIDO = { ruido: 'espectral', nivelar: -16 };

/**
 * A tone of about 223 Hz that sounds for 0.3 s of every half second and slowly swells and fades,
 * over faint noise. The gaps leave the noise alone, and the swell gives the levelling something to
 * even out.
 */
function umMinuto(): Promise<string> {
  const som = '0.3*sin(1400*t)*lt(mod(t,0.5),0.3)*(1+0.3*sin(t/3))+0.006*(random(0)-0.5)';
  return midia('take.wav', ['-f', 'lavfi', '-i', `aevalsrc='${som}':s=48000:d=60`, '-c:a', 'pcm_s24le']);
}

async function contraAMao(): Promise<number> {
  const take = await umMinuto();
  const nosso = await tempo('', () => tratar(take, PEDIDO)).medir();
  return nosso / (await tempo('', () => aMao(take)).medir());
}

/**
 * Four passes, one after the other: statistics of the take, noise removal, loudness of the cleaned
 * sound, and levelling. The third must read the cleaned file, because its figures steer the
 * fourth. Nothing here uses the output of the first pass; it is run for its time.
 */
async function aMao(take: string): Promise<void> {
  const ffmpeg = (entrada: string, filtro: string, ...saida: string[]) =>
    exigirPrograma('ffmpeg', ['-y', '-i', entrada, '-af', filtro, ...saida]);
  const [limpo, nivelador] = [`${take}.limpo.wav`, 'loudnorm=I=-16:TP=-1:LRA=11'];
  await ffmpeg(take, 'astats=measure_perchannel=none', '-f', 'null', '-');
  await ffmpeg(take, 'afftdn=nr=20:nf=-53:rf=-80', '-c:a', 'pcm_s24le', limpo);
  const { stderr } = await ffmpeg(limpo, `${nivelador}:print_format=json`, '-f', 'null', '-');
  // loudnorm prints its figures as JSON on stderr, among ffmpeg's other messages, so the text is
  // cut from the last opening brace to the last closing one.
  const lido = JSON.parse(stderr.slice(stderr.lastIndexOf('{'), stderr.lastIndexOf('}') + 1));
  // Turns what the first loudnorm pass read into options for the second: input_i becomes
  // measured_I, input_thresh becomes measured_thresh.
  const medido = ['I', 'TP', 'LRA', 'thresh'].map(
    (nome) => `measured_${nome}=${lido[`input_${nome.toLowerCase()}`]}`,
  );
  const segunda = [nivelador, ...medido, 'linear=true'].join(':');
  // loudnorm can put out sound at 192 kHz, so the rate is set back to that of the take.
  await ffmpeg(limpo, segunda, '-c:a', 'pcm_s24le', '-ar', '48000', `${take}.nivelado.wav`);
}

async function espera(): Promise<number> {
  const take = await umMinuto();
  // The take is made before the watch begins, so only the treatment is seen. It runs in this
  // process, and whatever blocks the event loop here would hold up another request for as long.
  const atrasos = monitorEventLoopDelay();
  atrasos.enable();
  await tratar(take, { ...PEDIDO, andamento: true });
  atrasos.disable();
  // The histogram is in nanoseconds: 25,000,000 becomes 25 ms.
  return atrasos.max / 1e6;
}
