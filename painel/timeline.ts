// The multi-track timeline, drawn on one canvas. The page's modules import what they need by name; `QTL`
// gathers it for the window.

import { type Clipe, duracaoNaTimeline, tempoNoArquivo } from '../comum/projeto.ts';
import { TL } from './timeline/estado.ts';
import { animarFechamento, cancelarFechamento, fechando, inicioVisual } from './timeline/fechamento.ts';
import { alturaDe, px, seg, topoDe, type Vao, vaosDoClipe } from './timeline/geometria.ts';
import { imantar } from './timeline/imantar.ts';
import { esquecerMiniaturas, esquecerMiniaturasDe } from './timeline/miniaturas.ts';
import { esquecerEnvelopeDe, esquecerEnvelopes } from './timeline/ondas.ts';
import { elidirTexto } from './timeline/pintura/rotulos.ts';
import { pintar } from './timeline/pintura.ts';
import { ligarPonteiro } from './timeline/ponteiro.ts';
import { agendar, ligarTela } from './timeline/tela.ts';
import { bordas, duracaoTotal } from './timeline/tempos.ts';
import * as vista from './timeline/vista.ts';

export { abandonarArrasto, ordenar } from './timeline/arrastos/seguir.ts';
export * from './timeline/envelopes.ts';
export { TL } from './timeline/estado.ts';
export * from './timeline/fechamento.ts';
export { alturaDe, px, seg, topoDe } from './timeline/geometria.ts';
export { imantar } from './timeline/imantar.ts';
export { colunasDe } from './timeline/onda.ts';
export { envelopeDe, envelopeGuardado, esperarEnvelope, esquecerEnvelopes } from './timeline/ondas.ts';
export { agendar as desenhar } from './timeline/tela.ts';
export * from './timeline/tempos.ts';
export * from './timeline/vista.ts';
export { ondeSolta } from './timeline/zonas.ts';

export const QTL = {
  ligar,
  estado: TL,
  elidirTexto,
  definirProjeto: vista.definirProjeto,
  desenhar: agendar,
  escala: vista.escala,
  px,
  seg,
  vaosDe,
  sobreVao: () => TL.sobreVao,
  animarFechamento,
  fechando,
  cancelarFechamento,
  inicioVisual,
  cursor: vista.cursor,
  duracaoTotal,
  duracaoClipe: duracaoNaTimeline,
  tempoNoArquivo,
  ajustar: vista.ajustar,
  zoom: vista.zoom,
  enquadrar: vista.enquadrar,
  zoomVertical: vista.zoomVertical,
  alturaVertical: () => TL.zoomV,
  deslocamentoY: () => TL.deslocamentoY,
  definirBatidas: vista.definirBatidas,
  ferramenta: vista.ferramenta,
  imantar,
  bordas,
  topoDe,
  alturaDe,
  alturaRegua: () => TL.alturaRegua,
  destacar: vista.destacar,
  mostrarTrilha: vista.mostrarTrilha,
  limparCache,
};

/** Once, at start-up. */
export function ligar(canvas: HTMLCanvasElement): void {
  ligarTela(canvas, pintar);
  ligarPonteiro(canvas);
}

/** The clip's pauses, where it is drawn now. */
function vaosDe(clipe: Clipe): Vao[] {
  return vaosDoClipe(clipe, px(inicioVisual(clipe)), duracaoNaTimeline(clipe) * TL.escala);
}

/** For a file that was away, or written anew: what it shows is asked for again at the next paint. */
export function esquecerDesenhoDe(caminho: string): void {
  esquecerMiniaturasDe(caminho);
  esquecerEnvelopeDe(caminho);
}

/** Nothing else makes the timeline look at all files again. */
export function limparCache(): void {
  esquecerMiniaturas();
  esquecerEnvelopes();
  agendar();
}
