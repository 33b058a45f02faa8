// Makes one edit proxy: small, with its index at the front and key frames close together, so that the page
// plays it at once and scrubs through it without waiting.

import type { ChildProcess } from 'node:child_process';
import { stat } from 'node:fs/promises';
import { constants, setPriority } from 'node:os';
import { basename, join } from 'node:path';
import { AAC, encoderDe } from '../../programas/codecs.ts';
import { coresDaFoto } from '../../programas/cores-da-foto.ts';
import { fimDe, SondaInterrompida, spawnEmGrupo } from '../../programas/ff.ts';
import { semPacotesVazios } from '../../programas/som.ts';
import { furosDe, type InfoDeMidia, sondar } from '../../programas/sonda.ts';
import { temTransparencia } from '../../programas/transparencia.ts';
import { lerConfig } from '../../sistema/config.ts';
import { existe } from '../../sistema/existe.ts';
import { linhasDe } from '../../sistema/linhas.ts';
import { novoLixo } from '../../sistema/lixo.ts';
import { marcarPrazo, type Prazo } from '../../sistema/prazo.ts';
import { marcarUso, pastaCacheProxies, podarCacheProxies } from '../../sistema/preparados.ts';
import { estaFeito, feitoUmaVez } from '../../sistema/uma-vez.ts';
import type { Executar } from '../proxies.ts';
import { alvoDosFuros } from './alvos.ts';
import { argumentosProxy } from './argumentos.ts';

/** Resolved once there is a proxy; fails with a sentence. */
export const gerarProxy: Executar = async ({ chave, nome, arquivo }, aoProgresso, prioridade) => {
  if (!(await existe(arquivo))) throw new Error('o arquivo não existe mais');
  // One probe tells it all: each more would keep the person waiting for a tenth of a second.
  const info = await sondar(arquivo).catch((erro: unknown) => {
    if (erro instanceof SondaInterrompida) throw erro;
    // What is no media fails below, with the copy's own sentence.
    return null;
  });
  const soAudio = info?.temAudio && !info.largura;
  const alvo = join(await pastaCacheProxies(), `${chave}.${soAudio ? 'm4a' : 'mp4'}`);
  const aoAvancar = (segundos: number): void => {
    if (info?.duracao) aoProgresso(Math.min(segundos / info.duracao, 0.99));
  };
  await feitoUmaVez(alvo, async (parcial) => {
    const lixo = novoLixo();
    try {
      const legivel = info?.relogio ? await semPacotesVazios(arquivo, info.relogio, lixo) : arquivo;
      const args = soAudio ? argumentosDeSom(legivel, parcial) : await deImagem(legivel, parcial, info);
      const { falhou, queixa } = await codificar(args, prioridade, aoAvancar);
      if (!falhou) return;
      console.error(`proxy falhou (${nome}): ${queixa.slice(-300)}`);
      throw new Error(`o ffmpeg não conseguiu gerar a prévia de ${nome}`);
    } finally {
      await lixo.esvaziar();
    }
  });
  aoProgresso(1);
  await marcarUso(alvo);
  await podarCacheProxies();
};

/** The film of the places in which a picture is see-through. Fails with a sentence. */
export async function gerarFuros(arquivo: string): Promise<string> {
  const alvo = await alvoDosFuros(arquivo, await stat(arquivo));
  await marcarUso(alvo);
  if (await estaFeito(alvo)) return alvo;
  await feitoUmaVez(alvo, async (saida) => {
    const [furos, encoder] = await Promise.all([furosDe(arquivo), encoderDe('h264')]);
    const aceleracao = lerConfig().aceleracaoHardware !== false;
    const args = argumentosProxy({ entrada: arquivo, saida, encoder, aceleracao, furos, soFuros: true });
    const { falhou, queixa } = await codificar(args, 0, () => {});
    if (falhou)
      throw new Error(`não consegui ler a transparência de ${basename(arquivo)}: ${queixa.slice(-300)}`);
  });
  await podarCacheProxies();
  return alvo;
}

function argumentosDeSom(entrada: string, saida: string): string[] {
  const aac = [...AAC, '-b:a', '160k', '-ac', '2'];
  return ['-y', '-loglevel', 'error', '-i', entrada, '-vn', ...aac, '-movflags', '+faststart', saida];
}

async function deImagem(entrada: string, saida: string, info: InfoDeMidia | null): Promise<string[]> {
  const args = argumentosProxy({
    entrada,
    saida,
    encoder: await encoderDe('h264'),
    aceleracao: lerConfig().aceleracaoHardware !== false,
    matriz: info?.matriz ?? null,
    cores: await coresDaFoto(entrada),
    furos: info && (await temTransparencia(entrada, info)) ? info.furos : undefined,
  });
  // What is marked as the cover of a song can't be H.264 in an MP4.
  return args.toSpliced(-1, 0, '-disposition:v', '0');
}

/** Fails only when ffmpeg can't be started. */
async function codificar(
  args: readonly string[],
  prioridade: number,
  aoAvancar: (segundos: number) => void,
): ReturnType<typeof fimDe> {
  const filho = await spawnEmGrupo(['-progress', 'pipe:1', '-nostats', ...args], {
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const fim = fimDe(filho);
  if (prioridade > 0) cederVez(filho);
  const prazo = vigiar(filho, aoAvancar);
  try {
    return await fim;
  } finally {
    prazo.soltar();
  }
}

/** What is made in advance leaves the processor to the person's editing. */
function cederVez({ pid }: ChildProcess): void {
  try {
    if (pid !== undefined) setPriority(pid, constants.priority.PRIORITY_BELOW_NORMAL);
  } catch {
    // ffmpeg has ended already, or the system allows no change: then it runs like any other program.
  }
}

/** Follows ffmpeg, and ends it after ten minutes without progress. In all, an hour of 4K may take longer. */
function vigiar(filho: ChildProcess, aoAvancar: (segundos: number) => void): Prazo {
  let visto = '';
  const prazo = marcarPrazo(600_000, () => filho.kill('SIGKILL'));
  const ler = (linha: string): void => {
    // In spite of its name, `out_time_ms` is in microseconds too.
    const [, micros = visto] = /^\s*out_time_[um]s=(\d+)/.exec(linha) ?? [];
    if (micros === visto) return;
    visto = micros;
    prazo.renovar();
    aoAvancar(Number(micros) / 1e6);
  };
  if (filho.stdout) linhasDe(filho.stdout, ler);
  return prazo;
}
