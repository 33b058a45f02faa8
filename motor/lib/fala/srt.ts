// Captions as SRT text, the form that players, sites and other editors exchange.

import { open } from 'node:fs/promises';
import { setImmediate } from 'node:timers/promises';
import type { RespostaSrtLido } from '../../../comum/api.ts';
import { arredondar, numero } from '../../../comum/numeros.ts';
import { BRANCOS } from '../../../comum/palavras.ts';
import { ehRegistro, escrito } from '../../../comum/registro.ts';

/**
 * The cards that have a text and a length, in the order given. The others are `puladas`: they leave no
 * gap in the numbers.
 */
export function gerar(cartelas: unknown): { texto: string; quantas: number; puladas: number } {
  const todas: unknown[] = Array.isArray(cartelas) ? cartelas : [];
  const blocos = todas.flatMap((cartela) => blocoDe(cartela) ?? []);
  return {
    texto: blocos.map((bloco, i) => `${i + 1}\n${bloco}\n`).join('\n'),
    quantas: blocos.length,
    puladas: todas.length - blocos.length,
  };
}

/** "00:00:01,000"; hours may take more than two digits. */
export function tempoSrt(segundos: unknown): string {
  // Whole milliseconds first: split before that, 59.9996 s would end in ",1000".
  const ms = Math.max(0, Math.round(numero(segundos) * 1000));
  const campo = (valor: number, casas = 2) => String(Math.floor(valor)).padStart(casas, '0');
  const relogio = [ms / 3_600_000, (ms / 60_000) % 60, (ms / 1000) % 60].map((valor) => campo(valor));
  return `${relogio.join(':')},${campo(ms % 1000, 3)}`;
}

/** Null for a text that is no time of the form "00:00:01,000". */
export function segundos(tempo: string): number | null {
  const [, horas, minutos, inteiros, fracao = ''] =
    /^(\d+):([0-5]\d):([0-5]\d)[.,](\d{1,3})$/.exec(tempo.trim()) ?? [];
  const total = Number(horas) * 3600 + Number(minutos) * 60 + Number(`${inteiros}.${fracao}`);
  return Number.isFinite(total) ? total : null;
}

/** One bad block costs only itself; a text without any good one is refused. */
export async function ler(texto: string): Promise<RespostaSrtLido> {
  const lidas: RespostaSrtLido = { textos: [], ignorados: [] };
  let lidos = 0;
  for (const linhas of blocosDe(texto)) {
    // Others get their turn while a long file is read.
    if (++lidos % 1000 === 0) await setImmediate();
    const lida = lerBloco(linhas);
    if ('motivo' in lida) lidas.ignorados.push(lida);
    else lidas.textos.push(lida);
  }
  const [primeiro] = lidas.ignorados;
  if (lidas.textos.length === 0)
    throw new Error(
      'o arquivo não tem nenhuma legenda válida em formato SRT ' +
        '(esperado: número, linha "00:00:01,000 --> 00:00:03,500" e o texto)' +
        (primeiro ? ` — ${lidas.ignorados.length} bloco(s) recusado(s), o primeiro: ${primeiro.motivo}` : ''),
    );
  return lidas;
}

/** More than a whole day of speech. */
const MAIOR_ARQUIVO_MB = 5;

export async function lerArquivo(caminho: string): Promise<RespostaSrtLido> {
  const aberto = await open(caminho);
  try {
    const megas = (await aberto.stat()).size / 1_000_000;
    if (megas > MAIOR_ARQUIVO_MB)
      throw new Error(
        `o arquivo tem ${Math.ceil(megas)} MB — uma legenda não passa de ${MAIOR_ARQUIVO_MB} MB; ` +
          'confira se é o arquivo certo',
      );
    return await ler(decodificar(await aberto.readFile()));
  } finally {
    await aberto.close();
  }
}

/** Old files name no encoding, and each program wrote the one of its system. */
export function decodificar(bytes: Uint8Array): string {
  const marcada = MARCAS.find(([, marca]) => marca.every((byte, i) => bytes[i] === byte));
  const [codificacao] = marcada ?? [utf16SemMarca(bytes)];
  if (codificacao) return emUnicode(bytes, codificacao);
  const texto = emUnicode(bytes, 'utf-8');
  return texto.includes('\uFFFD') ? doWindows(bytes) : texto;
}

/** A cue without its number, or null for a card that shows nothing. */
function blocoDe(cartela: unknown): string | null {
  if (!ehRegistro(cartela)) return null;
  // A blank line would end the cue for every reader.
  const linhas = escrito(cartela.texto).replaceAll('\r', '').trim().split('\n');
  const texto = linhas.filter((linha) => linha.trim()).join('\n');
  if (!texto || numero(cartela.fim) <= numero(cartela.inicio)) return null;
  return `${tempoSrt(cartela.inicio)} --> ${tempoSrt(cartela.fim)}\n${texto}`;
}

/** Lines between blank ones, without the blanks at their ends. */
function* blocosDe(texto: string): Generator<string[]> {
  let bloco: string[] = [];
  for (const linha of texto.replaceAll('\r', '').split('\n')) {
    if (linha.trim()) {
      bloco.push(linha.trimEnd());
    } else if (bloco.length > 0) {
      yield bloco;
      bloco = [];
    }
  }
  if (bloco.length > 0) yield bloco;
}

type Legenda = RespostaSrtLido['textos'][number];
type Ignorado = RespostaSrtLido['ignorados'][number];

function lerBloco(linhas: readonly string[]): Legenda | Ignorado {
  const onde = linhas.findIndex((linha) => linha.includes('-->'));
  const tempos = linhas[onde];
  if (tempos === undefined) return recusar(linhas.slice(0, 2).join(' / '), 'sem linha de tempo (-->)');
  const [antes = '', depois = ''] = tempos.split('-->');
  const inicio = segundos(antes);
  // Some programs write places or settings after the end time.
  const fim = segundos(depois.trim().replace(/\s.*/, ''));
  if (inicio === null || fim === null) return recusar(tempos, 'tempo malformado');
  if (fim <= inicio) return recusar(tempos, 'o fim não vem depois do início');
  const escritas = semMarcacao(linhas.slice(onde + 1).join('\n'));
  const texto = escritas.join(' ');
  if (!texto) return recusar(tempos, 'bloco sem texto');
  return {
    texto,
    inicio: arredondar(inicio, 3),
    fim: arredondar(fim, 3),
    ...(escritas.length > 1 && { linhas: escritas }),
  };
}

function recusar(bloco: string, motivo: string): Ignorado {
  return { bloco: bloco.slice(0, 50), motivo };
}

/** Line by line, without those that show nothing. */
function semMarcacao(texto: string): string[] {
  const semSinais = semEntre(semEntre(texto, '>', /<[^>]*>/g), '}', /\{\\[^}]*\}/g);
  const linhas = comLetras(semSinais.replaceAll('\\N', '\n')).split('\n');
  return linhas.map((linha) => linha.replace(BRANCOS, ' ').trim()).filter(Boolean);
}

/** Without the tags that end with this sign. Behind the last one none can: looking there, from each beginning anew, may take minutes. */
function semEntre(texto: string, sinal: string, marcas: RegExp): string {
  const fim = texto.lastIndexOf(sinal) + 1;
  return texto.slice(0, fim).replace(marcas, '') + texto.slice(fim);
}

const ESCRITAS = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['#39', "'"],
  ['nbsp', '\u00a0'],
]);

/** Sites write some signs as a page of theirs would. */
function comLetras(texto: string): string {
  return texto.replace(/&(#?\w+);/g, (escrita, nome: string) => ESCRITAS.get(nome) ?? escrita);
}

const MARCAS = [
  ['utf-16le', [0xff, 0xfe]],
  ['utf-16be', [0xfe, 0xff]],
  ['utf-8', [0xef, 0xbb, 0xbf]],
] as const;

/** Western text leaves every second byte at zero. */
function utf16SemMarca(bytes: Uint8Array): 'utf-16le' | 'utf-16be' | null {
  const amostra = bytes.subarray(0, 400);
  const zeros = (resto: number) => amostra.filter((byte, i) => byte === 0 && i % 2 === resto).length;
  if (amostra.length <= 8) return null;
  if (zeros(1) > amostra.length / 4) return 'utf-16le';
  return zeros(0) > amostra.length / 4 ? 'utf-16be' : null;
}

/** Without the mark. */
function emUnicode(bytes: Uint8Array, codificacao: string): string {
  // A cut-off last letter would leave a mark of its own.
  const inteiros = codificacao === 'utf-8' ? bytes.length : bytes.length - (bytes.length % 2);
  return new TextDecoder(codificacao).decode(bytes.subarray(0, inteiros));
}

/** Latin-1, with the quotes and dashes that Windows put where that has none. */
function doWindows(bytes: Uint8Array): string {
  const texto = Buffer.from(bytes).toString('latin1');
  // Node's own decoder of this name leaves them out in some versions.
  return texto.replace(/[\x80-\x9f]/g, (letra) => DO_WINDOWS[letra.charCodeAt(0) - 0x80] ?? letra);
}

const DO_WINDOWS = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';
