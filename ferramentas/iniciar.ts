// What `npm start` runs after the set-up: Quobrin in its window, or else in the system's browser. It takes
// a project (`npm start -- aula.qbrn.json`), and a port (`--porta=5000`), which means the browser.

import { abrirJanela } from './iniciar/janela.ts';
import { abrirNoNavegador } from './iniciar/navegador.ts';
import { buscarWhisper } from './iniciar/whisper.ts';

// npm runs this in the package's folder; a path was typed in another.
if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD);

const args = process.argv.slice(2);
const aoAbrir = (): void => void buscarWhisper();
const fim = await abrirJanela(args, aoAbrir);
if ('codigo' in fim) {
  process.exitCode = fim.codigo;
} else {
  console.log(`Sem janela própria (${fim.motivo}): abrindo o Quobrin no navegador.\n`);
  await abrirNoNavegador(args, aoAbrir);
}
