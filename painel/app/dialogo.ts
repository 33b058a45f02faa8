// The one modal dialog, and the second click that stands in for a confirmation box.

import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { classes, el } from '../kit/el.ts';
import { devolverFoco, type FocoGuardado, guardarFoco } from '../kit/foco.ts';
import { escrevendo } from './alvo-da-tecla.ts';

export type BotaoDeDialogo = {
  rotulo: string;
  /** The main action. */
  acento?: boolean;
  acao: (caixa: HTMLElement, botao: HTMLButtonElement) => unknown;
};

/** System dialogs are light paper; all that works on the video stays dark. */
const DIALOGOS_CLAROS = [
  chave('Configurações'),
  chave('Projeto'),
  chave('Atalhos'),
  chave('Nada sai do seu computador'),
  chave('O que o Quobrin aprendeu com você'),
];

const CONTROLES = 'button, input:not([type=hidden]), select, textarea';
const TEMPO_ARMADO = 4500;
const TEMPO_DO_CLIQUE_DUPLO = 500;
/** Milliseconds without a key after which nobody is typing. */
const PAUSA_DE_QUEM_DIGITA = 1000;

let origem: FocoGuardado | null = null;
/** How many dialogs have been opened so far. */
let abertos = 0;
let aoFechar: (() => void) | null = null;
let aoSair: (() => void) | null = null;
const aEspera: (() => void)[] = [];
const armados = new WeakMap<HTMLElement, number>();

/** Takes translated texts. A body given as text is fixed markup: values go in through an element. */
export function abrirDialogo(
  titulo: string,
  corpo: Node | string,
  botoes: readonly BotaoDeDialogo[] = [],
): HTMLElement {
  const caixa = elemento('dialogo');
  abertos += 1;
  despedir();
  // A dialog that replaces another gives the focus back to what opened the first.
  if (!caixa.contains(document.activeElement)) origem = guardarFoco();
  const miolo = el('div', { class: 'dlg-corpo' });
  if (typeof corpo === 'string') miolo.innerHTML = corpo;
  else miolo.append(corpo);
  const fechar = botaoDe({ rotulo: T('Fechar'), acao: fecharDialogo }, caixa);

  caixa.className = classes(DIALOGOS_CLAROS.some((claro) => T(claro) === titulo) && 'claro');
  caixa.setAttribute('aria-label', titulo);
  caixa.replaceChildren(
    el('header', { class: 'dlg-topo' }, titulo),
    miolo,
    el('footer', { class: 'dlg-pe' }, ...botoes.map((botao) => botaoDe(botao, caixa)), fechar),
  );
  elemento('veu').hidden = false;
  (alcancaveis(miolo, CONTROLES)[0] ?? fechar).focus({ preventScroll: true });
  return caixa;
}

/**
 * For a dialog that first needs an answer of the engine: called before the question, it tells afterwards whether
 * that dialog may still open. One that was opened meanwhile may hold half an answer.
 */
export function vezDeAbrir(): () => boolean {
  const antes = abertos;
  return () => abertos === antes || !dialogoAberto();
}

/**
 * For news that nobody asked for just now: it waits its turn, since the open dialog may hold half an answer, and
 * the next key of whoever is typing would press its main button.
 */
export async function abrirNaVez(
  titulo: string,
  corpo: Node,
  botoes: readonly BotaoDeDialogo[] = [],
): Promise<HTMLElement> {
  const interrompe = escrevendo();
  if (interrompe) await semTeclas();
  while (dialogoAberto()) await new Promise<void>((seguir) => aEspera.push(seguir));
  const caixa = abrirDialogo(titulo, corpo, botoes);
  // Whoever types on after a pause closes it at most, and decides nothing.
  if (interrompe) caixa.querySelector<HTMLElement>('.dlg-pe > :last-child')?.focus();
  return caixa;
}

/** For whoever waits for a decision: runs once, at the next close, also of a dialog that replaced theirs. */
export function aoFecharDialogo(gancho: (() => void) | null): void {
  aoFechar = gancho;
}

/** For a dialog that holds something open: runs once, when that dialog is closed or another replaces it. */
export function aoSairDoDialogo(gancho: () => void): void {
  aoSair = gancho;
}

/** False when none was open. */
export function fecharDialogo(): boolean {
  if (!dialogoAberto()) return false;
  elemento('veu').hidden = true;
  const gancho = aoFechar;
  const volta = origem;
  aoFechar = null;
  origem = null;
  // Before the hook, which may open the next dialog.
  if (volta) devolverFoco(volta);
  try {
    despedir();
    gancho?.();
  } catch (erro) {
    console.error(erro);
  }
  for (const seguir of aEspera.splice(0)) seguir();
  return true;
}

export function dialogoAberto(): boolean {
  return !elemento('veu').hidden;
}

/** Whether the dialog that this element is part of has been neither closed nor replaced by another. */
export function aVista(parte: Node): boolean {
  return dialogoAberto() && parte.isConnected;
}

/** Takes a Tab while the dialog is open. */
export function prenderFocoNoDialogo(e: KeyboardEvent): void {
  const roda = alcancaveis(elemento('dialogo'), `${CONTROLES}, summary, [tabindex]`).filter(
    (alvo) => alvo.tabIndex >= 0,
  );
  if (e.shiftKey) roda.reverse();
  const lugar = roda.findIndex((alvo) => alvo.matches(':focus'));
  if (!roda[0] || (lugar >= 0 && lugar < roda.length - 1)) return;
  e.preventDefault();
  roda[0].focus();
}

/** True at the second click. The first one only arms the button, for a few seconds. */
export function confirmarNoLugar(
  botao: HTMLElement | null,
  rotuloConfirma: string,
  ms = TEMPO_ARMADO,
): boolean {
  if (!botao) return true;
  if (botao.dataset.armado) {
    // A double click is one habit, not two decisions.
    if (window.event instanceof MouseEvent && window.event.detail > 1) return false;
    window.clearTimeout(armados.get(botao));
    delete botao.dataset.armado;
    return true;
  }
  const conteudo = [...botao.childNodes];
  botao.dataset.armado = '1';
  botao.textContent = rotuloConfirma;
  botao.classList.add('perigo');
  const desarmar = (): void => {
    delete botao.dataset.armado;
    botao.replaceChildren(...conteudo);
    botao.classList.remove('perigo');
  };
  armados.set(botao, window.setTimeout(desarmar, ms));
  return false;
}

function semTeclas(): Promise<void> {
  return new Promise((seguir) => {
    const escuta = new AbortController();
    let relogio: number | undefined;
    const esperar = (): void => {
      window.clearTimeout(relogio);
      relogio = window.setTimeout(() => {
        escuta.abort();
        seguir();
      }, PAUSA_DE_QUEM_DIGITA);
    };
    window.addEventListener('keydown', esperar, { capture: true, signal: escuta.signal });
    esperar();
  });
}

function despedir(): void {
  const gancho = aoSair;
  aoSair = null;
  gancho?.();
}

function botaoDe({ rotulo, acento, acao }: BotaoDeDialogo, caixa: HTMLElement): HTMLButtonElement {
  const botao = el('button', { class: classes('botao', acento && 'acento') }, rotulo);
  botao.addEventListener('click', (e) => {
    void acao(caixa, botao);
    if (!dialogoAberto()) apararSegundoClique(e);
  });
  return botao;
}

/** What was clicked is gone after the first half of a double click: the second would work on the editor under it. */
export function apararSegundoClique({ detail, clientX, clientY }: MouseEvent): void {
  // A key has pressed the button.
  if (!detail) return;
  const escudo = el('div', { class: 'dlg-escudo' });
  escudo.style.translate = `${clientX}px ${clientY}px`;
  document.body.append(escudo);
  window.setTimeout(() => escudo.remove(), TEMPO_DO_CLIQUE_DUPLO);
}

function alcancaveis(dentro: HTMLElement, seletor: string): HTMLElement[] {
  return [...dentro.querySelectorAll<HTMLElement>(seletor)].filter(
    (alvo) => !alvo.matches(':disabled') && alvo.checkVisibility(),
  );
}
