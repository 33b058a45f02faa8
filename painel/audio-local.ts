// The page's one door to the local audio engine, which makes neural voices, music and voice clones.

import { FRASE_LEITURA, GRAVAR_MAX, GRAVAR_MIN } from './audio-local/amostra.ts';
import { dialogoClonar } from './audio-local/clonar.ts';
import { porNaTrilha } from './audio-local/colocar.ts';
import { dialogoTrilha, ESTILOS } from './audio-local/musica.ts';
import { estado, gerar, limparCache } from './audio-local/servico.ts';

export { registrarSom } from './audio-local/colocar.ts';
export { motivoDaFalha } from './audio-local/servico.ts';

export const QAUDIO = {
  estado,
  gerar,
  dialogoTrilha,
  dialogoClonar,
  porNaTrilha,
  ESTILOS,
  FRASE_LEITURA,
  GRAVAR_MIN,
  GRAVAR_MAX,
  _limparCache: limparCache,
};
