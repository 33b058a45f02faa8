// How measured numbers are written inside the texts of a package.

import { arredondar } from '../../../../comum/numeros.ts';
import { frase } from './frases.ts';

/** The number followed by its unit, or the words that stand for both when it is missing. */
export function medida(valor: number | null, unidade = ''): string {
  return valor === null ? frase('naoMedida') : `${valor}${unidade}`;
}

export function segundos(valor: number | null): string {
  return medida(valor === null ? null : arredondar(valor, 3), ' s');
}

export function ritmoDaFala(palavrasPorMinuto: number | null): string {
  return palavrasPorMinuto === null ? medida(null) : frase('palavrasPorMinuto', { n: palavrasPorMinuto });
}

export function porCento(fracao: number): string {
  return `${Math.round(fracao * 100)}%`;
}

/** "01:05.250" */
export function relogio(tempo: number): string {
  // Rounding comes first, or 59.9996 s would read "00:60.000".
  const ms = Math.round(tempo * 1000);
  const minutos = String(Math.floor(ms / 60_000)).padStart(2, '0');
  return `${minutos}:${((ms % 60_000) / 1000).toFixed(3).padStart(6, '0')}`;
}
