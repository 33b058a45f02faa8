// What the models cost. The service tells no prices, so a model that isn't in this table is never used.

import { arredondar } from '../../../../comum/numeros.ts';

export type Resolucao = '720p' | '1080p';

/** US$ for each second of video, its sound included. */
export const PRECOS: Readonly<Record<string, Partial<Record<Resolucao | '4k', number>>>> = {
  'veo-3.1-lite-generate-preview': { '720p': 0.05, '1080p': 0.08 },
  'veo-3.1-fast-generate-preview': { '720p': 0.1, '1080p': 0.12, '4k': 0.3 },
  'veo-3.1-generate-preview': { '720p': 0.4, '1080p': 0.4, '4k': 0.6 },
};

export const NOMES: Readonly<Record<string, string>> = {
  'veo-3.1-lite-generate-preview': 'Veo 3.1 Lite',
  'veo-3.1-fast-generate-preview': 'Veo 3.1 Fast',
  'veo-3.1-generate-preview': 'Veo 3.1',
};

/** Seconds. The first stands in for any other. */
export const DURACOES = [4, 6, 8] as const;

export function precoPorSegundo(modelo: string, resolucao: Resolucao = '720p'): number | null {
  return (Object.hasOwn(PRECOS, modelo) && PRECOS[modelo]![resolucao]) || null;
}

export function custo(modelo: string, segundos: number, resolucao?: Resolucao): number | null {
  const preco = precoPorSegundo(modelo, resolucao);
  return preco && arredondar(preco * segundos, 2);
}
