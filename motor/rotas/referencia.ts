// Reference films: measuring one as a task, listing and opening the packages made so far, and taking
// over the look of one.

import { join } from 'node:path';
import type { CaraDaReferencia, ComFrases } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { numero } from '../../comum/numeros.ts';
import { escrito, registro } from '../../comum/registro.ts';
import { cadenciaDeZoom, parametrosDaCara } from '../lib/agente/receitas.ts';
import { abrirPacote, ehIdDePacote, frasesEm, lerReceita, listarPacotes } from '../lib/analise/referencia.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { existe } from '../lib/sistema/existe.ts';
import { pastaReferencias } from '../lib/sistema/pastas.ts';
import { novaTarefa } from '../lib/sistema/tarefas.ts';
import { iniciarEmFilho } from './em-filho.ts';
import { caminhoDeMidia } from './recusar.ts';
import type { Familia } from './rota.ts';

const SEM_PACOTE = 'não achei esse pacote de referência';

/** The answer holds one flag for each clip, so an absurd count would exhaust the engine's memory. */
const MAIS_CLIPES = 100_000;

export const REFERENCIA = {
  'POST /api/referencia': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      // Permission comes before existence, so a path outside the opened folders gets 403 whether
      // or not a file is there.
      const caminho = await caminhoDeMidia(corpo.caminho);
      if (!(await existe(caminho))) throw new Recusa(404, 'o vídeo de referência não existe');
      const opcoes = {
        pastaBase: pastaReferencias(),
        idioma: escrito(corpo.idioma) || 'auto',
        modelo: escrito(corpo.modelo) || 'auto',
        sobrescrever: false,
      };
      // Answers with the task straight away; the measuring goes on in a child, and its failures
      // show up in the task, not in this answer.
      return iniciarEmFilho(novaTarefa('ref', { tipo: 'referencia' }), 'referencia', { caminho, opcoes });
    },
  },
  'GET /api/referencias': {
    soGet: true,
    async atender() {
      return { referencias: await listarPacotes() };
    },
  },
  'GET /api/referencia/pacote': {
    soGet: true,
    async atender({ query }) {
      // The id names a folder on disk, so `exigirId` has to throw before `abrirPacote` sees a
      // malformed one.
      const pacote = await abrirPacote(exigirId(query.get('id')));
      if (!pacote) throw new Recusa(404, SEM_PACOTE);
      const { coverage, findings, reusable_rules } = registro(pacote.receita);
      // Sentences are gathered from these three parts of the recipe only, and go out beside the
      // package instead of changing it.
      return { ...pacote, frases: frasesEm([coverage, findings, reusable_rules]) };
    },
  },
  'GET /api/cara/parametros': {
    soGet: true,
    async atender({ query }) {
      const cara = await caraDoPacote(exigirId(query.get('id')));
      const { cadencia } = cara.aplicar;
      // An absent count becomes −1, which keeps it apart from `clipes=0`, a valid count.
      const [clipes, duracao] = [numero(query.get('clipes'), -1), numero(query.get('duracao'))];
      // Flags need a cadence, a count and a positive duration. Lacking one, the look is still
      // answered with 200, just without `cadenciaPorClipe`; even a huge count passes here when no
      // duration is given.
      if (!cadencia || clipes < 0 || duracao <= 0) return cara;
      // Has to stand before `cadenciaDeZoom`, which makes one flag for each clip: 100,000 still
      // passes, 100,001 gets 400.
      if (clipes > MAIS_CLIPES) throw new Recusa(400, `clipes=${clipes} passa de ${MAIS_CLIPES}`);
      return { ...cara, cadenciaPorClipe: cadenciaDeZoom(clipes, duracao, cadencia.cortesPor10s) };
    },
  },
} satisfies Familia;

/**
 * An absent id takes the default and goes through the same check as a malformed one, so both get
 * 400.
 */
function exigirId(id = ''): string {
  if (!ehIdDePacote(id)) throw new Recusa(400, 'identificador de referência inválido');
  return id;
}

/**
 * Keeps two failures apart: no recipe under this id is 404, while a recipe that is there but
 * yields no look is 422 with the error's own message. The 404 is thrown outside the `try`, which
 * would otherwise turn it into a 422.
 */
async function caraDoPacote(id: string): Promise<ComFrases<CaraDaReferencia>> {
  const receita = await lerReceita(join(pastaReferencias(), id));
  if (receita === undefined) throw new Recusa(404, SEM_PACOTE);
  try {
    const cara = parametrosDaCara(receita);
    return { ...cara, frases: frasesEm([cara.decisoes, cara.naoAplicado]) };
  } catch (erro) {
    throw new Recusa(422, mensagemDe(erro));
  }
}
