// Whether a pause cut is worth making, and with which profile.

import type { PerfilDeCorte } from './ajustes.ts';
import type { Medidas } from './medir.ts';

/** `clipes` is what the track holds afterwards: 1 without a cut. */
export type Corte = { perfil: PerfilDeCorte | null; clipes: number; decisoes: string[] };

/** With more pieces, the edit becomes a patchwork. */
export const MAX_CLIPES_NA_RECEITA = 16;

/** Seconds. */
const MENOR_GANHO = 1;

/** Judges the preferred profile, then the gentlest. One that was not measured is passed over without a word. */
export function decidirCorte({ fala, pausas }: Medidas, preferido: PerfilDeCorte): Corte {
  if (!fala.presente)
    return semCorte('sem fala: nenhum corte de pausa (cortar pausas em música apagaria o ritmo)');
  if (preferido === 'nenhum') return semCorte('ajuste pedido: nenhum corte de pausa');
  const recusas: string[] = [];
  for (const perfil of new Set([preferido, 'pausas'] as const)) {
    if (!pausas[perfil]) continue;
    const { trechos, removeria } = pausas[perfil];
    if (removeria < MENOR_GANHO || trechos < 2) {
      recusas.push(`perfil ${perfil} só tiraria ${removeria} s — não vale cortar`);
    } else if (trechos > MAX_CLIPES_NA_RECEITA) {
      recusas.push(
        `perfil ${perfil} geraria ${trechos} clipes (> ${MAX_CLIPES_NA_RECEITA}) — tentando o mais brando`,
      );
    } else {
      const aceito = `perfil ${perfil}: tira ${removeria} s de pausa em ${trechos} clipes (medido no próprio áudio)`;
      return { perfil, clipes: trechos, decisoes: [...recusas, aceito] };
    }
  }
  return semCorte(...recusas, 'nenhum perfil de corte compensa neste material — sem corte');
}

function semCorte(...decisoes: string[]): Corte {
  return { perfil: null, clipes: 1, decisoes };
}
