#!/usr/bin/env node
// The door to the export to CapCut, and its command line when it is started directly.

import { principal } from './capcut/linha-de-comando.ts';
import { rodarSeDireto } from './lib/sistema/direto.ts';

export { exportar } from './capcut/exportar.ts';
export { gerar, type Opcoes, type Rascunho } from './capcut/gerar.ts';
export { nomeSeguro, raizCapcut } from './capcut/pasta.ts';
export { validar } from './capcut/validar.ts';

await rodarSeDireto(import.meta.url, principal);
