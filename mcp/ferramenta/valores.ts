// How the values of a call are read. Models often send a number or a boolean as text.

import { comoVeio, emBranco } from '../../comum/registro.ts';

export { comoVeio, emBranco };

const DECIMAL = /^\s*-?\d+(?:\.\d+)?\s*$/;

/** Undefined for anything but a number or a plain decimal text: "1,5" or "1e3" could mean something else. */
export function lerNumero(valor: unknown): number | undefined {
  if (typeof valor === 'number') return valor;
  return typeof valor === 'string' && DECIMAL.test(valor) ? Number(valor) : undefined;
}

export function lerBooleano(valor: unknown): boolean | undefined {
  if (typeof valor === 'boolean') return valor;
  return valor === 'true' || valor === 'false' ? valor === 'true' : undefined;
}

export function corHex(valor: unknown, nome: string): string {
  if (typeof valor === 'string' && /^#[0-9a-f]{6}$/i.test(valor)) return valor;
  throw new Error(`${nome} "${comoVeio(valor)}" não é cor em hex — use o formato #RRGGBB, ex. #FFFFFF.`);
}

export function listaDeCaminhos(valor: unknown, nome: string): string[] {
  const ehCaminho = (item: unknown): item is string => typeof item === 'string' && item.trim() !== '';
  if (Array.isArray(valor) && valor.length > 0 && valor.every(ehCaminho)) return valor;
  throw new Error(`${nome} precisa ser uma lista com pelo menos um caminho, ex. ${nome}:["/pasta/a.mp4"].`);
}
