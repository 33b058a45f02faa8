// Turns a clip's piece around in time, before the main run: the filter gives its first frame only when it
// has read the last one, and next to a transition the whole graph would wait for it forever.

import { basename } from 'node:path';
import { tempoParado } from '../../../comum/projeto/duracao.ts';
import { GRAO, lerEsparso, lerSom, SEGURAR } from '../../lib/clipe/esparso.ts';
import { emTemposExatos } from '../../lib/clipe/filtros/alfa.ts';
import { chavesDoTrecho } from '../../lib/clipe/rosto.ts';
import { cortar } from '../../lib/programas/busca.ts';
import { intermediario, RE_IMAGEM } from '../../lib/programas/codecs.ts';
import { curto, decimais, EM_REC709 } from '../../lib/programas/grafo.ts';
import { bytesPorPixel, comAlfa, semAlfa } from '../../lib/programas/pix.ts';
import { comoVideo } from '../../lib/programas/rec709.ts';
import { PREENCHER_SOM, situarSom } from '../../lib/programas/som.ts';
import type { Lixo } from '../../lib/sistema/lixo.ts';
import { rodarAuxiliar } from './auxiliar.ts';
import type { Fonte, Leitura } from './fontes.ts';
import {
  abrirJanela,
  inicioDoSom,
  janelaDe,
  mascaraArredondadaDesde,
  taxaDeLeitura,
  trechoEm,
} from './trecho.ts';

/** The filter holds every frame of the piece, uncompressed. */
const ORCAMENTO_REVERSO_BYTES = 2_000_000_000;

/** With a frame to spare: FFmpeg 5 may announce a file's end at the start of its last frame, which is then lost. */
const VIRAR = ['reverse', 'tpad=stop=1:stop_mode=clone'];

/** Whole seconds that fit into memory when those asked for don't; null when they do. */
export function limiteReverso(
  largura: number,
  altura: number,
  fps: number,
  segundos: number,
  porPixel = 1.5,
): { cabem: number; pedidos: number } | null {
  const porSegundo = Math.max(1, largura * altura) * porPixel * Math.max(1, fps || 30);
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
  const limite = limiteReverso(largura, altura, taxa, segundos, bytesPorPixel(formatoDe(fonte, pix)));
  if (!limite) return;
  throw new Error(
    `o clipe "${basename(fonte.clipe.caminho)}" tem ${decimais(segundos, 1)} s em reverso — nessa resolução ` +
      `(${largura}×${altura}) o reverso cabe na memória até ${limite.cabem} s. Encurte o trecho invertido ` +
      '(corte o clipe) ou exporte-o numa resolução menor. Nada foi gerado.',
  );
}

type Contexto = { fps: number; pix: string; lixo: Lixo; signal?: AbortSignal | undefined };

/** The clip then reads the turned piece, and the project's copy knows of no reversal any more. */
export async function inverter(fonte: Fonte, ctx: Contexto): Promise<void> {
  const { clipe, de, ate, leitura } = fonte;
  if (leitura.tipo !== 'arquivo') return;
  await isolar(fonte, ctx, true);
  clipe.reverso = false;
  const chaves = clipe.rosto?.chaves;
  if (clipe.rosto && Array.isArray(chaves))
    clipe.rosto = { ...clipe.rosto, chaves: chavesDoTrecho(chaves, de, ate, true) };
}

/** The clip then reads files that hold exactly its piece and its mask's, at an even frame rate. */
export async function isolar(fonte: Fonte, ctx: Contexto, virar = false): Promise<void> {
  const { de, ate, info, leitura, mascara, grade } = fonte;
  if (leitura.tipo !== 'arquivo') return;
  const taxa = taxaDeLeitura(fonte, ctx.fps);
  const janela = janelaDe(fonte);
  const trecho = fonte.busca && trechoEm(janela, fonte);
  const quadros = (formato: string, cores?: readonly string[]): string[] => [
    ...emQuadros(ate - de, taxa, formato, cores),
    ...(virar ? VIRAR : []),
  ];
  const pedaco = grade?.imagem ?? (trecho ? lerEsparso(trecho, taxa) : []);
  const imagem = [...pedaco, ...quadros(formatoDe(fonte, ctx.pix), comoVideo(info))];
  const daMascara = grade?.mascara ?? emTemposExatos(mascaraArredondadaDesde(fonte));
  const som = [
    ...situarSom(inicioDoSom(janela, fonte)),
    ...(trecho ? lerSom(trecho) : []),
    // Of sound that begins late, some FFmpegs read as many seconds as the piece has, and so beyond its end.
    ...[PREENCHER_SOM, `apad=whole_dur=${curto(ate - de)}`, `atrim=end=${curto(ate - de)}`],
    ...(virar ? ['areverse'] : []),
  ];
  const video = temImagem(fonte) ? await codificacao(fonte, ctx.pix) : null;
  const args = [
    ...[...abrirJanela(janela, fonte), '-i', leitura.caminho],
    ...(video ? [...saidaDaImagem(imagem), ...video.args] : []),
    // Without loss: the film's own encoder comes later.
    ...(info.temAudio ? ['-map', '0:a:0', '-af', som.join(','), '-c:a', 'alac'] : []),
  ];
  // A mask's grid moves the frames: their times then don't tell which ones are repeats.
  const trocas = grade ? undefined : fonte.busca?.trocas;
  fonte.leitura = {
    ...(await gravar(fonte, { nome: 'qb-rev', ext: video?.ext ?? 'mov', args }, ctx)),
    novos: trocas && quadrosNovos(trocas, quantos(ate - de, taxa), taxa, virar),
  };
  if (mascara?.tipo === 'arquivo' && !RE_IMAGEM.test(mascara.caminho)) {
    const entrada = [...(grade?.corteDaMascara ?? cortar(fonte)), '-i', mascara.caminho];
    const args = [...entrada, ...saidaDaImagem([...daMascara, ...quadros('gray')]), '-c:v', 'ffv1'];
    fonte.mascara = await gravar(fonte, { nome: 'qb-rev-m', ext: 'mkv', args }, ctx);
  }
  fonte.busca = null;
  fonte.grade = undefined;
  // The new file needs no decoder of its own.
  const furos = info.furos && { furos: [] };
  fonte.info = { ...info, ...furos, fps: taxa, matriz: info.matriz ?? 'bt709', faixaCheia: false };
}

async function gravar(
  { numero, de, ate }: Fonte,
  { nome, ext, args }: { nome: string; ext: string; args: readonly string[] },
  { lixo, signal }: Contexto,
): Promise<Leitura & { tipo: 'pronta' }> {
  const caminho = await lixo.temporario(`${nome}-${numero}`, `.${ext}`);
  await rodarAuxiliar(['-v', 'error', ...args, caminho], ate - de, signal);
  return { tipo: 'pronta', caminho };
}

/** The usual temporary file has no alpha plane. */
async function codificacao({ info }: Fonte, pix: string): Promise<{ args: string[]; ext: string }> {
  return info.furos ? { args: ['-c:v', 'ffv1'], ext: 'mov' } : intermediario(pix);
}

const formatoDe = ({ info }: Fonte, pix: string): string => (info.furos ? comAlfa(pix) : semAlfa(pix));

/** On a track of sound the pictures of a video are of no use. */
const temImagem = ({ trilha, info }: Fonte): boolean => trilha.tipo === 'video' && info.largura > 0;

/**
 * Every frame at its place before they are turned: a picture that begins late or ends early in its piece
 * would otherwise move against the sound.
 */
function emQuadros(
  segundos: number,
  taxa: number,
  formato: string,
  leitura: readonly string[] = [],
): string[] {
  return [
    `fps=${curto(taxa)}:start_time=0`,
    SEGURAR,
    `trim=end_frame=${quantos(segundos, taxa)}`,
    ...leitura,
    // Encoders refuse odd sides.
    'crop=trunc(iw/2)*2:trunc(ih/2)*2',
    `format=${formato}`,
  ];
}

const quantos = (segundos: number, taxa: number): number => Math.max(1, Math.round(segundos * taxa));

/** The numbers, from 0, of those among `total` evenly paced frames that don't repeat the one before them. */
function quadrosNovos(trocas: readonly number[], total: number, taxa: number, virar: boolean): number[] {
  // A time halfway between two frames goes to the first: `setpts` cuts off what is less than a tick.
  const numeros = trocas.map((troca) => Math.ceil(troca * taxa - 0.5 - GRAO));
  const dentro = [...new Set(numeros)].filter((numero) => numero > 0 && numero < total);
  return [0, ...(virar ? dentro.map((numero) => total - numero).reverse() : dentro)];
}

function saidaDaImagem(filtros: readonly string[]): string[] {
  // A song's cover would be written as a cover again.
  return ['-map', '0:v:0', '-disposition:v', '0', '-vf', `${EM_REC709};${filtros.join(',')}`];
}
