// The strip of frames on a clip: one about every 110 px at any zoom, so that none is ever stretched.

import { limitar, numero } from '../../../comum/numeros.ts';
import {
  type Clipe,
  duracaoBruta,
  duracaoNaTimeline,
  tempoNoArquivoComReverso,
} from '../../../comum/projeto.ts';
import type { Caixa } from '../geometria.ts';
import { miniaturaEm } from '../miniaturas.ts';
import { foraDaTela, mostraSoCor, type NaTela, type Pincel } from './pincel.ts';

const LARGURA_DA_CELULA = 110;
const MAIS_CELULAS = 200;
/** Seconds. No frame begins at a file's very end, its sound may outlast its picture, and times get rounded. */
const ANTES_DO_FIM = 0.15;

export function pintarTiras(p: Pincel, tiras: readonly NaTela[]): void {
  const doClipe = p.globalAlpha;
  p.globalAlpha = doClipe * 0.85;
  for (const { clipe, caixa } of tiras) if (!mostraSoCor(caixa)) pintarTira(p, clipe, caixa);
  p.globalAlpha = doClipe;
}

function pintarTira(p: Pincel, clipe: Clipe, { x, y, w, h }: Caixa): void {
  const celulas = limitar(Math.round(w / LARGURA_DA_CELULA), 1, MAIS_CELULAS);
  const duracao = duracaoNaTimeline(clipe);
  const fim = numero(clipe._duracaoArquivo) || clipe.entrada + duracaoBruta(clipe);
  const ultimo = Math.max(0, fim - ANTES_DO_FIM);
  const borda = (i: number) => x + Math.round((w * i) / celulas);
  for (let i = 0; i < celulas; i++) {
    const celula = { x: borda(i), y, w: borda(i + 1) - borda(i), h };
    if (foraDaTela(celula)) continue;
    const momento = tempoNoArquivoComReverso(clipe, (duracao * (i + 0.5)) / celulas);
    const imagem = miniaturaEm(clipe.caminho, Math.min(momento, ultimo));
    if (imagem) cobrir(p, celula, imagem);
  }
}

/** With the middle of the picture, as much of it as the cell's shape takes. */
function cobrir(p: Pincel, { x, y, w, h }: Caixa, imagem: HTMLImageElement): void {
  const { naturalWidth: largura, naturalHeight: altura } = imagem;
  const escala = Math.max(w / largura, h / altura);
  const [parteW, parteH] = [w / escala, h / escala];
  p.drawImage(imagem, (largura - parteW) / 2, (altura - parteH) / 2, parteW, parteH, x, y, w, h);
}
