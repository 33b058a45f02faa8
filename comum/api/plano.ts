// An edit plan run inside the loop that measures its film and corrects it.

import type { Registro } from '../registro.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDoPlano = {
  'POST /api/plano/verificar': {
    corpo: PedidoDeVerificacao;
    resposta: RespostaNovaTarefa<{ resultado: PlanoVerificado }>;
  };
};

/** A plan that is ready, or a recipe and the material to make one from. */
export type PedidoDeVerificacao = { metas?: Registro; passadas?: number; orcamentoSegundos?: number } & (
  | { plano: Registro; projeto: string }
  | {
      receita: string;
      arquivo: string;
      projeto?: string;
      saida?: string;
      rede?: string;
      /** True unless it says otherwise. */
      rapido?: boolean;
      modeloLocal?: boolean;
    }
);

export type PlanoVerificado = {
  projeto: string;
  plano: Registro;
  /** The identity of the plan that ran last. */
  hash: string;
  /** These two are absent for a plan that came ready. */
  decisoes?: string[];
  fonte?: 'receita' | 'modelo-local';
  /** A task that is ready has not met its goals for that: `ok` says whether it has. */
  verificacao: { disponivel: true } & RelatoDoLaco;
  jaAplicado: boolean;
};

export type RelatoDoLaco = {
  ok: boolean;
  passadas: Passada[];
  motivoParada: string;
  /** The identities of the plan that was given, and of the last one that was measured. */
  planoOriginal: string;
  planoFinal: string;
  convergiuEm: number | null;
  orcamentoMs: number;
  metas: { lufs?: number; tolerancia?: number; picoTeto?: number };
  levouMs: number;
  /** Of the last pass that was measured. */
  oraculos: MedidaDoLaco[];
  /** Only where `planoFinal` is not the plan that was given. */
  planoFinalPassos?: Registro[];
  /** Marks the stored report of an earlier run. */
  jaAplicado?: true;
  aviso?: string;
};

export type Passada = {
  n: number;
  hash: string;
  /** Worked out after this pass, for the next. */
  correcoes: string[];
  levouMs: number;
  medidas: MedidaDoLaco[];
  execucao?: { aplicado: boolean; jaAplicado: boolean; passos: number };
  erro?: string;
  /** The failures that no lever of the plan can mend, where others were corrected. */
  semAlavanca?: string[];
  correcaoNaoAplicada?: true;
};

export type MedidaDoLaco = {
  oraculo: string;
  ok: boolean;
  /** There was nothing to measure, which counts neither for nor against. */
  indeterminado?: true;
  /** The cards are too fast to read because the speech is. */
  limiteDoMaterial?: true;
  bloqueia: boolean;
  medida: unknown;
  alvo?: unknown;
  mensagem: string;
};
