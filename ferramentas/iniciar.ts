// What `npm start` runs after the set-up.

import { relatorio } from '../motor/lib/plataforma.ts';

console.log(await relatorio());
