// The layer over the timeline that marks a span: two handles, the hatching between them, and a bar of buttons.

import { arredondar, limitar } from '../../comum/numeros.ts';
import { elemento } from '../elementos.ts';
import { comDecimais, T } from '../i18n.ts';
import { arrastar } from '../kit/arrastar.ts';
import { el } from '../kit/el.ts';
import { duracaoTotal, px, seg } from '../timeline.ts';

export type Camada = {
  /** Shows the layer, with the focus on the end handle. */
  mostrar: () => void;
  /** In the language of the page. */
  nomear: () => void;
  esconder: () => void;
  /** Cheap when neither the span nor the timeline's view has changed. */
  posicionar: () => void;
};

/** The timeline seconds of the two handles: where the span starts and where it ends. */
export type Alcas = { a: number; b: number };
type Lado = keyof Alcas;

const LADOS = ['a', 'b'] as const;
/** The handles come no closer than this. */
const MENOR_VAO = 0.1;
const SENTIDOS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };

/** The handles change `trecho` in place. */
export function criarCamada(trecho: Alcas, acoes: { cancelar: () => void; tirar: () => void }): Camada {
  const alcas = { a: criarAlca('a'), b: criarAlca('b') };
  const duracao = el('span', { id: 'tt-dur' });
  const cancelar = el('button', {
    type: 'button',
    id: 'tt-cancelar',
    class: 'botao',
    onclick: acoes.cancelar,
  });
  const tirar = el('button', { type: 'button', id: 'tt-tirar', class: 'botao acento', onclick: acoes.tirar });
  const barra = el('div', { id: 'tt-barra' }, duracao, cancelar, tirar);
  const raiz = el(
    'div',
    { id: 'tl-trecho', hidden: true },
    el('div', { id: 'tt-zona' }),
    alcas.a,
    alcas.b,
    barra,
  );
  elemento('tl-tela').append(raiz);
  let posta = '';

  function mostrar(): void {
    nomear();
    for (const lado of LADOS) alcas[lado].ariaValueMax = duracaoTotal().toFixed(2);
    raiz.hidden = false;
    posicionar();
    alcas.b.focus({ preventScroll: true });
  }

  function nomear(): void {
    alcas.a.ariaLabel = T('início do trecho');
    alcas.b.ariaLabel = T('fim do trecho');
    cancelar.textContent = T('Cancelar');
    tirar.textContent = T('Tirar');
    escreverTempos();
  }

  function esconder(): void {
    raiz.hidden = true;
  }

  function posicionar(): void {
    const { a, b } = trecho;
    const posicao = [a, b, px(a), px(b)].join();
    if (posicao === posta) return;
    posta = posicao;
    for (const lado of LADOS) raiz.style.setProperty(`--${lado}`, `${px(trecho[lado])}px`);
    escreverTempos();
  }

  function escreverTempos(): void {
    duracao.textContent = `−${emDecimos(trecho.b - trecho.a)} s`;
    for (const lado of LADOS) {
      alcas[lado].ariaValueNow = trecho[lado].toFixed(2);
      alcas[lado].ariaValueText = `${emDecimos(trecho[lado])} s`;
    }
  }

  function criarAlca(lado: Lado): HTMLElement {
    const levar = (t: number): void => {
      trecho[lado] = ondeAlcaPara(trecho, lado, t);
      posicionar();
    };
    const alca = el('div', { id: `tt-${lado}`, role: 'slider', tabindex: 0, 'aria-valuemin': 0 });
    alca.addEventListener('pointerdown', (e) => {
      e.stopPropagation();
      if (e.button !== 0) return;
      const { left } = elemento('tl-canvas').getBoundingClientRect();
      arrastar(alca, e, { aoMover: ({ clientX }) => levar(seg(clientX - left)) });
    });
    alca.addEventListener('keydown', (e) => {
      const sentido = SENTIDOS[e.key];
      if (!sentido) return;
      e.preventDefault();
      e.stopPropagation();
      levar(trecho[lado] + sentido * (e.shiftKey ? 1 : 0.1));
    });
    return alca;
  }

  return { mostrar, nomear, esconder, posicionar };
}

/** 2 is "2,0" in Portuguese. */
export function emDecimos(segundos: number): string {
  return comDecimais(arredondar(segundos, 1).toFixed(1));
}

/** Inside the project, and short of the other handle. */
function ondeAlcaPara({ a, b }: Alcas, lado: Lado, pedido: number): number {
  const t = limitar(pedido, 0, duracaoTotal());
  return arredondar(lado === 'a' ? Math.min(t, b - MENOR_VAO) : Math.max(t, a + MENOR_VAO), 6);
}
