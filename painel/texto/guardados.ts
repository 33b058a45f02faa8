// The strikes that a project brings along. Their words are read at once: takes are cut together with others that were never
// looked at here, and earlier versions kept flags that say nothing once the file has been transcribed anew.

import type { Clipe, PalavraCronometrada } from '../../comum/projeto.ts';
import { marcasDe, repartirRiscos, riscosDe, saoMarcas } from '../../comum/riscos.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { foraDoHistorico } from '../app/historico.ts';
import { pedir, seResponder } from '../app/motor.ts';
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
  const leituras = await lerDasMarcas();
  // The change would become part of a drag under the person's hand.
  await semArrasto();
  const antigas = falasRiscadas().flatMap(({ clipes: daFala }) =>
    leituras.flatMap(({ caminho, palavras }) => {
      const clipes = daFala.filter(
        (clipe) => clipe.caminho === caminho && quantasMarcas(clipe) === palavras.length,
      );
      return clipes.length ? { clipes, palavras, mantidas: marcasDe(clipes, palavras) } : [];
    }),
  );
  if (antigas.length)
    foraDoHistorico(() => {
      for (const fala of antigas) repartirRiscos(riscosDe(fala), fala.clipes);
    });
}

type Leitura = { caminho: string; palavras: readonly PalavraCronometrada[] };

/**
 * The words for which the flags were set. Since then the person's vocabulary may have made one word of two, or the file was
 * transcribed anew.
 */
async function lerDasMarcas(): Promise<Leitura[]> {
  const leituras: Leitura[] = [];
  for (const { clipes, palavras, clipe } of falasRiscadas())
    for (const quantas of new Set(clipes.map(quantasMarcas))) {
      const { caminho } = clipe;
      if (quantas === palavras.length) leituras.push({ caminho, palavras });
      else if (quantas) {
        const lida = await seResponder(pedir('GET /api/transcricao', { caminho, quantas }));
        if (lida && 'palavras' in lida) leituras.push({ caminho, palavras: lida.palavras });
      }
    }
  return leituras;
}

function quantasMarcas({ textoCortado = [] }: Clipe): number {
  return saoMarcas(textoCortado) ? textoCortado.length : 0;
}
