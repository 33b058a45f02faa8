// Films as small as a test likes them, made of a project by everything that the render core puts together
// before it encodes.

import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type ContextoDeMontagem, type Montagem, montar } from '../motor/lib/filme/montagem.ts';
import { normalizar } from '../motor/lib/filme/projeto.ts';
import { gerar } from '../motor/lib/letras/texto.ts';
import { exec } from '../motor/lib/programas/ff.ts';
import { aosPoucos } from '../motor/lib/sistema/aos-poucos.ts';
import { novoLixo } from '../motor/lib/sistema/lixo.ts';
import { FalhaDePrograma } from '../motor/lib/sistema/processo.ts';
import { abrirFontes, disporEntradas, prepararFontes } from '../motor/quobrin/entradas.ts';
import { gravarSons, rodarComLotes } from '../motor/quobrin/renderizar/lotes.ts';
import { type InfoDeMidia, sondar } from '../motor/quobrin.ts';
import { pastaDeTeste } from './midia.ts';

export type Quadro = { L: number; A: number };
/** The channels follow each other in each sample of the sound; one unless asked otherwise. */
type Saida = Quadro & { canais?: number };

/** The graph of a project, and ffmpeg's arguments for the inputs that it reads. */
export async function preparar(
  bruto: object,
  { L, A }: Quadro,
  extras: Partial<ContextoDeMontagem> = {},
): Promise<Montagem> {
  const projeto = normalizar(bruto);
  const { fps } = projeto;
  const quadro = { L, A, fps, pix: 'yuv420p', aviso: extras.aviso ?? (() => {}), lixo: novoLixo() };
  const arquivos = new Set(projeto.trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho)));
  const medidas = new Map(
    await aosPoucos([...arquivos], 8, async (arquivo) => [arquivo, await sondar(arquivo)]),
  );
  const medir = async (arquivo: string): Promise<InfoDeMidia> => medidas.get(arquivo)!;
  const fontes = await abrirFontes(projeto, medir, quadro.aviso);
  await prepararFontes(fontes, projeto, quadro);
  const entradas = disporEntradas(fontes, fps);
  return montar(projeto, {
    ...quadro,
    ...entradas,
    fundoTransparente: false,
    tags709: false,
    semAudio: false,
    textoPng: ({ texto, ...aparencia }) => gerar(texto, L, A, aparencia),
    temporario: quadro.lixo.temporario,
    executar: (pedido) => exec(['-y', ...pedido]),
    ...extras,
  });
}

export type Filme = Montagem & {
  quadros: number;
  /** All frames: red, green and blue of each pixel. */
  pontos: Buffer;
  /** Red, green and blue at a place told in fractions of the frame. */
  pixel: (quadro: number, x?: number, y?: number) => number[];
  /** 48,000 samples a second. */
  som: Int16Array;
};

let filmes = 0;

export async function filmar(
  bruto: object,
  quadro: Saida,
  extras: Partial<ContextoDeMontagem> = {},
): Promise<Filme> {
  const montagem = await preparar(bruto, quadro, extras);
  const { entradas, partes, rotuloVideo, rotuloAudio, duracaoTotal } = montagem;
  const pcm = join(pastaDeTeste(), `filme${filmes++}.pcm`);
  const fim = ['-t', duracaoTotal.toFixed(3)];
  const lixo = novoLixo();
  const rgb = `${pcm}.rgb`;
  await gravarSons(montagem.lotesDeSom, { lixo });
  const rodado = await rodarComLotes(
    [
      ...['-v', 'error', '-filter_complex_threads', '2', ...entradas, '-filter_complex', partes.join(';')],
      ...(rotuloAudio
        ? ['-map', `[${rotuloAudio}]`, ...fim, '-ac', String(quadro.canais ?? 1), '-f', 's16le', pcm]
        : []),
      ...['-map', `[${rotuloVideo}]`, ...fim, '-pix_fmt', 'rgb24', '-f', 'rawvideo', rgb],
    ],
    montagem.canos,
    { lixo },
  );
  await lixo.esvaziar();
  if (rodado.fim.error || rodado.fim.status !== 0) throw new FalhaDePrograma('ffmpeg', rodado.fim);
  const pontos = await readFile(rgb);
  await rm(rgb);
  const { L, A } = quadro;
  return {
    ...montagem,
    pontos,
    quadros: pontos.length / (L * A * 3),
    pixel: (n, x = 0.5, y = 0.5) => {
      const i = (n * A + Math.floor(y * A)) * L + Math.floor(x * L);
      return [...pontos.subarray(i * 3, i * 3 + 3)];
    },
    som: rotuloAudio ? new Int16Array(new Uint8Array(await readFile(pcm)).buffer) : new Int16Array(),
  };
}

/** How loud a tone is in the `dura` seconds from `t` on, its amplitude from 0 to 1. */
export function tom({ som }: Pick<Filme, 'som'>, hertz: number, t: number, dura = 0.05): number {
  const inicio = Math.round(t * 48000);
  const trecho = som.subarray(inicio, inicio + Math.round(dura * 48000));
  const soma = (onda: (angulo: number) => number): number =>
    trecho.reduce((total, valor, n) => total + valor * onda((2 * Math.PI * hertz * n) / 48000), 0);
  return Math.hypot(soma(Math.sin), soma(Math.cos)) / trecho.length / 16384;
}
