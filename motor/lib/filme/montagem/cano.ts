// A track of many clips as the main run gets it: bare frames through a pipe, which batches of neighbouring
// clips fill one after the other. Unlike files made beforehand, that loses nothing and takes no disk space.
//
// In both functions `ate` is the frame up to which the track has to run as the film's stage. It is 0 for a
// track that is laid over others, whose gaps are cut short.

import type { Projeto } from '../../../../comum/projeto/tipos.ts';
import { EM_REC709, linha, porTrechos } from '../../programas/grafo.ts';
import { bytesPorPixel, comAlfa, semAlfa } from '../../programas/pix.ts';
import { desenharFitas } from './desenho.ts';
import { correr } from './fluxo.ts';
import { type Faixa, recortar } from './lotes.ts';
import { type Camada, type Corrente, clipesDe, reler } from './pistas.ts';
import { numerar } from './quadros.ts';
import { paraFormato } from './sem-perda.ts';
import type { ContextoDeMontagem, LoteDeImagem } from './tipos.ts';

/** Descriptors 0 to 2 are the standard streams. */
const PRIMEIRO_CANO = 3;

/** Frames that are sent of a gap in a track above the stage: the overlay holds the last one until the next. */
const VAZIO_CURTO = 1;

/** The runs that draw the track. */
export async function encanar(
  camada: Camada,
  faixas: readonly Faixa[],
  projeto: Projeto,
  ctx: ContextoDeMontagem,
  ate: number,
): Promise<LoteDeImagem[]> {
  const lotes: LoteDeImagem[] = [];
  for (const faixa of faixas) {
    const inteira = faixa === faixas.at(-1) ? { ...faixa, ate: Math.max(faixa.ate, ate) } : faixa;
    lotes.push(await desenharLote(camada, inteira, ate > 0, projeto, ctx));
  }
  return lotes;
}

/** Writes the line that reads the track from the main run's pipe of this number, and gives its label. */
export function lerCano(
  partes: string[],
  camada: Camada,
  numero: number,
  { L, A, fps, pix, novaEntrada }: ContextoDeMontagem,
  ate: number,
): string {
  const entrada = novaEntrada([
    ...[
      '-f',
      'rawvideo',
      '-color_range',
      'tv',
      '-colorspace',
      'bt709',
      '-pixel_format',
      formatoDe(camada, pix),
    ],
    ...['-video_size', `${L}x${A}`, '-framerate', String(fps), '-i', `pipe:${PRIMEIRO_CANO + numero}`],
  ]);
  const lugares = ate ? [] : [`settb=1/${fps}`, `setpts='${lugarNoFilme(camada.correntes)}'`];
  partes.push(linha([`${entrada}:v`], ['setsar=1', ...lugares], [camada.marca]));
  return camada.marca;
}

/** By the same lines as the main run would draw these clips, cut to the batch's frames. */
async function desenharLote(
  camada: Camada,
  faixa: Faixa,
  comVazios: boolean,
  projeto: Projeto,
  filme: ContextoDeMontagem,
): Promise<LoteDeImagem> {
  const recortadas = recortar(camada.correntes, faixa);
  const ctx = { ...filme, ...filme.apenas(new Set(clipesDe(recortadas))) };
  const { correntes, de, ate } = noLote(
    recortadas,
    faixa,
    comVazios ? Number.POSITIVE_INFINITY : VAZIO_CURTO,
  );
  const lote = { ...camada, correntes: correntes.map((corrente) => reler(corrente, ctx)) };
  const partes = [EM_REC709, ...(await desenharFitas([lote], projeto, ctx))];
  const pista = correr(partes, lote, ctx, ate);
  const pix = formatoDe(camada, ctx.pix);
  const corte = [`trim=start_frame=${de}:end_frame=${ate}`, ...numerar(ctx.fps), `format=${pix}`];
  partes.push(linha([pista], corte, ['lote']));
  return {
    entradas: ctx.args(),
    partes: paraFormato(partes, ctx.pix),
    rotulo: 'lote',
    pix,
    bytes: (ate - de) * ctx.L * ctx.A * bytesPorPixel(pix),
  };
}

/** Chains and frames of a batch as its run counts them: from 0, with no gap longer than `maiorVazio`. */
function noLote(
  correntes: readonly Corrente[],
  { de, ate }: Faixa,
  maiorVazio: number,
): Faixa & { correntes: Corrente[] } {
  let fimAnterior = Math.min(de, correntes[0]!.inicio);
  const pulados = de - fimAnterior;
  let adianto = fimAnterior;
  const movidas = correntes.map((corrente) => {
    adianto += Math.max(0, corrente.inicio - fimAnterior - maiorVazio);
    fimAnterior = corrente.fim;
    return { ...corrente, inicio: corrente.inicio - adianto, fim: corrente.fim - adianto };
  });
  return { correntes: movidas, de: pulados, ate: ate - adianto };
}

/** An expression for the film's frame at which the pipe's frame N stands, when the gaps are cut short. */
function lugarNoFilme(correntes: readonly Corrente[]): string {
  const curtas = noLote(correntes, { de: 0, ate: 0 }, VAZIO_CURTO).correntes;
  const trechos = curtas.map(({ inicio, fim }, i) => ({
    ate: String(fim + VAZIO_CURTO),
    valor: `N+${correntes[i]!.inicio - inicio}`,
  }));
  return porTrechos('N', trechos.slice(0, -1), trechos.at(-1)!.valor);
}

function formatoDe({ alfa }: Camada, pix: string): string {
  return alfa ? comAlfa(pix) : semAlfa(pix);
}
