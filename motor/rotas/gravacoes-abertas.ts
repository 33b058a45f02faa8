// What pages have left recording: the next page asks for it, and collects it.

import type { TakeDeAudio, TakeDeVideo } from '../../comum/api.ts';
import { escrito } from '../../comum/registro.ts';
import { TAKES_DO_CELULAR } from './celular.ts';
import type { DasPaginas } from './das-paginas.ts';
import { TAKES_DE_SOM } from './gravacao.ts';
import { TAKES_DE_VIDEO } from './gravacao-video.ts';
import { recusarCom } from './recusar.ts';
import { type Familia, Negativa } from './rota.ts';

const TAKES: DasPaginas<TakeDeAudio | TakeDeVideo>[] = [TAKES_DE_SOM, TAKES_DE_VIDEO, TAKES_DO_CELULAR];

export const GRAVACOES_ABERTAS = {
  'GET /api/gravacoes-abertas': { atender: () => ({ ids: TAKES.flatMap(({ ids }) => ids()) }) },
  'POST /api/gravacoes-abertas/recolher': {
    async atender({ lerCorpo }) {
      const id = escrito((await lerCorpo()).id);
      const suas = TAKES.find(({ ids }) => ids().includes(id));
      return (
        suas?.parar(id).catch(recusarCom(400)) ?? new Negativa(404, { erro: 'esta gravação não existe' })
      );
    },
  },
} satisfies Familia;
