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
import { falasConhecidas } from './falas.ts';
import { vozesECancoes } from './ondas.ts';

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
  return emSegundos(
    VOZ_FORA_DO_FILME,
    sobraDaVoz(projeto, sons, { falas, oQueSoa: await vozesECancoes(sons) }),
  );
}

function emSegundos(frase: string, segundos: number): string | undefined {
  return segundos ? preencher(frase, { segundos: segundos.toFixed(1) }) : undefined;
}
