// What the engine's server costs whoever waits for it.

import { mkdirSync, truncateSync, writeFileSync } from 'node:fs';
import { Agent, get } from 'node:http';
import { join } from 'node:path';
import { exigirPrograma } from '../../motor/lib/sistema/processo.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { pastaDeTeste } from '../midia.ts';
import { type Motor, subirMotor } from '../motor.ts';
import { type Medida, tempo } from './medida.ts';

const GIGABYTE = 1024 ** 3;

export const MOTOR: readonly Medida[] = [
  {
    ...tempo(
      'motor pronto para atender',
      () => subir(),
      (motor) => motor.parar(),
    ),
    meta: 400,
  },
  { nome: 'perguntas por uma tarefa', unidade: 'por segundo', medir: pedidosPorSegundo },
  { nome: 'memória a mais depois de servir 1 GB', unidade: 'MB', meta: 100, medir: memoriaAoServir },
  { nome: 'lista dos modelos de IA', unidade: 'ms', meta: 300, medir: listaDosModelos },
];

/** In a home of its own: the person's data stay out of it. */
export function subir(env: NodeJS.ProcessEnv = {}): Promise<Motor> {
  // memoriaAoServir builds the same path by hand for its film, so the two must change together.
  const casa = join(pastaDeTeste(), 'pessoas', 'teste');
  mkdirSync(join(casa, 'Downloads'), { recursive: true });
  // The caller's variables are spread last, so they win over the home set here.
  return subirMotor({ HOME: casa, USERPROFILE: casa, APPDATA: casa, XDG_CONFIG_HOME: '', ...env });
}

async function listaDosModelos(): Promise<number> {
  const { porta, parar } = await subir();
  const duracao = await tempo('', () => baixar(porta, '/api/modelos-ia')).medir();
  await parar();
  return duracao;
}

/** As the page asks: a few connections, each kept open. */
async function pedidosPorSegundo(): Promise<number> {
  const { porta, parar } = await subir();
  const agent = new Agent({ keepAlive: true });
  let atendidos = 0;
  // Each loop sends its next request only after the last answer has ended. The deadline is checked
  // between requests, so an answer that arrives just after it still counts.
  const pedirAte = async (fim: number): Promise<void> => {
    while (performance.now() < fim) {
      await baixar(porta, '/api/tarefa?id=nenhuma', agent);
      atendidos += 1;
    }
  };
  const conexoes = async (segundos: number): Promise<unknown> => {
    const fim = performance.now() + segundos * 1000;
    return esperar("the engine's answers", Promise.all(Array.from({ length: 6 }, () => pedirAte(fim))));
  };
  // Half a second of warm-up, not counted. The wait covers all six loops, so no warm-up request is
  // still running when the count goes back to zero.
  await conexoes(0.5);
  atendidos = 0;
  await conexoes(2);
  agent.destroy();
  await parar();
  // The counted run lasts two seconds, so 5000 answers give 2500 per second.
  return atendidos / 2;
}

async function memoriaAoServir(): Promise<number> {
  const { porta, processo, parar } = await subir();
  const arquivo = join(pastaDeTeste(), 'pessoas', 'teste', 'Downloads', 'grande.mp4');
  writeFileSync(arquivo, '');
  // Stretches the empty file to its full length, which reads back as zeros, without a gigabyte
  // passing through this process.
  truncateSync(arquivo, GIGABYTE);
  // ps gives the resident size in kilobytes, and dividing by 1024 makes it megabytes.
  const memoria = async (): Promise<number> =>
    Number((await exigirPrograma('ps', ['-o', 'rss=', '-p', String(processo.pid)])).stdout) / 1024;
  const antes = await memoria();
  await esperar('the whole film', baixar(porta, `/api/video?f=${encodeURIComponent(arquivo)}`), PRAZO_LONGO);
  const depois = await memoria();
  await parar();
  // What the engine still holds once the film has been served. A peak reached in between does not
  // show here.
  return depois - antes;
}

/**
 * The body is thrown away, but it has to be read: without resume the response never reaches its
 * end and the promise never settles. The status is not looked at, so an error answer from the
 * server resolves like any other; only a failed connection or a broken response rejects.
 */
export function baixar(port: number, path: string, agent?: Agent): Promise<void> {
  return new Promise((resolver, rejeitar) => {
    const opcoes = { host: '127.0.0.1', port, path, headers: { 'X-Quobrin': '1' }, ...(agent && { agent }) };
    get(opcoes, (resposta) => resposta.on('end', resolver).on('error', rejeitar).resume()).on(
      'error',
      rejeitar,
    );
  });
}
