// Measures the recordings whose sound is treated. The treatment then takes away their own noise, and leaves them as loud as
// they were beside the music.

import { basename, resolve } from 'node:path';
import type { Trecho } from '../../../comum/projeto/tempo.ts';
import { cadeia, type MedidaDaVoz } from '../../lib/clipe/audio-cadeia.ts';
import { temSom } from '../../lib/clipe/filtros.ts';
import { pisoDeRuido } from '../../lib/gravacao/take-ia/ruido.ts';
import { linha, porTrechos, tempo } from '../../lib/programas/grafo.ts';
import { aosPoucos } from '../../lib/sistema/aos-poucos.ts';
import type { Lixo } from '../../lib/sistema/lixo.ts';
import { medirMistura } from '../volume.ts';
import type { Fonte } from './fontes.ts';

/** Seconds. Shorter stretches that the film leaves out are measured along. */
const SALTO = 1;

type Contexto = { lixo: Lixo; aviso: (linha: string) => void; signal?: AbortSignal | undefined };

/** Once for all pieces of a file with one treatment, so that they stay as loud as each other. */
export async function medirVozes(fontes: readonly Fonte[], ctx: Contexto): Promise<void> {
  const juntas = new Map<string, Fonte[]>();
  for (const fonte of fontes) {
    const { clipe, info } = fonte;
    if (!temSom(clipe, info) || !semNivel(clipe.audio).length) continue;
    const chave = JSON.stringify([clipe.caminho, clipe.audio]);
    juntas.set(chave, [...(juntas.get(chave) ?? []), fonte]);
  }
  await aosPoucos([...juntas.values()], 2, async (iguais) => {
    const voz = await medir(iguais, ctx);
    for (const fonte of iguais) fonte.voz = voz;
  });
}

/** What changes the sound itself, without the gain that the person asks for and the ceiling. */
function semNivel(audio: Fonte['clipe']['audio'], voz?: MedidaDaVoz): string[] {
  return cadeia({ ...audio, ganho: 0, limite: 0 }, voz);
}

async function medir(fontes: readonly Fonte[], { lixo, aviso, signal }: Contexto): Promise<MedidaDaVoz> {
  const { caminho, audio } = fontes[0]!.clipe;
  const piso = await pisoDeRuido(caminho).catch(() => null);
  const trechos = tocados(fontes);
  // ffmpeg refuses a sum of hundreds of `between`.
  const usados = porTrechos(
    't',
    trechos.flatMap(({ inicio, fim }) => [
      { ate: tempo(inicio), valor: '0' },
      { ate: tempo(fim), valor: '1' },
    ]),
    '0',
  );
  const lidos = [
    `aselect='${usados}'`,
    'asetpts=N/SR/TB',
    'aformat=sample_rates=48000:channel_layouts=stereo',
  ];
  const som = {
    entradas: ['-i', resolve(caminho)],
    rotulo: 'voz',
    duracao: trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0),
  };
  const grafo = await lixo.temporario('qb-voz', '.txt');
  const ouvir = (tratamento: readonly string[]) =>
    medirMistura(
      { ...som, partesAudio: [linha(['0:a'], [...lidos, ...tratamento], ['voz'])] },
      { grafo, signal },
    );
  const [antes, depois] = [await ouvir([]), await ouvir(semNivel(audio, { piso, reposicao: 0 }))];
  if (!antes || !depois)
    aviso(`  ⚠️  não consegui medir a voz de "${basename(caminho)}": o volume dela pode sair diferente`);
  const soa = antes && depois && Math.min(antes.I, depois.I) > SILENCIO;
  return { piso, reposicao: soa ? antes.I - depois.I : 0 };
}

/** LUFS, of what the meter finds too quiet to count. */
const SILENCIO = -70;

function tocados(fontes: readonly Fonte[]): Trecho[] {
  const juntos: Trecho[] = [];
  for (const { de, ate } of fontes.toSorted((a, b) => a.de - b.de)) {
    const ultimo = juntos.at(-1);
    if (ultimo && de < ultimo.fim + SALTO) ultimo.fim = Math.max(ultimo.fim, ate);
    else juntos.push({ inicio: de, fim: ate });
  }
  return juntos;
}
