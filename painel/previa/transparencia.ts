// Which pictures let those below them show through. Their proxies can't tell: they are opaque films.

import { RE_IMAGEM } from '../../comum/midia.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { pedirOutraVez } from '../app/outra-vez.ts';
import { PLAYER } from './estado.ts';
import { reexibir } from './reexibir.ts';

const SEMPRE_OPACA = /\.jpe?g$/i;
/** Films that may have an alpha plane. */
const FILME_COM_ALFA = /\.(?:mov|webm|mkv|gif|avi|mxf)$/i;

/** By path and version of the file; null until the engine has answered. */
const respostas = new Map<string, boolean | null>();

const chaveDe = (caminho: string): string => `${caminho}|${PLAYER.regravados.get(caminho) ?? ''}`;

/** Until the engine has answered a photo counts as one, so that a logo never blacks the film out for a moment. */
export function temTransparencia(caminho: string): boolean {
  const foto = RE_IMAGEM.test(caminho);
  if (foto ? SEMPRE_OPACA.test(caminho) : !FILME_COM_ALFA.test(caminho)) return false;
  const chave = chaveDe(caminho);
  if (!respostas.has(chave)) void perguntar(caminho, chave);
  return respostas.get(chave) ?? foto;
}

/** The same once the engine has answered, and false before. */
export function temFuros(caminho: string): boolean {
  return temTransparencia(caminho) && respostas.get(chaveDe(caminho)) === true;
}

async function perguntar(caminho: string, chave: string): Promise<void> {
  respostas.set(chave, null);
  const resposta = await seResponder(pedir('GET /api/transparencia', { f: caminho }));
  // A photo that can't be read comes on show, where its failure is told.
  respostas.set(chave, resposta?.transparente ?? false);
  reexibir();
  if (!resposta)
    pedirOutraVez(`transparencia ${chave}`, () => {
      respostas.delete(chave);
      reexibir();
    });
}
