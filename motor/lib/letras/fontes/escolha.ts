// Which font files draw a text. FFmpeg draws a letter that a font lacks as an empty box and calls it a success:
// each letter goes to a font that holds it, and one that no font holds is left out.

import { emojisDe, letrasDe, semAusentes } from '../../../../comum/legendas.ts';
import { padroes, resolver } from './catalogo.ts';
import { procurarInstalada } from './instaladas.ts';
import { type DadosDaFonte, lerFonte } from './leitor.ts';

export type FonteDoTexto = {
  /** Draws the text, but for the letters that it lacks. */
  arquivo: string;
  /** Path, size and time of all files that draw it. Part of the key of every drawn image: a font replaced must show. */
  identidade: string;
  /** The text's letters that no installed font holds; mostly empty. */
  faltam: string[];
};

/** What one font file draws of a text. */
export type Trecho = { texto: string; arquivo: string };

type Ler = (arquivo: string) => Promise<Pick<DadosDaFonte, 'identidade' | 'tem'> | null>;
type Reserva = (letra: string) => Promise<string | null>;
/** Reads fonts, and finds one for a letter that a text's own lacks. */
type Fontes = { ler: Ler; reserva: Reserva };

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

/** `outras` is asked for what none of the preferred fonts holds. */
function criarFontes(ler: Ler, outras: Reserva): Fontes {
  const achadas = new Map<string, Promise<string | null>>();
  const procurar = async (letra: string): Promise<string | null> => {
    for (const arquivo of [...padroes(), ...OUTRAS_ESCRITAS])
      if (temLetra(await ler(arquivo), letra)) return arquivo;
    return outras(letra);
  };
  return {
    ler,
    reserva(letra) {
      const achada = achadas.get(letra) ?? procurar(letra);
      achadas.set(letra, achada);
      return achada;
    },
  };
}

const INSTALADAS = criarFontes(lerFonte, procurarInstalada);

/**
 * The font that a card names (id, name or path) or, where that is gone, the system's first. Null on a machine without any.
 */
export async function fonteParaTexto(
  texto: string,
  fonte?: string | null,
  ler?: Ler,
): Promise<FonteDoTexto | null> {
  const fontes = ler ? criarFontes(ler, async () => null) : INSTALADAS;
  for (const arquivo of [resolver(fonte), ...padroes(), ...OUTRAS_ESCRITAS]) {
    const propria = arquivo && (await fontes.ler(arquivo));
    if (!propria) continue;
    const { trechos, faltam } = await dividirPorFonte(texto, arquivo, fontes);
    const outras = new Set(trechos.map((trecho) => trecho.arquivo).filter((outra) => outra !== arquivo));
    const lidas = await Promise.all([...outras].map(fontes.ler));
    const identidade = [propria, ...lidas].map((lida) => lida?.identidade).join('\n');
    return { arquivo, identidade, faltam };
  }
  return null;
}

/** The text in stretches of one font each, in the order in which it is read. */
export async function dividirPorFonte(
  texto: string,
  arquivo: string,
  { ler, reserva }: Fontes = INSTALADAS,
): Promise<{ trechos: Trecho[]; faltam: string[] }> {
  // An accent that is a sign of its own would be drawn beside its letter, and few fonts have all kinds of blanks.
  const escrito = semAusentes(texto.normalize('NFC')).replace(/\s/g, ' ');
  const propria = await ler(arquivo);
  if (!escrito || temLetra(propria, escrito)) return { trechos: [{ texto: escrito, arquivo }], faltam: [] };
  const trechos: Trecho[] = [];
  const faltam = new Set<string>();
  for (const letra of letrasDe(escrito)) {
    const atual = trechos.at(-1);
    // Marks and blanks go with the letter before them.
    const junto = atual && !/[\p{L}\p{N}]/u.test(letra) && temLetra(await ler(atual.arquivo), letra);
    const deQuem = junto ? atual.arquivo : temLetra(propria, letra) ? arquivo : await reserva(letra);
    if (!deQuem) faltam.add(letra);
    else if (atual?.arquivo === deQuem) atual.texto += letra;
    else trechos.push({ texto: letra, arquivo: deQuem });
  }
  return { trechos, faltam: [...faltam] };
}

/** The warning for a text that can't be drawn whole, or null when nothing is missing. */
export function avisoDeLetras(texto: string, faltam: readonly string[]): string | null {
  if (faltam.length)
    return `nenhuma fonte instalada tem todas as letras de "${texto}": faltam ${faltam.join(' ')}`;
  const emojis = emojisDe(texto);
  return emojis.length ? `emoji não aparecem no vídeo, e saíram de "${texto}": ${emojis.join(' ')}` : null;
}

/** The text without the invisible signs that the font lacks: they would be drawn as empty boxes. */
export async function semSinaisAusentes(texto: string, arquivo: string): Promise<string> {
  const dados = texto.match(INVISIVEIS) && (await lerFonte(arquivo));
  return dados ? texto.replace(INVISIVEIS, (sinal) => (dados.tem(sinal) ? sinal : '')) : texto;
}

/** Joiners, variation selectors, halves of cut letters, and control characters but tab and line ends. */
const INVISIVEIS = /(?![\t\n\r])[\p{Cc}\p{Cf}\p{Cs}\p{Default_Ignorable_Code_Point}]/gu;

/** For one letter, or for all letters of a text. */
function temLetra(fonte: Pick<DadosDaFonte, 'tem'> | null, texto: string): boolean {
  return (
    Boolean(fonte) && [...texto.replace(INVISIVEIS, '')].every((letra) => letra === ' ' || fonte!.tem(letra))
  );
}
