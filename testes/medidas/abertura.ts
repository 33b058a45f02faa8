// How long the person looks at an empty window: from the address being opened, with nothing cached.

import { montarBancada } from '../pagina/bancada.ts';
import { type Medida, mediana } from './medida.ts';

export const ABERTURA: readonly Medida[] = [
  {
    nome: 'página: primeira pintura',
    unidade: 'ms',
    meta: 300,
    medir: () => instanteDe('first-contentful-paint'),
  },
  { nome: 'página: pronta para editar', unidade: 'ms', meta: 700, medir: () => instanteDe('pronto') },
  {
    nome: 'página: pronta para editar no Modo Simples',
    unidade: 'ms',
    meta: 700,
    medir: () => instanteDe('pronto', 'modo=simples'),
  },
];

/** By the page's own clock, which starts with the navigation. */
export async function instanteDe(marca: string, endereco?: string, idioma = 'pt'): Promise<number> {
  const { abrir, desmontar, motor } = await montarBancada();
  try {
    await motor.pedir('/api/config', { idioma });
    return await mediana(async () => {
      const { pagina } = await abrir(endereco === undefined ? {} : { endereco });
      const achada = await pagina.waitForFunction((nome) => performance.getEntriesByName(nome)[0], marca);
      const instante = await achada.evaluate((entrada) => entrada!.startTime);
      await pagina.context().close();
      return instante;
    });
  } finally {
    // The later measures share this home, and look for Portuguese texts.
    await motor.pedir('/api/config', { idioma: 'pt' });
    await desmontar();
  }
}
