// Ordinary films made by chance, of the plainest things that people put into one: clips in a row, cuts, transitions, speeds,
// fades, photos, more picture tracks, music, a narration. Small and short, so that hundreds are made in minutes.

import type { Acaso } from './acaso.ts';

/** What the film plays of its files. All have the sound of one steady tone of their own. */
export type Peca = {
  caminho: string;
  inicio: number;
  entrada: number;
  saida: number;
  velocidade?: number;
  /** Frames are drawn between those of slow motion. */
  suave?: boolean;
  /** From the speed at the clip's first moment in a straight line to that at its last. */
  envelopeVelocidade?: string;
  reverso?: boolean;
  /** Seconds for which its first frame stands still. */
  congelar?: number;
  movimento?: string;
  volume?: number;
  mudo?: boolean;
  fadeEntrada?: number;
  fadeSaida?: number;
  fadeAudioEntrada?: number;
  fadeAudioSaida?: number;
  transicao?: string;
  transicaoDuracao?: number;
};

export type Pista = {
  id: string;
  tipo: 'video' | 'audio';
  clipes: Peca[];
  volume?: number;
  mudo?: boolean;
  solo?: boolean;
  oculta?: boolean;
  opacidade?: number;
  pan?: number;
  envelope?: string;
};

export type FilmeSorteado = {
  fps: number;
  abreEmPreto: number;
  fechaEmPreto: number;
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
    const movimento = asVezes(0.2) && { movimento: um(['aproximar', 'afastar', 'panDireita']) };
    if (asVezes(0.15))
      return { caminho: um(fotos), inicio, entrada: 0, saida: entre(0.5, 1.5), ...movimento };
    const entrada = asVezes(0.3) ? 0 : entre(0, 3);
    const peca = { caminho: um(filmes), inicio, entrada, saida: entrada + entre(0.5, 2), ...movimento };
    if (asVezes(0.05)) return { ...peca, congelar: entre(0.3, 1) };
    return {
      ...peca,
      ...(asVezes(0.1)
        ? { envelopeVelocidade: rampa(peca) }
        : asVezes(0.25) && { velocidade: um(VELOCIDADES) }),
      ...(asVezes(0.1) && { suave: true }),
      ...(asVezes(0.1) && { reverso: true }),
      ...(asVezes(0.2) && { volume: um([0.5, 1.5]) }),
      ...(asVezes(0.1) && { mudo: true }),
      ...(asVezes(0.1) && { fadeEntrada: 0.2 }),
      ...(asVezes(0.1) && { fadeSaida: 0.2 }),
      ...(asVezes(0.1) && { fadeAudioEntrada: 0.2 }),
      ...(asVezes(0.1) && { fadeAudioSaida: 0.2 }),
    };
  }

  function rampa({ entrada, saida }: Peca): string {
    const [de, ate] = um([
      [0.5, 2],
      [2, 0.5],
      [1, 3],
    ]);
    return `0:${de},${emCentesimos(saida - entrada)}:${ate}`;
  }

  /** |  A  |  B  | -> |  A1  |  A2  |  B  |, as the blade leaves it. */
  function dividir(peca: Peca): Peca[] {
    const { entrada, saida, inicio, velocidade = 1, fadeSaida, fadeAudioSaida, ...campos } = peca;
    const { fadeEntrada: _, fadeAudioEntrada: __, ...semFades } = campos;
    const meio = emCentesimos((entrada + saida) / 2);
    const fades = { ...(fadeSaida && { fadeSaida }), ...(fadeAudioSaida && { fadeAudioSaida }) };
    return [
      { ...campos, inicio, entrada, saida: meio, velocidade },
      {
        ...semFades,
        ...fades,
        inicio: inicio + (meio - entrada) / velocidade,
        entrada: meio,
        saida,
        velocidade,
      },
    ];
  }

  /** |  A  |x|  B  | -> |  A  |  B  |, for a song of which a second is taken out. */
  function encurtar(peca: Peca): Peca[] {
    const [antes, depois] = dividir(peca);
    return [antes!, { ...depois!, entrada: depois!.entrada + 1, saida: depois!.saida + 1 }];
  }

  /** Takes the sound off a clip and begins it a little earlier, so that it is heard before its picture is seen. */
  function separarSom({ clipes }: Pista): Pista[] {
    const peca = um(clipes);
    const { caminho, inicio, entrada, saida, velocidade = 1, volume = 1, mudo } = peca;
    if (inteira(peca) || mudo) return [];
    peca.mudo = true;
    const antes = Math.min(0.2, inicio * velocidade, entrada);
    const som = { caminho, inicio: inicio - antes / velocidade, entrada: entrada - antes, saida };
    return [{ id: 's', tipo: 'audio', clipes: [{ ...som, velocidade, volume }] }];
  }

  const inteira = ({ caminho, reverso, envelopeVelocidade, congelar, movimento }: Peca): boolean =>
    fotos.includes(caminho) || Boolean(reverso || envelopeVelocidade || congelar || movimento);

  function sortearPista(id: string, quantas: number): Pista {
    const clipes: Peca[] = [];
    let agora = asVezes(id === 'v1' ? 0.9 : 0.5) ? 0 : entre(0.2, 2);
    for (let i = 0; i < quantas; i++) {
      const anterior = clipes.at(-1);
      const peca = sortearPeca(agora);
      if (anterior && agora === fimDe(anterior) && asVezes(0.3)) {
        // The clip that follows moves under the one before it, as the page and the agents' tools have it.
        const dura = emCentesimos(0.4 * Math.min(0.8, duracaoDe(anterior), duracaoDe(peca)));
        Object.assign(anterior, { transicao: um(TRANSICOES), transicaoDuracao: dura });
        peca.inicio -= dura;
      }
      const pedacos = asVezes(0.15) && !inteira(peca) ? dividir(peca) : [peca];
      clipes.push(...pedacos);
      agora = fimDe(clipes.at(-1)!) + (asVezes(0.1) ? entre(0.1, 0.5) : 0);
    }
    return { id, tipo: 'video', clipes, ...(asVezes(0.1) && { mudo: true }) };
  }

  const camadas = um([1, 1, 2, 3]);
  const trilhas: Pista[] = Array.from({ length: camadas }, (_, i) => ({
    ...sortearPista(`v${i + 1}`, i ? um([1, 2]) : 1 + Math.floor(acaso() * 8)),
    ...(i && asVezes(0.1) && { oculta: true }),
    ...(i && asVezes(0.2) && { opacidade: 0.5 }),
  }));
  const fim = Math.max(...trilhas.flatMap(({ clipes }) => clipes.map(fimDe)));
  if (asVezes(0.15)) trilhas.push(...separarSom(trilhas[0]!));
  const narrada = asVezes(0.4);
  const ducking = narrada && asVezes(0.5);
  const lado = () => asVezes(0.1) && { pan: um([-1, -0.5, 0.5, 1]) };
  if (asVezes(0.6)) {
    const dura = asVezes(0.5) ? fim + 2 : entre(0.3, fim);
    const inicio = asVezes(0.7) ? 0 : entre(0, fim / 2);
    const linha = asVezes(0.3) && `0:1,${emCentesimos(fim / 2)}:0.3,${emCentesimos(fim)}:1`;
    const cancao: Peca = { caminho: musica, inicio, entrada: entre(0, 3), saida: 3 + dura };
    if (asVezes(0.2)) cancao.fadeAudioSaida = 0.3;
    trilhas.push({
      id: 'm',
      tipo: 'audio',
      volume: um([1, 0.5]),
      ...lado(),
      clipes: asVezes(0.2) ? encurtar(cancao) : [cancao],
      ...(linha && { envelope: linha }),
      ...(!ducking && asVezes(0.05) && { solo: true }),
    });
  }
  if (narrada)
    trilhas.push({
      id: 'n',
      tipo: 'audio',
      ...lado(),
      clipes: [{ caminho: narracao, inicio: entre(0, fim / 2), entrada: 0, saida: entre(0.5, 2.5) }],
    });
  return {
    fps: um([30, 30, 25, 24, 60]),
    trilhas,
    audio: { ducking, duckingTrilha: ducking ? 'n' : '' },
    abreEmPreto: asVezes(0.1) ? 0.3 : 0,
    fechaEmPreto: asVezes(0.1) ? 0.3 : 0,
  };
}

const VELOCIDADES = [0.5, 0.75, 1.25, 1.5, 2];
const TRANSICOES = ['fade', 'fade', 'dissolver', 'cortina', 'desliza', 'abrir'];

export function duracaoDe(peca: Peca): number {
  const { entrada, saida, velocidade = 1, congelar } = peca;
  if (congelar) return congelar;
  const rampa = rampaDe(peca);
  return rampa ? Math.log(rampa.ate / rampa.de) / rampa.porSegundo : (saida - entrada) / velocidade;
}

/** Speeds, and by how much they change in a second of the file. */
export function rampaDe({
  entrada,
  saida,
  envelopeVelocidade,
}: Peca): { de: number; ate: number; porSegundo: number } | undefined {
  if (!envelopeVelocidade) return undefined;
  const [de, ate] = envelopeVelocidade.split(',').map((ponto) => Number(ponto.split(':')[1]));
  return { de: de!, ate: ate!, porSegundo: (ate! - de!) / (saida - entrada) };
}

export function fimDe(peca: Peca): number {
  return peca.inicio + duracaoDe(peca);
}

function emCentesimos(valor: number): number {
  return Math.round(valor * 100) / 100;
}
