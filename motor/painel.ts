// Entry of the engine's server: first what must stand before any other module runs.

import { carregar } from './lib/sistema/env.ts';
import { instalar } from './lib/sistema/rede.ts';

// No connection may leave unseen, and a module may read its variable as soon as it runs.
instalar();
carregar();
const { iniciar } = await import('./painel/partida.ts');
await iniciar();
