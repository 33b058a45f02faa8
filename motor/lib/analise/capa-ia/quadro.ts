// Any second of a video as a JPEG, for the cover editor to draw on.

import { createHash } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { Aparencia } from '../../../../comum/clipes.ts';
import { RE_IMAGEM } from '../../../../comum/midia.ts';
import { arredondar, limitar, numero } from '../../../../comum/numeros.ts';
import { escrito } from '../../../../comum/registro.ts';
import { retratar } from '../../clipe/retrato.ts';
import { exec } from '../../programas/ff.ts';
import * as leituraDeCor from '../../programas/leitura-de-cor.ts';
import { pastaTemporaria } from '../../sistema/cache.ts';
import { estaFeito, feitoUmaVez } from '../../sistema/uma-vez.ts';
import { comoNoFilme, duracaoDe, videoIlegivel } from '../capa/candidatos.ts';

export type QuadroTirado = { arquivo: string; segundo: number; duracao: number };

const TETO = { timeout: 60_000, killSignal: 'SIGKILL' } as const;

/**
 * The picture is never wider than the video. It is made once for each version of the file. With `aparencia` it is
 * what that clip shows in the film.
 */
export async function quadroEm(
  video: string,
  pedido: unknown,
  opcoes: { largura?: unknown; aparencia?: Aparencia | undefined } = {},
): Promise<QuadroTirado> {
  const ficha = await stat(video).catch(() => null);
  if (!ficha) throw new Error(`não achei o vídeo: ${video}`);
  const segundo = numero(pedido, -1);
  if (segundo < 0)
    throw new Error(`o segundo "${escrito(pedido)}" não é válido — use um número maior ou igual a 0`);
  const largura = limitar(Math.round(numero(opcoes.largura) || 1920), 160, 3840);
  const duracao = await duracaoDe(video);
  // A photo tells no length, and is the same at every second of its clip.
  const foto = RE_IMAGEM.test(video);
  if (duracao === null || (!duracao && !foto)) throw new Error(videoIlegivel(video));
  // The length is told with two decimals, and whoever asks for exactly that must get the last frame.
  if (!foto && segundo > Math.max(duracao, arredondar(duracao, 2)))
    throw new Error(`o segundo ${segundo} passa do fim do vídeo (${duracao.toFixed(1)} s)`);

  const { aparencia } = opcoes;
  const versao = [video, ficha.size, Math.round(ficha.mtimeMs), segundo.toFixed(2), largura];
  const partes = aparencia ? [...versao, JSON.stringify(aparencia)] : versao;
  const chave = createHash('sha1').update(partes.join('|')).digest('hex').slice(0, 20);
  const arquivo = await feitoUmaVez(
    join(await pastaTemporaria('quobrin-capa-estudio'), `q-${chave}.jpg`),
    async (alvo) => {
      if (aparencia) await retratar(resolve(video), segundo, { aparencia, largura, alvo });
      else await fotografar(video, segundo, largura, alvo);
      if (!(await estaFeito(alvo))) throw new Error(videoIlegivel(video));
    },
  );
  return { arquivo, segundo, duracao: arredondar(duracao, 2) };
}

async function fotografar(video: string, segundo: number, largura: number, alvo: string): Promise<void> {
  const { entrada, leitura } = await leituraDeCor.quadroEm(resolve(video), segundo);
  // Whoever shows a JPEG reads its colours as those of old television.
  const escala = `scale='min(${largura},iw)':-2:out_color_matrix=bt601:flags=lanczos+accurate_rnd+full_chroma_int`;
  const filtros = [...leitura, ...(await comoNoFilme(video)), escala].join(',');
  const saida = ['-frames:v', '1', '-vf', filtros, '-q:v', '3', '-update', '1', alvo];
  await exec(['-y', '-v', 'error', ...entrada, ...saida], TETO);
}
