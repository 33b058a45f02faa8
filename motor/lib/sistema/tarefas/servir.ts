// The worker's side of a job: one request, one job, and the process ends.

import { mensagemDe } from '../../../../comum/erros.ts';
import { quandoOrfao } from '../orfao.ts';
import { estado } from '../rede.ts';
import {
  type Avisos,
  LETRAS_DO_MOTIVO,
  type MensagemDoTrabalho,
  type PedidoDeTrabalho,
  type Trabalhos,
} from './trabalho.ts';

/** Makes this process the worker for the kinds of work in the table. */
export function servir(trabalhos: Trabalhos): void {
  process.once('message', (pedido) => {
    // From here on only the job keeps the process alive: one that waits for nothing would never end.
    quandoOrfao(morrerComTodos);
    void atender(trabalhos, pedido as PedidoDeTrabalho);
  });
  process.once('uncaughtException', fracassar);
  // Cancelled: what it has connected to so far still belongs into the receipt.
  process.once('SIGTERM', () => enviar(recibo(), () => process.kill(process.pid, 'SIGTERM')));
}

async function atender(trabalhos: Trabalhos, { tipo, args }: PedidoDeTrabalho): Promise<void> {
  try {
    const trabalho = Object.hasOwn(trabalhos, tipo) ? trabalhos[tipo] : undefined;
    if (!trabalho) throw new Error(`tarefa desconhecida: ${tipo}`);
    // `rodarEmFilho` has checked the arguments against this very table.
    const resultado = await trabalho(args as never, AVISOS);
    sair(0, { fim: true, resultado });
  } catch (erro) {
    fracassar(erro);
  }
}

const AVISOS: Avisos = {
  log: (linha) => enviar({ log: linha }),
  progresso: (porcento) => enviar({ progresso: porcento }),
};

function fracassar(erro: unknown): void {
  const texto = mensagemDe(erro);
  sair(1, { erro: texto.slice(0, LETRAS_DO_MOTIVO) });
}

function sair(codigo: number, ultima: MensagemDoTrabalho): void {
  enviar(recibo());
  enviar(ultima, () => process.exit(codigo));
}

function recibo(): MensagemDoTrabalho {
  return { rede: estado().externas };
}

/** `depois` runs once the message is on its way, or can't be. */
function enviar(mensagem: MensagemDoTrabalho, depois: () => void = () => {}): void {
  process.send?.(mensagem, undefined, undefined, depois);
}

/** The engine is gone: nobody will ask for the result. */
function morrerComTodos(): void {
  try {
    process.kill(-process.pid, 'SIGKILL');
  } catch {
    process.exit(1);
  }
}
