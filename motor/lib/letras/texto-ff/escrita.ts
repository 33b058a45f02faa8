// How texts and colours reach the text filter. Visible text goes by file only: a title is full of what
// FFmpeg reads as syntax (an apostrophe, the colon of "20:30", a comma).

import { createHash } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { correDaDireita } from '../../../../comum/direcao.ts';
import { corFF, curto } from '../../programas/grafo.ts';
import { pastaTemporaria } from '../../sistema/cache.ts';
import { caminhoSimples } from '../../sistema/pagina-de-codigo.ts';
import { caminhoParaFiltro } from '../../sistema/plataforma.ts';
import { feitoUmaVez } from '../../sistema/uma-vez.ts';
import { semSinaisAusentes } from '../fontes/escolha.ts';

/** A path made safe for a filter value. */
export const esc = caminhoParaFiltro;

/** "#RRGGBB" or a colour name as FFmpeg reads it; white when there is none. */
export function cor(valor: string | null | undefined, opacidade = 1): string {
  const base = corFF(valor || '#FFFFFF');
  return opacidade < 1 ? `${base}@${curto(opacidade, 'opacidade')}` : base;
}

/** Where ffmpeg must run whenever it draws text: `arquivoFonte` may give a path relative to this folder. */
export const pastaDosTextos = (): Promise<string> => pastaTemporaria('quobrin-texto');

/**
 * The path of a font for the filter's `fontfile`. Of all files that a filter reads, it alone is opened in the
 * code page of Windows.
 */
export async function arquivoFonte(fonte: string): Promise<string> {
  return caminhoSimples(fonte, await pastaDosTextos());
}

/**
 * The file that holds `texto` for the filter's `textfile`, named by its content and written once.
 * With `fonte`, the font file that will draw it, invisible signs that the font lacks are left out.
 */
export async function arquivoTexto(texto: string, fonte?: string): Promise<string> {
  const escrito = fonte ? await semSinaisAusentes(naDirecao(texto), fonte) : texto;
  const chave = createHash('sha1').update(escrito).digest('hex').slice(0, 20);
  const arquivo = join(await pastaDosTextos(), `txt-${chave}.txt`);
  // Looked for each time: some systems clear old temporary files under a running engine.
  // A carriage return would be drawn as a box, and an empty file is refused.
  return feitoUmaVez(arquivo, (provisorio) => writeFile(provisorio, escrito.replaceAll('\r', '') || '\n'));
}

/** Marked as running from the right where it does: FFmpeg takes every line for one that runs from the left. */
const naDirecao = (texto: string): string => (correDaDireita(texto) ? `\u202B${texto}\u202C` : texto);
