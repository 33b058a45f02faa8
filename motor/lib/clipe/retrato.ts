// One frame of a clip as the film shows it: turned, mirrored and graded by the very chain of the export. It stays whole,
// since whoever shows it, such as a cover, has a frame of another shape.

import type { Aparencia } from '../../../comum/clipes.ts';
import { deitado, ladosDaImagem } from '../../../comum/forma.ts';
import { perfilDaImagem } from '../../../comum/perfil-de-camera.ts';
import { normalizarClipe } from '../../../comum/projeto.ts';
import { exec } from '../programas/ff.ts';
import { CONVERSAO_EXATA, EM_REC709, linha, par } from '../programas/grafo.ts';
import { quadroEm } from '../programas/leitura-de-cor.ts';
import { sondarMidia } from '../programas/midias.ts';
import { converter } from '../programas/rec709.ts';
import { SEM_BARRAS } from './filtros/enquadrar.ts';
import { cadeiaVideo } from './filtros.ts';

/** Any rate: there is one frame. */
const FPS = 25;
const TETO = { timeout: 60_000, killSignal: 'SIGKILL' } as const;

/** Writes the frame at `segundo` as a JPEG, at most `largura` pixels wide. Writes nothing where the file has no frame. */
export async function retratar(
  arquivo: string,
  segundo: number,
  { aparencia, largura, alvo }: { aparencia: Aparencia; largura: number; alvo: string },
): Promise<void> {
  // What else a clip has, such as its fades, belongs to a moment of the film.
  const clipe = normalizarClipe(aparencia);
  clipe.log = perfilDaImagem(clipe.log, (await sondarMidia(arquivo)) ?? {}) ?? 'bruto';
  const lados = deitado(clipe) ? `-2:'min(${largura},ih)'` : `'min(${largura},iw)':-2`;
  const lido = await lerQuadro(arquivo, segundo, lados);
  if (!lido) return;

  const { info, video } = lido;
  const [inteira, altura] = ladosDaImagem(clipe, info);
  const escala = Math.min(1, largura / inteira);
  const entradas = [['-r', `${FPS}`, '-f', 'yuv4mpegpipe', '-i', 'pipe:0']];
  const { partes, rotulo } = await cadeiaVideo(clipe, {
    L: par(inteira * escala),
    A: par(altura * escala),
    fps: FPS,
    duracaoFinal: 1,
    info,
    encaixe: SEM_BARRAS,
    indice: 'q',
    rotuloFonte: 'lido',
    novaEntrada: (args) => entradas.push(args) - 1,
  });
  const grafo = [
    EM_REC709,
    linha(['0:v'], ['setparams=colorspace=bt709:range=tv'], ['lido']),
    ...partes,
    linha([rotulo], EM_JPEG, ['jpeg']),
  ].join(';');
  const saida = ['-map', '[jpeg]', '-frames:v', '1', '-q:v', '3', '-update', '1', alvo];
  await exec(['-y', '-v', 'error', ...entradas.flat(), '-filter_complex', grafo, ...saida], {
    ...TETO,
    input: video,
  });
}

/** Whoever shows a JPEG reads its colours as those of old television. */
const EM_JPEG = [
  `scale=${CONVERSAO_EXATA}:in_color_matrix=bt709:out_color_matrix=bt601:out_range=pc`,
  'format=yuvj420p',
];

/**
 * The frame as a video of its own, in a format that tells its size. Read in the same run, it would keep the chain
 * waiting for the next frame.
 */
async function lerQuadro(arquivo: string, segundo: number, lados: string) {
  const { entrada, leitura } = await quadroEm(arquivo, segundo);
  const reduzir = `scale=${lados}:flags=lanczos+accurate_rnd+full_chroma_int`;
  const filtros = [...leitura, reduzir, ...converter(undefined, 'yuv420p')].join(',');
  const saida = ['-frames:v', '1', '-vf', filtros, '-f', 'yuv4mpegpipe', '-'];
  const video = await exec(['-v', 'error', ...entrada, ...saida], { ...TETO, encoding: 'buffer' });
  const [, L, A] = /^YUV4MPEG2 W(\d+) H(\d+) /.exec(video.toString('latin1', 0, 40)) ?? [];
  return L && A ? { video, info: { largura: +L, altura: +A, duracao: 1, matriz: 'bt709' } } : null;
}
