// A caption is a pile of small images, each with its time and its place. They are worked out as data;
// here the data become inputs and lines of a render's graph.

import { formula } from '../../../../comum/expressao.ts';
import { curto, decimais, linha, par } from '../../programas/grafo.ts';

export type Camada = {
  /** Path of the image. */
  imagem: string;
  /** Size of the picture that leaves `filtros`. */
  largura: number;
  altura: number;
  /** Seconds of the timeline: shown from `de` on, no longer at `ate`. */
  de: number;
  ate: number;
  /** Times between them in which it hides. */
  exceto?: { de: number; ate: number };
  /** What changes the picture while it is shown; `t` counts from `de`. */
  filtros?: readonly string[];
  /** Its width and height from frame to frame, in `iw`, `ih` and the same `t`. */
  escala?: { w: string; h: string };
  /** The upper left corner, in the timeline's `t` and the size `w`, `h` of the moment. */
  x: string;
  y: string;
};

type Ponto = { x: number; y: number };
export type Caixa = Ponto & { L: number; A: number };

export type Palco = {
  /** Adds an input to the command line and gives its number. */
  novaEntrada: (args: string[]) => number;
  /** Label of the picture that the images are laid on. */
  entradaAtual: string;
  /** The card's number, for its labels. */
  contador: number;
  /** Where that picture's corner lies in the frame, when it is only a part of it. */
  origem?: Ponto;
};

export type Montagem = { partes: string[]; rotulo: string };

/** The lines that lay the images on the stage, one over the other, and the label of the result. */
export function montarCamadas(
  camadas: readonly Camada[],
  fps: number,
  { novaEntrada, entradaAtual, contador, origem = { x: 0, y: 0 } }: Palco,
): Montagem {
  const partes: string[] = [];
  let atual = entradaAtual;
  for (const [i, camada] of camadas.entries()) {
    const [imagem, sobre] = [`mo${contador}_${2 * i}`, `mo${contador}_${2 * i + 1}`];
    const entrada = novaEntrada([...argumentos(camada, fps), '-i', camada.imagem]);
    const x = origem.x ? `${camada.x}-${curto(origem.x)}` : camada.x;
    const y = origem.y ? `${camada.y}-${curto(origem.y)}` : camada.y;
    partes.push(
      linha([`${entrada}:v`], cadeia(camada, fps), [imagem]),
      linha([atual, imagem], [`overlay='${x}':'${y}':enable='${quando(camada, fps)}'`], [sobre]),
    );
    atual = sobre;
  }
  return { partes, rotulo: atual };
}

/**
 * The midst between the last frame before a moment and the first one at or after it. On a frame itself
 * rounding would decide, and two words could share a frame or both miss it.
 */
export const entreQuadros = (tempo: number, fps: number): number => (primeiroQuadro(tempo, fps) - 0.5) / fps;
const primeiroQuadro = (tempo: number, fps: number): number => Math.ceil(tempo * fps - 0.01);

/**
 * The clock of the filters counts from the layer's own moment, which lies up to a frame before the first one that shows it.
 * There at 0 a fade would show nothing.
 */
const esperou = ({ de }: Camada, fps: number): number => Math.max(0, primeiroQuadro(de, fps) - de * fps);
const PRIMEIRO_INSTANTE = 0.5;

/** A layer between two frames shows nothing. */
export const temQuadro = ({ de, ate }: Camada, fps: number): boolean =>
  primeiroQuadro(de, fps) < primeiroQuadro(ate, fps);

/** The frames that may look other than the one before them. */
export function mudancas(camadas: readonly Camada[], fps: number): Set<number> {
  const quadros = new Set<number>();
  for (const camada of camadas) {
    const { de, ate, exceto } = camada;
    const bordas = [de, ate, ...(exceto ? [exceto.de, exceto.ate] : [])];
    for (const tempo of bordas) quadros.add(primeiroQuadro(tempo, fps));
    if (!seMexe(camada) && !andaNoPalco(camada)) continue;
    for (let quadro = primeiroQuadro(de, fps); quadro < ate * fps; quadro++) quadros.add(quadro);
  }
  return quadros;
}

const seMexe = ({ filtros, escala }: Camada): boolean => Boolean(filtros?.length || escala);
const andaNoPalco = ({ x, y }: Camada): boolean => /\bt\b/.test(x + y);

/** Decoding an image with several threads costs more than it saves, for each of hundreds of them. */
const argumentos = (camada: Camada, fps: number): string[] => ['-threads', '1', ...repeticao(camada, fps)];

/**
 * A moving image needs one frame for each of the stage, and not one more: FFmpeg asks `enable` at the time
 * of whatever frame it read last, and a frame from beyond the end would hide the layer too soon.
 */
function repeticao(camada: Camada, fps: number): string[] {
  if (!seMexe(camada)) return [];
  const quadros = primeiroQuadro(camada.ate, fps) - primeiroQuadro(camada.de, fps);
  return ['-loop', '1', '-framerate', curto(fps), '-t', decimais((quadros - 0.25) / fps, 3)];
}

function cadeia(camada: Camada, fps: number): string[] {
  // A still picture stands ready from the start: FFmpeg copies the whole stage for every frame that an
  // image yet to come is waited for.
  if (!seMexe(camada)) return ['format=rgba'];
  const { filtros = [], escala } = camada;
  return [
    `settb=AVTB,setpts='max(N+${decimais(esperou(camada, fps), 3)},${PRIMEIRO_INSTANTE})/(${curto(fps)}*TB)'`,
    'format=rgba',
    ...filtros,
    // Last, since a filter behind it would hold on to the size of the first frame.
    ...(escala ? [escalar(escala)] : []),
    // To the timeline's clock, after all that count from the image's own.
    `settb=AVTB,setpts=N/(${curto(fps)}*TB)+${decimais(entreQuadros(camada.de, fps), 3)}/TB`,
  ];
}

function escalar({ w, h }: { w: string; h: string }): string {
  // Growing by single pixels, an image would tremble about its centre.
  const aosPares = (lado: string): string => `2*floor((${lado})/2+0.5)`;
  // One thread: `scale` starts anew for every size, and would start all its threads again each time.
  return `scale=w='${aosPares(w)}':h='${aosPares(h)}':in_color_matrix=auto:eval=frame:threads=1`;
}

function quando({ de, ate, exceto }: Camada, fps: number): string {
  const entre = (a: number, b: number): string =>
    `between(t,${[a, b].map((tempo) => decimais(entreQuadros(tempo, fps), 3)).join(',')})`;
  return exceto ? `${entre(de, ate)}*not(${entre(exceto.de, exceto.ate)})` : entre(de, ate);
}

/** Rounding to whole pixels, and to pairs of them in 4:2:0. */
const ARREDONDAMENTO = 2;

/** The part of the frame that the images touch on their ways: all that a stage of their own must hold. */
export function caixaDasCamadas(
  camadas: readonly Camada[],
  { L, A, fps }: { L: number; A: number; fps: number },
): Caixa {
  let [x0, y0, x1, y1] = [L, A, 0, 0];
  for (const camada of camadas) {
    for (const { x, y, w, h } of caminho(camada, fps)) {
      [x0, y0] = [Math.min(x0, x), Math.min(y0, y)];
      [x1, y1] = [Math.max(x1, x + w), Math.max(y1, y + h)];
    }
  }
  const dentro = (valor: number, lado: number): number => Math.min(lado, Math.max(0, valor));
  const x = 2 * Math.floor(dentro(x0 - ARREDONDAMENTO, L - 2) / 2);
  const y = 2 * Math.floor(dentro(y0 - ARREDONDAMENTO, A - 2) / 2);
  return {
    x,
    y,
    L: par(dentro(x1 + ARREDONDAMENTO + 1, L) - x),
    A: par(dentro(y1 + ARREDONDAMENTO + 1, A) - y),
  };
}

/** Place and size of the image on each frame that shows it. */
function* caminho(camada: Camada, fps: number): Generator<Ponto & { w: number; h: number }> {
  const { largura: iw, altura: ih, escala } = camada;
  const [x, y, w, h] = [camada.x, camada.y, escala?.w ?? 'iw', escala?.h ?? 'ih'].map(formula);
  const primeiro = primeiroQuadro(camada.de, fps);
  const parada = !escala && !andaNoPalco(camada);
  const fim = parada ? primeiro + 1 : primeiroQuadro(camada.ate, fps);
  for (let quadro = primeiro; quadro < fim; quadro++) {
    const passou = Math.max(quadro - primeiro + esperou(camada, fps), PRIMEIRO_INSTANTE);
    const local = { iw, ih, t: passou / fps };
    const tamanho = { w: w!(local), h: h!(local) };
    const noPalco = { ...tamanho, t: quadro / fps };
    yield { ...tamanho, x: x!(noPalco), y: y!(noPalco) };
  }
}
