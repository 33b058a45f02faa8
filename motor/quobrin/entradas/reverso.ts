// Turns a clip's piece around in time, before the main run: the filter gives its first frame only when it
// has read the last one, and next to a transition the whole graph would wait for it forever.

import { basename } from 'node:path';
import { tempoParado } from '../../../comum/projeto/duracao.ts';
import { chavesDoTrecho } from '../../lib/clipe/rosto.ts';
import { pontos } from '../../lib/clipe/velocidade.ts';
import { intermediario, RE_IMAGEM } from '../../lib/programas/codecs.ts';
import { curto, decimais, EM_REC709 } from '../../lib/programas/grafo.ts';
import { semAlfa } from '../../lib/programas/pix.ts';
import { comoVideo } from '../../lib/programas/rec709.ts';
import type { Lixo } from '../../lib/sistema/lixo.ts';
import { cortar, rodarAuxiliar } from './auxiliar.ts';
import type { Fonte, Leitura } from './fontes.ts';

/** The filter holds every frame of the piece, uncompressed. */
const ORCAMENTO_REVERSO_BYTES = 2_000_000_000;

/** Whole seconds that fit into memory when those asked for don't; null when they do. */
export function limiteReverso(
  largura: number,
  altura: number,
  fps: number,
  segundos: number,
  bytesPorPixel = 1.5,
): { cabem: number; pedidos: number } | null {
  const porSegundo = Math.max(1, largura * altura) * bytesPorPixel * Math.max(1, fps || 30);
  if (porSegundo * Math.max(0, segundos) <= ORCAMENTO_REVERSO_BYTES) return null;
  return { cabem: Math.floor(ORCAMENTO_REVERSO_BYTES / porSegundo), pedidos: segundos };
}

export const invertida = (fonte: Fonte): boolean =>
  fonte.clipe.reverso && !tempoParado(fonte.clipe) && (temImagem(fonte) || fonte.info.temAudio);

/** Before any work: a clip that is too long to be turned around. */
export function exigirReversoCurto(fonte: Fonte, fps: number, pix: string): void {
  if (!temImagem(fonte)) return;
  const [largura, altura] = [fonte.info.largura || 1920, fonte.info.altura || 1080];
  const segundos = fonte.ate - fonte.de;
  const taxa = Math.max(fps, taxaDeLeitura(fonte, fps));
  const limite = limiteReverso(largura, altura, taxa, segundos, bytesPorPixel(pix));
  if (!limite) return;
  throw new Error(
    `o clipe "${basename(fonte.clipe.caminho)}" tem ${decimais(segundos, 1)} s em reverso — nessa resolução ` +
      `(${largura}×${altura}) o reverso cabe na memória até ${limite.cabem} s. Encurte o trecho invertido ` +
      '(corte o clipe) ou exporte-o numa resolução menor. Nada foi gerado.',
  );
}

type Contexto = { fps: number; pix: string; lixo: Lixo; signal?: AbortSignal | undefined };

/** The clip then reads the turned piece, and the project's copy knows of no reversal any more. */
export async function inverter(fonte: Fonte, { fps, pix, lixo, signal }: Contexto): Promise<void> {
  const { clipe, numero, de, ate, info, leitura, mascara } = fonte;
  if (leitura.tipo !== 'arquivo') return;
  const segundos = ate - de;
  const taxa = taxaDeLeitura(fonte, fps);
  const virar = async (arquivo: string, nome: string, ext: string, args: string[]): Promise<Leitura> => {
    const caminho = await lixo.temporario(`${nome}-${numero}`, ext);
    const leitura = [...cortar(fonte), '-i', arquivo];
    await rodarAuxiliar(['-v', 'error', ...leitura, ...args, caminho], segundos, signal);
    return { tipo: 'pronta', caminho };
  };

  const video = temImagem(fonte) ? await intermediario(pix) : null;
  fonte.leitura = await virar(leitura.caminho, 'qb-rev', `.${video?.ext ?? 'mov'}`, [
    ...(video ? [...imagemEmReverso(segundos, taxa, semAlfa(pix), comoVideo(info)), ...video.args] : []),
    ...(info.temAudio ? somEmReverso(segundos) : []),
  ]);
  fonte.info = { ...info, fps: taxa, matriz: info.matriz ?? 'bt709', faixaCheia: false };
  // Otherwise its alpha would fall on frames from the other end of the piece.
  if (mascara?.tipo === 'arquivo' && !RE_IMAGEM.test(mascara.caminho)) {
    const args = [...imagemEmReverso(segundos, taxa, 'gray'), '-c:v', 'ffv1'];
    fonte.mascara = await virar(mascara.caminho, 'qb-rev-m', '.mkv', args);
  }
  clipe.reverso = false;
  const chaves = clipe.rosto?.chaves;
  if (clipe.rosto && Array.isArray(chaves))
    clipe.rosto = { ...clipe.rosto, chaves: chavesDoTrecho(chaves, de, ate, true) };
}

/** On a track of sound the pictures of a video are of no use. */
const temImagem = ({ trilha, info }: Fonte): boolean => trilha.tipo === 'video' && info.largura > 0;

/** As many frames of each second as the clip shows at its slowest, which a slow motion needs all. */
function taxaDeLeitura({ clipe, info }: Fonte, fps: number): number {
  const lenta = Math.min(1, clipe.velocidade, ...pontos(clipe.envelopeVelocidade).map(({ v }) => v));
  return Math.min(info.fps || fps, fps / lenta);
}

/**
 * Every frame at its place before they are turned: a picture that begins late or ends early in its piece
 * would otherwise move against the sound.
 */
function imagemEmReverso(
  segundos: number,
  taxa: number,
  formato: string,
  leitura: readonly string[] = [],
): string[] {
  const filtros = [
    `fps=${curto(taxa)}:start_time=0`,
    'tpad=stop=-1:stop_mode=clone',
    `trim=end_frame=${Math.max(1, Math.round(segundos * taxa))}`,
    ...leitura,
    // Encoders refuse odd sides.
    'crop=trunc(iw/2)*2:trunc(ih/2)*2',
    `format=${formato}`,
    'reverse',
  ];
  return ['-map', '0:v:0', '-vf', `${EM_REC709};${filtros.join(',')}`];
}

/** Without loss: the film's own encoder comes later. */
function somEmReverso(segundos: number): string[] {
  const filtros = ['aresample=async=1:first_pts=0', `apad=whole_dur=${curto(segundos)}`, 'areverse'];
  return ['-map', '0:a:0', '-af', filtros.join(','), '-c:a', 'alac'];
}

/** Of the formats in which graphs work. */
function bytesPorPixel(pix: string): number {
  const croma = pix.includes('444') ? 3 : pix.includes('422') ? 2 : 1.5;
  return pix.includes('10') ? croma * 2 : croma;
}
