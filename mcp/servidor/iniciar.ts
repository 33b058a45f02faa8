// Makes this process the server or a tool's child, and decides how the server ends.

import { mensagemDe } from '../../comum/erros.ts';
import { MODO_FILHO } from '../../motor/lib/agente/ferramenta-em-filho.ts';
import type { Ferramenta } from '../ferramenta.ts';
import { criarAtendimento } from './atendimento.ts';
import { servirUmaFerramenta } from './filho.ts';
import { criarLeitor, escrever } from './linhas.ts';
import { tratar } from './protocolo.ts';

/** `programa` is the entry file that offers these tools: each long one runs in a child of it. */
export function iniciar(ferramentas: readonly Ferramenta[], programa: URL): void {
  sobreviverAFalhas();
  if (process.argv.includes(MODO_FILHO)) servirUmaFerramenta(ferramentas);
  else servir(ferramentas, programa);
}

/** Nothing that escapes may stop the program in the middle of an agent's work. */
function sobreviverAFalhas(): void {
  const anotar = (tipo: string) => (erro: unknown) =>
    void process.stderr.write(`quobrin-mcp: ${tipo}: ${mensagemDe(erro).replace(/\s*\n\s*/g, ' ')}\n`);
  process.on('uncaughtException', anotar('exceção'));
  process.on('unhandledRejection', anotar('rejeição não tratada'));
  // With nobody reading, each note would raise the next.
  process.stderr.on('error', () => {});
}

function servir(ferramentas: readonly Ferramenta[], programa: URL): void {
  const atendimento = criarAtendimento(ferramentas, programa);
  const ler = criarLeitor(escrever, (mensagem) => void tratar(mensagem, atendimento, escrever));

  let encerrando = false;
  const encerrar = async (): Promise<void> => {
    if (encerrando) return;
    encerrando = true;
    process.stdin.off('data', ler);
    await atendimento.encerrar();
    // The last answers are written in this turn of the loop, and must then get through the pipe.
    setImmediate(() => process.stdout.write('', () => process.exit(0)));
  };
  process.stdin.setEncoding('utf8').on('data', ler).on('end', encerrar).on('error', encerrar);
  process.stdout.on('error', encerrar);
  for (const sinal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.on(sinal, encerrar);
}
