// A clip's pixel format with and without its alpha plane.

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
