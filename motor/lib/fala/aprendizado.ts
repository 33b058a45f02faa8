// What the program learns from one person's ordinary editing, without any question: their own terms, what
// speech recognition makes of them, and how they like captions.

export { arquivoAprendizado, carregar, salvar } from './aprendizado/arquivo.ts';
export { montarCartelas } from './aprendizado/cartelas.ts';
export { avaliarConfianca, type Confianca } from './aprendizado/confianca.ts';
export { APLICAR, type Corrigida, corrigir, lugarDe, SUGERIR } from './aprendizado/corrigir.ts';
export { aprenderDeEdicao, desaprenderEdicao } from './aprendizado/edicao.ts';
export {
  ensinarCorrecao,
  ensinarTermo,
  esquecerTermo,
  esquecerTudo,
  MAIOR_FORMA,
  MENOR_TERMO,
  semPontuacao,
} from './aprendizado/ensinar.ts';
export type { Aprendizado } from './aprendizado/estado.ts';
export { aprenderEstilo, estiloSugerido } from './aprendizado/estilo.ts';
export { ehMesmoNome } from './aprendizado/formas.ts';
export { comGrafias, promptDoWhisper, termosPlausiveis } from './aprendizado/termos.ts';
