// Tells an agent, as the export dialog tells a person, which struck words are still in the film, and which voice it cuts off.

import {
  duracaoRiscada,
  RISCADAS_NO_FILME,
  sobraDaVoz,
  sonsQueSobram,
  VOZ_FORA_DO_FILME,
} from '../../comum/avisos-do-export.ts';
import type { Clipe, Projeto } from '../../comum/projeto.ts';
import { preencher } from '../../comum/texto.ts';
import { vozOuCancao } from '../../comum/voz-ou-cancao.ts';
import { batidas } from '../../motor/lib/clipe/audio.ts';
import { chamada } from '../chamada.ts';
import { falasConhecidas } from './falas.ts';

export async function avisoDasRiscadas(projeto: Projeto): Promise<string | undefined> {
  const riscados = projeto.trilhas.flatMap(({ clipes }) => clipes.filter(({ textoCortado }) => textoCortado));
  const falas = await falasConhecidas(riscados.map(({ caminho }) => caminho));
  return emSegundos(RISCADAS_NO_FILME, duracaoRiscada(projeto, falas));
}

/** Of these sounds. */
export async function avisoDaSobra(
  projeto: Projeto,
  deles: (som: Clipe) => boolean = () => true,
): Promise<string | undefined> {
  const sons = sonsQueSobram(projeto).filter(deles);
  const falas = await falasConhecidas(sons.map(({ caminho }) => caminho));
  const vozes = new Set<Clipe>();
  for (const som of sons) if (!falas.get(som.caminho) && (await pareceVoz(som))) vozes.add(som);
  const ehVoz = (clipe: Clipe): boolean => vozes.has(clipe);
  return emSegundos(VOZ_FORA_DO_FILME, sobraDaVoz(projeto, sons, { falas, ehVoz }));
}

/** A sound without a beat is taken for one. Of a file that can't be read, nothing is told. */
async function pareceVoz(clipe: Clipe): Promise<boolean> {
  const sabido = vozOuCancao(clipe);
  if (sabido) return sabido === 'voz';
  const { signal } = chamada();
  const medida = await batidas(clipe.caminho, { signal }).catch(() => null);
  return medida?.batidas.length === 0;
}

function emSegundos(frase: string, segundos: number): string | undefined {
  return segundos ? preencher(frase, { segundos: segundos.toFixed(1) }) : undefined;
}
