// Shows where the conversation stands. The panel's elements stay for as long as the page is open: a button that
// is held and a text that is being written must not be exchanged under the hand.

import { T } from '../i18n.ts';
import { dispor } from '../kit/dispor.ts';
import { el } from '../kit/el.ts';
import { DIR, DIR_VOZ, type Linha } from './estado.ts';

export type Partes = {
  raiz: HTMLElement;
  transcricao: HTMLElement;
  texto: HTMLTextAreaElement;
  voz: HTMLButtonElement;
  enviar: HTMLButtonElement;
};

let partes: Partes | null = null;
const desenhadas = new WeakMap<Linha, HTMLElement>();

export function definirPartes(novas: Partes): void {
  partes = novas;
}

export function atualizarPainel(): void {
  if (!partes) return;
  const { raiz, transcricao, texto, voz, enviar } = partes;
  const { ocupado } = DIR;
  const { gravando, ouvindo } = DIR_VOZ;
  pintarTranscricao(transcricao);
  texto.disabled = ocupado;
  texto.placeholder = convite();
  texto.classList.toggle('ditado', gravando !== null || ouvindo);
  voz.disabled = ocupado || ouvindo;
  voz.classList.toggle('gravando', gravando !== null);
  enviar.disabled = ocupado;
  enviar.textContent = ocupado ? T('trabalhando…') : T('Enviar');

  // The focus waits in the transcript while the controls are disabled, unless the person takes it elsewhere.
  const foco = document.activeElement;
  if (!foco || !raiz.contains(foco) || gravando) return;
  if (!ocupado) texto.focus({ preventScroll: true });
  else if (foco.matches(':disabled')) transcricao.focus({ preventScroll: true });
}

/** False when something else is being written there. */
export function devolverAoCampo(mensagem: string): boolean {
  if (!partes || partes.texto.value) return false;
  partes.texto.value = mensagem;
  return true;
}

function pintarTranscricao(transcricao: HTMLElement): void {
  const ultima = transcricao.lastElementChild;
  dispor(transcricao, DIR.historico.length ? DIR.historico.map(desenhar) : [saudacao()]);
  if (transcricao.lastElementChild !== ultima) transcricao.scrollTop = transcricao.scrollHeight;
}

function desenhar(linha: Linha): HTMLElement {
  const pronta = desenhadas.get(linha) ?? el('p', { class: linha.de, translate: 'no' }, linha.texto);
  desenhadas.set(linha, pronta);
  return pronta;
}

function saudacao(): HTMLElement {
  const exemplo = T('Me diga o que fazer neste projeto — ex.: "corta as pausas e legenda estilo vultren".');
  return el('p', { class: 'diretor' }, exemplo);
}

function convite(): string {
  if (DIR_VOZ.gravando) return T('ouvindo… solte para enviar');
  return DIR_VOZ.ouvindo ? T('entendendo o que você disse…') : T('o que fazemos?');
}
