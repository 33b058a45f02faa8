// Where the engine keeps what belongs to the person. Folders are created by whoever writes into them.

import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { chave } from '../../../comum/a-traduzir.ts';
import type { PastaDeSaida } from '../../../comum/api.ts';
import { discos, EH_WIN, MAQUINA, pastaDados, pastasDeMidia, pastaVideos } from './plataforma.ts';

export const pastaProjetos = (): string => join(pastaDados(), 'projetos');
export const pastaEntrada = (): string => join(pastaDados(), 'entrada');
export const pastaReferencias = (): string => join(pastaDados(), 'referencias');
export const arquivoConfig = (): string => join(pastaDados(), 'config.json');

let renders: string | undefined;
let padrao: Promise<readonly string[]> | undefined;

/** The deliveries. Found once: a videos folder that appears later must not split them in two. */
export function pastaRenders(): string {
  renders ??= join(pastaVideos(), 'Quobrin');
  return renders;
}

/** The media folders offered from the start. Looked for once: sleeping disks answer slowly. */
export function pastasPadrao(): Promise<readonly string[]> {
  padrao ??= pastasDeMidia();
  return padrao;
}

/** Where a film may be sent. The person's folders are created here, so that none is offered that can't exist. */
export async function pastasDeSaida(): Promise<PastaDeSaida[]> {
  const proprias = [
    { nome: chave('Entregas do Quobrin'), caminho: pastaRenders() },
    { nome: EH_WIN ? chave('Vídeos') : chave('Filmes'), caminho: dirname(pastaRenders()) },
    { nome: chave('Área de trabalho'), caminho: join(MAQUINA.casa, 'Desktop') },
    { nome: chave('Downloads'), caminho: join(MAQUINA.casa, chave('Downloads')) },
  ];
  const [criadas, outros] = await Promise.all([
    Promise.allSettled(proprias.map(({ caminho }) => mkdir(caminho, { recursive: true }))),
    discos(),
  ]);
  return [...proprias.filter((_, i) => criadas[i]?.status === 'fulfilled'), ...outros];
}
