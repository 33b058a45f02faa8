// The clips of one track as streams of sound that run from the film's start. Clips that don't overlap
// share one: hundreds that are mixed, each silent most of the time, take longer than the film.

import { duracaoBruta } from '../../../../comum/projeto/tempo.ts';
import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { panorama } from '../../clipe/audio.ts';
import { lerSom } from '../../clipe/esparso.ts';
import { cadeiaSeguida, FORMATO } from '../../clipe/filtros.ts';
import { linha } from '../../programas/grafo.ts';
import { PREENCHER_SOM, situarSom } from '../../programas/som.ts';
import { repartir } from './leitura.ts';
import type { FonteDeClipe } from './tipos.ts';
import type { Voz } from './vozes.ts';

/** A clip's sound, to be read to the label `rotulo`. */
export type Leitura = { fonte: FonteDeClipe; rotulo: string };

type Fila = {
  /** In samples. */
  fim: number;
  rotulos: string[];
};

/** Samples a second of every clip's chain. */
export const TAXA = 48000;
/** Neighbours overlap by less through the rounding of their times. */
const FOLGA = TAXA / 1000;

/** A stream of sound that begins with its first sample, and its place in the film, in samples. */
export type Trecho = { rotulo: string; inicio: number; fim: number };

/** Writes the lines of the sounds. `leituras` grows by what they read. */
export function tocar(
  partes: string[],
  vozes: readonly Voz[],
  leituras: Leitura[],
  fonteDe: (clipe: Clipe) => FonteDeClipe,
  pan = 0,
): Trecho[] {
  return vozes.map(({ clipes, cruzamentos }) => {
    const rotulo = `a${leituras.length}`;
    const rotuloFonte = lerVoz(partes, clipes, leituras, fonteDe);
    const medidos = clipes.map((clipe) => {
      const { duracao, voz } = fonteDe(clipe);
      return { clipe, duracao, voz };
    });
    const lados = panorama(pan, fonteDe(clipes[0]!).info.mono);
    partes.push(cadeiaSeguida(medidos, { rotuloFonte, offset: 0, rotulo, cruzamentos, lados }).parte);
    const { clipe, duracao } = medidos.at(-1)!;
    const inicio = Math.round(clipes[0]!.inicio * TAXA);
    return { rotulo, inicio, fim: Math.round((clipe.inicio + duracao) * TAXA) };
  });
}

/** Gives the label of all that the clips use of their file, one after the other. */
function lerVoz(
  partes: string[],
  clipes: readonly Clipe[],
  leituras: Leitura[],
  fonteDe: (clipe: Clipe) => FonteDeClipe,
): string {
  const rotulo = `s${leituras.length}`;
  const fontes = clipes.map(fonteDe);
  const [primeira, ultima] = [fontes[0]!, fontes.at(-1)!];
  if (clipes.length === 1) {
    leituras.push({ fonte: primeira, rotulo });
    return rotulo;
  }
  if (primeira.trecho && ultima.trecho && fontes.every(({ entrada }) => entrada === primeira.entrada)) {
    const trecho = { ...primeira.trecho, ate: ultima.trecho.ate };
    leituras.push({ fonte: { ...primeira, trecho }, rotulo });
    return rotulo;
  }
  let lidos = 0;
  const pedacos = clipes.map((clipe, i) => {
    const pedaco = `${rotulo}p${i}`;
    leituras.push({ fonte: fontes[i]!, rotulo: pedaco });
    const desde = Math.round(lidos * TAXA);
    lidos += duracaoBruta(clipe);
    // To the sample, or the seams would be heard.
    const corte = ['apad', `atrim=end_sample=${Math.round(lidos * TAXA) - desde}`, 'asetpts=N/SR/TB'];
    partes.push(linha([pedaco], [FORMATO, ...corte], [`${pedaco}c`]));
    return `${pedaco}c`;
  });
  partes.push(linha(pedacos, [`concat=n=${pedacos.length}:v=0:a=1`], [`${rotulo}j`]));
  return `${rotulo}j`;
}

/** Writes the lines that put each sound in its place, and gives the labels of the streams. */
export function enfileirar(partes: string[], trechos: readonly Trecho[], marca: string): string[] {
  const filas: Fila[] = [];
  for (const [k, { rotulo, inicio, fim }] of trechos.entries()) {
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
    partes.push(linha([rotulo], filtros, [`${marca}b${k}`]));
    fila.rotulos.push(`${marca}b${k}`);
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
  const lidas = leituras.map(({ fonte: { trecho, inicioDoSom }, rotulo }, i) => {
    const cortar = trecho ? lerSom(trecho) : [];
    // A decoder may begin late after a cut. From here on samples are counted and times are not.
    return linha([origens[i]!], [...situarSom(inicioDoSom), ...cortar, PREENCHER_SOM], [rotulo]);
  });
  return [...partes, ...lidas];
}
