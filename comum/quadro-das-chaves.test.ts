/*
 * Runs a table of single keyframes, each noted as made for one frame, through a view in a second
 * frame, and checks which piece of a wide picture the camera sees there. Each case is looked at
 * twice: once while the keyframe is converted on reading, and again after `adotarQuadro` has
 * written the converted values into the clip. The first look must come before that call, which
 * changes the clip and its note in place.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { vistaEm } from './camera.ts';
import { normalizarClipe } from './projeto.ts';
import { adotarQuadro, type Moldura } from './quadro-das-chaves.ts';
import { CHROMA_PADRAO } from './recorte.ts';

const LARGA = { largura: 1920, altura: 1080 };
/**
 * Width over height, as the note stores it. The picture's 1920 / 1080 equals 16 / 9, so it fills
 * that frame exactly; a 9:16 frame that it fills by cutting leaves it 3.16 times as wide as the
 * frame, a square 1.78 times.
 */
const QUADROS = { '9:16': 9 / 16, '1:1': 1, '16:9': 16 / 9 };
type Quadro = keyof typeof QUADROS;
type Caso = {
  encaixe: string;
  /** How the frame was filled when the keyframe was made, if in another way. */
  era?: string;
  de: Quadro;
  para: Quadro;
  chave: object;
  /**
   * Limits the reach to the frame itself: at scale 1.5 that is (1.5 - 1) / 2 = 0.25, so x 0.9
   * reads as 0.25, and in a square as 0.25 * 1.78 / 3.16 = 0.141.
   */
  presas?: true;
  segue?: true;
  /** The picture has no edge: it is keyed, or see-through itself. */
  semBorda?: 'chroma' | 'furos';
  /**
   * Scale, x and y, in thousandths.
   */
  vista: number[];
};

const moldura = (quadro: Quadro, encaixe: string): Moldura => ({
  proporcao: QUADROS[quadro],
  encaixe,
  imagem: LARGA,
});

test('keyframes show the same piece of a wide picture in a frame of another shape', () => {
  // Shown whole, the picture fills a 9:16 frame at scale 3.16. A zoom above the square root of
  // that, 1.78, counts as meant to fill it: 2.8 becomes max(1, 2.8 / 3.16) = 1 once the frame is
  // filled by cutting, and x 0.5 becomes 0.5 / 2.8 * 3.16 = 0.564. A zoom of 1.2 keeps its scale.
  const casos: Record<string, Caso> = {
    'who stands at the side': {
      encaixe: 'cortar',
      de: '9:16',
      para: '9:16',
      chave: { x: -0.8 },
      vista: [1, -0.8, 0],
    },
    'past the edge of the picture': {
      encaixe: 'cortar',
      de: '9:16',
      para: '9:16',
      chave: { x: 9, y: 9 },
      vista: [1, 1.08, 0],
    },
    'the same person in a square': {
      encaixe: 'cortar',
      de: '9:16',
      para: '1:1',
      chave: { x: -0.5 },
      vista: [1, -0.281, 0],
    },
    'all of a frame that the picture fills': {
      encaixe: 'cortar',
      de: '9:16',
      para: '16:9',
      chave: { x: -0.8 },
      vista: [1, 0, 0],
    },
    'a zoom that filled a tall frame': {
      encaixe: 'desfoque',
      de: '9:16',
      para: '16:9',
      chave: { escala: 3.17, x: 0.5 },
      vista: [1.003, 0.002, 0],
    },
    'a zoom that filled nothing': {
      encaixe: 'desfoque',
      de: '16:9',
      para: '9:16',
      chave: { escala: 1.2, x: 0.1 },
      vista: [1.2, 0.1, 0],
    },
    'a zoom that filled the frame, which is now filled by cutting': {
      era: 'desfoque',
      encaixe: 'cortar',
      de: '9:16',
      para: '9:16',
      chave: { escala: 3.2, x: 0.5 },
      vista: [1.013, 0.5, 0],
    },
    'a zoom that all but filled it': {
      era: 'desfoque',
      encaixe: 'cortar',
      de: '9:16',
      para: '9:16',
      chave: { escala: 2.8, x: 0.5 },
      vista: [1, 0.564, 0],
    },
    'a zoom over the whole picture, before the frame was filled': {
      era: 'barras',
      encaixe: 'cortar',
      de: '9:16',
      para: '9:16',
      chave: { escala: 1.2 },
      vista: [1.2, 0, 0],
    },
    'who stands at the side, once the whole picture is to be seen': {
      era: 'cortar',
      encaixe: 'barras',
      de: '9:16',
      para: '9:16',
      chave: { x: -0.8 },
      vista: [1, 0, 0],
    },
    'a zoom that filled the frame, once a face is followed': {
      era: 'barras',
      encaixe: 'barras',
      de: '9:16',
      para: '9:16',
      segue: true,
      chave: { escala: 4.2, x: 1.1, y: -0.1 },
      vista: [1.329, 0, -0.1],
    },
    'a logo in the corner': {
      encaixe: 'cortar',
      de: '9:16',
      para: '1:1',
      chave: { x: -0.3, y: 0.4 },
      semBorda: 'furos',
      vista: [1, -0.3, 0.4],
    },
    'who was put aside before a green screen': {
      encaixe: 'cortar',
      de: '16:9',
      para: '9:16',
      chave: { x: -0.3 },
      semBorda: 'chroma',
      vista: [1, -0.3, 0],
    },
    'keyframes saved before': {
      encaixe: 'cortar',
      de: '9:16',
      para: '9:16',
      chave: { escala: 1.5, x: 0.9 },
      presas: true,
      vista: [1.5, 0.25, 0],
    },
    'keyframes saved before, in another frame': {
      encaixe: 'cortar',
      de: '9:16',
      para: '1:1',
      chave: { escala: 1.5, x: 0.9 },
      presas: true,
      vista: [1.5, 0.141, 0],
    },
  };
  for (const [nome, caso] of Object.entries(casos)) {
    const { encaixe, era = encaixe, de, para, chave, presas, segue, semBorda, vista } = caso;
    const _quadroDasChaves = { proporcao: QUADROS[de], encaixe: era, presas };
    const clipe = normalizarClipe({ saida: 2, chaves: [{ t: 0, ...chave }], _quadroDasChaves });
    // One face keyframe is enough for `quadroDe` to put 'rosto' in place of the project's way to
    // fill the frame.
    if (segue) clipe.rosto = { chaves: [{ t: 0, x: 0.7, y: 0.5 }], cobertura: 1, L: 1080, A: 1920 };
    if (semBorda === 'chroma') clipe.chroma = { ...CHROMA_PADRAO };
    const quadro = moldura(para, encaixe);
    // A new object, since the cases share `LARGA` and the holes would stay for those that follow.
    if (semBorda === 'furos') quadro.imagem = { ...LARGA, furos: true };
    const visto = (): number[] => {
      const { escala, x, y } = vistaEm(clipe, 1, quadro, 2);
      // Adding 0 turns -0 into 0, which strict deep equality tells apart.
      return [escala, x, y].map((valor) => Math.round(valor * 1000) / 1000 + 0);
    };
    assert.deepEqual(visto(), vista, nome);
    // Whoever writes another keyframe moves nothing by that.
    adotarQuadro(clipe, quadro);
    assert.deepEqual(visto(), vista, `${nome}, written anew`);
    // The new note has no `presas`: the old limit is by then written into the keyframe's own x and
    // y.
    const feitas = { proporcao: QUADROS[para], encaixe: segue ? 'rosto' : encaixe };
    assert.deepEqual(clipe._quadroDasChaves, feitas, nome);
  }
});
