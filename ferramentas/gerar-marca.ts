// Draws the brand as images where SVG won't do: few FFmpeg builds read it, which the end card is made with,
// and the macOS Dock shows none. Needs Chromium:
//   node dist/ferramentas/gerar-marca.js

import { pathToFileURL } from 'node:url';
import { recursos } from '../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';

const IMAGENS = [
  { desenho: 'quobrin-logotipo-branco.svg', imagem: 'quobrin-logotipo-branco-2100.png', tamanho: '2071,501' },
  { desenho: 'quobrin-icone.svg', imagem: 'quobrin-1024.png', tamanho: '1024,1024' },
];

for (const { desenho, imagem, tamanho } of IMAGENS)
  await exigirPrograma('chromium', [
    ...['--headless', '--no-sandbox', '--disable-gpu', '--hide-scrollbars', '--force-device-scale-factor=1'],
    ...['--default-background-color=00000000', `--window-size=${tamanho}`],
    `--screenshot=${recursos('marca', imagem)}`,
    pathToFileURL(recursos('marca', desenho)).href,
  ]);
