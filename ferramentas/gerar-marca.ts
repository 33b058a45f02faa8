// Draws the logotype as the image that the end card is made with, because few FFmpeg builds read SVG.
// Needs Chromium:
//   node dist/ferramentas/gerar-marca.js

import { pathToFileURL } from 'node:url';
import { recursos } from '../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';

const desenho = recursos('marca', 'quobrin-logotipo-branco.svg');
const imagem = recursos('marca', 'quobrin-logotipo-branco-2100.png');

await exigirPrograma('chromium', [
  ...['--headless', '--no-sandbox', '--disable-gpu', '--hide-scrollbars', '--force-device-scale-factor=1'],
  ...['--default-background-color=00000000', '--window-size=2071,501', `--screenshot=${imagem}`],
  pathToFileURL(desenho).href,
]);
