// The curves editor: one of a colour record's four curves at a time, over the histogram of the picture.

import { CURVAS_DE_COR } from '../../comum/cor.ts';
import { escreverCurva, type Ponto } from '../../comum/curvas.ts';
import { limitar } from '../../comum/numeros.ts';
import { type Curvas, spline } from '../curvas.ts';
import type { Imagem } from '../gl/texturas.ts';
import { chave, T } from '../i18n.ts';
import { arrastar } from '../kit/arrastar.ts';
import { el } from '../kit/el.ts';
import type { Caixa } from '../kit/medidas.ts';
import { amostrar } from './amostra.ts';
import {
  circulo,
  FUNDO,
  grade,
  type Lugar,
  linha,
  prepararTela,
  REFERENCIA,
  relevo,
  type Superficie,
} from './pincel.ts';
import { mover, pegar, pontosEditaveis, remover } from './pontos.ts';
import { alturasDosNiveis, type Canal, type Pixels } from './sinal.ts';

type Curva = keyof Curvas;

export type EditorDeCurvas = { elemento: HTMLElement; pintar: () => void };

/** The open tab. A caller that builds the editor again hands the same record to the next one. */
export type EscolhaDeCanal = { curva: Curva };

const CANAIS: Record<Curva, { rotulo: string; cor: string; medido: Canal }> = {
  curvaM: { rotulo: chave('RGB'), cor: '#d8d8dc', medido: 'luma' },
  curvaR: { rotulo: chave('R'), cor: '#ff8279', medido: 0 },
  curvaG: { rotulo: chave('G'), cor: '#5fd394', medido: 1 },
  curvaB: { rotulo: chave('B'), cor: '#7fb0ff', medido: 2 },
};

const LADO_MINIMO = 120;
const RAIO_DO_PONTO = 5.5;

/** Changes `cor` in place and then calls `aoMudar`, which may answer false to have the change taken back. */
export function editorCurvas(
  cor: Curvas,
  aoMudar: () => unknown,
  fonteQuadro?: () => Imagem | null,
  escolha: EscolhaDeCanal = { curva: 'curvaM' },
): EditorDeCurvas {
  const tela = el('canvas', { role: 'img', 'aria-label': T('Curvas') });
  const pontos = (): Ponto[] => pontosEditaveis(cor[escolha.curva]);
  let amostra: Pixels | null = null;

  const desenhar = (): void => {
    const superficie = prepararTela(tela, LADO_MINIMO, LADO_MINIMO);
    if (superficie) desenharCurva(superficie, escolha.curva, pontos(), amostra);
  };
  const pintar = (): void => {
    if (!tela.checkVisibility()) return;
    amostra = amostrar(fonteQuadro?.());
    desenhar();
  };
  const escrever = (novos: readonly Ponto[]): void => {
    const antes = cor[escolha.curva] ?? '';
    const texto = escreverCurva(novos);
    if (texto === antes) return;
    cor[escolha.curva] = texto;
    if (aoMudar() === false) cor[escolha.curva] = antes;
    // No new sample: the preview calls `pintar` once it shows the change.
    desenhar();
  };

  ligarGestos(tela, pontos, escrever);
  // The first paint, and the one after the section is unfolded or the column resized.
  new ResizeObserver(pintar).observe(tela);
  // Without a role of its own, a button in a row of tabs is read as one more tab.
  const reta = el('button', { role: 'button', onclick: () => escrever([]) }, T('Reta'));
  const abas = el('div', { class: 'seg' }, ...abasDosCanais(escolha, pintar), reta);
  return { elemento: el('div', { class: 'curvas' }, abas, tela), pintar };
}

function desenharCurva(superficie: Superficie, curva: Curva, pontos: Ponto[], amostra: Pixels | null): void {
  const { tinta, L, A } = superficie;
  const { cor, medido } = CANAIS[curva];
  const em = (x: number, y: number): Lugar => [x * L, A - limitar(y, 0, 1) * A];
  if (amostra)
    relevo(superficie, alturasDosNiveis(amostra, [medido])[0]!, 0.92 * A, 'rgb(255 255 255 / 0.1)');
  grade(superficie);
  linha(tinta, REFERENCIA, em(0, 0), em(1, 1));

  const traco = { cor, largura: 2 };
  const altura = spline(pontos);
  linha(tinta, traco, ...Array.from({ length: L + 1 }, (_, i) => em(i / L, altura(i / L))));
  for (const { x, y } of pontos) circulo(tinta, traco, em(x, y), RAIO_DO_PONTO, FUNDO);
}

function ligarGestos(tela: HTMLElement, pontos: () => Ponto[], escrever: (pontos: Ponto[]) => void): void {
  tela.addEventListener('pointerdown', (aperto) => {
    if (aperto.button !== 0) return;
    aperto.preventDefault();
    // Measured once: the editor may be built again in the middle of the drag.
    const { caixa, pontoDe } = medir(tela);
    const pega = pegar(pontos(), pontoDe(aperto), caixa);
    if (!pega) return;
    escrever(pega.pontos);
    arrastar(tela, aperto, { aoMover: (e) => escrever(mover(pega, pontoDe(e))) });
  });
  tela.addEventListener('dblclick', (e) => {
    const { caixa, pontoDe } = medir(tela);
    const restantes = remover(pontos(), pontoDe(e), caixa);
    if (restantes) escrever(restantes);
  });
}

function medir(tela: HTMLElement): { caixa: Caixa; pontoDe: (e: MouseEvent) => Ponto } {
  const { left, top, width, height } = tela.getBoundingClientRect();
  return {
    caixa: { largura: width, altura: height },
    pontoDe: (e) => ({
      x: limitar((e.clientX - left) / width, 0, 1),
      y: limitar(1 - (e.clientY - top) / height, 0, 1),
    }),
  };
}

function abasDosCanais(escolha: EscolhaDeCanal, aoEscolher: () => void): HTMLElement[] {
  const marcar = (): void => {
    for (const [i, aba] of abas.entries()) aba.classList.toggle('on', CURVAS_DE_COR[i] === escolha.curva);
  };
  const abas = CURVAS_DE_COR.map((curva) => {
    const escolher = (): void => {
      escolha.curva = curva;
      marcar();
      aoEscolher();
    };
    const aba = el('button', { onclick: escolher }, T(CANAIS[curva].rotulo));
    aba.style.setProperty('--cor-do-canal', CANAIS[curva].cor);
    return aba;
  });
  marcar();
  return abas;
}
