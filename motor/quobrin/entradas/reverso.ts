// Turns a clip's piece around in time, before the main run: the filter gives its first frame only when it
// has read the last one, and next to a transition the whole graph would wait for it forever.

import { basename } from 'node:path';
import { tempoParado } from '../../../comum/projeto/duracao.ts';
import { intermediario } from '../../lib/codecs.ts';
import { semAlfa } from '../../lib/filtros.ts';
import { curto, decimais, EM_REC709 } from '../../lib/grafo.ts';
import type { Lixo } from '../../lib/lixo.ts';
import { chavesDoTrecho } from '../../lib/rosto.ts';
import { pontos } from '../../lib/velocidade.ts';
import { rodarAuxiliar } from './auxiliar.ts';
import type { Fonte } from './fontes.ts';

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

export const invertida = ({ clipe }: Fonte): boolean => clipe.reverso && !tempoParado(clipe);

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

/** The fonte then reads the turned piece, and the project's copy knows of no reversal any more. */
export async function inverter(fonte: Fonte, { fps, pix, lixo, signal }: Contexto): Promise<void> {
  const { clipe, numero, de, ate, info, leitura, mascara } = fonte;
  if (leitura.tipo !== 'arquivo') return;
  const segundos = ate - de;
  const taxa = taxaDeLeitura(fonte, fps);
  const imagem = emReverso(segundos, taxa);
  const corte = (arquivo: string): string[] => [
    ...['-v', 'error', '-ss', curto(de), '-t', curto(segundos), '-i', arquivo],
  ];

  const video = temImagem(fonte) ? await intermediario(pix) : null;
  const saida = await lixo.temporario(`qb-rev-${numero}`, `.${video?.ext ?? 'mov'}`);
  await rodarAuxiliar(
    [
      ...corte(leitura.caminho),
      ...(video
        ? [
            '-map',
            '0:v:0',
            '-vf',
            `${EM_REC709};${[...imagem, `format=${semAlfa(pix)}`, 'reverse'].join(',')}`,
            ...video.args,
          ]
        : []),
      ...(info.temAudio ? ['-map', '0:a:0', '-af', somEmReverso(segundos), '-c:a', 'alac'] : []),
      saida,
    ],
    segundos,
    signal,
  );
  fonte.leitura = { tipo: 'pronta', caminho: saida };
  fonte.info = { ...info, fps: taxa };

  // Otherwise its alpha would fall on frames from the other end of the piece.
  if (mascara?.tipo === 'arquivo') {
    const virada = await lixo.temporario(`qb-rev-m-${numero}`, '.mkv');
    const filtros = [...imagem, 'format=gray', 'reverse'].join(',');
    await rodarAuxiliar(
      [...corte(mascara.caminho), '-map', '0:v:0', '-vf', filtros, '-c:v', 'ffv1', virada],
      segundos,
      signal,
    );
    fonte.mascara = { tipo: 'pronta', caminho: virada };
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
function emReverso(segundos: number, taxa: number): string[] {
  return [
    `fps=${curto(taxa)}:start_time=0`,
    'tpad=stop=-1:stop_mode=clone',
    `trim=end_frame=${Math.max(1, Math.round(segundos * taxa))}`,
  ];
}

function somEmReverso(segundos: number): string {
  return `aresample=async=1:first_pts=0,apad=whole_dur=${curto(segundos)},areverse`;
}

/** Of the formats in which graphs work. */
function bytesPorPixel(pix: string): number {
  const croma = pix.includes('444') ? 3 : pix.includes('422') ? 2 : 1.5;
  return pix.includes('10') ? croma * 2 : croma;
}
