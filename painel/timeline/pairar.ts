// The pointer over the canvas with no button held: its shape, the tooltip, the marks that light up under
// it, and the moment that the preview peeks at.

import { fmt } from '../controles/numero.ts';
import { type Alvo, TL } from './estado.ts';
import { seg, vaosDoClipe } from './geometria.ts';
import { agendar } from './tela.ts';
import { pontoDe, type Zona, zonaEm } from './zonas.ts';

const NA_ZONA: Readonly<Record<Zona['tipo'], { forma: string; espia: boolean }>> = {
  regua: { forma: 'ew-resize', espia: true },
  visao: { forma: 'default', espia: false },
  divisa: { forma: 'ns-resize', espia: false },
  chave: { forma: 'grab', espia: false },
  rampa: { forma: 'grab', espia: false },
  volume: { forma: 'grab', espia: false },
  fade: { forma: 'col-resize', espia: true },
  alca: { forma: 'ew-resize', espia: true },
  corpo: { forma: 'grab', espia: true },
  vazio: { forma: 'default', espia: true },
};

export function pairar(canvas: HTMLCanvasElement, e: PointerEvent): void {
  if (TL.ferramenta === 'mao') {
    canvas.style.cursor = 'grab';
    return;
  }
  const { x, y } = pontoDe(e);
  const zona = zonaEm(x, y);
  const { tipo, alvo } = zona;
  const lamina = TL.ferramenta === 'lamina' && tipo !== 'regua' && tipo !== 'divisa';
  const { forma, espia } = lamina
    ? { forma: alvo?.tipo === 'clipe' ? 'crosshair' : 'default', espia: true }
    : naZona(zona);

  canvas.style.cursor = forma;
  acender(alvo, x);
  const dica = dicaDe(alvo);
  if (canvas.title !== dica) canvas.title = dica;
  if (espia) espiar(seg(x));
  else pararDeEspiar();
}

export function sair(): void {
  acender(null, 0);
  pararDeEspiar();
}

export function pararDeEspiar(): void {
  if (TL.skimT !== null) espiar(null);
}

/** Between the nodes of a line, a drag adds one. Over an item, it does so up and down alone. */
function naZona(zona: Zona): (typeof NA_ZONA)[Zona['tipo']] {
  if ('deLado' in zona && zona.deLado) return { forma: 'move', espia: false };
  return 'k' in zona && zona.k < 0 ? { forma: 'crosshair', espia: false } : NA_ZONA[zona.tipo];
}

function espiar(t: number | null): void {
  if (t !== TL.skimT) agendar();
  TL.skimT = t;
  TL.aoEspiar?.(t);
}

/** Lights the fade handles of the clip under the pointer, and the pause that it is on. */
function acender(alvo: Alvo | null, x: number): void {
  const noClipe = alvo?.tipo === 'clipe' ? alvo : null;
  const clipe = noClipe?.item ?? null;
  const vaos = noClipe ? vaosDoClipe(noClipe.item, noClipe.x0, noClipe.x1 - noClipe.x0) : [];
  const vao = vaos.find(({ x0, x1 }) => x0 <= x && x <= x1);
  if (clipe !== TL.sobreClipe || vao?.inicio !== TL.sobreVao?.inicio) agendar();
  TL.sobreClipe = clipe;
  TL.sobreVao = clipe && vao ? { clipe, inicio: vao.inicio, fim: vao.fim, duracao: vao.duracao } : null;
}

function dicaDe(alvo: Alvo | null): string {
  if (alvo?.tipo === 'texto') return alvo.item.texto;
  if (TL.sobreClipe?._erroMidia) return TL.sobreClipe._erroMidia;
  return TL.sobreVao ? `${TL.rotuloVao || 'pausa'} · ${fmt(TL.sobreVao.duracao, 2)} s` : '';
}
