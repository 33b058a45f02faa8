// The person in a clip: the keys that follow their face, and the mask that cuts them out. Both need a
// program that only a Mac has, so the page can ask beforehand.

import { numero } from '../../comum/numeros.ts';
import { MODOS } from '../../comum/recorte.ts';
import { escrito } from '../../comum/registro.ts';
import * as recorte from '../lib/analise/recorte.ts';
import * as rosto from '../lib/analise/rosto.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { existe } from '../lib/sistema/existe.ts';
import { novaTarefa } from '../lib/sistema/tarefas.ts';
import { iniciarEmFilho } from './em-filho.ts';
import { caminhoDeMidia } from './recusar.ts';
import type { Familia } from './rota.ts';

const SEM_ROSTO =
  'não achei rosto neste vídeo — o enquadramento segue o encaixe do projeto (centro). Use um trecho em que a pessoa apareça de frente, com boa luz.';

export const RECORTE = {
  'GET /api/rosto/disponivel': { atender: () => ({ disponivel: rosto.disponivel() }) },
  'POST /api/rosto': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      // The sides fall back to 1080 × 1920, an upright 9:16 film, when the page sends none.
      const pedido = {
        caminho: await clipeQueExiste(corpo.caminho),
        fps: numero(corpo.fps),
        refazer: Boolean(corpo.refazer),
        L: lado(corpo.L, 1080),
        A: lado(corpo.A, 1920),
      };
      // Kept in a variable because the callback below writes to the same task after the child has
      // answered.
      const tarefa = novaTarefa('ro');
      return iniciarEmFilho(tarefa, 'rosto', pedido, (resultado) => {
        if ('chaves' in resultado) return resultado;
        // Set before the throw: the throw fails the task, and this flag lets the page tell a
        // missing face from other failures.
        tarefa.campos.semRosto = true;
        throw new Error(SEM_ROSTO);
      });
    },
  },
  'GET /api/recorte/disponivel': {
    atender() {
      const disponivel = recorte.disponivel();
      // The reason is only asked for when there is something to explain; otherwise it is null.
      return { disponivel, modos: MODOS, motivo: disponivel ? null : recorte.motivoIndisponivel() };
    },
  },
  'GET /api/recorte/existente': {
    async atender({ query }) {
      // Checks permission but not existence, unlike the POST below, so a clip that is gone doesn't
      // get a 400 here.
      const caminho = await caminhoDeMidia(query.get('caminho'));
      const modo = query.get('modo') || 'pessoa';
      if (!recorte.ehModo(modo)) throw new Recusa(400, `modo desconhecido — ${recorte.OPCOES_DE_MODO}`);
      return { mascara: await recorte.existente(caminho, modo) };
    },
  },
  'POST /api/recorte': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      const caminho = await clipeQueExiste(corpo.caminho);
      const modo = corpo.modo || 'pessoa';
      if (!recorte.ehModo(modo))
        throw new Recusa(400, `modo desconhecido: "${escrito(modo)}" — ${recorte.OPCOES_DE_MODO}`);
      // Comes after the checks of the request and before `novaTarefa`, so a machine without the
      // program answers 409 and no task is left behind.
      if (!recorte.disponivel()) throw new Recusa(409, recorte.motivoIndisponivel());
      return iniciarEmFilho(novaTarefa('rc', { tipo: 'recorte' }), 'recorte', { caminho, modo });
    },
  },
} satisfies Familia;

/**
 * Gives a path that is both permitted and present. An absent path or a missing file gets 400,
 * while one outside the opened folders gets the 403 that `caminhoDeMidia` throws.
 */
async function clipeQueExiste(pedido: unknown): Promise<string> {
  const caminho = pedido ? await caminhoDeMidia(pedido) : null;
  if (!caminho || !(await existe(caminho))) throw new Recusa(400, 'caminho inválido');
  return caminho;
}

/**
 * Only a positive number replaces the default: with a default of 1080, 720 stays 720, while 0 and
 * −5 become 1080.
 */
function lado(pedido: unknown, padrao: number): number {
  return numero(pedido) > 0 ? numero(pedido) : padrao;
}
