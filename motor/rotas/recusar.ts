// The refusals that several routes answer alike.

import { mensagemDe } from '../../comum/erros.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { caminhoPermitido, porQueNegado } from '../lib/mesa/permitidos.ts';

/** For `catch`: the client gets the message as it is. */
export function recusarCom(status: number): (erro: unknown) => never {
  return (erro) => {
    throw new Recusa(status, mensagemDe(erro));
  };
}

/** A path from a request, once it is known to lie in a folder that the person opened. */
export async function caminhoDeMidia(caminho: unknown): Promise<string> {
  if (typeof caminho === 'string' && (await caminhoPermitido(caminho))) return caminho;
  throw new Recusa(403, await porQueNegado(caminho));
}

/** For files that a request only mentions: it is answered without those that `caminhoDeMidia` would refuse. */
export async function midiasPermitidas(caminhos: unknown): Promise<string[]> {
  const lidos = Array.isArray(caminhos) ? caminhos.filter((caminho) => typeof caminho === 'string') : [];
  const permitidos = await Promise.all(lidos.map((caminho) => caminhoPermitido(caminho)));
  return lidos.filter((_, i) => permitidos[i]);
}
