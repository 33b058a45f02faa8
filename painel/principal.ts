// Where the page begins. The request mark comes first, so that no request can go out without it.

import './guarda.ts';
import { publicarGlobais } from './globais.ts';
import { iniciar } from './partida/iniciar.ts';

publicarGlobais();
void iniciar();
