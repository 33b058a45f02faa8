// Takes frames from all over a video, measures them, and ranks those that somebody might choose.

import { randomBytes } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join, resolve } from 'node:path';
import type { MedidaDeQuadro, QuadroDescartado } from '../../../../comum/api.ts';
import { arredondar, limitar } from '../../../../comum/numeros.ts';
import { detectarPerfil } from '../../../../comum/perfil-de-camera.ts';
import type { Trecho } from '../../../../comum/projeto/tempo.ts';
import { filtroDoPerfil } from '../../clipe/log.ts';
import { rodar, SondaInterrompida } from '../../programas/ff.ts';
import { CONVERSAO_EXATA } from '../../programas/grafo.ts';
import { quadroEm, quadrosDesde } from '../../programas/leitura-de-cor.ts';
import { sondarMidia } from '../../programas/midias.ts';
import { sondar } from '../../programas/sonda.ts';
import { aosPoucos } from '../../sistema/aos-poucos.ts';
import { estaFeito } from '../../sistema/uma-vez.ts';
import { segundoTocado } from '../tocados.ts';
import { recusa } from './opcoes.ts';

export type Amostra = MedidaDeQuadro & { arquivo: string; segundo: number };

export type Candidatos = {
  /** The best first. */
  candidatos: (Amostra & { posicao: number; nota: number })[];
  /** In the order of the video. */
  descartados: (Amostra & QuadroDescartado)[];
  dir: string;
  duracao: number;
};

type Procura = {
  quantos?: number;
  /** How many frames each sample is chosen from; 40 without it. */
  entre?: number;
  /** What the film plays of the video, in order; all of it without them. */
  trechos?: readonly Trecho[] | undefined;
  dir?: string | undefined;
  signal?: AbortSignal | undefined;
};

/** Runs side by side. On a 4K film each takes 0.4 GB, and twice as much where it holds 40 frames to choose from. */
const juntas = (entre: number): number => (entre === 1 ? 4 : 2);

/**
 * `blurdetect` measures edges in pixels, and its limit is that of a film of 1080 lines: a sharp picture in 4K would pass for one
 * that is out of focus.
 */
const EM_1080 = "w='if(gt(iw,ih),-2,min(1080,iw))':h='if(gt(iw,ih),min(1080,ih),-2)'";

/**
 * The limits of brightness are levels of limited range. `signalstats` only writes into the frame's metadata,
 * and `metadata` prints them. Without a named matrix FFmpeg 7 would take the video's, and FFmpeg 5 this one.
 */
const MEDIDORES =
  `scale=${EM_1080}:out_range=tv:out_color_matrix=bt601,format=yuv444p,` +
  'signalstats,metadata=print,blurdetect';

/** The frames are written into `dir`, a new temporary folder without it, and stay there. */
export async function candidatos(
  video: string,
  { quantos, entre = 40, trechos, dir = pastaNova(), signal }: Procura = {},
): Promise<Candidatos> {
  const duracao = await duracaoDe(video);
  if (duracao === null)
    throw recusa(`${videoIlegivel(video)} Abra-o num player para conferir, ou exporte de novo`);
  await mkdir(dir, { recursive: true, mode: 0o700 });
  const total = limitar(quantos || 6, 1, 12);
  const trecho = Math.max(0.1, duracao);
  const tocados = trechos ?? [{ inicio: 0, fim: trecho }];
  // The two ends stay out: they are often black, or show a logo.
  const tempos = Array.from({ length: total }, (_, i) => segundoTocado(tocados, 0.06 + (i / total) * 0.88));
  const tiradas = await aosPoucos([...tempos.entries()], juntas(entre), async ([i, tempo]) =>
    signal?.aborted ? null : tirarAmostra(video, tempo, { entre, arquivo: join(dir, `cand-${i}.png`) }),
  );
  signal?.throwIfAborted();
  const amostras = tiradas.filter((amostra) => amostra !== null);
  return {
    candidatos: amostras
      .filter((amostra) => !motivoDoDescarte(amostra))
      .sort((a, b) => notaDe(b) - notaDe(a))
      .map((amostra, i) => ({ ...amostra, posicao: i + 1, nota: arredondar(notaDe(amostra), 1) })),
    descartados: amostras.flatMap((amostra) => {
      const motivo = motivoDoDescarte(amostra);
      return motivo ? [{ ...amostra, motivo }] : [];
    }),
    dir,
    duracao: trecho,
  };
}

export const pastaNova = (): string => join(tmpdir(), `quobrin-capa-${randomBytes(4).toString('hex')}`);

/** Seconds; 0 for a photo, and null for a file that can't be read. */
export async function duracaoDe(video: string): Promise<number | null> {
  try {
    return (await sondar(video)).duracao;
  } catch (erro) {
    if (erro instanceof SondaInterrompida) throw erro;
    return null;
  }
}

export const videoIlegivel = (video: string): string =>
  `não consegui ler o vídeo "${basename(video)}" — o arquivo está corrompido ou não é um vídeo.`;

/**
 * Writes and measures the most typical of the `entre` frames from `tempo` on, which avoids a blink or a
 * blurred movement; 1 gives the frame at `tempo` itself. Null where no frame can be had.
 */
export async function tirarAmostra(
  video: string,
  tempo: number,
  { entre, arquivo }: { entre: number; arquivo: string },
): Promise<Amostra | null> {
  const segundo = arredondar(tempo, 2);
  const umSo = entre === 1;
  const { entrada, leitura } = await (umSo ? quadroEm : quadrosDesde)(resolve(video), segundo);
  const emRgb = [`scale=${CONVERSAO_EXATA}:in_color_matrix=auto`, 'format=rgb24'];
  const escolha = umSo ? [] : [`thumbnail=n=${entre}`, 'trim=end_frame=1'];
  const quadro = [...leitura, ...escolha, ...(await comoNoFilme(video)), ...emRgb].join(',');
  // One run writes and measures: starting ffmpeg costs more than measuring a frame.
  const filtros = `${quadro},split[medido][gravado];[medido]${MEDIDORES},nullsink;[gravado]null`;
  // Where ffmpeg finds no frame it writes nothing and ends well: an older picture must not pass for this one.
  await rm(arquivo, { force: true });
  const saida = ['-vf', filtros, '-frames:v', '1', '-update', '1', resolve(arquivo)];
  const { status, stderr } = await rodar(['-y', '-hide_banner', '-nostats', ...entrada, ...saida], {
    timeout: 60_000,
  });
  if (status !== 0 || !(await estaFeito(arquivo))) return null;
  return { arquivo, segundo, ...lerMedida(stderr) };
}

/** The filters that develop HDR and phone log as an export does. Without them a cover looks washed out. */
export async function comoNoFilme(video: string): Promise<string[]> {
  const info = await sondarMidia(video);
  return filtroDoPerfil((info && detectarPerfil(info)) ?? '');
}

function lerMedida(relatorio: string): MedidaDeQuadro {
  const ler = (rotulo: RegExp): number | null => {
    // A flat frame has no edges, and its blur is printed as "-nan".
    const valor = new RegExp(`${rotulo.source}(\\d+(?:\\.\\d+)?)`).exec(relatorio)?.[1];
    return valor === undefined ? null : Number(valor);
  };
  const [luzes, sombras] = [ler(/signalstats\.YHIGH=/), ler(/signalstats\.YLOW=/)];
  return {
    brilho: ler(/signalstats\.YAVG=/),
    contraste: luzes === null || sombras === null ? null : arredondar(luzes - sombras, 1),
    borrao: ler(/blur mean: /),
  };
}

/** What could not be measured never discards a frame. */
export function motivoDoDescarte({ brilho, borrao }: MedidaDeQuadro): QuadroDescartado['motivo'] | null {
  if (brilho !== null && brilho < 28) return 'escuro demais';
  if (brilho !== null && brilho > 232) return 'estourado';
  return borrao !== null && borrao > 9 ? 'fora de foco' : null;
}

/** Contrast draws the eye, and blur repels it. */
export function notaDe({ contraste, borrao }: MedidaDeQuadro): number {
  return (contraste ?? 0) - 8 * (borrao ?? 0);
}

export const semImagem = ({ segundo, motivo }: QuadroDescartado): QuadroDescartado => ({ segundo, motivo });
