// Speech recognition for tests: sound that passes for speech, and a whisper-cli that answers what it is told.

import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import type { PalavraCronometrada } from '../comum/projeto/tipos.ts';
import { energiaPorJanela, niveisDoSom } from '../motor/lib/fala/transcricao/fala.ts';
import { janelasDeEscuta } from '../motor/lib/fala/transcricao/ouvir.ts';
import { PAUSA_QUE_SEPARA, transcrever } from '../motor/lib/fala/transcricao.ts';
import { pastaDeModelos } from '../motor/lib/modelos.ts';
import { MAQUINA } from '../motor/lib/sistema/plataforma.ts';
import { midia, pastaDeTeste } from './midia.ts';

/** A WAV in which somebody seems to speak from `de` to `ate` (seconds), and nobody otherwise. */
export function somDeFala(
  segundos: number,
  ...falas: [de: number, ate: number, volume?: number][]
): Promise<string> {
  const quando = falas.map(([de, ate, volume = 1]) => `${volume}*gte(t,${de})*lt(t,${ate})`).join('+') || '0';
  return midia('fala.wav', [
    ...['-f', 'lavfi', '-i', `aevalsrc='0.3*sin(1400*t)*(${quando})':s=16000:d=${segundos}`],
  ]);
}

/**
 * A token as whisper writes it; times in milliseconds, `dtw` in hundredths of a second. Without one, whisper's attention
 * leaves it as it does a word that ends right there.
 */
export type Dito = [texto: string, de: number, ate: number, extras?: { dtw?: number; p?: number }];

export type Resposta =
  | {
      idioma?: string;
      /** How sure it says to be of the language, when it has to find it out. */
      certeza?: number;
      segmentos: Dito[][];
    }
  /** How it fails. */
  | { status: number; stderr: string };

/**
 * Puts a whisper-cli in the place of any other for this process. Each call gets the next answer; the last
 * one serves for all that follow. Gives the arguments of the calls so far.
 */
export function fingirWhisper(...respostas: Resposta[]): () => string[][] {
  const pasta = mkdtempSync(join(pastaDeTeste(), 'whisper-'));
  const programa = join(pasta, 'whisper-cli');
  for (const [i, resposta] of respostas.entries())
    for (const [fim, texto] of Object.entries(paraOPrograma(resposta)))
      writeFileSync(join(pasta, `${i + 1}.${fim}`), texto);
  writeFileSync(programa, programaCom(respostas.length));
  chmodSync(programa, 0o755);
  // As on a machine where none came with the app.
  MAQUINA.existe = (caminho) => !caminho.includes('whisper-cli') && existsSync(caminho);
  process.env.PATH = `${pasta}${delimiter}${process.env.PATH}`;
  const chamadas = join(pasta, 'chamadas');
  return () =>
    existsSync(chamadas)
      ? readFileSync(chamadas, 'utf8')
          .split(FIM_DA_CHAMADA + FIM_DO_ARGUMENTO)
          .slice(0, -1)
          .map((chamada) => chamada.split(FIM_DO_ARGUMENTO).slice(0, -1))
      : [];
}

/** Hears these words in the file, once: the engine finds the reading among the kept ones, and needs no model. */
export async function deixarOuvido(
  arquivo: string,
  palavras: readonly PalavraCronometrada[],
  certeza?: number,
): Promise<void> {
  const modelo = fingirModelo();
  const inicio = await inicioDaEscuta(arquivo);
  fingirWhisper({
    ...(certeza && { certeza }),
    segmentos: [
      palavras.map(({ texto, de, ate }): Dito => [` ${texto}`, (de - inicio) * 1e3, (ate - inicio) * 1e3]),
    ],
  });
  await transcrever(arquivo);
  rmSync(modelo);
}

/** The second of the file from which whisper's times count, where it hears the file in one go. */
export async function inicioDaEscuta(arquivo: string): Promise<number> {
  const janelas = janelasDeEscuta(energiaPorJanela(await niveisDoSom(arquivo)));
  const [unica, outra] = janelas;
  return unica && !outra && unica.de >= PAUSA_QUE_SEPARA ? unica.de : 0;
}

const SEM_O_DO_APP = `
import { existsSync } from 'node:fs';
import { MAQUINA } from '${new URL('../motor/lib/sistema/plataforma.js', import.meta.url)}';
MAQUINA.existe = (caminho) => !caminho.includes('whisper-cli') && existsSync(caminho);`;

/** For the environment of one of our programs, so that it and its children take the whisper-cli on the PATH too. */
export const SEM_WHISPER_DO_APP = {
  NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(SEM_O_DO_APP)}`,
};

/** What ends each argument of a call, and what stands in the place of one after the last. */
const [FIM_DO_ARGUMENTO, FIM_DA_CHAMADA] = ['\x1f', '\x1e'];

/** A shell script, because Node takes far longer to start, and the tests call it hundreds of times. */
const programaCom = (respostas: number): string => `#!/bin/sh
[ "$1" = --help ] && exit
pasta=\${0%/*}
printf '%s${FIM_DO_ARGUMENTO}' "$@" '${FIM_DA_CHAMADA}' >>"$pasta/chamadas"
printf . >>"$pasta/vezes"
read -r vezes <"$pasta/vezes"
vez=\${#vezes}
[ "$vez" -le ${respostas} ] || vez=${respostas}
while [ $# -gt 0 ]; do
  case $1 in
    -of) saida=$2 ;;
    -np) calado=sim ;;
  esac
  shift
done
if [ -e "$pasta/$vez.json" ]; then cat "$pasta/$vez.json" >"$saida.json"; else calado=; fi
# Asked for nothing but results, it logs nothing.
[ "$calado" ] || cat "$pasta/$vez.stderr" >&2
read -r status <"$pasta/$vez.status"
exit "$status"
`;

/** What the program reads for its call of this number, by the ending of the file. */
function paraOPrograma(resposta: Resposta): Record<string, string> {
  if ('status' in resposta) return { stderr: resposta.stderr, status: `${resposta.status}\n` };
  const { idioma = 'pt', certeza, segmentos } = resposta;
  const transcription = segmentos.map((ditos) => ({
    tokens: ditos.map(([text, from, to, { dtw: t_dtw = to / 10 - 7, p = 0.9 } = {}]) => ({
      text,
      offsets: { from, to },
      t_dtw,
      p,
    })),
  }));
  return {
    json: JSON.stringify({ result: { language: idioma }, transcription }),
    stderr: certeza ? `whisper_full_with_state: auto-detected language: ${idioma} (p = ${certeza})\n` : '',
    status: '0\n',
  };
}

/** A file that passes for an installed model, unless it is smaller or marked as something else. */
export function fingirModelo(
  arquivo = join(pastaDeModelos(), 'ggml-base.bin'),
  bytes = 10_000_000,
  marca = 'lmgg',
): string {
  mkdirSync(dirname(arquivo), { recursive: true });
  writeFileSync(arquivo, marca);
  // Without taking that much on disk.
  truncateSync(arquivo, bytes);
  return arquivo;
}
