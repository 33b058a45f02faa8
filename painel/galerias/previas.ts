// Loads and plays the previews of the cards that are in view, or nearly.

import { devolverConexao, haConexaoLivre, ocuparConexao } from '../app/conexoes.ts';
import { descartarMidia } from '../previa.ts';
import type { Cartao } from './cartao.ts';
import type { Item } from './galeria.ts';

export type Previas = {
  /** Drops what is loaded or loading, and asks for the addresses again. */
  recarregar: () => void;
  encerrar: () => void;
};

type Previa = Cartao & { video: HTMLVideoElement; perto: boolean };

/** A preview that the engine still has to make holds its connection for seconds. */
const CARGAS_SIMULTANEAS = 2;
const MARGEM = '120px';

/** `lista` is the element that scrolls. */
export function observarVideos(
  lista: HTMLElement,
  cartoes: readonly Cartao[],
  enderecoDe: (item: Item) => string,
): Previas {
  const previas = new Map<Element, Previa>();
  const carregando = new Set<Previa>();

  const avancar = (): void => {
    for (const previa of previas.values()) {
      if (carregando.size >= CARGAS_SIMULTANEAS) return;
      if (!previa.perto || previa.video.hasAttribute('src')) continue;
      if (!haConexaoLivre(avancar)) return;
      ocuparConexao();
      carregando.add(previa);
      carregar(previa, enderecoDe(previa.item), () => {
        // A preview that has loaded may still fail while it plays.
        if (carregando.delete(previa)) devolverConexao();
        avancar();
      });
    }
  };

  const aoCruzar = (entradas: IntersectionObserverEntry[]): void => {
    for (const { target, isIntersecting } of entradas) {
      const previa = previas.get(target);
      if (!previa) continue;
      previa.perto = isIntersecting;
      tocarSePerto(previa);
    }
    avancar();
  };

  const esvaziar = (): void => {
    for (const { raiz, video } of previas.values()) {
      raiz.classList.remove('pronto', 'sem-previa');
      descartarMidia(video);
    }
    const interrompidas = [...carregando];
    carregando.clear();
    interrompidas.forEach(devolverConexao);
  };

  const observador = new IntersectionObserver(aoCruzar, { root: lista, rootMargin: MARGEM });
  for (const { item, raiz, video } of cartoes) {
    if (!video) continue;
    previas.set(raiz, { item, raiz, video, perto: false });
    observador.observe(raiz);
  }
  return {
    recarregar() {
      esvaziar();
      avancar();
    },
    encerrar() {
      observador.disconnect();
      for (const previa of previas.values()) previa.perto = false;
      esvaziar();
    },
  };
}

function carregar(previa: Previa, endereco: string, aoTerminar: () => void): void {
  const { raiz, video } = previa;
  const terminar = (pronto: boolean): void => {
    raiz.classList.toggle('pronto', pronto);
    raiz.classList.toggle('sem-previa', !pronto);
    tocarSePerto(previa);
    aoTerminar();
  };
  video.onloadeddata = () => terminar(true);
  video.onerror = () => terminar(false);
  video.preload = 'auto';
  video.src = endereco;
}

function tocarSePerto({ raiz, video, perto }: Previa): void {
  const toca =
    perto && raiz.classList.contains('pronto') && !matchMedia('(prefers-reduced-motion: reduce)').matches;
  // When the browser refuses to play, the card still shows its first frame.
  if (toca) video.play().catch(() => {});
  else video.pause();
}
