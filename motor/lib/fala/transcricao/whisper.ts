// Reads what whisper-cli writes. Its tokens are pieces of words, cut wherever its vocabulary cuts them: a
// letter outside English may begin in one token and end in the next, and the file is then no valid UTF-8.

import { numero } from '../../../../comum/numeros.ts';
import { escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';

/** With whisper's own names. Times count from the file's start. */
export type Token = {
  /** A new word begins with a blank. */
  text: string;
  /** Milliseconds. */
  offsets: { from: number; to: number };
  /** When it is said, in hundredths of a second; negative when whisper couldn't tell. */
  t_dtw: number;
  /** How sure whisper is, from 0 to 1. */
  p: number;
};

export type Segmento = { tokens: readonly Token[] };

export type SaidaDoWhisper = {
  /** The language heard. */
  idioma: string | null;
  /** See `Registro`. */
  certezaDoIdioma: number;
  segmentos: Segmento[];
  /** Of every token as it was written. */
  tokens: { p: number }[];
};

/** `inicio` is the second of the file at which the sound given to whisper begins, `stderr` what it has logged. */
export function lerSaida(json: Buffer, inicio = 0, stderr = ''): SaidaDoWhisper {
  // One character for each byte, so that nothing is lost before the letters are whole again. Line breaks
  // inside a text are written as they are, which JSON forbids.
  // biome-ignore lint/suspicious/noControlCharactersInRegex: those are the ones to replace.
  const bruto = registro(JSON.parse(json.toString('latin1').replace(/[\x00-\x1f]/g, ' ')));
  const segmentos = registros(bruto.transcription).map(({ tokens }) =>
    registros(tokens).map((token) => lerToken(token, inicio)),
  );
  return {
    idioma: escrito(registro(bruto.result).language) || null,
    certezaDoIdioma: lerCerteza(stderr),
    segmentos: segmentos.map((tokens) => ({ tokens: juntarLetras(tokens) })),
    tokens: segmentos.flat().map(({ p }) => ({ p })),
  };
}

/** How sure whisper is of the language that it has found out, from 0 to 1. A build that doesn't log it counts as sure. */
function lerCerteza(stderr: string): number {
  const [, idioma, p = 1] = /auto-detected language: (\w+) \(p = ([\d.]+)\)/.exec(stderr) ?? [];
  // Nobody speaks Latin: whisper takes Portuguese and Italian for it, now and then without a doubt.
  return idioma === 'la' ? 0 : Number(p);
}

/**
 * What the program complains of, without its log: in every run that names the model, its parts and its options, as complaints
 * about them do.
 */
export function soQueixas(stderr: string): string {
  return stderr.replace(/^(main|\w+_\w+): .*\n?/gm, '');
}

function lerToken({ text, offsets, t_dtw, p }: Registro, inicio: number): Token {
  const { from, to } = registro(offsets);
  const ms = Math.round(inicio * 1000);
  const instante = numero(t_dtw, -1);
  return {
    text: escrito(text),
    offsets: { from: numero(from) + ms, to: numero(to) + ms },
    t_dtw: instante < 0 ? -1 : instante + Math.round(ms / 10),
    p: numero(p),
  };
}

/** Makes one token of those that share a letter, and text of the bytes. */
function juntarLetras(tokens: readonly Token[]): Token[] {
  const inteiros: Token[] = [];
  for (const token of tokens) {
    const anterior = inteiros.at(-1);
    if (anterior && faltaLetra(anterior.text) && /^[\x80-\xbf]/.test(token.text)) {
      anterior.text += token.text;
      anterior.offsets.to = token.offsets.to;
      anterior.t_dtw = token.t_dtw;
    } else inteiros.push(token);
  }
  return inteiros.map((token) => ({ ...token, text: decodificar(token.text) }));
}

/** Do the bytes end inside a letter? */
function faltaLetra(bytes: string): boolean {
  const [ultima] = /[\xc0-\xf7][\x80-\xbf]*$/.exec(bytes) ?? [];
  if (!ultima) return false;
  const primeiro = ultima.charCodeAt(0);
  return ultima.length < (primeiro >= 0xf0 ? 4 : primeiro >= 0xe0 ? 3 : 2);
}

function decodificar(bytes: string): string {
  // Whisper also makes up bytes that belong to no letter.
  return Buffer.from(bytes, 'latin1').toString('utf8').replaceAll('\ufffd', '');
}
