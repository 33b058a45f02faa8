import { linha } from '../../programas/grafo.ts';

/** Before `asplit`: each frame of sound goes to every copy, so few large ones cost a tenth of many. */
const JUNTAR_AMOSTRAS = 'asetnsamples=n=8192:p=0';

/**
 * A label for each reader of an input, in the order of `entradas`: a stream can be read once only, so
 * inputs with several readers are copied.
 */
export function repartir(
  entradas: readonly number[],
  tipo: 'v' | 'a',
): { partes: string[]; origens: string[] } {
  const origens = entradas.map((entrada) => `${entrada}:${tipo}`);
  const partes = [...new Set(entradas)].flatMap((entrada) => {
    const leitores = [...entradas.keys()].filter((i) => entradas[i] === entrada);
    if (leitores.length === 1) return [];
    for (const i of leitores) origens[i] = `e${tipo}${i}`;
    const copiar = tipo === 'v' ? ['split'] : [JUNTAR_AMOSTRAS, 'asplit'];
    const filtros = [...copiar.slice(0, -1), `${copiar.at(-1)}=${leitores.length}`];
    return [
      linha(
        [`${entrada}:${tipo}`],
        filtros,
        leitores.map((i) => `e${tipo}${i}`),
      ),
    ];
  });
  return { partes, origens };
}
