// What the text screen costs with an hour of speech, in a real browser. Showing the transcript includes its
// layout; the other figures are script alone.

import { montarBancada, porProjeto, quadros } from '../pagina/bancada.ts';
import { type Medida, mediana } from './medida.ts';

/**
 * Opens the text screen on a made-up transcript of this many words and times one action on it per
 * measure. Every run loads the project again, waits for the speech to show, and then does its
 * timing inside the page. What an action needs beforehand is done off the clock. The page gets the
 * transcript from a stubbed route, so no speech has to be recognised.
 */
const PALAVRAS = 10_000;
const CAMINHO = '/palestra.wav';

type Acao = 'mostrar' | 'riscar' | 'desfazer' | 'buscar' | 'selecionar' | 'aplicar';

export const MODO_TEXTO: readonly Medida[] = [
  medida('mostrar a transcrição', 300, 'mostrar'),
  medida('riscar', 60, 'riscar'),
  medida('desfazer um risco', 60, 'desfazer'),
  medida('buscar', 60, 'buscar'),
  medida('um movimento da seleção', 8, 'selecionar'),
  medida('aplicar 1.000 trechos', 150, 'aplicar'),
];

function medida(nome: string, meta: number, acao: Acao): Medida {
  const medir = async (): Promise<number> => {
    const bancada = await montarBancada();
    try {
      const { pagina } = await bancada.abrir({ endereco: 'modo=texto' });
      const frase = 'hoje vamos falar sobre como editar um vídeo pelo texto'.split(' ');
      const palavras = Array.from({ length: PALAVRAS }, (_, i) => ({
        texto: frase[i % frase.length]!,
        de: i * 0.36,
        ate: i * 0.36 + 0.3,
      }));
      // Set before the project is loaded, so that the page's request for the transcript already
      // meets the stub. The last word ends at 3599.94 s, just inside the clip's 3600.
      await pagina.route('**/api/transcricao?*', (rota) => rota.fulfill({ json: { palavras } }));
      // Every tenth word is marked 0. No two of them touch, so 10,000 words give the 1,000
      // separate stretches that `aplicar` is named for.
      const textoCortado = palavras.map((_, i) => (i % 10 === 9 ? 0 : 1));
      const clipes = [{ caminho: CAMINHO, saida: 3600, textoCortado }];
      return await mediana(async () => {
        // Puts the project back before each run, since striking out, undoing and applying all
        // change it.
        await porProjeto(pagina, { trilhas: [{ id: 'a1', tipo: 'audio', clipes }] });
        await pagina.locator('.fala').waitFor();
        await quadros(pagina);
        return pagina.evaluate(cronometrar, { acao, caminho: CAMINHO });
      });
    } finally {
      await bancada.desmontar();
    }
  };
  return { nome: `modo texto: ${nome}, com 10.000 palavras`, unidade: 'ms', meta, medir };
}

async function cronometrar({ acao, caminho }: { acao: Acao; caminho: string }): Promise<number> {
  // The events bubble so that listeners on a parent element hear them too, and `buttons: 1` says
  // that the main button is held, as in a drag.
  const naPalavra = (tipo: string, i: number) =>
    document
      .querySelector(`[data-i="${i}"]`)!
      .dispatchEvent(new MouseEvent(tipo, { bubbles: true, buttons: 1 }));
  const busca = document.querySelector<HTMLInputElement>('#tx-busca')!;
  const acoes = {
    mostrar() {
      const lida = window.APP.transcricoes[caminho]!;
      // The same words in a new array: a comparison by identity sees a changed transcript, so the
      // drawing can't be skipped on that ground.
      lida.palavras = [...lida.palavras];
      window.redesenhar();
      // Asking for a word's box lays out its paragraph, which the browser would leave to the next frame.
      document.querySelector('.palavra')!.getBoundingClientRect();
    },
    riscar: () => naPalavra('dblclick', 5),
    desfazer: () => window.desfazer(),
    buscar() {
      // Alternates between two searches, so the box never gets the text it already holds.
      busca.value = busca.value === 'vídeo' ? 'editar um' : 'vídeo';
      busca.dispatchEvent(new Event('input'));
      busca.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
    },
    selecionar: () => naPalavra('mouseover', 40),
    aplicar: () => document.querySelector<HTMLElement>('#tx-aplicar')!.click(),
  };
  // An undo needs something to take back, and a selection has to begin with a press. Both are done
  // here, before the clock: the drag starts on word 5 and the timed move reaches word 40.
  if (acao === 'desfazer') acoes.riscar();
  if (acao === 'selecionar') naPalavra('mousedown', 5);
  // The timeout set inside the frame callback normally runs after that frame is painted, so layout
  // and paint caused by the preparation stay out of the figure.
  await new Promise((seguir) => requestAnimationFrame(() => setTimeout(seguir)));
  const inicio = performance.now();
  acoes[acao]();
  // The page's mutation observers run before this goes on.
  await Promise.resolve();
  return performance.now() - inicio;
}
