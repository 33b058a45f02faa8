// Measurements of a finished file, never of the command that made it. Each says what to change when it
// fails, and one that can't measure never approves.

export { lumaCroma } from './oraculos/cor.ts';
export { duracao, duracaoEsperada, duracaoPerdida } from './oraculos/duracao.ts';
export { legibilidade } from './oraculos/leitura.ts';
export { sondar } from './oraculos/medir.ts';
export { palavraCortada, palavraCortadaPorTrechos } from './oraculos/palavras.ts';
export { quadrosUnicos } from './oraculos/quadros.ts';
export { NORMAS, type Resultado, veredito } from './oraculos/resultado.ts';
export { R37, sincronia } from './oraculos/sincronia.ts';
export { loudness, picoReal } from './oraculos/som.ts';
