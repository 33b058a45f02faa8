// Runs the local tools over a whole reference film, one after the other. A measurement of faces, loudness or
// speech that fails leaves a limit text in place of its value, and the others go on.

import { basename, resolve } from 'node:path';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { MedidaDeLoudness } from '../../../../comum/api.ts';
import { mensagemDe } from '../../../../comum/erros.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { transcrever } from '../../fala/transcricao.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { cenas } from '../cortes.ts';
import { loudness } from '../oraculos.ts';
import * as rosto from '../rosto.ts';
import { frase } from './frases.ts';
import type { InventarioDeFilme } from './inventario.ts';
import { corDoQuadro, dividirEmPlanos, type Plano } from './planos.ts';
import { agruparFrases, type Frase } from './ritmo.ts';

export type OpcoesDeMedicao = {
  /** How much the picture must change to count as a cut, from 0 to 100. */
  limiarDeCorte?: number | undefined;
  /** False leaves faces out. */
  rosto?: boolean | undefined;
  /** Samples a second. */
  fpsRosto?: number | undefined;
  /** False leaves speech out. */
  transcrever?: boolean | undefined;
  idioma?: string | undefined;
  modelo?: string | undefined;
  aoAndar?: ((texto: string) => void) | undefined;
};

export type Medicoes = {
  planos: Plano[];
  cortes: number[];
  rosto: RostosMedidos | null;
  /** Null also for a silent track. */
  loudness: MedidaDeLoudness | null;
  /** `modelo` is the name that was asked for, which may be "auto". */
  fala: { modelo: string; palavras: PalavraCronometrada[]; frases: Frase[] } | null;
  /** Each begins with the name of the measurement that is missing. */
  limites: string[];
};

/** Places and sizes are fractions of the frame. */
type RostosMedidos = {
  cobertura: number;
  /** How many of the `total` samples hold a face. */
  amostras: number;
  total: number;
  mediana: Record<'x' | 'y' | 'w' | 'h', number> | null;
  serie: (AmostraComRosto | { t: number })[];
};

export type AmostraComRosto = Record<'t' | 'cx' | 'cy' | 'w' | 'h', number>;

export const LIMIAR_DE_CORTE = 12;
export const FPS_ROSTO = 2;

/** How many characters of a failure's message a limit text keeps, by the name that it begins with. */
const LETRAS_DO_LIMITE = { rosto: 120, loudness: 120, transcrição: 160 };

export type Medicao = keyof typeof LETRAS_DO_LIMITE;

/** The folders of an absolute path, in the form of any system. A folder's name may hold blanks, but not end in one. */
const PASTAS_DO_CAMINHO = /(?<=^|[\s"'(=])(?:[A-Za-z]:)?[\\/]{1,2}(?:[^\\/\n":]*[^\\/\s":][\\/])+/g;

export async function medirTudo(
  arquivo: string,
  { duracao, temAudio }: InventarioDeFilme,
  opcoes: OpcoesDeMedicao = {},
  maquina: Maquina = MAQUINA,
): Promise<Medicoes> {
  const limites: string[] = [];
  const anotarFalha = (medicao: Medicao) => (erro: unknown) => {
    limites.push(textoDoLimite(medicao, erro, arquivo));
    return null;
  };
  const comRosto = opcoes.rosto !== false;
  const comFala = temAudio && opcoes.transcrever !== false;
  return {
    ...(await medirPlanos(arquivo, duracao, opcoes)),
    rosto: comRosto ? await medirRostos(arquivo, opcoes, maquina).catch(anotarFalha('rosto')) : null,
    loudness: temAudio ? await medirLoudness(arquivo, opcoes).catch(anotarFalha('loudness')) : null,
    fala: comFala ? await medirFala(arquivo, opcoes).catch(anotarFalha('transcrição')) : null,
    limites,
  };
}

export function limitesDe({ limites }: Medicoes, medicao: Medicao): string[] {
  return limites.filter((limite) => limite.startsWith(medicao));
}

/** One line that names files without their folders: a package is made to be handed to others. */
export function textoDoLimite(medicao: Medicao, erro: unknown, arquivo: string): string {
  const motivo = mensagemDe(erro)
    .replaceAll(resolve(arquivo), () => basename(arquivo))
    .replace(PASTAS_DO_CAMINHO, '')
    .replace(/\s+/g, ' ');
  return `${medicao}: ${encurtar(motivo.trim(), LETRAS_DO_LIMITE[medicao])}`;
}

/** A text that is too long ends after its last whole word, and shows that more followed. */
function encurtar(texto: string, maximo: number): string {
  const letras = [...texto];
  if (letras.length <= maximo) return texto;
  const espaco = letras.lastIndexOf(' ', maximo - 1);
  return `${letras.slice(0, espaco > 0 ? espaco : maximo - 1).join('')}…`;
}

async function medirPlanos(
  arquivo: string,
  duracao: number,
  { limiarDeCorte = LIMIAR_DE_CORTE, aoAndar }: OpcoesDeMedicao,
): Promise<Pick<Medicoes, 'planos' | 'cortes'>> {
  aoAndar?.(chave('procurando cortes (planos) em toda a duração…'));
  const { trechos, cortes } = dividirEmPlanos(await cenas(arquivo, { limiar: limiarDeCorte }), duracao);
  aoAndar?.(chave('amostrando cor e luz de cada plano…'));
  const planos: Plano[] = [];
  for (const { inicio, fim } of trechos)
    planos.push({ inicio, fim, cor: await corDoQuadro(arquivo, (inicio + fim) / 2) });
  return { planos, cortes };
}

async function medirRostos(
  arquivo: string,
  { fpsRosto = FPS_ROSTO, aoAndar }: OpcoesDeMedicao,
  maquina: Maquina,
): Promise<RostosMedidos> {
  if (!rosto.disponivel(maquina)) throw new Error(frase('naoExisteAqui'));
  aoAndar?.(chave('medindo rosto e enquadramento…'));
  const { amostras, cobertura, mediana } = await rosto.medir(arquivo, { fps: fpsRosto }, maquina);
  const curto = (valor = 0) => arredondar(valor, 3);
  const serie = amostras.map(({ t, x, y, w, h }) =>
    w ? { t: curto(t), cx: curto(x), cy: curto(y), w: curto(w), h: curto(h) } : { t: curto(t) },
  );
  return {
    cobertura,
    amostras: serie.filter((amostra) => 'w' in amostra).length,
    total: serie.length,
    mediana,
    serie,
  };
}

async function medirLoudness(arquivo: string, { aoAndar }: OpcoesDeMedicao): Promise<Medicoes['loudness']> {
  aoAndar?.(chave('medindo o loudness…'));
  return (await loudness(arquivo)).medida;
}

async function medirFala(
  arquivo: string,
  { idioma = 'auto', modelo = 'base', aoAndar }: OpcoesDeMedicao,
): Promise<Medicoes['fala']> {
  aoAndar?.(chave('transcrevendo a fala com tempos (whisper local)…'));
  const { palavras } = await transcrever(arquivo, { idioma, modelo, aoAndar });
  return { modelo, palavras, frases: agruparFrases(palavras) };
}
