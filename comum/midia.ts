// Which files are media, by their extension: the only filter between a folder and the media lists, and
// therefore wide, camera formats included.

export const VIDEO_ENTRADA: readonly string[] = [
  ...['mp4', 'mov', 'm4v', 'mkv', 'webm', 'avi', 'wmv', 'flv', 'mpg', 'mpeg', 'm2v', 'ts', 'm2ts', 'mts'],
  ...[
    'vob',
    'ogv',
    '3gp',
    '3g2',
    'mxf',
    'dv',
    'r3d',
    'braw',
    'gif',
    'y4m',
    'asf',
    'rm',
    'divx',
    'f4v',
    'insv',
  ],
];

export const AUDIO_ENTRADA: readonly string[] = [
  ...['mp3', 'wav', 'aiff', 'aif', 'flac', 'm4a', 'aac', 'ogg', 'opus', 'wma'],
  ...['alac', 'ape', 'caf', 'au', 'mp2', 'ac3', 'eac3', 'dts', 'amr', 'mka'],
];

export const IMAGEM_ENTRADA: readonly string[] = [
  'png',
  'jpg',
  'jpeg',
  'webp',
  'tif',
  'tiff',
  'bmp',
  'heic',
  'heif',
  'dpx',
  'exr',
  'tga',
];

export const RE_VIDEO = terminaEm(VIDEO_ENTRADA);
export const RE_AUDIO = terminaEm(AUDIO_ENTRADA);
export const RE_IMAGEM = terminaEm(IMAGEM_ENTRADA);
export const RE_MIDIA = terminaEm([...VIDEO_ENTRADA, ...AUDIO_ENTRADA, ...IMAGEM_ENTRADA]);

/** What browsers show, by extension. */
const FOTOS: ReadonlyMap<string, string> = new Map([
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.webp', 'image/webp'],
]);

/** The media type of a picture that a browser shows as it is; undefined for any other file. */
export function tipoDaFoto(caminho: string): string | undefined {
  return FOTOS.get(caminho.slice(caminho.lastIndexOf('.')).toLowerCase());
}

function terminaEm(extensoes: readonly string[]): RegExp {
  return new RegExp(`\\.(?:${extensoes.join('|')})$`, 'i');
}
