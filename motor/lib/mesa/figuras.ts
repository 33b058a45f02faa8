// The pictures and waveforms that the page shows of media files, where they can be made.

import { mensagemDe } from '../../../comum/erros.ts';

const LETRAS_DO_MOTIVO = 500;

/** Null for one that failed: the page leaves its place empty, and the engine's log tells why. */
export async function figuraOuNada(figura: Promise<string>): Promise<string | null> {
  try {
    return await figura;
  } catch (erro) {
    console.error(`figura falhou: ${mensagemDe(erro).slice(0, LETRAS_DO_MOTIVO)}`);
    return null;
  }
}
