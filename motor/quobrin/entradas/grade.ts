// Keeps a cut-out's picture on the frames that its mask was made of. The matte maker is given frames at a
// fixed rate: where the file's own frames come unevenly, or its clock doesn't begin with its picture, the film
// would otherwise choose one frame of the picture and the mask of another.

import { arredondar } from '../../../comum/numeros.ts';
import { tempoParado } from '../../../comum/projeto/duracao.ts';
import { GRAO, SEGURAR } from '../../lib/clipe/esparso.ts';
import { TIQUES } from '../../lib/clipe/filtros/alfa.ts';
import { chromaAtivo } from '../../lib/clipe/recorte.ts';
import { cortar } from '../../lib/programas/busca.ts';
import { RE_IMAGEM } from '../../lib/programas/codecs.ts';
import { curto, tempo } from '../../lib/programas/grafo.ts';
import { sondar } from '../../lib/programas/sonda.ts';
import type { Fonte } from './fontes.ts';
import { MARGEM, taxaDeLeitura } from './trecho.ts';

/** Filters that read the clip's piece, and give its picture and its mask the same frames at the same times. */
export type Grade = {
  imagem: string[];
  mascara: string[];
  /** ffmpeg's options for the mask's file. */
  corteDaMascara: string[];
};

/** Whether the clip's picture has to be put on its mask's frames. */
export function pedeGrade({ clipe, info, mascara }: Fonte): boolean {
  const filmada = mascara?.tipo === 'arquivo' && !RE_IMAGEM.test(mascara.caminho);
  return filmada && info.relogio !== undefined && !tempoParado(clipe) && !chromaAtivo(clipe);
}

/** Sets the `grade` of a clip that needs one, once its `busca` is known. */
export async function porNaGrade(fonte: Fonte, fps: number): Promise<void> {
  const { de, ate, busca, mascara, info } = fonte;
  if (!pedeGrade(fonte) || !busca || mascara?.tipo !== 'arquivo') return;
  const taxa = await taxaDaMascara(mascara.caminho);
  if (!taxa) return;
  if (!busca.esparsa) fonte.info = { ...info, fps: taxa };
  const atraso = info.relogio?.atrasoDaImagem ?? 0;
  // The mask's frame that is on the screen at the cut.
  const primeiro = Math.max(0, Math.floor((de - atraso + GRAO) * taxa)) / taxa;
  const [desde, daMascara] = [segundoAntes(Math.min(busca.desde, primeiro)), segundoAntes(primeiro)];
  const ler = (inicioNaMascara: string): string[] => [
    // Before `setpts`, after which newer FFmpegs know no frame rate to go on with.
    SEGURAR,
    `setpts='PTS+round((${inicioNaMascara})/TB)'`,
    `fps=${curto(taxa)}:start_time=${tempo(primeiro)}`,
    `settb=1/${TIQUES}`,
    `trim=end=${tempo(Math.max(ate - atraso, primeiro + GRAO))}`,
    `setpts='round(max(0,T-(${tempo(de - atraso)}))/TB)'`,
    ...(busca.esparsa ? [`fps=${curto(taxaDeLeitura(fonte, fps))}:start_time=0`] : []),
  ];
  // Without a seek and without its sound, ffmpeg has already taken the delay off the picture.
  const aDescontar = desde ? tempo(atraso) : `${tempo(atraso)}*gte(STARTT,${tempo(atraso - GRAO)})`;
  fonte.busca = { ...busca, desde };
  fonte.grade = {
    imagem: ler(`${desde}-${aDescontar}`),
    mascara: ler(`${daMascara}`),
    corteDaMascara: cortar({ de: daMascara, ate: ate + MARGEM }),
  };
}

/** Where to seek in a mask for the frame that a freeze shows. */
export async function instanteNaMascara({ de, quadroParado, info }: Fonte, mascara: string): Promise<number> {
  if (quadroParado === undefined) return de;
  const taxa = await taxaDaMascara(mascara);
  const quadro = Math.round((quadroParado - (info.relogio?.atrasoDaImagem ?? 0)) * taxa);
  // A seek finds the first frame after it.
  return taxa ? Math.max(0, (quadro - 0.5) / taxa) : de;
}

/** Masks are made at rates of three decimals, which Matroska gives back only nearly. */
async function taxaDaMascara(mascara: string): Promise<number> {
  return arredondar((await sondar(mascara)).fps, 3);
}

/** A whole second is a whole number of ticks in any file, so a seek to it rounds no frame's time. */
const segundoAntes = (instante: number): number => Math.max(0, Math.floor(instante - MARGEM));
