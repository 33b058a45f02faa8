// What the inspector's controls cost on a long project in a real browser, with its first clip open.

import { comProjetoLongo } from './edicao.ts';
import type { Medida } from './medida.ts';

export const INSPETOR: readonly Medida[] = [
  ...['Velocidade', 'Escala'].map((barra) => medida(`mover a barra ${barra}`, 16, moverBarra, barra)),
  medida('passo de edição (Espelhar)', 60, apertarBotao, 'Espelhar'),
];

function medida(nome: string, meta: number, acao: (rotulo: string) => number, rotulo: string): Medida {
  const medir = () =>
    comProjetoLongo(async (pagina) => {
      await pagina.evaluate(() => {
        window.selecionar({ trilha: 'v1', tipo: 'clipe', indice: 0 });
        window.pintarInspetor();
      });
      return pagina.evaluate(acao, rotulo);
    });
  return { nome: `inspetor: ${nome} com 2.000 clipes`, unidade: 'ms', meta, medir };
}

/** The mean of a drag's moves. The press is left out: it takes the snapshot for the undo step. */
function moverBarra(rotulo: string): number {
  const MOVIMENTOS = 20;
  const trilho = document.querySelector(`#inspetor .rot[title="${rotulo}"] + .trilho`)!;
  const { left } = trilho.getBoundingClientRect();
  const apontar = (tipo: string, x: number) =>
    trilho.dispatchEvent(new PointerEvent(tipo, { clientX: left + x, buttons: 1, bubbles: true }));
  apontar('pointerdown', 40);
  const inicio = performance.now();
  for (let i = 1; i <= MOVIMENTOS; i++) apontar('pointermove', 40 + i);
  const duracao = performance.now() - inicio;
  apontar('pointerup', 40 + MOVIMENTOS);
  window.desfazer();
  if (!window.APP.refazer.length) throw new Error('nothing was edited');
  return duracao / MOVIMENTOS;
}

/** With the layout of the rebuilt panel. */
function apertarBotao(rotulo: string): number {
  const botoes = document.querySelectorAll<HTMLElement>('#inspetor button');
  const botao = [...botoes].find(({ textContent }) => textContent === rotulo)!;
  const inicio = performance.now();
  botao.click();
  document.body.getBoundingClientRect();
  return performance.now() - inicio;
}
