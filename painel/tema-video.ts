// "Do tema ao vídeo": a topic or a ready text becomes narrated, captioned projects.

import { pintarConfig } from './tema-video/chave.ts';

export const QTEMA = { pintarConfig };
