// Whether a save still gets a connection and the engine's attention while the looks gallery waits for previews
// that all have to be made.

import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { pastaDeTeste, video } from '../midia.ts';
import { montarBancada, nosVideos, porProjeto } from '../pagina/bancada.ts';
import type { Medida } from './medida.ts';

export const GALERIAS: readonly Medida[] = [
  {
    nome: 'galerias: o salvar mais lento com os looks por fazer',
    unidade: 'ms',
    meta: 1000,
    medir: salvarComOsLooksPorFazer,
  },
];

/** Saves again and again until the cards in view have their previews. */
async function salvarComOsLooksPorFazer(): Promise<number> {
  const bancada = await montarBancada({ QB_PREVIAS_DIR: pastaDeTeste() });
  try {
    const caminho = await nosVideos(video({ largura: 1920, altura: 1080 }), 'looks.mp4');
    const { pagina } = await bancada.abrir();
    await porProjeto(pagina, { nome: 'looks', trilhas: [{ id: 'v1', clipes: [{ caminho, saida: 1 }] }] });
    await pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'galeria_looks')?.executar());
    const carregando = pagina.locator('.gal-cartao:not(.pronto, .sem-previa) video[src]');
    await carregando.first().waitFor();
    const tempos: number[] = [];
    const salvarAteOFim = async (): Promise<boolean> => {
      tempos.push(await pagina.evaluate(salvar));
      return (await carregando.count()) === 0;
    };
    await esperar('the previews in view', salvarAteOFim, PRAZO_LONGO);
    return Math.max(...tempos);
  } finally {
    await bancada.desmontar();
  }
}

async function salvar(): Promise<number> {
  window.mudar('pan', () => Object.assign(window.APP.projeto.trilhas[0]!, { pan: Math.random() }));
  const inicio = performance.now();
  await window.salvarProjeto();
  if (window.__temMudanca()) throw new Error('the project was not saved');
  return performance.now() - inicio;
}
