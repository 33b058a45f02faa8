// What there is to see of a track: its chains as takes, and whether anything below shows through.

import type { Clipe, Trilha } from '../../../../comum/projeto/tipos.ts';
import { chromaAtivo } from '../../clipe/recorte.ts';
import { opacidadeAnimada } from '../../clipe/transformar.ts';
import { type Fita, fitas } from './fitas.ts';
import { type Pedaco, planejar } from './plano.ts';
import type { FonteDeClipe } from './tipos.ts';

export type Corrente = {
  /** Begins its labels. */
  marca: string;
  /** In frames of the film. */
  inicio: number;
  fim: number;
  /** The track's. */
  opacidade: number;
  pedacos: Pedaco[];
  fitas: Fita[];
};

export type Pista = {
  /** Begins its labels. */
  marca: string;
  correntes: Corrente[];
  /** Anything but the gaps lets through what lies below. */
  transparente: boolean;
  /** A clip comes out of what lies below or gives way to it. On the lowest track that is the film's black. */
  esmaecida: boolean;
};

/** A track in its place of the pile. */
export type Camada = Pista & {
  /** Its stream has an alpha plane. */
  alfa: boolean;
};

export function criarPista(
  trilha: Trilha,
  marca: string,
  { fps, fonteDe }: { fps: number; fonteDe: (clipe: Clipe) => FonteDeClipe },
): Pista {
  const { opacidade } = trilha;
  const clipes = opacidade > 0 ? trilha.clipes : [];
  const duracoes = clipes.map((clipe) => fonteDe(clipe).duracao);
  const correntes = planejar(clipes, duracoes, fps).map((pedacos, g): Corrente => {
    const daCorrente = `${marca}g${g}`;
    const [primeiro, ultimo] = [pedacos[0]!, pedacos.at(-1)!];
    return {
      marca: daCorrente,
      inicio: primeiro.inicio,
      fim: ultimo.inicio + ultimo.quadros,
      opacidade,
      pedacos,
      fitas: fitas(pedacos, { marca: daCorrente, fps, fonteDe }),
    };
  });
  const vistas = correntes.flatMap(({ fitas }) => fitas);
  return {
    marca,
    correntes,
    transparente: opacidade < 1 || vistas.some(({ clipe, fonte }) => vazado(clipe, fonte)),
    esmaecida: vistas.some(({ clipe }) => clipe.fadeEntrada > 0 || clipe.fadeSaida > 0),
  };
}

/** The chain, or some of its pieces, as a run with other inputs reads it. */
export function reler(
  corrente: Corrente,
  { fps, fonteDe }: { fps: number; fonteDe: (clipe: Clipe) => FonteDeClipe },
): Corrente {
  return { ...corrente, fitas: fitas(corrente.pedacos, { marca: corrente.marca, fps, fonteDe }) };
}

export function clipesDe(correntes: readonly Corrente[]): Clipe[] {
  return correntes.flatMap(({ pedacos }) => pedacos.map(({ clipe }) => clipe));
}

/** Whether what lies below the clip shows through it. */
export function vazado(clipe: Clipe, { mascara, transparente, duracao }: FonteDeClipe): boolean {
  return (
    clipe.opacidade < 1 ||
    Boolean(transparente) ||
    mascara !== null ||
    chromaAtivo(clipe) ||
    opacidadeAnimada(clipe.chaves, duracao)
  );
}
