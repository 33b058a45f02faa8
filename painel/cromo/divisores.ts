// The handles that resize the panels and the timeline. Sizes are stored at the release, never during a move.

import { limitar } from '../../comum/numeros.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { arrastar } from '../kit/arrastar.ts';
import { classes, el } from '../kit/el.ts';
import { foiArrastada, guardarMedida, lerLayout } from '../kit/layout.ts';
import { depoisDeMedir } from '../kit/quadros.ts';
import { bibliotecaEmGaveta } from './gaveta.ts';

type Lado = 'esq' | 'dir';

const MIN_TL = 140;
export const ALTURA_DA_TL = 'tl.altura';

const MENOR_PAINEL = 60;
/** What the widest panel leaves of the window to the others. */
const SOBRA_DA_JANELA = 120;
/**
 * The width at which the middle panel shows all its buttons, in the language with the longest names, and the panels
 * beside it in the order in which they give way.
 */
const TELAS_DE_TRES = [
  { prefixo: 'estudio', meio: 420, lados: ['col-dir', 'col-esq'] },
  { prefixo: 'texto', meio: 320, lados: ['tx-col-aplicar', 'tx-col-clipes'] },
] as const;
/** How often the sizes are corrected. Once is enough, except in a window too small for any arrangement. */
const CORRECOES = 8;

export function ligarLayout(): void {
  elasticar(elemento('tela-estudio'), 'estudio');
  elasticar(elemento('tela-rapido'), 'rapido');
  elasticar(elemento('tela-texto'), 'texto');
  elasticarLateral(elemento('tl-mestre'), 'master', 'esq', 44, 320);
  elasticarTimeline();
  acomodarLados();
  window.addEventListener('resize', () => acomodarLados());
}

/**
 * Gives every panel but the last a divider. The middle one of three takes what the others leave, so its
 * divider sizes the panel after it.
 */
function elasticar(tela: HTMLElement, prefixo: string): void {
  const paineis = [...tela.querySelectorAll<HTMLElement>(':scope > .painel')];
  for (const [i, painel] of paineis.slice(0, -1).entries()) {
    const alvo = i === 0 ? painel : paineis[i + 1]!;
    const conter = (px: number) => Math.max(px, MENOR_PAINEL);
    painel.append(divisor(alvo, `${prefixo}.${alvo.id}`, alvo === painel ? 'dir' : 'esq', conter));
  }
}

function elasticarLateral(
  alvo: HTMLElement,
  nome: string,
  lado: Lado = 'dir',
  menor = 36,
  maior = 460,
): void {
  const alca = divisor(alvo, nome, lado, (px) => limitar(px, menor, maior));
  alca.className = classes('divisor', lado === 'esq' && 'esq');
  alvo.append(alca);
}

/**
 * A panel with a width of its own no longer shares what is left; null is the automatic one. The limit is the style's,
 * so that it also holds for a width stored in a larger window, and while the window is resized.
 */
function darLargura({ style }: HTMLElement, px: number | null): void {
  style.width = px ? `min(${px}px, 100vw - ${SOBRA_DA_JANELA}px)` : '';
  style.flexBasis = px ? 'auto' : '';
  style.flexGrow = px ? '0' : '';
}

/**
 * Gives the side panels their wanted widths, or less where the window is too narrow to show the buttons between them.
 * None becomes narrower than its automatic width.
 */
export function acomodarLados(pedidas: Readonly<Record<string, number | null>> = lerLayout()): void {
  for (const { prefixo, meio, lados } of TELAS_DE_TRES) {
    const paineis = lados.map((id) => elemento(id));
    for (const painel of paineis) darLargura(painel, null);
    const larguras = paineis.map((painel) => {
      const automatica = Number.parseFloat(getComputedStyle(painel).width);
      const nome = `${prefixo}.${painel.id}`;
      const largura = pedidas[nome] || automatica;
      // A drag may go further, and what it left must be there again after a new start.
      return { painel, automatica, largura, menor: foiArrastada(nome, largura) ? largura : automatica };
    });
    const aoLado = larguras.filter(({ painel }) => painel.id !== 'col-esq' || !bibliotecaEmGaveta());
    let falta = aoLado.reduce((soma, { largura }) => soma + largura, meio - window.innerWidth);
    for (const { painel, automatica, largura, menor } of larguras) {
      const cede = limitar(falta, 0, Math.max(0, largura - menor));
      falta -= cede;
      if (largura !== automatica) darLargura(painel, largura - cede);
    }
  }
}

/**
 * As near to the wanted height as the screen above allows; null is the automatic one. What that screen
 * needs changes with its content, so it is asked by how much it overflows.
 */
export function aplicarAlturaTL(pedida: number | null): void {
  const { style } = elemento('tl');
  if (pedida === null) {
    style.height = '';
    return;
  }
  const corpo = elemento('corpo');
  // Coarsely first: a screen squeezed to nothing overflows by no more than its content.
  let altura = Math.max(MIN_TL, Math.min(Math.round(pedida), corpo.clientHeight));
  style.height = `${altura}px`;
  const tela = corpo.querySelector(':scope > .tela:not([hidden])');
  if (!tela || elemento('tl').hidden) return;
  for (let passo = 0; passo < CORRECOES && altura > MIN_TL; passo++) {
    const excesso = tela.scrollHeight - tela.clientHeight;
    if (excesso <= 0) return;
    altura = Math.max(MIN_TL, altura - excesso);
    style.height = `${altura}px`;
  }
}

/** After anything that may have changed the room above the timeline. */
export function reencaixarAlturaTL(): void {
  const altura = Number.parseFloat(elemento('tl').style.height);
  if (altura) aplicarAlturaTL(altura);
}

/** `borda` is the edge of `alvo` that follows the pointer. */
function divisor(alvo: HTMLElement, nome: string, borda: Lado, conter: (px: number) => number): HTMLElement {
  darLargura(alvo, lerLayout()[nome] ?? null);
  const alca = alcaDe('divisor', chave('arraste para redimensionar'));
  const largura = () => alvo.getBoundingClientRect().width;
  aoArrastar(alca, nome, largura, (antes, dx) =>
    darLargura(alvo, conter(antes + (borda === 'dir' ? dx : -dx))),
  );
  alca.addEventListener('dblclick', () => {
    darLargura(alvo, null);
    guardarMedida(nome, null);
  });
  return alca;
}

function elasticarTimeline(): void {
  const tl = elemento('tl');
  aplicarAlturaTL(lerLayout()[ALTURA_DA_TL] || null);
  depoisDeMedir(reencaixarAlturaTL);
  window.addEventListener('resize', reencaixarAlturaTL);

  const alca = alcaDe('tl-divisor', chave('arraste para mudar a altura da linha do tempo'));
  const altura = () => tl.getBoundingClientRect().height;
  aoArrastar(alca, ALTURA_DA_TL, altura, (antes, _dx, dy) => aplicarAlturaTL(antes - dy));
  tl.prepend(alca);
}

function alcaDe(classe: string, dica: string): HTMLElement {
  return el('div', { class: classe, title: T(dica), 'data-t-title': dica });
}

function aoArrastar(
  alca: HTMLElement,
  nome: string,
  medir: () => number,
  mover: (antes: number, dx: number, dy: number) => void,
): void {
  alca.addEventListener('pointerdown', (aperto) => {
    if (aperto.button !== 0) return;
    // Otherwise the drag would select the text that it passes.
    aperto.preventDefault();
    const antes = medir();
    arrastar(alca, aperto, {
      aoMover: (_, dx, dy) => mover(antes, dx, dy),
      // A mere click must not turn the automatic size into a fixed one.
      aoTerminar: (_, moveu) => moveu && guardarMedida(nome, medir()),
    });
  });
}
