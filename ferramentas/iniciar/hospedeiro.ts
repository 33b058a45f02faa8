// Finds the program that hosts the window. Its package brings only an installer, which fetches it once.

import { mkdtemp, readdir, readFile, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { rodarPrograma } from '../../motor/lib/sistema/processo.ts';

/** Milliseconds without a new byte. A network that swallows requests never says no. */
const PACIENCIA = 30_000;

/** Null when it isn't there. `pacote` is the folder of Electron's package. */
export async function programaDaJanela(pacote: string): Promise<string | null> {
  // The installer writes this file last.
  const nome = await readFile(join(pacote, 'path.txt'), 'utf8').catch(() => '');
  const programa = join(pacote, 'dist', nome);
  return nome && (await existe(programa)) ? programa : null;
}

/** The installer loads an ES module with `require`, which Node does from 20.19 and 22.12 on, and 21 never. */
export function instaladorRodaEm(node: string): boolean {
  const [maior = 0, menor = 0] = node.split('.').map(Number);
  return maior > 22 || (maior === 22 && menor >= 12) || (maior === 20 && menor >= 19);
}

/** Waits as long as the download goes on, however slowly. Null when it fails or stands still. */
export async function baixarPrograma(pacote: string, paciencia = PACIENCIA): Promise<string | null> {
  const pasta = await mkdtemp(join(tmpdir(), 'quobrin-janela-'));
  const parada = new AbortController();
  let vistos = 0;
  const vigia = setInterval(async () => {
    const bytes = (await bytesEm(pasta)) + (await bytesEm(join(pacote, 'dist')));
    if (bytes === vistos) parada.abort();
    vistos = bytes;
  }, paciencia);
  await rodarPrograma(process.execPath, [join(pacote, 'install.js')], {
    env: { ...process.env, TMPDIR: pasta, TEMP: pasta, TMP: pasta },
    signal: parada.signal,
    killSignal: 'SIGKILL',
  });
  clearInterval(vigia);
  await rm(pasta, { recursive: true, force: true, maxRetries: 5 });
  return programaDaJanela(pacote);
}

/** Files come and go meanwhile; what can't be read counts as nothing. */
async function bytesEm(pasta: string): Promise<number> {
  const nomes = await readdir(pasta, { recursive: true }).catch(() => []);
  const itens = await Promise.all(nomes.map((nome) => stat(join(pasta, nome)).catch(() => null)));
  return itens.reduce((total, item) => total + (item?.isFile() ? item.size : 0), 0);
}
