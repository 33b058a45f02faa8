// Asks ffprobe about one media file: the picture as it will be decoded, the length, sound and colour.

import { open, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { PASTA_TRANCADA, semPermissao } from '../../../comum/erros.ts';
import { numero } from '../../../comum/numeros.ts';
import { existe } from '../sistema/existe.ts';
import { type Cabecalho, type Faixa, lerCabecalho } from './cabecalho.ts';
import { sondar as capacidades } from './capacidades.ts';
import { RE_IMAGEM } from './codecs.ts';
import { exigirResposta, quadrosPorSegundo } from './ff.ts';
import { FotoNova } from './foto-inteira.ts';
import { par } from './grafo.ts';
import { lerHeif } from './heif.ts';
import { lerMatriz } from './rec709.ts';
import { duracaoPelosPacotes } from './sonda/comprimento.ts';
import { lerTempos, type Tempos } from './sonda/relogio.ts';

export { DESENCONTRO, type Relogio } from './sonda/relogio.ts';

export type InfoDeMidia = Tempos & {
  /** Of the picture as it is shown: after the rotation tag, in square pixels. 0 without a picture. */
  largura: number;
  altura: number;
  /** Degrees, with their sign. */
  rotacao: number;
  fps: number;
  /** Seconds; 0 for a photo. */
  duracao: number;
  temAudio: boolean;
  /** Its sound has a single channel. */
  mono?: boolean;
  transfer: string;
  primaries: string;
  /** By which its colours became numbers; null for RGB, as `lerMatriz` tells it. */
  matriz: string | null;
  /** Its numbers run from 0 to 255, as those of many phones do; the film's run from 16 to 235. */
  faixaCheia?: boolean;
  /** Its pixels are indices into a palette. */
  paleta?: boolean;
  /** Its pixels are not square (HDV, DVD): ffmpeg delivers other sides than `largura` and `altura`. */
  anamorfica?: boolean;
  /** Set for a picture that may be see-through in places: ffmpeg's options that make it read them. */
  furos?: readonly string[];
};

/** Throws a sentence for the person, without ffprobe's own words, when the file can't be read. */
export async function sondar(arquivo: string): Promise<InfoDeMidia> {
  const dados = await stat(arquivo).catch(() => null);
  try {
    if (!dados) throw new Error('no such file');
    const foto = RE_IMAGEM.test(arquivo);
    const resposta = await lerCabecalho(arquivo);
    if (foto) resposta.streams = await daFotoInteira(arquivo, resposta.streams);
    const info = lerResposta(resposta, foto);
    if (!foto && !info.duracao) {
      info.duracao = await duracaoPelosPacotes(arquivo, resposta.format?.start_time);
      if (info.relogio) info.relogio.total = info.duracao;
    }
    if (!(await saoLegiveis(info))) delete info.furos;
    // ffprobe gives a JPEG the length of one frame.
    return foto ? { ...info, duracao: 0 } : info;
  } catch (erro) {
    exigirResposta(erro, arquivo);
    const base = basename(arquivo);
    if (await trancado(arquivo)) throw new Error(`não consegui ler "${base}": ${PASTA_TRANCADA}`);
    if (RE_IMAGEM.test(arquivo) && (await lerHeif(arquivo))?.foto) throw new FotoNova(arquivo);
    throw new Error(
      dados?.size === 0
        ? `o arquivo "${base}" está vazio (0 byte) — copie ou exporte-o de novo e tente outra vez.`
        : `não consegui ler "${base}" — o arquivo está corrompido, incompleto ou não é um vídeo/áudio. ` +
            'Abra-o num player para conferir; se não tocar, exporte-o de novo.',
    );
  }
}

/** A Mac shows what lies in a folder that the person hasn't released, but opens none of it. */
function trancado(arquivo: string): Promise<boolean> {
  return open(arquivo).then((aberto) => aberto.close().then(() => false), semPermissao);
}

/** For `catch`: a damaged file gets the sentence of `sondar`. Otherwise it would pass for one without sound. */
export function culparSeIlegivel(arquivo: string): (erro: unknown) => Promise<never> {
  return async (erro) => {
    if (await existe(arquivo)) await sondar(arquivo);
    throw erro;
  };
}

/** Of a photo in tiles ffprobe describes each by itself. Throws for a photo that can't be read whole. */
export async function daFotoInteira<F extends Faixa>(arquivo: string, faixas: F[] = []): Promise<F[]> {
  const heif = await lerHeif(arquivo);
  if (!heif) return faixas;
  if (!heif.foto || !faixas.length) throw new Error('damaged, or of a kind that this build does not know');
  const { largura: width, altura: height } = heif.foto;
  return faixas.slice(0, 1).map((faixa) => ({ ...faixa, width, height, side_data_list: [] }));
}

export function lerResposta({ streams = [], format }: Cabecalho, foto = false): InfoDeMidia {
  const video = streams.find((faixa) => faixa.codec_type === 'video') ?? {};
  const audio = streams.find((faixa) => faixa.codec_type === 'audio');
  const rotacao = numero(video.side_data_list?.find((dado) => dado.rotation !== undefined)?.rotation);
  // Browsers and viewers show a photo pixel by pixel, whatever densities it tells.
  const pixel = foto ? 1 : formaDoPixel(video);
  const anamorfica = Math.abs(pixel - 1) > QUASE_QUADRADO;
  const matriz = lerMatriz(video);
  const furos = lerFuros(video, foto);
  const lados = [
    anamorfica ? par(numero(video.width) * pixel) : numero(video.width),
    numero(video.height),
  ] as const;
  const deitado = Math.abs(rotacao) % 180 === 90;
  return {
    largura: deitado ? lados[1] : lados[0],
    altura: deitado ? lados[0] : lados[1],
    rotacao,
    fps: quadrosPorSegundo(video),
    duracao: numero(video.duration || format?.duration),
    ...lerTempos(streams, format),
    temAudio: audio !== undefined,
    ...(audio?.channels === 1 && { mono: true }),
    transfer: video.color_transfer ?? '',
    primaries: video.color_primaries ?? '',
    matriz,
    ...(matriz !== null && video.color_range === 'pc' && { faixaCheia: true }),
    ...(video.pix_fmt === 'pal8' && { paleta: true }),
    ...(anamorfica && { anamorfica }),
    ...(furos && { furos }),
  };
}

/** The `furos` of a file, for which its header is enough. Fails as `lerCabecalho` does. */
export async function furosDe(arquivo: string): Promise<InfoDeMidia['furos']> {
  const info = lerResposta(await lerCabecalho(arquivo), RE_IMAGEM.test(arquivo));
  return (await saoLegiveis(info)) ? info.furos : undefined;
}

/** A build that decodes with such a library encodes with it too. Without it the film is opaque. */
async function saoLegiveis({ furos }: InfoDeMidia): Promise<boolean> {
  const [, decodificador] = furos ?? [];
  return !decodificador || (await capacidades()).encoders.has(decodificador);
}

/** VP8 and VP9 carry their alpha plane beside the picture, where ffmpeg's own decoders leave it. */
const DECODIFICADORES_COM_ALFA = new Map([
  ['vp8', 'libvpx'],
  ['vp9', 'libvpx-vp9'],
]);

/**
 * Undefined for a picture without an alpha plane. Of films only a GIF counts with BGRA: screen recorders leave its fourth
 * byte at 0.
 */
function lerFuros({ codec_name = '', pix_fmt = '', tags }: Faixa, foto: boolean): string[] | undefined {
  if (/^(?:yuva|ya|gbrap|argb|abgr|rgba)/.test(pix_fmt)) return [];
  if ((foto || codec_name === 'gif') && /^(?:bgra|pal8)/.test(pix_fmt)) return [];
  const decodificador = tags?.alpha_mode === '1' && DECODIFICADORES_COM_ALFA.get(codec_name);
  return decodificador ? ['-c:v', decodificador] : undefined;
}

/** A resize to even sides leaves pixels like 1280:1281, which are not worth a resize of their own. */
const QUASE_QUADRADO = 0.005;

/** A pixel's width over its height; 1 when the file doesn't tell. */
function formaDoPixel({ sample_aspect_ratio = '' }: Faixa): number {
  const [largura, altura] = sample_aspect_ratio.split(':');
  return numero(numero(largura) / numero(altura)) || 1;
}
