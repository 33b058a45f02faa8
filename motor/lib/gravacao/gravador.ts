// One ffmpeg that holds a microphone, a camera or the screen open. It would record on after its owner is
// gone, and killing it leaves a file unclosed: so it is asked to end, by its owner or else by a watcher.

import { type ChildProcess, spawn as iniciar } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { spawn } from '../programas/ff.ts';
import { linhasDe } from '../sistema/linhas.ts';
import { marcarPrazo, type Prazo } from '../sistema/prazo.ts';
import type { Vigiado } from './gravador/vigia.ts';

export type OpcoesDoGravador = Pick<Vigiado, 'renomear' | 'apagar'> & {
  /** Each line of standard output, where `-progress pipe:1` writes. */
  aoProgresso?: (linha: string) => void;
  /** Each line of standard error, and the reason why ffmpeg could not be started. */
  aoRelatar?: (linha: string) => void;
  /** Starts the program that feeds ffmpeg. It is killed when ffmpeg ends. */
  fonte?: {
    iniciar(ffmpeg: ChildProcess): ChildProcess;
    /** It writes into ffmpeg's standard input, where a quit line would become samples. */
    pelaEntrada: boolean;
  };
};

/** Milliseconds after the request to close at which ffmpeg gets SIGINT and SIGKILL. */
type Prazos = { interromper?: number; matar: number };

export type Gravador = {
  /** ffmpeg's exit code, after its last line was read; null when a signal ended it or it never started. */
  fim: Promise<number | null>;
  /** Asks ffmpeg to close its file, and waits for its end. A second call only waits. */
  fechar(prazos: Prazos): Promise<number | null>;
  /** For a file that is thrown away. */
  matar(): Promise<number | null>;
};

/** The requests to close of all that run. */
const abertos = new Set<() => void>();
let vigiando = false;

/** `args` must not hold `-nostdin`: the quit line on standard input is the clean stop. */
export async function abrirGravador(
  args: readonly string[],
  opcoes: OpcoesDoGravador = {},
): Promise<Gravador> {
  const { aoProgresso = () => {}, aoRelatar = () => {} } = opcoes;
  // Detached, or Ctrl+C in the terminal, and on Windows the owner's end, would kill it in mid-write.
  const ffmpeg = await spawn(args, { stdio: 'pipe', detached: true });
  ffmpeg.on('error', (erro) => aoRelatar(erro.message));
  // A quit line may meet an ffmpeg that has just ended.
  ffmpeg.stdin?.on('error', () => {});
  if (ffmpeg.stdout) linhasDe(ffmpeg.stdout, aoProgresso);
  if (ffmpeg.stderr) linhasDe(ffmpeg.stderr, aoRelatar);

  const { pid } = ffmpeg;
  const fonte = pid === undefined ? undefined : opcoes.fonte?.iniciar(ffmpeg);
  const pelaEntrada = opcoes.fonte?.pelaEntrada ?? false;
  // At the end of its input ffmpeg closes the file by itself.
  if (pelaEntrada) fonte?.once('close', () => ffmpeg.stdin?.end());
  const { renomear, apagar } = opcoes;
  const vigia =
    pid === undefined
      ? undefined
      : iniciarVigia(ffmpeg, { pid, fonte: fonte?.pid, pelaEntrada, renomear, apagar });

  const pedirFim = (): void => {
    if (pelaEntrada) {
      fonte?.kill('SIGTERM');
      ffmpeg.stdin?.end();
    } else ffmpeg.stdin?.write('q\n');
  };
  fecharNaSaida(pedirFim);

  const prazos: Prazo[] = [];
  const fim = new Promise<number | null>((resolver) =>
    ffmpeg.once('close', (codigo) => {
      abertos.delete(pedirFim);
      for (const prazo of prazos) prazo.soltar();
      vigia?.kill('SIGKILL');
      fonte?.kill('SIGKILL');
      resolver(pid === undefined ? null : codigo);
    }),
  );
  return {
    fim,
    fechar({ interromper, matar }) {
      if (!abertos.delete(pedirFim)) return fim;
      pedirFim();
      if (interromper) prazos.push(marcarPrazo(interromper, () => ffmpeg.kill('SIGINT')));
      prazos.push(marcarPrazo(matar, () => ffmpeg.kill('SIGKILL')));
      return fim;
    },
    matar() {
      ffmpeg.kill('SIGKILL');
      return fim;
    },
  };
}

/** The watcher's input is a pipe that closes with this process, and its output is ffmpeg's input. */
function iniciarVigia(ffmpeg: ChildProcess, vigiado: Vigiado): ChildProcess {
  const programa = fileURLToPath(new URL('gravador/vigia.js', import.meta.url));
  const vigia = iniciar(process.execPath, [programa, JSON.stringify(vigiado)], {
    stdio: ['pipe', vigiado.pelaEntrada ? 'ignore' : ffmpeg.stdin, 'ignore'],
    env: { ...process.env, ELECTRON_RUN_AS_NODE: '1' },
    detached: true,
    windowsHide: true,
  });
  // The take goes on without a watcher: only an owner that is killed needs one.
  return vigia.on('error', () => {});
}

function fecharNaSaida(pedirFim: () => void): void {
  abertos.add(pedirFim);
  if (vigiando) return;
  vigiando = true;
  process.once('exit', () => {
    for (const pedir of abertos) pedir();
  });
}
