// Has whisper-cli hear a sound file.

import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { PalavraFalada } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { explicarFalha, type IdDeModelo } from '../../modelos.ts';
import { exec } from '../../programas/ff.ts';
import { argumentoSimples, caminhoSimples } from '../../sistema/pagina-de-codigo.ts';
import { bin, erroDeFilho } from '../../sistema/plataforma.ts';
import { FalhaDePrograma, rodarPrograma } from '../../sistema/processo.ts';
import {
  limitesDoFfmpeg,
  nivelEntre,
  PASSO,
  pisoDeFala,
  RELEVO_DA_FALA,
  segundosDeFala,
  type Trecho,
  trechosDeFala,
} from './fala.ts';
import { foiChute, idiomaDaInterface, segundosFalados, TOMADA_LONGA } from './filme.ts';
import { ditoPorAlguem } from './inventadas.ts';
import { agruparPalavras } from './palavras.ts';
import { situar } from './quando.ts';
import { lerSaida, type SaidaDoWhisper, soQueixas } from './whisper.ts';

/** Seconds. A pause as long as this parts the sound: after a long silence whisper's times drift. */
export const PAUSA_QUE_SEPARA = 2.5;
const MARGEM = 0.25;
/** Seconds by which whisper's own times may reach beyond a word before it counts as trimmed. */
const SOBRA = 0.5;
/** Of a long part, whisper has hardly ever been as sure of a wrong language. */
const SEM_DUVIDA = 0.9;
/** Seconds at the beginning of a part from which whisper finds out its language. */
const ESCUTA_DO_IDIOMA = 30;
/** What whisper passes over: so many seconds of speech without a word, by so many dB louder than the word before them. */
const RESTO = { segundos: 2, acima: 10 };

/** What is heard in one go. */
export function janelasDeEscuta(energia: readonly number[]): Trecho[] {
  const blocos: Trecho[] = [];
  for (const { de, ate } of trechosDeFala(energia)) {
    const ultimo = blocos.at(-1);
    if (ultimo && de - ultimo.ate < PAUSA_QUE_SEPARA - 1e-9) ultimo.ate = ate;
    else blocos.push({ de, ate });
  }
  return blocos.map(({ de, ate }) => ({
    de: arredondar(Math.max(0, de - MARGEM), 3),
    ate: arredondar(Math.min(energia.length / 10, ate + MARGEM), 3),
  }));
}

/** The sound that is heard, and by what. */
export type Escuta = {
  /** For everything that is written meanwhile. */
  pasta: string;
  energia: readonly number[];
  /** The same by fiftieths of a second. */
  niveis: readonly number[];
  /** See `vozPorPasso`. */
  voz: Uint8Array;
  partes: readonly Parte[];
  modelo: IdDeModelo;
  arquivoDoModelo: string;
  /** While it is "auto", the one that whisper detects in a part with words takes its place. */
  idioma: string;
  /** See `Registro`. */
  certezaDoIdioma?: number | undefined;
  idiomaDoFilme?: true | undefined;
  idiomaAchado?: string | undefined;
  /** In which the film's other takes are, if they tell: where whisper only guesses, this one is heard in it. */
  idiomaDosOutros?: string | undefined;
  signal: AbortSignal | undefined;
};

/** A sound file, and the seconds of the whole that it holds. */
type Parte = Trecho & { wav: string };

/** Cuts the parts out: with whisper's own options for a beginning and a length, the times drift again. */
export async function separar(
  wav: string,
  pasta: string,
  janelas: readonly Trecho[],
  signal?: AbortSignal,
): Promise<Parte[]> {
  // Given a long silence before a talk, whisper puts its first word there.
  const comecaTarde = (janelas[0]?.de ?? 0) >= PAUSA_QUE_SEPARA;
  if (janelas.length < 2 && !comecaTarde) return [{ wav, de: 0, ate: Number.POSITIVE_INFINITY }];
  const partes: Parte[] = [];
  for (const [k, { de, ate }] of janelas.entries()) {
    const parte = { wav: join(pasta, `trecho-${k}.wav`), de, ate };
    await cortar(wav, { de, ate }, parte.wav, signal);
    partes.push(parte);
  }
  return partes;
}

async function cortar(wav: string, { de, ate }: Trecho, saida: string, signal?: AbortSignal): Promise<void> {
  const corte = ['-ss', de.toFixed(3), '-t', (ate - de).toFixed(3), '-i', wav, '-c:a', 'pcm_s16le', saida];
  await exec(['-y', '-v', 'error', ...corte], limitesDoFfmpeg(signal));
}

export type Passada = {
  aparadas: number;
  descartadas: number;
  palavras: PalavraFalada[];
  media: number;
  tokens: readonly { p: number }[];
};

/** One hearing of the whole. `prompt` is what whisper takes for said before. */
export async function ouvir(escuta: Escuta, prefixo: string, prompt: string): Promise<Passada> {
  const saidas: SaidaDoWhisper[] = [];
  const ouvirUma = async (k: number, idioma = escuta.idioma): Promise<SaidaDoWhisper> => {
    saidas[k] = await ouvirParte({ ...escuta, idioma }, escuta.partes[k]!, `${prefixo}-${k}`, prompt);
    return saidas[k];
  };
  const faladoEm = (ouvidas: readonly SaidaDoWhisper[]): number => segundosFalados(montar(escuta, ouvidas));
  const ouvirEAcharIdioma = async (k: number): Promise<SaidaDoWhisper> => {
    const saida = await ouvirUma(k);
    const achado = await idiomaTardio(escuta, escuta.partes[k]!, saida, `${prefixo}-${k}`);
    const idioma = achado && idiomaProvavel(escuta, { ...achado, falado: faladoEm([saida]) });
    if (!idioma) return saida;
    const certa = idioma === saida.idioma ? saida : await ouvirUma(k, idioma);
    // What was put in the place of a guess is none of whisper's own findings.
    return Object.assign(certa, { certezaDoIdioma: idioma === achado.idioma ? achado.certezaDoIdioma : 0 });
  };
  // Whisper takes a greeting for any language, so the part with the most speech decides for the others. While it isn't sure, the
  // next long ones are asked too, and the surest decides.
  const falado = escuta.partes.map((parte) => segundosDeFala(escuta.energia, parte));
  const achados: SaidaDoWhisper[] = [];
  const decidir = (maisCerta: SaidaDoWhisper): void => {
    const saida = { ...maisCerta, falado: faladoEm(achados) };
    const idioma = idiomaProvavel(escuta, saida);
    Object.assign(escuta, { idioma, certezaDoIdioma: saida.certezaDoIdioma });
    if (saida.idioma && saida.idioma !== idioma) escuta.idiomaAchado = saida.idioma;
    if (foiChute(saida) && escuta.idiomaDosOutros) escuta.idiomaDoFilme = true;
  };
  for (const k of [...falado.keys()].sort((a, b) => falado[b]! - falado[a]!)) {
    const [melhor] = achados;
    if (melhor && (melhor.certezaDoIdioma >= SEM_DUVIDA || falado[k]! < TOMADA_LONGA)) decidir(melhor);
    const saida = escuta.idioma === 'auto' ? await ouvirEAcharIdioma(k) : await ouvirUma(k);
    // A song without words has none.
    if (escuta.idioma !== 'auto' || !saida.idioma || !montar(escuta, [saida]).palavras.length) continue;
    achados.push(saida);
    achados.sort((a, b) => b.certezaDoIdioma - a.certezaDoIdioma);
  }
  if (escuta.idioma === 'auto' && achados[0]) decidir(achados[0]);
  for (const errado of achados.filter(({ idioma }) => idioma !== escuta.idioma))
    await ouvirUma(saidas.indexOf(errado));
  for (const [k, parte] of escuta.partes.entries())
    await ouvirRestos(escuta, parte, saidas[k]!, `${prefixo}-${k}`, prompt);
  const tokens = saidas.flatMap((saida) => saida.tokens);
  const certezas = tokens.map(({ p }) => p).filter((p) => p > 0);
  return {
    ...montar(escuta, saidas),
    media: certezas.length ? certezas.reduce((soma, p) => soma + p, 0) / certezas.length : 0,
    tokens,
  };
}

type IdiomaOuvido = Pick<SaidaDoWhisper, 'idioma' | 'certezaDoIdioma'>;

/**
 * Whisper finds out the language from a part's first 30 seconds, also where nobody speaks in them: it then translates the talk
 * into English, or hears no word of it. The language is asked for again where the words begin, and without any it is taken to be
 * the interface's. Null where whisper has heard it from speech.
 */
async function idiomaTardio(
  escuta: Escuta,
  parte: Parte,
  ouvida: SaidaDoWhisper,
  nome: string,
): Promise<IdiomaOuvido | null> {
  if (ouvida.certezaDoIdioma >= SEM_DUVIDA) return null;
  const fim = Math.min(parte.ate, escuta.energia.length / 10);
  const [primeira] = montar(escuta, [ouvida]).palavras;
  const de = primeira?.de ?? fim;
  if (de - parte.de < ESCUTA_DO_IDIOMA) return null;
  if (primeira)
    return ouvirTrecho(escuta, parte, { de, ate: Math.min(fim, de + ESCUTA_DO_IDIOMA) }, `${nome}-idioma`);
  // In a street or a tune without a voice, no language brings words.
  const voz = escuta.voz.subarray(parte.de / PASSO, fim / PASSO);
  if (!voz.some((relevo) => relevo >= RELEVO_DA_FALA)) return null;
  return { idioma: idiomaDaInterface(), certezaDoIdioma: 0 };
}

/** Hears some seconds of a part by themselves. */
async function ouvirTrecho(
  escuta: Escuta,
  parte: Parte,
  { de, ate }: Trecho,
  nome: string,
  prompt = '',
): Promise<SaidaDoWhisper> {
  const wav = join(escuta.pasta, `${nome}.wav`);
  await cortar(parte.wav, { de: de - parte.de, ate: ate - parte.de }, wav, escuta.signal);
  return ouvirParte(escuta, { wav, de, ate }, nome, prompt);
}

/**
 * Where a faint voice speaks before a loud one, as on a microphone that one of two people wears, whisper sometimes passes over the
 * loud one. That is then heard as a part of its own, and added to `ouvida`.
 */
async function ouvirRestos(
  escuta: Escuta,
  parte: Parte,
  ouvida: SaidaDoWhisper,
  nome: string,
  prompt: string,
): Promise<void> {
  for (const [i, { de, ate }] of restosDe(escuta, parte, ouvida).entries()) {
    const { segmentos, tokens } = await ouvirTrecho(escuta, parte, { de, ate }, `${nome}-${i}`, prompt);
    // Whisper's own times may be off by a second, so the middle of the gap tells best what comes after it.
    const meio = ((de + ate) / 2) * 1000;
    const depois = ouvida.segmentos.findIndex(({ tokens: [token] }) => token && token.offsets.from > meio);
    ouvida.segmentos.splice(depois < 0 ? ouvida.segmentos.length : depois, 0, ...segmentos);
    ouvida.tokens.push(...tokens);
  }
}

/** The gaps between the words, and behind the last one, in which whisper has passed over speech. */
function restosDe(escuta: Escuta, parte: Parte, ouvida: SaidaDoWhisper): Trecho[] {
  const { energia } = escuta;
  const { palavras } = montar(escuta, [ouvida]);
  return palavras
    .map(({ ate, nivel }, i) => ({
      de: ate,
      ate: palavras[i + 1]?.de ?? Math.min(parte.ate, energia.length / 10),
      nivel,
    }))
    .filter(({ de, ate }) => ate - de >= RESTO.segundos)
    .filter(({ nivel, ...resto }) => {
      const piso = Math.max(pisoDeFala(energia), nivel + RESTO.acima);
      return segundosDeFala(energia, resto, { piso }) >= RESTO.segundos;
    });
}

/** In the place of a mere guess, what the film's other takes tell. Without any, English and the interface's language are likelier. */
function idiomaProvavel(
  { idiomaDosOutros }: Escuta,
  saida: IdiomaOuvido & { falado: number },
): string | null {
  if (!foiChute(saida)) return saida.idioma;
  if (idiomaDosOutros) return idiomaDosOutros;
  return saida.idioma === 'en' ? saida.idioma : (idiomaDaInterface() ?? saida.idioma);
}

function montar({ niveis, voz }: Escuta, saidas: readonly SaidaDoWhisper[]) {
  const segmentos = saidas.flatMap((saida) => saida.segmentos);
  const ouvidas = agruparPalavras(segmentos.filter((segmento) => ditoPorAlguem(segmento, voz)));
  const palavras = situar(ouvidas, voz).map((palavra) => ({
    ...palavra,
    nivel: nivelEntre(niveis, palavra),
  }));
  const sobrava = ({ de, ate }: Trecho, i: number): boolean =>
    Math.max(de - ouvidas[i]!.de, ouvidas[i]!.ate - ate) > SOBRA;
  return {
    palavras,
    aparadas: palavras.filter(sobrava).length,
    descartadas: agruparPalavras(segmentos).length - palavras.length,
  };
}

async function ouvirParte(
  escuta: Escuta,
  { wav, de }: Parte,
  saida: string,
  prompt: string,
): Promise<SaidaDoWhisper> {
  const { pasta, modelo, arquivoDoModelo, idioma, signal } = escuta;
  // On Windows it finds no path with accents, so it runs where its files are.
  const args = [
    ...['-m', await caminhoSimples(arquivoDoModelo, pasta), '-f', basename(wav), '-l', idioma],
    ...['-ml', '0', '-sow', '-ojf', '-of', saida],
    // Only its log tells how sure it is of a language that it finds out.
    ...(idioma === 'auto' ? [] : ['-np']),
    // Without the blank that begins all of whisper's own text, the first word would stick to the one before.
    ...(prompt ? ['--prompt', await argumentoSimples(` ${prompt}`)] : []),
  ];
  const limites = {
    cwd: pasta,
    timeout: 1_800_000,
    killSignal: 'SIGKILL',
    ...(signal && { signal }),
  } as const;
  const rodar = async (opcoes: readonly string[]): Promise<string> => {
    const programa = bin('whisper-cli');
    const fim = await rodarPrograma(programa, opcoes, limites);
    if (!fim.error && fim.status === 0) return fim.stderr;
    throw new FalhaDePrograma(programa, { ...fim, stderr: soQueixas(fim.stderr) });
  };
  // The times of its attention are the better ones; they need a plainer, slower way of computing it.
  const dtw = process.env.QB_SEM_DTW ? [] : ['--dtw', modelo, '-nfa'];
  let stderr: string;
  try {
    stderr = await rodar([...args, ...dtw]).catch((erro) => {
      if (!dtw.length || !recusouDtw(erro)) throw erro;
      return rodar(args);
    });
  } catch (erro) {
    if (erro instanceof FalhaDePrograma && erro.code === 'ETIMEDOUT')
      throw new Error(
        'a transcrição passou de 30 minutos num trecho e foi interrompida — tente um modelo menor (tiny/base) ou um trecho mais curto do vídeo',
      );
    throw explicarFalha(erroDeFilho(erro, 'whisper-cli'), modelo, arquivoDoModelo);
  }
  // For sound that it can't read, whisper-cli reports success and writes nothing.
  const json = await readFile(join(pasta, `${saida}.json`)).catch(() => {
    throw new Error('o whisper-cli terminou sem escrever a transcrição — tente de novo');
  });
  return lerSaida(json, de, stderr);
}

/** A build may not know the option, or not this model's preset for it. */
function recusouDtw(erro: unknown): boolean {
  if (!(erro instanceof FalhaDePrograma)) return false;
  return /dtw|unknown argument|invalid|not supported/i.test(erro.stderr || erro.message);
}
