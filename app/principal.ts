// Entry of the desktop app: makes the shell's host of Electron. Nothing is decided here.

import { fileURLToPath } from 'node:url';
import { app, BrowserWindow, dialog, Menu, shell } from 'electron';
import { iniciar } from './ciclo.ts';
import { consultar, iniciarMotor, matarArvore } from './filhos.ts';
import type { Caixa, EventosDaJanela, EventosDoApp, Janela } from './hospedeiro.ts';
import { mostrarQuandoPronta } from './mostrar.ts';
import { perfilDaJanela } from './perfil.ts';

const nativas = new WeakMap<Janela, BrowserWindow>();

// Whoever started the app may stop reading what it says.
for (const saida of [process.stdout, process.stderr]) saida.on('error', () => {});

// The lock that makes this the only copy lies in there too.
app.setPath('userData', perfilDaJanela(app.getPath('appData')));

iniciar({
  sistema: process.platform,
  empacotado: app.isPackaged,
  argv: process.argv,
  pasta: process.cwd(),
  pedirTrava: () => app.requestSingleInstanceLock(),
  ouvir,
  sair: () => app.quit(),
  criarJanela,
  instalarMenu: (menus) => Menu.setApplicationMenu(Menu.buildFromTemplate(menus)),
  porIconeNoDock: (arquivo) => app.dock?.setIcon(arquivo),
  mostrarCaixa,
  mostrarErro: (titulo, texto) => dialog.showErrorBox(titulo, texto),
  abrirNoNavegador: (endereco) => void shell.openExternal(endereco).catch(console.error),
  abrirPasta: (pasta) => void shell.openPath(pasta),
  revelar: (arquivo) => shell.showItemInFolder(arquivo),
  areaDeTrabalho: () => app.getPath('desktop'),
  iniciarMotor,
  matarArvore,
  consultar,
  escrever: (saida, texto) => process[saida].write(texto),
});

function ouvir(eventos: EventosDoApp): void {
  // Not awaited: the host gets ready only after this file has run to its end.
  void app.whenReady().then(eventos.pronto);
  app.on('second-instance', (_, argv, pasta) => eventos.segundaCopia(argv, pasta));
  app.on('open-file', (e, caminho) => {
    e.preventDefault();
    eventos.abrirArquivo(caminho);
  });
  app.on('activate', eventos.ativado);
  app.on('child-process-gone', (_, { type, reason }) => eventos.auxiliarCaiu(type, reason));
  app.on('window-all-closed', eventos.semJanelas);
  app.on('before-quit', eventos.antesDeSair);
  app.once('will-quit', (e) => {
    e.preventDefault();
    // On a later turn: the host is still taking back the quit that was just held.
    void eventos.vaiSair().finally(() => setImmediate(() => app.quit()));
  });
}

function criarJanela(eventos: EventosDaJanela): Janela {
  const nativa = new BrowserWindow({
    width: 1560,
    height: 950,
    minWidth: 1080,
    minHeight: 680,
    title: 'QUOBRIN',
    backgroundColor: '#000000',
    show: false,
    titleBarStyle: process.platform === 'darwin' ? 'hiddenInset' : 'default',
    webPreferences: {
      preload: fileURLToPath(new URL('ponte.cjs', import.meta.url)),
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      spellcheck: false,
      webviewTag: false,
    },
  });
  mostrarQuandoPronta(nativa);
  nativa.on('close', (e) => eventos.podeFechar() || e.preventDefault());
  nativa.on('closed', eventos.fechada);
  cercar(nativa.webContents, eventos);
  const janela = janelaDe(nativa);
  nativas.set(janela, nativa);
  return janela;
}

function cercar(pagina: Electron.WebContents, eventos: EventosDaJanela): void {
  // Recording is done by the engine's programs, and the stage's full screen fills the window instead.
  pagina.session.setPermissionRequestHandler((_pagina, _permissao, responder) => responder(false));
  pagina.session.setPermissionCheckHandler(() => false);
  pagina.on('will-attach-webview', (e) => e.preventDefault());
  pagina.setWindowOpenHandler(({ url }) => {
    eventos.novaJanela(url);
    return { action: 'deny' };
  });
  pagina.on('will-navigate', (e) => eventos.podeNavegar(e.url) || e.preventDefault());
  pagina.on('will-redirect', (e) => eventos.podeRedirecionar(e.url) || e.preventDefault());
  // On a later turn: a page loaded from inside this event takes the whole host down.
  pagina.on('render-process-gone', (_, { reason }) => setImmediate(() => eventos.paginaCaiu(reason)));
}

function janelaDe(nativa: BrowserWindow): Janela {
  const pagina = nativa.webContents;
  return {
    carregar: (endereco) => void pagina.loadURL(endereco),
    enderecoAtual: () => pagina.getURL(),
    recarregar: () => pagina.isDestroyed() || pagina.reload(),
    avaliar: async (codigo) => pagina.executeJavaScript(codigo),
    enviar(comando) {
      // The page opens a file picker only after a gesture, and a choice in the menu doesn't count as one.
      pagina
        .executeJavaScript('0', true)
        .then(() => pagina.send('qb-comando', comando))
        .catch(console.error);
    },
    minimizada: () => nativa.isMinimized(),
    restaurar: () => nativa.restore(),
    focar: () => nativa.focus(),
    alternarFerramentas: () => pagina.toggleDevTools(),
    fechar: () => nativa.close(),
  };
}

async function mostrarCaixa(caixa: Caixa, presaA?: Janela | null): Promise<number> {
  const { tipo, titulo = 'QUOBRIN', mensagem, detalhe, botoes, padrao = 0 } = caixa;
  const opcoes: Electron.MessageBoxOptions = {
    type: tipo,
    title: titulo,
    message: mensagem,
    detail: detalhe,
    buttons: botoes,
    defaultId: padrao,
    cancelId: padrao,
    noLink: true,
  };
  const dona = presaA && nativas.get(presaA);
  const aberta =
    dona && !dona.isDestroyed() ? dialog.showMessageBox(dona, opcoes) : dialog.showMessageBox(opcoes);
  return (await aberta).response;
}
