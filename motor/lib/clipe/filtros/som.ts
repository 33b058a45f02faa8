// The sound of one clip, or of several that play on where the one before ends: from its file to a stereo stream that
// stands at its place on the timeline.

import {
  type CampoDeFade,
  fadesSeguem,
  type Medido,
  trechoDoFade,
  velocidadeJunta,
} from '../../../../comum/clipes.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { curto, decimais, finito, linha, tempo } from '../../programas/grafo.ts';
import { type MedidaDaVoz, tratar } from '../audio-cadeia.ts';
import { campo } from './campo.ts';
import { amostras, atraso, type Comeco, emendar, FADE_MINIMO, FUSAO } from './som/emendar.ts';
import { noRitmo } from './som/ritmo.ts';

type Tocado = Medido & { voz?: MedidaDaVoz | undefined };

type LugarDoSom = {
  /** The label of what is used of the file, from the first sample on. */
  rotuloFonte: string;
  /** Where the sound starts on the timeline, in seconds. */
  offset: number;
  /** The output label. */
  rotulo: string;
  /** Seconds over which the sound takes over from the one before it, and gives way to the next. */
  cruzamentos?: { entrada: number; saida: number };
  /** Filters for its place between left and right. */
  lados?: readonly string[];
};

export type ContextoDeAudio = LugarDoSom & {
  info: { temAudio: boolean };
  /** How long the clip lasts on the timeline, in seconds. */
  duracaoFinal: number;
};

export type CadeiaDeAudio = { parte: string; rotulo: string };

/** Two channels from the start: every delay gives one value for each. */
export const FORMATO = 'aformat=sample_fmts=fltp:sample_rates=48000:channel_layouts=stereo';

export function temSom(clipe: Clipe, { temAudio }: ContextoDeAudio['info']): boolean {
  return finito(clipe.volume ?? 1, 'volume') !== 0 && !clipe.mudo && temAudio;
}

/** The clip's graph lines and the label of its sound; null when it gives none. */
export function cadeiaAudio(clipe: Clipe, ctx: ContextoDeAudio): CadeiaDeAudio | null {
  return temSom(clipe, ctx.info) ? cadeiaSeguida([{ clipe, duracao: ctx.duracaoFinal }], ctx) : null;
}

/** The same of clips of which each plays on where the one before ends. */
export function cadeiaSeguida(clipes: readonly Tocado[], lugar: LugarDoSom): CadeiaDeAudio {
  const { rotuloFonte: fonte, rotulo, offset, cruzamentos, lados = [] } = lugar;
  const duracao = clipes.reduce((soma, medido) => soma + medido.duracao, 0);
  const entrada = [FORMATO, ...(clipes[0]!.clipe.reverso ? ['areverse'] : [])];
  const velocidade = velocidadeJunta(clipes.map(({ clipe }) => clipe));
  const ritmo = noRitmo(velocidade, { fonte, entrada, rotulo, duracao });
  const trechos = porNivel(clipes);
  const [unico] = trechos;
  const nivelado =
    unico && trechos.length === 1
      ? { ...ritmo, filtros: [...ritmo.filtros, ...nivelar(unico, 0)] }
      : nivelarTrechos(ritmo, trechos, rotulo);
  const filtros = [
    ...nivelado.filtros,
    ...bordas(clipes, duracao, cruzamentos),
    FORMATO,
    ...lados,
    ...atraso(offset),
  ];
  return { parte: [...nivelado.partes, linha([nivelado.fonte], filtros, [rotulo])].join(';'), rotulo };
}

/** Clips in a row that sound alike, and seconds from the first of all. */
type Trecho = { clipes: Tocado[]; inicio: number; fim: number };

function porNivel(clipes: readonly Tocado[]): Trecho[] {
  const trechos: Trecho[] = [];
  for (const medido of clipes) {
    const aberto = trechos.at(-1);
    const inicio = aberto?.fim ?? 0;
    const fim = inicio + medido.duracao;
    if (aberto && soaIgual(aberto.clipes.at(-1)!, medido)) {
      aberto.clipes.push(medido);
      aberto.fim = fim;
    } else {
      trechos.push({ clipes: [medido], inicio, fim });
    }
  }
  return trechos;
}

function soaIgual(a: Medido, b: Medido): boolean {
  return (
    a.clipe.volume === b.clipe.volume &&
    JSON.stringify(a.clipe.audio) === JSON.stringify(b.clipe.audio) &&
    fadesSeguem(a, b, ['fadeAudioEntrada', 'fadeAudioSaida'])
  );
}

/** Treatment, volume and fades of clips that sound alike, in a stream that begins at the second `relogio`. */
function nivelar({ clipes, inicio }: Trecho, relogio: number): string[] {
  const { clipe, voz } = clipes[0]!;
  const volume = finito(clipe.volume ?? 1, 'volume');
  return [
    // Before volume and fades, or a compressor would lift the tail of a fade.
    ...tratar(clipe.audio, voz),
    ...(volume === 1 ? [] : [`volume=${curto(volume)}`]),
    ...fadesDe(clipes).flatMap((fade) => afade(fade, relogio - inicio)),
  ];
}

/** Seconds that a treatment hears before its stretch, so that it starts at the level at which it would stand. */
const ANTES = 1;

/** Every stretch with its own level, faded into the next. */
function nivelarTrechos(ritmo: Comeco, trechos: readonly Trecho[], rotulo: string): Comeco {
  const copias = trechos.map((_, k) => `${rotulo}c${k}`);
  const partes = [
    ...ritmo.partes,
    linha([ritmo.fonte], [...ritmo.filtros, `asplit=${trechos.length}`], copias),
  ];
  const pedacos = trechos.map((trecho, k) => {
    const antes = Math.min(ANTES, trecho.inicio);
    const [desde, inicio, fim] = [trecho.inicio - antes, trecho.inicio, trecho.fim].map(amostras) as [
      number,
      number,
      number,
    ];
    const filtros = [
      `atrim=start_sample=${desde}:end_sample=${fim + amostras(FUSAO)}`,
      'asetpts=N/SR/TB',
      ...nivelar(trecho, trecho.inicio - antes),
      `atrim=start_sample=${inicio - desde}`,
      'asetpts=N/SR/TB',
    ];
    const pedaco = { rotulo: `${rotulo}n${k}`, dura: fim - inicio };
    partes.push(linha([copias[k]!], filtros, [pedaco.rotulo]));
    return pedaco;
  });
  const emendado = emendar(pedacos, `${rotulo}e`);
  return { ...emendado, partes: [...partes, ...emendado.partes] };
}

/** Seconds from the first clip. */
type Fade = { sentido: 'in' | 'out'; inicio: number; fim: number; curva?: string };

const SENTIDO = { fadeAudioEntrada: 'in', fadeAudioSaida: 'out' } as const satisfies {
  [campo in CampoDeFade]?: Fade['sentido'];
};

/** What the person has set. A fade that runs on over the clips is there once. */
function fadesDe(clipes: readonly Medido[]): Fade[] {
  const fades: Fade[] = [];
  let inicio = 0;
  for (const { clipe, duracao } of clipes) {
    for (const nome of ['fadeAudioEntrada', 'fadeAudioSaida'] as const) {
      const trecho = campo(clipe, nome) > FADE_MINIMO ? trechoDoFade(clipe, nome, duracao) : null;
      const sentido = SENTIDO[nome];
      if (trecho && !fades.some((fade) => fade.sentido === sentido))
        fades.push({ sentido, inicio: inicio + trecho.inicio, fim: inicio + trecho.fim });
    }
    inicio += duracao;
  }
  return fades;
}

/** The fades without which the sound would begin or end in a click, and those into and out of its neighbours. */
function bordas(
  clipes: readonly Medido[],
  duracao: number,
  { entrada, saida }: NonNullable<LugarDoSom['cruzamentos']> = { entrada: 0, saida: 0 },
): string[] {
  const [primeiro, ultimo] = [clipes[0]!, clipes.at(-1)!];
  const entra = fadesDe([primeiro]).some(({ sentido, inicio }) => sentido === 'in' && inicio >= 0);
  const sai = fadesDe([ultimo]).some(({ sentido, fim }) => sentido === 'out' && fim <= ultimo.duracao + 1e-6);
  // Of two sounds that differ, both together are as loud as either one.
  const curva = 'qsin';
  const borda = (fade: Fade, cruzado: number): string[] => afade(cruzado ? { ...fade, curva } : fade, 0);
  const [de, ate] = [entrada || FADE_MINIMO, duracao - (saida || FADE_MINIMO)];
  return [
    ...(entra ? [] : borda({ sentido: 'in', inicio: 0, fim: de }, entrada)),
    ...(sai ? [] : borda({ sentido: 'out', inicio: Math.max(0, ate), fim: duracao }, saida)),
  ];
}

/** In a stream that begins `relogio` seconds after the first clip. */
function afade({ sentido, inicio, fim, curva }: Fade, relogio: number): string[] {
  const desde = inicio - relogio;
  const comeco = sentido === 'in' && desde <= 0 ? '0' : decimais(Math.max(0, desde), 3);
  const dura = curto(arredondar(fim - inicio, 6));
  const filtro = `afade=t=${sentido}:st=${comeco}:d=${dura}${curva ? `:curve=${curva}` : ''}`;
  if (desde > -1e-6) return [filtro];
  // The filter knows no time before the stream's own.
  const antes = tempo(-desde);
  return [`asetpts=PTS+${antes}/TB`, filtro, `asetpts=PTS-${antes}/TB`];
}
