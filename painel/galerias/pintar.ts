// Paints a gallery and keeps it up to date. One is open at a time, and its cards are never rebuilt while it
// is: scroll, focus and the playing previews stay.

import type { TipoDePrevia } from '../../comum/api.ts';
import { endereco, pedir, seResponder } from '../app/motor.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { repintar } from '../kit/repintar.ts';
import { PLAYER } from '../previa.ts';
import { type Cartao, montarCartao } from './cartao.ts';
import type { Galeria, Item, Quadro } from './galeria.ts';
import { observarVideos, type Previas } from './previas.ts';
import { type AbaDeGaleria, TIPOS } from './tipos.ts';

type Aberta = {
  tipo: Galeria;
  raiz: HTMLElement;
  contexto: HTMLElement;
  cartoes: Cartao[];
  previas: Previas;
  relogio: number;
  /** The footage that the previews show, and the footage in focus at the last tick. */
  quadro: { mostrado: Quadro; visto: Quadro };
};

/** Milliseconds between two looks at the playhead, which moves without a repaint of the inspector. */
const TIQUE = 300;

const aquecidos = new Set<TipoDePrevia>();
let aberta: Aberta | null = null;

/** Milliseconds that the last paint took. */
export let ultimaPintura = 0;

/** `alvo` is the list that scrolls. */
export function pintar(alvo: HTMLElement, aba: AbaDeGaleria): void {
  const inicio = performance.now();
  const tipo: Galeria = TIPOS[aba];
  if (aberta?.tipo !== tipo) alvo.scrollTop = 0;
  fechar();

  const cartoes = tipo.itens().map((item) => montarCartao(aba, item));
  const contexto = el('b', { class: 'gal-contexto', 'aria-live': 'polite' });
  const topo = el(
    'header',
    { class: 'gal-topo' },
    contexto,
    el('p', { class: 'gal-dica dica' }, T(tipo.dica)),
  );
  const raiz = el('div', { class: 'gal', 'data-aba': aba }, topo, ...cartoes.map((cartao) => cartao.raiz));
  repintar(alvo, raiz);

  const quadro = { mostrado: tipo.quadro?.() ?? {}, visto: {} };
  const enderecoDe = ({ id, previa = id, query }: Item): string =>
    endereco('/api/previa', { tipo: tipo.previa, id: previa, ...query, ...quadro.mostrado });
  const previas = observarVideos(alvo, cartoes, enderecoDe);
  aberta = { tipo, raiz, contexto, cartoes, previas, quadro, relogio: window.setInterval(acompanhar, TIQUE) };
  atualizar();
  aquecer(tipo.previa);
  ultimaPintura = performance.now() - inicio;
}

/** Marks the applied card and names the target of a click, in the gallery that is on screen. */
export function atualizar(): void {
  if (!aberta?.raiz.isConnected) return;
  const { tipo, cartoes, contexto } = aberta;
  const aplicado = tipo.aplicado();
  for (const { item, raiz } of cartoes)
    raiz.ariaPressed = String(raiz.classList.toggle('aplicado', item.id === aplicado));
  const texto = tipo.contexto();
  // A screen reader would read the line out again at every write.
  if (contexto.textContent !== texto) contexto.textContent = contexto.title = texto;
}

function fechar(): void {
  window.clearInterval(aberta?.relogio);
  aberta?.previas.encerrar();
  aberta = null;
}

function acompanhar(): void {
  if (!aberta?.raiz.isConnected) {
    fechar();
    return;
  }
  atualizar();
  const { tipo, quadro, previas } = aberta;
  const agora = tipo.quadro?.() ?? {};
  // Each new frame has the engine make every preview again, so a moving playhead is not followed.
  const emRepouso = mesmoQuadro(agora, quadro.visto) && !PLAYER.tocando;
  quadro.visto = agora;
  if (!emRepouso || mesmoQuadro(agora, quadro.mostrado)) return;
  quadro.mostrado = agora;
  previas.recarregar();
}

function mesmoQuadro(a: Quadro, b: Quadro): boolean {
  return a.f === b.f && a.t === b.t;
}

/** Has the engine make the missing previews in the background. If that fails, each card still asks for its own. */
function aquecer(tipo: TipoDePrevia): void {
  if (aquecidos.has(tipo)) return;
  aquecidos.add(tipo);
  void seResponder(pedir('POST /api/previas/aquecer', {}, { tipo }));
}
