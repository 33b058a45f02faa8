// Speech as words and as captions.

import type { RespostaNovaTarefa, RespostaTranscricao } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { escrito, type Registro } from '../../comum/registro.ts';
import { doCache, normalizarIdioma } from '../lib/fala/transcricao.ts';
import { corpoDe, responder } from '../lib/mesa/http.ts';
import { exigirAudio } from '../lib/programas/ff.ts';
import { novaTarefa, rodarEmFilho } from '../lib/sistema/tarefas.ts';
import { caminhoDeMidia, recusarCom } from './recusar.ts';
import type { Rota } from './rota.ts';

export const FALA: readonly Rota[] = [
  {
    // Nothing is heard for it: the page asks whenever a clip is chosen.
    caminho: '/api/transcricao',
    metodo: 'GET',
    async atender({ query }, resposta) {
      const caminho = await caminhoDeMidia(query.get('caminho'));
      const lida = await doCache(caminho, { idioma: query.get('idioma'), modelo: query.get('modelo') });
      responder(resposta, 200, (lida ?? { vazio: true }) satisfies RespostaTranscricao);
    },
  },
  {
    caminho: '/api/transcricao',
    metodo: 'POST',
    async atender({ req }, resposta) {
      const corpo = await corpoDe(req);
      const { caminho, idioma, modelo } = await lerPedido(corpo, 'a transcrição ouve a FALA');
      const opcoes = { idioma, modelo, refazer: Boolean(corpo.refazer) };
      const tarefa = novaTarefa('tr');
      void rodarEmFilho(tarefa, 'transcrever', { caminho, opcoes });
      responder(resposta, 200, { id: tarefa.id } satisfies RespostaNovaTarefa);
    },
  },
  {
    caminho: '/api/legenda',
    metodo: 'POST',
    async atender({ req }, resposta) {
      const corpo = await corpoDe(req);
      const { caminho, idioma, modelo } = await lerPedido(corpo, 'a legenda automática ouve a FALA');
      const opcoes = {
        ...{ idioma, modelo, modo: escrito(corpo.modo), palavras: numero(corpo.palavras, 1) },
        posicao: escrito(corpo.posicao) || undefined,
        tamanho: numero(corpo.tamanho) || undefined,
        estilo: escrito(corpo.estilo) || undefined,
      };
      const tarefa = novaTarefa('leg');
      void rodarEmFilho(tarefa, 'legenda', { caminho, opcoes });
      responder(resposta, 200, { id: tarefa.id } satisfies RespostaNovaTarefa);
    },
  },
];

/** Refuses before any work begins what can't be heard. */
async function lerPedido(corpo: Registro, paraQue: string) {
  const caminho = await caminhoDeMidia(corpo.caminho);
  try {
    await exigirAudio(caminho, paraQue);
    return { caminho, idioma: normalizarIdioma(corpo.idioma), modelo: escrito(corpo.modelo) || 'auto' };
  } catch (erro) {
    return recusarCom(400)(erro);
  }
}
