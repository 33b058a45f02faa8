// Which photos let the picture below them show through. Their proxies can't tell: they are opaque films.

import { RE_IMAGEM } from '../../comum/midia.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { PLAYER } from './estado.ts';
import { reexibir } from './reexibir.ts';

const SEMPRE_OPACA = /\.jpe?g$/i;

/** By path and version of the file. */
const respostas = new Map<string, boolean>();

/** True too until the engine has answered, so that a logo never blacks the film out for a moment. */
export function temTransparencia(caminho: string): boolean {
  if (!RE_IMAGEM.test(caminho) || SEMPRE_OPACA.test(caminho)) return false;
  const chave = `${caminho}|${PLAYER.regravados.get(caminho) ?? ''}`;
  if (!respostas.has(chave)) void perguntar(caminho, chave);
  return respostas.get(chave) ?? true;
}

async function perguntar(caminho: string, chave: string): Promise<void> {
  respostas.set(chave, true);
  const resposta = await seResponder(pedir('GET /api/transparencia', { f: caminho }));
  // A photo that can't be read comes on show, where its failure is told.
  respostas.set(chave, resposta?.transparente ?? false);
  reexibir();
}
