// Turns what the phone sent into a take. A browser's recording has no index and no steady frame rate, so it
// is encoded once more. The raw file is deleted only when the take holds all that it held.

import { rm } from 'node:fs/promises';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { TakeDeVideo } from '../../../../comum/api.ts';
import { mensagemDe } from '../../../../comum/erros.ts';
import { temAudio } from '../../programas/cabecalho.ts';
import { rodar } from '../../programas/ff.ts';
import { sondar } from '../../programas/sonda.ts';
import { tamanhoDe } from '../../sistema/existe.ts';
import type { Fim } from '../../sistema/processo.ts';
import { porInteiro } from '../../sistema/uma-vez.ts';
import { encoderDosTakes, LADOS_PARES, SOM_DO_TAKE, takeFalho, takeMedido } from '../take-de-video.ts';
import { arquivoDe, type Sessao } from './sessoes.ts';

const MENOR_BRUTO = 2048;
const MENOR_TAKE = 1024;
const PRAZO_MS = 600_000;

const SEM_VIDEO = chave(
  'o celular não enviou vídeo — confira se ele abriu o link, permitiu a câmera e se a gravação começou',
);
const CAIU = 'a conexão com o celular caiu antes do fim';

/** What is known of a recording whose slices lie in its raw file. */
export type Recebida = Pick<
  Sessao,
  'id' | 'base' | 'de' | 'dispositivo' | 'arquivoBruto' | 'bytes' | 'esperado' | 'totalDeclarado' | 'falha'
>;

export async function takeDaSessao(sessao: Recebida): Promise<TakeDeVideo> {
  const { id, arquivoBruto: bruto, dispositivo, falha } = sessao;
  if (!bruto || sessao.bytes < MENOR_BRUTO) return takeFalho(id, falha ?? SEM_VIDEO);
  const interrompida = sessao.totalDeclarado !== sessao.esperado;
  const arquivo = arquivoDe(sessao, '.mp4');
  const guardado = `o arquivo bruto ficou em ${bruto}`;
  try {
    await porInteiro(arquivo, (provisorio) => transcodificar(bruto, provisorio));
  } catch (erro) {
    const motivo = `recebi a gravação do celular, mas não consegui converter para MP4 (${mensagemDe(erro)})`;
    return takeFalho(id, `${motivo} — ${guardado}`, bruto);
  }
  const aviso = interrompida ? `${falha ?? CAIU}: o take tem só o que chegou` : null;
  const take = await takeMedido({ id, arquivo, inicioNaLinha: sessao.de, interrompida, aviso });
  // What was recorded is deleted only once it surely holds no more than the take.
  if (take.estado === 'pronto' && !take.temAudio && (await temAudio(bruto).catch(() => true)))
    take.aviso = [aviso, `não consegui converter o som do celular — ${guardado}`].filter(Boolean).join('; ');
  // A raw file that another program holds open only takes up room.
  else if (take.estado === 'pronto') await rm(bruto, { force: true }).catch(() => {});
  return { ...take, origem: 'celular', dispositivo };
}

async function transcodificar(bruto: string, saida: string): Promise<void> {
  const encoder = await encoderDosTakes();
  const quadro = await quadroDe(bruto);
  const tentar = (som: readonly string[]): Promise<Fim> =>
    rodarAteSair([
      ...['-hide_banner', '-loglevel', 'error', '-y', '-fflags', '+genpts', '-i', bruto],
      ...['-vf', `fps=30,${LADOS_PARES},${quadro}`, '-c:v', encoder],
      ...(encoder === 'mpeg4' ? ['-q:v', '3'] : ['-b:v', '10M']),
      ...['-pix_fmt', 'yuv420p', ...som, '-movflags', '+faststart', saida],
    ]);
  const deuCerto = async ({ status }: Fim): Promise<boolean> =>
    status === 0 && (await tamanhoDe(saida)) > MENOR_TAKE;
  const comSom = await tentar(SOM_DO_TAKE);
  if (await deuCerto(comSom)) return;
  // Only a sound that ffmpeg refuses is worth a second run; one that ran out of time would do so again.
  if (comSom.error) throw comSom.error;
  const semSom = await tentar(['-an']);
  if (await deuCerto(semSom)) return;
  const queixa = comSom.stderr.trim() || semSom.stderr.trim() || 'erro desconhecido';
  throw new Error(queixa.split('\n').at(-1)!.slice(0, 120));
}

/** Fits in what is filmed once the phone is turned: ffmpeg would squash it to the size of the first picture. */
async function quadroDe(bruto: string): Promise<string> {
  const { largura, altura } = await sondar(bruto);
  const [L, A] = [largura, altura].map((lado) => Math.floor(lado / 2) * 2);
  return `scale=${L}:${A}:force_original_aspect_ratio=decrease:force_divisible_by=2,pad=${L}:${A}:-1:-1,setsar=1`;
}

/** An engine that ends takes the conversion with it, and leaves the raw file. */
async function rodarAteSair(args: readonly string[]): Promise<Fim> {
  const saida = new AbortController();
  const abortar = (): void => saida.abort();
  process.prependOnceListener('exit', abortar);
  try {
    return await rodar(args, { timeout: PRAZO_MS, killSignal: 'SIGKILL', signal: saida.signal });
  } finally {
    process.off('exit', abortar);
  }
}
