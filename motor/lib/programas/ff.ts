// The one door to ffmpeg and ffprobe: filters are translated for the present build, a photo in tiles is read
// whole, a file that points at other files is unreadable, and no probe can hang on a stalled disk.

import { type ChildProcess, spawn as iniciar, type SpawnOptions } from 'node:child_process';
import { basename, resolve } from 'node:path';
import { numero } from '../../../comum/numeros.ts';
import { bin } from '../sistema/plataforma.ts';
import {
  exigirPrograma,
  FalhaDePrograma,
  type Fim,
  type OpcoesDePrograma,
  rodarPrograma,
} from '../sistema/processo.ts';
import { iniciarFilho } from '../sistema/tarefas/filho.ts';
import { sondar } from './capacidades.ts';
import { podePedirTraducao, traduzirArgs } from './compat-filtros.ts';
import { comFotosInteiras } from './foto-inteira.ts';
import { vigiarFontes } from './leitura.ts';
import { protegerEntradas, SO_MIDIA } from './so-midia.ts';

type EmBytes = OpcoesDePrograma & { encoding: 'buffer' };
type EmTexto = Omit<OpcoesDePrograma, 'encoding'>;

/** How ffprobe writes its answer: as JSON, as a line of values for each stream, or as lines of name=value. */
const ESCRITAS = { json: 'json', valores: 'csv=p=0', pares: 'default=nw=1' };

/** What ffmpeg says when it could not finish its file, whatever its exit status. */
const SAIDA_INCOMPLETA = /^Error (?:writing trailer of|closing file) /m;

/** What ffprobe is asked about a file. */
export type Pergunta = {
  /** As `-show_entries` takes them: 'stream=width,height:format=duration'. */
  campos: string;
  /** As `-select_streams` takes them: 'v:0'. All streams without it. */
  faixas?: string;
  /** As `-read_intervals` takes it: '10%20'. Packets are read from there only. */
  intervalo?: string;
  /** Reads the whole file to count these. */
  contar?: 'frames' | 'packets';
  como: keyof typeof ESCRITAS;
};

/** ffmpeg's standard output; throws `FalhaDePrograma` unless it ends well. */
export function exec(args: readonly string[], opcoes: EmBytes): Promise<Buffer>;
export function exec(args: readonly string[], opcoes?: OpcoesDePrograma): Promise<string>;
export async function exec(args: readonly string[], opcoes?: OpcoesDePrograma): Promise<string | Buffer> {
  const fim = await rodar(args, opcoes);
  if (fim.error || fim.status !== 0) throw new FalhaDePrograma(bin('ffmpeg'), fim);
  return fim.stdout;
}

/** How ffmpeg ended; never throws for the program's own failure. */
export function rodar(args: readonly string[], opcoes: EmBytes): Promise<Fim<Buffer>>;
export function rodar(args: readonly string[], opcoes?: OpcoesDePrograma): Promise<Fim>;
export async function rodar(
  args: readonly string[],
  opcoes?: OpcoesDePrograma,
): Promise<Fim<string | Buffer>> {
  const { prontos, conferirFontes } = await preparar(args);
  const fim = await rodarPrograma(bin('ffmpeg'), prontos, opcoes);
  if (fim.status !== 0 || fim.error) return fim;
  // FFmpeg 5 exits with 0 when the disk fills during its last writes, and leaves a file that can't be played.
  if (SAIDA_INCOMPLETA.test(fim.stderr)) return { ...fim, status: 1 };
  const falha = await conferirFontes(fim.stderr);
  return falha ? { ...fim, status: 1, stderr: `${fim.stderr}\n${falha.message}`, error: falha } : fim;
}

/** ffmpeg as a running child. */
export async function spawn(args: readonly string[], opcoes: SpawnOptions = {}): Promise<ChildProcess> {
  const { prontos, conferirFontes } = await preparar(args);
  const filho = iniciar(bin('ffmpeg'), prontos, { windowsHide: true, ...opcoes });
  conferencias.set(filho, conferirFontes);
  // Without a listener, a program that can't start would end the engine. 'close' follows in any case.
  filho.on('error', () => {});
  return filho;
}

/** ffmpeg as a running child in a process group of its own, as `iniciarFilho` starts it. */
export async function spawnEmGrupo(args: readonly string[], opcoes: SpawnOptions): Promise<ChildProcess> {
  const { prontos, conferirFontes } = await preparar(args);
  const filho = iniciarFilho(bin('ffmpeg'), prontos, opcoes);
  conferencias.set(filho, conferirFontes);
  return filho;
}

const conferencias = new WeakMap<ChildProcess, Awaited<ReturnType<typeof vigiarFontes>>>();
const LETRAS_DA_QUEIXA = 20_000;

/** How a child ends, by the measure of `rodar`; any other program by its exit status. To be asked at its start. */
export function fimDe(filho: ChildProcess): Promise<{ falhou: boolean; queixa: string }> {
  let queixa = '';
  const anotar = (texto: string): void => {
    queixa = (queixa + texto).slice(-LETRAS_DA_QUEIXA);
  };
  filho.stderr?.setEncoding('utf8').on('data', anotar);
  filho.on('error', ({ message }) => anotar(message));
  return new Promise((resolver) =>
    filho.on('close', async (codigo) => {
      const falhou = codigo !== 0 || SAIDA_INCOMPLETA.test(queixa);
      const falha = falhou ? null : await conferencias.get(filho)?.(queixa);
      resolver({ falhou: falhou || Boolean(falha), queixa: falha?.message ?? queixa });
    }),
  );
}

/** The command as this build takes it, and the check of its sources, as `vigiarFontes` gives it. */
async function preparar(
  pedidos: readonly string[],
): Promise<{ prontos: string[]; conferirFontes: Awaited<ReturnType<typeof vigiarFontes>> }> {
  const args = await comFotosInteiras(pedidos);
  const conferirFontes = await vigiarFontes(args);
  // Asking what the build can do starts ffmpeg several times, and few commands depend on the answer.
  if (podePedirTraducao(args)) await sondar();
  return { prontos: await protegerEntradas(traduzirArgs(args), ehMidia), conferirFontes };
}

async function ehMidia(arquivo: string): Promise<boolean> {
  return (await probeSpawn(arquivo, { campos: 'format=format_name', como: 'valores' })).status === 0;
}

/** ffprobe's standard output; throws `FalhaDePrograma` unless it ends well. */
export async function probe(arquivo: string, pergunta: Pergunta, opcoes?: EmTexto): Promise<string> {
  return (await exigirPrograma(bin('ffprobe'), argumentosDoProbe(arquivo, pergunta), comTeto(opcoes))).stdout;
}

/** How ffprobe ended; never throws for the program's own failure. */
export function probeSpawn(arquivo: string, pergunta: Pergunta, opcoes?: EmTexto): Promise<Fim> {
  return rodarPrograma(bin('ffprobe'), argumentosDoProbe(arquivo, pergunta), comTeto(opcoes));
}

function argumentosDoProbe(arquivo: string, { campos, faixas, intervalo, contar, como }: Pergunta): string[] {
  return [
    ...['-v', 'error', '-show_entries', campos, '-of', ESCRITAS[como]],
    ...(faixas ? ['-select_streams', faixas] : []),
    ...(intervalo ? ['-read_intervals', intervalo] : []),
    ...(contar ? [`-count_${contar}`] : []),
    ...semSequencia(arquivo),
    ...SO_MIDIA,
    // The path is made absolute, so that no name is taken for an option or an address.
    resolve(arquivo),
  ];
}

/** The options, before an input, that keep an image named like "100%d.png" from being read as a sequence. */
export function semSequencia(arquivo: string): string[] {
  return /%.*\.(?:png|jpe?g|webp|bmp|tiff?|dpx|exr|tga)$/is.test(resolve(arquivo))
    ? ['-f', 'image2', '-pattern_type', 'none']
    : [];
}

function comTeto(opcoes?: EmTexto): EmTexto {
  return { timeout: timeoutDoProbe(), killSignal: 'SIGKILL', ...opcoes };
}

/** Milliseconds that a probe may take. */
export function timeoutDoProbe(): number {
  const pedido = Number(process.env.QB_PROBE_TIMEOUT_MS);
  return Number.isInteger(pedido) && pedido > 0 ? pedido : 15_000;
}

/**
 * Whether a probe was late, was killed or never began, by its failure. That tells nothing about the file. One that ends just as
 * it is being killed has an exit status all the same.
 */
export function ficouSemResposta(erro: unknown): erro is FalhaDePrograma {
  return erro instanceof FalhaDePrograma && (erro.status === null || erro.code === 'ETIMEDOUT');
}

/** A probe that gave no answer. A sentence for the person. */
export class SondaInterrompida extends Error {}

/** To call with the failure of a probe: throws when the file isn't to blame. */
export function exigirResposta(erro: unknown, arquivo: string): void {
  if (!ficouSemResposta(erro)) return;
  const base = basename(arquivo);
  throw new SondaInterrompida(
    erro.code === 'ETIMEDOUT'
      ? `a leitura de "${base}" passou do tempo limite (${timeoutDoProbe() / 1000} s) — o disco está lento ou o ` +
          'computador está muito ocupado. Tente de novo.'
      : `a leitura de "${base}" foi interrompida (${erro.code ?? erro.signal}) — o computador pode estar sem ` +
          'memória. Feche outros programas e tente de novo.',
  );
}

/** Of a stream as ffprobe tells it: "30000/1001", or "0/0" for a rate that it doesn't know. 0 without any. */
export function quadrosPorSegundo(faixa: { avg_frame_rate?: unknown; r_frame_rate?: unknown }): number {
  const taxa = (fracao: unknown): number => {
    const [quadros, segundos] = String(fracao).split('/');
    return numero(numero(quadros) / numero(segundos));
  };
  return taxa(faixa.avg_frame_rate) || taxa(faixa.r_frame_rate);
}
