#!/usr/bin/env node
// The render core's door.

import { iniciadoDireto } from './lib/direto.ts';

export { type InfoDeMidia, sondar } from './quobrin/sonda.ts';

if (iniciadoDireto(import.meta.url)) {
  console.error('Esta versão do Quobrin ainda não renderiza pela linha de comando.');
  process.exitCode = 1;
}
