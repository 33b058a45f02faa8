// Measures and draws text with FFmpeg's own text filter, `drawtext`. Questions and drawings that are
// asked for in the same moment share their runs: ask for everything at once, then await.

export { filtrosDe } from './texto-ff/cadeias.ts';
export { disponivel, FFMPEG } from './texto-ff/desenhar.ts';
export { arquivoTexto, cor, esc, pastaDosTextos } from './texto-ff/escrita.ts';
export { alturaDaLinha } from './texto-ff/medir.ts';
