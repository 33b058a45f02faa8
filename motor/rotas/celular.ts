// The desk's side of a phone used as a camera. The phone itself speaks to another server.

import { escrito } from '../../comum/registro.ts';
import * as celular from '../lib/gravacao/celular.ts';
import { cancelarSeSaiu } from './ate-sair.ts';
import { criarDasPaginas } from './das-paginas.ts';
import { lerDestino } from './gravacao-video.ts';
import { recusarCom } from './recusar.ts';
import { type Familia, Negativa } from './rota.ts';

/**
 * The routes below share this keeper of running takes: `gravar` gives it the id and the response,
 * `estado` reports each question for the id, and `parar` and `cancelar` go through it too.
 */
export const TAKES_DO_CELULAR = criarDasPaginas((id) => celular.parar(id));

export const CELULAR = {
  'POST /api/celular/iniciar': {
    async atender({ lerCorpo }, resposta) {
      const inicio = celular.iniciarSessao(lerDestino(await lerCorpo()));
      return cancelarSeSaiu(resposta, inicio, celular.cancelar).catch(recusarCom(400));
    },
  },
  'GET /api/celular/estado': {
    atender({ query }) {
      const id = query.get('id') ?? '';
      TAKES_DO_CELULAR.ouvir(id);
      // An unknown or missing id gives a 404 as a returned answer, not as a thrown error.
      return celular.estado(id) ?? new Negativa(404, { erro: celular.SEM_SESSAO });
    },
  },
  'POST /api/celular/gravar': {
    async atender({ lerCorpo }, resposta) {
      const id = escrito((await lerCorpo()).id);
      // `celular.gravar` is called without a promise, so its failure is thrown at once and needs a
      // `try` where the other routes use `.catch`. The take is followed only after the recording
      // has begun.
      try {
        const sessao = celular.gravar(id);
        TAKES_DO_CELULAR.seguir(id, resposta);
        return sessao;
      } catch (erro) {
        return recusarCom(400)(erro);
      }
    },
  },
  'POST /api/celular/parar': {
    async atender({ lerCorpo }) {
      return TAKES_DO_CELULAR.parar(escrito((await lerCorpo()).id)).catch(recusarCom(400));
    },
  },
  'POST /api/celular/cancelar': {
    async atender({ lerCorpo }) {
      const id = escrito((await lerCorpo()).id);
      // The keeper lets go of the take first, then the session is cancelled; `ok` is what the
      // cancelling answered.
      TAKES_DO_CELULAR.largar(id);
      return { ok: await celular.cancelar(id) };
    },
  },
  'GET /api/celular/diagnostico': {
    atender: () => ({ ...celular.diagnostico(), aberto: celular.aberto() }),
  },
} satisfies Familia;
