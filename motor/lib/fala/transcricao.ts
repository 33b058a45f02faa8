// What is said in a media file, as timed words: heard by whisper, held to the sound, kept by content, and
// corrected with what the person has taught.

export { FaltaInstalar, MODELOS } from '../modelos.ts';
export { doCache, doCacheCom, existeNoCache, type Transcricao } from './transcricao/entrega.ts';
export {
  energiaPorJanela,
  falaSustentada,
  peneirarSilencio,
  pisoDeFala,
  temSom,
  trechosDeFala,
} from './transcricao/fala.ts';
export { hashDoConteudo, pastaDeLeituras } from './transcricao/hash.ts';
export { IDIOMAS, normalizarIdioma } from './transcricao/idiomas.ts';
export { guardarTextoNarrado } from './transcricao/narrado.ts';
export { PAUSA_QUE_SEPARA } from './transcricao/ouvir.ts';
export { agruparPalavras, limparTexto } from './transcricao/palavras.ts';
export type { OpcoesDeTranscricao } from './transcricao/pedido.ts';
export { dispensaOuvir, transcrever } from './transcricao/transcrever.ts';
export { procurar, trechosDe } from './transcricao/trechos.ts';
