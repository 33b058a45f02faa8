// How long the page waits for a light copy of a film.

import { rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { argumentosProxy } from '../../motor/lib/mesa/proxy/argumentos.ts';
import { alvosDoProxy, gerarProxy } from '../../motor/lib/mesa/proxy.ts';
import { encoderDe } from '../../motor/lib/programas/codecs.ts';
import { exec } from '../../motor/lib/programas/ff.ts';
import { matrizDe } from '../../motor/lib/programas/leitura-de-cor.ts';
import { pastaDeTeste, video } from '../midia.ts';
import { type Medida, tempo } from './medida.ts';

export const PROXIES: readonly Medida[] = [
  { nome: 'proxy de 20 s em 1080p', unidade: 'vezes o ffmpeg sozinho', meta: 1.1, medir: contraFfmpeg },
];

async function contraFfmpeg(): Promise<number> {
  const arquivo = await video({ segundos: 20, largura: 1920, altura: 1080 });
  const { chave, mp4 } = await alvosDoProxy(arquivo, await stat(arquivo));
  // The last function deletes the mp4 that gerarProxy leaves at its target, so that no finished
  // copy is lying there.
  const proxy = await tempo(
    '',
    () => gerarProxy({ chave, nome: '', arquivo }, () => {}, 0),
    () => rm(mp4),
  ).medir();
  const saida = join(pastaDeTeste(), 'sozinho.mp4');
  // The encoder and the colour matrix are looked up here, before the second clock starts, so the
  // ffmpeg side is charged for the bare command alone.
  const pedido = {
    entrada: arquivo,
    saida,
    encoder: await encoderDe('h264'),
    matriz: await matrizDe(arquivo),
  };
  const args = argumentosProxy(pedido);
  // Both sides encode the same film, and this one takes its arguments from the proxy's own
  // argument builder. 11 s against 10 s gives 1.1, the most the goal allows.
  return proxy / (await tempo('', () => exec(args)).medir());
}
