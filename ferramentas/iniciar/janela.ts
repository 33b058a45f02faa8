// Quobrin in its own window, where this machine can have one.

import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { valorDe } from '../../motor/lib/sistema/argumentos.ts';
import { MAQUINA, type Maquina } from '../../motor/lib/sistema/plataforma.ts';
import { baixarPrograma, instaladorRodaEm, programaDaJanela } from './hospedeiro.ts';

/** The app's exit code, or why there was no window. */
export type FimDaJanela = { codigo: number } | { motivo: string };

/** The shell says this just before it opens the window. */
const SUBIU = 'motor na porta';

export async function abrirJanela(
  args: readonly string[],
  aoAbrir: () => void,
  maquina: Maquina = MAQUINA,
  node = process.versions.node,
): Promise<FimDaJanela> {
  const { sistema, env, raiz } = maquina;
  if (valorDe(args, 'porta')) return { motivo: 'a janela escolhe a própria porta' };
  if (sistema === 'linux' && !env.DISPLAY && !env.WAYLAND_DISPLAY) return { motivo: 'não há tela gráfica' };
  const pacote = join(raiz, 'node_modules', 'electron');
  let programa = await programaDaJanela(pacote);
  if (!programa) {
    if (!instaladorRodaEm(node))
      return {
        motivo: `para baixar o Electron é preciso o Node 20.19, ou 22.12 ou mais novo; este é o ${node}`,
      };
    console.log('Baixando o programa da janela (Electron)…');
    programa = await baixarPrograma(pacote);
  }
  if (!programa) return { motivo: 'não consegui baixar o Electron' };
  console.log('Abrindo o Quobrin na sua própria janela.');
  return acompanhar(programa, [raiz, ...args], env, aoAbrir);
}

function acompanhar(
  programa: string,
  args: readonly string[],
  env: NodeJS.ProcessEnv,
  aoAbrir: () => void,
): Promise<FimDaJanela> {
  // The terminals of some editors set the switch that makes the host a plain script runner.
  const app = spawn(programa, args, {
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...env, ELECTRON_RUN_AS_NODE: undefined },
  });
  let subiu = false;
  let interrompido = false;
  app.stdout.on('data', (pedaco: Buffer) => {
    process.stdout.write(pedaco);
    if (subiu || !pedaco.includes(SUBIU)) return;
    subiu = true;
    aoAbrir();
  });
  // The terminal's Ctrl+C reaches the app by itself, and a second signal would end it without its question.
  const interromper = (sinal: NodeJS.Signals): void => {
    interrompido = true;
    if (sinal !== 'SIGINT') app.kill(sinal);
  };
  process.on('SIGINT', interromper).on('SIGTERM', interromper);

  return new Promise<FimDaJanela>((resolver) => {
    app.on('error', (erro) => resolver({ motivo: `o Electron não abriu (${erro.message})` }));
    app.on('close', (codigo, sinal) => {
      // A system that lacks one of its libraries, or refuses its sandbox.
      const falhou = codigo !== 0 && !subiu && !interrompido;
      resolver(
        falhou
          ? { motivo: `o Electron não abriu (${sinal ?? `código ${codigo}`})` }
          : { codigo: codigo ?? 1 },
      );
    });
  }).finally(() => process.off('SIGINT', interromper).off('SIGTERM', interromper));
}
