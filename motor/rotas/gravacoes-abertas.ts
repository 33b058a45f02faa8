// What pages have left recording, and what lies on the disk since its engine ended or the power went: the next page asks for
// it, and collects it.

import type { TakeDeAudio, TakeDeVideo } from '../../comum/api.ts';
import { escrito } from '../../comum/registro.ts';
import { orfas } from '../lib/gravacao/anotadas.ts';
import { TAKES_DO_CELULAR } from './celular.ts';
import type { DasPaginas } from './das-paginas.ts';
import { TAKES_DE_SOM } from './gravacao.ts';
import { TAKES_DE_VIDEO } from './gravacao-video.ts';
import { recusarCom } from './recusar.ts';
import { type Familia, Negativa } from './rota.ts';

/** By how their ids begin. */
const TAKES: Readonly<Record<string, DasPaginas<TakeDeAudio | TakeDeVideo>>> = {
  rec: TAKES_DE_SOM,
  gv: TAKES_DE_VIDEO,
  cl: TAKES_DO_CELULAR,
};

export const GRAVACOES_ABERTAS = {
  'GET /api/gravacoes-abertas': { atender: async () => ({ ids: await abertas() }) },
  'POST /api/gravacoes-abertas/recolher': {
    async atender({ lerCorpo }) {
      const id = escrito((await lerCorpo()).id);
      const suas = (await abertas()).includes(id) && TAKES[/^[a-z]+/.exec(id)?.[0] ?? ''];
      return suas
        ? suas.parar(id).catch(recusarCom(400))
        : new Negativa(404, { erro: 'esta gravação não existe' });
    },
  },
} satisfies Familia;

async function abertas(): Promise<string[]> {
  return [...new Set([...Object.values(TAKES).flatMap(({ ids }) => ids()), ...(await orfas())])];
}
