#!/usr/bin/env node
// The render core's door, and the command line when it is started directly.

import { rodarSeDireto } from './lib/sistema/direto.ts';
import { principal } from './quobrin/linha-de-comando.ts';

export { ENQUADRA, FORMATOS, REDES } from '../comum/formatos.ts';
export { MODELOS as MODELOS_NEURAIS } from './lib/programas/neural.ts';
export { type InfoDeMidia, sondar } from './lib/programas/sonda.ts';
export { causaDoFfmpeg } from './quobrin/causa.ts';
export { projetoDeFlags, separarClipes } from './quobrin/linha-de-comando.ts';
export { validarProjeto } from './quobrin/pedido.ts';
export { type Estimativa, type OpcoesDeRender, type Render, renderizar } from './quobrin/renderizar.ts';
export { upscaleNeural } from './quobrin/upscale.ts';

// `principal` is handed over, not called, together with this module's own address, by which a
// direct start can be told from an import. Whoever imports the exports above waits until this call
// settles.
await rodarSeDireto(import.meta.url, principal);
