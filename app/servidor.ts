// The engine as the shell's child: its start, what it says, and its end.

import type { CascaAbreArquivo, CascaPedeFim, MotorPedeSaida, MotorPronto } from '../comum/api.ts';
import { PORTA_DO_MOTOR } from '../comum/porta.ts';
import type { Filho, Hospedeiro } from './hospedeiro.ts';
import { noPrazo } from './prazo.ts';

export type Servidor = {
  /** Fails with a sentence for the person. */
  porta: Promise<number>;
  noAr(): boolean;
  /** Lets a project file through that lies outside the folders the engine knows. */
  liberar(arquivo: string): void;
  parar(): Promise<void>;
};

const ESPERA_PELA_PORTA = 25_000;
const ESPERA_PELO_FIM = 2000;

/** `aoCair` hears of an end after the start that nobody asked for. */
export function subirServidor(hospedeiro: Hospedeiro, aoCair: () => void): Servidor {
  const filho = hospedeiro.iniciarMotor({ QUOBRIN_APP: '1', QUOBRIN_PORTA: String(PORTA_DO_MOTOR) });
  let estado: 'subindo' | 'no ar' | 'encerrado' = 'subindo';
  for (const saida of ['stdout', 'stderr'] as const)
    filho[saida]?.setEncoding('utf8').on('data', (pedaco) => hospedeiro.escrever(saida, `[motor] ${pedaco}`));

  const porta = new Promise<number>((resolver, rejeitar) => {
    const relogio = setTimeout(() => falhar('o motor não respondeu em 25 s'), ESPERA_PELA_PORTA);
    const falhar = (motivo: string): void => {
      clearTimeout(relogio);
      rejeitar(new Error(motivo));
    };
    filho.on('message', (mensagem: Partial<MotorPronto & MotorPedeSaida> | null) => {
      if (mensagem?.sair) hospedeiro.sair();
      if (!mensagem?.pronto || estado !== 'subindo') return;
      clearTimeout(relogio);
      estado = 'no ar';
      resolver(Number(mensagem.porta));
    });
    // After the start it is about a message to an engine that has ended, which 'exit' tells.
    filho.on('error', (erro: Error) => falhar(erro.message));
    filho.once('exit', (codigo) => {
      const caiu = estado === 'no ar';
      estado = 'encerrado';
      if (caiu) aoCair();
      else falhar(`o motor saiu com código ${codigo}`);
    });
  });

  return {
    porta,
    noAr: () => estado === 'no ar',
    liberar: (abrir) => filho.send({ abrir } satisfies CascaAbreArquivo),
    async parar() {
      if (estado === 'encerrado') return;
      estado = 'encerrado';
      await encerrar(hospedeiro, filho);
    },
  };
}

/** Waits for the end: a start that follows at once must find the port free, or it finds no drafts. */
async function encerrar(hospedeiro: Hospedeiro, filho: Filho): Promise<void> {
  if (filho.pid === undefined) return;
  const saiu = new Promise<boolean>((resolver) => filho.once('exit', () => resolver(true)));
  const noWindows = hospedeiro.sistema === 'win32';
  // Windows has no signal that the engine could handle, and a kill would leave its recorders' files unclosed.
  if (noWindows) filho.send({ encerrar: true } satisfies CascaPedeFim);
  else filho.kill('SIGTERM');
  if (await noPrazo(saiu, ESPERA_PELO_FIM, false)) return;
  if (noWindows) await hospedeiro.matarArvore(filho.pid);
  else filho.kill('SIGKILL');
}
