// Turns a clip into an enlarged intermediate video without sound: its frames become images, which the
// neural upscaler enlarges as one folder.

import { link, mkdir, mkdtemp, readdir, rm, statfs } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join, resolve } from 'node:path';
import { intermediario, RE_IMAGEM } from '../lib/programas/codecs.ts';
import { exec, probe } from '../lib/programas/ff.ts';
import { curto, decimais, EM_PIXELS_QUADRADOS } from '../lib/programas/grafo.ts';
import { ampliar, escalaDe, exigirModelo } from '../lib/programas/neural.ts';
import { sondar } from '../lib/programas/sonda.ts';
import type { Lixo } from '../lib/sistema/lixo.ts';
import { MAQUINA, type Maquina } from '../lib/sistema/plataforma.ts';

export type OpcoesDeUpscale = {
  /** Seconds: where the piece begins, and how long it is. */
  entrada?: number | undefined;
  duracao?: number | undefined;
  fps?: number | undefined;
  /** The numbers, from 0, of the frames that don't repeat the one before them; all by default. */
  novos?: readonly number[] | undefined;
  /** Pixel format of the graph that will read the result. */
  pix?: string | undefined;
  /** Gets a line when another upscale has to end first. */
  aviso?: ((linha: string) => void) | undefined;
  /** Of the render that the clip is for. */
  lixo?: Pick<Lixo, 'registrar'> | undefined;
  signal?: AbortSignal | undefined;
  /** Strengths: 1, 0.25 and 0 by default. 0 leaves the step out. */
  denoise?: number | undefined;
  nitidez?: number | undefined;
  grao?: number | undefined;
};

export type Ampliado = {
  saida: string;
  /** The work folder, which the caller deletes when done. */
  base: string;
  /** How many images the network enlarged. */
  frames: number;
};

export async function upscaleNeural(
  origem: string,
  largura: number,
  altura: number,
  modelo: string,
  opcoes: OpcoesDeUpscale = {},
  maquina: Maquina = MAQUINA,
): Promise<Ampliado> {
  const { pix = 'yuv420p', aviso, lixo, signal } = opcoes;
  // All that can be refused is refused before the first frame.
  exigirModelo(modelo, maquina);
  const trecho = await medirTrecho(origem, opcoes, largura * altura);
  await exigirEspaco(bytesNecessarios(trecho, largura * altura, escalaDe(modelo)));
  const [video, etiquetas] = await Promise.all([intermediario(pix), etiquetasDe(origem, signal)]);

  const base = await mkdtemp(join(tmpdir(), 'qb-neural-'));
  const cru = join(base, 'cru');
  const alto = join(base, 'alto');
  const saida = join(base, `neural.${video.ext}`);
  const ffmpeg = (args: readonly string[]): Promise<string> => {
    const timeout = trecho.segundos ? 60_000 + 20_000 * trecho.segundos : 3_600_000;
    return exec(['-y', '-loglevel', 'error', ...args], { timeout, ...(signal && { signal }) });
  };
  try {
    await lixo?.registrar(base);
    await Promise.all([mkdir(cru), mkdir(alto)]);
    const preparo = filtrosDePreparo(RE_IMAGEM.test(origem) ? 0 : (opcoes.denoise ?? 1), trecho);
    const leitura = [...corte(opcoes), '-i', resolve(origem), '-vf', preparo];
    await ffmpeg([...leitura, '-fps_mode', 'passthrough', imagens(cru)]);
    const total = (await readdir(cru)).length;
    if (!total) throw new Error(`não há nenhum quadro para ampliar neste trecho de "${basename(origem)}"`);

    const paradas = opcoes.novos ? imagensParadas(opcoes.novos, total) : [];
    for (const { repetidas } of paradas) for (const numero of repetidas) await rm(imagem(cru, numero));
    const frames = opcoes.novos ? paradas.length : total;
    const ampliados = await ampliar(cru, alto, modelo, { aviso, signal }, maquina);
    if (ampliados < frames)
      throw new Error(`o upscale neural parou no meio: ampliou ${ampliados} de ${frames} quadros`);

    // The film's rate is filled up only now: enlarging a repeat costs as much as enlarging a new frame.
    for (const { ampliada, repetidas } of paradas)
      for (const numero of repetidas) await link(imagem(alto, ampliada), imagem(alto, numero));

    const acabamento = [...filtrosDeAcabamento(largura, altura, pix, opcoes), etiquetas].join(',');
    const quadros = ['-framerate', curto(trecho.taxa, 'fps'), '-i', imagens(alto)];
    await ffmpeg([...quadros, '-vf', acabamento, ...video.args, saida]);
    // The next clip of the film needs the room.
    await Promise.all([cru, alto].map((pasta) => rm(pasta, { recursive: true })));
    return { saida, base, frames };
  } catch (erro) {
    await rm(base, { recursive: true, force: true });
    throw erro;
  }
}

type Trecho = { taxa: number; segundos: number; pixels: number };

const corte = ({ entrada, duracao }: OpcoesDeUpscale): string[] => [
  ...(entrada ? ['-ss', curto(entrada, 'entrada')] : []),
  ...(duracao ? ['-t', curto(duracao, 'duracao')] : []),
];

/** A file that can't be probed is left to the run that reads it. */
async function medirTrecho(
  origem: string,
  { fps, duracao }: OpcoesDeUpscale,
  pixelsDoAlvo: number,
): Promise<Trecho> {
  const info = await sondar(origem).catch(() => null);
  return {
    taxa: fps || info?.fps || 30,
    segundos: duracao || info?.duracao || 0,
    pixels: (info && info.largura * info.altura) || pixelsDoAlvo,
  };
}

/** Every frame lies there twice, as it was and enlarged, with some 3 bytes a pixel. */
export function bytesNecessarios({ taxa, segundos, pixels }: Trecho, alvo: number, doModelo: number): number {
  // The network enlarges by its own scale, also where a smaller picture was asked for.
  const escala = Math.max(doModelo, Math.round(Math.sqrt(alvo / pixels)));
  return Math.round(taxa * segundos) * pixels * 3 * (1 + escala ** 2) + 500_000_000;
}

class SemEspaco extends Error {
  readonly semEspaco = true;
}

/** Before the first frame: the disk would fill up after hours of work. */
async function exigirEspaco(bytes: number): Promise<void> {
  const pasta = tmpdir();
  const disco = await statfs(pasta).catch(() => null);
  if (!disco || bytes <= disco.bavail * disco.bsize) return;
  const [preciso, livre] = [bytes, disco.bavail * disco.bsize].map((valor) => decimais(valor / 1e9, 1));
  throw new SemEspaco(
    `não há espaço em disco para o upscale neural: ele despeja os quadros em "${pasta}" e precisa de uns ` +
      `${preciso} GB livres (há ${livre} GB). Libere espaço ou amplie um trecho menor. Nada foi gerado.`,
  );
}

/** Numbered images; a "%" in the folder's own name would be read as a number's place too. */
const imagens = (pasta: string): string => join(pasta.replaceAll('%', '%%'), '%06d.png');

const imagem = (pasta: string, numero: number): string =>
  join(pasta, `${String(numero).padStart(6, '0')}.png`);

/** Which of `total` images, counted from 1, is enlarged for each frame, and which ones only repeat it. */
function imagensParadas(
  novos: readonly number[],
  total: number,
): { ampliada: number; repetidas: number[] }[] {
  const inicios = novos.filter((novo) => novo < total);
  return inicios.map((inicio, i) => {
    const fim = inicios[i + 1] ?? total;
    // In the middle it is the right frame also where a rounded time came out one image beside its place.
    const ampliada = 1 + Math.floor((inicio + fim - 1) / 2);
    const todas = Array.from({ length: fim - inicio }, (_, n) => inicio + 1 + n);
    return { ampliada, repetidas: todas.filter((numero) => numero !== ampliada) };
  });
}

// Colours go to the images and come back by one and the same matrix, whatever the file's own is: so the
// numbers in the enlarged video are those of the source.
const MATRIZ = 'bt709';

/** Denoised first, as the network would enlarge the noise too. */
export function filtrosDePreparo(denoise: number, { taxa, segundos }: Omit<Trecho, 'pixels'>): string {
  // The filter that stands in for hqdn3d never ends on fewer than four frames.
  const poucos = segundos > 0 && taxa * segundos < 4;
  const forcas = [1.5, 1.2, 4, 3.5].map((forca) => decimais(forca * denoise, 1));
  return [
    denoise > 0 && !poucos ? `hqdn3d=${forcas.join(':')}` : 'null',
    // Images have no times: a phone's uneven frames would play at an even pace, beside their sound.
    `fps=${curto(taxa, 'fps')}`,
    // The network's images would not tell the shape of their pixels.
    ...EM_PIXELS_QUADRADOS,
    `scale=in_color_matrix=${MATRIZ}`,
    'format=rgb24',
  ].join(',');
}

export function filtrosDeAcabamento(
  largura: number,
  altura: number,
  pix: string,
  { nitidez = 0.25, grao = 0 }: Pick<OpcoesDeUpscale, 'nitidez' | 'grao'>,
): string[] {
  const filtros = [
    `scale=${largura}:${altura}:flags=lanczos:force_original_aspect_ratio=increase:out_color_matrix=${MATRIZ}:out_range=tv`,
    `format=${pix}`,
    `crop=${largura}:${altura}`,
  ];
  if (nitidez > 0) filtros.push(`unsharp=3:3:${curto(nitidez, 'nitidez')}:3:3:0.0`);
  // A fixed seed: two exports of one project are the same film.
  if (grao > 0) filtros.push(`noise=alls=${Math.round(12 * grao)}:allf=t+u:all_seed=20260821`);
  return filtros;
}

/** ffprobe's names for what a file says about its colours, and those of the filter that says it anew. */
const ETIQUETAS = {
  color_space: 'colorspace',
  color_primaries: 'color_primaries',
  color_transfer: 'color_trc',
};

/** Later conversions go by these labels, and images carry none. */
async function etiquetasDe(arquivo: string, signal?: AbortSignal): Promise<string> {
  const campos = `stream=${Object.keys(ETIQUETAS).join(',')}`;
  const resposta = await probe(arquivo, { campos, faixas: 'v:0', como: 'pares' }, signal && { signal });
  const etiquetas = Object.entries(ETIQUETAS).map(([campo, opcao]) => {
    const valor = new RegExp(`^${campo}=([a-z0-9-]+)\\s*$`, 'm').exec(resposta)?.[1] ?? 'unknown';
    // The first is no matrix of a video's colours, the other no value that the filter knows.
    return `${opcao}=${valor === 'gbr' || valor === 'reserved' ? 'unknown' : valor}`;
  });
  return `setparams=range=tv:${etiquetas.join(':')}`;
}
