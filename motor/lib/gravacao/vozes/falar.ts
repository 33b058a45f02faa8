// Has the system speak a text into a file. Its speech service sometimes hangs for good, so a run whose
// file stops growing is killed and started again.

import { statSync } from 'node:fs';
import { numero } from '../../../../comum/numeros.ts';
import type { Maquina } from '../../sistema/plataforma.ts';
import { type Fim, rodarPrograma } from '../../sistema/processo.ts';
import { apagar } from '../som-gerado.ts';
import { type Fala, sistemaDe } from './sistemas.ts';

/**
 * Only runs that the watch aborted use up these attempts; any other failure ends the loop at once.
 */
const TENTATIVAS = 3;
const PRAZO_MS = 600_000;
const ENTRE_LEITURAS_MS = 1000;

export async function sintetizarCru(fala: Fala, maquina: Maquina): Promise<void> {
  for (let tentativa = 0; tentativa < TENTATIVAS; tentativa++) {
    // What a killed run left behind has to go first, so that the watch measures only the new run's
    // file.
    await apagar(fala.cru);
    const fim = await sintetizarUmaVez(fala, maquina);
    // The abort comes from the watch alone. Running into PRAZO_MS is a different error, so a text
    // that is too long is reported instead of being spoken three times.
    if (fim.error?.code === 'ABORT_ERR') continue;
    if (fim.error || fim.status !== 0) throw new Error(motivoDe(fim));
    return;
  }
  throw new Error(
    `a voz do sistema travou ${TENTATIVAS}× seguidas (${maquina.sistema === 'win32' ? 'Windows' : 'macOS'}) — feche e abra o Quobrin e tente de novo; as vozes neurais não dependem dela`,
  );
}

async function sintetizarUmaVez(fala: Fala, maquina: Maquina): Promise<Fim> {
  const sistema = sistemaDe(maquina);
  const { args, env, input = '' } = sistema.falar(fala);
  const travou = new AbortController();
  const vigia = vigiar(fala.cru, () => travou.abort());
  const fim = await rodarPrograma(sistema.programa, args, {
    env: { ...maquina.env, ...env },
    input,
    timeout: PRAZO_MS,
    killSignal: 'SIGKILL',
    signal: travou.signal,
  });
  // Without this the timer would go on reading the file after the program has ended.
  clearInterval(vigia);
  return fim;
}

/** Readings are counted instead of the clock, so that a machine that slept is not taken for a stall. */
function vigiar(arquivo: string, aoTravar: () => void): NodeJS.Timeout {
  // A setting that comes out as 0 or NaN also falls back to 25 seconds.
  const travaMs = numero(process.env.QB_VOZ_TRAVA_MS) || 25_000;
  // No file has this size, so the first reading never counts as a standstill.
  let anterior = -1;
  let paradoMs = 0;
  return setInterval(() => {
    const tamanho = tamanhoDe(arquivo);
    paradoMs = tamanho === anterior ? paradoMs + ENTRE_LEITURAS_MS : 0;
    anterior = tamanho;
    // With 25,000 ms, a file that never grows gives 0 at the first reading and 26,000 at the 27th,
    // which aborts the run after about 27 seconds. One change in size starts the count again.
    if (paradoMs > travaMs) aoTravar();
  }, ENTRE_LEITURAS_MS);
}

function tamanhoDe(arquivo: string): number {
  try {
    return statSync(arquivo).size;
  } catch {
    // A file that doesn't exist yet counts as empty, so a program that never creates it is stopped
    // too.
    return 0;
  }
}

function motivoDe({ error, status, signal, stderr }: Fim): string {
  if (error?.code === 'ETIMEDOUT')
    return 'a voz do sistema não terminou em 10 min — texto longo demais; divida em cartelas';
  if (error) return `não consegui chamar a voz do sistema (${error.message})`;
  // The last line of the error output, at most 120 characters of it; if that is empty, the message
  // names the exit code or the signal.
  const ultima = stderr.trim().split('\n').at(-1)?.trim().slice(0, 120);
  return `a voz do sistema recusou o texto (${ultima || `código ${status ?? signal}`})`;
}
