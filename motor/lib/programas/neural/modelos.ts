// The upscaler's models, where they and the program lie on this machine, and what a run will cost.

import { lista } from '../../../../comum/formatos.ts';
import { bin, caminhosDe, comoTerNeural, MAQUINA, type Maquina } from '../../sistema/plataforma.ts';

const PROGRAMA = 'realesrgan-ncnn-vulkan';

/** Kind of material → model: the program's `-n` and the name of the model's files. */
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

/** Measured seconds per frame and megapixel of the input; 4.4 for a model that is not named. */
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

/** By id or by name. */
export function escalaDe(modelo: string): number {
  const nome = nomeDoModelo(modelo);
  return Object.hasOwn(ESCALA, nome) ? ESCALA[nome]! : 4;
}

/** The sentence to refuse a model with; null when its files are here. */
export function validarModelo(modelo: unknown, maquina: Maquina = MAQUINA): string | null {
  const opcoes = Object.entries(MODELOS)
    .map(([id, nome]) => `${id} (${nome})`)
    .join(' · ');
  if (typeof modelo !== 'string' || !modelo) return `modelo neural vazio — opções: ${opcoes}`;
  const nome = nomeDoModelo(modelo);
  // The name becomes part of a path.
  if (/^[\w.-]+$/.test(nome) && temArquivos(nome, maquina)) return null;
  return `modelo neural "${modelo}" não existe — opções: ${opcoes}`;
}

/** Why this machine can't upscale at all; null when it can. */
export function faltaDoUpscale(maquina: Maquina = MAQUINA): string | null {
  return disponivel(maquina) ? null : `o upscale neural não está instalado — ${comoTerNeural(maquina)}`;
}

/** A model of the table exists, whatever this machine lacks of it: only an unknown one is told the options. */
export function faltaDoModelo(modelo: string, maquina: Maquina = MAQUINA): string | null {
  if (!Object.hasOwn(MODELOS, modelo)) return validarModelo(modelo, maquina);
  const falta = faltaDoUpscale(maquina);
  const instalados = modelosDisponiveis(maquina);
  if (falta || Object.hasOwn(instalados, modelo)) return falta;
  return `o modelo neural "${modelo}" não está neste computador — instalados: ${lista(instalados) || 'nenhum'}`;
}

/** Refuses what can't be run here, before any work. */
export function exigirModelo(modelo: string, maquina: Maquina = MAQUINA): void {
  if (!disponivel(maquina))
    throw new Error(`o upscale neural não está disponível nesta máquina.\n${comoTerNeural(maquina)}`);
  const problema = faltaDoModelo(modelo, maquina);
  if (problema) throw new Error(problema);
}

/** What a run over frames of this size will take: nobody should learn after 20 minutes that it needs 40. */
export function estimar(
  modelo: string,
  quadros: number,
  largura: number,
  altura: number,
): { segundos: number; texto: string } {
  const nome = nomeDoModelo(modelo);
  const custo = Object.hasOwn(SEGUNDOS_POR_MPX, nome) ? SEGUNDOS_POR_MPX[nome]! : 4.4;
  const megapixels = Math.max(0.05, (largura * altura) / 1e6);
  const segundos = Math.round(quadros * (custo * megapixels + 0.05) + 2);
  return { segundos, texto: segundos < 90 ? `~${segundos} s` : `~${Math.round(segundos / 60)} min` };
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
  return Object.fromEntries(Object.entries(MODELOS).filter(([, nome]) => temArquivos(nome, maquina)));
}

/** The ids of `MODELOS`, first those whose files are here: what is offered first should work. */
export function modelosEmOrdem(maquina: Maquina = MAQUINA): string[] {
  return [...new Set([...Object.keys(modelosDisponiveis(maquina)), ...Object.keys(MODELOS)])];
}

function temArquivos(nome: string, maquina: Maquina): boolean {
  return maquina.existe(caminhosDe(maquina).join(pastaModelos(maquina), `${nome}.param`));
}
