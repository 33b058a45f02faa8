// Runs in the window before the page, and gives it the menu's commands and nothing else: no way leads
// from the page to the shell. In the sandbox it must be CommonJS and can load none of our files.

import type { ComandoDeMenu, Ponte } from '../comum/api.ts';

const { contextBridge, ipcRenderer }: typeof import('electron') = require('electron');

const PERMITIDOS: readonly ComandoDeMenu[] = [
  'novo',
  'abrir',
  'salvar',
  'importar',
  'exportar',
  'desfazer',
  'refazer',
  'cortar',
  'duplicar',
  'excluir',
];

contextBridge.exposeInMainWorld('QBAPP', {
  noAplicativo: true,
  aoComando(atender) {
    // The event stays here: it holds the channel.
    ipcRenderer.on('qb-comando', (_, recebido: unknown) => {
      const comando = PERMITIDOS.find((permitido) => permitido === recebido);
      if (comando) atender(comando);
    });
  },
} satisfies Ponte);
