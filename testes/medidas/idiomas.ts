// What another language costs: at the start, and when the person changes to it.

import { montarBancada, porProjeto } from '../pagina/bancada.ts';
import { instanteDe } from './abertura.ts';
import { type Medida, mediana } from './medida.ts';

/**
 * Times the interface in Japanese at two moments of the start, and then a change of language with
 * this many clips on the timeline. The start figures come from the shared opening measure; the
 * change is timed by script inside an open page.
 */
const CLIPES = 300;

export const IDIOMAS: readonly Medida[] = [
  {
    nome: 'idioma: primeira pintura em japonês',
    unidade: 'ms',
    meta: 300,
    medir: () => instanteDe('first-contentful-paint', undefined, 'ja'),
  },
  {
    nome: 'idioma: pronta para editar em japonês',
    unidade: 'ms',
    meta: 700,
    medir: () => instanteDe('pronto', undefined, 'ja'),
  },
  { nome: `idioma: script de uma troca, ${CLIPES} clipes`, unidade: 'ms', meta: 100, medir: troca },
];

async function troca(): Promise<number> {
  const { abrir, desmontar } = await montarBancada();
  try {
    const { pagina } = await abrir();
    const clipes = Array.from({ length: CLIPES }, (_, i) => ({ caminho: '/sem.mp4', inicio: i, saida: 1 }));
    await porProjeto(pagina, { trilhas: [{ id: 'v', clipes }] });
    return await mediana(() =>
      pagina.evaluate(() => {
        const inicio = performance.now();
        // Goes back and forth between Japanese and English, so each of the six runs is a real
        // change and none asks for the language already set.
        window.QI18N.definirIdioma(window.QI18N.idiomaAtual() === 'ja' ? 'en' : 'ja');
        window.aplicarIdiomaNaTela();
        return performance.now() - inicio;
      }),
    );
  } finally {
    await desmontar();
  }
}
