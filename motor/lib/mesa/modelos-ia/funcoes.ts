// The functions that need a model, in the order of the settings, with the model that serves each. The local
// audio engine keeps its models itself: neither their sizes nor their licences are known here.

import type { ModeloDeIa } from '../../../../comum/api.ts';

const DO_MOTOR_DE_AUDIO = { modelo: 'motor de áudio local', licenca: '' };

export const FUNCOES = {
  recorte: { funcao: 'Recorte de fundo', modelo: 'Vision do macOS', licenca: 'sistema' },
  'legenda-rapida': { funcao: 'Legenda rápida', modelo: 'Whisper base', licenca: 'MIT' },
  'legenda-precisa': { funcao: 'Legenda precisa', modelo: 'Whisper small', licenca: 'MIT' },
  'legenda-maxima': { funcao: 'Legenda máxima', modelo: 'Whisper medium', licenca: 'MIT' },
  ampliar: { funcao: 'Ampliação neural', modelo: 'Real-ESRGAN', licenca: 'BSD-3-Clause' },
  'vozes-neurais': { funcao: 'Vozes neurais', ...DO_MOTOR_DE_AUDIO },
  'locucao-idiomas': { funcao: 'Locução em outros idiomas', ...DO_MOTOR_DE_AUDIO },
  trilha: { funcao: 'Trilha musical', ...DO_MOTOR_DE_AUDIO },
} as const satisfies Record<string, Pick<ModeloDeIa, 'funcao' | 'modelo' | 'licenca'>>;

/** What is found out about a function's model at each question. */
export type Situacao = Omit<ModeloDeIa, 'id' | 'funcao' | 'modelo' | 'licenca'>;
