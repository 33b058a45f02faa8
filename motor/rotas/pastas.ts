// The media folders on offer, and files shown in the system's own browser.

import { stat } from 'node:fs/promises';
import { arquivoDePacote } from '../lib/analise/referencia.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { caminhoPermitido, LEGENDA_TXT, porQueNegado } from '../lib/mesa/permitidos.ts';
import { pastasPadrao } from '../lib/sistema/pastas.ts';
import { revelar } from '../lib/sistema/plataforma.ts';
import type { Familia } from './rota.ts';

export const PASTAS = {
  'GET /api/pastas': {
    async atender() {
      return { pastas: await pastasPadrao() };
    },
  },
  'GET /api/revelar': {
    async atender({ query }) {
      const arquivo = query.get('f');
      // A request without `f`, or with an empty one, shows nothing and still answers ok.
      if (arquivo) await mostrar(arquivo);
      return { ok: true };
    },
  },
} satisfies Familia;

/**
 * A path that `arquivoDePacote` resolves skips the folder checks and is shown at its resolved
 * place. Another path must pass `caminhoPermitido`, either as it stands or under `LEGENDA_TXT`.
 */
async function mostrar(pedido: string): Promise<void> {
  const doPacote = await arquivoDePacote(pedido);
  if (!doPacote && !(await caminhoPermitido(pedido)) && !(await caminhoPermitido(pedido, LEGENDA_TXT)))
    throw new Recusa(403, await porQueNegado(pedido));
  const arquivo = doPacote ?? pedido;
  // A file that cannot be found is passed over in silence, so the route answers ok all the same.
  if (await stat(arquivo).catch(() => null)) revelar(arquivo);
}
