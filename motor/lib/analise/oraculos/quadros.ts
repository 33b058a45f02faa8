// Whether a change of frame rate or a movement gave a real frame for every instant: none black, and none
// repeated without need. It is meant for test material that changes on every frame of its source.

import { brilho, lerVideoCinza, mudancas } from './cinza.ts';
import { exigirArquivo, sondar } from './medir.ts';
import { comVirgula, indeterminado, type Resultado, resultado, semRuido } from './resultado.ts';

export type OpcoesDeQuadros = {
  fpsFonte?: number;
  /** A frame whose mean brightness is lower counts as black. */
  limiarPreto?: number;
  /** The source itself is black. */
  pretoEsperado?: boolean;
  /** Repeats allowed beyond those that the conversion needs. */
  folga?: number;
  /** A frame that differs less from the one before counts as a repeat. */
  diffMin?: number;
};

type Medida = Record<'quadros' | 'fps' | 'pretos' | 'repetidos' | 'repetidosEsperados', number>;
type Julgamento = Resultado<Medida, { pretos: 0 | null; repetidos: number } | 0>;

const CRITERIO = { oraculo: 'quadrosUnicos', alvo: 0, tolerancia: 0 } as const;

export async function quadrosUnicos(arquivo: string, opcoes: OpcoesDeQuadros = {}): Promise<Julgamento> {
  await exigirArquivo('quadrosUnicos', arquivo);
  const { video } = await sondar(arquivo);
  if (!video) return indeterminado(CRITERIO, 'o arquivo não tem vídeo');
  return julgarQuadros(await lerVideoCinza(arquivo, { lado: 32 }), video.fps || 30, opcoes);
}

export function julgarQuadros(
  quadros: readonly Uint8Array[],
  fps: number,
  { fpsFonte, limiarPreto = 20, pretoEsperado = false, folga = 1, diffMin = 0.35 }: OpcoesDeQuadros,
): Julgamento {
  if (quadros.length < 2) return indeterminado(CRITERIO, 'menos de 2 quadros decodificados');
  const escuros = quadros.map((quadro) => brilho(quadro) < limiarPreto);
  const pretos = escuros.filter(Boolean).length;
  const repetidos = mudancas(quadros).filter((mudanca) => mudanca < diffMin).length;
  // From 25 to 30 frames a second, one frame in six has to be a repeat.
  const exigidos =
    fpsFonte && fps > fpsFonte ? Math.ceil(semRuido(quadros.length * (1 - fpsFonte / fps))) : 0;
  const taxa = comVirgula(fps, 2);

  const problemas: string[] = [];
  if (pretos && !pretoEsperado)
    problemas.push(
      `${pretos} quadro(s) PRETO(S) a partir de ${comVirgula(escuros.indexOf(true) / fps, 2)} s: o clipe ` +
        'acabou antes da saída — o filtro de movimento/fps está entregando menos quadros que a duração pede ' +
        '(tpad/loop ou -fps_mode)',
    );
  if (repetidos > exigidos + folga)
    problemas.push(
      `${repetidos} quadros repetidos (a conversão ${fpsFonte ?? '?'}→${taxa} fps só exige ${exigidos}): o ` +
        'movimento está congelando — gere um quadro por instante de saída, não por quadro de entrada',
    );
  return resultado(
    { ...CRITERIO, alvo: { pretos: pretoEsperado ? null : 0, repetidos: exigidos + folga } },
    !problemas.length,
    { quadros: quadros.length, fps, pretos, repetidos, repetidosEsperados: exigidos },
    problemas.join(' · ') ||
      `${quadros.length} quadros a ${taxa} fps: 0 pretos, ${repetidos} repetidos (a conversão exige ${exigidos})`,
  );
}
