// The elements through which the clips of sound tracks, and the video clips that others cover, are heard.

import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { T, Tf } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { PLAYER } from './estado.ts';
import {
  aposentarMidia,
  dizerPreparo,
  esquecerFalha,
  fonteDe,
  motivoDaFalha,
  novoSom,
  recorrerAoProxy,
  relatarFalha,
  temFonte,
} from './fontes.ts';
import { mixarClipe } from './mixer.ts';
import { planejarSons, type SomPedido } from './plano-de-sons.ts';
import { exigirFonte, falhaDoProxy } from './proxies.ts';
import { reexibir } from './reexibir.ts';
import { acompanhar, type Corredor, estacionar } from './relogio.ts';

/** Brings every sound near timeline second `t` to its point; answers those that may be the clock. */
export function sincronizarAudios(t: number, tocando: boolean): Corredor[] {
  const pedidos = planejarSons(APP.projeto.trilhas, t, (chave) => PLAYER.audios.has(chave));
  for (const [chave, el] of PLAYER.audios) {
    if (!pedidos.some((pedido) => pedido.chave === chave && temFonte(el, pedido.c.caminho))) soltarSom(chave);
  }
  return pedidos.flatMap((pedido) => conduzir(pedido, t, tocando) ?? []);
}

export function pausarSons(): void {
  for (const el of PLAYER.audios.values()) el.pause();
}

export function soltarSons(): void {
  for (const chave of PLAYER.audios.keys()) soltarSom(chave);
}

function soltarSom(chave: string): void {
  const el = PLAYER.audios.get(chave);
  if (el) aposentarMidia(el);
  PLAYER.audios.delete(chave);
}

function conduzir(pedido: SomPedido, t: number, tocando: boolean): Corredor | null {
  const { c, noAr, dentro } = pedido;
  const el = elementoDe(pedido);
  if (!el) return null;
  if (el.readyState >= el.HAVE_CURRENT_DATA) esquecerFalha(c);
  mixarClipe(el, pedido, noAr ? t : Math.max(t, c.inicio));
  if (tocando && noAr) return acompanhar(el, pedido, false);
  // Backward play is silent: seeking the sounds along would only take time from the picture.
  if (PLAYER.tocando && PLAYER.taxa < 0) el.pause();
  else estacionar(el, dentro);
  return null;
}

/** The clip's element; null while it waits for its proxy, and when its file has failed. */
function elementoDe(pedido: SomPedido): HTMLMediaElement | null {
  const { chave, c } = pedido;
  const el = PLAYER.audios.get(chave) ?? (exigirFonte(c.caminho) ? criarSom(pedido) : null);
  if (el && recorrerAoProxy(el, c.caminho)) {
    dizerPreparo(c.caminho, T('preparando o som'));
    soltarSom(chave);
    return elementoDe(pedido);
  }
  if (el && !el.error) return el;
  const motivo = el ? motivoDaFalha(el) : falhaDoProxy(c.caminho);
  if (motivo && relatarFalha(c, motivo, el ? 'navegador' : 'motor'))
    aviso(Tf('áudio de {nome}: {motivo}', { nome: nomeDoArquivo(c.caminho), motivo }));
  return null;
}

function criarSom({ chave, c }: SomPedido): HTMLMediaElement {
  const el = Object.assign(novoSom(), { preload: 'auto', src: fonteDe(c.caminho) });
  el.onloadeddata = el.onseeked = el.onerror = reexibir;
  PLAYER.audios.set(chave, el);
  return el;
}
