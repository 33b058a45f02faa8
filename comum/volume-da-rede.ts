/** LUFS at which most networks play: what a film is measured against when nothing else was asked for. */
export const VOLUME_DA_REDE = -14;
