// A GPU colour layer: started once on its surface, given LUTs between paints, drawn once a paint.

import { RODAS_DE_COR } from '../../comum/cor.ts';
import { numero } from '../../comum/numeros.ts';
import { CURVAS_NO_TEXEL, textura } from '../curvas.ts';
import { type Cima, enviarCima } from './cima.ts';
import { definirUniformes, montarPrograma, type Programa, type ValoresDeUniformes } from './programa.ts';
import { UNIFORMES, type Uniforme } from './sombreadores.ts';
import {
  criarTexturas,
  enviarCurvas,
  enviarImagem,
  enviarLut,
  type Imagem,
  tamanhoDe,
  type VagaDeLut,
} from './texturas.ts';
import { ESCALARES, neutro, type ValoresDeCor } from './valores.ts';

/** Points along a side of the LUT in each slot; 0 for an empty one. */
type Grades = Record<VagaDeLut, number>;

/** Where a picture stands on the surface that it is drawn on. */
export type Lugar = {
  /** From a point of the surface to one of the picture, both from 0 to 1: x = a·x + b·y + c, and y likewise. */
  paraX: [a: number, b: number, c: number];
  paraY: [a: number, b: number, c: number];
  /** The part of the picture that shows: left, top, right and bottom, from 0 to 1. */
  janela: [x0: number, y0: number, x1: number, y1: number];
};

/** A surface of its own size, on which each picture has its place. */
export type Palco = { tamanho: [largura: number, altura: number]; lugar: Lugar; lugarB: Lugar };

const INTEIRO: Lugar = { paraX: [1, 0, 0], paraY: [0, 1, 0], janela: [0, 0, 1, 1] };

type Desenho = { usouLut: boolean; forca: number; grades: Grades; erro?: GLenum };

export type Diagnostico = {
  /** Left out by the linker: setting them does nothing, and nothing else would tell. */
  semLocal: Uniforme[];
  grades: Grades;
  ultimo: (Desenho & { ligado: boolean }) | null;
};

/** A mix or a strength up to this is none. */
const NADA = 0.001;
const SEM_CURVAS = '|||';

export class CamadaDeCor {
  private temContexto = false;
  private placa: Programa | null = null;
  private curvasEnviadas = SEM_CURVAS;
  private ultimo: Desenho | null = null;
  private grades: Grades = { lut: 0, lutTec: 0 };

  /** Whether the layer is ready to draw on `tela`. */
  ligar(tela: HTMLCanvasElement): boolean {
    const gl = tela.getContext('webgl2', {
      premultipliedAlpha: false,
      // Whoever measures or copies the picture does so at rest, long after it was drawn.
      preserveDrawingBuffer: true,
      antialias: false,
      depth: false,
    });
    if (!gl) return false;
    this.temContexto = true;
    this.placa = montarPrograma(gl);
    if (this.placa) criarTexturas(this.placa);
    this.curvasEnviadas = SEM_CURVAS;
    this.grades = { lut: 0, lutTec: 0 };
    return this.placa !== null;
  }

  disponivel(): boolean {
    return this.temContexto;
  }

  /**
   * Draws `fonte` with the colour `c`, at its own size unless there is a `palco`; false leaves the surface as
   * it was. `misturaB` runs from 0, only `fonte`, to 1, only `fonteB`.
   */
  desenhar(
    fonte: Imagem | null,
    c: ValoresDeCor = {},
    forcaLut = 0,
    fonteB: Imagem | null = null,
    misturaB = 0,
    cima: Cima | null = null,
    palco: Palco | null = null,
  ): boolean {
    const { placa, grades } = this;
    const daFonte = tamanhoDe(fonte);
    if (!placa || placa.gl.isContextLost() || !fonte || !daFonte) return false;
    const { gl } = placa;
    const { tamanho, lugar, lugarB } = palco ?? { tamanho: daFonte, lugar: INTEIRO, lugarB: INTEIRO };
    const [width, height] = tamanho;
    // Even the same size, set again, would make a new buffer.
    if (gl.canvas.width !== width || gl.canvas.height !== height) Object.assign(gl.canvas, { width, height });
    gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);

    enviarImagem(gl, 'quadro', fonte);
    const temB = fonteB !== null && tamanhoDe(fonteB) !== null && misturaB > NADA;
    if (temB) enviarImagem(gl, 'quadroB', fonteB);
    const temLut = grades.lut > 0 && forcaLut > NADA;
    const lutForca = temLut ? Math.min(forcaLut, 1) : 0;
    definirUniformes(placa, {
      ...uniformesDeCor(c),
      ...enviarCima(gl, cima, fonte, daFonte[0] / daFonte[1]),
      ...lugar,
      paraXB: lugarB.paraX,
      paraYB: lugarB.paraY,
      janelaB: lugarB.janela,
      tamanho,
      temB,
      misturaB: temB ? Math.min(misturaB, 1) : 0,
      temCurvas: this.garantirCurvas(gl, c),
      temLut,
      lutForca,
      temLutTec: this.temLutTecnica(),
    });
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    this.ultimo = { usouLut: temLut, forca: lutForca, grades: { ...grades } };
    return true;
  }

  /** The look. Without grid or data the slot is emptied; false when the GPU doesn't take the table. */
  definirLut(grade = 0, dados: Float32Array | null = null): boolean {
    return this.ocupar('lut', grade, dados);
  }

  /** The same for the table that develops camera log footage, always at full strength and before any colour. */
  definirLutTecnica(grade = 0, dados: Float32Array | null = null): boolean {
    return this.ocupar('lutTec', grade, dados);
  }

  temLutTecnica(): boolean {
    return this.grades.lutTec > 0;
  }

  __diag(): Diagnostico {
    const { placa, grades, ultimo } = this;
    const semLocal = UNIFORMES.filter((nome) => !placa?.locais.get(nome));
    if (!placa || !ultimo) return { semLocal, grades: { ...grades }, ultimo: null };
    const { gl, programa } = placa;
    // Asked only here: for the answer the page must wait until the GPU has drawn, which no frame can afford.
    ultimo.erro ??= gl.getError();
    const ligado = gl.getProgramParameter(programa, gl.LINK_STATUS) === true;
    return { semLocal, grades: { ...grades }, ultimo: { ...ultimo, ligado } };
  }

  /** Whether there are curves. Their tables are made and uploaded only when a string has changed. */
  private garantirCurvas(gl: WebGL2RenderingContext, c: ValoresDeCor): boolean {
    const chave = CURVAS_NO_TEXEL.map((campo) => c[campo] || '').join('|');
    const dados = chave === this.curvasEnviadas ? null : textura(c);
    if (dados) enviarCurvas(gl, dados);
    this.curvasEnviadas = chave;
    return chave !== SEM_CURVAS;
  }

  private ocupar(vaga: VagaDeLut, grade: number, dados: Float32Array | null): boolean {
    const { placa, grades } = this;
    if (!placa) return false;
    grades[vaga] = 0;
    if (!grade || !dados) return true;
    const erro = enviarLut(placa.gl, vaga, grade, dados);
    if (!erro) grades[vaga] = grade;
    else if (vaga === 'lut') console.warn(`LUT não coube na placa (erro ${erro})`);
    return !erro;
  }
}

function uniformesDeCor(c: ValoresDeCor): ValoresDeUniformes {
  const valores: ValoresDeUniformes = {};
  for (const campo of ESCALARES) valores[campo] = numero(c[campo], neutro(campo));
  for (const roda of RODAS_DE_COR)
    valores[roda] = [numero(c[roda]?.r), numero(c[roda]?.g), numero(c[roda]?.b)];
  return valores;
}
