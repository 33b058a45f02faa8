// The clips of one track as streams of sound that run from the film's start. Clips that don't overlap
// share one: hundreds that are mixed, each silent most of the time, take longer than the film.

import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { cadeiaAudio } from '../../clipe/filtros.ts';
import { decimais, linha } from '../../programas/grafo.ts';
import { repartir } from './leitura.ts';
import type { FonteDeClipe } from './tipos.ts';

/** A clip's sound, to be read to the label `rotulo`. */
export type Leitura = { fonte: FonteDeClipe; rotulo: string };

type Fila = {
  /** In samples. */
  fim: number;
  rotulos: string[];
};

/** Samples a second of every clip's chain. */
const TAXA = 48000;
/** Neighbours overlap by less through the rounding of their times. */
const FOLGA = TAXA / 1000;

/** Writes the clips' lines and gives the labels of the streams. `leituras` grows by what they read. */
export function enfileirar(
  partes: string[],
  clipes: readonly Clipe[],
  marca: string,
  leituras: Leitura[],
  fonteDe: (clipe: Clipe) => FonteDeClipe,
): string[] {
  const filas: Fila[] = [];
  for (const clipe of clipes) {
    const fonte = fonteDe(clipe);
    const k = leituras.length;
    const ctx = { info: fonte.info, offset: 0, duracaoFinal: fonte.duracao };
    const som = cadeiaAudio(clipe, { ...ctx, indice: k, rotuloFonte: `s${k}` });
    if (!som) continue;
    leituras.push({ fonte, rotulo: `s${k}` });
    const inicio = Math.round(clipe.inicio * TAXA);
    const fim = Math.round((clipe.inicio + fonte.duracao) * TAXA);
    const livre = filas.find((fila) => fila.fim <= inicio + FOLGA);
    const fila = livre ?? { fim: 0, rotulos: [] };
    if (!livre) filas.push(fila);
    const espera = Math.max(0, inicio - fila.fim);
    const filtros = [
      ...(espera ? [`adelay=${espera}S|${espera}S`] : []),
      // To the sample, or what follows would drift.
      'apad',
      `atrim=end_sample=${fim - fila.fim}`,
      'asetpts=N/SR/TB',
    ];
    partes.push(som.parte, linha([som.rotulo], filtros, [`b${k}`]));
    fila.rotulos.push(`b${k}`);
    fila.fim = fim;
  }
  return filas.map(({ rotulos }, i) => {
    if (rotulos.length === 1) return rotulos[0]!;
    partes.push(linha(rotulos, [`concat=n=${rotulos.length}:v=0:a=1`], [`${marca}_${i}`]));
    return `${marca}_${i}`;
  });
}

/** The lines that read the clips' sound from the inputs, each from its first sample on. */
export function lerSons(leituras: readonly Leitura[]): string[] {
  const { partes, origens } = repartir(
    leituras.map(({ fonte }) => fonte.entrada),
    'a',
  );
  const lidas = leituras.map(({ fonte: { trecho }, rotulo }, i) => {
    const de = decimais(trecho?.de ?? 0, 6);
    const cortar = trecho ? [`atrim=start=${de}:end=${decimais(trecho.ate, 6)}`, `asetpts=PTS-${de}/TB`] : [];
    // A decoder may begin late after a cut. From here on samples are counted and times are not.
    return linha([origens[i]!], [...cortar, 'aresample=async=1:first_pts=0'], [rotulo]);
  });
  return [...partes, ...lidas];
}
