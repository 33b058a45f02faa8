// The part of the set-up that needs built code, run by `preparar.mjs` with its arguments: looks for the system's
// programs where the engine does, and installs what is missing where that takes no password. With the word
// `testes` also what only the tests need.

import { type SpawnOptions, spawn } from 'node:child_process';
import { once } from 'node:events';
import { comoInstalar, DO_QUOBRIN, DOS_TESTES, type Item, queFaltam, temPrograma } from './programas.ts';

const faltam = await queFaltam(process.argv[2] === 'testes' ? [...DO_QUOBRIN, ...DOS_TESTES] : DO_QUOBRIN);
if (faltam.length > 0) process.exitCode = (await instalar(faltam)) ? 0 : 1;

async function instalar(itens: readonly Item[]): Promise<boolean> {
  const prefixo = await aptSemPergunta();
  if (!prefixo) {
    console.error(comoInstalar(itens));
    return itens.every(({ opcional }) => opcional);
  }
  console.error(`Instalando do sistema: ${itens.map(({ nome }) => nome).join(', ')}…`);
  // sudo lets no variable through but those of its own command line.
  const apt = [...prefixo, 'env', 'DEBIAN_FRONTEND=noninteractive', 'apt-get'];
  // The update also fails over a single dead source of the person's, which needn't matter here.
  await rodar([...apt, 'update', '-qq'], { stdio: 'inherit' });
  // A fresh system may still be updating itself, and lets nobody else install meanwhile.
  const comando = [...apt, '-o', 'DPkg::Lock::Timeout=300', 'install', '-y', '-qq'];
  const certo = await rodar([...comando, ...itens.flatMap(({ apt }) => apt ?? [])], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  if (!certo) console.error(`Não deu certo: ${comando.join(' ')}`);
  return certo;
}

/** What stands before `apt-get` to run it without a question, or null where that can't be done. */
async function aptSemPergunta(): Promise<string[] | null> {
  if (!temPrograma('apt-get')) return null;
  if (process.getuid?.() === 0) return [];
  return (await rodar(['sudo', '-n', 'true'], { stdio: 'ignore' })) ? ['sudo', '-n'] : null;
}

async function rodar([programa = '', ...args]: readonly string[], opcoes: SpawnOptions): Promise<boolean> {
  return once(spawn(programa, args, opcoes), 'close').then(
    ([status]) => status === 0,
    // There is no such program.
    () => false,
  );
}
