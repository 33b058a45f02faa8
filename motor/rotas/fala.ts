// Speech as words and as captions.

import { numero } from '../../comum/numeros.ts';
import { escrito } from '../../comum/registro.ts';
import { doCache, doCacheCom, normalizarIdioma } from '../lib/fala/transcricao.ts';
import { exigirAudio } from '../lib/programas/cabecalho.ts';
import { culparSeIlegivel } from '../lib/programas/sonda.ts';
import { novaTarefa } from '../lib/sistema/tarefas.ts';
import { iniciarEmFilho } from './em-filho.ts';
import { caminhoDeMidia, midiasPermitidas, recusarCom } from './recusar.ts';
import type { CorpoLido, Familia } from './rota.ts';

/**
 * The `GET` only looks into the cache. Both `POST` routes first check the request through
 * `lerPedidoDeFala` and make a task only afterwards, so a refusal reaches the page as a status and
 * not as a failed task.
 */
export const FALA = {
  // Nothing is heard for it: the page asks whenever a clip is chosen.
  'GET /api/transcricao': {
    async atender({ query }) {
      const caminho = await caminhoDeMidia(query.get('caminho'));
      const quantas = Number(query.get('quantas'));
      // A missing `quantas` gives 0 and a text such as `abc` gives NaN; both lead to the search by
      // language and model. With `quantas=3`, `doCacheCom` gets the 3 instead.
      const lida = quantas
        ? await doCacheCom(quantas, caminho)
        : await doCache(caminho, { idioma: query.get('idioma'), modelo: query.get('modelo') });
      return lida ?? { vazio: true };
    },
  },
  'POST /api/transcricao': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      const { caminho, ...escuta } = await lerPedidoDeFala(corpo, 'a transcrição ouve a FALA');
      const opcoes = { ...escuta, refazer: Boolean(corpo.refazer) };
      const tarefa = novaTarefa('tr');
      return iniciarEmFilho(tarefa, 'transcrever', { caminho, opcoes });
    },
  },
  'POST /api/legenda': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      const { caminho, ...escuta } = await lerPedidoDeFala(corpo, 'a legenda automática ouve a FALA');
      // An empty text or a size of 0 becomes `undefined`, so the job sees that nothing was chosen.
      const opcoes = {
        ...escuta,
        modo: escrito(corpo.modo),
        palavras: numero(corpo.palavras, 1),
        posicao: escrito(corpo.posicao) || undefined,
        tamanho: numero(corpo.tamanho) || undefined,
        estilo: escrito(corpo.estilo) || undefined,
      };
      const tarefa = novaTarefa('leg');
      return iniciarEmFilho(tarefa, 'legenda', { caminho, opcoes });
    },
  },
} satisfies Familia;

/** Refuses before any work begins what can't be heard. */
export async function lerPedidoDeFala(corpo: CorpoLido<'POST /api/transcricao'>, paraQue: string) {
  // Stands outside the `try` so that its 403 is not turned into a 400.
  const caminho = await caminhoDeMidia(corpo.caminho);
  try {
    // When the check fails, `culparSeIlegivel` gets the error first; what it throws is then
    // answered below with 400, like an unknown language.
    await exigirAudio(caminho, paraQue).catch(culparSeIlegivel(caminho));
    return {
      caminho,
      idioma: normalizarIdioma(corpo.idioma),
      modelo: escrito(corpo.modelo) || 'auto',
      filme: await midiasPermitidas(corpo.filme),
    };
  } catch (erro) {
    return recusarCom(400)(erro);
  }
}
