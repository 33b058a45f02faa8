// The probes of the system's own tools, of the data folder and of the speech program.

import { once } from 'node:events';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { isAbsolute, join } from 'node:path';
import { entradas } from '../gravacao/audio-io.ts';
import { abrir, bin, pastaDados, portaOcupada } from '../sistema/plataforma.ts';
import { verificar } from '../sistema/rede.ts';
import type { Veredito } from './provar.ts';
import { linhasDe, rodar } from './rodar.ts';

/**
 * Prints one line for each card: its name, its driver and its memory, in units of 2^30 bytes with
 * one decimal.
 */
const PLACAS =
  'Get-CimInstance Win32_VideoController | ForEach-Object { ' +
  "$_.Name + ' | driver ' + $_.DriverVersion + ' | ' + [math]::Round($_.AdapterRAM / 1GB, 1) + ' GB' }";

/**
 * A status other than 0 can pass too: 1 with a usage text does, while 127 fails whatever was
 * printed, and so does a program that was killed.
 */
export async function chamarWhisper(): Promise<Veredito> {
  const programa = bin('whisper-cli');
  if (!isAbsolute(programa)) return { ok: false, detalhe: `binário ausente: ${programa}` };
  const fim = await rodar(programa, ['--help']);
  return {
    // A loader that misses a library names the program too, and ends with 127 or by a signal.
    ok: fim.status === 0 || (fim.status !== null && fim.status < 126 && /usage|whisper/i.test(fim.saida)),
    detalhe: `status ${fim.status} · ${(linhasDe(fim)[0] ?? fim.erro).slice(0, 80)}`,
  };
}

export async function detectarPorta(): Promise<Veredito> {
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  const servidor = createServer().listen(0, '127.0.0.1');
  await once(servidor, 'listening');
  const endereco = servidor.address();
  const porta = typeof endereco === 'object' && endereco ? endereco.port : 0;
  const antes = await portaOcupada(porta);
  // The event comes after `close` has returned, so it can't be missed here. Asking before it could
  // still find the port taken.
  await once(servidor.close(), 'close');
  const depois = await portaOcupada(porta);
  // Both answers count: a check that always said the same would fail one of them.
  return { ok: antes && !depois, detalhe: `ocupada=${antes} depois de fechar=${depois}` };
}

export async function verificarRede(): Promise<Veredito> {
  const rede = await verificar();
  // Only a system on which no method works fails the probe. Outside connections are counted in the
  // detail and don't change the verdict.
  if (rede.metodo === 'indisponivel')
    return { ok: false, detalhe: `método ${rede.metodo} · ? sockets · ? externos · ${rede.erro}` };
  return {
    ok: true,
    detalhe: `método ${rede.metodo} · ${rede.sockets.length} sockets · ${rede.externos.length} externos`,
  };
}

export async function gravarNosDados(): Promise<Veredito> {
  const pasta = join(pastaDados(), '.relatorio');
  const arquivo = join(pasta, 'prova çã.txt');
  const texto = 'ok ✓';
  // Also makes the data folder itself if it isn't there yet. Only the subfolder is removed
  // afterwards.
  await mkdir(pasta, { recursive: true });
  try {
    await writeFile(arquivo, texto);
    // The `await` inside the `try` matters: without it the folder could be removed before the file
    // is read.
    return { ok: (await readFile(arquivo, 'utf8')) === texto, detalhe: pastaDados() };
  } finally {
    await rm(pasta, { recursive: true, force: true });
  }
}

export async function listarEntradasDeAudio(): Promise<Veredito> {
  const nomes = (await entradas()).map(({ nome }) => nome);
  // A machine without any audio input passes as well; only an error while listing fails the probe.
  return { ok: true, detalhe: `${nomes.length} entrada(s): ${nomes.slice(0, 4).join(' | ')}` };
}

export async function listarPlacas(): Promise<Veredito> {
  const fim = await rodar('powershell', ['-NoProfile', '-NonInteractive', '-Command', PLACAS]);
  const placas = linhasDe(fim).join(' ; ');
  // The length is that of the joined text, not a number of cards, so it only rules out an empty or
  // nearly empty answer.
  return { ok: fim.status === 0 && placas.length > 3, detalhe: (placas || fim.erro).slice(0, 300) };
}

export async function abrirPasta(pasta: string): Promise<Veredito> {
  // A command interpreter would read this name as two commands.
  await writeFile(join(pasta, 'a&calc.txt'), '');
  // A process number proves that something was started, not that a window opened; the person has
  // to look for that.
  return {
    ok: typeof abrir(pasta).pid === 'number',
    detalhe: 'abriu o Explorador na pasta de provas (feche a janela); nenhuma calculadora deve abrir',
  };
}
