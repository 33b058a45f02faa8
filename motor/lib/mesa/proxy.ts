// Edit proxies: the light copies over which the page edits. Exports always read the original.

import { cpus } from 'node:os';
import { limitar } from '../../../comum/numeros.ts';
import { FilaDeProxies } from './proxies.ts';
import { gerarProxy } from './proxy/gerar.ts';

export { alvosDoProxy } from './proxy/alvos.ts';
export { gerarFuros, gerarProxy } from './proxy/gerar.ts';

let fila: FilaDeProxies | undefined;

/** The engine's one queue. */
export function filaDeProxies(): FilaDeProxies {
  // Each encoder keeps about four cores busy.
  fila ??= new FilaDeProxies(gerarProxy, limitar(Math.floor((cpus().length || 4) / 4), 1, 3));
  return fila;
}
