// The neural upscale of a render: what it will cost, and the enlarged clips that the main run reads.

import { extname, join } from 'node:path';
import { tempoParado } from '../../../comum/projeto/duracao.ts';
import type { Projeto } from '../../../comum/projeto/tipos.ts';
import { GRAO } from '../../lib/clipe/esparso.ts';
import { cortar } from '../../lib/programas/busca.ts';
import { semSequencia } from '../../lib/programas/ff.ts';
import { par } from '../../lib/programas/grafo.ts';
import { estimar, faltaDoUpscale, nomeDoModelo } from '../../lib/programas/neural.ts';
import { sondar } from '../../lib/programas/sonda.ts';
import type { Lixo } from '../../lib/sistema/lixo.ts';
import { upscaleNeural } from '../upscale.ts';
import { rodarAuxiliar } from './auxiliar.ts';
import type { Fonte } from './fontes.ts';
import { PAUSA } from './trecho.ts';

export type Estimativa = {
  /** Null when nothing is to be upscaled. */
  estimativaSegundos: number | null;
  quadros: number;
};

type Quadro = { L: number; A: number; fps: number; aviso: (linha: string) => void };

/** A frozen frame stays as it was recorded; a photo is enlarged. */
export const ampliavel = ({ clipe, trilha }: Fonte): boolean =>
  trilha.tipo === 'video' && !trilha.oculta && !(clipe.congelar > 0);

/** Tells the person, before the first frame, how long it will take. */
export function anunciarUpscale(
  modelo: string,
  fontes: readonly Fonte[],
  { L, A, fps, aviso }: Quadro,
): Estimativa {
  const falta = faltaDoUpscale();
  if (falta) throw new Error(falta);
  let quadros = 0;
  let total = 0;
  for (const fonte of fontes.filter(ampliavel)) {
    const { info } = fonte;
    const q = quantosQuadros(fonte, info.fps || fps);
    quadros += q;
    total += estimar(nomeDoModelo(modelo), q, info.largura || L, info.altura || A).segundos;
  }
  aviso(
    `  🧠 upscale neural (${nomeDoModelo(modelo)}) — ${quadros} quadros, estimativa ${cercaDe(total)} ` +
      '(medido neste Mac; a GPU é compartilhada)\n',
  );
  return { estimativaSegundos: total, quadros };
}

function quantosQuadros({ clipe, de, ate }: Fonte, taxa: number): number {
  if (tempoParado(clipe)) return 1;
  // Where frames stand that long, the one on the screen at the cut is enlarged too.
  const quadros =
    1 / taxa > PAUSA
      ? Math.ceil(ate * taxa - GRAO) - Math.floor(de * taxa + GRAO)
      : Math.round((ate - de) * taxa);
  return Math.max(1, quadros);
}

export function cercaDe(segundos: number): string {
  return segundos < 90 ? `~${Math.round(segundos)} s` : `~${Math.round(segundos / 60)} min`;
}

type Contexto = Quadro & { pix: string; lixo: Lixo; signal?: AbortSignal | undefined };

/** The clip then reads the enlarged piece. Gives the number of frames. */
export async function ampliarFonte(
  fonte: Fonte,
  modelo: string,
  { denoise, grao }: Pick<Projeto, 'denoise' | 'grao'>,
  ctx: Contexto,
): Promise<number> {
  const { clipe, numero, de, ate, leitura } = fonte;
  if (leitura.tipo === 'parada') return 0;
  const { L, A, fps, pix, lixo, aviso, signal } = ctx;
  const foto = tempoParado(clipe) > 0;
  const origem = foto ? await emRGB(leitura.caminho, numero, lixo, signal) : leitura.caminho;
  const info = foto ? await sondar(origem) : fonte.info;
  const trecho = leitura.tipo === 'pronta' ? { de: 0, ate: ate - de } : { de, ate };
  const [largura, altura] = tamanhoQueCobre(info, clipe.girar, L, A);
  const { saida, base, frames } = await upscaleNeural(origem, largura, altura, nomeDoModelo(modelo), {
    ...(foto ? {} : { entrada: trecho.de, duracao: ate - de }),
    novos: leitura.tipo === 'pronta' ? leitura.novos : undefined,
    denoise,
    grao,
    nitidez: 0.25,
    fps: info.fps || fps,
    pix,
    lixo,
    aviso,
    signal,
  });
  // In its own container: an MP4 would take no ProRes.
  const sonora = join(base, `com-audio${extname(saida)}`);
  const temAudio =
    info.temAudio && (await devolverSom(saida, [...cortar(trecho), '-i', origem], sonora, ctx));
  fonte.leitura = { tipo: foto ? 'arquivo' : 'pronta', caminho: temAudio ? sonora : saida };
  const { furos: _, ...opaca } = info;
  fonte.info = {
    ...opaca,
    largura,
    altura,
    temAudio,
    matriz: info.matriz ?? 'bt709',
    faixaCheia: false,
    anamorfica: false,
  };
  return frames;
}

/** A photo turned upright, with its true colours: the upscaler takes those of any file for a video's. */
async function emRGB(foto: string, numero: number, lixo: Lixo, signal?: AbortSignal): Promise<string> {
  const arquivo = await lixo.temporario(`qb-neural-foto-${numero}`, '.png');
  await rodarAuxiliar(
    ['-v', 'error', ...semSequencia(foto), '-i', foto, '-frames:v', '1', '-pix_fmt', 'rgb24', arquivo],
    0,
    signal,
  );
  return arquivo;
}

/** Sides beyond which encoders give up. */
const LADO_MAXIMO = 8192;

/** The smallest size that fills the frame in the source's own shape. */
export function tamanhoQueCobre(
  { largura, altura }: { largura: number; altura: number },
  girar: number,
  L: number,
  A: number,
): [largura: number, altura: number] {
  if (!largura || !altura) return [L, A];
  // The quarter turn comes later: until then the frame lies on its side.
  const [l, a] = girar % 180 === 90 ? [A, L] : [L, A];
  const escala = Math.min(Math.max(l / largura, a / altura), LADO_MAXIMO / Math.max(largura, altura));
  return [par(largura * escala), par(altura * escala)];
}

/** The upscale rebuilds only the pictures. A clip that loses its sound is worth more than none. */
async function devolverSom(
  imagem: string,
  som: readonly string[],
  saida: string,
  { aviso, signal }: Contexto,
): Promise<boolean> {
  const juntar = ['-map', '0:v:0', '-map', '1:a:0', '-c:v', 'copy', '-c:a', 'alac', saida];
  try {
    await rodarAuxiliar(['-v', 'error', '-i', imagem, ...som, ...juntar], ESPERA_PELO_SOM, signal);
    return true;
  } catch {
    signal?.throwIfAborted();
    aviso('     ⚠ não consegui manter o áudio deste clipe ampliado — segue sem som');
    return false;
  }
}

/** Seconds of film, for the time-out of a run that copies its pictures. */
const ESPERA_PELO_SOM = 30;
