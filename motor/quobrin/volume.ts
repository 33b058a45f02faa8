// Brings a film's sound to the loudness that its destination asks for, before the film is encoded.
// One pass of loudnorm misses short pieces widely, and its meter differs from the one that the networks
// use: what counts is measured on the finished sound, after its real encoder, and corrected.

import { randomUUID } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { limitar } from '../../comum/numeros.ts';
import {
  aproximar,
  type Correcao,
  comCorrecao,
  type MedidaDeSaida,
  medirVolume,
  primeiraCorrecao,
  temGanho,
} from '../lib/analise/nivelar.ts';
import { rodar } from '../lib/programas/ff.ts';
import { curto, decimais, linha } from '../lib/programas/grafo.ts';
import { argumentosDoGrafo } from '../lib/programas/passar-grafo.ts';
import type { Lixo } from '../lib/sistema/lixo.ts';
import type { Fim } from '../lib/sistema/processo.ts';

export type Som = {
  entradas: readonly string[];
  /** The graph's lines from the first one of the sound on: without the others no frame is decoded. */
  partesAudio: readonly string[];
  rotulo: string;
  /** Seconds of the film. */
  duracao: number;
};

export type PedidoDeVolume = Som & {
  /** LUFS. */
  alvo: number;
  /** The sound encoder's arguments, exactly as the main run gets them. */
  argsAudio: readonly string[];
  aviso: (linha: string) => void;
  lixo: Pick<Lixo, 'registrar'>;
  signal?: AbortSignal | undefined;
};

/** The folder is that of the temporary files. */
type Lugar = { pasta: string; signal?: AbortSignal | undefined };

const TENTATIVAS = 4;
/** Seconds. Of a shorter sound with high peaks loudnorm turns the volume down where it should turn it up. */
const MENOS_PARA_LOUDNORM = 3;

/**
 * The graph's line that takes the film's sound to its target, and the label it ends in. A measurement that
 * fails makes the result less exact; only a cancelled render ends here.
 */
export async function acertarVolume(pedido: PedidoDeVolume): Promise<{ parte: string; rotulo: string }> {
  const { alvo, argsAudio, aviso, lixo, signal } = pedido;
  const pasta = join(tmpdir(), `qb-loud-${process.pid}-${randomUUID().slice(0, 8)}`);
  const lugar: Lugar = { pasta: await lixo.registrar(pasta), signal };
  try {
    // Where it can't be made, the measurements that need it fail one by one.
    await mkdir(pasta, { mode: 0o700 }).catch(() => {});
    // The mix may be the work of hundreds of clips, and loudnorm is slow: each is done once, and the
    // attempts hear the result. Where the disk has no room for it, they start from the clips.
    const mistura = (await gravar(pedido, 'anull', 'mistura', lugar)) ?? pedido;
    const primeira = await medirLoudness(mistura, alvo, lugar);
    const passagem = primeira
      ? `medido ${decimais(primeira.input_i, 1)}, duas passagens`
      : 'passagem única — a medição falhou';
    aviso(`  📊 normalizando para ${curto(alvo)} LUFS (${passagem})`);

    const comLoudnorm = pedido.duracao >= MENOS_PARA_LOUDNORM;
    const loudnorm = comLoudnorm ? filtroLoudnorm(alvo, primeira) : FORMATO;
    const nivelado = await gravar(mistura, loudnorm, 'nivelado', lugar);
    const [som, antes] = nivelado ? [nivelado, 'anull'] : [mistura, loudnorm];
    const { correcao, ultima } = await aproximar(
      alvo,
      TENTATIVAS,
      (tentativa) => medirSaida(som, comCorrecao(antes, tentativa), argsAudio, lugar),
      primeira && !comLoudnorm
        ? primeiraCorrecao({ I: Number(primeira.input_i), TP: Number(primeira.input_tp) }, alvo)
        : undefined,
    );
    if (ultima) aviso(conferido(ultima, correcao));
    const filtros = [comoOFilme(pedido), comCorrecao(loudnorm, correcao)];
    return { parte: linha([pedido.rotulo], filtros, ['audFim']), rotulo: 'audFim' };
  } finally {
    // A folder that can't be deleted now is still in `lixo`, which the render empties when it ends.
    await rm(pasta, { recursive: true, force: true }).catch(() => {});
  }
}

/**
 * As long as the film: silence after the last sound counts in its loudness, music that goes on behind the
 * last picture doesn't.
 */
function comoOFilme({ duracao }: Som): string {
  const fim = decimais(duracao, 3);
  return `apad=whole_dur=${fim},atrim=end=${fim}`;
}

function conferido({ I, TP }: MedidaDeSaida, { ganho }: Correcao): string {
  const sinal = ganho < 0 ? '' : '+';
  const corrigido = temGanho(ganho) ? ` (corrigido ${sinal}${decimais(ganho, 2)} dB)` : '';
  return `  📊 conferido no arquivo final: ${decimais(I, 1)} LUFS · pico real ${decimais(TP, 1)} dBTP${corrigido}`;
}

/** What loudnorm printed, as the texts that they are. */
export type Loudness = Record<(typeof MEDIDAS)[number], string>;

const MEDIDAS = ['input_i', 'input_tp', 'input_lra', 'input_thresh', 'target_offset'] as const;

/**
 * loudnorm hands on 192 kHz unless a constant gain does; films carry 48. After a plain `aresample` FFmpeg 5
 * finds no channel layout that suits its AAC encoder.
 */
const FORMATO = 'aformat=sample_rates=48000:channel_layouts=stereo';

function filtroLoudnorm(alvo: number, medida: Loudness | null): string {
  const medidas = medida
    ? `:measured_I=${medida.input_i}:measured_TP=${medida.input_tp}:measured_LRA=${medida.input_lra}` +
      `:measured_thresh=${medida.input_thresh}:offset=${medida.target_offset}:linear=true`
    : '';
  return `${metaDoLoudnorm(alvo)}${medidas},${FORMATO}`;
}

/** The filter takes no target above -5; a louder one is left to the correction. */
const metaDoLoudnorm = (alvo: number): string =>
  `loudnorm=I=${curto(limitar(alvo, -70, -5), 'normalizar')}:TP=-1.0:LRA=11`;

/** Loudnorm's first pass; null when it can't tell, as for silence. */
async function medirLoudness(som: Som, alvo: number, lugar: Lugar): Promise<Loudness | null> {
  const fim = await passar(som, `${metaDoLoudnorm(alvo)}:print_format=json`, ['-f', 'null', '-'], lugar);
  return fim && lerLoudness(fim.stderr);
}

export function lerLoudness(texto: string): Loudness | null {
  try {
    const lida: Loudness = JSON.parse(texto.slice(texto.lastIndexOf('{'), texto.lastIndexOf('}') + 1));
    // The second pass refuses what it can't have measured: "-inf" of silence, a mix louder than 0 LUFS.
    const numeros = MEDIDAS.every((nome) => /^-?[\d.]+$/.test(lida[nome]));
    return numeros && Number(lida.input_i) <= 0 && Number(lida.input_thresh) <= 0 ? lida : null;
  } catch {
    return null;
  }
}

/** The sound through `filtro` and its real encoder, which moves peaks by tenths of a dB; null when that fails. */
async function medirSaida(
  som: Som,
  filtro: string,
  argsAudio: readonly string[],
  lugar: Lugar,
): Promise<MedidaDeSaida | null> {
  const arquivo = join(lugar.pasta, 'codificado.mka');
  const fim = await passar(som, filtro, [...argsAudio, '-f', 'matroska', arquivo], lugar);
  if (fim?.status !== 0) return null;
  return medirVolume(arquivo, 'anull', lugar.signal);
}

/** The sound through `filtro`, kept whole from the film's first moment on; null when it can't be written. */
async function gravar(som: Som, filtro: string, nome: string, lugar: Lugar): Promise<Som | null> {
  const arquivo = join(lugar.pasta, `${nome}.wav`);
  const inteiro = `${filtro},aresample=async=1:first_pts=0`;
  const formato = ['-c:a', 'pcm_f32le', '-rf64', 'auto', '-f', 'wav', arquivo];
  const fim = await passar(som, inteiro, formato, lugar);
  if (fim?.status !== 0) return null;
  return { entradas: ['-i', arquivo], partesAudio: [], rotulo: '0:a', duracao: som.duracao };
}

async function passar(
  som: Som,
  filtro: string,
  saida: readonly string[],
  { pasta, signal }: Lugar,
): Promise<Fim | null> {
  const partes = [...som.partesAudio, linha([som.rotulo], [comoOFilme(som), filtro], ['medido'])];
  const grafo = await argumentosDoGrafo(partes, join(pasta, 'grafo.txt'), som.entradas).catch(() => null);
  if (!grafo) return null;
  const destino = ['-map', '[medido]', '-t', decimais(som.duracao, 3), ...saida];
  return rodarMedicao(['-y', '-filter_complex_threads', '2', ...som.entradas, ...grafo, ...destino], signal);
}

/** Only a cancelled run throws. */
async function rodarMedicao(args: readonly string[], signal?: AbortSignal): Promise<Fim> {
  const fim = await rodar(['-hide_banner', '-nostats', ...args], {
    timeout: 300_000,
    maxBuffer: 256 * 1024 * 1024,
    ...(signal && { signal }),
  });
  signal?.throwIfAborted();
  return fim;
}
