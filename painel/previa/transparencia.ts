// Which pictures let those below them show through. Their proxies can't tell: they are opaque films.

import { RE_IMAGEM } from '../../comum/midia.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { PLAYER } from './estado.ts';
import { reexibir } from './reexibir.ts';

const SEMPRE_OPACA = /\.jpe?g$/i;
/** Films that may have an alpha plane. */
const FILME_COM_ALFA = /\.(?:mov|webm|mkv|gif|avi|mxf)$/i;

/** By path and version of the file. */
const respostas = new Map<string, boolean>();

/** Until the engine has answered a photo counts as one, so that a logo never blacks the film out for a moment. */
export function temTransparencia(caminho: string): boolean {
  const foto = RE_IMAGEM.test(caminho);
  if (foto ? SEMPRE_OPACA.test(caminho) : !FILME_COM_ALFA.test(caminho)) return false;
  const chave = `${caminho}|${PLAYER.regravados.get(caminho) ?? ''}`;
  if (!respostas.has(chave)) void perguntar(caminho, chave, foto);
  return respostas.get(chave) ?? true;
}

async function perguntar(caminho: string, chave: string, palpite: boolean): Promise<void> {
  respostas.set(chave, palpite);
  const resposta = await seResponder(pedir('GET /api/transparencia', { f: caminho }));
  // A photo that can't be read comes on show, where its failure is told.
  respostas.set(chave, resposta?.transparente ?? false);
  reexibir();
}
