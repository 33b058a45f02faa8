// One frame of a film enlarged to its final size, plainly or with all that the export can do, cut to a
// window that the screen shows pixel by pixel: so the difference is the one that the file will have.

import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { tamanhoDoQuadro } from '../../../comum/formatos.ts';
import { exec } from '../programas/ff.ts';
import { CONVERSAO_EXATA, curto } from '../programas/grafo.ts';
import { type FonteDeQuadro, quadroEm } from '../programas/leitura-de-cor.ts';
import { sondarMidia } from '../programas/midias.ts';
import { ampliar, disponivel } from '../programas/neural.ts';
import { novoLixo } from '../sistema/lixo.ts';
import { MAQUINA, type Maquina } from '../sistema/plataforma.ts';

export type PedidoDeComparacao = {
  arquivo: string;
  /** Seconds. This and the other amounts may come as text. */
  t: unknown;
  resolucao: string;
  /** Null for the plain side. */
  tratamento: Tratamento | null;
};

export type Tratamento = {
  nitidez: unknown;
  brilho: unknown;
  contraste: unknown;
  saturacao: unknown;
  /** The upscaler's model; empty without one. */
  neural: string;
};

const SEM_QUADRO = 'não há nenhum quadro neste ponto';

/** Gives the window as a JPEG. */
export async function quadroDeComparacao(
  { arquivo, t, resolucao, tratamento }: PedidoDeComparacao,
  signal: AbortSignal,
  maquina: Maquina = MAQUINA,
): Promise<Uint8Array> {
  const original = await quadroEm(arquivo, t);
  const info = await sondarMidia(arquivo);
  if (info?.duracao && Number(t) > info.duracao) throw new Error(SEM_QUADRO);
  const filtros = filtrosDe(resolucao, tratamento);
  const neural = tratamento?.neural;
  if (!neural || !disponivel(maquina)) return fotografar(original, filtros, signal);
  const lixo = novoLixo();
  try {
    const pasta = await lixo.temporario('qb-pv');
    const ampliado = await ampliarQuadro(original, pasta, neural, signal, maquina);
    return await fotografar({ entrada: ['-i', ampliado], leitura: [] }, filtros, signal);
  } finally {
    await lixo.esvaziar();
  }
}

const EXATO = '+accurate_rnd+full_chroma_int';

function filtrosDe(resolucao: string, tratamento: Tratamento | null): string[] {
  const [L, A] = tamanhoDoQuadro('9:16', resolucao);
  const algoritmo = tratamento ? 'lanczos' : 'bilinear';
  return [
    `scale=${L}:${A}:flags=${algoritmo}${EXATO}:force_original_aspect_ratio=increase`,
    `crop=${L}:${A}`,
    ...(tratamento ? ajustes(tratamento) : []),
    'crop=620:1100:(iw-620)/2:(ih-1100)/2',
    // Whoever shows a JPEG reads its colours as those of old television.
    `scale=${CONVERSAO_EXATA}:out_color_matrix=bt601:out_range=pc`,
    // Without a frame to go by, FFmpeg 7 would open the encoder in limited range, which it refuses.
    'format=yuvj420p',
  ];
}

function ajustes({ nitidez, brilho, contraste, saturacao }: Tratamento): string[] {
  const forca = curto(nitidez, 'nitidez');
  const [b, c, s] = [curto(brilho, 'brilho'), curto(contraste, 'contraste'), curto(saturacao, 'saturacao')];
  return [
    ...(Number(forca) > 0 ? [`unsharp=5:5:${forca}:5:5:0.0`] : []),
    `eq=brightness=${b}:contrast=${c}:saturation=${s}`,
  ];
}

async function fotografar(
  { entrada, leitura }: FonteDeQuadro,
  filtros: readonly string[],
  signal: AbortSignal,
): Promise<Uint8Array> {
  const quadro = ['-frames:v', '1', '-vf', [...leitura, ...filtros].join(',')];
  const jpeg = ['-q:v', '2', '-c:v', 'mjpeg', '-f', 'image2pipe', '-'];
  const foto = await exec(['-loglevel', 'error', ...entrada, ...quadro, ...jpeg], {
    encoding: 'buffer',
    timeout: 30_000,
    signal,
  });
  // Where a file breaks off, ffmpeg writes nothing and calls it a success.
  if (foto.length === 0) throw new Error(SEM_QUADRO);
  return foto;
}

/** The path of the frame as the upscaler drew it. */
async function ampliarQuadro(
  { entrada, leitura }: FonteDeQuadro,
  pasta: string,
  modelo: string,
  signal: AbortSignal,
  maquina: Maquina,
): Promise<string> {
  const [cru, alto] = [join(pasta, 'cru'), join(pasta, 'alto')];
  await mkdir(cru, { recursive: true });
  const filtros = [...leitura, `scale=${CONVERSAO_EXATA}`].join(',');
  const quadro = ['-frames:v', '1', '-vf', filtros, join(cru, 'quadro.png')];
  await exec(['-loglevel', 'error', ...entrada, ...quadro], { timeout: 25_000, signal });
  await ampliar(cru, alto, modelo, { signal, spawn: { timeout: 90_000 } }, maquina);
  return join(alto, 'quadro.png');
}
