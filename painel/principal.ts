// Where the page begins. The request mark comes first, so that no request can go out without it.

import './guarda.ts';
import { iniciar } from './app/iniciar.ts';
import { publicarGlobais } from './globais.ts';

publicarGlobais();
void iniciar();
