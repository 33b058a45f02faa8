// The editor's shortcuts. The rows are tried in order and the first that matches ends it, so the order is
// the behaviour: what stands above the typing test works in a field too.

import {
  digitando,
  emCampoDeTexto,
  emCampoDigitado,
  emControleFocadoPeloTeclado,
  vigiarDigitacao,
} from '../app/alvo-da-tecla.ts';
import { fecharAviso } from '../app/aviso.ts';
import { editorCoberto, mostrarEditor } from '../app/cobertura.ts';
import { dialogoAberto, prenderFocoNoDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import type { IdDeFuncao } from '../app/funcoes/palavras.ts';
import { acaoDe } from '../app/funcoes.ts';
import { andar, irAoCorte, irAoFim, levarAgulha } from '../cromo/agulha.ts';
import { voltarParaSeta } from '../cromo/modos-de-edicao.ts';
import { naMesa } from '../cromo/telas.ts';
import { enquadrarSelecao, limparSelecao } from '../edicao/selecao.ts';
import { dispararRec } from '../gravacao.ts';
import { voltarDoNovo } from '../inicio.ts';
import { vigiarFoco } from '../kit/foco.ts';
import { alternarTelaCheia } from '../previa/palco.ts';
import { atalhoJ, atalhoL, parar } from '../previa.ts';
import {
  devolverSelecao,
  riscarSelecao,
  selecionarTodasAsPalavras,
  temPalavrasSelecionadas,
} from '../texto.ts';
import { TL } from '../timeline/estado.ts';
import { fecharFlutuantes } from './flutuantes.ts';

type Linha = {
  quando: (e: KeyboardEvent) => boolean;
  /** An action, or the id of a row of `FUNCOES`. Without one the key is left to where it was pressed. */
  faz?: IdDeFuncao | ((e: KeyboardEvent) => unknown);
  /** A held key goes on with it. All else happens once for each press. */
  repete?: boolean;
  /** Whether the browser and the system still get a key that was acted on. */
  repassa?: (e: KeyboardEvent) => boolean;
};

/** For a row whose test has done the work. */
const feito = (): void => {};

const LINHAS: readonly Linha[] = [
  { quando: (e) => tecla(e, 'escape') && e.repeat, faz: feito },
  { quando: (e) => tecla(e, 'escape') && fecharFlutuantes(), faz: feito },
  { quando: (e) => tecla(e, 'escape') && !e.isComposing && voltarDoNovo(), faz: feito },
  { quando: (e) => tecla(e, 'escape') && fecharAviso(), faz: feito },
  {
    quando: (e) => dialogoAberto() && tecla(e, 'tab'),
    faz: prenderFocoNoDialogo,
    repete: true,
    repassa: () => true,
  },
  { quando: dialogoAberto },
  { quando: editorCoberto },

  { quando: doMac },
  { quando: (e) => comando(e, '1') && !e.altKey, faz: 'modo_rapido' },
  { quando: (e) => comando(e, '2') && !e.altKey, faz: 'modo_texto' },
  { quando: (e) => comando(e, '3') && !e.altKey, faz: 'modo_estudio' },
  { quando: (e) => comando(e, 'z') && !e.altKey && emCampoDigitado(e) },
  { quando: (e) => comando(e, ...'cxvadf') && !e.altKey && emCampoDeTexto(e) },
  { quando: (e) => comando(e, 'z') && e.shiftKey, faz: 'refazer' },
  { quando: (e) => comando(e, 'z'), faz: 'desfazer' },
  { quando: (e) => comando(e, 's'), faz: 'salvar' },
  { quando: (e) => comando(e, ...'dxv') && semProjetoAVista(), faz: feito },
  { quando: (e) => comando(e, 'a') && noTexto(), faz: selecionarTodasAsPalavras },
  { quando: (e) => comando(e, 'x') && noTexto(), faz: feito },
  { quando: (e) => comando(e, 'd'), faz: 'duplicar' },
  { quando: (e) => comando(e, 'c'), faz: 'copiar' },
  { quando: (e) => comando(e, 'x'), faz: 'recortar' },
  { quando: (e) => comando(e, 'v'), faz: 'colar' },
  { quando: (e) => comando(e, 'a'), faz: 'selecionar_tudo' },
  { quando: (e) => comando(e, 'f'), faz: enquadrarSelecao },

  { quando: digitando },
  { quando: (e) => tecla(e, ' ', 'enter') && emControleFocadoPeloTeclado(e) },
  { quando: (e) => tecla(e, 'delete', 'backspace') && temPalavrasSelecionadas(), faz: riscarSelecao },
  { quando: (e) => tecla(e, 'enter') && temPalavrasSelecionadas(), faz: devolverSelecao },
  { quando: (e) => tecla(e, 'delete', 'backspace') && noTexto(), faz: feito },
  { quando: (e) => tecla(e, 's', 'delete', 'backspace') && semProjetoAVista(), faz: feito },
  { quando: (e) => tecla(e, ' '), faz: 'tocar' },
  { quando: (e) => tecla(e, 'l'), faz: atalhoL },
  { quando: (e) => tecla(e, 'k'), faz: parar },
  { quando: (e) => tecla(e, 'j'), faz: atalhoJ },
  { quando: (e) => tecla(e, 's'), faz: 'cortar_clipe' },
  { quando: (e) => tecla(e, 'c'), faz: 'lamina' },
  { quando: (e) => tecla(e, 'escape') && TL.ferramenta === 'lamina', faz: 'lamina' },
  {
    // Whoever closes a sheet or a drawer goes on with what is selected.
    quando: (e) => tecla(e, 'escape') && !e.defaultPrevented && APP.selecaoMultipla.length > 1,
    faz: limparSelecao,
  },
  { quando: (e) => tecla(e, 'h'), faz: 'mao' },
  { quando: (e) => tecla(e, 'f') && naMesa(), faz: () => alternarTelaCheia() },
  { quando: (e) => tecla(e, '?'), faz: 'atalhos' },
  { quando: (e) => tecla(e, 'v'), faz: voltarParaSeta },
  // ⌘R stays the browser's reload.
  { quando: (e) => tecla(e, 'r') && !comando(e, 'r'), faz: dispararRec },
  { quando: (e) => tecla(e, 'delete', 'backspace'), faz: 'remover_clipe' },
  { quando: (e) => tecla(e, 'home'), faz: () => levarAgulha(0), repete: true },
  { quando: (e) => tecla(e, 'end'), faz: irAoFim, repete: true },
  { quando: (e) => tecla(e, 'arrowup'), faz: () => irAoCorte(-1), repete: true },
  { quando: (e) => tecla(e, 'arrowdown'), faz: () => irAoCorte(1), repete: true },
  {
    quando: (e) => tecla(e, 'arrowleft'),
    faz: (e) => andar(-1, e.shiftKey ? 'segundo' : 'quadro'),
    repete: true,
  },
  {
    quando: (e) => tecla(e, 'arrowright'),
    faz: (e) => andar(1, e.shiftKey ? 'segundo' : 'quadro'),
    repete: true,
  },
];

export function ligarTeclado(): void {
  vigiarFoco();
  vigiarDigitacao();
  window.addEventListener('keydown', atender);
}

function atender(e: KeyboardEvent): void {
  const linha = LINHAS.find(({ quando }) => quando(e));
  const faz = linha?.faz;
  const acao = typeof faz === 'string' ? acaoDe(faz) : faz?.bind(null, e);
  if (!acao) return;
  // Otherwise the desktop menu, which has some of these keys too, would act a second time.
  if (!linha?.repassa?.(e)) e.preventDefault();
  if (e.repeat && !linha?.repete) return;
  // The picture of an export under way would hide what the key does.
  if (!dialogoAberto() && !editorCoberto()) mostrarEditor();
  acao();
}

/** The quick screen makes a film of its own, and no key may change the open one behind it. */
function semProjetoAVista(): boolean {
  return APP.modo === 'rapido';
}

/** The text screen hides the timeline, and no key may remove clips that aren't seen. */
function noTexto(): boolean {
  return APP.modo === 'texto';
}

function tecla(e: KeyboardEvent, ...nomes: string[]): boolean {
  // A field's autofill sends a key event without a key.
  return nomes.includes(e.key?.toLowerCase());
}

/** ⌘H hides the app, and ⌃⌘F fills the screen with its window. */
function doMac(e: KeyboardEvent): boolean {
  return e.metaKey && (tecla(e, 'h') || (e.ctrlKey && tecla(e, 'f')));
}

/** Meta or Control, on every system. */
function comando(e: KeyboardEvent, ...nomes: string[]): boolean {
  return (e.metaKey || e.ctrlKey) && tecla(e, ...nomes);
}
