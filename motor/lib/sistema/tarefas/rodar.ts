// The engine's side of a job in the worker: starts it, follows it, and ends its task.

import type { ChildProcess } from 'node:child_process';
import { mensagemDe } from '../../../../comum/erros.ts';
import { limitar } from '../../../../comum/numeros.ts';
import type { TAREFAS } from '../../../trabalhador/tabela.ts';
import { linhasDe } from '../linhas.ts';
import { varrerRestos } from '../lixo.ts';
import { registrarExternas } from '../rede.ts';
import { iniciarScript } from './filho.ts';
import { anotar, concluir, falhar, type Tarefa } from './registro.ts';
import type { MensagemDoTrabalho, PedidoDeTrabalho, Trabalho, Trabalhos } from './trabalho.ts';

type ResultadoDe<T extends Trabalho> = Awaited<ReturnType<T>>;

/** `rodarEmFilho` for a worker program that serves the table `T`. */
export function trabalhador<T extends Trabalhos>(programa: URL) {
  /**
   * Gives the work of a task to a process of its own. `aoFim` tells what of the result the task shows,
   * when not all of it; when it throws, the task has failed. Resolved once the process is gone.
   */
  return async function rodarEmFilho<Tipo extends keyof T & string>(
    tarefa: Tarefa,
    tipo: Tipo,
    args: Parameters<T[Tipo]>[0],
    aoFim: (resultado: ResultadoDe<T[Tipo]>) => object = (resultado) => resultado,
  ): Promise<void> {
    await seguirFilho<ResultadoDe<T[Tipo]>>(tarefa, () => iniciarScript(programa), {
      pedido: { tipo, args } satisfies PedidoDeTrabalho,
      parou: parouDeRepente,
      progresso: (porcento) => limitar(Math.round(porcento), 0, 99),
      falhar: (motivo) => falhar(tarefa, motivo),
      concluir: (resultado) => concluirCom(tarefa, () => aoFim(resultado)),
    });
  };
}

export const rodarEmFilho = trabalhador<typeof TAREFAS>(new URL('../../../trabalhador.js', import.meta.url));

/** What a task makes of the messages that tell more than a line for its log. */
type AoReceber<Resultado> = {
  progresso(valor: number): number;
  falhar(motivo: string): void;
  concluir(resultado: Resultado): void;
};

/** Gives a task to a program of ours that was started with a message channel. Resolved once its process is gone. */
export async function seguirFilho<Resultado>(
  tarefa: Tarefa,
  iniciar: () => ChildProcess,
  {
    pedido,
    parou,
    ...aoReceber
  }: AoReceber<Resultado> & {
    /** The one message that it gets. */
    pedido: object;
    /** What to say when it ends without a result; `queixa` is the last line that it wrote. */
    parou(como: string, queixa: string): string;
  },
): Promise<void> {
  const naoComecou = (erro: unknown): void =>
    aoReceber.falhar(`não consegui iniciar a tarefa: ${mensagemDe(erro).slice(0, 200)}`);
  let filho: ChildProcess;
  try {
    filho = iniciar();
  } catch (erro) {
    return naoComecou(erro);
  }
  if (tarefa.situacao.estado === 'rodando') tarefa.situacao.processo = filho;
  filho.on('error', naoComecou);
  filho.on('message', (mensagem) => receber(tarefa, mensagem as MensagemDoTrabalho<Resultado>, aoReceber));
  // What it writes there is of no use, but a full pipe would stop it.
  filho.stdout?.resume();
  let queixa = '';
  if (filho.stderr)
    linhasDe(filho.stderr, (linha) => {
      queixa = linha.trim() || queixa;
    });
  filho.send(pedido, () => {});
  // Unlike 'exit', it comes after the last message.
  const [codigo, sinal] = await new Promise<[number | null, string | null]>((resolver) =>
    filho.on('close', (...fim) => resolver(fim)),
  );
  aoReceber.falhar(parou(sinal ?? `código ${codigo}`, queixa));
  // A program that was cancelled or killed could not remove its temporary files.
  if (codigo !== 0) await varrerRestos();
}

export function receber<Resultado>(
  tarefa: Tarefa,
  mensagem: MensagemDoTrabalho<Resultado>,
  { progresso, falhar, concluir }: AoReceber<Resultado>,
): void {
  if ('rede' in mensagem) registrarExternas(mensagem.rede);
  else if (tarefa.situacao.estado !== 'rodando') return;
  else if ('log' in mensagem) anotar(tarefa, `${mensagem.log}\n`);
  else if ('progresso' in mensagem) tarefa.progresso = progresso(mensagem.progresso);
  else if ('erro' in mensagem) falhar(mensagem.erro);
  // An agent's tool also tells when it has read a project, which means nothing to a task.
  else if ('fim' in mensagem) concluir(mensagem.resultado);
}

function concluirCom(tarefa: Tarefa, campos: () => object): void {
  try {
    concluir(tarefa, campos());
  } catch (erro) {
    falhar(tarefa, mensagemDe(erro).slice(0, 300));
  }
}

function parouDeRepente(como: string, queixa: string): string {
  const detalhe = queixa && ` ${queixa.slice(0, 200)}`;
  return `a tarefa parou de repente (${como}).${detalhe} Tente de novo; se repetir, use um modelo menor.`;
}
