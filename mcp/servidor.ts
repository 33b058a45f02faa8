#!/usr/bin/env node
// Entry of the agent interface: the Model Context Protocol on standard input and output, or with
// `--ferramenta` one long tool for a parent process.

import { instalar } from '../motor/lib/sistema/rede.ts';

// Before anything else can open a connection.
instalar();
const { FERRAMENTAS } = await import('./ferramentas.ts');
const { iniciar } = await import('./servidor/iniciar.ts');
iniciar(FERRAMENTAS, new URL(import.meta.url));
