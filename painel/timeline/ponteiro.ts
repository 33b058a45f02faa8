// What the buttons of the pointer do on the canvas. A press goes to exactly one gesture: the first, in the
// order written here, that applies.

import type { Trilha } from '../../comum/projeto.ts';
import { chave } from '../i18n.ts';
import { arrastarCursor, arrastarMarquee } from './arrastos/agulha.ts';
import { arrastarChave, arrastarDivisa, arrastarFade } from './arrastos/ajustes.ts';
import { arrastarAlca } from './arrastos/aparar.ts';
import { arrastarItem } from './arrastos/mover.ts';
import { arrastarVisao, arrastarVisaoGeral } from './arrastos/vista.ts';
import { alternar, escolher, escolherVarios, estender, naMultipla } from './escolha.ts';
import { TL } from './estado.ts';
import { cancelarFechamento } from './fechamento.ts';
import { chavesDe, seg } from './geometria.ts';
import { pairar, pararDeEspiar, sair } from './pairar.ts';
import { ligarRoda } from './roda.ts';
import { agendar } from './tela.ts';
import { pontoDe, type ZonaDeItem, zonaEm } from './zonas.ts';

const [PRINCIPAL, DO_MEIO, SECUNDARIO] = [0, 1, 2];

export function ligarPonteiro(canvas: HTMLCanvasElement): void {
  canvas.addEventListener('pointerdown', apertar);
  canvas.addEventListener('pointermove', (e) => e.buttons === 0 && pairar(canvas, e));
  canvas.addEventListener('pointerleave', sair);
  canvas.addEventListener('dblclick', cliqueDuplo);
  canvas.addEventListener('contextmenu', (e) => pedirMenu(canvas, e));
  // The middle button pans; some systems would start their own scrolling with it.
  canvas.addEventListener('mousedown', (e) => e.button === DO_MEIO && e.preventDefault());
  ligarRoda(canvas);
}

function apertar(e: PointerEvent): void {
  // A second finger would start a second drag under the first.
  if (!e.isPrimary) return;
  pararDeEspiar();
  TL.rotuloAparo = null;
  cancelarFechamento();
  if (e.button === SECUNDARIO) return;

  const { x, y } = pontoDe(e);
  const principal = e.button === PRINCIPAL;
  const mao = TL.ferramenta === 'mao';
  const zona = zonaEm(x, y, { semDivisas: mao || !principal });

  if (zona.tipo === 'divisa') arrastarDivisa(e, zona.trilha);
  else if (principal && TL.ferramenta === 'lamina') {
    if (zona.alvo?.tipo === 'clipe' && !recusar(zona.alvo.trilha)) TL.aoLaminar?.(zona.alvo, seg(x));
  } else if (zona.tipo === 'visao') arrastarVisaoGeral(e);
  else if (mao || e.button === DO_MEIO || e.altKey) arrastarVisao(e);
  else if (zona.tipo === 'regua') arrastarCursor(e);
  else if (zona.tipo === 'chave') {
    if (!recusar(zona.trilha)) arrastarChave(e, zona);
  } else if (zona.tipo === 'vazio') {
    escolher(null);
    arrastarMarquee(e);
  } else if (!recusar(zona.alvo.trilha)) apertarItem(e, zona);
}

function apertarItem(e: PointerEvent, zona: ZonaDeItem): void {
  const { alvo } = zona;
  if (alvo.tipo === 'clipe' && (e.metaKey || e.ctrlKey)) {
    alternar(alvo);
    return;
  }
  if (alvo.tipo === 'clipe' && e.shiftKey && TL.selecao?.trilha === alvo.trilha.id) {
    estender(TL.selecao, alvo);
    return;
  }
  // A press on a member keeps the others, so that the drag carries them all.
  if (!naMultipla(alvo)) escolherVarios([]);
  escolher(alvo);
  if (zona.tipo === 'fade') arrastarFade(e, zona.alvo, zona.qual);
  else if (zona.tipo === 'alca') arrastarAlca(e, alvo, zona.lado);
  else arrastarItem(e, alvo);
}

function cliqueDuplo(e: MouseEvent): void {
  const { x, y } = pontoDe(e);
  const zona = zonaEm(x, y, { semDivisas: true });
  if (zona.alvo && recusar(zona.alvo.trilha)) return;
  if (zona.tipo === 'chave') {
    if (recusar(zona.trilha)) return;
    const restantes = chavesDe(zona.clipe).filter((uma) => uma !== zona.chave);
    zona.clipe.chaves = restantes.length ? restantes : null;
    TL.aoMudar?.(chave('remover chave'));
    agendar();
  } else if (zona.alvo && zona.alvo.tipo !== 'vazio') TL.aoAbrir?.(zona.alvo);
}

/** Locked tracks have a menu too: it is where they are unlocked. */
function pedirMenu(canvas: HTMLCanvasElement, e: MouseEvent): void {
  e.preventDefault();
  canvas.focus({ preventScroll: true });
  const { x, y } = pontoDe(e);
  const { alvo } = zonaEm(x, y);
  const noItem = alvo?.tipo === 'vazio' ? null : alvo;
  TL.aoMenu?.({
    x: e.clientX,
    y: e.clientY,
    trilha: alvo?.trilha ?? null,
    tipo: alvo?.tipo ?? 'vazio',
    item: noItem?.item ?? null,
    indice: noItem?.indice ?? -1,
    tempo: Math.max(0, seg(x)),
  });
}

/** Whether the track is locked; if so, the person is told. */
export function recusar({ trancada }: Trilha): boolean {
  if (trancada) TL.aoRecusar?.(chave('trilha trancada — clique no cadeado para destrancar'));
  return trancada;
}
