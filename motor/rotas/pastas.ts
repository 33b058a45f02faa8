// The media folders on offer, and files shown in the system's own browser.

import { stat } from 'node:fs/promises';
import type { RespostaOk, RespostaPastas } from '../../comum/api.ts';
import { Recusa, responder } from '../lib/mesa/http.ts';
import { caminhoPermitido, LEGENDA_TXT, NEGADO } from '../lib/mesa/permitidos.ts';
import { pastasPadrao } from '../lib/sistema/pastas.ts';
import { revelar } from '../lib/sistema/plataforma.ts';
import type { Rota } from './rota.ts';

export const PASTAS: readonly Rota[] = [
  {
    caminho: '/api/pastas',
    atender(_, resposta) {
      responder(resposta, 200, { pastas: pastasPadrao() } satisfies RespostaPastas);
    },
  },
  {
    caminho: '/api/revelar',
    async atender({ query }, resposta) {
      const arquivo = query.get('f');
      if (arquivo) await mostrar(arquivo);
      responder(resposta, 200, { ok: true } satisfies RespostaOk);
    },
  },
];

async function mostrar(arquivo: string): Promise<void> {
  if (!(await caminhoPermitido(arquivo)) && !(await caminhoPermitido(arquivo, LEGENDA_TXT)))
    throw new Recusa(403, NEGADO);
  if (await stat(arquivo).catch(() => null)) revelar(arquivo);
}
