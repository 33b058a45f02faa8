// Where a media element gets a file from, how it lets go of it, and what the person is told when it fails.

import { RE_IMAGEM } from '../../comum/midia.ts';
import { type Clipe, fimDoClipe } from '../../comum/projeto.ts';
import { estadoPassageiro } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { endereco } from '../app/motor.ts';
import { anotar } from '../app/projeto.ts';
import { chave, T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { desenhar, esquecerDesenhoDe } from '../timeline.ts';
import { PLAYER } from './estado.ts';
import { desligarDoMixer } from './mixer.ts';
import { esquecerElemento } from './relogio.ts';

export type OndeFalhou = 'navegador' | 'motor';

const NAO_DECODIFICA = 3;
const FORMATO_RECUSADO = 4;

/** By the element's error code. */
const MOTIVOS: Readonly<Record<number, string>> = {
  1: chave('carregamento interrompido'),
  2: chave('falha de rede'),
  [NAO_DECODIFICA]: chave('não consegui decodificar'),
  [FORMATO_RECUSADO]: chave('formato recusado pelo navegador'),
};

/** No media element opens a photo: its proxy is a film of one frame. */
export function vaiPeloProxy(caminho: string): boolean {
  return PLAYER.usarProxy || PLAYER.exigemProxy.has(caminho) || RE_IMAGEM.test(caminho);
}

/** A file that was written anew gets another address, so that every element that holds it loads it again. */
export function fonteDe(caminho: string): string {
  const v = PLAYER.regravados.get(caminho);
  return endereco(vaiPeloProxy(caminho) ? '/api/proxy' : '/api/video', { f: caminho, ...(v && { v }) });
}

/** Whether the element was given this file, in the quality that holds now. */
export function temFonte(el: HTMLMediaElement, caminho: string): boolean {
  return el.getAttribute('src') === fonteDe(caminho);
}

/** Empties an element. An empty source instead would fail with the code of a refused format. */
export function descartarMidia(el: HTMLMediaElement | null | undefined): void {
  if (!el?.hasAttribute('src')) return;
  el.onerror = el.oncanplay = el.onloadeddata = el.onseeked = null;
  el.pause();
  el.removeAttribute('src');
  el.load();
}

/**
 * Elements for the next clips. Chromium keeps each one that was ever in the mixer until the page closes, and an
 * hour of playback over short clips would leave thousands.
 */
const videosLivres = new Set<HTMLVideoElement>();
const sonsLivres = new Set<HTMLMediaElement>();

/** Takes an element out of the preview, empty and as good as new. */
export function aposentarMidia(el: HTMLMediaElement): void {
  descartarMidia(el);
  desligarDoMixer(el);
  esquecerElemento(el);
  for (const atributo of ['id', 'class', 'style']) el.removeAttribute(atributo);
  if (el instanceof HTMLVideoElement) videosLivres.add(el);
  else sonsLivres.add(el);
}

export function novoVideo(): HTMLVideoElement {
  return tirarUm(videosLivres) ?? document.createElement('video');
}

export function novoSom(): HTMLMediaElement {
  return tirarUm(sonsLivres) ?? new Audio();
}

function tirarUm<El>(livres: Set<El>): El | undefined {
  const [el] = livres;
  if (el) livres.delete(el);
  return el;
}

/** True when the element has failed in a way that is worth one more try, through the proxy from now on. */
export function recorrerAoProxy(el: HTMLMediaElement, caminho: string): boolean {
  const tentativa = `${el.tagName} ${caminho}`;
  const codigo = soSom(el, caminho) ? FORMATO_RECUSADO : el.error?.code;
  if (!codigo) {
    if (el.readyState >= el.HAVE_CURRENT_DATA) PLAYER.insistidos.delete(tentativa);
    return false;
  }
  const recusado = codigo === NAO_DECODIFICA || codigo === FORMATO_RECUSADO;
  const doProxy = vaiPeloProxy(caminho);
  if (!recusado && !doProxy) return false;
  if (PLAYER.insistidos.has(tentativa)) return false;
  PLAYER.insistidos.add(tentativa);
  if (!doProxy) PLAYER.exigemProxy.add(caminho);
  esquecerProxy(caminho);
  return true;
}

/** It may have been deleted while it played. Only the engine knows, and makes it again when it is asked. */
function esquecerProxy(caminho: string): void {
  PLAYER.proxiesProntos.delete(caminho);
}

export function motivoDaFalha(el: HTMLMediaElement): string {
  return T(MOTIVOS[el.error?.code ?? 0] ?? chave('erro'));
}

/** Marks the clip and writes the status line; false when that had been done already. */
export function relatarFalha(c: Clipe, motivo: string, onde: OndeFalhou): boolean {
  // What the engine can't read, the export can't either.
  const consolo = onde === 'navegador' ? ` — ${T('o export não passa pelo navegador e sai normal')}` : '';
  if (c._erroMidia === motivo + consolo) return false;
  marcarErro(c, motivo + consolo);
  // For the next element that is to play this file.
  esquecerProxy(c.caminho);
  falhas.set(c.caminho, estadoPassageiro(`${nomeDoArquivo(c.caminho)} — ${motivo}`, 'erro'));
  return true;
}

/** What takes each file's failure off the status line. */
const falhas = new Map<string, () => void>();

/** What the status line says while a file's copy is made, until it plays. */
export function dizerPreparo(caminho: string, texto: string): void {
  preparos.set(caminho, estadoPassageiro(`${nomeDoArquivo(caminho)} — ${texto}`));
}

const preparos = new Map<string, () => void>();

/** Nobody waits for a file's copy once the needle has left its clips, and the page no longer asks how far it is. */
export function calarPreparosLongeDe(t: number): void {
  const clipes = preparos.size ? APP.projeto.trilhas.flatMap((trilha) => trilha.clipes) : [];
  for (const [caminho, calar] of preparos) {
    if (clipes.some((c) => c.caminho === caminho && c.inicio <= t && t < fimDoClipe(c))) continue;
    calar();
    preparos.delete(caminho);
  }
}

/** The clip's file plays. */
export function esquecerFalha(c: Clipe): void {
  preparos.get(c.caminho)?.();
  preparos.delete(c.caminho);
  if (c._erroMidia === undefined) return;
  falhas.get(c.caminho)?.();
  falhas.delete(c.caminho);
  esquecerDesenhoDe(c.caminho);
  marcarErro(c, undefined);
}

/** A picture that the browser can't decode raises no error when the file's sound plays. */
function soSom(el: HTMLMediaElement, caminho: string): boolean {
  const semImagem = el instanceof HTMLVideoElement && el.readyState >= el.HAVE_METADATA && !el.videoWidth;
  return semImagem && !vaiPeloProxy(caminho);
}

function marcarErro(c: Clipe, texto: string | undefined): void {
  anotar(c, '_erroMidia', texto);
  desenhar();
}
