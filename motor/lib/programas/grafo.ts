// The writers of FFmpeg filter text. Every number and colour reaches a graph through them, so that
// nothing in a project file can become filter code. Paths and texts go through `plataforma`.

/** Without the last two, each way to RGB and back darkens a picture by some levels. */
export const CONVERSAO_EXATA = 'flags=bicubic+accurate_rnd+full_chroma_int';

/**
 * The first line of a graph whose film is labelled Rec.709, as all of ours are. Left alone, ffmpeg turns
 * RGB into the numbers of old television: each graded clip, still and text would shift its colours.
 *
 * FFmpeg 5 gives these options to the conversions that it inserts and to a `scale` without flags; FFmpeg 7
 * gives them to every `scale`. So one that may read other numbers, or resizes RGB, names its own
 * `in_color_matrix`.
 */
export const EM_REC709 = `sws_${CONVERSAO_EXATA}:in_color_matrix=bt709:out_color_matrix=bt709`;

/** On the frames that reach an encoder, since its own options would not survive every muxer. */
export const ROTULO_REC709 = 'setparams=colorspace=bt709:color_primaries=bt709:color_trc=bt709:range=tv';

/** Gives HDV and DVD footage the width at which it is shown; any other picture passes as it is. */
export const EM_PIXELS_QUADRADOS: readonly string[] = [
  `scale=w='if(eq(sar,1),iw,2*round(iw*sar/2))':h=ih:${CONVERSAO_EXATA}`,
  'setsar=1',
];

/** With a fixed number of decimals: exact ties go away from zero, and there is no "-0.000". */
export function decimais(valor: unknown, casas: number, campo = 'valor'): string {
  const texto = finito(valor, campo).toFixed(casas);
  return /^-[0.]+$/.test(texto) ? texto.slice(1) : texto;
}

/** Seconds, as exact as ffmpeg's own clock. */
export const tempo = (segundos: number): string => decimais(segundos, 6);

/** The shortest text that reads back as the same number. */
export function curto(valor: unknown, campo = 'valor'): string {
  return String(finito(valor, campo) + 0);
}

/** The nearest even number of pixels, halves upward, never below 2. */
export function par(lado: number): number {
  return Math.max(2, Math.round(lado / 2) * 2);
}

/** "#RRGGBB" or a plain colour name, with an optional opacity ("#FFFFFF@0.5"), as FFmpeg reads it. */
export function corFF(valor: unknown, campo = 'cor'): string {
  const texto = String(valor).trim();
  const partes = /^(?:#|0x)?([0-9a-f]{6}(?:[0-9a-f]{2})?)(@[0-9.]+)?$/i.exec(texto);
  if (partes) return `0x${partes[1]}${partes[2] ?? ''}`;
  if (/^[a-z]+(@[0-9.]+)?$/i.test(texto)) return texto;
  throw new Error(`${campo}=${JSON.stringify(valor)} não é uma cor — use "#RRGGBB", ex. "#FFFFFF"`);
}

/** One line of a graph: `[a][b]filter,filter[c]`. Labels come from places in the graph, never from ids. */
export function linha(
  entradas: readonly string[],
  filtros: readonly string[],
  saidas: readonly string[],
): string {
  const rotulos = (nomes: readonly string[]): string => nomes.map((nome) => `[${nome}]`).join('');
  return rotulos(entradas) + filtros.join(',') + rotulos(saidas);
}

/** A piece of an expression that is valid while the variable stays below `ate`. */
export type Trecho = { ate: string; valor: string };

/** An expression in pieces: each `valor` while `variavel` is below its `ate`, then `depois`. */
export function porTrechos(variavel: string, trechos: readonly Trecho[], depois: string): string {
  const se = (ate: string, antes: string, resto: string): string =>
    `if(lt(${variavel},${ate}),${antes},${resto})`;
  if (trechos.length <= 32)
    return trechos.reduceRight((resto, { ate, valor }) => se(ate, valor, resto), depois);
  // FFmpeg refuses an expression that is nested about 95 deep, so a long list forks in the middle.
  const corte = trechos.length >> 1;
  const { ate, valor } = trechos[corte]!;
  const antes = porTrechos(variavel, trechos.slice(0, corte), valor);
  return se(ate, antes, porTrechos(variavel, trechos.slice(corte + 1), depois));
}

/** A project's number as a finite number; numeric text counts. Anything else is refused by name. */
export function finito(valor: unknown, campo: string): number {
  const numero = typeof valor === 'string' && valor.trim() ? Number(valor) : valor;
  if (typeof numero === 'number' && Number.isFinite(numero)) return numero;
  throw new Error(`${campo}=${JSON.stringify(valor)} não é um número`);
}
