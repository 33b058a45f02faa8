// Brings a film's sound to the loudness that its destination asks for, before the film is encoded.
// The whole film gets one gain, so that music stays where it was beside the voice, and a limiter for its peaks. What
// counts is measured on the finished sound, after its real encoder, and corrected. Only a film that can't be measured gets
// a filter that listens while it plays.

import { randomUUID } from 'node:crypto';
import { mkdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { QUASE_MUDO } from '../../comum/volume-da-rede.ts';
import {
  aproximar,
  type Correcao,
  comCorrecao,
  lerSaida,
  MEDIDOR_DE_SAIDA,
  type MedidaDeSaida,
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

/** The graph is written to `grafo` where it is too long for a command. */
type Lugar = { grafo: string; signal?: AbortSignal | undefined };

const TENTATIVAS = 6;
/** dB. A quieter recording would bring its noise along. */
const MAIOR_GANHO = 20;
/** LU by which a film may be below its target without a word about it. */
const AQUEM = 0.5;

/**
 * The graph's line that takes the film's sound to its target, and the label it ends in. A measurement that
 * fails makes the result less exact; only a cancelled render ends here.
 */
export async function acertarVolume(pedido: PedidoDeVolume): Promise<{ parte: string; rotulo: string }> {
  const { alvo, argsAudio, aviso, lixo, signal } = pedido;
  const pasta = join(tmpdir(), `qb-loud-${process.pid}-${randomUUID().slice(0, 8)}`);
  await lixo.registrar(pasta);
  const lugar: Lugar = { grafo: join(pasta, 'grafo.txt'), signal };
  try {
    // Where it can't be made, the measurements that need it fail one by one.
    await mkdir(pasta, { mode: 0o700 }).catch(() => {});
    // The mix may be the work of hundreds of clips: it is done once, and the attempts hear the result. Where the disk
    // has no room for it, they start from the clips.
    const mistura = (await gravarMistura(pedido, join(pasta, 'mistura.wav'), lugar)) ?? pedido;
    const codificado = [...argsAudio, '-f', 'matroska', join(pasta, 'codificado.mka')];
    const crua = await medirMistura(mistura, lugar);
    const base = crua ? FORMATO : `loudnorm=I=${curto(alvo, 'normalizar')}:TP=-1.0:LRA=11,${FORMATO}`;
    const medir = (tentativa: Correcao) =>
      medirSaida(mistura, comCorrecao(base, atePoder(tentativa)), codificado, lugar);
    const { correcao, linhas } = await acharCorrecao(alvo, crua, medir);
    for (const linha of linhas) aviso(`  ${linha}`);
    const filtros = [comoOFilme(pedido), comCorrecao(base, atePoder(correcao))];
    return { parte: linha([pedido.rotulo], filtros, ['audFim']), rotulo: 'audFim' };
  } finally {
    // A folder that can't be deleted now is still in `lixo`, which the render empties when it ends.
    await rm(pasta, { recursive: true, force: true }).catch(() => {});
  }
}

const atePoder = ({ ganho, teto }: Correcao): Correcao => ({ ganho: Math.min(ganho, MAIOR_GANHO), teto });

/** What brings the film to its target, as far as it can, with the lines that tell so. */
async function acharCorrecao(
  alvo: number,
  crua: MedidaDeSaida | null,
  medir: (tentativa: Correcao) => Promise<MedidaDeSaida | null>,
): Promise<{ correcao: Correcao; linhas: string[] }> {
  const semGanho: Correcao = { ganho: 0, teto: null };
  const meta = `${curto(alvo, 'normalizar')} LUFS`;
  if (!crua) {
    const { correcao, ultima } = await aproximar(alvo, TENTATIVAS, medir);
    const linhas = [`📊 normalizando para ${meta} (passagem única — a medição falhou)`];
    return { correcao, linhas: [...linhas, ...(ultima ? [conferido(ultima, atePoder(correcao))] : [])] };
  }
  const medido = `medido ${decimais(crua.I, 1)}`;
  if (crua.I < QUASE_MUDO) {
    const quaseMudo = `⚠️  quase não há som (${medido} LUFS): o volume fica como está — ponha uma música`;
    return { correcao: semGanho, linhas: [quaseMudo] };
  }
  const possivel = Math.min(alvo, crua.I + MAIOR_GANHO);
  const { correcao, ultima } = await aproximar(possivel, TENTATIVAS, medir, primeiraCorrecao(crua, possivel));
  const linhas = [`📊 normalizando para ${meta} (${medido}, duas passagens)`];
  if (ultima) linhas.push(conferido(ultima, atePoder(correcao)));
  if (ultima && possivel < alvo && ultima.I < alvo - AQUEM)
    linhas.push(`⚠️  a gravação é baixa demais para ${meta}: o filme ficou em ${decimais(ultima.I, 1)} LUFS`);
  return { correcao, linhas };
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
  return `📊 conferido no arquivo final: ${decimais(I, 1)} LUFS · pico real ${decimais(TP, 1)} dBTP${corrigido}`;
}

/** After a plain `aresample` FFmpeg 5 finds no channel layout that suits its AAC encoder. */
const FORMATO = 'aformat=sample_rates=48000:channel_layouts=stereo';

/** Of silence, for the meter has no loudness then. */
const SILENCIO: MedidaDeSaida = { I: -70, TP: -70 };

/** As the graph gives it, before any encoder; null when ffmpeg fails. */
export async function medirMistura(som: Som, lugar: Lugar): Promise<MedidaDeSaida | null> {
  const fim = await passar(som, `${FORMATO},${MEDIDOR_DE_SAIDA}`, ['-f', 'null', '-'], lugar);
  return fim?.status === 0 ? (lerSaida(fim.stdout) ?? SILENCIO) : null;
}

/** The sound through `filtro` and its real encoder, which moves peaks by tenths of a dB; null when that fails. */
async function medirSaida(
  som: Som,
  filtro: string,
  codificado: readonly string[],
  lugar: Lugar,
): Promise<MedidaDeSaida | null> {
  const fim = await passar(som, filtro, codificado, lugar);
  return fim?.status === 0 ? medirMistura(lerArquivo(codificado.at(-1)!, som), lugar) : null;
}

/** The sound, kept whole from the film's first moment on; null when it can't be written. */
async function gravarMistura(som: Som, arquivo: string, lugar: Lugar): Promise<Som | null> {
  const formato = ['-c:a', 'pcm_f32le', '-rf64', 'auto', '-f', 'wav', arquivo];
  const fim = await passar(som, 'aresample=async=1:first_pts=0', formato, lugar);
  return fim?.status === 0 ? lerArquivo(arquivo, som) : null;
}

function lerArquivo(arquivo: string, { duracao }: Som): Som {
  return { entradas: ['-i', arquivo], partesAudio: [], rotulo: '0:a', duracao };
}

async function passar(
  som: Som,
  filtro: string,
  saida: readonly string[],
  { grafo, signal }: Lugar,
): Promise<Fim | null> {
  const partes = [...som.partesAudio, linha([som.rotulo], [comoOFilme(som), filtro], ['medido'])];
  const lido = await argumentosDoGrafo(partes, grafo, som.entradas).catch(() => null);
  if (!lido) return null;
  const destino = ['-map', '[medido]', '-t', decimais(som.duracao, 3), ...saida];
  const args = ['-y', '-filter_complex_threads', '2', ...som.entradas, ...lido, ...destino];
  // Only a cancelled run throws.
  const fim = await rodar(['-hide_banner', '-nostats', ...args], {
    // As long as the film itself, on top of what a short one may take.
    timeout: 300_000 + Math.round(som.duracao * 1000),
    maxBuffer: 256 * 1024 * 1024,
    ...(signal && { signal }),
  });
  signal?.throwIfAborted();
  return fim;
}
