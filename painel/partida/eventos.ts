// Connects the page to the person, once and in order.

import { emTextoEditavel } from '../app/alvo-da-tecla.ts';
import { fecharDialogo } from '../app/dialogo.ts';
import { ligarControle } from '../app/funcoes.ts';
import { ligarVigiaDeGesto } from '../app/gesto.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { ligarBiblioteca } from '../biblioteca/controles.ts';
import { ligarArrastarSoltar } from '../biblioteca/soltar.ts';
import { abasDe, ligarAbasElasticas } from '../cromo/abas.ts';
import { ligarLayout } from '../cromo/divisores.ts';
import { exportarRapido } from '../cromo/exportar-rapido.ts';
import { menuPrincipal } from '../cromo/menus.ts';
import { ligarMestreRecolhivel } from '../cromo/mestre.ts';
import { vigiarRede } from '../cromo/selo.ts';
import { elemento } from '../elementos.ts';
import { ligarDestinos, ligarRodaDeFiltros } from '../galerias.ts';
import { ligarBarraRec } from '../gravacao.ts';
import { alvoEm } from '../kit/el.ts';
import { vigiarEmoji } from '../legendas/emoji.ts';
import { ligarTelaCheia, ligarZoomDoPalco } from '../previa/palco.ts';
import { ligarPrevia } from '../previa.ts';
import { ligarTelaTexto } from '../texto.ts';
import { ligarVoz } from '../voz.ts';
import { ligarTeclado } from './teclado.ts';

/** The buttons of the bars that do what their row of `FUNCOES` does. */
const BOTOES = [
  '#topo > button:not(#m-config)',
  '#tp-esq > button',
  '#fer-fixas > button',
  '#e-proxy, #e-zoom',
  '#selo-rede, #b-diretor',
].join();

export function ligarEventos(): void {
  ligarVigiaDeGesto(fecharRajadas);
  ligarPrevia();
  calarMenuDoNavegador();
  ligarBotoes();
  // After the buttons: no row names the microphone button, so it would be disabled among them.
  ligarVoz();
  ligarBiblioteca();
  vigiarRede();
  ligarMestreRecolhivel();
  ligarBarraRec();
  ligarZoomDoPalco();
  ligarRodaDeFiltros();
  ligarTelaCheia();
  ligarVeu();
  ligarArrastarSoltar();
  ligarDestinos();
  ligarLayout();
  ligarAbasElasticas();
  ligarTelaTexto();
  ligarTeclado();
}

/** Only text fields keep the browser's menu, for spelling and the clipboard. */
function calarMenuDoNavegador(): void {
  document.addEventListener('contextmenu', (e) => {
    if (!alvoEm(e, 'input, textarea') && !emTextoEditavel(e)) e.preventDefault();
  });
}

function ligarBotoes(): void {
  for (const botao of document.querySelectorAll<HTMLButtonElement>(BOTOES))
    ligarControle(botao, `topo:${botao.id}`);
  for (const botao of abasDe(elemento('modos'))) ligarControle(botao, `topo:modo-${botao.dataset.modo}`);
  elemento('m-config').addEventListener('click', menuPrincipal);
  elemento('r-exportar').addEventListener('click', exportarRapido);
  vigiarEmoji(elemento('r-gancho'));
}

function ligarVeu(): void {
  const veu = elemento('veu');
  // Selecting a field's text and letting go beside the box is a click on the veil too.
  let veioDaCaixa = false;
  veu.addEventListener('pointerdown', (e) => {
    veioDaCaixa = e.target !== veu;
  });
  veu.addEventListener('click', (e) => {
    // The second half of a double click on the button that opened the dialog lands here as well.
    if (e.target === veu && !veioDaCaixa && e.detail < 2) fecharDialogo();
    veioDaCaixa = false;
  });
}
