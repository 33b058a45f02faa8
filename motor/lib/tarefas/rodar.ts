// The engine's side of a job in the worker: starts it, follows it, and ends its task.

import type { ChildProcess } from 'node:child_process';
import { limitar } from '../../../comum/numeros.ts';
import type { TAREFAS } from '../../trabalhador/tabela.ts';
import { linhasDe } from '../linhas.ts';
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
    let filho: ChildProcess;
    try {
      filho = iniciarScript(programa);
    } catch (erro) {
      return naoComecou(tarefa, erro);
    }
    if (tarefa.situacao.estado === 'rodando') tarefa.situacao.processo = filho;
    filho.on('error', (erro) => naoComecou(tarefa, erro));
    filho.on('message', (mensagem) =>
      receber(tarefa, mensagem as MensagemDoTrabalho<ResultadoDe<T[Tipo]>>, aoFim),
    );
    // What it writes there is of no use, but a full pipe would stop it.
    filho.stdout?.resume();
    let queixa = '';
    if (filho.stderr)
      linhasDe(filho.stderr, (linha) => {
        queixa = linha.trim() || queixa;
      });
    filho.send({ tipo, args } satisfies PedidoDeTrabalho, () => {});
    // Unlike 'exit', it comes after the last message.
    const [codigo, sinal] = await new Promise<[number | null, string | null]>((resolver) =>
      filho.on('close', (...fim) => resolver(fim)),
    );
    falhar(tarefa, parouDeRepente(sinal ?? `código ${codigo}`, queixa));
  };
}

export const rodarEmFilho = trabalhador<typeof TAREFAS>(new URL('../../trabalhador.js', import.meta.url));

function receber<Resultado>(
  tarefa: Tarefa,
  mensagem: MensagemDoTrabalho<Resultado>,
  aoFim: (resultado: Resultado) => object,
): void {
  if ('rede' in mensagem) registrarExternas(mensagem.rede);
  else if (tarefa.situacao.estado !== 'rodando') return;
  else if ('log' in mensagem) anotar(tarefa, `${mensagem.log}\n`);
  else if ('progresso' in mensagem) tarefa.progresso = limitar(Math.round(mensagem.progresso), 0, 99);
  else if ('erro' in mensagem) falhar(tarefa, mensagem.erro.slice(0, 300));
  else concluirCom(tarefa, () => aoFim(mensagem.resultado));
}

function concluirCom(tarefa: Tarefa, campos: () => object): void {
  try {
    concluir(tarefa, campos());
  } catch (erro) {
    falhar(tarefa, textoDe(erro).slice(0, 300));
  }
}

function naoComecou(tarefa: Tarefa, erro: unknown): void {
  falhar(tarefa, `não consegui iniciar a tarefa: ${textoDe(erro).slice(0, 200)}`);
}

function parouDeRepente(como: string, queixa: string): string {
  const detalhe = queixa && ` ${queixa.slice(0, 200)}`;
  return `a tarefa parou de repente (${como}).${detalhe} Tente de novo; se repetir, use um modelo menor.`;
}

function textoDe(erro: unknown): string {
  return erro instanceof Error ? erro.message : String(erro);
}
