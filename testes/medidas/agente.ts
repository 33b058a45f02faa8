// How long an agent waits: for the program to start, for one edit of a large project, around a render, and for a plan.

import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { exigirPrograma } from '../../motor/lib/sistema/processo.ts';
import { type Linha, planoDe } from '../agente/planos.ts';
import { type Agente, abrirLinhas, conectar } from '../agente/programa.ts';
import { arquivoCom, clipeDe } from '../agente.ts';
import { video } from '../midia.ts';
import { type Medida, mediana, tempo } from './medida.ts';

/**
 * Resolved from this module's own address, so the measures can be run from any working directory.
 */
const LINHA_DE_COMANDO = fileURLToPath(new URL('../../motor/quobrin.js', import.meta.url));

export const AGENTE: readonly Medida[] = [
  {
    ...tempo(
      'agente: da partida à lista de ferramentas',
      async () => {
        // Opened inside the timed work, so the figure runs from the start of the program to its
        // first answer. The server is returned for the second function to close.
        const servidor = abrirLinhas();
        await servidor.pedir('tools/list');
        return servidor;
      },
      (servidor) => servidor.fechar(),
    ),
    meta: 1000,
  },

  comAgente('agente: uma edição num projeto de 200 clipes', 100, async ({ chamar }) => {
    // Written before the clock starts: only the call that edits clip 100, near the middle of the
    // list, is counted.
    const projeto = await arquivoCom([{ clipes: Array.from({ length: 200 }, (_, i) => clipeDe(2 * i, 2)) }]);
    return duracaoDe(() => chamar('ajustar_clipe', { projeto, clipe: 100, volume: 0.5 }));
  }),

  comAgente('agente: o ping mais lento durante um render', 50, async ({ chamar, cliente }) => {
    let renderizando = true;
    // Not awaited here, so that the pings overlap the render. The flag falls on failure too, as
    // `sondar` would otherwise never stop.
    const render = chamar('renderizar', await umFilme()).finally(() => {
      renderizando = false;
    });
    let maior = 0;
    const sondar = async (): Promise<void> => {
      // One ping at a time, keeping the slowest: waits of 3, 12 and 5 ms give 12.
      while (renderizando) maior = Math.max(maior, await duracaoDe(() => cliente.ping()));
    };
    await Promise.all([render, sondar()]);
    return maior;
  }),

  comAgente('agente: renderizar, além da linha de comando', 1000, async ({ chamar }) => {
    // Both films are prepared before either render is timed.
    const [pedido, { projeto, saida }] = [await umFilme(), await umFilme()];
    const comando = [LINHA_DE_COMANDO, `--projeto=${projeto}`, `--saida=${saida}`];
    const peloAgente = await duracaoDe(() => chamar('renderizar', pedido));
    // The second render starts once the first has ended, so they don't compete. With 2500 ms
    // through the agent and 1900 by command, the result is 600; it can be negative.
    return peloAgente - (await duracaoDe(() => exigirPrograma(process.execPath, comando)));
  }),

  comAgente('agente: um plano de 30 passos', 3000, async ({ chamar }) => {
    const pedido = await umPlanoLongo();
    return duracaoDe(() => chamar('executar_plano', pedido));
  }),

  comAgente('agente: um plano já aplicado, de novo', 300, async ({ chamar }) => {
    const pedido = await umPlanoLongo();
    // Applied once off the clock, so that the timed call meets the same plan with its work done.
    await chamar('executar_plano', pedido);
    return duracaoDe(() => chamar('executar_plano', pedido));
  }),
];

/**
 * `milissegundos` returns its own figure, which lets each measure leave its preparation out. One
 * connection serves all the repeats and is closed even when one fails.
 */
function comAgente(nome: string, meta: number, milissegundos: (agente: Agente) => Promise<number>): Medida {
  const medir = async (): Promise<number> => {
    const agente = await conectar();
    return mediana(() => milissegundos(agente)).finally(agente.fechar);
  };
  return { nome, unidade: 'ms', meta, medir };
}

async function duracaoDe(trabalho: () => Promise<unknown>): Promise<number> {
  const inicio = performance.now();
  await trabalho();
  return performance.now() - inicio;
}

async function umFilme(): Promise<{ projeto: string; saida: string }> {
  const clipes = [clipeDe(0, 1, { caminho: await video() })];
  const projeto = await arquivoCom([{ clipes }], { resolucao: '1080p', codec: 'h264' });
  return { projeto, saida: join(dirname(projeto), 'filme.mp4') };
}

async function umPlanoLongo() {
  const clipes = Array.from({ length: 15 }, (_, i) => clipeDe(2 * i, 2));
  // Two steps for each of 15 clips make the 30; `clipe` is the index, 0 to 14.
  const linhas = clipes.flatMap((_, clipe): Linha[] => [
    ['audio_clipe', { clipe, modelo: 'voz' }],
    ['ajustar_clipe', { clipe, volume: 0.8 }],
  ]);
  return { projeto: await arquivoCom([{ clipes }]), plano: planoDe(...linhas) };
}
