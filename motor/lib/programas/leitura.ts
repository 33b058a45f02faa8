// Whether ffmpeg has read its sources to their ends. When a disk or network fails in the middle of one, ffmpeg
// makes do with what it has got, says so in one line, and ends as if all were well.

import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { basename, resolve } from 'node:path';
import { bin } from '../sistema/plataforma.ts';
import { rodarPrograma } from '../sistema/processo.ts';
import { entradasSemFormato, SO_MIDIA } from './so-midia.ts';

/** FFmpeg 5 names the file: "/v/aula.mp4: Input/output error". Later ones name its place among the inputs. */
const QUEIXA = /^(?:\[in#(\d+)[^\]]*\] Error during demuxing|(.+)): ([^:]+)$/;
/** Said of damaged files, whose end is all there is. */
const DANIFICADO = 'Invalid data found when processing input';

/** A source that was not read to its end: a sentence for the person. */
export class LeituraInterrompida extends Error {
  readonly code = 'EIO';
}

/**
 * Looks at the sources of a command before it runs. Call what this gives with ffmpeg's words once it has ended
 * well: null when all sources were read whole, and are still what they were.
 */
export async function vigiarFontes(
  args: readonly string[],
): Promise<(stderr: string) => Promise<LeituraInterrompida | null>> {
  const fontes = [...entradasSemFormato(args).keys()];
  const antes = await Promise.all(fontes.map(versaoDe));
  return async (stderr) => {
    const depois = await Promise.all(fontes.map(versaoDe));
    const mudada = fontes.find((_, i) => antes[i] && antes[i] !== depois[i]);
    if (mudada)
      return new LeituraInterrompida(
        `"${basename(mudada)}" mudou, ou sumiu, enquanto era lido. Espere que ele fique pronto e tente de novo.`,
      );
    for (const fonte of malLidas(args, stderr))
      if (fontes.includes(fonte) && !(await acabaAssim(fonte)))
        return new LeituraInterrompida(
          `a leitura de "${basename(fonte)}" foi interrompida: o disco ou a rede em que ele está falhou. Confira a ligação e tente de novo.`,
        );
    return null;
  };
}

/** How often a file is read that is written anew each time. A recording grows for as long as it runs. */
const VEZES = 10;

/** What `ler` gives, of the file as it is then: it runs again where another one took the file's place meanwhile. */
export async function lerComoEsta<R>(arquivo: string, ler: () => Promise<R>): Promise<R> {
  for (let vez = 1; ; vez++) {
    const antes = await versaoDe(arquivo);
    try {
      return await ler();
    } catch (erro) {
      const agora = await versaoDe(arquivo);
      if (!agora || agora === antes || vez === VEZES) throw erro;
    }
  }
}

/** Null for what is no file, such as a pipe. */
async function versaoDe(arquivo: string): Promise<string | null> {
  const dados = await stat(arquivo).catch(() => null);
  return dados && `${dados.size} ${Math.round(dados.mtimeMs)}`;
}

/** The inputs that ffmpeg complains about. */
function malLidas(args: readonly string[], stderr: string): Set<string> {
  const entradas = args.filter((_, i) => args[i - 1] === '-i');
  const queixas = stderr.split('\n').map((linha) => QUEIXA.exec(linha.trimEnd()));
  const achadas = queixas.map((queixa) => {
    const [, lugar, nome, motivo] = queixa ?? [];
    if (motivo === DANIFICADO) return undefined;
    return lugar ? entradas[Number(lugar)] : entradas.find((entrada) => entrada === nome);
  });
  return new Set(achadas.filter((entrada) => entrada !== undefined));
}

/**
 * Of a file that was broken off, such as an "a.aac" in the middle of a frame, the readers of some formats say
 * the same. They say it each time, and the disk gives every byte.
 */
async function acabaAssim(arquivo: string): Promise<boolean> {
  const copiar = ['-map', '0:v?', '-map', '0:a?', '-c', 'copy', '-f', 'null', '-'];
  const args = ['-nostdin', '-v', 'error', ...SO_MIDIA, '-i', resolve(arquivo), ...copiar];
  const { stderr } = await rodarPrograma(bin('ffmpeg'), args);
  if (!malLidas(args, stderr).size) return false;
  try {
    for await (const _ of createReadStream(arquivo, { highWaterMark: 2 ** 20 }));
    return true;
  } catch {
    return false;
  }
}
