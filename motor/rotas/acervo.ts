// The speech archive: its state, searching it, and listening to whole folders for it.

import { numero } from '../../comum/numeros.ts';
import { escrito } from '../../comum/registro.ts';
import { indexarEmFilho } from '../lib/fala/acervo/tarefa.ts';
import { buscar, estado, pendentes } from '../lib/fala/acervo.ts';
import { pastasPadrao } from '../lib/sistema/pastas.ts';
import type { Familia } from './rota.ts';

const ACHADOS = 40;

export const ACERVO = {
  'GET /api/acervo': {
    async atender() {
      // The default folders are asked for anew on each request, so the count follows a change in
      // them.
      const faltam = await pendentes(await pastasPadrao());
      return {
        ...(await estado()),
        pendentes: faltam.length,
      };
    },
  },
  'GET /api/acervo/buscar': {
    async atender({ query }) {
      const limite = numero(query.get('limite'));
      // There is no upper bound here. A limit that isn't above zero gives way to the default:
      // `limite=-5` searches with 40, `limite=7` with 7.
      const achados = await buscar(query.get('q') ?? '', { limite: limite > 0 ? limite : ACHADOS });
      return { achados };
    },
  },
  'POST /api/acervo/indexar': {
    async atender({ lerCorpo }) {
      const { pastas } = await lerCorpo();
      // One folder or a list of them will do: wrapping and then flattening turns both into a list,
      // from which empty entries drop out.
      const pedidas = [pastas].flat().map(escrito).filter(Boolean);
      // Only the task's id is answered, not the result of the indexing.
      const { id } = indexarEmFilho(pedidas.length ? pedidas : await pastasPadrao());
      return { id };
    },
  },
} satisfies Familia;
