// What the largest edit steps cost in a real browser, with all that they paint.

import { video } from '../midia.ts';
import { montarBancada, nosVideos, porProjeto, quadros } from '../pagina/bancada.ts';
import type { Medida } from './medida.ts';

const CLIPES = 2000;
const VEZES = 7;

export const EDICAO: readonly Medida[] = [
  { nome: 'edit: deleting all of 2,000 clips', unidade: 'ms', medir: () => apagar(CLIPES) },
  { nome: 'edit: deleting the first half of 2,000 clips', unidade: 'ms', medir: () => apagar(CLIPES / 2) },
];

async function apagar(quantos: number): Promise<number> {
  const bancada = await montarBancada();
  try {
    const caminho = await nosVideos(video(), 'filme.mp4');
    const clipes = Array.from({ length: CLIPES }, (_, inicio) => ({ caminho, inicio, saida: 1 }));
    const { pagina } = await bancada.abrir();
    await porProjeto(pagina, { trilhas: [{ id: 'v1', clipes }] });
    const duracoes: number[] = [];
    while (duracoes.length < VEZES) {
      duracoes.push(await pagina.evaluate(apagarEDesfazer, quantos));
      await quadros(pagina);
    }
    return duracoes.sort((a, b) => a - b)[VEZES >> 1]!;
  } finally {
    await bancada.desmontar();
  }
}

function apagarEDesfazer(quantos: number): number {
  window.selecionar(
    null,
    Array.from({ length: quantos }, (_, indice) => ({ trilha: 'v1', tipo: 'clipe', indice })),
  );
  const inicio = performance.now();
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true }));
  const duracao = performance.now() - inicio;
  if (!window.APP.desfazer.length) throw new Error('nothing was deleted');
  window.desfazer();
  return duracao;
}
