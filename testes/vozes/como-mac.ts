// Loaded before an engine that is to narrate with the stand-in `say`.

import { MAQUINA } from '../../motor/lib/sistema/plataforma.ts';

MAQUINA.sistema = 'darwin';
