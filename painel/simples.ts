// Simple mode's logic: what a person who has never edited needs, made of the editor's own operations. The desk
// that shows it lies in `imersivo/`.

import { ESTADO } from './simples/estado.ts';
import { MESA, pintar } from './simples/mesa.ts';
import { escolherMusica } from './simples/musica.ts';
import { acolherCancao, passoLegenda, passoMusica, passoPausas, passoTudo } from './simples/passos.ts';
import { musicaPosta, reconhecerMusicas, tirarMusicaPosta } from './simples/posta.ts';
import { gerarPrevia, PREVIA_SEGUNDOS, projetoDaPrevia } from './simples/previa.ts';
import { comecarComArquivos, entrar, escolherCaminho, escolherDoComputador } from './simples/video.ts';
import { aplicarVolumeEMusica, musicaDoFilme, REDES } from './simples/volume.ts';

export { definirMesa } from './simples/mesa.ts';
export { largarPrevia, largarPreviaVelha } from './simples/previa.ts';

/** `ESTADO` itself, so that what the desk sets here is what the steps read. */
export const SIMPLES = Object.assign(ESTADO, {
  REDES,
  PREVIA_SEGUNDOS,
  entrar,
  pintar,
  fazerTudo: () => MESA.fazerTudo(),
  escolherCaminho,
  escolherDoComputador,
  comecarComArquivos,
  escolherMusica,
  musicaDoFilme,
  musicaPosta,
  tirarMusicaPosta,
  reconhecerMusicas,
  passoPausas,
  passoLegenda,
  passoTudo,
  passoMusica,
  acolherCancao,
  aplicarVolumeEMusica,
  projetoDaPrevia,
  gerarPrevia,
});
