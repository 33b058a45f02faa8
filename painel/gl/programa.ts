// Builds the colour program on a GPU context, and sets its uniforms.

import { FRAGMENTO, UNIFORMES, type Uniforme, VERTICE } from './sombreadores.ts';

export type Programa = {
  gl: WebGL2RenderingContext;
  programa: WebGLProgram;
  /** Null for a uniform that the linker left out; setting it does nothing. */
  locais: ReadonlyMap<Uniforme, WebGLUniformLocation | null>;
};

export type ValoresDeUniformes = Partial<Record<Uniforme, boolean | number | number[]>>;

/** The program, in use over one rectangle that fills the surface. Null, with the reason in the log. */
export function montarPrograma(gl: WebGL2RenderingContext): Programa | null {
  const vertice = compilar(gl, gl.VERTEX_SHADER, VERTICE);
  const fragmento = compilar(gl, gl.FRAGMENT_SHADER, FRAGMENTO);
  if (!vertice || !fragmento) return null;
  const programa = gl.createProgram();
  gl.attachShader(programa, vertice);
  gl.attachShader(programa, fragmento);
  gl.linkProgram(programa);
  if (!gl.getProgramParameter(programa, gl.LINK_STATUS)) {
    console.error('programa:', gl.getProgramInfoLog(programa));
    return null;
  }
  gl.useProgram(programa);
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 1, -1, -1, 1, 1, 1]), gl.STATIC_DRAW);
  gl.enableVertexAttribArray(0);
  gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);
  const locais = new Map(UNIFORMES.map((nome) => [nome, gl.getUniformLocation(programa, nome)]));
  return { gl, programa, locais };
}

/** Those that `valores` doesn't name stay as they are. */
export function definirUniformes({ gl, locais }: Programa, valores: ValoresDeUniformes): void {
  for (const [nome, local] of locais) {
    const valor = valores[nome];
    if (valor === undefined) continue;
    if (!Array.isArray(valor)) gl.uniform1f(local, Number(valor));
    else if (valor.length === 2) gl.uniform2fv(local, valor);
    else if (valor.length === 3) gl.uniform3fv(local, valor);
    else gl.uniform4fv(local, valor);
  }
}

function compilar(gl: WebGL2RenderingContext, tipo: GLenum, texto: string): WebGLShader | null {
  const sombreador = gl.createShader(tipo);
  if (!sombreador) return null;
  gl.shaderSource(sombreador, texto);
  gl.compileShader(sombreador);
  if (gl.getShaderParameter(sombreador, gl.COMPILE_STATUS)) return sombreador;
  console.error('shader:', gl.getShaderInfoLog(sombreador));
  return null;
}
