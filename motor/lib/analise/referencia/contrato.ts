// The names that the writer of a package and its check agree on.

import type { MedidasDaRegra, Receita } from '../../../../comum/api.ts';

export const VERSAO_ESQUEMA = '1.0';

/** The four files, under their keys in the recipe's `outputs`. */
export const ARQUIVOS: Readonly<Receita['outputs']> = {
  report: 'referencia-de-edicao.md',
  timeline: 'mapa-de-cenas.csv',
  recipe: 'receita-visual.json',
  recreation_prompt: 'prompt-de-recriacao.txt',
};

export const MODALIDADES = ['visual', 'audio', 'transcription'] as const;

/** A recipe has a finding for each, if only to say that it could not be observed. */
export const CATEGORIAS = [
  'enquadramento',
  'crop_zoom_tracking',
  'tipografia_hierarquia',
  'cor_luz',
  'legendas',
  'elementos_insercoes',
  'transicoes',
  'composicao_camadas',
  'alfa_3d',
  'ritmo_pausas',
  'audio_musica_sfx',
  'fala_movimento',
] as const;

export type Categoria = (typeof CATEGORIAS)[number];

export const KINDS_DE_REGRA: readonly MedidasDaRegra['kind'][] = [
  'ritmo_planos',
  'respiro',
  'abertura',
  'corte_na_fronteira',
  'loudness',
  'enquadramento_rosto',
];

/** Of the scene map. */
export const COLUNAS = [
  'record_id',
  'unit_id',
  'record_type',
  'start_s',
  'end_s',
  'time_precision',
  'visual_focus',
  'framing_crop_zoom',
  'text_hierarchy',
  'captions',
  'elements_insertions',
  'transition',
  'layers_depth',
  'color_light',
  'audio_event',
  'speech_cue',
  'speech_motion_relation',
  'pace_pause',
  'evidence_ids',
  'notes',
] as const;

export type Coluna = (typeof COLUNAS)[number];

export const CABECALHO_CSV = COLUNAS.join(',');

/** One row of the scene map. */
export type RegistroDeCena = Record<Exclude<Coluna, 'start_s' | 'end_s'>, string> & {
  start_s: number;
  end_s: number;
};

/** The letter and the digits of each kind of id. */
const SERIES = {
  registro: ['R', 3],
  unidade: ['U', 2],
  evidencia: ['E', 3],
  achado: ['F', 3],
  regra: ['G', 2],
  frase: ['F', 2],
} as const;

/** The id of the item at `indice`, which counts from 0: "R001" is the first record. */
export function idDe(serie: keyof typeof SERIES, indice: number): string {
  const [letra, digitos] = SERIES[serie];
  return letra + String(indice + 1).padStart(digitos, '0');
}

export function idsDosAchados(...categorias: Categoria[]): string[] {
  return categorias.map((categoria) => idDe('achado', CATEGORIAS.indexOf(categoria)));
}
