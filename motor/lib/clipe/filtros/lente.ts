// The filters through which a camera looks at a part of a picture, and follows it between the pixels.
//
//   picture    crop            zoompan          perspective
//   +-----------------+   +----------+   +--------+   +--------+
//   |   +----------+  |   | +------+ |   |.       |   |        |
//   |   | (view)   |  | > | |(view)| | > | (view) | > | (view) |
//   +---+----------+--+   +----------+   +--------+   +--------+
//
// `crop` and `zoompan` only know whole pixels, and even ones where colour is stored at half the size: alone they
// make a slow move tremble. They cut a little more than is seen, which is quick at any size of the picture, and
// `perspective` places the rest exactly. No filter tells the next one where it has cut, so each works out again what
// those before it did: all of them write the same lines.

import type { Tamanho } from '../../../../comum/formatos.ts';
import { limitar } from '../../../../comum/numeros.ts';
import { curto, decimais, par } from '../../programas/grafo.ts';

export type CampoDaVista = 'escala' | 'x' | 'y' | 'rotacao';

/** How a camera moves: each value of the view as an expression of the clip's frame number, and what it ranges over. */
export type Percurso = {
  em: (campo: CampoDaVista, quadro: string) => string;
  escala: { menor: number; maior: number };
  /** The widest angle, in degrees. */
  giro: number;
  /** The view that reaches furthest from the middle, for a picture that has no edge to hold the camera. */
  longe?: VistaParada;
};

/** A view that never changes. */
export type VistaParada = Record<'escala' | 'x' | 'y', number>;

/** Pixels of the picture, of the frame in it at scale 1, and of the film. */
export type Medidas = { imagem: Tamanho; quadro: Tamanho; saida: Tamanho; fps: number };

/** How many times the film's size the frame may have in which a picture turns. */
const FOLGA_MAXIMA = 2.2;
/** Added to a whole number of pixels, lest the filter's own arithmetic round it down to the one below. */
const TRIZ = 0.0137;

/** One frame in is one frame out, at the rate `fps`. */
export function seguir(percurso: Percurso, { imagem, quadro, saida, fps }: Medidas): string[] {
  const lente = tamanhoDaLente(percurso, saida);
  const visto = (lado: 0 | 1): number =>
    Math.min(imagem[lado], 2 * Math.ceil(quadro[lado] / percurso.escala.menor / 2) + 8);
  const janela: Tamanho = [visto(0), visto(1)];
  const contas = { percurso, imagem, quadro, saida, janela, lente };
  const [x, y] = [eixo(contas, 0), eixo(contas, 1)];
  const cantos = [0, 1, 2, 3].flatMap((i) => {
    const canto: Tamanho = [i % 2 ? lente[0] : 0, i > 1 ? lente[1] : 0];
    return [`x${i}='${x.noCanto(canto)}'`, `y${i}='${y.noCanto(canto)}'`];
  });
  return [
    ...cortar(contas, x, y),
    `zoompan=z='${x.zoom('on')}':x='${x.recorte('on')}':y='${y.recorte('on')}':d=1:s=${lente.join('x')}:fps=${curto(fps)}`,
    `perspective=${cantos.join(':')}:sense=source:eval=frame:interpolation=cubic`,
    ...(percurso.giro ? [`crop=${saida.join(':')}:0:0`] : []),
  ];
}

/**
 * For an ffmpeg without `perspective`, which builds under the LGPL lack: the nearest whole pixels of a frame that the
 * caller has enlarged, so that they are small ones.
 */
export function seguirPorPixels(percurso: Percurso, { imagem, quadro, saida, fps }: Medidas): string[] {
  const [L, A] = saida;
  const lente = tamanhoDaLente(percurso, saida);
  const visto = (lado: 0 | 1): number => Math.min(imagem[lado], par(quadro[lado] / percurso.escala.menor));
  const janela: Tamanho = [visto(0), visto(1)];
  const contas = { percurso, imagem, quadro, saida, janela, lente };
  const [x, y] = [eixo(contas, 0), eixo(contas, 1)];
  const aproximar = (z: string, onde: readonly string[], tamanho: Tamanho): string =>
    `zoompan=z='${z}':x='${onde[0]}':y='${onde[1]}':d=1:s=${tamanho.join('x')}:fps=${curto(fps)}`;
  const zoom = `max(1,${percurso.em('escala', 'on')})/${curto(percurso.escala.menor)}`;
  const { giro } = girado(percurso, 'on', [], 0, saida);
  // The filter cuts at whole pixels: without a few more, black ones show in the corners.
  const margem = `ld(7)*(1+min(1,20*abs(sin(ld(6))))*${decimais(4 / Math.min(L, A), 6)})`;
  return [
    // Where colour is stored at half the size, it cuts at every other pixel.
    'format=yuv444p|yuva444p',
    ...cortar(contas, x, y),
    aproximar(zoom, [x.naJanela('on'), y.naJanela('on')], lente),
    ...(giro.length
      ? [
          `rotate=a='(${percurso.em('rotacao', 'n')})*PI/180':c=black@0:ow=${lente[0]}:oh=${lente[1]}`,
          aproximar([...giro, margem].join(';'), ['iw/2-iw/zoom/2', 'ih/2-ih/zoom/2'], saida),
        ]
      : []),
  ];
}

/** A view that stands still needs no more than to be cut out and brought to its size. */
export function enquadrarParada(vista: VistaParada, { imagem, quadro, saida }: Medidas): string[] {
  const lados = ([0, 1] as const).map((i) => {
    const visto = quadro[i] / Math.max(1, vista.escala);
    const borda = limitar(
      imagem[i] / 2 + (vista[i ? 'y' : 'x'] - 0.5) * visto,
      0,
      Math.max(0, imagem[i] - visto),
    );
    const de = 2 * Math.floor(borda / 2);
    const corte = Math.min(imagem[i] - de, 2 * Math.ceil((borda + visto - de) / 2));
    const aumento = saida[i] / visto;
    const ampliado = Math.max(saida[i], par(corte * aumento));
    // Where colour is stored at half the size, `crop` begins at every other pixel. Its option `exact` would take any, but in a
    // picture of more than 8 bits it begins in the middle of a colour's two bytes, and all colours are wrong.
    const resto = limitar(2 * Math.round(((borda - de) * aumento) / 2), 0, ampliado - saida[i]);
    return { de, corte, ampliado, resto };
  });
  const [x, y] = lados as [(typeof lados)[number], (typeof lados)[number]];
  const muda = (antes: 'corte' | 'ampliado', depois: readonly number[]): boolean =>
    lados.some((lado, i) => lado[antes] !== depois[i]);
  return [
    ...(muda('corte', imagem) ? [`crop=${x.corte}:${y.corte}:${x.de}:${y.de}`] : []),
    ...(muda('corte', [x.ampliado, y.ampliado]) ? [`scale=${x.ampliado}:${y.ampliado}:flags=lanczos`] : []),
    ...(muda('ampliado', saida) ? [`crop=${saida.join(':')}:${x.resto}:${y.resto}`] : []),
  ];
}

type Contas = Omit<Medidas, 'fps'> & { percurso: Percurso; janela: Tamanho; lente: Tamanho };

/** The size of the picture in which a part of it is placed: more than the film's where that part is turned. */
function tamanhoDaLente({ giro }: Percurso, [L, A]: Tamanho): Tamanho {
  const folga = giro ? Math.min(FOLGA_MAXIMA, ampliacaoMaxima(giro, L, A)) : 1;
  return [par(L * folga), par(A * folga)];
}

function cortar({ imagem, janela }: Contas, x: Eixo, y: Eixo): string[] {
  if (janela.every((lado, i) => lado === imagem[i])) return [];
  return [`crop=${janela.join(':')}:x='${x.corte('n')}':y='${y.corte('n')}'`];
}

type Eixo = ReturnType<typeof eixo>;

/** The expressions of one side, 0 for the width and 1 for the height, at the frame `n`. */
function eixo({ percurso, imagem, quadro, saida, janela, lente }: Contas, lado: 0 | 1) {
  const [P, F, J] = [imagem[lado], quadro[lado], janela[lado]];
  // zoompan cuts a piece of its input's own shape, which differs a little from the frame's.
  const largura = Math.max(quadro[0], (quadro[1] * janela[0]) / janela[1]);
  const sobra = 2 * Math.ceil(2 * Math.max(1, janela[0] / janela[1]));
  const contas = (n: string) => ({
    escala: `st(8,max(1,${percurso.em('escala', n)}))`,
    /** What is seen, and where it begins in the picture. */
    visto: `st(0,${F}/ld(8))`,
    borda: `st(1,clip(${P / 2}+(${percurso.em(lado ? 'y' : 'x', n)}-0.5)*ld(0),0,${P}-ld(0)))`,
    /** Where the cut begins in the picture. */
    corte: P > J ? `st(2,2*floor(clip(ld(1)+ld(0)/2-${J / 2},0,${P - J})/2))` : 'st(2,0)',
    /** Width and then side of the piece that zoompan enlarges, and where it begins in the cut. */
    largura: `st(3,min(${janela[0]},2*ceil(${decimais(largura / 2, 6)}/ld(8))+${sobra})+${TRIZ})`,
    tamanho: lado ? `st(4,floor(${janela[1]}/(${janela[0]}/ld(3))))` : 'st(4,floor(ld(3)))',
    recorte: `st(5,2*floor(clip(ld(1)-ld(2)-1,0,${J}-ld(4))/2))`,
  });
  const juntar = (...partes: string[]): string => partes.join(';');
  return {
    corte: (n: string): string => {
      const { escala, visto, borda, corte } = contas(n);
      return juntar(escala, visto, borda, corte);
    },
    naJanela: (n: string): string => {
      const { escala, visto, borda, corte } = contas(n);
      return juntar(escala, visto, borda, corte, 'ld(1)-ld(2)');
    },
    zoom: (n: string): string => {
      const { escala, largura } = contas(n);
      return juntar(escala, largura, `${janela[0]}/ld(3)`);
    },
    recorte: (n: string): string => `${juntar(...Object.values(contas(n)))}+${TRIZ}`,
    /** The place in zoompan's picture that is to be seen at a corner of the same size. */
    noCanto: (canto: Tamanho): string => {
      // This filter counts its frames from 1.
      const n = '(on-1)';
      const doMeio = canto.map((ponto, i) => curto(ponto - saida[i]! / 2 + 0.5));
      const { giro, caminho } = girado(percurso, n, doMeio, lado, saida);
      const aumento = `${lente[lado]}/ld(4)`;
      const centro = `(ld(1)+ld(0)/2-ld(2)-ld(5))*${aumento}`;
      return juntar(
        ...Object.values(contas(n)),
        ...giro,
        `${centro}+ld(0)/${saida[lado]}*${aumento}*${caminho}-0.5`,
      );
    },
  };
}

/** The way from the middle to a point of the film, in the picture before it was turned. */
function girado(
  percurso: Percurso,
  n: string,
  [dx = '', dy = '']: string[],
  lado: 0 | 1,
  [L, A]: Tamanho,
): { giro: string[]; caminho: string } {
  if (!percurso.giro) return { giro: [], caminho: `(${lado ? dy : dx})` };
  const maior = decimais(Math.max(L / A, A / L), 9);
  const giro = [
    `st(6,(${percurso.em('rotacao', n)})*PI/180)`,
    // As `margemDoGiro` has it, the picture grows only as much as the angle of the moment needs.
    `st(7,abs(cos(ld(6)))+abs(sin(ld(6)))*${maior})`,
  ];
  const caminho = lado ? `(${dy})*cos(ld(6))-(${dx})*sin(ld(6))` : `(${dx})*cos(ld(6))+(${dy})*sin(ld(6))`;
  return { giro, caminho: `(${caminho})/ld(7)` };
}

/** For angles up to `giro` degrees; the picture has to grow most on the way. */
function ampliacaoMaxima(giro: number, L: number, A: number): number {
  const maior = Math.max(L / A, A / L);
  const pico = Math.atan(maior);
  const angulo = Math.min((giro * Math.PI) / 180, pico);
  return Math.cos(angulo) + Math.sin(angulo) * maior;
}
