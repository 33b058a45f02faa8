// What the text layer of the preview costs the page's thread at each frame, in a long captioned talk.

import { montarBancada, porProjeto } from '../pagina/bancada.ts';
import { type Medida, mediana } from './medida.ts';

export const TEXTOS: readonly Medida[] = ['karaoke', 'letras'].map((animacao) => ({
  nome: `prévia: script da camada de texto por quadro, 2.000 cartelas, ${animacao}`,
  unidade: 'ms',
  meta: 2,
  medir: () => quadroComLegenda(animacao),
}));

async function quadroComLegenda(animacao: string): Promise<number> {
  const { abrir, desmontar } = await montarBancada();
  try {
    const texto = 'você nunca mais esquece isto';
    const palavras = texto.split(' ').map((uma, i) => ({ texto: uma, de: 0.4 * i, ate: 0.4 * i + 0.3 }));
    const textos = Array.from({ length: 2000 }, (_, i) => ({
      texto,
      palavras,
      animacao,
      sfx: 'tremor',
      inicio: 2 * i,
      fim: 2 * i + 2,
    }));
    const { pagina } = await abrir();
    await porProjeto(pagina, { versao: 2, trilhas: [{ id: 't', tipo: 'texto', textos }] });
    return await mediana(() => pagina.evaluate(pintarUmaCartela));
  } finally {
    await desmontar();
  }
}

/** The mean over the frames of one card, each painted in a frame of its own as in playback. */
async function pintarUmaCartela(): Promise<number> {
  const quadros = 40;
  let total = 0;
  for (let i = 0; i < quadros; i++) {
    await new Promise(requestAnimationFrame);
    window.QTL.cursor(3000 + (2 * i) / quadros);
    const inicio = performance.now();
    window.pintarTextosNoPreview();
    total += performance.now() - inicio;
  }
  return total / quadros;
}
