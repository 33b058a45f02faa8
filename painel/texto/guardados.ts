// The strikes that a project brings along. Their words are read at once: takes are cut together with others that were never
// looked at here, and earlier versions kept flags that say nothing once the file has been transcribed anew.

import { repartirRiscos, riscosDe, saoMarcas } from '../../comum/riscos.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { foraDoHistorico } from '../app/historico.ts';
import { lerTranscricao } from '../app/transcricoes.ts';
import { clipesRiscados, falasRiscadas } from './estado.ts';
import { pintarTelaTexto } from './tela.ts';

/** The files that were asked for. */
const pedidos = new Set<string>();

/** Whenever another record of the project has been opened. */
export async function lerRiscados(): Promise<void> {
  const caminhos = new Set(clipesRiscados().map(({ clipe }) => clipe.caminho));
  const novos = [...caminhos].filter((caminho) => !APP.transcricoes[caminho] && !pedidos.has(caminho));
  for (const caminho of novos) pedidos.add(caminho);
  await Promise.all(novos.map(lerTranscricao));
  await acertarRiscos();
  if (novos.length) pintarTelaTexto();
}

/** Gives strikes that are still flags their time, which changes nothing for the person. */
export async function acertarRiscos(): Promise<void> {
  // The change would become part of a drag under the person's hand.
  await semArrasto();
  const antigas = falasRiscadas().filter(({ clipes, palavras }) =>
    clipes.some(
      ({ textoCortado = [] }) => saoMarcas(textoCortado) && textoCortado.length === palavras.length,
    ),
  );
  if (antigas.length)
    foraDoHistorico(() => {
      for (const fala of antigas) repartirRiscos(riscosDe(fala), fala.clipes);
    });
}
