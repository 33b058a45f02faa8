// A reference film measured into a package of four files, and the recipe that such a package holds.
// The recipe's keys are English because it is a file format that outside agents read.

import type { FraseDaReferencia } from '../frases-da-referencia.ts';
import type { MedidaDeLoudness } from './conferencia.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDaReferencia = {
  'POST /api/referencia': { corpo: PedidoReferencia; resposta: RespostaNovaTarefa<ReferenciaConferida> };
  'GET /api/referencias': { resposta: { referencias: ReferenciaListada[] } };
  'GET /api/referencia/pacote': { query: { id: string }; resposta: ComFrases<PacoteDeReferencia> };
  'GET /api/cara/parametros': {
    /** With the number of the person's clips and their seconds together, the answer tells which ones zoom in. */
    query: { id: string; clipes?: string; duracao?: string };
    resposta: ComFrases<CaraDaReferencia> & { cadenciaPorClipe?: boolean[] };
  };
};

/** Language and model of the transcription are "auto" when absent. */
export type PedidoReferencia = { caminho: string; idioma?: string; modelo?: string };

export type ReferenciaConferida = {
  /** The last name of this path is the package's id. */
  pasta: string;
  receita: Receita;
  resumo: ResumoDaReferencia;
  /** At most eight errors and eight warnings. */
  validacao: { ok: boolean; erros: string[]; avisos: string[] };
};

export type ReferenciaListada = {
  id: string;
  nome: string;
  /** Seconds. */
  duracao: number;
  regras: number;
  achados: number;
  /** When the recipe was written, in milliseconds since 1970. */
  quando: number;
};

export type PacoteDeReferencia = {
  id: string;
  pasta: string;
  /** As the file has it: opening a package does not check it. */
  receita: Receita;
  relatorio: string;
  prompt: string;
};

/** How the look of a reference is given to the person's own clip. */
export type CaraDaReferencia = {
  referencia: string | null;
  /** Each is there only when the reference has a rule for it. */
  aplicar: {
    /** Null is no pause cut. */
    perfilDePausa?: 'respiracao' | 'pausas' | null;
    cadencia?: { cortesPor10s: number; mediana: number };
    alvoLufs?: number;
    /** Only advice, in fractions of the frame's width. */
    rosto?: { larguraRelativa: number; cxRelativo: number };
  };
  decisoes: string[];
  /** What was not copied, and why. */
  naoAplicado: string[];
};

/** Beside an answer's sentences stand their ids and values. One that an older version has worded may have none. */
export type ComFrases<Resposta> = Resposta & { frases: FrasesMedidas };

export type FrasesMedidas = [texto: string, frase: FraseDaReferencia][];

export type ResumoDaReferencia = RitmoDaReferencia & { loudness: MedidaDeLoudness | null; regras: number };

/** Times are seconds. A part is null when there was nothing to work it out from. */
export type RitmoDaReferencia = {
  planos: {
    n: number;
    /** These three are lengths of shots. */
    mediana: number | null;
    p10: number | null;
    p90: number | null;
    cortesPor10s: number | null;
    primeiroCorte: number | null;
    cortesNosPrimeiros3s: number;
  };
  fala: {
    frases: number;
    palavras: number;
    pausas: number[];
    /** Both are null for a single phrase. */
    pausaMediana: number | null;
    pausaMaxima: number | null;
    palavrasPorMinuto: number | null;
    proporcaoFalada: number | null;
    inicioDaFala: number;
  } | null;
  /** How many of the cuts fall on a boundary between phrases. */
  alinhamento: { naFronteira: number; cortes: number } | null;
  /** The median face in fractions of the frame, and the share of samples that hold a face. */
  rosto: { larguraRelativa: number; cxRelativo: number; cyRelativo: number; cobertura: number } | null;
};

export type Receita = {
  schema_version: string;
  reference: FonteDaReceita;
  coverage: Record<'visual' | 'audio' | 'transcription', CoberturaDaReceita>;
  evidence: EvidenciaDaReceita[];
  findings: AchadoDaReceita[];
  reusable_rules: RegraDaReceita[];
  routing: {
    skill_id: string;
    reason: string;
    finding_ids: string[];
    rule_ids: string[];
    when_to_load: string;
  }[];
  /** Those of the three coverages, in their order. */
  limitations: string[];
  outputs: Record<'report' | 'timeline' | 'recipe' | 'recreation_prompt', string>;
};

export type FonteDaReceita = {
  id: string;
  source_type: 'arquivo' | 'link' | 'clipe' | 'frames';
  /** Relative to the package; null when the way to the film would tell where the person keeps it. */
  media_path: string | null;
  source_url: string | null;
  sha256: string | null;
  duration_s: number;
  width_px: number | null;
  height_px: number | null;
  fps: number | null;
  variable_fps: boolean | null;
  audio_present: boolean;
  time_origin: string;
  source_offset_s: number | null;
  media_name: string | null;
  media_is_external_input: boolean;
};

export type CoberturaDaReceita = {
  /** A missing tool is `indisponivel`; only the sound and speech of a film without sound are `nao_aplicavel`. */
  status: 'completa' | 'parcial' | 'indisponivel' | 'nao_aplicavel';
  intervals: { start_s: number; end_s: number; method: string }[];
  point_record_ids: string[];
  gaps: { start_s: number; end_s: number }[];
  limitations: string[];
};

export type EvidenciaDaReceita = {
  id: string;
  /** Rows of the scene map. */
  record_ids: string[];
  start_s: number | null;
  end_s: number | null;
  time_precision: 'verificado' | 'aproximado' | 'desconhecido';
  method: string;
  description: string;
  artifact_path: string | null;
};

export type AchadoDaReceita = {
  id: string;
  category: string;
  status: 'observado' | 'inferido' | 'nao_verificavel';
  statement: string;
  evidence_ids: string[];
  limitations: string[];
};

export type RegraDaReceita = { id: string } & MedidasDaRegra & {
    finding_ids: string[];
    scope: 'recorrente' | 'pontual' | 'proposta_condicional';
    trigger: string;
    action: string;
    hold: string;
    exit: string;
    preserve: string;
    avoid: string;
    required_materials: string[];
    validation: string;
    adaptation_notes: string;
  };

/** What a program reads of a rule: numbers measured on the reference, never targets for every film. */
export type MedidasDaRegra =
  | { kind: 'ritmo_planos'; params: Pick<Parte<'planos'>, 'n' | 'mediana' | 'p10' | 'p90' | 'cortesPor10s'> }
  | {
      kind: 'respiro';
      params: Pick<Parte<'fala'>, 'pausaMediana' | 'pausaMaxima' | 'palavrasPorMinuto' | 'frases'>;
    }
  | {
      kind: 'abertura';
      params: { primeiroCorte: number | null; cortesNosPrimeiros3s: number; inicioDaFala: number | null };
    }
  | { kind: 'corte_na_fronteira'; params: Parte<'alinhamento'> }
  | { kind: 'loudness'; params: { lufs: number; lra: number | null } }
  | { kind: 'enquadramento_rosto'; params: Parte<'rosto'> };

type Parte<Nome extends keyof RitmoDaReferencia> = NonNullable<RitmoDaReferencia[Nome]>;
