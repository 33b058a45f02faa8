// What a film leaves as: at its own codecs and loudness, or at those of the network that it is meant for. The tab that
// shows them, the sheet of Simple mode and the render read the same answer.

import type { Projeto } from './projeto.ts';
import { volumeDoExport } from './volume-da-rede.ts';

type Filme = Pick<Projeto, 'destino' | 'codec' | 'codecAudio'> & {
  audio: Pick<Projeto['audio'], 'normalizar'>;
};

export type SaidaDoFilme = {
  codec: string;
  codecAudio: string;
  /** LUFS; null leaves the loudness as it is. */
  normalizar: number | null;
};

/** What every network re-encodes best. */
export const CODECS_DE_REDE = { codec: 'h264', codecAudio: 'aac320' } as const;

export function saidaDoFilme({ destino, codec, codecAudio, audio }: Filme): SaidaDoFilme {
  const paraRede = volumeDoExport(destino, null) !== null;
  return {
    ...(paraRede ? CODECS_DE_REDE : { codec, codecAudio }),
    normalizar: volumeDoExport(destino, audio.normalizar),
  };
}

/** A network that would deliver something else gives way, and what else it gave the film stays. */
export function pedirSaida(filme: Filme, pedido: Partial<SaidaDoFilme>): void {
  const atual = saidaDoFilme(filme);
  const cede = JSON.stringify({ ...atual, ...pedido }) !== JSON.stringify(atual);
  const { normalizar, ...codecs } = { ...(cede && atual), ...pedido };
  if (cede) filme.destino = null;
  Object.assign(filme, codecs);
  if (normalizar !== undefined) filme.audio.normalizar = normalizar;
}
