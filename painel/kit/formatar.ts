// Times, sizes and paths as people read them.

import { comDecimais } from '../i18n.ts';

/** 75.5 is "01:15.50". Rounded first, or 59.996 would read "00:60.00". */
export function mmss(segundos: number): string {
  const centesimos = Math.max(0, Math.round(segundos * 100));
  const minutos = String(Math.floor(centesimos / 6000)).padStart(2, '0');
  return `${minutos}:${((centesimos % 6000) / 100).toFixed(2).padStart(5, '0')}`;
}

/** 150.9 is "2:30". */
export function mmssCurto(segundos: number): string {
  return `${Math.floor(segundos / 60)}:${String(Math.floor(segundos % 60)).padStart(2, '0')}`;
}

/** "12.5 s", and "1:20" from a minute up. Rounded first, so 119.6 is "2:00". */
export function fmtSeg(segundos: number): string {
  if (segundos < 60) return `${Math.round(segundos * 10) / 10} s`;
  return mmssCurto(Math.round(segundos));
}

export function mb(bytes: number): string {
  return `${(bytes / 1_048_576).toFixed(1)} MB`;
}

/** Of a folder: "1,50 GB", and whole megabytes below that. */
export function tamanho(bytes: number): string {
  const megas = bytes / 1_048_576;
  return megas < 1024 ? `${Math.round(megas)} MB` : `${comDecimais((megas / 1024).toFixed(2))} GB`;
}

/** The page doesn't know the engine's system: both separators count. */
export function partesDoCaminho(caminho: string): string[] {
  return caminho.split(/[/\\]/).filter(Boolean);
}

export function nomeDoArquivo(caminho: string): string {
  return partesDoCaminho(caminho).at(-1) ?? '';
}

/** Empty for what lies in the root of a disk without a letter. */
export function pastaDe(caminho: string): string {
  // "C:" alone is no folder.
  return caminho.replace(/[/\\][^/\\]*$/, '').replace(/^[a-z]:$/i, '$&\\');
}
