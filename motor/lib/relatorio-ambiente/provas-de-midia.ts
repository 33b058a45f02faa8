// The probes that make and read pictures, all in paths with blanks and accents.

import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { DO_SISTEMA, padroes } from '../letras/fontes.ts';
import { FFMPEG } from '../letras/texto-ff.ts';
import { argumentosProxy } from '../mesa/proxy/argumentos.ts';
import { encoderDe } from '../programas/codecs.ts';
import { ampliar, disponivel, modelosDisponiveis } from '../programas/neural.ts';
import { existe, tamanhoDe } from '../sistema/existe.ts';
import { bin, caminhoParaFiltro } from '../sistema/plataforma.ts';
import { anonimizar } from './anonimo.ts';
import { reprovar, type Veredito } from './provar.ts';
import { type Execucao, rodar } from './rodar.ts';

/**
 * `gerarVideo` writes it; `lerDuracao` and `gerarProxy` read it and fail without it.
 */
const AMOSTRA = 'amostra çã.mp4';
const LUT = 'lut çã.cube';
/**
 * A cube of two points a side, hence eight rows, with red changing fastest. Each corner maps to
 * itself, so the filter leaves colours as they are and only the reading of the file is tested.
 */
const IDENTIDADE = 'LUT_3D_SIZE 2\n0 0 0\n1 0 0\n0 1 0\n1 1 0\n0 0 1\n1 0 1\n0 1 1\n1 1 1\n';

export async function gerarVideo(pasta: string): Promise<Veredito> {
  // Without an H.264 encoder the later probes still get a video, and the detail names the encoder
  // that made it.
  const encoder = (await encoderDe('h264')) ?? 'mpeg4';
  const video = join(pasta, AMOSTRA);
  const fim = await ffmpeg([
    ...['-f', 'lavfi', '-i', 'testsrc2=s=640x360:r=30:d=1', '-f', 'lavfi', '-i', 'sine=d=1'],
    ...['-c:v', encoder, '-b:v', '1M', '-c:a', 'aac', '-shortest', video],
  ]);
  // The exit status alone isn't trusted: the file must also be there under its accented name.
  return cronometrado(fim.status === 0 && (await existe(video)), `encoder ${encoder}`, fim);
}

export async function lerDuracao(pasta: string): Promise<Veredito> {
  const pergunta = ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0'];
  const { saida, erro } = await rodar(bin('ffprobe'), [...pergunta, join(pasta, AMOSTRA)]);
  // The output also holds standard error, so a complaint makes this NaN and an empty answer makes
  // it 0. Both fail the range below, while `1.000000` with its line break passes as 1.
  const duracao = Number(saida);
  return { ok: duracao > 0.8 && duracao < 1.3, detalhe: `duração ${saida.trim() || erro}` };
}

export async function gerarProxy(pasta: string): Promise<Veredito> {
  const saida = join(pasta, 'proxy.mp4');
  const args = argumentosProxy({ entrada: join(pasta, AMOSTRA), saida, encoder: await encoderDe('h264') });
  const fim = await rodar(bin('ffmpeg'), args);
  // A file of 1000 bytes or less doesn't count as a video, even if ffmpeg ended with 0.
  const ok = fim.status === 0 && (await tamanhoDe(saida)) > 1000;
  return cronometrado(ok, `${args.includes('-hwaccel') ? 'com' : 'sem'} -hwaccel`, fim);
}

export async function medirTexto(): Promise<Veredito> {
  // Without a font there is nothing to measure. The probe then fails and names the first three
  // places searched.
  const [fonte] = padroes();
  if (!fonte) {
    const candidatas = DO_SISTEMA.slice(0, 3).map(([, caminho]) => anonimizar(caminho));
    return { ok: false, detalhe: `nenhuma fonte do sistema encontrada em ${JSON.stringify(candidatas)}` };
  }
  // The second phrase holds a colon, a comma, a percent sign and a backslash, which mean something
  // in ffmpeg's filter syntax. Every width must exceed 20, so a phrase that measures as nothing
  // fails the probe.
  const frases = ['Não é possível', 'R$ 20:30, 50% \\ off'];
  const larguras = await Promise.all(frases.map((frase) => FFMPEG.larguraDe(fonte, 40, frase)));
  return {
    ok: larguras.every((largura) => largura > 20),
    detalhe: `fonte ${basename(fonte)} · larguras ${larguras.join(',')}`,
  };
}

/**
 * Leaves the table in the folder, where `filtrarSemEscape` uses it again. Run the other way round,
 * that probe would report a broken form only because the file was missing.
 */
export async function filtrarComEscape(pasta: string): Promise<Veredito> {
  const lut = join(pasta, LUT);
  await writeFile(lut, IDENTIDADE);
  const escapado = caminhoParaFiltro(lut);
  const fim = await aplicarLut(escapado);
  return fim.status === 0
    ? { ok: true, detalhe: `escape: ${escapado}` }
    : { ok: false, detalhe: queixa(fim, 220) };
}

/** Never fails, since either outcome is right for some system: the report only tells which it was. */
export async function filtrarSemEscape(pasta: string): Promise<Veredito> {
  // The same filter and file as before, with the path merely put in quotes, so a different outcome
  // comes from the way the path is written.
  const { status } = await aplicarLut(`'${join(pasta, LUT)}'`);
  const detalhe =
    status === 0
      ? 'a forma antiga FUNCIONA nesta máquina'
      : 'a forma antiga QUEBRA aqui (esperado no Windows) — Plat.caminhoParaFiltro é indispensável';
  return { ok: true, detalhe };
}

/**
 * Makes one small picture, enlarges it with the first model found and looks at what came out. The
 * folders are new in each run, since `mkdir` here would reject one that exists.
 */
export async function ampliarUmQuadro(pasta: string): Promise<Veredito> {
  // The installer brings some models only.
  const [modelo] = Object.values(modelosDisponiveis());
  if (!disponivel() || !modelo)
    return { ok: false, detalhe: 'Neural.disponivel() = falso (binário ou modelos ausentes)' };
  const entrada = join(pasta, 'neural-in');
  const saida = join(pasta, 'neural-out');
  await mkdir(entrada);
  await ffmpeg(['-f', 'lavfi', '-i', 'testsrc2=s=64x64:d=1', '-frames:v', '1', join(entrada, 'q.png')]);
  // Taken after the test picture is made, so that the reported time covers the enlargement alone.
  const inicio = Date.now();
  try {
    await ampliar(entrada, saida, modelo, { spawn: { timeout: 120_000 } });
  } catch (erro) {
    // Only the enlargement ends here. An error in any other step reaches `provar`, which marks it
    // as an exception.
    return reprovar('falhou: ', erro, 240);
  }
  // An empty folder leaves this undefined, which fails the probe even though the program raised no
  // error.
  const [quadro] = await readdir(saida);
  return {
    ok: quadro !== undefined && (await tamanhoDe(join(saida, quadro))) > 500,
    detalhe: `modelo ${modelo} · ${Date.now() - inicio} ms (anote: referência de desempenho do teste 8.2)`,
  };
}

/**
 * Sends a single grey frame through the table and throws the result away: only the exit status
 * matters, and it shows whether ffmpeg could read the path inside the filter.
 */
function aplicarLut(arquivo: string): Promise<Execucao> {
  return ffmpeg([
    ...['-f', 'lavfi', '-i', 'color=c=gray:s=64x64:d=1', '-vf', `lut3d=file=${arquivo}:interp=tetrahedral`],
    ...['-frames:v', '1', '-f', 'null', '-'],
  ]);
}

function ffmpeg(args: readonly string[]): Promise<Execucao> {
  // `-y` keeps ffmpeg from asking before it overwrites a file. At this log level the output holds
  // little but errors, which is what `queixa` quotes.
  return rodar(bin('ffmpeg'), ['-y', '-loglevel', 'error', ...args]);
}

function cronometrado(ok: boolean, como: string, fim: Execucao): Veredito {
  return { ok, detalhe: `${como} · ${fim.ms} ms ${ok ? '' : queixa(fim, 200)}` };
}

/** A program that never started has said nothing itself. */
function queixa({ saida, erro }: Execucao, letras: number): string {
  // Cut from the end, where ffmpeg tells what finally stopped it. The text is already anonymous,
  // so the cut can't hide half a name from the replacement.
  return (saida || erro).slice(-letras);
}
