// The copies of the drafts, which outlast the browser that wrote them.

import { Recusa } from '../lib/mesa/http.ts';
import { guardarRascunho, rascunhosGuardados } from '../lib/mesa/rascunhos.ts';
import type { Familia } from './rota.ts';

export const RASCUNHOS = {
  'GET /api/rascunhos': {
    async atender() {
      return { rascunhos: await rascunhosGuardados() };
    },
  },
  'POST /api/rascunhos': {
    async atender({ lerCorpo }) {
      const { autor, chave, quando, desde, texto } = await lerCorpo();
      // The body's values are unknown until checked, and these tests also narrow their types for
      // `guardarRascunho`.
      if (typeof autor !== 'string' || typeof chave !== 'string')
        throw new Recusa(400, 'um rascunho precisa de autor e chave');
      if (typeof quando !== 'number' || typeof desde !== 'number')
        throw new Recusa(400, 'um rascunho precisa das suas datas');
      // Null is accepted as a text, but a missing `texto` is undefined and gets the 400.
      if (typeof texto !== 'string' && texto !== null)
        throw new Recusa(400, 'o texto do rascunho não é um texto');
      // Awaited, so the page reads `ok` only once the draft is stored; a failure becomes an error
      // answer instead.
      await guardarRascunho({ autor, chave, quando, desde, texto });
      return { ok: true };
    },
  },
} satisfies Familia;
