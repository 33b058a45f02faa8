// Finds the neural upscaler (Real-ESRGAN, in its ncnn Vulkan build) and its models.

import { bin, caminhosDe, MAQUINA, type Maquina } from './plataforma.ts';

const PROGRAMA = 'realesrgan-ncnn-vulkan';

/** Kind of material → model: the program's `-n` and the name of the model's files. The first is the default. */
export const MODELOS: Readonly<Record<string, string>> = {
  foto: 'realesrgan-x4plus',
  video: 'realesr-animevideov3-x2',
  anime: 'realesrgan-x4plus-anime',
};

/** The scale a model was trained for, 4 for those not named: any other is resampled after the network. */
export const ESCALA: Readonly<Record<string, number>> = {
  'realesr-animevideov3-x2': 2,
  'realesr-animevideov3-x3': 3,
  'realesr-animevideov3-x4': 4,
};

/** Measured seconds per frame and megapixel of the input. */
export const SEGUNDOS_POR_MPX: Readonly<Record<string, number>> = {
  'realesr-animevideov3-x2': 0.48,
  'realesr-animevideov3-x3': 0.9,
  'realesr-animevideov3-x4': 1.6,
  'realesrgan-x4plus': 14.2,
  'realesrgan-x4plus-anime': 4.4,
};

/** An id of the table becomes its model's name; a model's name stays. */
export function nomeDoModelo(modelo: string): string {
  return Object.hasOwn(MODELOS, modelo) ? MODELOS[modelo]! : modelo;
}

/** The program's path, or its bare name where it is nowhere beside the app. */
export function binario(maquina: Maquina = MAQUINA): string {
  const { basename, isAbsolute, join } = caminhosDe(maquina);
  const achado = bin(PROGRAMA, maquina);
  if (isAbsolute(achado) && maquina.existe(achado)) return achado;
  const arquivo = basename(achado);
  // Where earlier versions kept it.
  const antigo = join(maquina.raiz, 'ferramentas', arquivo);
  return maquina.existe(antigo) ? antigo : arquivo;
}

/** Named to the program at each run: by itself it looks beside the folder it was started from, and fails silently. */
export function pastaModelos(maquina: Maquina = MAQUINA): string {
  const { dirname, isAbsolute, join } = caminhosDe(maquina);
  const programa = binario(maquina);
  const candidatas = [
    ...(maquina.pacote ? [join(maquina.pacote, 'ferramentas', 'models')] : []),
    join(maquina.raiz, 'ferramentas', 'models'),
    ...(isAbsolute(programa) ? [join(dirname(programa), 'models')] : []),
  ];
  return candidatas.find((pasta) => maquina.existe(pasta)) ?? candidatas[0]!;
}

/** A program that only the search path knows doesn't count: its models would be anywhere. */
export function disponivel(maquina: Maquina = MAQUINA): boolean {
  const programa = binario(maquina);
  return caminhosDe(maquina).isAbsolute(programa) && maquina.existe(pastaModelos(maquina));
}

/** The rows of `MODELOS` whose files are here. */
export function modelosDisponiveis(maquina: Maquina = MAQUINA): Record<string, string> {
  const pasta = pastaModelos(maquina);
  const { join } = caminhosDe(maquina);
  return Object.fromEntries(
    Object.entries(MODELOS).filter(([, nome]) => maquina.existe(join(pasta, `${nome}.param`))),
  );
}
