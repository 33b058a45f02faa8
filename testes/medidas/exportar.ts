// How the engine answers while an export keeps all processors busy.

import { Agent } from 'node:http';
import { join } from 'node:path';
import type { RespostaNovaTarefa, RespostaTarefa } from '../../comum/api.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { pastaDeTeste, video } from '../midia.ts';
import type { Motor } from '../motor.ts';
import type { Medida } from './medida.ts';
import { baixar, subir } from './motor.ts';

/**
 * Loads the engine with a long export and watches how it answers small questions meanwhile. Each
 * measure starts an engine of its own, waits until the export has made progress, and then asks one
 * route again and again for this many seconds. The same list of waits serves both figures: its
 * length gives the answers per second, its largest value the worst delay.
 */
const SEGUNDOS = 3;

export const EXPORTAR: readonly Medida[] = [
  {
    nome: 'perguntas por uma exportação em andamento',
    unidade: 'por segundo',
    meta: 2000,
    maisEMelhor: true,
    // 6,000 answers over the 3 seconds make 2,000 per second.
    medir: async () => (await esperas('/api/tarefa', 6)).length / SEGUNDOS,
  },
  {
    nome: 'a espera mais longa por /api/ocupado durante uma exportação',
    unidade: 'ms',
    medir: async () => Math.max(...(await esperas('/api/ocupado', 1))),
  },
];

/** Milliseconds until each answer, on connections that ask without pause. */
async function esperas(caminho: string, conexoes: number): Promise<number[]> {
  const motor = await subir();
  const id = await exportar(motor);
  // Kept-alive connections are used again, so the waits aren't mostly the cost of opening new
  // ones.
  const agent = new Agent({ keepAlive: true });
  // One deadline for all connections. A question sent just before it is still awaited and counted,
  // so the last answers can arrive a little after the 3 seconds.
  const fim = performance.now() + SEGUNDOS * 1000;
  const perguntar = async (): Promise<number[]> => {
    const lista: number[] = [];
    // Each connection asks its next question only after the last answer, so there are never more
    // than `conexoes` questions open at once.
    for (let antes = performance.now(); antes < fim; antes = performance.now()) {
      await baixar(motor.porta, `${caminho}?id=${id}`, agent);
      lista.push(performance.now() - antes);
    }
    return lista;
  };
  const listas = await esperar(
    `the answers to ${caminho}`,
    Promise.all(Array.from({ length: conexoes }, perguntar)),
  );
  agent.destroy();
  await motor.parar();
  return listas.flat();
}

/** The task of one that is being encoded, and will be for longer than anybody asks. */
async function exportar({ pedir }: Motor): Promise<string> {
  const clipe = { caminho: await video({ largura: 1080, altura: 1920, segundos: 60 }) };
  const projeto = { saida: join(pastaDeTeste(), 'longa.mp4'), codec: 'h264', trilhas: [{ clipes: [clipe] }] };
  const resposta = await pedir('/api/render', { projeto, duracaoAlvo: 60 });
  const { id }: RespostaNovaTarefa = JSON.parse(await resposta.text());
  return esperar(
    'the export to make progress',
    async () => {
      const tarefa: RespostaTarefa = JSON.parse(await (await pedir(`/api/tarefa?id=${id}`)).text());
      // Progress is looked at before the state. A task still at zero is asked about again through
      // `false`, and one that stopped running at zero throws its log instead of using up the long
      // timeout.
      if (tarefa.progresso > 0) return id;
      if (tarefa.estado !== 'rodando') throw new Error(tarefa.log);
      return false;
    },
    PRAZO_LONGO,
  );
}
