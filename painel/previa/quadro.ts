// The size of the preview's frame on the stage, and how a picture of another shape fills it.

import { ENQUADRA, type Tamanho } from '../../comum/formatos.ts';
import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';

/** Pixels of the stage that stay free around the frame, both sides together. */
const MARGEM = 56;
const LADO_MINIMO = 80;

export function aplicarFormatoNoPreview(): void {
  const { clientWidth, clientHeight } = elemento('palco');
  const proporcao = proporcaoDe(APP.projeto.formato);
  const livre = (lado: number): number => Math.max(LADO_MINIMO, lado - MARGEM);
  const largura = Math.min(livre(clientWidth), livre(clientHeight) * proporcao);
  const { style, classList } = elemento('quadro');
  style.width = `${Math.round(largura)}px`;
  style.height = `${Math.round(largura / proporcao)}px`;
  classList.remove(...Object.keys(ENQUADRA));
  classList.add(APP.projeto.encaixe || 'desfoque');
}

/** Width over height of the format's real pixels, which for the wide ones is not what their name says. */
export function proporcaoDe(id: string): number {
  const [largura, altura] = tamanhoNoCatalogo(id) ?? id.split(':').map(Number);
  return (largura || 9) / (altura || 16);
}

/** The frame in which texts are laid out, whatever the project's resolution. */
export function dimensoesDaSaida(): Tamanho {
  return tamanhoNoCatalogo(APP.projeto.formato) ?? [1080, 1920];
}

/** Resizing a panel resizes the frame at once, without a redraw. */
export function observarPalco(): void {
  new ResizeObserver(aplicarFormatoNoPreview).observe(elemento('palco'));
}

function tamanhoNoCatalogo(id: string): Tamanho | undefined {
  const res = APP.catalogo?.formatos.find((formato) => formato.id === id)?.res ?? {};
  return res['1080p'] ?? Object.values(res)[0];
}
