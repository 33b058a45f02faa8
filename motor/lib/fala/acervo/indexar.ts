// Listens once to everything in the person's folders, so that what was said there can be found.

import { basename } from 'node:path';
import type { ResumoDoAcervo } from '../../../../comum/api.ts';
import { codigoDoErro } from '../../../../comum/erros.ts';
import { type Pergunta, probeSpawn, SondaInterrompida } from '../../programas/ff.ts';
import { existe } from '../../sistema/existe.ts';
import { FalhaDePrograma } from '../../sistema/processo.ts';
import {
  dispensaOuvir,
  existeNoCache,
  FaltaInstalar,
  type Transcricao,
  transcrever,
} from '../transcricao.ts';
import { type Conhecido, type Indice, type Item, lerIndice, mudarIndice, ouvido } from './indice.ts';
import { type ArquivoAchado, varrer } from './varrer.ts';

export type OpcoesDeIndexacao = {
  idioma?: string | undefined;
  /** The fastest one that is here, unless another is asked for: folders hold many hours. */
  modelo?: string | undefined;
  aoAndar?: ((andamento: AndamentoDoAcervo) => void) | undefined;
  /** Asked before each file: true ends the run. */
  parar?: (() => boolean) | undefined;
  /** Fails the run at once; what was noted before stays. */
  signal?: AbortSignal | undefined;
};

/** Of a file that is listened to, `pulado` comes as false before that begins. */
export type AndamentoDoAcervo = { arquivo: string; feito: number; total: number } & Passo;

type Passo = { pulado: boolean } | { falhou: true } | { semAudio: true } | { semFala: true };

/**
 * What was known already is skipped, and every file is noted at once: a run that is stopped loses nothing.
 * Throws `FaltaInstalar`, without having noted anything, when the machine has nothing to hear with.
 */
export async function indexar(
  pastas: string | readonly string[],
  { idioma = 'auto', modelo = 'rapido', aoAndar, parar, signal }: OpcoesDeIndexacao = {},
): Promise<ResumoDoAcervo> {
  const { achados, pequenos } = await varrer(pastas);
  const novos = new Set(await semRegistro(achados, lerIndice()));
  const escuta = { idioma, modelo, semAprendizado: true };
  const total = achados.length;
  const contagens = { ouvidos: 0, pulados: 0, semFala: 0, falhas: 0 };
  for (const [i, achado] of (await ouvidaNaFrente(achados, novos, escuta)).entries()) {
    if (parar?.()) break;
    const arquivo = achado.caminho;
    const avisar = (passo: Passo): void => aoAndar?.({ arquivo, feito: i + 1, total, ...passo });
    if (!novos.has(achado)) {
      contagens.pulados++;
      avisar({ pulado: true });
      continue;
    }
    const { conta, item, passo } = await examinar(arquivo, () => {
      avisar({ pulado: false });
      return transcrever(arquivo, { ...escuta, signal });
    });
    // A program that was ended by the abort has failed, but the file must not be noted as broken.
    signal?.throwIfAborted();
    contagens[conta]++;
    if (item) await mudarIndice(new Map([[arquivo, { id: identidade(achado), ...item }]]));
    if (passo) avisar(passo);
  }
  const depois = lerIndice();
  const comErro = achados.map(({ caminho }) => caminho).filter((caminho) => temErro(depois.get(caminho)));
  const aviso = avisoDe(comErro, pequenos);
  return {
    total,
    ...contagens,
    comErro: comErro.length,
    pequenos: pequenos.length,
    indexados: depois.size,
    ...(aviso && { aviso }),
  };
}

/** The files of these folders that an indexing run would examine. */
export async function pendentes(pastas: string | readonly string[]): Promise<ArquivoAchado[]> {
  return semRegistro((await varrer(pastas)).achados, lerIndice());
}

async function semRegistro(achados: readonly ArquivoAchado[], indice: Indice): Promise<ArquivoAchado[]> {
  const novos: ArquivoAchado[] = [];
  for (const achado of achados) if (!(await valido(indice.get(achado.caminho), achado))) novos.push(achado);
  return novos;
}

/** A file with speech that lost its transcription is listened to again. */
async function valido(item: Item | undefined, achado: ArquivoAchado): Promise<boolean> {
  if (item?.id !== identidade(achado)) return false;
  const fala = ouvido(item);
  return !fala || existeNoCache(achado.caminho, fala);
}

/** Moved, renamed or edited, it is another file. */
function identidade({ caminho, tamanho, quando }: ArquivoAchado): string {
  return `${caminho}|${tamanho}|${Math.round(quando)}`;
}

type Escuta = { idioma: string; modelo: string };

/** Puts a file that has to be heard before all others: whether that is possible shows before any is noted. */
async function ouvidaNaFrente(
  achados: readonly ArquivoAchado[],
  novos: ReadonlySet<ArquivoAchado>,
  escuta: Escuta,
): Promise<readonly ArquivoAchado[]> {
  for (const novo of novos) {
    const calado =
      (await dispensaOuvir(novo.caminho, escuta)) || (await estadoDoArquivo(novo.caminho)) !== 'audio';
    if (!calado) return [novo, ...achados.filter((achado) => achado !== novo)];
  }
  return achados;
}

/** How a file counts, what is noted of it, and what is told after that. */
type Exame = { conta: 'ouvidos' | 'semFala' | 'falhas'; item: Conhecido | null; passo?: Passo };

async function examinar(caminho: string, ouvir: () => Promise<Transcricao>): Promise<Exame> {
  const estado = await estadoDoArquivo(caminho);
  if (estado === 'ilegivel' || estado === 'sem-resposta') {
    const item = estado === 'ilegivel' ? await erroDe(caminho, ILEGIVEL) : null;
    return { conta: 'falhas', item, passo: { falhou: true } };
  }
  if (estado === 'sem-audio')
    return { conta: 'semFala', item: { semAudio: true }, passo: { semAudio: true } };
  try {
    const { semFala, duracao, texto, idioma, modelo } = await ouvir();
    return semFala
      ? { conta: 'semFala', item: { semAudio: true, semFala, duracao }, passo: { semFala } }
      : { conta: 'ouvidos', item: { duracao, texto, idioma, modelo } };
  } catch (erro) {
    if (erro instanceof FaltaInstalar || !(erro instanceof Error)) throw erro;
    return { conta: 'falhas', item: daMaquina(erro) ? null : await erroDe(caminho, erro.message) };
  }
}

const ILEGIVEL = 'não consegui abrir o arquivo — corrompido ou formato que o Quobrin não lê';

/** Noted once, a failure stands until the file changes: a disk that was unplugged must not leave one. */
async function erroDe(caminho: string, erro: string): Promise<Conhecido | null> {
  return (await existe(caminho)) ? { erro: erro.slice(0, 200) } : null;
}

/** Would another file have failed as well? Programs are killed for want of memory; disks get full. */
function daMaquina(erro: Error): boolean {
  if (erro instanceof SondaInterrompida) return true;
  const programa = erro instanceof FalhaDePrograma ? erro : erro.cause;
  // A failure that was explained twice is that of a program which crashed over its model.
  if (!(programa instanceof FalhaDePrograma))
    return codigoDoErro(erro) !== undefined || programa instanceof Error;
  if (programa.code) return programa.code !== 'ETIMEDOUT';
  return programa.signal !== null;
}

type EstadoDoArquivo = 'audio' | 'sem-audio' | 'ilegivel' | 'sem-resposta';

/** Asked before all else: a file without sound never reaches the recogniser. */
async function estadoDoArquivo(caminho: string): Promise<EstadoDoArquivo> {
  const pergunta: Pergunta = { campos: 'stream=codec_type', como: 'valores' };
  const { status, signal, stdout, error } = await probeSpawn(caminho, pergunta, { timeout: 20_000 });
  if (error && error.code !== 'ETIMEDOUT') throw error;
  const faixas = stdout.split(/\s+/).filter(Boolean);
  // Killed on a slow disk, it may have said enough before. If not, the disk is to blame.
  if (signal && faixas.length === 0) return 'sem-resposta';
  if (faixas.length === 0 || (status !== 0 && !signal)) return 'ilegivel';
  return faixas.some((faixa) => faixa.startsWith('audio')) ? 'audio' : 'sem-audio';
}

function temErro(item: Item | undefined): boolean {
  return item !== undefined && 'erro' in item;
}

function avisoDe(comErro: readonly string[], pequenos: readonly string[]): string {
  const nomes = (caminhos: readonly string[]): string =>
    `${caminhos
      .slice(0, 3)
      .map((caminho) => basename(caminho))
      .join(', ')}${caminhos.length > 3 ? '…' : ''}`;
  return [
    comErro.length &&
      `${comErro.length} arquivo(s) não abriram (corrompidos?): ${nomes(comErro)} — veja arquivosComFalha em estado_acervo`,
    pequenos.length &&
      `${pequenos.length} arquivo(s) com menos de 100 kB foram ignorados (sobra de exportação, não material): ${nomes(pequenos)}`,
  ]
    .filter(Boolean)
    .join('. ');
}
