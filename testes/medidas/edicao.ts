// What edit steps and an undo cost on a long project in a real browser: each reads or writes all of it as text.

import type { Page } from 'playwright-core';
import type { Modo } from '../../painel/app/estado.ts';
import { video } from '../midia.ts';
import { pegar } from '../pagina/alcas.ts';
import { montarBancada, nosVideos, porProjeto, quadros } from '../pagina/bancada.ts';
import { soltar } from '../pagina/mao.ts';
import { mostrar } from '../pagina/previa-parada.ts';
import { type Medida, mediana } from './medida.ts';

/**
 * Clips and cards each last one second, so the project runs for 2000. The measures' names spell
 * the number out.
 */
const CLIPES = 2000;

const LEGENDAS = {
  tipo: 'texto',
  textos: Array.from({ length: CLIPES }, (_, inicio) => ({
    texto: 'bom dia',
    inicio,
    fim: inicio + 1,
    palavras: ['bom', 'dia'].map((texto, i) => ({ texto, de: i / 2, ate: (i + 1) / 2 })),
  })),
};

export const EDICAO: readonly Medida[] = [
  edicao('dividir um de', 1, 's', 'passo'),
  edicao('dividir no Modo Simples um de', 1, 's', 'passo', 'simples'),
  edicao('desfazer uma divisão entre', 1, 's', 'volta'),
  edicao('excluir todos os', CLIPES, 'Delete', 'passo'),
  edicao('excluir a primeira metade de', CLIPES / 2, 'Delete', 'passo'),
  {
    nome: 'edição: tirar um trecho de 2.000 clipes e 2.000 cartelas',
    unidade: 'ms',
    meta: 100,
    // Playwright sends the function to the page as text, so `tirarTrecho` and `editarEDesfazer`
    // can't use this module's constants; what they need goes in as an argument.
    medir: () => comProjetoLongo((pagina) => pagina.evaluate(tirarTrecho), [LEGENDAS]),
  },
  {
    nome: 'edição: mover uma alça do palco entre 2.000 clipes',
    unidade: 'ms',
    meta: 16,
    medir: () => comProjetoLongo(moverAlca),
  },
];

function edicao(
  nome: string,
  quantos: number,
  tecla: string,
  parte: 'passo' | 'volta',
  modo: Modo = 'estudio',
): Medida {
  const medir = () =>
    comProjetoLongo(async (pagina) => {
      // The change of mode gets three frames to settle before the key is pressed, which keeps it
      // out of the figure.
      await pagina.evaluate((qual) => window.trocarModo(qual), modo);
      await quadros(pagina, 3);
      return (await pagina.evaluate(editarEDesfazer, { quantos, tecla }))[parte];
    });
  return { nome: `edição: ${nome} 2.000 clipes`, unidade: 'ms', meta: 60, medir };
}

/**
 * All the repeats run on one page and project, so `medir` has to leave the clips in place for the
 * next one.
 */
export async function comProjetoLongo(
  medir: (pagina: Page) => Promise<number>,
  outrasTrilhas: object[] = [],
): Promise<number> {
  const bancada = await montarBancada();
  try {
    const caminho = await nosVideos(video(), 'filme.mp4');
    const clipes = Array.from({ length: CLIPES }, (_, inicio) => ({ caminho, inicio, saida: 1 }));
    const { pagina } = await bancada.abrir();
    await porProjeto(pagina, { trilhas: [{ id: 'v1', clipes }, ...outrasTrilhas] });
    return await mediana(() => quadros(pagina).then(() => medir(pagina)));
  } finally {
    await bancada.desmontar();
  }
}

/** Near the start, so that every clip and card moves. */
function tirarTrecho(): number {
  window.QTRECHO.abrir();
  // The stretch takes half of clip 0, all of clip 1 and half of clip 2, and the same of the cards.
  window.QTRECHO.alcas(0.5, 2.5);
  const inicio = performance.now();
  const tocados = window.QTRECHO.tirar();
  const duracao = performance.now() - inicio;
  if (!tocados?.clipes || !tocados.cartelas) throw new Error('nothing was removed');
  // Off the clock; it gives the next repeat the full project again.
  window.desfazer();
  return duracao;
}

/** The script of one move, in the middle of a drag of a corner. */
async function moverAlca(pagina: Page): Promise<number> {
  // 1999.5 falls in the middle of the last clip, index 1999, which is the one selected next.
  await mostrar(pagina, CLIPES - 0.5);
  await pagina.evaluate((indice) => window.selecionar({ trilha: 'v1', tipo: 'clipe', indice }), CLIPES - 1);
  await pegar(pagina, '[data-canto="se"]', -5, -5);
  const duracao = await pagina.evaluate(() => {
    const { left, top } = document.querySelector('[data-canto="se"]')!.getBoundingClientRect();
    // The copies compared are made outside the timed span, as turning the clip into text has its
    // own cost.
    const antes = JSON.stringify(window.APP.projeto.trilhas[0]!.clipes.at(-1));
    const inicio = performance.now();
    // `dispatchEvent` returns once the listeners have run, so the figure holds their work but no
    // later painting.
    window.dispatchEvent(
      new PointerEvent('pointermove', { pointerId: 1, buttons: 1, clientX: left, clientY: top }),
    );
    const fim = performance.now();
    if (antes === JSON.stringify(window.APP.projeto.trilhas[0]!.clipes.at(-1)))
      throw new Error('nothing was moved');
    return fim - inicio;
  });
  await soltar(pagina);
  return duracao;
}

/**
 * Presses the key with the first clips selected and the needle inside the first. Each `await` lets the page's
 * mutation observers run, so that their work is counted.
 */
async function editarEDesfazer({ quantos, tecla }: { quantos: number; tecla: string }) {
  window.selecionar(
    null,
    Array.from({ length: quantos }, (_, indice) => ({ trilha: 'v1', tipo: 'clipe', indice })),
  );
  // Half a second is inside clip 0, which runs from 0 to 1, so the dividing key has something to
  // split.
  window.QTL.cursor(0.5);
  const inicio = performance.now();
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: tecla, bubbles: true }));
  await Promise.resolve();
  const editado = performance.now();
  // An empty undo list means that the key did nothing, and the undo below would have nothing to
  // measure.
  if (!window.APP.desfazer.length) throw new Error('nothing was edited');
  window.desfazer();
  await Promise.resolve();
  // With readings of 100, 140 and 165, `passo` is 40 and `volta` 25.
  return { passo: editado - inicio, volta: performance.now() - editado };
}
