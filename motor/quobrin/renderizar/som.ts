// The film's sound after its mix: at the loudness asked for, as long as the picture, and encoded.

import type { Montagem } from '../../lib/filme/montagem.ts';
import { argumentosAudio, audioQueCabe } from '../../lib/programas/codecs.ts';
import { decimais, linha } from '../../lib/programas/grafo.ts';
import { acertarVolume } from '../volume.ts';
import { type Andamento, anotarSons } from './anuncios.ts';
import type { Encomenda } from './encomenda.ts';
import { gravarSons } from './lotes.ts';

export type Som = { partes: string[]; rotuloAudio: string | null; audio: string[] };

/** The graph with its sound at the loudness asked for, as long as the picture; and the sound's encoder. */
export async function prepararSom(
  { partes, rotuloAudio, iAudio, entradasDoSom, lotesDeSom, duracaoTotal: duracao }: Montagem,
  { projeto, video }: Encomenda,
  ctx: Andamento,
): Promise<Som> {
  if (video.semAudio || !rotuloAudio) return { partes, rotuloAudio: null, audio: [] };
  const { codecAudio, audio } = projeto;
  const troca = (await audioQueCabe(codecAudio, video.ext)).aviso;
  if (troca) ctx.aviso(`  ⚠️  ${troca}`);
  // Some encoders would choose a rate of their own.
  const argsAudio = [...(await argumentosAudio(codecAudio, video.ext)), '-ar', '48000'];

  await gravarSons(lotesDeSom, ctx, (parte) => anotarSons(parte, projeto));
  const prontas = [...partes];
  let rotulo = rotuloAudio;
  if (audio.normalizar !== null) {
    const som = { entradas: entradasDoSom, partesAudio: partes.slice(iAudio), rotulo, duracao };
    const nivelado = await acertarVolume({ ...som, ...ctx, alvo: audio.normalizar, argsAudio });
    prontas.push(nivelado.parte);
    rotulo = nivelado.rotulo;
  }
  // Bounded, or a graph with transitions would never end.
  prontas.push(linha([rotulo], [`apad=whole_dur=${decimais(duracao, 3)}`], ['audPad']));
  return { partes: prontas, rotuloAudio: 'audPad', audio: argsAudio };
}
