// Runs one outside program to its end without holding the event loop, and tells how it ended.

import { type ChildProcess, spawn } from 'node:child_process';
import { Socket } from 'node:net';
import { setImmediate } from 'node:timers/promises';
import { marcarPrazo, type Prazo } from './prazo.ts';

export type OpcoesDePrograma = {
  /** Milliseconds until the program is killed; none by default. */
  timeout?: number;
  killSignal?: NodeJS.Signals;
  /** Bytes that standard output and standard error may each hold before the program is killed. */
  maxBuffer?: number;
  /** 'buffer' gives standard output as bytes. */
  encoding?: 'utf8' | 'buffer';
  /** Text or bytes for standard input, which is closed otherwise. */
  input?: string | Uint8Array;
  /** Each is handed one more pipe to the program, which knows them as its descriptors 3, 4 and so on. */
  canos?: readonly ((cano: Socket) => void)[];
  cwd?: string;
  env?: NodeJS.ProcessEnv;
  /** Ends the program when it fires. */
  signal?: AbortSignal;
};

export type Fim<Saida = string> = {
  /** Null when the program never started or was killed. */
  status: number | null;
  signal: NodeJS.Signals | null;
  stdout: Saida;
  stderr: string;
  /** Set when the program could not start, ran out of time (ETIMEDOUT) or said too much (ENOBUFS). */
  error: NodeJS.ErrnoException | null;
};

/**
 * Whether a program was late or killed, or the system had no room to start it. It has answered nothing then, while one
 * that isn't installed has.
 */
export function ficouMudo({ error, signal }: Pick<Fim, 'error' | 'signal'>): boolean {
  return error ? error.code !== 'ENOENT' : signal !== null;
}

/** The failure of a program that had to succeed, with all that is known about its end. */
export class FalhaDePrograma extends Error {
  readonly status: number | null;
  readonly signal: NodeJS.Signals | null;
  readonly stdout: string | Buffer;
  readonly stderr: string;
  readonly code: string | undefined;

  constructor(programa: string, fim: Fim<string | Buffer>) {
    const motivo = fim.error?.message ?? (fim.signal ? `signal ${fim.signal}` : `exit status ${fim.status}`);
    super(`${programa}: ${motivo}${fim.stderr.trim() ? `\n${fim.stderr.trim()}` : ''}`);
    this.name = 'FalhaDePrograma';
    this.status = fim.status;
    this.signal = fim.signal;
    this.stdout = fim.stdout;
    this.stderr = fim.stderr;
    this.code = fim.error?.code ?? (/no space left on device/i.test(fim.stderr) ? 'ENOSPC' : undefined);
  }
}

/** A failure told in the words of a program, which help nobody but whoever looks for its cause. */
export class PalavrasDePrograma extends Error {}

const TETO_DE_SAIDA = 64 * 1024 * 1024;
/** Bytes that are joined before other work gets its turn: a millisecond or two each in fresh memory. */
const JUNTADOS_POR_VEZ = 2 ** 20;
const ESPERA_ANTES_DE_MATAR = 2000;

/** Never throws: a program that fails or can't be started says so in the result. */
export function rodarPrograma(
  programa: string,
  args: readonly string[],
  opcoes: OpcoesDePrograma & { encoding: 'buffer' },
): Promise<Fim<Buffer>>;
export function rodarPrograma(
  programa: string,
  args: readonly string[],
  opcoes?: OpcoesDePrograma,
): Promise<Fim>;
export function rodarPrograma(
  programa: string,
  args: readonly string[],
  opcoes: OpcoesDePrograma = {},
): Promise<Fim<string | Buffer>> {
  return new Promise((resolver) => {
    const teto = opcoes.maxBuffer ?? TETO_DE_SAIDA;
    const saida: Buffer[] = [];
    const erros: Buffer[] = [];
    let erro: NodeJS.ErrnoException | null = null;

    const terminar = async (status: number | null, signal: NodeJS.Signals | null): Promise<void> => {
      prazo?.soltar();
      opcoes.signal?.removeEventListener('abort', abortar);
      const bytes = await emUmSo(saida);
      resolver({
        status,
        signal,
        stdout: opcoes.encoding === 'buffer' ? bytes : bytes.toString('utf8'),
        stderr: Buffer.concat(erros).toString('utf8'),
        error: erro,
      });
    };
    const interromper = (codigo: string, motivo: string): void => {
      erro ??= Object.assign(new Error(`${programa} ${motivo}`), { code: codigo });
      matar(filho, opcoes.killSignal ?? 'SIGTERM');
    };
    const abortar = (): void => interromper('ABORT_ERR', 'was cancelled');
    const juntar = (pedacos: Buffer[]) => {
      let total = 0;
      return (pedaco: Buffer): void => {
        total += pedaco.length;
        if (total <= teto) pedacos.push(pedaco);
        else interromper('ENOBUFS', `wrote more than ${teto} bytes`);
      };
    };

    const { canos = [] } = opcoes;
    let filho: ChildProcess;
    let prazo: Prazo | undefined;
    try {
      filho = spawn(programa, args, {
        cwd: opcoes.cwd,
        env: opcoes.env,
        windowsHide: true,
        stdio: [
          opcoes.input === undefined ? 'ignore' : 'pipe',
          'pipe',
          'pipe',
          ...canos.map(() => 'pipe' as const),
        ],
      });
    } catch (falha) {
      // Arguments that no program can receive, such as a path with a zero character.
      erro = falha as NodeJS.ErrnoException;
      void terminar(null, null);
      return;
    }
    filho.stdout?.on('data', juntar(saida));
    filho.stderr?.on('data', juntar(erros));
    // A program may end without having read its input.
    filho.stdin?.on('error', () => {});
    filho.stdin?.end(opcoes.input);
    for (const [i, ligar] of canos.entries()) {
      // Missing where the system had no descriptors left.
      const cano = filho.stdio?.[3 + i];
      // A broken pipe is told by the way in which the program ends.
      if (cano instanceof Socket) ligar(cano.on('error', () => {}));
    }
    filho.on('error', (falha: NodeJS.ErrnoException) => {
      erro ??= falha;
      if (filho.pid === undefined) void terminar(null, null);
    });
    filho.on('close', (status, signal) => void terminar(status, signal));
    const { timeout } = opcoes;
    if (timeout) prazo = marcarPrazo(timeout, () => interromper('ETIMEDOUT', `took more than ${timeout} ms`));
    if (opcoes.signal?.aborted) abortar();
    else opcoes.signal?.addEventListener('abort', abortar);
  });
}

/** Like `rodarPrograma`, for a program that must end with status 0: anything else throws. */
export function exigirPrograma(
  programa: string,
  args: readonly string[],
  opcoes: OpcoesDePrograma & { encoding: 'buffer' },
): Promise<Fim<Buffer>>;
export function exigirPrograma(
  programa: string,
  args: readonly string[],
  opcoes?: OpcoesDePrograma,
): Promise<Fim>;
export async function exigirPrograma(
  programa: string,
  args: readonly string[],
  opcoes: OpcoesDePrograma = {},
): Promise<Fim<string | Buffer>> {
  const fim = await rodarPrograma(programa, args, opcoes);
  if (fim.error || fim.status !== 0) throw new FalhaDePrograma(programa, fim);
  return fim;
}

/** Like `Buffer.concat`, which holds the event loop for 150 ms over the sound of an hour. */
async function emUmSo(pedacos: readonly Buffer[]): Promise<Buffer> {
  const bytes = Buffer.allocUnsafe(pedacos.reduce((total, { length }) => total + length, 0));
  let copiados = 0;
  let desdeAPausa = 0;
  for (const pedaco of pedacos) {
    if (desdeAPausa >= JUNTADOS_POR_VEZ) {
      await setImmediate();
      desdeAPausa = 0;
    }
    copiados += pedaco.copy(bytes, copiados);
    desdeAPausa += pedaco.length;
  }
  return bytes;
}

function matar(filho: ChildProcess, sinal: NodeJS.Signals): void {
  filho.kill(sinal);
  // A grandchild may hold the pipes open long after the program is gone.
  const soltar = (): void => {
    filho.kill('SIGKILL');
    for (const cano of filho.stdio?.slice(1) ?? []) cano?.destroy();
  };
  if (sinal === 'SIGKILL') soltar();
  else setTimeout(soltar, ESPERA_ANTES_DE_MATAR).unref();
}
