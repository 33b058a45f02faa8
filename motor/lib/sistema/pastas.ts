// Where the engine keeps what belongs to the person. Folders are created by whoever writes into them.

import { join } from 'node:path';
import { pastaDados, pastasDeMidia, pastaVideos } from './plataforma.ts';

export const pastaProjetos = (): string => join(pastaDados(), 'projetos');
export const pastaEntrada = (): string => join(pastaDados(), 'entrada');
export const pastaReferencias = (): string => join(pastaDados(), 'referencias');
export const arquivoConfig = (): string => join(pastaDados(), 'config.json');

let renders: string | undefined;
let padrao: readonly string[] | undefined;

/** The deliveries. Found once: a videos folder that appears later must not split them in two. */
export function pastaRenders(): string {
  renders ??= join(pastaVideos(), 'Quobrin');
  return renders;
}

/** The media folders offered from the start. Looked for once: sleeping disks answer slowly. */
export function pastasPadrao(): readonly string[] {
  padrao ??= pastasDeMidia();
  return padrao;
}
