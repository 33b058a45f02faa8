// Where the page begins. The request mark comes first, so that no request can go out without it.

import './guarda.ts';
import { definirFuncoes } from './app/funcoes.ts';
import { publicarGlobais } from './globais.ts';
import { FUNCOES } from './partida/funcoes.ts';
import { iniciar } from './partida/iniciar.ts';
import { ligarVistas } from './partida/vistas.ts';

ligarVistas();
definirFuncoes(FUNCOES);
publicarGlobais();
void iniciar();
