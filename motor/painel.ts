// Entry of the engine's server. What must happen before any other module runs stands here.

import { carregar } from './lib/env.ts';

carregar();
const { iniciar } = await import('./painel/partida.ts');
await iniciar();
