// Finds the engine that serves the editor, or starts one that outlives the agent.

import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { escrito, type Registro, registro } from '../../../comum/registro.ts';
import { marcarPrazo, noPrazo, type Prazo } from '../../../motor/lib/sistema/prazo.ts';
import { caminhoReal } from '../../caminhos.ts';
import { chamada } from '../../chamada.ts';

/** `pid` is there when this call started the engine. */
export type MotorNoAr = { porta: number; pid?: number | undefined };

const PAINEL = fileURLToPath(new URL('../../../motor/painel.js', import.meta.url));

/** Milliseconds for an answer to the probe, and for the engine's start. */
const PRAZO_DA_SONDA = 1500;
const PRAZO_DO_MOTOR = 25_000;

/** The engine on this port, else a new one, which moves to a later port when another program holds this one. */
export async function garantirMotor(pedida: number, prazoDaSonda = PRAZO_DA_SONDA): Promise<MotorNoAr> {
  const resposta = await pedir(pedida, '/api/pastas', prazoDaSonda).catch(() => null);
  if (resposta?.status === 200 && Array.isArray(resposta.corpo.pastas)) return { porta: pedida };
  chamada().signal.throwIfAborted();

  // With a message channel, or through `iniciarFilho`, the engine would end with the agent.
  const motor = spawn(process.execPath, [PAINEL, `--porta=${pedida}`], {
    detached: true,
    windowsHide: true,
    stdio: ['ignore', 'pipe', 'ignore'],
    env: { ...process.env, ELECTRON_RUN_AS_NODE: '1' },
  });
  try {
    return { porta: await portaAnunciada(motor), pid: motor.pid };
  } finally {
    motor.stdout.destroy();
    motor.unref();
  }
}

/** The page opens a path only in a folder that was opened. Fails with the engine's own refusal. */
export async function liberarProjeto(porta: number, projeto: string): Promise<void> {
  const dir = dirname(await caminhoReal(projeto));
  // The answer doesn't matter: the project may lie in a folder that is always open.
  await pedir(porta, `/api/listar?${new URLSearchParams({ dir, parcial: '1' })}`);
  const { status, corpo } = await pedir(porta, `/api/projeto?${new URLSearchParams({ arquivo: projeto })}`);
  if (status !== 200) throw new Error(escrito(corpo.erro) || `o motor do Quobrin respondeu ${status}`);
}

async function pedir(
  porta: number,
  caminho: string,
  prazo = PRAZO_DO_MOTOR,
): Promise<{ status: number; corpo: Registro }> {
  try {
    return await noPrazo(prazo, async (signal) => {
      const resposta = await fetch(`http://127.0.0.1:${porta}${caminho}`, {
        headers: { 'X-Quobrin': '1' },
        redirect: 'manual',
        signal,
      });
      return { status: resposta.status, corpo: registro(await resposta.json()) };
    });
  } catch (cause) {
    throw new Error(`o motor do Quobrin não respondeu na porta ${porta} — tente de novo`, { cause });
  }
}

function portaAnunciada(motor: ChildProcess): Promise<number> {
  let limite: Prazo;
  return new Promise<number>((resolver, rejeitar) => {
    let dito = '';
    motor.stdout?.setEncoding('utf8').on('data', (parte: string) => {
      dito += parte;
      // Only the character after the digits shows that they are all there.
      const [, porta] = /localhost:(\d+)\D/.exec(dito) ?? [];
      if (porta) resolver(Number(porta));
    });
    once(motor, 'exit', { signal: chamada().signal }).then(
      ([codigo, sinal]) =>
        rejeitar(new Error(`o motor do Quobrin saiu com código ${codigo ?? sinal} antes de subir`)),
      rejeitar,
    );
    const demorou = `o motor do Quobrin não subiu em ${PRAZO_DO_MOTOR / 1000} s — rode \`node "${PAINEL}"\` à mão para ver o erro`;
    limite = marcarPrazo(PRAZO_DO_MOTOR, () => rejeitar(new Error(demorou)));
  }).finally(() => limite.soltar());
}
