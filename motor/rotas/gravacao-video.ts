// Recording the screen or a camera.

import type { DestinoDoTake } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { escrito } from '../../comum/registro.ts';
import * as video from '../lib/gravacao/gravacao-video.ts';
import { cancelarSeSaiu } from './ate-sair.ts';
import { criarDasPaginas } from './das-paginas.ts';
import { recusarCom } from './recusar.ts';
import { type Familia, Negativa } from './rota.ts';

/**
 * Start, state, stop and cancel share this one object, and so do the routes that collect open
 * recordings, which come here for ids beginning with gv.
 */
export const TAKES_DE_VIDEO = criarDasPaginas(video.parar);

export const GRAVACAO_DE_VIDEO = {
  'GET /api/gravacao-video/fontes': {
    atender: () => video.fontes(),
  },
  'GET /api/gravacao-video/quadros': {
    atender: async ({ query }) => ({ quadros: await video.quadrosDe(query.get('fonte') ?? '') }),
  },
  'POST /api/gravacao-video/iniciar': {
    async atender({ lerCorpo }, resposta) {
      const corpo = await lerCorpo();
      // Without the check an empty fps would become 0, as Number('') does; undefined leaves it
      // unchosen.
      const fps = escrito(corpo.fps) ? Number(corpo.fps) : undefined;
      const escolha = { fonte: escrito(corpo.fonte), microfone: escrito(corpo.microfone), fps };
      const inicio = video.iniciar({ ...escolha, ...lerDestino(corpo) });
      const aberta = await cancelarSeSaiu(resposta, inicio, video.cancelar).catch(recusarCom(400));
      // Reached only when the start succeeded, so a refused one is never followed.
      TAKES_DE_VIDEO.seguir(aberta.id, resposta);
      return aberta;
    },
  },
  'GET /api/gravacao-video/estado': {
    async atender({ query }) {
      const id = query.get('id') ?? '';
      TAKES_DE_VIDEO.ouvir(id);
      // A running take is looked up first, then a finished one, so a poll after the stop gets the
      // take itself, and 404 is left for ids that neither knows.
      return (
        (await video.estado(id)) ?? video.take(id) ?? new Negativa(404, { erro: 'esta gravação não existe' })
      );
    },
  },
  'POST /api/gravacao-video/parar': {
    async atender({ lerCorpo }) {
      return TAKES_DE_VIDEO.parar(escrito((await lerCorpo()).id)).catch(recusarCom(400));
    },
  },
  'POST /api/gravacao-video/cancelar': {
    async atender({ lerCorpo }) {
      const id = escrito((await lerCorpo()).id);
      // Let go of before the cancel is awaited, so the pages' takes no longer count one that is
      // being deleted.
      TAKES_DE_VIDEO.largar(id);
      return { ok: await video.cancelar(id) };
    },
  },
} satisfies Familia;

export function lerDestino(corpo: { nome?: unknown; de?: unknown }): DestinoDoTake {
  return { nome: escrito(corpo.nome), de: numero(corpo.de) };
}
