// The clips of the working project that the preview shows and that its tools act on.

import type { Clipe, TipoDeTrilha, Trilha } from '../../comum/projeto.ts';
import { recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { T } from '../i18n.ts';
import { TL } from '../timeline/estado.ts';
import {
  acharCamada,
  acharClipe,
  acharTransicao,
  type CamadaAchada,
  type ClipeAchado,
  type TransicaoAchada,
} from './cena.ts';

export function clipeEm(t: number, tipo: TipoDeTrilha = 'video'): ClipeAchado | null {
  return acharClipe(APP.projeto.trilhas, t, tipo);
}

export function transicaoEm(t: number): TransicaoAchada | null {
  return acharTransicao(APP.projeto.trilhas, t);
}

export function camadaEm(t: number): CamadaAchada | null {
  return acharCamada(APP.projeto.trilhas, t);
}

/** The selected clip, of sound too; without one, the clip that is seen at the needle. */
export function clipeAlvoDeLut(): { c: Clipe; trilha: Trilha } | null {
  const alvo = itemSelecionado();
  if (alvo?.tipo === 'clipe' && alvo.item && alvo.trilha.tipo !== 'texto')
    return { c: alvo.item, trilha: alvo.trilha };
  return clipeEm(TL.cursor);
}

/** `clipeAlvoDeLut`, with a toast that asks for a clip when there is none. */
export function exigirFoco(): ReturnType<typeof clipeAlvoDeLut> {
  const foco = clipeAlvoDeLut();
  if (!foco) recusarAcao(T('selecione um clipe — ou leve a agulha até um'));
  return foco;
}
