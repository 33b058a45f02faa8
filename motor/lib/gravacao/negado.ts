// What a Mac's ffmpeg says of a camera or a microphone that the system keeps from this program.

import { chave } from '../../../comum/a-traduzir.ts';

/** Its reason follows in the person's language: "Cannot use FaceTime HD Camera". Only another program's hold differs. */
export const NEGADO = /Failed to create AV capture input device(?!.*(?:in use|em uso))/i;

export const MICROFONE_NEGADO = chave(
  'o sistema não deixou usar o microfone — dê a permissão em Ajustes do Sistema › Privacidade e Segurança › Microfone, e abra o programa de novo',
);
