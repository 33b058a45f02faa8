// Measures the one file that a recipe is to edit. Nothing else of the recipes runs a program.

import { arredondar } from '../../../../comum/numeros.ts';
import { cortarPausas } from '../../analise/cortes.ts';
import { lerResumo } from '../../analise/medidor.ts';
import { semRuido } from '../../analise/oraculos/resultado.ts';
import { ouvirInteiro } from '../../analise/relatorio.ts';
import * as rosto from '../../analise/rosto.ts';
import { transcrever } from '../../fala/transcricao.ts';
import * as modelos from '../../modelos.ts';
import { sondar } from '../../programas/sonda.ts';
import { existe } from '../../sistema/existe.ts';

export type Medidas = {
  arquivo: string;
  /** Seconds. */
  duracao: number;
  temAudio: boolean;
  /** The cover of a song is no picture. */
  temVideo: boolean;
  largura: number;
  altura: number;
  /** A square picture is not. */
  vertical: boolean;
  fps: number | null;
  lufs: number | null;
  fala: Fala;
  /** The share of the samples that hold a face; null when not measured. */
  rosto: { cobertura: number } | null;
  /** By pause profile; empty without speech. */
  pausas: { [perfil: string]: CorteMedido };
  /** The captions name the model that measured the speech, and so find its reading in the cache. */
  modeloLegenda?: modelos.IdDeModelo | null;
};

/** `palavras` is null when the speech was judged by the sound's energy. */
type Fala = { presente: boolean; palavras: number | null; segundosFalados?: number; fonte: string };

/** How many clips a pause cut would leave, and how many seconds it would take out. */
type CorteMedido = { trechos: number; removeria: number };

export type OpcoesDeMedida = {
  /** Judges the speech by energy even where it could be transcribed. */
  rapido?: boolean | undefined;
  idioma?: string | undefined;
  signal?: AbortSignal | undefined;
};

type Material = { arquivo: string; duracao: number; signal?: AbortSignal | undefined };

/** Seconds of material up to which these slow measures are taken. */
const MAIS_LONGO = { transcricao: 300, rosto: 600 };

/** What counts as speech: so many words over this share of the time, or else sound over that share. */
const FALA_MINIMA = { palavras: 8, falado: 0.15, comSom: 0.3 };

export async function medir(arquivo: string, opcoes: OpcoesDeMedida = {}): Promise<Medidas> {
  if (!(await existe(arquivo))) throw new Error(`o material não existe: ${arquivo}`);
  const info = await sondar(arquivo);
  const { duracao, temAudio } = info;
  if (!(duracao > 0)) throw new Error(`não consegui ler o material: ${arquivo}`);
  const temVideo = info.largura > 0 && info.altura > 0 && !info.relogio?.capa;
  const { largura, altura, fps } = temVideo ? info : { largura: 0, altura: 0, fps: 0 };
  return {
    arquivo,
    duracao: arredondar(duracao, 2),
    temAudio,
    temVideo,
    largura,
    altura,
    vertical: altura > largura,
    fps: fps ? arredondar(fps, 2) : null,
    lufs: null,
    fala: { presente: false, palavras: 0, fonte: 'sem áudio' },
    rosto: null,
    pausas: {},
    ...(temAudio && (await medirSom({ arquivo, duracao, signal: opcoes.signal }, opcoes))),
    ...(temVideo && duracao <= MAIS_LONGO.rosto && { rosto: await medirRosto(arquivo) }),
  };
}

/** The integrated loudness in LUFS; null when it can't be read. */
export async function loudness(arquivo: string, signal?: AbortSignal): Promise<number | null> {
  // Without the true peak, which takes most of the meter's time, and without its ten lines a second.
  const fim = await ouvirInteiro({ gravado: ['ebur128=framelog=verbose'] }, arquivo, {
    timeout: 600_000,
    killSignal: 'SIGKILL',
    ...(signal && { signal }),
    // No recipe decides by the loudness: a plan is worth having without it.
  }).catch(() => null);
  return fim && lerResumo(fim.stderr).lufs;
}

/** The most precise speech model on this machine; null without any. */
export function modeloInstalado(): modelos.IdDeModelo | null {
  const melhor = modelos.padrao();
  return modelos.procurar(melhor) ? melhor : null;
}

/**
 * What `cortar_pausas` would make of the imported file. That clip ends with the picture, so sound that outlasts
 * the picture must not count as a piece: a plan would name a clip that the cut never makes.
 */
export async function medirCorte({ arquivo, duracao, signal }: Material, perfil: string) {
  const { trechos, removido } = await cortarPausas({ caminho: arquivo }, { perfil, ate: duracao, signal });
  return {
    corte: { trechos: trechos.length, removeria: arredondar(removido, 2) } satisfies CorteMedido,
    segundosComSom: trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0),
  };
}

async function medirSom(material: Material, { rapido, idioma = 'auto' }: OpcoesDeMedida) {
  const lufs = await loudness(material.arquivo, material.signal);
  const modeloLegenda = modeloInstalado();
  const brando = await medirCorte(material, 'pausas');
  const fala =
    modeloLegenda && !rapido && material.duracao <= MAIS_LONGO.transcricao
      ? await falaTranscrita(material, modeloLegenda, idioma)
      : falaPorEnergia(brando.segundosComSom, material.duracao);
  const pausas: Medidas['pausas'] = fala.presente
    ? { pausas: brando.corte, respiracao: (await medirCorte(material, 'respiracao')).corte }
    : {};
  return { lufs, fala, pausas, modeloLegenda };
}

async function falaTranscrita(
  { arquivo, duracao, signal }: Material,
  modelo: string,
  idioma: string,
): Promise<Fala> {
  const { palavras } = await transcrever(arquivo, { modelo, idioma, semAprendizado: true, signal });
  const segundos = palavras.reduce((soma, { de, ate }) => soma + ate - de, 0);
  return {
    presente: palavras.length >= FALA_MINIMA.palavras && semRuido(segundos / duracao) >= FALA_MINIMA.falado,
    palavras: palavras.length,
    segundosFalados: arredondar(segundos, 1),
    fonte: `transcrição (${modelo})`,
  };
}

function falaPorEnergia(segundos: number, duracao: number): Fala {
  return {
    presente: semRuido(segundos / duracao) >= FALA_MINIMA.comSom,
    palavras: null,
    segundosFalados: arredondar(segundos, 1),
    fonte: 'energia (sem modelo ou material longo)',
  };
}

async function medirRosto(arquivo: string): Promise<Medidas['rosto']> {
  if (!rosto.disponivel()) return null;
  // When the meter fails, the plan only goes without following the face.
  const medida = await rosto.medir(arquivo, { fps: 2 }).catch(() => null);
  return medida && { cobertura: medida.cobertura };
}
