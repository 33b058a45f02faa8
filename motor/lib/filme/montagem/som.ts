// The sound of the film. Its lines read nothing but inputs and each other: the loudness is measured with
// them alone, without decoding a picture.

import { quemManda } from '../../../../comum/ducking.ts';
import { clipeSoa } from '../../../../comum/ouvidos.ts';
import type { Clipe, Projeto, Trilha } from '../../../../comum/projeto/tipos.ts';
import { duckingPartes, envelope } from '../../clipe/audio.ts';
import { FADE_MINIMO, temSom } from '../../clipe/filtros.ts';
import { curto, decimais, linha } from '../../programas/grafo.ts';
import { somar } from '../../programas/som.ts';
import { enfileirar, type Leitura, lerSons, TAXA, type Trecho, tocar } from './filas.ts';
import { dividirSom } from './lotes.ts';
import type { ContextoDeMontagem, LoteDeSom } from './tipos.ts';
import { separarVozes, type Voz } from './vozes.ts';

/** What is heard of a track: its voice, under which the others give way, or all else. */
type Som = { id: string; rotulo: string; manda: boolean };

export type PlanoDeSom = {
  /** With their places in the project: the sounds that the main run reads, or batches of them. */
  ramos: { lugar: number; trilha: Trilha; manda: boolean; vozes: Voz[]; lotes: LoteNoFilme[] }[];
  /** Those that the main run reads itself. */
  clipes: Clipe[];
  lotes: LoteDeSom[];
};

/** Seconds by which the film's length and a sound's end are rounded. */
const MILESIMO = 0.001;

type LoteNoFilme = LoteDeSom & Omit<Trecho, 'rotulo'>;

export async function planejarSom(projeto: Projeto, ctx: ContextoDeMontagem): Promise<PlanoDeSom> {
  const ouvidos = ctx.semAudio ? [] : ramificar(projeto, ctx);
  const listas = ouvidos.map(({ vozes }) => vozes);
  const clipesDe = (vozes: readonly Voz[]): Clipe[] => vozes.flatMap(({ clipes }) => clipes);
  const grupos = dividirSom(listas, { ...ctx, ...ctx.apenas(new Set(clipesDe(listas.flat()))) });
  const ramos = await Promise.all(
    ouvidos.map(async (ramo, r) => ({
      ...ramo,
      vozes: grupos ? [] : ramo.vozes,
      lotes: await Promise.all((grupos?.[r] ?? []).map((vozes) => misturarLote(vozes, ramo.trilha, ctx))),
    })),
  );
  return {
    ramos,
    clipes: clipesDe(ramos.flatMap(({ vozes }) => vozes)),
    lotes: ramos.flatMap(({ lotes }) => lotes),
  };
}

/** The sounds of every track that is heard. Where a voice rules, its part of a track is kept apart. */
function ramificar(
  projeto: Projeto,
  { fonteDe }: ContextoDeMontagem,
): Omit<PlanoDeSom['ramos'][number], 'lotes'>[] {
  const daVoz = quemManda(projeto);
  return ligadas(projeto.trilhas).flatMap(([lugar, trilha]) => {
    const soam = trilha.clipes.filter((clipe) => temSom(clipe, fonteDe(clipe).info));
    const vozes = separarVozes(soam, fonteDe);
    const [mandam, outras] = [true, false].map((manda) =>
      vozes.filter(({ clipes }) => clipes.some((clipe) => daVoz(clipe, trilha)) === manda),
    );
    return [
      { lugar, trilha, manda: true, vozes: mandam! },
      { lugar, trilha, manda: false, vozes: outras! },
    ].filter((ramo) => ramo.vozes.length);
  });
}

/** Writes the lines of the mix and gives its label; null when the film has no sound. */
export function comporSom(
  partes: string[],
  plano: PlanoDeSom,
  projeto: Projeto,
  ctx: ContextoDeMontagem,
  duracao: number,
): string | null {
  if (ctx.semAudio) return null;
  const leituras: Leitura[] = [];
  let ultimo = 0;
  const sons = plano.ramos.map(({ lugar, trilha, manda, vozes, lotes }): Som => {
    const marca = `${manda ? 'v' : 't'}${lugar}`;
    const trechos = [
      ...tocar(partes, vozes, leituras, ctx.fonteDe, trilha.pan),
      ...lotes.map(({ arquivo, inicio, fim }) => ({
        rotulo: `${ctx.novaEntrada(['-i', arquivo])}:a`,
        inicio,
        fim,
      })),
    ];
    ultimo = Math.max(ultimo, ...trechos.map(({ fim }) => fim / TAXA));
    const filas = enfileirar(partes, trechos, `m${marca}`);
    const rotulo = nivelar(partes, misturar(partes, filas, `m${marca}`), trilha, `n${marca}`);
    return { id: trilha.id, rotulo, manda };
  });
  partes.push(...lerSons(leituras));
  if (!sons.length) return haQuadroParado(projeto) ? silencio(partes, duracao) : null;

  const mix = haQuemMande(projeto, sons)
    ? abaixarSob(partes, sons)
    : misturar(partes, rotulosDe(sons), 'mixA');
  // Music may be longer than the film, and the loudness that counts is that of what is heard.
  const fim = `atrim=end=${decimais(duracao, 3)}`;
  // What the film's end cuts off would end in a click, which comes round each time that a phone plays the film again.
  const some = `afade=t=out:st=${decimais(Math.max(0, duracao - FADE_MINIMO), 3)}:d=${FADE_MINIMO}`;
  partes.push(linha([mix], ultimo > duracao + MILESIMO ? [fim, some] : [fim], ['som']));
  return 'som';
}

/**
 * Whether the track that makes the others give way is heard. The render refuses a silent one, since the id on a
 * command line or in a project written by hand may be wrong; in the editor and through an agent, that track has
 * been muted, emptied or removed, or has files without sound.
 */
export function vozSoa(projeto: Projeto): boolean {
  const daVoz = quemManda(projeto);
  return ligadas(projeto.trilhas).some(([, trilha]) =>
    trilha.clipes.some((clipe) => clipeSoa(clipe) && daVoz(clipe, trilha)),
  );
}

/** The tracks that are switched on, with their places: the pictures' own sound, then the sound tracks. */
function ligadas(trilhas: readonly Trilha[]): [number, Trilha][] {
  const comSom = [...trilhas.entries()].filter(([, { tipo }]) => tipo !== 'texto');
  const haSolo = comSom.some(([, { solo }]) => solo);
  const ouvidas = comSom.filter(([, { mudo, oculta, solo }]) => !mudo && !oculta && (solo || !haSolo));
  return ['video', 'audio'].flatMap((tipo) => ouvidas.filter(([, trilha]) => trilha.tipo === tipo));
}

/** The sound of some clips of a track, from the first one's start to the last one's end. */
async function misturarLote(
  vozes: readonly Voz[],
  { pan }: Trilha,
  ctx: ContextoDeMontagem,
): Promise<LoteNoFilme> {
  const { fonteDe, args } = ctx.apenas(new Set(vozes.flatMap(({ clipes }) => clipes)));
  const partes: string[] = [];
  const leituras: Leitura[] = [];
  const noFilme = tocar(partes, vozes, leituras, fonteDe, pan);
  const inicio = Math.min(...noFilme.map((trecho) => trecho.inicio));
  const fim = Math.max(...noFilme.map((trecho) => trecho.fim));
  const noLote = noFilme.map((trecho) => ({
    ...trecho,
    inicio: trecho.inicio - inicio,
    fim: trecho.fim - inicio,
  }));
  const rotulo = misturar(partes, enfileirar(partes, noLote, 'lote'), 'lote');
  return {
    entradas: args(),
    partes: [...partes, ...lerSons(leituras)],
    rotulo,
    inicio,
    fim,
    arquivo: await ctx.temporario('qb-som', '.wav'),
    segundos: (fim - inicio) / TAXA,
  };
}

function misturar(partes: string[], rotulos: readonly string[], saida: string): string {
  if (rotulos.length === 1) return rotulos[0]!;
  partes.push(linha(rotulos, somar(rotulos.length), [saida]));
  return saida;
}

function nivelar(partes: string[], rotulo: string, trilha: Trilha, saida: string): string {
  const filtros = [
    ...(trilha.volume === 1 ? [] : [`volume=${curto(trilha.volume, 'volume')}`]),
    // The level changes from frame to frame: large ones would make it click.
    ...(trilha.envelope
      ? ['asetnsamples=n=64:p=0', `volume=volume='${envelope(trilha.envelope)}':eval=frame`]
      : []),
  ];
  if (!filtros.length) return rotulo;
  partes.push(linha([rotulo], filtros, [saida]));
  return saida;
}

const rotulosDe = (sons: readonly Som[]): string[] => sons.map(({ rotulo }) => rotulo);

/** Whether there is a voice, and something that has to give way to it. */
function haQuemMande({ audio }: Projeto, sons: readonly Som[]): boolean {
  if (!audio.ducking || !audio.duckingTrilha) return false;
  if (!sons.some(({ manda }) => manda)) {
    const ids = sons.map(({ id }) => id).join(' · ');
    throw new Error(
      `a trilha de ducking "${audio.duckingTrilha}" não existe neste projeto — trilhas com som: ${ids}`,
    );
  }
  return sons.some(({ manda }) => !manda);
}

function abaixarSob(partes: string[], sons: readonly Som[]): string {
  const vozes = misturar(partes, rotulosDe(sons.filter(({ manda }) => manda)), 'vozes');
  const outras = rotulosDe(sons.filter(({ manda }) => !manda));
  // The compressor ends with the first of its inputs, and drops what it still holds of the other. With FFmpeg 7 that is up to
  // half a second, and only in some runs. So neither input ends: the finished mix is cut to the film's length.
  partes.push(
    linha([vozes], ['apad', 'asplit=2'], ['duckA', 'duckB']),
    linha([misturar(partes, outras, 'outrasMix')], ['apad'], ['outras']),
    ...duckingPartes('outras', 'duckB', 'abaixadas'),
  );
  return misturar(partes, ['abaixadas', 'duckA'], 'mixA');
}

function haQuadroParado({ trilhas }: Projeto): boolean {
  return trilhas.some(
    ({ tipo, oculta, clipes }) => tipo === 'video' && !oculta && clipes.some(({ congelar }) => congelar > 0),
  );
}

/** A film of frozen frames has a sound stream all the same: players and networks expect one. */
function silencio(partes: string[], duracao: number): string {
  const fim = `atrim=end=${decimais(duracao, 3)}`;
  const fonte = 'anullsrc=channel_layout=stereo:sample_rate=48000';
  partes.push(linha([], [fonte, fim, 'asetpts=PTS-STARTPTS'], ['aSilencio']));
  return 'aSilencio';
}
