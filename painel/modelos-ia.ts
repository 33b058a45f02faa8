// The pane "Modelos de IA" of the settings.

import { ESTADO, pintar } from './modelos-ia/pintar.ts';

export const QMODELOS = { pintar, _estado: ESTADO };
