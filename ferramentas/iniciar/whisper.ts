// Gets whisper-cli at the first start, while the person is already at work: captions are made with it.

import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, open } from 'node:fs/promises';
import { join } from 'node:path';
import { anotarInstalador } from '../../motor/lib/programas/a-caminho.ts';
import { funciona, INSTALADOR, MAQUINA, type Maquina } from '../../motor/lib/sistema/plataforma.ts';

/** Tries once for a tree, whatever comes of it. Resolves when the installer has ended, and never fails. */
export async function buscarWhisper(maquina: Maquina = MAQUINA): Promise<void> {
  const { sistema, env, raiz } = maquina;
  // On Windows it is downloaded by hand, as the guide says.
  if (sistema === 'win32' || (await funciona('whisper-cli', '--help', undefined, maquina))) return;
  const pasta = join(raiz, 'ferramentas', 'bin');
  const registro = join(pasta, 'whisper-instalacao.log');
  // The log of an earlier try keeps this one from starting, and so does a tree that can't be written to.
  const saida = await mkdir(pasta, { recursive: true })
    .then(() => open(registro, 'wx'))
    .catch(() => null);
  if (!saida) return;

  console.log('\nInstalando o whisper.cpp, que faz as legendas (só desta vez). Pode ir trabalhando.');
  // In a session of its own it has no terminal at which to ask for a password, and closing Quobrin doesn't
  // break off the system's package manager.
  const instalador = spawn('nice', ['bash', join(raiz, INSTALADOR), 'whisper'], {
    stdio: ['ignore', saida.fd, saida.fd],
    detached: true,
    env,
  });
  instalador.unref();
  const fim = once(instalador, 'exit').catch(() => []);
  // Without the note, the page tells how to install by hand what is already on its way.
  if (instalador.pid) await anotarInstalador(instalador.pid, maquina).catch(() => {});
  const [codigo] = await fim;
  await saida.close();
  console.log(
    codigo === 0
      ? 'O whisper.cpp está instalado.'
      : `Não consegui instalar o whisper.cpp: o motivo está em ${registro}. Para tentar de novo: ${INSTALADOR} whisper`,
  );
}
