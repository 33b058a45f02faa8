// Paints the recording bar from `REC` and from the engine's readings.

import type { EntradaDeAudio, NivelDeEntrada } from '../../comum/api.ts';
import { detalheDaEntrada, nomeDaTrilha, trilhaPorId } from '../app/projeto.ts';
import { REC } from '../app/rec.ts';
import { elemento } from '../elementos.ts';
import { comFigura, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { nomear } from '../trilhas/botoes.ts';
import { entradaEscolhida, fonteDe } from './entradas.ts';
import { recPct, recTempo, rotuloDoPico } from './medidas.ts';

/** The value of the selector's entry that opens the help on the computer's sound. */
export const AJUDA = '__ajuda__';

export function pintarBarraRec(): void {
  elemento('rec-barra').hidden = !REC.trilha;
  if (!REC.trilha) return;
  pintarTrilhaArmada();
  pintarFontes();
  pintarCanais();
  pintarAviso(entradaEscolhida()?.aviso ?? '');
  pintarEstado(REC.id ? T('gravando…') : T('pronto para gravar'));
}

/** Runs at every redraw, since the armed track can be renamed or removed. */
export function pintarTrilhaArmada(): void {
  if (!REC.trilha) return;
  const trilha = trilhaPorId(REC.trilha);
  escrever(elemento('rec-trilha'), trilha ? nomeDaTrilha(trilha) : '—');
}

/** The state label, and all that changes when a take starts or ends. */
export function pintarEstado(rotulo: string): void {
  const gravando = REC.id !== null;
  escrever(elemento('rec-estado'), rotulo);
  elemento('rec-disparar').classList.toggle('gravando', gravando);
  nomear(elemento('rec-disparar'), gravando ? T('parar (R)') : T('gravar (R)'));
  if (!gravando) pintarTempo(0);
  // A take keeps the input that it started with, and one card doesn't serve a listen beside it.
  for (const escolha of [elemento('rec-fonte'), elemento('rec-canal'), ...botoesDeCanais()])
    escolha.disabled = gravando;
}

export function pintarTempo(segundos: number): void {
  trocarTexto(elemento('rec-tempo'), recTempo(segundos));
}

export function pintarNivel(nivel: Partial<NivelDeEntrada> = {}, estouros = 0): void {
  elemento('rec-vu-e').style.width = `${recPct(nivel.picoE)}%`;
  elemento('rec-vu-d').style.width = `${recPct(REC.canais === 2 ? nivel.picoD : nivel.picoE)}%`;
  trocarTexto(elemento('rec-pico'), rotuloDoPico(nivel));
  elemento('rec-pico').classList.toggle('estourou', estouros > 0);
}

export function pintarAviso(texto: string): void {
  escrever(elemento('rec-aviso'), comFigura(texto));
}

export function botoesDeCanais(): HTMLButtonElement[] {
  return [...elemento('rec-canais').querySelectorAll('button')];
}

function pintarFontes(): void {
  const microfones = REC.entradas.filter(({ somDoComputador }) => !somDoComputador).map(opcaoDe);
  const doComputador = REC.entradas.filter(({ somDoComputador }) => somDoComputador).map(opcaoDe);
  if (!doComputador.length) doComputador.push(new Option(T('como gravar o som do computador…'), AJUDA));
  elemento('rec-fonte').replaceChildren(
    el('optgroup', { label: T('Microfone e entrada de linha') }, ...microfones),
    el('optgroup', { label: T('Som do computador') }, ...doComputador),
  );
  elemento('rec-fonte').value = REC.fonte;
}

function opcaoDe(entrada: EntradaDeAudio): HTMLOptionElement {
  const detalhe = detalheDaEntrada(entrada);
  return new Option(detalhe ? `${entrada.nome} (${detalhe})` : entrada.nome, fonteDe(entrada));
}

function pintarCanais(): void {
  const total = entradaEscolhida()?.canais ?? 0;
  const escolha = elemento('rec-canal');
  escolha.hidden = total <= 2;
  escolha.replaceChildren(
    new Option(T('todos os canais'), ''),
    ...Array.from({ length: total }, (_, i) => new Option(`${T('canal')} ${i + 1}`, `${i + 1}`)),
  );
  escolha.value = `${REC.canal ?? ''}`;
  for (const botao of botoesDeCanais())
    botao.ariaSelected = String(botao.classList.toggle('on', Number(botao.dataset.canais) === REC.canais));
}

/** The bar cuts long texts short, so the tooltip holds them whole. */
function escrever(rotulo: HTMLElement, texto: string): void {
  if (trocarTexto(rotulo, texto)) rotulo.title = texto;
}

/** False when the label says so already: writing the same text would still cost a layout at every poll. */
function trocarTexto(rotulo: HTMLElement, texto: string): boolean {
  if (rotulo.textContent === texto) return false;
  rotulo.textContent = texto;
  return true;
}
