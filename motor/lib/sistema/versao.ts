// The version of the app that is running.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { escrito, registro } from '../../../comum/registro.ts';
import { raiz } from './plataforma.ts';

const DESCONHECIDA = '0.0.0';

export function versaoDoApp(): string {
  try {
    const pacote = registro(JSON.parse(readFileSync(join(raiz(), 'package.json'), 'utf8')));
    // `||` also replaces an empty version.
    return escrito(pacote.version) || DESCONHECIDA;
  } catch {
    // A missing or malformed package.json ends here, so the caller gets a version instead of an
    // exception.
    return DESCONHECIDA;
  }
}
