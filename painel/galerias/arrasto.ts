// Dragging a card onto the timeline. The listeners take these drags on their way down, so that the timeline's
// own handling of dropped files never reads a card's text as a path.

import { registro } from '../../comum/registro.ts';
import { aviso } from '../app/aviso.ts';
import { pontoNaTimeline } from '../biblioteca/soltar.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { destacar } from '../timeline.ts';
import type { Destino } from './galeria.ts';
import { type AbaDeGaleria, ehGaleria, TIPOS } from './tipos.ts';

export type Carga = { aba: AbaDeGaleria; id: string };

const TIPO_DA_CARGA = 'application/x-quobrin';
/** Where the pointer holds the card's picture, in pixels from its corner. */
const PEGA = 20;

export const ARRASTO: {
  /** The browser hides a drag's data until the drop, and the highlight needs it before. */
  arrastando: Carga | null;
  /** The hint is shown once for each pass over a place that takes no card. */
  dicaDada: boolean;
} = { arrastando: null, dicaDada: false };

export function ligarArrasto(cartao: HTMLElement, imagem: HTMLElement, carga: Carga): void {
  cartao.addEventListener('dragstart', ({ dataTransfer }) => {
    if (!dataTransfer) return;
    ARRASTO.arrastando = carga;
    dataTransfer.effectAllowed = 'copy';
    dataTransfer.setData(TIPO_DA_CARGA, JSON.stringify(carga));
    dataTransfer.setData('text/plain', `quobrin:${carga.aba}:${carga.id}`);
    dataTransfer.setDragImage(imagem, PEGA, PEGA);
    cartao.classList.add('arrastando');
  });
  cartao.addEventListener('dragend', () => {
    cartao.classList.remove('arrastando');
    encerrar();
  });
}

/** Once, at start-up. */
export function ligarDestinos(): void {
  ouvir('dragenter', pairar);
  ouvir('dragover', pairar);
  ouvir('dragleave', () => destacar(null));
  ouvir('drop', soltar);
}

export function alvoDoArrasto(e: MouseEvent, { aba, id }: Carga): Destino | null {
  const ponto = pontoNaTimeline(e);
  return ponto && TIPOS[aba].arrasto(id, ponto);
}

function ouvir(tipo: 'dragenter' | 'dragover' | 'dragleave' | 'drop', acao: (e: DragEvent) => void): void {
  const ouvinte = (e: DragEvent): void => {
    if (e.target !== elemento('tl-canvas') || !e.dataTransfer?.types.includes(TIPO_DA_CARGA)) return;
    e.preventDefault();
    e.stopPropagation();
    acao(e);
  };
  document.addEventListener(tipo, ouvinte, { capture: true });
}

function pairar(e: DragEvent): void {
  const carga = ARRASTO.arrastando;
  const destino = carga && alvoDoArrasto(e, carga);
  if (e.dataTransfer) e.dataTransfer.dropEffect = destino ? 'copy' : 'none';
  destacar(destino?.destaque);
  // A drag without an effect is never dropped, so this is the only moment to say what is wrong.
  if (carga && !destino && !ARRASTO.dicaDada) dizerOnde(carga);
  ARRASTO.dicaDada = !destino;
}

function soltar(e: DragEvent): void {
  const carga = ARRASTO.arrastando ?? lerCarga(e);
  encerrar();
  if (!carga) return;
  const destino = alvoDoArrasto(e, carga);
  if (destino) destino.aplicar();
  else dizerOnde(carga);
}

function encerrar(): void {
  ARRASTO.arrastando = null;
  ARRASTO.dicaDada = false;
  destacar(null);
}

function dizerOnde({ aba }: Carga): void {
  aviso(T(TIPOS[aba].dicaDoAlvo));
}

function lerCarga({ dataTransfer }: DragEvent): Carga | null {
  try {
    const { aba, id } = registro(JSON.parse(dataTransfer?.getData(TIPO_DA_CARGA) ?? ''));
    return ehGaleria(aba) && typeof id === 'string' ? { aba, id } : null;
  } catch {
    // Any program can start a drag of this type; what isn't JSON is not a card.
    return null;
  }
}
