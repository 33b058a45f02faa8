// What the engine has heard in the project's files before. The words stay in the page for as long as it is open.

import { APP } from './estado.ts';
import { pedir, seResponder } from './motor.ts';

const lendo = new Map<string, Promise<void>>();

/** Resolved when the file's words are in `APP.transcricoes`, if it was heard before. Nothing is heard for it. */
export function lerTranscricao(caminho: string): Promise<void> {
  if (APP.transcricoes[caminho]) return Promise.resolve();
  const leitura = lendo.get(caminho) ?? ler(caminho).finally(() => lendo.delete(caminho));
  lendo.set(caminho, leitura);
  return leitura;
}

export function lendoTranscricao(caminho: string): boolean {
  return lendo.has(caminho);
}

async function ler(caminho: string): Promise<void> {
  const guardada = await seResponder(pedir('GET /api/transcricao', { caminho, idioma: 'auto' }));
  if (guardada && 'palavras' in guardada) APP.transcricoes[caminho] ??= guardada;
}
