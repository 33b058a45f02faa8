// Clips that Google's Veo models generate: the settings section with key and ceiling, and the dialog that
// tells the price before anything is asked for.

import { pintarConfig } from './veo/ajustes.ts';
import { dialogo } from './veo/dialogo.ts';
import { retomar } from './veo/espera.ts';
import { lerEstado } from './veo/estado.ts';

export const QVEO = { pintarConfig, dialogo, lerEstado, retomar };
