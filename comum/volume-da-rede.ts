// How loud a film leaves. Page and engine read the same figures, so that the check of an export measures
// against what the render aimed at.

/** LUFS at which most networks play: what a film is measured against when nothing else was asked for. */
export const VOLUME_DA_REDE = -14;

/** LUFS below which a film has next to no sound: what is there is hiss, and no gain makes it speech. */
export const QUASE_MUDO = -50;

/** LUFS at which podcasts play. */
export const VOLUME_DE_PODCAST = -16;

/** LUFS that each destination preset sets; null keeps the project's own. */
export const VOLUME_DO_DESTINO = {
  maxima: null,
  instagram: VOLUME_DA_REDE,
  tiktok: -13,
  shorts: VOLUME_DA_REDE,
  youtube: VOLUME_DA_REDE,
  facebook: VOLUME_DA_REDE,
  threads: VOLUME_DA_REDE,
  linkedin: VOLUME_DA_REDE,
  pinterest: VOLUME_DA_REDE,
  x: VOLUME_DA_REDE,
  whatsapp: VOLUME_DA_REDE,
  kwai: -13,
  snapchat: VOLUME_DA_REDE,
} as const;

/** The loudness that an export to `destino` aims at, when the project itself asks for `normalizar`; null for none. */
export function volumeDoExport(destino: string | null, normalizar: number | null): number | null {
  const linha = Object.entries(VOLUME_DO_DESTINO).find(([id]) => id === destino);
  return linha?.[1] ?? normalizar;
}
