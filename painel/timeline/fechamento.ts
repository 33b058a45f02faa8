// After pauses are cut out of a clip, its pieces are born where their material was and slide together.
// Only the painting knows of it: the project already holds where they end.

import type { Clipe } from '../../comum/projeto.ts';
import { TL } from './estado.ts';
import { agendar } from './tela.ts';

export type PedidoDeFechamento = {
  trilha: string;
  /** The pieces, in order. */
  novos: Clipe[];
  /** Where each clip that moves began before the cut. */
  de: Map<Clipe, number>;
  /** Milliseconds. */
  dur?: number;
};

const FECHAMENTO_MS = 320;
const MAIS_LONGO_MS = 400;

export function animarFechamento({ trilha, novos, de, dur }: PedidoDeFechamento): void {
  const duracao = Math.min(MAIS_LONGO_MS, dur || FECHAMENTO_MS);
  TL.fechamento = { t0: performance.now(), dur: duracao, trilha, novos, itens: de };
  agendar();
}

export function fechando(): boolean {
  return TL.fechamento !== null;
}

export function cancelarFechamento(): void {
  TL.fechamento = null;
  agendar();
}

/** Where the clip is drawn now. */
export function inicioVisual(clipe: Clipe): number {
  const de = TL.fechamento?.itens.get(clipe);
  if (de === undefined) return clipe.inicio;
  return de + (clipe.inicio - de) * (1 - (1 - progresso()) ** 3);
}

/** After each paint: asks for the next one, and ends the animation when its time is up. */
export function seguirFechamento(): void {
  if (!TL.fechamento) return;
  if (progresso() >= 1) {
    TL.fechamento = null;
    TL.aoFecharVaos?.();
  }
  agendar();
}

function progresso(): number {
  const { fechamento } = TL;
  return fechamento ? Math.min(1, (performance.now() - fechamento.t0) / fechamento.dur) : 1;
}
