// Draws texts onto transparent images cut to their size.

import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { sondar } from '../../programas/capacidades.ts';
import { emConjunto } from '../../sistema/conjunto.ts';
import { existe } from '../../sistema/existe.ts';
import type { Desenhador, Fundo, Tela } from '../desenhador/tipos.ts';
import { filtrosDe, grafoDaTela } from './cadeias.ts';
import { larguraDe, medirMaiuscula } from './medir.ts';
import { rodarFFmpeg } from './rodar.ts';

export const FFMPEG: Desenhador = {
  nome: 'ffmpeg',
  larguraDe,
  maiuscula: medirMaiuscula,
  // The filters are built before the request joins a shared run, so a text with a bad colour
  // rejects here by itself.
  pintar: async ({ escritas, ...imagem }) => pintar({ ...imagem, filtros: await filtrosDe(escritas) }),
};

/** Whether the present ffmpeg can write at all. */
export async function disponivel(): Promise<boolean> {
  return (await sondar()).filtros.has('drawtext');
}

type Pedido = Tela & { destino: string; fundos: readonly Fundo[]; filtros: readonly string[] };

const pintar = emConjunto<Pedido, string>({
  // Estimates what one request adds to the command line: its graph, its path and about 60
  // characters of output options.
  tamanho: (pedido) => ramo(pedido, 0).length + pedido.destino.length + 60,
  maximo: 25,
  executar: async (pedidos) => {
    // ffmpeg does not create missing folders; the set spares repeats when images share one.
    for (const pasta of new Set(pedidos.map(({ destino }) => dirname(destino)))) {
      await mkdir(pasta, { recursive: true });
    }
    const { status, log } = await rodarFFmpeg([
      ...['-y', '-hide_banner', '-loglevel', 'error'],
      // Small images: threads would take longer to start than to help.
      ...['-filter_complex_threads', '1', '-filter_complex', pedidos.map(ramo).join(';')],
      ...pedidos.flatMap(({ destino }, i) => [
        ...['-map', `[i${i}]`, '-frames:v', '1', '-update', '1', '-threads', '1', destino],
      ]),
    ]);
    const destinos = pedidos.map(({ destino }) => destino);
    const prontas = await Promise.all(destinos.map(existe));
    // Exit status 0 is not enough: each image must also exist. Paths are returned in the order of
    // the requests, one for each.
    if (status === 0 && prontas.every(Boolean)) return destinos;
    throw new Error(`o ffmpeg não desenhou o texto:\n${log.trimEnd().split('\n').slice(-6).join('\n')}`);
  },
});

/**
 * The index keeps labels apart within the joined graph (`i0t0`, `i1t0`), and its `i0`, `i1`
 * outputs must match the `-map` arguments above.
 */
const ramo = (pedido: Pedido, i: number): string =>
  grafoDaTela(pedido, pedido.fundos, pedido.filtros, `i${i}`);
