// What the caption list costs with the cards of a long talk, in a real browser. Each figure includes the layout.

import { montarBancada, porProjeto, quadros } from '../pagina/bancada.ts';
import { type Medida, mediana } from './medida.ts';

/**
 * One card per second, so the last runs from 1999 to 2000. The measures' names spell the number
 * out and must change with it.
 */
const QUANTAS = 2000;

type Acao = 'abrir' | 'tecla' | 'passo';

export const CARTELAS: readonly Medida[] = [
  medida('abrir a lista', 300, 'abrir'),
  medida('uma tecla na lista', 16, 'tecla'),
  medida('passo de edição com a lista aberta', 60, 'passo'),
];

function medida(nome: string, meta: number, acao: Acao): Medida {
  const medir = async (): Promise<number> => {
    const bancada = await montarBancada();
    try {
      // The words last a quarter of a second each, 0 to 0.25, 0.25 to 0.5 and 0.5 to 0.75, with
      // the same times in every card whatever its start.
      const palavras = ['uma', 'frase', 'curta'].map((texto, i) => ({ texto, de: i / 4, ate: (i + 1) / 4 }));
      const falada = { texto: 'UMA FRASE CURTA', animacao: 'karaoke', palavras };
      const textos = Array.from({ length: QUANTAS }, (_, inicio) => ({ ...falada, inicio, fim: inicio + 1 }));
      const { pagina } = await bancada.abrir();
      await porProjeto(pagina, { trilhas: [{ id: 'v1' }, { id: 't1', tipo: 'texto', textos }] });
      // The repeats share one page, and what they type or remove isn't undone between them.
      return await mediana(() => quadros(pagina).then(() => pagina.evaluate(cronometrar, acao)));
    } finally {
      await bancada.desmontar();
    }
  };
  return { nome: `cartelas: ${nome} com 2.000 cartelas`, unidade: 'ms', meta, medir };
}

/** The key is the first of its burst, which also takes the snapshot for the undo step. */
function cronometrar(acao: Acao): number {
  const abrir = (aba: 'clipe' | 'texto'): void => {
    window.APP.abaDir = aba;
    window.pintarInspetor();
  };
  // Leaving the text tab first gives each run the same start, even where the one before left the
  // list open.
  abrir('clipe');
  if (acao !== 'abrir') abrir('texto');
  if (acao === 'tecla') document.querySelector<HTMLElement>('.cart-linha textarea')!.focus();
  // Reading a box forces the pending layout, so the cost of the preparation stays off the clock.
  // The same read after the action brings that action's layout into the figure.
  document.body.getBoundingClientRect();
  const acoes = {
    abrir: () => abrir('texto'),
    tecla: () => document.execCommand('insertText', false, 'a'),
    passo: () => document.querySelector<HTMLElement>('[aria-label="remover cartela"]')!.click(),
  };
  const inicio = performance.now();
  acoes[acao]();
  document.body.getBoundingClientRect();
  return performance.now() - inicio;
}
