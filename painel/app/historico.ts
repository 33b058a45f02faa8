// Undo and redo. A step holds the whole project as text, never a difference: whatever an edit did, reading
// that text back takes it away.

import { salvarRascunho } from '../arquivo/automatico.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { acompanharEdicao } from '../previa.ts';
import { abandonarArrasto } from '../timeline/arrastos/seguir.ts';
import { TL } from '../timeline/estado.ts';
import { aviso } from './aviso.ts';
import { APP, type Passo } from './estado.ts';
import { encerrarGesto } from './gesto.ts';
import { darIds } from './projeto.ts';
import { fecharRajadas } from './rajadas.ts';
import { redesenhar } from './redesenhar.ts';
import { mantendoSelecao, marcar } from './selecao.ts';
import { trocarProjeto } from './trocar-projeto.ts';

export type Foto = Omit<Passo, 'numero'>;

const PASSOS = 60;
export const ROTULO_DO_GESTO = chave('gesto na linha do tempo');

let ultimoNumero = 0;
let mudando = false;

export function instantaneo(): string {
  return JSON.stringify(APP.projeto);
}

/**
 * The edit step: `mudanca` changes the project in place, and that becomes one undo step, or nothing at all
 * if it throws. Without a change it only lets the views catch up with a gesture.
 */
export function mudar(rotulo: string, mudanca?: () => void): void {
  // An edit that is made of other edits is still one step.
  if (mudando) {
    mudanca?.();
    return;
  }
  fecharRajadas();
  if (!mudanca) {
    mantendoSelecao(() => {});
    redesenhar();
    return;
  }
  const antes = instantaneo();
  aplicarOuDesistir(mudanca, antes);
  if (instantaneo() === antes) return;
  // Its next move would write the values from its press over this edit.
  abandonarArrasto();
  registrarPasso(fotografar(rotulo, antes));
  redesenhar();
  depoisDeEditar();
}

export function desfazer(): void {
  const passo = voltarUmPasso('desfazer', 'refazer');
  aviso(passo ? `${T('desfeito')}: ${nomeDoPasso(passo)}` : `${T('Desfazer')} — nada`);
}

export function refazer(): void {
  const passo = voltarUmPasso('refazer', 'desfazer');
  if (passo) aviso(`${T('refeito')}: ${nomeDoPasso(passo)}`);
}

/** A project's text with the selection and the needle of this moment. */
export function fotografar(rotulo: string, estado = instantaneo()): Foto {
  return { estado, selecao: marcar(APP.selecao), cursor: TL.cursor, rotulo };
}

/** Makes the photo the newest undo step. */
export function registrarPasso(foto: Foto): void {
  APP.desfazer = [...APP.desfazer, { ...foto, numero: ++ultimoNumero }].slice(-PASSOS);
  APP.refazer = [];
}

/** What follows every change of the project by the person: a step, a gesture, a burst, an undo. */
export function depoisDeEditar(): void {
  pintarDesfazer();
  salvarRascunho();
  acompanharEdicao();
}

export function pintarDesfazer(): void {
  pintarBotao(elemento('t-desfazer'), APP.desfazer, T('Desfazer'), T('⌘Z'));
  pintarBotao(elemento('t-refazer'), APP.refazer, T('Refazer'), T('⇧⌘Z'));
}

function aplicarOuDesistir(mudanca: () => void, antes: string): void {
  const selecao = marcar(APP.selecao);
  mudando = true;
  try {
    mantendoSelecao(() => {
      mudanca();
      darIds(APP.projeto);
    });
  } catch (erro) {
    trocarProjeto(JSON.parse(antes), { motivo: 'falha', selecao });
    aviso(T('a ação não foi concluída — o projeto voltou ao estado anterior'), 'erro');
    throw erro;
  } finally {
    mudando = false;
  }
}

function voltarUmPasso(de: 'desfazer' | 'refazer', para: 'desfazer' | 'refazer'): Passo | undefined {
  fecharRajadas();
  encerrarGesto();
  const passo = APP[de].at(-1);
  if (!passo) return undefined;
  APP[de] = APP[de].slice(0, -1);
  APP[para] = [...APP[para], { ...fotografar(passo.rotulo), numero: ++ultimoNumero }];
  TL.cursor = passo.cursor;
  trocarProjeto(JSON.parse(passo.estado), { motivo: 'passo', selecao: passo.selecao });
  depoisDeEditar();
  return passo;
}

function nomeDoPasso({ rotulo }: Passo): string {
  return T(rotulo || ROTULO_DO_GESTO);
}

function pintarBotao(botao: HTMLButtonElement, pilha: readonly Passo[], nome: string, tecla: string): void {
  const passo = pilha.at(-1);
  botao.disabled = !passo;
  botao.title = `${nome}${passo ? `: ${nomeDoPasso(passo)}` : ''} · ${tecla}`;
  botao.setAttribute('aria-label', botao.title);
  const conta = botao.querySelector<HTMLElement>('.passos');
  if (!conta) return;
  conta.textContent = String(pilha.length);
  conta.hidden = !passo;
}
