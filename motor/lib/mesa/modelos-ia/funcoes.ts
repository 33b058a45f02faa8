// The functions that need a model, in the order of the settings, with the model that serves each. The local
// audio engine keeps its models itself: neither their sizes nor their licences are known here.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { ModeloDeIa } from '../../../../comum/api.ts';

const DO_MOTOR_DE_AUDIO = { modelo: chave('motor de áudio local'), licenca: '' };

export const FUNCOES = {
  recorte: { funcao: chave('Recorte de fundo'), modelo: chave('Vision do macOS'), licenca: 'sistema' },
  'legenda-rapida': { funcao: chave('Legenda rápida'), modelo: 'Whisper base', licenca: 'MIT' },
  'legenda-precisa': { funcao: chave('Legenda precisa'), modelo: 'Whisper small', licenca: 'MIT' },
  'legenda-maxima': { funcao: chave('Legenda máxima'), modelo: 'Whisper medium', licenca: 'MIT' },
  ampliar: { funcao: chave('Ampliação neural'), modelo: 'Real-ESRGAN', licenca: 'BSD-3-Clause' },
  'vozes-neurais': { funcao: chave('Vozes neurais'), ...DO_MOTOR_DE_AUDIO },
  'locucao-idiomas': { funcao: chave('Locução em outros idiomas'), ...DO_MOTOR_DE_AUDIO },
  trilha: { funcao: chave('Trilha musical'), ...DO_MOTOR_DE_AUDIO },
} as const satisfies Record<string, Pick<ModeloDeIa, 'funcao' | 'modelo' | 'licenca'>>;

/** What is found out about a function's model at each question. */
export type Situacao = Omit<ModeloDeIa, 'id' | 'funcao' | 'modelo' | 'licenca'>;
