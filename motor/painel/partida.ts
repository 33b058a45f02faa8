// From the start of the process to the first request: data folder, signals, port, ready message.

import type { Server } from 'node:http';
import type { CascaAbreArquivo, CascaPedeFim, MotorPronto } from '../../comum/api.ts';
import { codigoDoErro, mensagemDe } from '../../comum/erros.ts';
import { PORTA_DO_MOTOR } from '../../comum/porta.ts';
import * as celular from '../lib/gravacao/celular.ts';
import { liberarProjeto } from '../lib/mesa/permitidos.ts';
import { lembrarPrograma } from '../lib/mesa/programa.ts';
import { valorDe } from '../lib/sistema/argumentos.ts';
import { quandoOrfao } from '../lib/sistema/orfao.ts';
import { pastasPadrao } from '../lib/sistema/pastas.ts';
import { endurecerDados, presoPorDisco } from '../lib/sistema/plataforma.ts';
import { escutaLocal } from '../lib/sistema/rede.ts';
import { suportarFimDoTerminal } from '../lib/sistema/terminal.ts';
import { migrarDados } from './migrar.ts';
import { criarServidor, pilhaDe } from './servidor.ts';

const MAX_TENTATIVAS = 12;

export async function iniciar(): Promise<void> {
  sobreviver();
  await lembrarPrograma();
  await migrarDados();
  endurecerDados();
  aceitarFim();
  celular.aoMudar(escutaLocal);
  // Only whoever started the engine can speak on this channel; no request can widen what it may read.
  process.on('message', (mensagem: Partial<CascaAbreArquivo> | null) => void liberarProjeto(mensagem?.abrir));
  const porta = portaPedida(process.argv, process.env);
  try {
    await anunciar(await subir(criarServidor(), porta));
  } catch (erro) {
    console.error(`\n❌ o QUOBRIN não conseguiu subir: ${mensagemDe(erro)}\n`);
    process.exit(1);
  }
}

/** Nothing that a request or a task leaves behind may take the engine down with it. */
function sobreviver(): void {
  // Whoever started the engine may stop reading what it says.
  for (const saida of [process.stdout, process.stderr]) saida.on('error', () => {});
  process.on('uncaughtException', (erro) => console.error('quobrin: exceção não tratada:', pilhaDe(erro)));
  process.on('unhandledRejection', (motivo) =>
    console.error('quobrin: rejeição não tratada:', pilhaDe(motivo)),
  );
}

function aceitarFim(): void {
  const encerrar = (): void => {
    // Node waits for its threads even then.
    if (presoPorDisco()) process.once('exit', () => process.kill(process.pid, 'SIGKILL'));
    process.exit(0);
  };
  suportarFimDoTerminal();
  for (const sinal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) process.on(sinal, encerrar);
  process.on('message', (mensagem: Partial<CascaPedeFim> | null) => mensagem?.encerrar && encerrar());
  // The shell that started the engine is gone, perhaps killed: nobody else would end it.
  quandoOrfao(encerrar);
}

export function portaPedida(argumentos: readonly string[], env: NodeJS.ProcessEnv): number {
  const porta = Number(valorDe(argumentos, 'porta') || env.QUOBRIN_PORTA || PORTA_DO_MOTOR);
  return Number.isNaN(porta) ? PORTA_DO_MOTOR : porta;
}

/** Listens on this machine only, at the first free port from `porta` on, and gives that port. */
async function subir(servidor: Server, porta: number, tentativa = 0): Promise<number> {
  try {
    return await escutar(servidor, porta);
  } catch (erro) {
    const ocupada = codigoDoErro(erro) === 'EADDRINUSE';
    if (!ocupada || tentativa >= MAX_TENTATIVAS) throw erro;
    console.log(`   porta ${porta} ocupada, tentando ${porta + 1}…`);
    return subir(servidor, porta + 1, tentativa + 1);
  }
}

function escutar(servidor: Server, porta: number): Promise<number> {
  return new Promise((resolver, rejeitar) => {
    servidor.once('error', rejeitar);
    servidor.listen(porta, '127.0.0.1', () => {
      servidor.off('error', rejeitar);
      const endereco = servidor.address();
      resolver(typeof endereco === 'object' && endereco ? endereco.port : porta);
    });
  });
}

async function anunciar(porta: number): Promise<void> {
  // Other programs look for "localhost:" and the port in this line.
  console.log(`\n🎞  QUOBRIN · http://localhost:${porta}`);
  // Before the folders: whoever waits for the port needn't wait for a sleeping disk as well.
  process.send?.({ pronto: true, porta } satisfies MotorPronto);
  const pastas = await pastasPadrao();
  const linhas = [`   pastas visíveis: ${pastas.length}`, ...pastas.map((pasta) => `     · ${pasta}`), ''];
  console.log(linhas.join('\n'));
}
