// The sound of the film. Its lines read nothing but inputs and each other: the loudness is measured with
// them alone, without decoding a picture.

import { clipeSoa } from '../../../../comum/ouvidos.ts';
import type { Clipe, Projeto, Trilha } from '../../../../comum/projeto/tipos.ts';
import { duckingPartes, envelope } from '../../clipe/audio.ts';
import { temSom } from '../../clipe/filtros.ts';
import { curto, decimais, linha } from '../../programas/grafo.ts';
import { enfileirar, type Leitura, lerSons, TAXA, type Trecho, tocar } from './filas.ts';
import { dividirSom } from './lotes.ts';
import type { ContextoDeMontagem, LoteDeSom } from './tipos.ts';

/** A track that is heard. */
type Som = { id: string; rotulo: string };

export type PlanoDeSom = {
  /** Those that are heard, with their places: the clips that the main run reads, or batches of them. */
  trilhas: { lugar: number; trilha: Trilha; clipes: Clipe[]; lotes: LoteNoFilme[] }[];
  /** Those that the main run reads itself. */
  clipes: Clipe[];
  lotes: LoteDeSom[];
};

type LoteNoFilme = LoteDeSom & Omit<Trecho, 'rotulo'>;

export async function planejarSom(projeto: Projeto, ctx: ContextoDeMontagem): Promise<PlanoDeSom> {
  const ouvidas = ctx.semAudio ? [] : ligadas(projeto.trilhas);
  const soam = ouvidas.map(([, { clipes }]) =>
    clipes.filter((clipe) => temSom(clipe, ctx.fonteDe(clipe).info)),
  );
  const grupos = dividirSom(soam, { ...ctx, ...ctx.apenas(new Set(soam.flat())) });
  const trilhas = await Promise.all(
    ouvidas.map(async ([lugar, trilha], t) => ({
      ...{ lugar, trilha, clipes: grupos ? [] : soam[t]! },
      lotes: await Promise.all((grupos?.[t] ?? []).map((clipes) => misturarLote(clipes, ctx))),
    })),
  );
  return {
    trilhas,
    clipes: trilhas.flatMap(({ clipes }) => clipes),
    lotes: trilhas.flatMap(({ lotes }) => lotes),
  };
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
  const sons: Som[] = [];
  for (const { lugar, trilha, clipes, lotes } of plano.trilhas) {
    const trechos = [
      ...tocar(partes, clipes, leituras, ctx.fonteDe),
      ...lotes.map(({ arquivo, inicio, fim }) => ({
        rotulo: `${ctx.novaEntrada(['-i', arquivo])}:a`,
        inicio,
        fim,
      })),
    ];
    const filas = enfileirar(partes, trechos, `mt${lugar}`);
    if (!filas.length) continue;
    const rotulo = nivelar(partes, misturar(partes, filas, `mt${lugar}`), trilha, `mv${lugar}`);
    sons.push({ id: trilha.id, rotulo });
  }
  partes.push(...lerSons(leituras));
  if (!sons.length) return haQuadroParado(projeto) ? silencio(partes, duracao) : null;

  const voz = vozDoDucking(projeto, sons);
  const mix = voz ? abaixarSob(partes, voz, sons, duracao) : misturar(partes, rotulosDe(sons), 'mixA');
  // Music may be longer than the film, and the loudness that counts is that of what is heard.
  partes.push(linha([mix], [`atrim=end=${decimais(duracao, 3)}`], ['som']));
  return 'som';
}

/**
 * Whether the track that makes the others give way is heard. The render refuses a silent one, since the id on a
 * command line or in a project written by hand may be wrong; in the editor and through an agent, that track has
 * been muted, emptied or removed, or has files without sound.
 */
export function vozSoa({ audio, trilhas }: Projeto): boolean {
  const voz = ligadas(trilhas).find(([, { id }]) => id === audio.duckingTrilha)?.[1];
  return Boolean(voz?.clipes.some(clipeSoa));
}

/** The tracks that are switched on, with their places: the pictures' own sound, then the sound tracks. */
function ligadas(trilhas: readonly Trilha[]): [number, Trilha][] {
  const comSom = [...trilhas.entries()].filter(([, { tipo }]) => tipo !== 'texto');
  const haSolo = comSom.some(([, { solo }]) => solo);
  const ouvidas = comSom.filter(([, { mudo, oculta, solo }]) => !mudo && !oculta && (solo || !haSolo));
  return ['video', 'audio'].flatMap((tipo) => ouvidas.filter(([, trilha]) => trilha.tipo === tipo));
}

/** The sound of some clips of a track, from the first one's start to the last one's end. */
async function misturarLote(clipes: readonly Clipe[], ctx: ContextoDeMontagem): Promise<LoteNoFilme> {
  const { fonteDe, args } = ctx.apenas(new Set(clipes));
  const partes: string[] = [];
  const leituras: Leitura[] = [];
  const noFilme = tocar(partes, clipes, leituras, fonteDe);
  const inicio = Math.min(...noFilme.map((trecho) => trecho.inicio));
  const fim = Math.max(...noFilme.map((trecho) => trecho.fim));
  const noLote = noFilme.map((trecho) => ({
    ...trecho,
    inicio: trecho.inicio - inicio,
    fim: trecho.fim - inicio,
  }));
  const rotulo = misturar(partes, enfileirar(partes, noLote, 'lote'), 'lote');
  return {
    ...{ entradas: args(), partes: [...partes, ...lerSons(leituras)], rotulo, inicio, fim },
    ...{ arquivo: await ctx.temporario('qb-som', '.wav'), segundos: (fim - inicio) / TAXA },
  };
}

function misturar(partes: string[], rotulos: readonly string[], saida: string): string {
  if (rotulos.length === 1) return rotulos[0]!;
  // Divided by the number of inputs, a stretch with a single clip would turn quiet.
  const amix = `amix=inputs=${rotulos.length}:normalize=0:dropout_transition=0`;
  partes.push(linha(rotulos, [amix], [saida]));
  return saida;
}

function nivelar(partes: string[], rotulo: string, trilha: Trilha, saida: string): string {
  const filtros = [
    ...(trilha.volume === 1 ? [] : [`volume=${curto(trilha.volume, 'volume')}`]),
    // The level changes from frame to frame: large ones would make it jump.
    ...(trilha.envelope
      ? ['asetnsamples=n=1024:p=0', `volume=volume='${envelope(trilha.envelope)}':eval=frame`]
      : []),
  ];
  if (!filtros.length) return rotulo;
  partes.push(linha([rotulo], filtros, [saida]));
  return saida;
}

const rotulosDe = (sons: readonly Som[]): string[] => sons.map(({ rotulo }) => rotulo);

/** The track that the others give way to; null when nothing has to. Of tracks with one id, the first. */
function vozDoDucking({ audio }: Projeto, sons: readonly Som[]): Som | null {
  if (!audio.ducking || !audio.duckingTrilha) return null;
  const voz = sons.find(({ id }) => id === audio.duckingTrilha);
  if (!voz) {
    const ids = sons.map(({ id }) => id).join(' · ');
    throw new Error(
      `a trilha de ducking "${audio.duckingTrilha}" não existe neste projeto — trilhas com som: ${ids}`,
    );
  }
  return sons.length > 1 ? voz : null;
}

function abaixarSob(partes: string[], voz: Som, sons: readonly Som[], duracao: number): string {
  const outras = rotulosDe(sons.filter((som) => som !== voz));
  // The compressor ends with the first of its inputs: music would stop with the last word.
  const inteira = `apad=whole_dur=${decimais(duracao, 3)}`;
  partes.push(
    linha([voz.rotulo], [inteira, 'asplit=2'], ['duckA', 'duckB']),
    ...duckingPartes(misturar(partes, outras, 'outrasMix'), 'duckB', 'abaixadas'),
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
