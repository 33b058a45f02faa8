// Finds a file's mask in the cache, or has it made and decides whether it came out whole.

import { createHash } from 'node:crypto';
import { mkdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { MascaraFeita } from '../../../../comum/api.ts';
import { RE_IMAGEM } from '../../../../comum/midia.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { MODOS, type ModoDeRecorte } from '../../../../comum/recorte.ts';
import { hashDoConteudo } from '../../fala/transcricao.ts';
import { par } from '../../programas/grafo.ts';
import { motivoDaFalta, type Nativo, nativoDisponivel } from '../../programas/nativos.ts';
import { quadrosEntre } from '../../programas/pacotes.ts';
import { sondar } from '../../programas/sonda.ts';
import { existe } from '../../sistema/existe.ts';
import { bin, MAQUINA, pastaDados } from '../../sistema/plataforma.ts';
import { apagarRestos, estaFeito, porInteiro } from '../../sistema/uma-vez.ts';
import { type Corrida, type PedidoDeMascara, rodarCadeia } from './cadeia.ts';

export type OpcoesDeRecorte = {
  modo?: string;
  /** Called whenever the percentage changes; with 100 only once the mask is in its place. */
  aoProgresso?: (andamento: { porcento: number; quadros: number; total: number }) => void;
  sinal?: AbortSignal;
};

type Codigo = 'modo' | 'arquivo' | 'indisponivel' | 'sem-video' | 'cancelado' | 'falha' | 'incompleto';

class FalhaDeRecorte extends Error {
  readonly codigo: Codigo;

  constructor(codigo: Codigo, mensagem: string) {
    super(mensagem);
    this.name = 'FalhaDeRecorte';
    this.codigo = codigo;
  }
}

/** Part of every mask's name: raise it when the same file would get a different mask. */
export const VERSAO = 1;
/** Pixels. The matte maker finds no more detail above this, and a minute of a 4K mask would pass 1 GB. */
export const LADO_MAX = 1280;
export const OPCOES_DE_MODO = `opções: ${Object.keys(MODOS).join(', ')}`;

const RECORTADOR: Nativo = {
  programa: 'recorte',
  desligadoPor: 'QUOBRIN_SEM_RECORTE',
  funcao: 'o recorte de fundo automático',
  foraDoMac:
    'o recorte de fundo automático ainda não existe nesta máquina: ele usa o Vision do macOS e a versão Windows ' +
    'ainda não foi construída. O que fazer: recorte num Mac e leve o projeto (a máscara é um arquivo e ' +
    'renderiza igual aqui), ou use o chroma key (clipe ▸ Recorte ▸ Cor), que funciona em qualquer sistema.',
};

/** Frames that a mask may be short of: ffmpeg rounds at both ends. */
const FOLGA = 2;
/** How much of a file is looked at for the rate at which it moves. */
const SEGUNDOS_DE_AMOSTRA = 60;
const TAXAS_DE_CAMERA = [24, 25, 30, 50, 60];
/** A pause this many times the usual one is a missing frame, and no rounding of the times. */
const QUADRO_EM_FALTA = 1.4;

export const disponivel = (maquina = MAQUINA): boolean => nativoDisponivel(RECORTADOR, maquina);

export const motivoIndisponivel = (maquina = MAQUINA): string => motivoDaFalta(RECORTADOR, maquina);

export const pastaDeRecortes = (): string => join(pastaDados(), 'recortes');

export function ehModo(modo: unknown): modo is ModoDeRecorte {
  return typeof modo === 'string' && Object.hasOwn(MODOS, modo);
}

/** The mask that was made before, if any. It needs no matte maker. */
export async function existente(arquivo: string, modo = 'pessoa'): Promise<string | null> {
  if (!ehModo(modo) || !(await existe(arquivo))) return null;
  const nome = await nomeDaMascara(arquivo, modo);
  for (const mascara of [`${nome}.mkv`, `${nome}.png`]) if (await estaFeito(mascara)) return mascara;
  return null;
}

/** Fails with a `FalhaDeRecorte`, or with the probe's sentence for a file that can't be read. */
export async function gerar(
  arquivo: string,
  { modo = 'pessoa', aoProgresso, sinal }: OpcoesDeRecorte = {},
  maquina = MAQUINA,
): Promise<MascaraFeita> {
  if (!ehModo(modo))
    throw new FalhaDeRecorte('modo', `modo de recorte desconhecido: "${modo}" — ${OPCOES_DE_MODO}`);
  if (!(await existe(arquivo))) throw new FalhaDeRecorte('arquivo', `arquivo não encontrado: ${arquivo}`);
  if (!disponivel(maquina)) throw new FalhaDeRecorte('indisponivel', motivoIndisponivel(maquina));

  const inicio = Date.now();
  const foto = RE_IMAGEM.test(arquivo);
  const mascara = `${await nomeDaMascara(arquivo, modo)}.${foto ? 'png' : 'mkv'}`;
  if (await estaFeito(mascara)) return { mascara, cache: true, quadros: 0, ms: Date.now() - inicio };

  const { l, a, fps, total } = await planejar(arquivo, foto);
  const pedido: PedidoDeMascara = {
    programa: bin(RECORTADOR.programa, maquina),
    arquivo,
    modo,
    foto,
    l,
    a,
    fps,
  };
  let [quadros, porcento] = [0, -1];
  const aoContar = (feitos: number): void => {
    const antes = porcento;
    [quadros, porcento] = [feitos, Math.min(Math.floor((feitos * 100) / total), 99)];
    if (porcento !== antes) aoProgresso?.({ porcento, quadros, total });
  };
  await mkdir(pastaDeRecortes(), { recursive: true });
  await apagarRestos(pastaDeRecortes());
  await porInteiro(mascara, async (parcial) => {
    const corrida = await rodarCadeia(pedido, parcial, aoContar, sinal);
    if (sinal?.aborted) throw new FalhaDeRecorte('cancelado', 'recorte cancelado — nada foi gravado');
    exigirInteira(corrida, arquivo, quadros, total);
  });
  aoProgresso?.({ porcento: 100, quadros, total });
  return { mascara, cache: false, quadros, ms: Date.now() - inicio, largura: l, altura: a, fps };
}

/** The size of a source's mask. Its sides are even, because the render passes it through YUV 4:2:0. */
export function dimensoes(largura: number, altura: number): { l: number; a: number } {
  const escala = Math.min(1, LADO_MAX / Math.max(largura, altura));
  return { l: par(largura * escala), a: par(altura * escala) };
}

/** The mask's path without its extension. */
async function nomeDaMascara(arquivo: string, modo: ModoDeRecorte): Promise<string> {
  const chave = createHash('sha1').update(`${await hashDoConteudo(arquivo)}|${modo}|v${VERSAO}`);
  return join(pastaDeRecortes(), `${chave.digest('hex').slice(0, 20)}-${modo}`);
}

async function planejar(
  arquivo: string,
  foto: boolean,
): Promise<{ l: number; a: number; fps: number; total: number }> {
  const { largura, altura, duracao, fps: media, relogio } = await sondar(arquivo);
  if (!largura || !altura)
    throw new FalhaDeRecorte('sem-video', `"${basename(arquivo)}" não tem imagem para recortar`);
  const lido = relogio && !foto ? await taxaEmMovimento({ caminho: arquivo, relogio }, media) : media;
  const doVideo = lido > 0 && lido <= 240 ? arredondar(lido, 3) : 30;
  const fps = foto ? 1 : doVideo;
  return { ...dimensoes(largura, altura), fps, total: Math.max(1, Math.round(duracao * fps)) };
}

/**
 * The average rate of a file that slows down or stands still at times is too low for the rest of it: the
 * cut-out shows only frames that have a mask, and would stutter.
 */
async function taxaEmMovimento(arquivo: Parameters<typeof quadrosEntre>[0], media: number): Promise<number> {
  const quadros = await quadrosEntre(arquivo, 0, SEGUNDOS_DE_AMOSTRA);
  const pausas = quadros
    .slice(1)
    .map(({ tempo }, i) => tempo - quadros[i]!.tempo)
    .sort((a, b) => a - b);
  const mediana = pausas[Math.floor(pausas.length / 2)];
  if (!mediana || pausas.at(-1)! < mediana * QUADRO_EM_FALTA) return media;
  const desvio = (taxa: number): number => Math.abs(taxa - 1 / mediana);
  return Math.max(media, TAXAS_DE_CAMERA.toSorted((a, b) => desvio(a) - desvio(b))[0]!);
}

function exigirInteira(
  { falhou, causa, decodificados }: Corrida,
  arquivo: string,
  quadros: number,
  total: number,
): void {
  if (falhou)
    throw new FalhaDeRecorte('falha', `o recorte de "${basename(arquivo)}" falhou${causa && `: ${causa}`}`);
  // Matroska and WebM tell only the length of the whole file, whose sound may outlast its picture.
  const esperados = decodificados || total;
  if (quadros < Math.max(1, esperados - FOLGA))
    throw new FalhaDeRecorte(
      'incompleto',
      `o recorte saiu incompleto (${quadros} de ${esperados} quadros) — rode de novo`,
    );
}
