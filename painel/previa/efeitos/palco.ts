// Where the browser shows videos on the stage, for the colour layer that draws them at the same places. It is
// read from their styles, so that one set of rules frames every picture.

import { elemento } from '../../elementos.ts';
import type { Lugar, Palco } from '../../gl.ts';
import { quadroNaTela } from '../quadro.ts';

/** Pixels. A large screen has many times those of a light copy, and a small GPU would fall behind. */
const MAIOR_LADO = 1920;

/** `segunda` is the incoming picture of a transition. Both videos must have their framing. */
export function medirPalco(video: HTMLVideoElement, segunda: HTMLVideoElement | null): Palco {
  const { largura, altura } = quadroNaTela();
  const densidade = Math.min(devicePixelRatio, MAIOR_LADO / Math.max(largura, altura));
  const pixels = (lado: number): number => Math.max(1, Math.round(lado * densidade));
  return {
    tamanho: [pixels(largura), pixels(altura)],
    lugar: lugarDe(video),
    lugarB: lugarDe(segunda ?? video),
  };
}

function lugarDe(video: HTMLVideoElement): Lugar {
  const { left, top, width, height, objectFit, objectPosition, transform } = getComputedStyle(video);
  const [x, y, L, A] = [left, top, width, height].map(Number.parseFloat) as [number, number, number, number];
  const lados = [L / video.videoWidth, A / video.videoHeight];
  const aumento = objectFit === 'cover' ? Math.max(...lados) : Math.min(...lados);
  const [largura, altura] = [video.videoWidth * aumento, video.videoHeight * aumento];
  const [aoLongo = 50, abaixo = 50] = objectPosition.split(' ').map(Number.parseFloat);
  const [esquerda, topo] = [((L - largura) * aoLongo) / 100, ((A - altura) * abaixo) / 100];

  const quadro = elemento('quadro');
  const { a, b, c, d, e, f } = new DOMMatrix()
    .scale(1 / quadro.clientWidth, 1 / quadro.clientHeight)
    // A style turns and scales its box about the middle.
    .translate(x + L / 2, y + A / 2)
    .multiply(new DOMMatrix(transform))
    .translate(esquerda - L / 2, topo - A / 2)
    .scale(largura, altura)
    .inverse();
  return {
    paraX: [a, c, e],
    paraY: [b, d, f],
    janela: [
      Math.max(0, -esquerda / largura),
      Math.max(0, -topo / altura),
      Math.min(1, (L - esquerda) / largura),
      Math.min(1, (A - topo) / altura),
    ],
  };
}
