// Which camera profile develops a clip's picture. Stage and film both ask here.
//
// `nenhum`, with which every clip begins, says that nobody has chosen: the file's colour tags decide. Whoever
// chooses the list's entry `nenhum`, for a picture that is Rec.709 as it stands, has `bruto` stored.

const NENHUM = 'nenhum';
const BRUTO = 'bruto';

/** What a file tells of its colours. */
export type EtiquetasDeCor = { transfer?: string | null; primaries?: string | null };

/** What a clip stores when this entry of the list of profiles is chosen. */
export const gravarPerfil = (escolhido: string): string => (escolhido === NENHUM ? BRUTO : escolhido);

/** The entry of that list for what a clip stores. */
export const lerPerfil = (log: string): string => (log === BRUTO ? NENHUM : log || NENHUM);

export const perfilEscolhido = (log: string): boolean => Boolean(log) && log !== NENHUM;

/** The profile that converts the picture; null for one that stays as it is. */
export function perfilDaImagem(log: string, etiquetas: EtiquetasDeCor): string | null {
  if (!perfilEscolhido(log)) return detectarPerfil(etiquetas);
  return log === BRUTO ? null : log;
}

/** The profile that a file's colour tags call for; null for ordinary footage. */
export function detectarPerfil(info: EtiquetasDeCor): string | null {
  const transfer = info.transfer?.toLowerCase() ?? '';
  if (transfer === 'arib-std-b67') return 'hlg';
  if (transfer === 'smpte2084') return 'pq';
  // Ordinary files never carry these primaries: without a curve they mean a phone's log footage.
  const semCurva = transfer === '' || transfer === 'unknown';
  return semCurva && info.primaries?.toLowerCase() === 'bt2020' ? 'celular' : null;
}
