// Runs the audio engine's commands, one job at a time: two of its models don't fit on the graphics processor.

import type { ChildProcess } from 'node:child_process';
import { mkdir } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { mensagemDe } from '../../../../comum/erros.ts';
import { marcarPrazo } from '../../sistema/prazo.ts';
import { iniciarFilho } from '../../sistema/tarefas.ts';
import { apagar } from '../som-gerado.ts';

export type Controle = {
  /** Gets the engine's process when it starts. Killing that process tree cancels the job. */
  aoFilho?: (filho: ChildProcess) => void;
  /** Gets the engine's progress text, piece by piece. */
  aoLog?: (texto: string) => void;
};

export type Comando = {
  raiz: string;
  programa: keyof typeof PRAZO_EM_MINUTOS;
  args: readonly string[];
  env?: NodeJS.ProcessEnv;
};

const PRAZO_EM_MINUTOS = { 'estudio-voz': 15, voz: 15, trilha: 30 };
const LETRAS_DE_ERRO = 4000;

let ultimo: Promise<unknown> = Promise.resolve();

/**
 * The job takes its place in the queue and starts at once, so that a refusal or a file that is already
 * there doesn't wait. It must await `vez` before it runs a command.
 */
export function naFila<R>(trabalho: (vez: Promise<unknown>) => Promise<R>): Promise<R> {
  const resultado = trabalho(ultimo);
  ultimo = Promise.allSettled([ultimo, resultado]).then(() => {});
  return resultado;
}

/** Gives `gerar` the name for "--saida", and removes what the engine writes under that name. */
export async function comSaidaCrua<R>(arquivo: string, gerar: (base: string) => Promise<R>): Promise<R> {
  const { dir, name } = parse(arquivo);
  // The engine sets the extension of the name it is given, and would cut the name at a dot.
  const base = join(dir, `${name.replaceAll('.', '-')}-cru`);
  const crus = ['.wav', '-1.wav', '.json'].map((fim) => base + fim);
  await mkdir(dir, { recursive: true });
  // The remains of a job that was broken off must not pass for this one's sound.
  await apagar(...crus);
  return gerar(base).finally(() => apagar(...crus));
}

/** A person's text as an argument. A blank in front keeps a leading hyphen from making it an option. */
export function comoTexto(texto: string): string {
  return texto.startsWith('-') ? ` ${texto}` : texto;
}

/** The command's standard output. */
export function rodar(comando: Comando, { aoFilho, aoLog }: Controle): Promise<string> {
  return new Promise((resolver, recusar) => {
    const filho = iniciar(comando);
    const minutos = PRAZO_EM_MINUTOS[comando.programa];
    const prazo = marcarPrazo(minutos * 60_000, () => {
      // The rest of its process group is killed as soon as it has gone.
      filho.kill('SIGKILL');
      recusar(
        new Error(
          `o motor de áudio passou de ${minutos} min sem terminar — tente um texto ou trilha mais curtos`,
        ),
      );
    });
    let saida = '';
    let erros = '';
    filho.stdout?.setEncoding('utf8').on('data', (texto: string) => {
      saida += texto;
      aoLog?.(texto);
    });
    filho.stderr?.setEncoding('utf8').on('data', (texto: string) => {
      erros = (erros + texto).slice(-LETRAS_DE_ERRO);
    });
    filho.on('error', (erro) => recusar(naoChamou(erro)));
    filho.on('close', (status, sinal) => {
      prazo.soltar();
      if (status === 0) resolver(saida);
      else if (sinal) recusar(new Error('a geração foi interrompida'));
      else
        recusar(
          new Error(`o motor de áudio recusou (${explicar(`${erros}\n${saida}`) || `código ${status}`})`),
        );
    });
    if (filho.pid !== undefined) aoFilho?.(filho);
  });
}

function iniciar({ raiz, programa, args, env }: Comando): ChildProcess {
  try {
    return iniciarFilho(join(raiz, programa), args, {
      cwd: raiz,
      env: { ...process.env, QUOBRIN_CHAMOU: '1', ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
    });
  } catch (erro) {
    throw naoChamou(erro);
  }
}

function naoChamou(erro: unknown): Error {
  return new Error(`não consegui chamar o motor de áudio (${mensagemDe(erro)})`);
}

/** The last line that is not one of the warnings which Python libraries print on their way out. */
function explicar(dito: string): string {
  const linhas = dito.split(/[\r\n]/).map((linha) => linha.trim());
  const ultima = linhas.findLast((linha) => linha && !/warning|warn\(/i.test(linha)) ?? '';
  return ultima.replace(/^🔴\s*/u, '').slice(0, 200);
}
