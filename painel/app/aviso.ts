// The two places where the page speaks: the toast and the status line. Both take texts already translated.

import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { APP } from './estado.ts';

/** A hint stays as long as it takes to notice it and to read its text. */
const DURACAO_DA_DICA = { menor: 2600, porLetra: 60 };
/** How long the status line shows something else while a talk is being heard. */
const VOLTA_MS = 4000;

/** `explicada` is whether a toast has said why. */
export type Recusada = { explicada: boolean };

/** What goes on for minutes, whatever the person does meanwhile. */
export type EstadoDuradouro = { dizer: (texto: string) => void; acabar: () => void };

const duradouros: { texto: string }[] = [];
let sumico: number | undefined;
let volta: number | undefined;
let ultimaRecusada: Recusada | null = null;

/** Replaces the toast before it, with nothing when there is no text. A hint leaves by itself; an error stays until it is closed. */
export function aviso(texto: string, tipo: '' | 'erro' = ''): void {
  const caixa = elemento('aviso');
  const erro = tipo === 'erro';
  window.clearTimeout(sumico);
  caixa.classList.toggle('erro', erro);
  caixa.setAttribute('role', erro ? 'alert' : 'status');
  caixa.replaceChildren(texto);
  if (erro) caixa.append(el('button', { 'aria-label': T('fechar aviso'), onclick: fecharAviso }, '×'));
  else {
    const { menor, porLetra } = DURACAO_DA_DICA;
    sumico = window.setTimeout(fecharAviso, Math.max(menor, porLetra * texto.length));
  }
  caixa.hidden = !texto;
  if (erro) ultimaRecusada = { explicada: true };
}

/** An error that may pass by itself. What this returns closes it, unless the person or another toast has done so. */
export function erroPassageiro(texto: string): () => void {
  aviso(texto, 'erro');
  const dito = elemento('aviso').firstChild;
  return () => {
    if (dito?.isConnected) fecharAviso();
  };
}

/** For an action that does nothing of what was asked. The reason, when there is one, is shown as a hint. */
export function recusarAcao(motivo = ''): void {
  if (motivo) aviso(motivo);
  ultimaRecusada = { explicada: motivo !== '' };
}

/** For a caller that reports an action as done. What it returns tells of a refusal or an error since this call. */
export function vigiarRecusa(): () => Recusada | null {
  const anterior = ultimaRecusada;
  return () => (ultimaRecusada === anterior ? null : ultimaRecusada);
}

/** True only when it was an error: Escape is spent on that, but not on a hint. */
export function fecharAviso(): boolean {
  const caixa = elemento('aviso');
  const eraErro = !caixa.hidden && caixa.classList.contains('erro');
  caixa.hidden = true;
  return eraErro;
}

export function estado(texto: string, tipo: '' | 'ok' | 'erro' = ''): void {
  escreverEstado(texto, tipo);
  if (duradouros.length) volta = window.setTimeout(estadoOcioso, VOLTA_MS);
}

/** Says what is going on. What it returns makes the line idle again, unless something else was said since. */
export function estadoPassageiro(texto: string, tipo: '' | 'erro' = ''): () => void {
  estado(texto, tipo);
  const dito = elemento('estado').firstChild;
  return () => {
    if (dito?.isConnected) estadoOcioso();
  };
}

/** The same for minutes: whatever is said meanwhile, the line comes back to this text until it ends. */
export function estadoDuradouro(texto: string): EstadoDuradouro {
  const este = { texto };
  const aVista = (): boolean => elemento('estado').textContent === este.texto;
  duradouros.push(este);
  estadoOcioso();
  return {
    dizer(novo) {
      const visto = aVista();
      este.texto = novo;
      if (visto) estadoOcioso();
    },
    acabar() {
      duradouros.splice(duradouros.indexOf(este), 1);
      if (aVista()) estadoOcioso();
    },
  };
}

/** An export goes on beside all else: "pronto" next to its bar would say that the film is done. */
export function estadoOcioso(): void {
  const parado = APP.renderEmAndamento ? T('Renderizando…') : T('pronto');
  escreverEstado(duradouros.at(-1)?.texto ?? parado, '');
}

/** After a change of language; what a task has said stays as it is. */
export function traduzirEstadoOcioso(): void {
  const linha = elemento('estado');
  if (linha.hasAttribute('data-ocioso')) linha.textContent = T('pronto');
}

function escreverEstado(texto: string, tipo: '' | 'ok' | 'erro'): void {
  const linha = elemento('estado');
  window.clearTimeout(volta);
  linha.textContent = texto;
  linha.toggleAttribute('data-ocioso', texto === T('pronto'));
  linha.classList.toggle('ok', tipo === 'ok');
  linha.classList.toggle('erro', tipo === 'erro');
}
