// What a key costs in the command palette, in a real browser: the search, the new list and its layout.

import { montarBancada } from '../pagina/bancada.ts';
import { type Medida, mediana } from './medida.ts';

export const PALETA: readonly Medida[] = [
  { nome: 'paleta: uma tecla', unidade: 'ms', meta: 8, medir: umaTecla },
];

async function umaTecla(): Promise<number> {
  const bancada = await montarBancada();
  try {
    const { pagina } = await bancada.abrir();
    await pagina.keyboard.press('Control+k');
    return await mediana(() => pagina.evaluate(digitar, 'trilha de'));
  } finally {
    await bancada.desmontar();
  }
}

/** The mean over the letters of a query that keeps the list long. */
function digitar(consulta: string): number {
  const campo = document.querySelector<HTMLInputElement>('#paleta-campo')!;
  const inicio = performance.now();
  for (let letras = 1; letras <= consulta.length; letras++) {
    campo.value = consulta.slice(0, letras);
    campo.dispatchEvent(new Event('input'));
    document.body.getBoundingClientRect();
  }
  return (performance.now() - inicio) / consulta.length;
}
