// Reads the optional file `.env` at the app root. A variable that is already set always wins.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { raiz } from './plataforma.ts';

/** False when there is no such file. */
export function carregar(pasta: string = raiz(), env: NodeJS.ProcessEnv = process.env): boolean {
  const texto = ler(join(pasta, '.env'));
  if (texto === null) return false;
  for (const linha of texto.split('\n')) {
    const [, nome, valor] = /^\s*([A-Z0-9_]+)\s*=\s*(.*?)\r?$/s.exec(linha) ?? [];
    if (nome && !env[nome]) env[nome] = semAspas(valor!);
  }
  return true;
}

function ler(arquivo: string): string | null {
  try {
    return readFileSync(arquivo, 'utf8');
  } catch (erro) {
    if (codigoDoErro(erro) === 'ENOENT') return null;
    throw erro;
  }
}

/** Each end by itself: a single quote character at one end goes too. */
function semAspas(valor: string): string {
  return valor.replace(/^["']/, '').replace(/["']$/, '');
}
