// The instruments that colour is judged by: four scopes and the curves editor. They measure whatever picture
// they are given, and know nothing of the project.

import { amostrar, LARG_AMOSTRA } from './escopos/amostra.ts';
import { formaOnda, histograma, vetorscopio } from './escopos/desenhos.ts';
import { editorCurvas } from './escopos/editor-de-curvas.ts';
import { painel } from './escopos/painel.ts';

export type { EditorDeCurvas, EscolhaDeCanal } from './escopos/editor-de-curvas.ts';
export {
  ESCOPOS,
  INTERVALO_DO_ESCOPO,
  type PainelDeEscopo,
  TIPOS_DE_ESCOPO,
  type TipoDeEscopo,
} from './escopos/painel.ts';

export const QESC = { painel, amostrar, histograma, formaOnda, vetorscopio, editorCurvas, LARG_AMOSTRA };
