// The measures of an imagined recording, for the planners, which never look at the file itself.

import type { Medidas } from '../motor/lib/agente/receitas.ts';

/** Twenty spoken seconds of horizontal video without a face, unless told otherwise. */
export function material(dadas: Partial<Medidas> = {}): Medidas {
  return {
    arquivo: '/v/fala.mp4',
    duracao: 20,
    temAudio: true,
    temVideo: true,
    largura: 1920,
    altura: 1080,
    vertical: false,
    fps: 30,
    lufs: -20,
    fala: { presente: true, palavras: 40, segundosFalados: 15, fonte: 'transcrição (small)' },
    rosto: null,
    pausas: { pausas: { trechos: 2, removeria: 1.5 }, respiracao: { trechos: 3, removeria: 2.25 } },
    modeloLegenda: 'small',
    ...dadas,
  };
}

export const EM_PE = { largura: 1080, altura: 1920, vertical: true };
export const SEM_IMAGEM = { temVideo: false, largura: 0, altura: 0, fps: null };
