// Ordinary films made by chance, of the plainest things that people put into one: clips in a row, cuts, transitions, speeds,
// fades, photos, a second picture track, music, a narration. Small and short, so that hundreds are made in minutes.

import type { Acaso } from './acaso.ts';

/** What the film plays of its files. All have the sound of one steady tone of their own. */
export type Peca = {
  caminho: string;
  inicio: number;
  entrada: number;
  saida: number;
  velocidade?: number;
  volume?: number;
  mudo?: boolean;
  fadeEntrada?: number;
  fadeSaida?: number;
  transicao?: string;
  transicaoDuracao?: number;
};

export type Pista = {
  id: string;
  tipo: 'video' | 'audio';
  clipes: Peca[];
  volume?: number;
  mudo?: boolean;
  envelope?: string;
};

export type FilmeSorteado = {
  fps: number;
  trilhas: Pista[];
  audio: { ducking: boolean; duckingTrilha: string };
};

export type Arquivos = {
  filmes: readonly string[];
  fotos: readonly string[];
  musica: string;
  narracao: string;
};

/** Seconds that each of the films lasts; the song is longer than any film that is made here, the narration shorter. */
export const SEGUNDOS = { filme: 6, musica: 30, narracao: 3 };

export function sortearFilme(acaso: Acaso, { filmes, fotos, musica, narracao }: Arquivos): FilmeSorteado {
  const entre = (menor: number, maior: number): number => emCentesimos(menor + acaso() * (maior - menor));
  const um = <T>(lista: readonly T[]): T => lista[Math.floor(acaso() * lista.length)]!;
  const asVezes = (parte: number): boolean => acaso() < parte;

  function sortearPeca(inicio: number): Peca {
    if (asVezes(0.15)) return { caminho: um(fotos), inicio, entrada: 0, saida: entre(0.5, 1.5) };
    const entrada = asVezes(0.3) ? 0 : entre(0, 3);
    return {
      ...{ caminho: um(filmes), inicio, entrada, saida: entrada + entre(0.5, 2) },
      ...(asVezes(0.25) && { velocidade: um([0.5, 0.75, 1.25, 1.5, 2]) }),
      ...(asVezes(0.2) && { volume: um([0.5, 1.5]) }),
      ...(asVezes(0.1) && { mudo: true }),
      ...(asVezes(0.1) && { fadeEntrada: 0.2 }),
      ...(asVezes(0.1) && { fadeSaida: 0.2 }),
    };
  }

  /** |  A  |  B  | -> |  A1  |  A2  |  B  |, as the blade leaves it. */
  function dividir(peca: Peca): Peca[] {
    const { entrada, saida, inicio, velocidade = 1, fadeSaida: _, ...campos } = peca;
    const { fadeEntrada: __, ...semFades } = campos;
    const meio = emCentesimos((entrada + saida) / 2);
    return [
      { ...campos, inicio, entrada, saida: meio, velocidade },
      { ...semFades, inicio: inicio + (meio - entrada) / velocidade, entrada: meio, saida, velocidade },
    ];
  }

  function sortearPista(id: string, quantas: number): Pista {
    const clipes: Peca[] = [];
    let agora = id === 'v1' || asVezes(0.5) ? 0 : entre(0.2, 2);
    for (let i = 0; i < quantas; i++) {
      const anterior = clipes.at(-1);
      const peca = sortearPeca(agora);
      if (anterior && agora === fimDe(anterior) && asVezes(0.3)) {
        // The clip that follows moves under the one before it, as the page and the agents' tools have it.
        const dura = emCentesimos(0.4 * Math.min(0.8, duracaoDe(anterior), duracaoDe(peca)));
        Object.assign(anterior, { transicao: 'fade', transicaoDuracao: dura });
        peca.inicio -= dura;
      }
      const pedacos = asVezes(0.15) && !fotos.includes(peca.caminho) ? dividir(peca) : [peca];
      clipes.push(...pedacos);
      agora = fimDe(clipes.at(-1)!) + (asVezes(0.1) ? entre(0.1, 0.5) : 0);
    }
    return { id, tipo: 'video', clipes };
  }

  const camadas = um([1, 1, 2, 3]);
  const trilhas = Array.from({ length: camadas }, (_, i) =>
    sortearPista(`v${i + 1}`, i ? um([1, 2]) : 1 + Math.floor(acaso() * 6)),
  );
  const fim = Math.max(...trilhas.flatMap(({ clipes }) => clipes.map(fimDe)));
  if (asVezes(0.6)) {
    const dura = asVezes(0.5) ? fim + 2 : entre(0.3, fim);
    const inicio = asVezes(0.7) ? 0 : entre(0, fim / 2);
    const linha = asVezes(0.3) && `0:1,${emCentesimos(fim / 2)}:0.3,${emCentesimos(fim)}:1`;
    trilhas.push({
      ...{ id: 'm', tipo: 'audio', volume: um([1, 0.5]) },
      clipes: [{ caminho: musica, inicio, entrada: entre(0, 3), saida: 3 + dura }],
      ...(linha && { envelope: linha }),
    });
  }
  const narrada = asVezes(0.4);
  if (narrada)
    trilhas.push({
      ...{ id: 'n', tipo: 'audio' },
      clipes: [{ caminho: narracao, inicio: entre(0, fim / 2), entrada: 0, saida: entre(0.5, 2.5) }],
    });
  const ducking = narrada && asVezes(0.5);
  return { fps: um([30, 30, 25]), trilhas, audio: { ducking, duckingTrilha: ducking ? 'n' : '' } };
}

export function duracaoDe({ entrada, saida, velocidade = 1 }: Peca): number {
  return (saida - entrada) / velocidade;
}

export function fimDe(peca: Peca): number {
  return peca.inicio + duracaoDe(peca);
}

function emCentesimos(valor: number): number {
  return Math.round(valor * 100) / 100;
}
