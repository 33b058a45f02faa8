// The size of the preview's frame on the stage, and how a picture of another shape fills it.

import { ENCAIXES, ENQUADRA, type Tamanho } from '../../comum/formatos.ts';
import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import type { Caixa } from '../kit/medidas.ts';
import { PLAYER } from './estado.ts';

/** Pixels of the stage that stay free around the frame, both sides together. */
const MARGEM = 56;
const LADO_MINIMO = 80;

/** Pixels that have to stay free at the right of the frame. */
let reserva = 0;
/** Pixels, as last fitted. */
let medidas = { palco: { largura: 0, altura: 0 }, quadro: { largura: 0, altura: 0 } };

export function aplicarFormatoNoPreview(): void {
  const { clientWidth, clientHeight } = elemento('palco');
  const proporcao = proporcaoDe(APP.projeto.formato);
  const livre = (lado: number): number => Math.max(LADO_MINIMO, lado - MARGEM);
  const larguraEm = (palco: number): number => Math.min(livre(palco), livre(clientHeight) * proporcao);
  // A frame in the middle often leaves enough. Where it doesn't, it moves to the left, and shrinks if it must.
  const falta = (clientWidth - larguraEm(clientWidth)) / 2 < reserva;
  const recuo = falta ? reserva - MARGEM / 2 : 0;
  const largura = larguraEm(clientWidth - recuo);
  elemento('palco').style.paddingRight = `${recuo}px`;
  const quadro = { largura: Math.round(largura), altura: Math.round(largura / proporcao) };
  medidas = { palco: { largura: clientWidth, altura: clientHeight }, quadro };
  const { style, classList } = elemento('quadro');
  style.width = `${quadro.largura}px`;
  style.height = `${quadro.altura}px`;
  classList.remove(...Object.keys(ENQUADRA));
  classList.add(encaixeNoPalco());
}

/** The film takes a word that names none for "desfoque" too. */
export function encaixeNoPalco(): string {
  const { encaixe } = APP.projeto;
  return ENCAIXES.includes(encaixe) ? encaixe : 'desfoque';
}

/** Answers whether the frame was fitted anew. */
export function reservarAoLado(largura: number): boolean {
  if (largura === reserva) return false;
  reserva = largura;
  aplicarFormatoNoPreview();
  return true;
}

export function tamanhoDoPalco(): Caixa {
  return medidas.palco;
}

/** The frame's size with the view zoom. */
export function quadroNaTela(): Caixa {
  const { largura, altura } = medidas.quadro;
  return { largura: largura * PLAYER.zoomPalco, altura: altura * PLAYER.zoomPalco };
}

/** Width over height of the format's real pixels, which for the wide ones is not what their name says. */
export function proporcaoDe(id: string): number {
  const [largura, altura] = tamanhoNoCatalogo(id) ?? id.split(':').map(Number);
  return (largura || 9) / (altura || 16);
}

/** The frame in which texts are laid out, whatever the project's resolution. */
export function dimensoesDaSaida(formato = APP.projeto.formato): Tamanho {
  return tamanhoNoCatalogo(formato) ?? [1080, 1920];
}

function tamanhoNoCatalogo(id: string): Tamanho | undefined {
  const res = APP.catalogo?.formatos.find((formato) => formato.id === id)?.res ?? {};
  return res['1080p'] ?? Object.values(res)[0];
}
