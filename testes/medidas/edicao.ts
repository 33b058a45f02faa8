// What edit steps and an undo cost on a long project in a real browser: each reads or writes all of it as text.

import type { Page } from 'playwright-core';
import { video } from '../midia.ts';
import { montarBancada, nosVideos, porProjeto, quadros } from '../pagina/bancada.ts';
import { type Medida, mediana } from './medida.ts';

const CLIPES = 2000;

export const EDICAO: readonly Medida[] = [
  edicao('dividir um de', 1, 's', 'passo'),
  edicao('desfazer uma divisão entre', 1, 's', 'volta'),
  edicao('excluir todos os', CLIPES, 'Delete', 'passo'),
  edicao('excluir a primeira metade de', CLIPES / 2, 'Delete', 'passo'),
];

function edicao(nome: string, quantos: number, tecla: string, parte: 'passo' | 'volta'): Medida {
  const medir = () =>
    comProjetoLongo(async (pagina) => (await pagina.evaluate(editarEDesfazer, { quantos, tecla }))[parte]);
  return { nome: `edição: ${nome} 2.000 clipes`, unidade: 'ms', medir };
}

async function comProjetoLongo(medir: (pagina: Page) => Promise<number>): Promise<number> {
  const bancada = await montarBancada();
  try {
    const caminho = await nosVideos(video(), 'filme.mp4');
    const clipes = Array.from({ length: CLIPES }, (_, inicio) => ({ caminho, inicio, saida: 1 }));
    const { pagina } = await bancada.abrir();
    await porProjeto(pagina, { trilhas: [{ id: 'v1', clipes }] });
    return await mediana(() => quadros(pagina).then(() => medir(pagina)));
  } finally {
    await bancada.desmontar();
  }
}

/** Presses the key with the first clips selected and the needle inside the first. */
function editarEDesfazer({ quantos, tecla }: { quantos: number; tecla: string }) {
  window.selecionar(
    null,
    Array.from({ length: quantos }, (_, indice) => ({ trilha: 'v1', tipo: 'clipe', indice })),
  );
  window.QTL.cursor(0.5);
  const inicio = performance.now();
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: tecla, bubbles: true }));
  const editado = performance.now();
  if (!window.APP.desfazer.length) throw new Error('nothing was edited');
  window.desfazer();
  return { passo: editado - inicio, volta: performance.now() - editado };
}
