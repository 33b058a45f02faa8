// The canvas: keeps its pixels as dense as the screen's, and paints it at most once a frame.

import { TELA } from './medidas.ts';

type Pintor = (pincel: CanvasRenderingContext2D) => void;

let pintar: Pintor | undefined;
let agendada = false;

/** Takes the canvas and what paints it, and follows its size from now on. */
export function ligarTela(canvas: HTMLCanvasElement, pintor: Pintor): void {
  pintar = pintor;
  TELA.canvas = canvas;
  TELA.pincel = canvas.getContext('2d');
  medirTela();
  new ResizeObserver(medirTela).observe(canvas);
  seguirDensidade();
  // Unlike the page's text, what a canvas wrote in a stand-in face stays when the real one arrives.
  document.fonts.addEventListener('loadingdone', agendar);
}

/** Any number of requests between two frames cost one paint. */
export function agendar(): void {
  if (agendada) return;
  agendada = true;
  requestAnimationFrame(() => {
    agendada = false;
    if (TELA.pincel) pintar?.(prepararPincel(TELA.pincel));
  });
}

function medirTela(): void {
  TELA.largura = TELA.canvas?.clientWidth ?? 0;
  TELA.altura = TELA.canvas?.clientHeight ?? 0;
  agendar();
}

/** A window carried to another screen changes its density without changing its size. */
function seguirDensidade(): void {
  const mudou = () => {
    agendar();
    seguirDensidade();
  };
  matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener('change', mudou, { once: true });
}

/** Resizing wipes a canvas, so it waits for the paint: a divider being dragged never shows it blank. */
function prepararPincel(pincel: CanvasRenderingContext2D): CanvasRenderingContext2D {
  const densidade = devicePixelRatio || 1;
  const [largura, altura] = [Math.round(TELA.largura * densidade), Math.round(TELA.altura * densidade)];
  if (pincel.canvas.width !== largura) pincel.canvas.width = largura;
  if (pincel.canvas.height !== altura) pincel.canvas.height = altura;
  pincel.setTransform(densidade, 0, 0, densidade, 0, 0);
  return pincel;
}
