// When the window, which is made hidden so that it never flashes empty, comes into sight.

type Oculta = {
  once(evento: 'ready-to-show', ouvinte: () => void): unknown;
  webContents: { once(evento: 'did-finish-load', ouvinte: () => void): unknown };
  show(): void;
};

/** On Wayland a hidden window may never paint, and `ready-to-show` then never comes: a loaded page counts too. */
export function mostrarQuandoPronta(janela: Oculta): void {
  let mostrada = false;
  const mostrar = (): void => {
    // A second call would take the focus back from wherever the person has gone since.
    if (!mostrada) janela.show();
    mostrada = true;
  };
  janela.once('ready-to-show', mostrar);
  janela.webContents.once('did-finish-load', mostrar);
}
