// Asks ffprobe when the frames of a file are shown and where its data end. Nothing is decoded for it.

import { numero } from '../../../comum/numeros.ts';
import { type Pergunta, probeSpawn } from './ff.ts';
import type { Relogio } from './sonda.ts';

/** Times are seconds from the file's start, as `-ss` and a clip's cuts count them. */
export type Pacote = {
  /** When it is shown, and until when. */
  tempo: number;
  fim: number;
  /** When it is decoded, which is what a seek goes by. */
  lido: number;
  /** Decoding can begin with it. */
  chave: boolean;
};

type Arquivo = { caminho: string; relogio: Relogio; signal?: AbortSignal | undefined };

/** Seconds to look back for a keyframe: further only where none is found. */
const RECUOS = [3, 30, Number.POSITIVE_INFINITY];
/** Seconds by which the data of a whole file may fall short of the length that it tells. */
const FOLGA = 0.5;
/** A seek to the very time of a keyframe may land behind it. */
const ANTES_DA_CHAVE = 0.02;
/** Milliseconds: hours of footage may have to be read from a slow disk. */
const PRAZO = 600_000;

/**
 * The picture's frames in the order shown, from a keyframe before `de` until `ate`. A picture that begins
 * only later gives its first frames.
 */
export async function quadrosEntre(arquivo: Arquivo, de: number, ate: number): Promise<Pacote[]> {
  for (const recuo of RECUOS) {
    const quadros = await ler(arquivo, de - recuo, ate + FOLGA, 'v:0');
    if (quadros.some(({ chave, tempo }) => chave && tempo <= de)) return quadros;
    if (recuo >= de) return quadros.length ? quadros : ler(arquivo, 0, null, 'v:0');
  }
  return [];
}

/** Where reading has to begin, so that the frame that is shown at `tempo` can be decoded. */
export function antesDaChave(quadros: readonly Pacote[], tempo: number): number {
  const chave = quadros.findLast((quadro) => quadro.chave && quadro.tempo <= tempo);
  return Math.max(0, (chave?.lido ?? 0) - ANTES_DA_CHAVE);
}

/**
 * Whether the sound is mostly empty packets, as some screen recorders write it into Ogg files. The others hold
 * all of it, but at times that jump to and fro.
 */
export async function temPacotesVazios(caminho: string, signal?: AbortSignal): Promise<boolean> {
  const pergunta: Pergunta = { campos: 'packet=size', faixas: 'a:0', intervalo: '%+#100', como: 'valores' };
  const { stdout } = await probeSpawn(caminho, pergunta, { timeout: PRAZO, ...(signal && { signal }) });
  const tamanhos = stdout.match(/^\d+/gm) ?? [];
  return tamanhos.filter((tamanho) => tamanho === '0').length > tamanhos.length / 2;
}

/** The second at which a file breaks off; null for one that is as long as it tells. */
export async function ondeQuebra(arquivo: Arquivo): Promise<number | null> {
  // Asked again: ffprobe ends well, and without a word, where a disk fails for a moment.
  return (await fimDosDados(arquivo)) === null ? null : fimDosDados(arquivo);
}

async function fimDosDados(arquivo: Arquivo): Promise<number | null> {
  const { inicio, total } = arquivo.relogio;
  const fimDesde = async (de: number): Promise<number> =>
    (await ler(arquivo, de, null)).reduce((maior, { fim }) => Math.max(maior, fim), 0);
  const fim = (await fimDesde(total - 2)) || (await fimDesde(0));
  // Matroska counts its length from 0, wherever its first frame lies.
  return fim + Math.max(0, inicio) < total - FOLGA ? fim : null;
}

/** Gives none where ffprobe can't seek to `de`. */
async function ler(
  { caminho, relogio: { inicio }, signal }: Arquivo,
  de: number,
  ate: number | null,
  faixas?: string,
): Promise<Pacote[]> {
  const marca = (tempo: number | null): string => (tempo && tempo > 0 ? (inicio + tempo).toFixed(3) : '');
  const pergunta: Pergunta = {
    campos: 'packet=pts_time,dts_time,duration_time,flags',
    como: 'valores',
    intervalo: `${marca(de)}%${marca(ate)}`,
    ...(faixas && { faixas }),
  };
  const { stdout } = await probeSpawn(caminho, pergunta, { timeout: PRAZO, ...(signal && { signal }) });
  signal?.throwIfAborted();
  return stdout
    .split('\n')
    .flatMap((linha) => {
      const [pts, dts, duracao, marcas = ''] = linha.split(',');
      // AVI and MPEG leave one of the two times out.
      const tempo = numero(pts, numero(dts, Number.NaN)) - inicio;
      if (!marcas || Number.isNaN(tempo)) return [];
      const lido = Math.min(tempo, numero(dts, Number.POSITIVE_INFINITY) - inicio);
      return [{ tempo, fim: tempo + numero(duracao), lido, chave: marcas.startsWith('K') }];
    })
    .sort((a, b) => a.tempo - b.tempo);
}
