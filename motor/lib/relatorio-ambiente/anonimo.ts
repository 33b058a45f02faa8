// Takes the person and their machine out of a text. Whoever shortens a text does so afterwards: half a
// name would no longer be found.

import { hostname, userInfo } from 'node:os';
import { MAQUINA } from '../sistema/plataforma.ts';

export type Identidade = { casa: string; usuario: string; maquina: string };

/** The home folder first: it holds the user's name. */
const MARCAS = [
  ['casa', '%PERFIL%'],
  ['usuario', '%USUARIO%'],
  ['maquina', '%MAQUINA%'],
] as const;

/** A shorter name stands inside too many words. */
const MENOR_NOME = 4;

export function anonimizar(valor: unknown, quem: Identidade = identidade()): string {
  return MARCAS.filter(([campo]) => quem[campo].length >= MENOR_NOME).reduce(
    (texto, [campo, marca]) => texto.replace(comoEscrito(quem[campo]), marca),
    String(valor ?? ''),
  );
}

/** Filters, and messages about them, hold paths with slashes and with backslashes before quotes and colons. */
function comoEscrito(nome: string): RegExp {
  const letras = [...nome].map((letra) => {
    if (/[\\/]/.test(letra)) return '[\\\\/]+';
    return /[':,;[\]]/.test(letra) ? `\\\\*\\${letra}` : letra.replace(/[.*+?^${}()|]/, '\\$&');
  });
  return new RegExp(letras.join(''), 'g');
}

function identidade(): Identidade {
  return { casa: MAQUINA.casa, usuario: usuario(), maquina: hostname() };
}

function usuario(): string {
  try {
    return userInfo().username;
  } catch {
    // An account that the system's own list doesn't have, as in containers and company networks.
    return process.env.USER ?? process.env.USERNAME ?? '';
  }
}
