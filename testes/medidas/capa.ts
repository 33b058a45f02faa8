// What a change costs the page's thread in the cover studio, with the largest cover, 1080×1920.

import { video } from '../midia.ts';
import { montarBancada, nosVideos, porProjeto } from '../pagina/bancada.ts';
import { type Medida, mediana } from './medida.ts';

export const CAPA: readonly Medida[] = [
  medida('uma tecla no título', 16, 'titulo', [
    'Qual é o',
    'Qual é o s',
    'Qual é o segredo',
    'Qual é o segredo disso?',
  ]),
  medida('uma barra da imagem', 100, 'zoom', ['1.2', '1.3', '1.4', '1.5']),
];

function medida(nome: string, meta: number, campo: string, valores: string[]): Medida {
  return { nome: `capa: ${nome}`, unidade: 'ms', meta, medir: () => mudarCampo(campo, valores) };
}

async function mudarCampo(campo: string, valores: string[]): Promise<number> {
  const { abrir, desmontar } = await montarBancada();
  try {
    const caminho = await nosVideos(video({ largura: 1920, altura: 1080, tom: 0 }), 'filme.mp4');
    const { pagina } = await abrir();
    // The engine's searches would take the processor.
    await pagina.route(/capa\/(quadros|titulos)$/, (rota) => rota.fulfill({ json: { erro: 'agora não' } }));
    await porProjeto(pagina, { trilhas: [{ id: 'v', clipes: [{ caminho, saida: 1 }] }] });
    await pagina.evaluate(() => void window.dialogoCapa());
    await pagina.click('#capa-formato [data-id=short]');
    await pagina.click('#capa-agulha');
    await pagina.waitForFunction(() => window.QCAPA.atual?.img && window.QCAPA.atual._base);
    return await mediana(() => pagina.evaluate(mudar, { campo, valores }));
  } finally {
    await desmontar();
  }
}

/** The mean over these values, each with its draw, which is run at once and not with the next frame. */
function mudar({ campo, valores }: { campo: string; valores: string[] }): number {
  const entrada = document.querySelector<HTMLInputElement>(`#capa-${campo}`)!;
  const tela = document.querySelector<HTMLCanvasElement>('#capa-tela')!.getContext('2d')!;
  const noQuadro = window.requestAnimationFrame;
  let desenhar: FrameRequestCallback | undefined;
  window.requestAnimationFrame = (acao) => {
    desenhar = acao;
    return 0;
  };
  const inicio = performance.now();
  for (const valor of valores) {
    entrada.value = valor;
    entrada.dispatchEvent(new Event('input'));
    if (!desenhar) throw new Error('nothing was drawn');
    desenhar(0);
    desenhar = undefined;
    // A canvas may put its drawing off until somebody looks.
    tela.getImageData(0, 0, 1, 1);
  }
  const duracao = performance.now() - inicio;
  window.requestAnimationFrame = noQuadro;
  return duracao / valores.length;
}
