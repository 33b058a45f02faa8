// Plans an edit, runs it and measures its film, as a task that the agent interface carries out.

import { dirname } from 'node:path';
import type { PlanoVerificado } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { comoVeio, type Registro, registro } from '../../comum/registro.ts';
import { chamarPelaPonte, ponteMCP } from '../lib/agente/ponte.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { pastasDoAgente, registrarProjeto } from '../lib/mesa/permitidos.ts';
import { anotar, concluir, falhar, novaTarefa, type Tarefa } from '../lib/sistema/tarefas.ts';
import { caminhoDeMidia } from './recusar.ts';
import type { CorpoLido, Familia } from './rota.ts';

type Corpo = CorpoLido<'POST /api/plano/verificar'>;
type Planejado = Pick<PlanoVerificado, 'plano' | 'decisoes' | 'fonte'>;
type Executado = Pick<PlanoVerificado, 'projeto' | 'verificacao'> & {
  plano: string;
  aplicado?: true;
  jaAplicado?: true;
};

/**
 * The most characters of an error message that a failed task keeps.
 */
const LETRAS_DA_FALHA = 400;

export const PLANO = {
  'POST /api/plano/verificar': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      // Checked before the task exists, so a bad request is refused in the answer itself and
      // leaves no task behind.
      const pastas = await pastasDoPedido(corpo);
      const tarefa = novaTarefa('pln', { tipo: 'plano' });
      // Not awaited: the caller gets the id at once, and the result or the failure arrives through
      // the task. The second handler also keeps a rejection from going unhandled.
      verificar(tarefa, corpo, pastas).then(
        (resultado) => concluir(tarefa, { resultado }),
        (erro: unknown) => falhar(tarefa, mensagemDe(erro).slice(0, LETRAS_DA_FALHA)),
      );
      return { id: tarefa.id };
    },
  },
} satisfies Familia;

/** Refuses a request that lacks something. Without the folders, a plan could read and write anywhere. */
async function pastasDoPedido(corpo: Corpo): Promise<string[]> {
  // A ready plan must name its project, since no planning step will supply one.
  if (trazPlano(corpo)) {
    if (typeof corpo.projeto === 'string' && corpo.projeto) return pastasDoAgente();
    throw new Recusa(400, 'com `plano` é obrigatório dizer o `projeto` (.qbrn.json) que ele edita');
  }
  // The folder of the source file joins the agent's own, so that the plan can reach its material.
  if (corpo.receita && corpo.arquivo) return pastasDoAgente([dirname(await caminhoDeMidia(corpo.arquivo))]);
  throw new Recusa(
    400,
    'informe {receita, arquivo} para planejar e verificar, ou {plano, projeto} para verificar um plano pronto',
  );
}

/**
 * Decides between the two kinds of request, by whether `plano` has a list of `passos`. It is asked
 * again in `verificar`, which relies on the checks that `pastasDoPedido` made for the same kind.
 */
function trazPlano({ plano }: Corpo): boolean {
  return Array.isArray(registro(plano).passos);
}

/**
 * Plans first unless the request brought a plan, then runs the plan with measuring turned on. Both
 * steps go through the bridge, so it has to be ready before either.
 */
async function verificar(tarefa: Tarefa, corpo: Corpo, pastas: readonly string[]): Promise<PlanoVerificado> {
  await ponteMCP().pronto;
  const { plano, decisoes, fonte }: Planejado = trazPlano(corpo)
    ? { plano: registro(corpo.plano) }
    : await planejar(tarefa, corpo, pastas);

  avancar(tarefa, 30, 'executando e medindo (laço de até 3 passadas)…');
  const { metas, passadas, orcamentoSegundos } = corpo;
  // A ready plan edits the project named in the request. A fresh one carries the path in itself.
  const projeto = trazPlano(corpo) ? corpo.projeto : plano.projeto;
  const args = { projeto, plano, verificar: true, metas, passadas, orcamentoSegundos };
  const feito = await chamar<Executado>('executar_plano', args, pastas);
  // The page may now show the plan's media. A plan that was refused opens no file to it.
  if (feito.aplicado || feito.jaAplicado) registrarProjeto(plano);
  // The executor's `plano` is a string and goes out as `hash`, while `plano` here is the whole
  // plan. Decisions and source appear just when the planning step gave both.
  return {
    projeto: feito.projeto,
    plano,
    hash: feito.plano,
    ...(decisoes && fonte && { decisoes, fonte }),
    verificacao: feito.verificacao,
    jaAplicado: feito.jaAplicado ?? false,
  };
}

function planejar(tarefa: Tarefa, corpo: Corpo, pastas: readonly string[]): Promise<Planejado> {
  avancar(tarefa, 10, 'medindo o material e montando o plano…');
  const { arquivo, projeto, saida, rede, modeloLocal } = corpo;
  // Quick unless the request says `false` outright: a missing `rapido` counts as true.
  const opcoes = { projeto, saida, rede, modeloLocal, rapido: corpo.rapido !== false };
  return chamar('planejar', { receita: comoVeio(corpo.receita), arquivo, ...opcoes }, pastas);
}

function avancar(tarefa: Tarefa, progresso: number, frase: string): void {
  tarefa.progresso = progresso;
  anotar(tarefa, `${frase}\n`);
}

/**
 * A refusal from the tool is thrown with its text, which `atender` then cuts and stores as the
 * task's failure. Any other text has to be JSON.
 */
async function chamar<Resposta>(nome: string, args: Registro, pastas: readonly string[]): Promise<Resposta> {
  const { texto, recusou } = await chamarPelaPonte(nome, args, { pastasPermitidas: pastas });
  if (recusou) throw new Error(texto);
  return JSON.parse(texto);
}
