// Keeps the scope and the curves editor that are on screen measuring the picture on the stage.

import { elemento } from '../../elementos.ts';
import {
  type EditorDeCurvas,
  INTERVALO_DO_ESCOPO,
  type PainelDeEscopo,
  type TipoDeEscopo,
} from '../../escopos.ts';
import { clipeEm } from '../clipes.ts';
import { tempoDoPreview, videoNoAr } from '../estado.ts';
import { temQuadro } from '../relogio.ts';

/** Set by the colour tab each time it is built; `tipo` is null until the first time. */
export const ESCOPO: {
  tipo: TipoDeEscopo | null;
  painel: PainelDeEscopo | null;
  curvas: EditorDeCurvas | null;
} = {
  tipo: null,
  painel: null,
  curvas: null,
};

let reposicao: number | undefined;

/** The picture after its grade: the untreated source would tell nothing about it. */
export function fonteDeMedicao(): HTMLCanvasElement | HTMLVideoElement | null {
  // While the stage shows a message, the video under it may still hold a frame of another clip.
  if (!elemento('palco-vazio').hidden) return null;
  const tela = elemento('tela-cor');
  if (!tela.hidden && tela.width > 0) return tela;
  return temQuadro(videoNoAr()) ? videoNoAr() : null;
}

export function atualizarEscopos(forcar = false): void {
  atualizarPainel(forcar);
  if (!ESCOPO.curvas?.elemento.isConnected) ESCOPO.curvas = null;
  ESCOPO.curvas?.pintar();
}

export function atualizarPainel(forcar = false): void {
  window.clearTimeout(reposicao);
  if (!ESCOPO.painel?.elemento.isConnected) ESCOPO.painel = null;
  if (!ESCOPO.painel) return;
  const fonte = fonteDeMedicao();
  // The stage mirrors a clip by CSS, which the source's pixels don't show: the waveform would run backwards.
  const espelhada = clipeEm(tempoDoPreview())?.c.espelhar && !fonte?.classList.contains('inteira');
  if (ESCOPO.painel.atualizar(fonte, performance.now(), forcar, espelhada)) return;
  // The dropped update may have been the last one before the preview comes to rest.
  reposicao = window.setTimeout(() => atualizarPainel(true), INTERVALO_DO_ESCOPO);
}
