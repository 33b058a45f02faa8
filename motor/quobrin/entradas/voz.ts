// Measures the recordings whose sound is treated. The treatment then takes away their own noise, and leaves them as loud as
// they were beside the music.

import type { Trecho } from '../../../comum/projeto/tempo.ts';
import { medirVolume } from '../../lib/analise/nivelar.ts';
import { cadeia, type MedidaDaVoz } from '../../lib/clipe/audio-cadeia.ts';
import { temSom } from '../../lib/clipe/filtros.ts';
import { pisoDeRuido } from '../../lib/gravacao/take-ia/ruido.ts';
import { tempo } from '../../lib/programas/grafo.ts';
import { aosPoucos } from '../../lib/sistema/aos-poucos.ts';
import type { Fonte } from './fontes.ts';

/** Seconds. Shorter stretches that the film leaves out are measured along. */
const SALTO = 1;

/** Once for all pieces of a file with one treatment, so that they stay as loud as each other. */
export async function medirVozes(fontes: readonly Fonte[], signal?: AbortSignal): Promise<void> {
  const juntas = new Map<string, Fonte[]>();
  for (const fonte of fontes) {
    const { clipe, info } = fonte;
    if (!temSom(clipe, info) || !semNivel(clipe.audio).length) continue;
    const chave = JSON.stringify([clipe.caminho, clipe.audio]);
    juntas.set(chave, [...(juntas.get(chave) ?? []), fonte]);
  }
  await aosPoucos([...juntas.values()], 2, async (iguais) => {
    const voz = await medir(iguais, signal);
    for (const fonte of iguais) fonte.voz = voz;
  });
}

/** What changes the sound itself, without the gain that the person asks for and the ceiling. */
function semNivel(audio: Fonte['clipe']['audio'], voz?: MedidaDaVoz): string[] {
  return cadeia({ ...audio, ganho: 0, limite: 0 }, voz);
}

async function medir(fontes: readonly Fonte[], signal?: AbortSignal): Promise<MedidaDaVoz> {
  const { caminho, audio } = fontes[0]!.clipe;
  const piso = await pisoDeRuido(caminho).catch(() => null);
  const tocado = tocados(fontes).map(({ inicio, fim }) => `between(t,${tempo(inicio)},${tempo(fim)})`);
  const usado = `aselect='${tocado.join('+')}',asetpts=N/SR/TB,aformat=sample_rates=48000:channel_layouts=stereo`;
  const tratado = [usado, ...semNivel(audio, { piso, reposicao: 0 })].join(',');
  const [antes, depois] = [
    await medirVolume(caminho, usado, signal),
    await medirVolume(caminho, tratado, signal),
  ];
  return { piso, reposicao: antes && depois ? antes.I - depois.I : 0 };
}

function tocados(fontes: readonly Fonte[]): Trecho[] {
  const juntos: Trecho[] = [];
  for (const { de, ate } of fontes.toSorted((a, b) => a.de - b.de)) {
    const ultimo = juntos.at(-1);
    if (ultimo && de < ultimo.fim + SALTO) ultimo.fim = Math.max(ultimo.fim, ate);
    else juntos.push({ inicio: de, fim: ate });
  }
  return juntos;
}
