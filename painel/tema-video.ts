// "Do tema ao vídeo": a topic or a ready text becomes narrated, captioned projects.

import { pintarConfig } from './tema-video/chave.ts';
import { dialogoTema } from './tema-video/dialogo.ts';
import { retomar } from './tema-video/espera.ts';

export const QTEMA = { dialogo: dialogoTema, pintarConfig, retomar };
