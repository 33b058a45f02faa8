// Narration in the system's voices, and the work of the local audio engine as tasks. The fields of each
// request are picked by name: a `pasta` among them would let a request write anywhere.

import type { RespostaErroDeVoz, TarefaDeAudio } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { emUmaLinha } from '../../comum/texto.ts';
import * as audioLocal from '../lib/gravacao/audio-local.ts';
import { RecusaDeAudio } from '../lib/gravacao/som-gerado.ts';
import * as vozes from '../lib/gravacao/vozes.ts';
import { anotar, concluir, falhar, novaTarefa } from '../lib/sistema/tarefas.ts';
import { caminhoDeMidia } from './recusar.ts';
import { type Familia, Negativa } from './rota.ts';

/**
 * A refusal without a code gets 400 from `negar`.
 */
const STATUS = { NAO_SUPORTADO: 501, INDISPONIVEL: 503 };

export const VOZES = {
  'GET /api/vozes': {
    // An empty `idioma` counts as none, and both become null.
    atender: ({ query }) => vozes.listar({ idioma: query.get('idioma') || null }).catch(negar),
  },
  'POST /api/narrar': {
    async atender({ lerCorpo }) {
      const { texto, voz, idioma, velocidade, previa, nome } = await lerCorpo();
      return vozes.sintetizar({ texto, voz, idioma, velocidade, previa, nome }).catch(negar);
    },
  },
  'GET /api/audio-local': {
    async atender() {
      const motor = await audioLocal.estado();
      // The state is read once and handed on, so the voices are listed for the same state that the
      // answer reports.
      return { ...motor, vozes: await audioLocal.listarNeurais(motor) };
    },
  },
  'POST /api/audio-local/falar': {
    async atender({ lerCorpo }) {
      const { texto, voz, estilo, cartoon, previa, nome } = await lerCorpo();
      const pedido = { texto, voz, estilo, cartoon, previa, nome };
      // The request is checked before there is a task, so a bad one is answered with a status
      // instead of a task that fails. `negar` is the second argument of `then` and sees only the
      // refusals of the check, not an error thrown by `iniciar`.
      return audioLocal
        .validarFala(pedido)
        .then(() => iniciar('voz-neural', audioLocal.falar, pedido), negar);
    },
  },
  'POST /api/audio-local/trilha': {
    async atender({ lerCorpo }) {
      const { descricao, duracao, bpm, seed, nome } = await lerCorpo();
      // One object serves both the check and the work, so what is made is what was checked.
      const pedido = { descricao, duracao, bpm, seed, nome };
      return audioLocal
        .validarTrilha(pedido)
        .then(() => iniciar('trilha', audioLocal.criarTrilha, pedido), negar);
    },
  },
  'POST /api/audio-local/clonar': {
    async atender({ lerCorpo }) {
      const { nome, dono, amostra, autorizacao } = await lerCorpo();
      // Without consent the request is refused before the sample is looked at.
      if (autorizacao === true) await caminhoDeMidia(amostra);
      // Anything but true gets here with the sample's path unchecked, so `validarClone` has to
      // refuse it. A path that `caminhoDeMidia` refuses never gets this far, and keeps its own
      // status instead of one from `negar`.
      const pedido = { nome, dono, amostra, autorizacao };
      return audioLocal
        .validarClone(pedido)
        .then(() => iniciar('clone-de-voz', audioLocal.clonar, pedido), negar);
    },
  },
} satisfies Familia;

function negar(erro: unknown): Negativa {
  // For any other kind of error both names are undefined, and the answer is a 400 with the message
  // alone. `vozes` is sent only when the refusal names voices to choose from.
  const { codigo, vozes: opcoes } = erro instanceof RecusaDeAudio ? erro : {};
  const corpo: RespostaErroDeVoz = { erro: mensagemDe(erro), ...(opcoes && { vozes: opcoes }) };
  return new Negativa(codigo ? STATUS[codigo] : 400, corpo);
}

/** While the task waits in the audio engine's queue it has no process, and can't be cancelled. */
function iniciar<Pedido, Resultado>(
  tipo: string,
  trabalho: (pedido: Pedido, controle: audioLocal.Controle) => Promise<Resultado>,
  pedido: Pedido,
): TarefaDeAudio<Resultado> {
  const tarefa = novaTarefa('aud', { tipo, inicio: Date.now() });
  // The work goes on after the id has been returned. Both outcomes are handled here, so that a
  // failure ends the task instead of becoming an unhandled rejection.
  trabalho(pedido, {
    aoFilho(filho) {
      // The process is what a cancel needs to stop the work. A task that has already ended keeps
      // its final state as it is.
      if (tarefa.situacao.estado === 'rodando') tarefa.situacao.processo = filho;
    },
    // Of a long piece of output only the last 200 characters are kept.
    aoLog: (texto) => anotar(tarefa, texto.slice(-200)),
  }).then(
    (resultado) => concluir(tarefa, { resultado }),
    (erro) => {
      // A log that ends in "sem memória" without a line break gets one before the error. An empty
      // log gives undefined here, not false, and gets none.
      const quebra = tarefa.log.at(-1)?.endsWith('\n') === false ? '\n' : '';
      falhar(tarefa, quebra + emUmaLinha(mensagemDe(erro)).slice(0, 300));
    },
  );
  return { id: tarefa.id };
}
