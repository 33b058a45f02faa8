// The one list of typefaces that text is drawn with: the person's own fonts first, then the faces of
// the operating system that read well over moving pictures.

export {
  DO_SISTEMA,
  dir,
  type Fonte,
  importar,
  listar,
  POR_SISTEMA,
  padroes,
  remover,
  resolver,
  SUPORTADAS,
} from './fontes/catalogo.ts';
export {
  avisoDeLetras,
  dividirPorFonte,
  type FonteDoTexto,
  fonteParaTexto,
  semSinaisAusentes,
  type Trecho,
} from './fontes/escolha.ts';
export { lerFonte } from './fontes/leitor.ts';
