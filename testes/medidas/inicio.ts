// How long the home screen takes to show many projects, once the engine has listed them.

import { link, mkdir, utimes, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pastaProjetos } from '../../motor/lib/sistema/pastas.ts';
import { video } from '../midia.ts';
import { montarBancada, nosVideos, quadros } from '../pagina/bancada.ts';
import { type Medida, mediana } from './medida.ts';

/**
 * Fills the projects folder with this many projects, then times the home screen from the end of
 * the list's download until its cards are laid out. The files are written once, before the bench
 * is mounted, and all runs read the same ones. Each run opens a fresh page, and checks that the
 * cards really are there before it gives a figure.
 */
const QUANTOS = 500;

export const INICIO: readonly Medida[] = [
  { nome: `início: da lista de ${QUANTOS} projetos aos cartões`, unidade: 'ms', meta: 150, medir: cartoes },
];

async function cartoes(): Promise<number> {
  const filme = await nosVideos(video(), 'filme.mp4');
  await mkdir(pastaProjetos(), { recursive: true });
  for (let i = 0; i < QUANTOS; i++) {
    const caminho = join(dirname(filme), `capa ${i}.mp4`);
    // A hard link gives each project a film path of its own without copying the data. It sits
    // beside the original because hard links can't cross file systems.
    await link(filme, caminho);
    const trilhas = [{ id: 'v1', tipo: 'video', clipes: [{ caminho, inicio: 0, entrada: 0, saida: 1 }] }];
    const projeto = { versao: 2, nome: `projeto ${i}`, formato: i % 2 ? '9:16' : '16:9', trilhas };
    const arquivo = join(pastaProjetos(), `projeto ${i}.qbrn.json`);
    await writeFile(arquivo, JSON.stringify(projeto));
    // One a day, so that the cards show dates.
    await utimes(arquivo, 86_400 * (i + 1), 86_400 * (i + 1));
  }
  const bancada = await montarBancada();
  try {
    return await mediana(async () => {
      // A page of its own for each run: a second look finds the cards standing.
      const { pagina } = await bancada.abrir();
      const duracao = await pagina.evaluate(async (quantos) => {
        await window.QINICIO.abrir();
        // Asking for the box forces the layout, so its cost falls before `agora` is read.
        const { height } = document.querySelector('#ini-grade')!.getBoundingClientRect();
        const agora = performance.now();
        const cartoes = document.querySelectorAll('.ini-cartao[data-arquivo]').length;
        // Guards against a flattering figure: a grid with cards missing, or one that is not laid
        // out at full height, fails instead of passing as fast.
        if (cartoes !== quantos || height < 5000) throw new Error(`${cartoes} cards, ${height} px high`);
        const [lista] = performance
          .getEntriesByType('resource')
          .filter(({ name }) => name.endsWith('/api/projetos'));
        // Both moments count from the page's own time origin, so they can be subtracted: a
        // response that ended at 400 ms and cards ready at 520 ms give 120 ms.
        return agora - (lista as PerformanceResourceTiming).responseEnd;
      }, QUANTOS);
      await quadros(pagina);
      await pagina.context().close();
      return duracao;
    });
  } finally {
    await bancada.desmontar();
  }
}
