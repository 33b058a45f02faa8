// The seven textures of the colour program. Each is bound to a unit of its own for the page's life: a
// draw with a 2D and a 3D sampler on one unit fails without a word, and the preview freezes.

import { intercalar, NIVEIS } from '../curvas.ts';
import type { Programa } from './programa.ts';

/** The samplers, in the order of their units. */
const UNIDADES = ['quadro', 'lut', 'quadroB', 'curvas', 'lutTec', 'quadroCima', 'mascaraCima'] as const;

type Amostrador = (typeof UNIDADES)[number];
export type VagaDeLut = Extract<Amostrador, 'lut' | 'lutTec'>;

export type Imagem = HTMLVideoElement | HTMLImageElement | HTMLCanvasElement | ImageBitmap;

/** Every texture holds valid data from the start: one transparent black texel, the curves the identity. */
export function criarTexturas({ gl, locais }: Programa): void {
  // Rows of three bytes a texel don't end on a multiple of four.
  gl.pixelStorei(gl.UNPACK_ALIGNMENT, 1);
  const preto = new Uint8Array(4);
  for (const [unidade, amostrador] of UNIDADES.entries()) {
    const alvo = amostrador === 'lut' || amostrador === 'lutTec' ? gl.TEXTURE_3D : gl.TEXTURE_2D;
    escolher(gl, amostrador);
    gl.bindTexture(alvo, gl.createTexture());
    for (const filtro of [gl.TEXTURE_MIN_FILTER, gl.TEXTURE_MAG_FILTER])
      gl.texParameteri(alvo, filtro, gl.LINEAR);
    for (const eixo of [gl.TEXTURE_WRAP_S, gl.TEXTURE_WRAP_T, gl.TEXTURE_WRAP_R])
      gl.texParameteri(alvo, eixo, gl.CLAMP_TO_EDGE);
    if (alvo === gl.TEXTURE_3D) gl.texImage3D(alvo, 0, gl.RGBA, 1, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, preto);
    else gl.texImage2D(alvo, 0, gl.RGBA, 1, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, preto);
    gl.uniform1i(locais.get(amostrador) ?? null, unidade);
  }
  enviarCurvas(gl, intercalar({}));
}

/** A picture's own width and height; null while it has none. */
export function tamanhoDe(imagem: Imagem | null | undefined): [number, number] | null {
  if (!imagem) return null;
  let tamanho: [number, number] = [imagem.width, imagem.height];
  if ('videoWidth' in imagem) tamanho = [imagem.videoWidth, imagem.videoHeight];
  if ('naturalWidth' in imagem) tamanho = [imagem.naturalWidth, imagem.naturalHeight];
  return tamanho.every((lado) => lado > 0) ? tamanho : null;
}

export function enviarImagem(
  gl: WebGL2RenderingContext,
  amostrador: Exclude<Amostrador, VagaDeLut | 'curvas'>,
  imagem: Imagem,
): void {
  escolher(gl, amostrador);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, imagem);
}

export function enviarCurvas(gl: WebGL2RenderingContext, dados: Uint8Array): void {
  escolher(gl, 'curvas');
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, NIVEIS, 1, 0, gl.RGBA, gl.UNSIGNED_BYTE, dados);
}

/** `dados` are `grade`³ colours, red varying fastest. Gives the GPU's error code, 0 when it took them. */
export function enviarLut(
  gl: WebGL2RenderingContext,
  vaga: VagaDeLut,
  grade: number,
  dados: Float32Array,
): GLenum {
  // The flag keeps the errors of everything before, which would be taken for this upload's.
  while (gl.getError() !== gl.NO_ERROR);
  // The GPU itself only minds too few.
  if (dados.length !== grade ** 3 * 3) return gl.INVALID_VALUE;
  escolher(gl, vaga);
  // A GPU that can't filter floats reads them as black. Eight bits don't show in a preview.
  const [formato, tipo, texels] = gl.getExtension('OES_texture_float_linear')
    ? [gl.RGB32F, gl.FLOAT, dados]
    : [gl.RGB8, gl.UNSIGNED_BYTE, Uint8ClampedArray.from(dados, (valor) => Math.round(valor * 255))];
  gl.texImage3D(gl.TEXTURE_3D, 0, formato, grade, grade, grade, 0, gl.RGB, tipo, texels);
  escolher(gl, 'quadro');
  return gl.getError();
}

function escolher(gl: WebGL2RenderingContext, amostrador: Amostrador): void {
  gl.activeTexture(gl.TEXTURE0 + UNIDADES.indexOf(amostrador));
}
