// The undo and redo stacks, and their two buttons. Edit steps, gestures and bursts all record here.

import { elemento } from '../elementos.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { APP, type Passo } from './estado.ts';
import { pintarCada } from './falhas.ts';
import { instantaneo } from './projeto.ts';
import { mantendoSelecao, marcar } from './selecao.ts';
import { VISTAS } from './vistas.ts';

export type Foto = Omit<Passo, 'numero'>;

type Pilha = 'desfazer' | 'refazer';

const PASSOS = 60;
export const ROTULO_DO_GESTO = chave('gesto na linha do tempo');

const COM_NOME = /^(look|transição): (.+)$/;

let ultimoNumero = 0;

/** A project's text with the selection and the needle of this moment. */
export function fotografar(rotulo: string, estado = instantaneo()): Foto {
  return { estado, selecao: marcar(APP.selecao), cursor: VISTAS.agulha(), rotulo };
}

/**
 * Ends an edit that has changed the project value by value, outside of `mudar`, while its step is still open. False when all
 * is as it was in `antes`.
 */
export function concluirEdicao(antes: string): boolean {
  if (instantaneo() === antes) return false;
  mantendoSelecao(() => VISTAS.acabarComOFilme(antes));
  return true;
}

/** Makes the snapshot the newest undo step. */
export function registrarPasso(foto: Foto): void {
  APP.desfazer = [...APP.desfazer, { ...foto, numero: ++ultimoNumero }].slice(-PASSOS);
  APP.refazer = [];
}

/** Takes the newest step off one stack, and puts a snapshot of the present on the other. */
export function tirarPasso(de: Pilha, para: Pilha): Passo | undefined {
  const passo = APP[de].at(-1);
  if (!passo) return undefined;
  APP[de] = APP[de].slice(0, -1);
  const varias = passo.varias && APP.selecaoMultipla.map(marcar);
  APP[para] = [...APP[para], { ...fotografar(passo.rotulo), varias, numero: ++ultimoNumero }];
  return passo;
}

/** What follows every change of the project by the person: a step, a gesture, a burst, an undo. */
export function depoisDeEditar(): void {
  VISTAS.aoEditar();
  pintarCada([pintarDesfazer]);
}

export function pintarDesfazer(): void {
  pintarBotao(elemento('t-desfazer'), APP.desfazer, T('Desfazer'), T('⌘Z'));
  pintarBotao(elemento('t-refazer'), APP.refazer, T('Refazer'), T('⇧⌘Z'));
}

/** Labels are Portuguese, because a step outlives a change of language: "look: Cinema" is translated when shown. */
export function nomeDoPasso({ rotulo }: Passo): string {
  const [, oQue, nome] = COM_NOME.exec(rotulo) ?? [];
  return oQue && nome ? comRotulo(T(oQue), T(nome)) : T(rotulo || ROTULO_DO_GESTO);
}

function pintarBotao(botao: HTMLButtonElement, pilha: readonly Passo[], nome: string, tecla: string): void {
  const passo = pilha.at(-1);
  botao.disabled = !passo;
  botao.title = `${passo ? comRotulo(nome, nomeDoPasso(passo)) : nome} · ${tecla}`;
  botao.setAttribute('aria-label', botao.title);
  const conta = botao.querySelector<HTMLElement>('.passos');
  if (!conta) return;
  conta.textContent = String(pilha.length);
  conta.hidden = !passo;
}
