// What an edit step and an undo cost on a long project: both read or write all of it as text.

import type { Page } from 'playwright-core';
import { video } from '../midia.ts';
import { montarBancada, nosVideos, porProjeto, quadros } from '../pagina/bancada.ts';
import { type Medida, mediana } from './medida.ts';

const POR_TRILHA = 500;

export const HISTORICO: readonly Medida[] = [
  { nome: 'history: an edit step on 2,000 clips', unidade: 'ms', medir: () => comDoisMilClipes(dividir) },
  { nome: 'history: an undo on 2,000 clips', unidade: 'ms', medir: () => comDoisMilClipes(desfazer) },
];

async function comDoisMilClipes(medir: (pagina: Page) => Promise<number>): Promise<number> {
  const { abrir, desmontar } = await montarBancada();
  try {
    const caminho = await nosVideos(video({ segundos: 2 }), 'filme.mp4');
    const clipes = Array.from({ length: POR_TRILHA }, (_, i) => ({ caminho, inicio: i * 2, saida: 2 }));
    const trilhas = ['video', 'video', 'audio', 'audio'].map((tipo, n) => ({ id: `t${n}`, tipo, clipes }));
    const { pagina } = await abrir();
    await porProjeto(pagina, { versao: 2, trilhas });
    return await mediana(() => medir(pagina));
  } finally {
    await desmontar();
  }
}

/** Each time the next clip. */
async function dividir(pagina: Page): Promise<number> {
  await pagina.evaluate(() => {
    const indice = window.APP.projeto.trilhas[0]!.clipes.findIndex(
      ({ entrada, saida }) => saida === 2 && !entrada,
    );
    window.selecionar({ trilha: 't0', tipo: 'clipe', indice });
    window.QTL.cursor(indice + 1);
  });
  return executar(pagina, 'cortar_clipe');
}

async function desfazer(pagina: Page): Promise<number> {
  await dividir(pagina);
  return executar(pagina, 'desfazer');
}

/** The script of a function that must move the history; the timeline's paint is measured apart. */
async function executar(pagina: Page, id: string): Promise<number> {
  await quadros(pagina);
  return pagina.evaluate((pedida) => {
    const passos = window.APP.desfazer.length;
    const inicio = performance.now();
    window.FUNCOES.find((funcao) => funcao.id === pedida)!.executar();
    const duracao = performance.now() - inicio;
    if (window.APP.desfazer.length === passos) throw new Error(`${pedida} changed nothing`);
    return duracao;
  }, id);
}
