// The application menu. It edits nothing: it names a command, and the page runs it. Its texts don't
// follow the page's language.

import type { ComandoDeMenu } from '../comum/api.ts';
import { abrirFontes, abrirRecurso, mostrarAmbiente, mostrarLicencas, salvarRelatorio } from './ajuda.ts';
import type { Casca } from './estado.ts';
import type { ItemDeMenu } from './hospedeiro.ts';

/**
 * Installs the whole bar in one call. On macOS an application menu comes first and holds the
 * environment check and the quit item; elsewhere `fimDoArquivo` puts both at the end of Arquivo,
 * so neither system goes without them.
 */
export function montarMenu(casca: Casca): void {
  const mac = casca.hospedeiro.sistema === 'darwin';
  casca.hospedeiro.instalarMenu([
    ...(mac ? [{ label: 'QUOBRIN', submenu: doAplicativo(casca) }] : []),
    { label: 'Arquivo', submenu: [...arquivo(casca), ...(mac ? [] : fimDoArquivo(casca))] },
    { label: 'Editar', submenu: editar(casca) },
    { label: 'Janela', submenu: janela(casca) },
    { label: 'Ajuda', submenu: ajuda(casca) },
  ]);
}

/**
 * For macOS only. Quitting by role goes through the host's ordinary quit, so the window's
 * `podeFechar` is still asked and may hold it.
 */
function doAplicativo(casca: Casca): ItemDeMenu[] {
  return [
    { label: 'Sobre o QUOBRIN', role: 'about' },
    { type: 'separator' },
    conferir(casca),
    { type: 'separator' },
    { label: 'Ocultar', role: 'hide' },
    { label: 'Ocultar os outros', role: 'hideOthers' },
    { type: 'separator' },
    { label: 'Sair do QUOBRIN', role: 'quit' },
  ];
}

/**
 * Saving is the one command here whose key the page handles itself, hence `teclaDaPagina`. The
 * other four keys are taken by the menu on every system.
 */
function arquivo(casca: Casca): ItemDeMenu[] {
  return [
    { label: 'Novo projeto', click: enviar(casca, 'novo'), accelerator: 'CmdOrCtrl+N' },
    { label: 'Abrir projeto…', click: enviar(casca, 'abrir'), accelerator: 'CmdOrCtrl+O' },
    { label: 'Salvar', click: enviar(casca, 'salvar'), ...teclaDaPagina(casca, 'CmdOrCtrl+S') },
    { type: 'separator' },
    { label: 'Importar mídia…', click: enviar(casca, 'importar'), accelerator: 'CmdOrCtrl+I' },
    { label: 'Exportar…', click: enviar(casca, 'exportar'), accelerator: 'CmdOrCtrl+E' },
  ];
}

/**
 * Begins with a separator because it is appended straight after the export item.
 */
function fimDoArquivo(casca: Casca): ItemDeMenu[] {
  return [{ type: 'separator' }, conferir(casca), { type: 'separator' }, { label: 'Sair', role: 'quit' }];
}

/**
 * The items with `click` act on the project, through the page. Those with a `role` are the host's
 * own editing actions for text, and send no command.
 */
function editar(casca: Casca): ItemDeMenu[] {
  return [
    { label: 'Desfazer', click: enviar(casca, 'desfazer'), ...teclaDaPagina(casca, 'CmdOrCtrl+Z') },
    { label: 'Refazer', click: enviar(casca, 'refazer'), ...teclaDaPagina(casca, 'CmdOrCtrl+Shift+Z') },
    { type: 'separator' },
    { label: 'Cortar no cursor', click: enviar(casca, 'cortar'), ...teclaDaPagina(casca, 'S') },
    { label: 'Duplicar', click: enviar(casca, 'duplicar'), ...teclaDaPagina(casca, 'CmdOrCtrl+D') },
    { label: 'Excluir', click: enviar(casca, 'excluir'), ...teclaDaPagina(casca, 'Delete') },
    { type: 'separator' },
    // On macOS a text field cuts only through the menu.
    ...(casca.hospedeiro.sistema === 'darwin' ? [{ role: 'cut', visible: false } as const] : []),
    { label: 'Copiar', role: 'copy' },
    { label: 'Colar', role: 'paste' },
    { label: 'Selecionar tudo', role: 'selectAll' },
  ];
}

function janela(casca: Casca): ItemDeMenu[] {
  return [
    { label: 'Recarregar', role: 'reload' },
    { label: 'Tela cheia', role: 'togglefullscreen' },
    { label: 'Aumentar', role: 'zoomIn' },
    { label: 'Diminuir', role: 'zoomOut' },
    { label: 'Tamanho normal', role: 'resetZoom' },
    { type: 'separator' },
    { label: 'Minimizar', role: 'minimize' },
    {
      label: 'Ferramentas de desenvolvimento',
      // The window is looked up at the click, not when the menu is built: `fechada` sets it to
      // null, and the item then does nothing.
      click: () => casca.janela?.alternarFerramentas(),
      accelerator: 'CmdOrCtrl+Alt+I',
    },
  ];
}

function ajuda(casca: Casca): ItemDeMenu[] {
  return [
    {
      label: 'Abrir no navegador',
      // Does nothing as long as there is no engine address to open.
      click: () => casca.endereco && casca.hospedeiro.abrirNoNavegador(casca.endereco),
    },
    { label: 'Pasta de LUTs', click: () => abrirRecurso(casca, 'luts') },
    { label: 'Pasta de fontes', click: () => abrirFontes(casca) },
    { type: 'separator' },
    conferir(casca),
    { label: 'Licenças de terceiros…', click: () => mostrarLicencas(casca) },
    { label: 'Salvar relatório do ambiente…', click: () => salvarRelatorio(casca) },
  ];
}

/**
 * Gives a new record at each call, since the item stands in two menus on every system: Ajuda, and
 * either Arquivo or the application menu.
 */
function conferir(casca: Casca): ItemDeMenu {
  return { label: 'Conferir o ambiente…', click: () => mostrarAmbiente(casca) };
}

/**
 * A new command must also be added to `PERMITIDOS` in the bridge, which silently drops any name it
 * doesn't list.
 */
function enviar(casca: Casca, comando: ComandoDeMenu): () => void {
  // Without a window the command is lost; it isn't kept for the next one.
  return () => casca.janela?.enviar(comando);
}

/**
 * A key that the page handles itself is only shown. macOS can't show one without taking it, and a plain
 * key taken by the menu would cut a clip at every "s" typed into a field.
 */
function teclaDaPagina({ hospedeiro }: Casca, accelerator: string): ItemDeMenu {
  // The item shows the key but leaves the press to the page: "S" gives `{ accelerator: 'S',
  // registerAccelerator: false }`.
  if (hospedeiro.sistema !== 'darwin') return { accelerator, registerAccelerator: false };
  // A "+" marks a combination. "CmdOrCtrl+S" is therefore taken by the menu, while "S" and
  // "Delete" give an empty record and the item shows no key.
  return accelerator.includes('+') ? { accelerator } : {};
}
