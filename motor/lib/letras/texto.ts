// One block of text (a title, a caption without word timings) as a transparent image cut to its own
// size, and the place in the frame where it goes.

export { gerar } from './texto/gerar.ts';
export { medidorDeLinhas, medirPalavras } from './texto/medidas.ts';
