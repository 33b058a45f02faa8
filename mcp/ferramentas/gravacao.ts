// The tools that record sound, screen and camera, and treat a take.

import { entradasAudio, estadoGravacao, gravarAudio, pararGravacao } from './gravacao/audio.ts';
import { tratarTake } from './gravacao/tratar.ts';
import { fontesDeGravacao, gravarVideo } from './gravacao/video.ts';

export const FERRAMENTAS = [
  ...[fontesDeGravacao, gravarVideo],
  ...[entradasAudio, gravarAudio, pararGravacao, estadoGravacao, tratarTake],
];
