// What the buttons of the pointer do on the canvas. A press goes to exactly one gesture: the first, in the
// order written here, that applies.

import type { Trilha } from '../../comum/projeto.ts';
import { chave } from '../i18n.ts';
import { arrastarCursor, arrastarMarquee } from './arrastos/agulha.ts';
import { arrastarChave, arrastarDivisa, arrastarFade } from './arrastos/ajustes.ts';
import { arrastarAlca } from './arrastos/aparar.ts';
import { arrastarItem } from './arrastos/mover.ts';
import {
  arrastarNoVelocidade,
  arrastarPontoEnvelope,
  porNoVelocidade,
  porPontoEnvelope,
  removerNoVelocidade,
  removerPontoEnvelope,
} from './arrastos/nos.ts';
import { seguirPeloRumo } from './arrastos/seguir.ts';
import { arrastarVisao, arrastarVisaoGeral } from './arrastos/vista.ts';
import { alternar, escolher, escolherVarios, estender, naMultipla } from './escolha.ts';
import { type Alvo, TL } from './estado.ts';
import { cancelarFechamento } from './fechamento.ts';
import { chavesDe, seg } from './geometria.ts';
import { pairar, pararDeEspiar, sair } from './pairar.ts';
import { ligarRoda } from './roda.ts';
import { agendar } from './tela.ts';
import { type AlvoDeVolume, pontoEnvelopeEm } from './tracos.ts';
import { type AlvoDeChave, pontoDe, type Zona, type ZonaDeItem, type ZonaDeLinha, zonaEm } from './zonas.ts';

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
  } else if (zona.tipo === 'rampa' || zona.tipo === 'volume') {
    if (!recusar(zona.trilha) && escolherNoAperto(e, zona.alvo)) arrastarLinha(e, zona);
  } else if (zona.tipo === 'vazio') {
    escolher(null);
    arrastarMarquee(e);
  } else if (!recusar(zona.alvo.trilha) && escolherNoAperto(e, zona.alvo)) arrastarNoItem(e, zona);
}

/** A line lies where one takes hold of a clip, and must not be bent by somebody who moves or trims that. */
function arrastarLinha(e: PointerEvent, zona: ZonaDeLinha): void {
  const { deLado } = zona;
  const dobrar = (): void =>
    zona.tipo === 'rampa' ? arrastarNoVelocidade(e, zona) : arrastarPontoEnvelope(e, zona);
  if (deLado) seguirPeloRumo(e, () => arrastarNoItem(e, deLado), dobrar);
  else dobrar();
}

function arrastarNoItem(e: PointerEvent, zona: ZonaDeItem): void {
  const { alvo } = zona;
  if (zona.tipo === 'fade') arrastarFade(e, zona.alvo, zona.qual);
  else if (zona.tipo === 'alca') arrastarAlca(e, alvo, zona.lado);
  else arrastarItem(e, alvo);
}

/**
 * Also under a line that is drawn over the clip: Delete would remove the one that was selected before, perhaps out of sight.
 * False for a press that only adds to the selection, or takes from it.
 */
function escolherNoAperto(e: PointerEvent, alvo: Alvo | null): boolean {
  if (alvo?.tipo === 'clipe' && (e.metaKey || e.ctrlKey)) {
    alternar(alvo);
    return false;
  }
  if (alvo?.tipo === 'clipe' && e.shiftKey && TL.selecao?.trilha === alvo.trilha.id) {
    estender(TL.selecao, alvo);
    return false;
  }
  const item = alvo?.tipo === 'vazio' ? null : alvo;
  // A press on a member keeps the others, so that the drag carries them all.
  if (!item || !naMultipla(item)) escolherVarios([]);
  escolher(item);
  return true;
}

function cliqueDuplo(e: MouseEvent): void {
  const { x, y } = pontoDe(e);
  const zona = zonaEm(x, y, { semDivisas: true });
  const ponto = noDeVolume(zona, x, y);
  const trilhas = [zona.alvo?.trilha, 'trilha' in zona && zona.trilha, ponto?.trilha];
  if (trilhas.some((trilha) => trilha && recusar(trilha))) return;

  if (zona.tipo === 'chave') removerChave(zona);
  else if (zona.tipo === 'rampa' && zona.k > 0 && zona.k < zona.pontos.length - 1) removerNoVelocidade(zona);
  else if (ponto) removerPontoEnvelope(ponto);
  else if (zona.tipo === 'rampa' && zona.k < 0) porNoVelocidade(zona, { x, y });
  else if (zona.tipo === 'volume') porPontoEnvelope(zona, { x, y });
  else if (zona.alvo && zona.alvo.tipo !== 'vazio') TL.aoAbrir?.(zona.alvo);
  agendar();
}

function removerChave({ clipe, chave: removida }: AlvoDeChave): void {
  const restantes = chavesDe(clipe).filter((uma) => uma !== removida);
  clipe.chaves = restantes.length ? restantes : null;
  TL.aoMudar?.(chave('remover chave'));
}

/** Locked tracks have a menu too: it is where they are unlocked. */
function pedirMenu(canvas: HTMLCanvasElement, e: MouseEvent): void {
  e.preventDefault();
  canvas.focus({ preventScroll: true });
  const { x, y } = pontoDe(e);
  const zona = zonaEm(x, y);
  const { alvo } = zona;
  const ponto = noDeVolume(zona, x, y);
  const noItem = alvo?.tipo === 'vazio' ? null : alvo;
  TL.aoMenu?.({
    x: e.clientX,
    y: e.clientY,
    trilha: alvo?.trilha ?? ponto?.trilha ?? null,
    tipo: noItem?.tipo ?? (ponto ? 'ponto' : 'vazio'),
    item: noItem?.item ?? null,
    indice: noItem?.indice ?? -1,
    ponto,
    tempo: Math.max(0, seg(x)),
  });
}

/** Also one that a press doesn't reach, because a ramp or a track's edge lies over it. */
function noDeVolume({ tipo }: Zona, x: number, y: number): AlvoDeVolume | null {
  const alvo = tipo === 'regua' || tipo === 'visao' ? null : pontoEnvelopeEm(x, y);
  return alvo && alvo.k >= 0 ? alvo : null;
}

/** Whether the track is locked; if so, the person is told. */
export function recusar({ trancada }: Trilha): boolean {
  if (trancada) TL.aoRecusar?.(chave('trilha trancada — clique no cadeado para destrancar'));
  return trancada;
}
