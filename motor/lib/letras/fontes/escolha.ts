// Which font file draws a text. FFmpeg draws a letter that the font lacks as an empty box and calls it
// a success, so the choice looks into the fonts first.

import { padroes, resolver } from './catalogo.ts';
import { type DadosDaFonte, lerFonte } from './leitor.ts';

export type FonteDoTexto = {
  arquivo: string;
  /** Path, size and time of the file. Part of the key of every drawn image: a font replaced must show. */
  identidade: string;
  /** The text's letters that no installed font could draw together with the others; mostly empty. */
  faltam: string[];
};

/** Faces for other scripts, which stand behind the catalogue and are never offered. */
const OUTRAS_ESCRITAS: readonly string[] = [
  '/System/Library/Fonts/Hiragino Sans GB.ttc',
  '/System/Library/Fonts/AppleSDGothicNeo.ttc',
  '/System/Library/Fonts/Supplemental/Arial Unicode.ttf',
  'C:/Windows/Fonts/YuGothB.ttc',
  'C:/Windows/Fonts/malgunbd.ttf',
  '/usr/share/fonts/truetype/wqy/wqy-microhei.ttc',
  '/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc',
  '/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc',
];

/**
 * The first font that holds every letter of `texto`: the one that the card names (id, name or path),
 * then the system's. Where none does, the one that lacks fewest. Null without any font file.
 */
export async function fonteParaTexto(
  texto: string,
  fonte?: string | null,
  ler: (arquivo: string) => Promise<Pick<DadosDaFonte, 'identidade' | 'tem'> | null> = lerFonte,
): Promise<FonteDoTexto | null> {
  const letras = letrasVisiveis(texto);
  let melhor: FonteDoTexto | null = null;
  for (const arquivo of new Set([resolver(fonte), ...padroes(), ...OUTRAS_ESCRITAS])) {
    const dados = arquivo ? await ler(arquivo) : null;
    if (!arquivo || !dados) continue;
    const faltam = letras.filter((letra) => !dados.tem(letra));
    if (!melhor || faltam.length < melhor.faltam.length) {
      melhor = { arquivo, identidade: dados.identidade, faltam };
    }
    if (!faltam.length) break;
  }
  return melhor;
}

/** The warning for a text that can't be drawn whole, or null when nothing is missing. */
export function avisoDeLetras(texto: string, faltam: readonly string[]): string | null {
  if (!faltam.length) return null;
  return `nenhuma fonte instalada tem todas as letras de "${texto}": faltam ${faltam.join(' ')}`;
}

/** The text without the invisible signs that the font lacks: they would be drawn as empty boxes. */
export async function semSinaisAusentes(texto: string, arquivo: string): Promise<string> {
  const dados = texto.match(INVISIVEIS) && (await lerFonte(arquivo));
  return dados ? texto.replace(INVISIVEIS, (sinal) => (dados.tem(sinal) ? sinal : '')) : texto;
}

/** Joiners, variation selectors, halves of cut letters, and control characters but tab and line ends. */
const INVISIVEIS = /(?![\t\n\r])[\p{Cc}\p{Cf}\p{Cs}\p{Default_Ignorable_Code_Point}]/gu;

const letrasVisiveis = (texto: string): string[] => [
  ...new Set(texto.replace(INVISIVEIS, '').replace(/\s/g, '')),
];
