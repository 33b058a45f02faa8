// A clip's pixel format with and without its alpha plane.

const FORMATOS = [
  ...['yuv420p', 'yuva420p', 'yuv422p', 'yuv444p', 'yuva444p'],
  ...['yuv420p10le', 'yuv422p10le', 'yuv444p10le', 'yuva444p10le'],
];

/** What video files hold. After `format` with all of them ffmpeg takes the nearest, and nothing gets lost. */
export const YUV = FORMATOS.join('|');

/** The same for a picture as the probe tells it: one without holes leaves its alpha plane behind. */
export function yuvDe({ furos }: { furos?: readonly string[] | undefined }): string {
  return furos ? YUV : FORMATOS.filter((pix) => !pix.startsWith('yuva')).join('|');
}

const COM_ALFA = new Map([
  ['yuv420p', 'yuva420p'],
  ['yuv422p', 'yuva422p'],
  ['yuv422p10le', 'yuva422p10le'],
  ['yuv444p10le', 'yuva444p10le'],
]);

export function semAlfa(pix: string): string {
  return pix.replace(/^yuva/, 'yuv');
}

export function comAlfa(pix: string): string {
  return pix.startsWith('yuva') ? pix : (COM_ALFA.get(pix) ?? 'yuva420p');
}

/** Of the formats in which graphs work. */
export function bytesPorPixel(pix: string): number {
  const cor = pix.includes('444') ? 3 : pix.includes('422') ? 2 : 1.5;
  return (pix.startsWith('yuva') ? cor + 1 : cor) * (pix.includes('10') ? 2 : 1);
}
