// The waveforms of the files on the timeline. Each is asked for once and kept, also when there is none.

import { devolverConexao, haConexaoLivre, ocuparConexao } from '../app/conexoes.ts';
import { medirMidia } from '../app/midias.ts';
import { endereco } from '../app/motor.ts';
import { pedirOutraVez } from '../app/outra-vez.ts';
import { lerOnda, type Onda } from './onda.ts';
import { agendar } from './tela.ts';

/** The engine decodes a whole file for each, and the connection is held meanwhile. */
const DE_CADA_VEZ = 2;

/** Null while it loads and after it failed. */
let envelopes = new Map<string, Onda | null>();
let aCaminho = 0;

/** The file's waveform when it is here. Otherwise a paint follows its arrival, or its turn to be asked for. */
export function envelopeDe(caminho: string): Onda | null {
  const onda = envelopes.get(caminho);
  if (onda === undefined && aCaminho < DE_CADA_VEZ && haConexaoLivre(agendar))
    void buscar(caminho, envelopes);
  return onda ?? null;
}

/** The same for whoever only decides by it: nothing is asked for. */
export function envelopeGuardado(caminho: string): Onda | null {
  return envelopes.get(caminho) ?? null;
}

/** The same for whoever waits for it; null where the file has none. */
export async function esperarEnvelope(caminho: string): Promise<Onda | null> {
  const guardadas = envelopes;
  const onda = guardadas.get(caminho) ?? (await pedirOnda(caminho).catch(() => null)) ?? null;
  if (onda) guardadas.set(caminho, onda);
  return onda;
}

/** A new map, so that an answer still on its way doesn't bring back what was forgotten. */
export function esquecerEnvelopes(): void {
  envelopes = new Map();
}

export function esquecerEnvelopeDe(caminho: string): void {
  envelopes.delete(caminho);
}

async function buscar(caminho: string, guardadas: typeof envelopes): Promise<void> {
  guardadas.set(caminho, null);
  aCaminho += 1;
  ocuparConexao();
  // The clip goes without a waveform; a lost engine is announced where every request passes.
  const onda = await pedirOnda(caminho).catch(() => undefined);
  guardadas.set(caminho, onda ?? null);
  if (onda === undefined)
    pedirOutraVez(`onda ${caminho}`, () => {
      guardadas.delete(caminho);
      agendar();
    });
  aCaminho -= 1;
  devolverConexao();
  agendar();
}

/** Null for a file without sound, undefined where the engine gives none. */
async function pedirOnda(caminho: string): Promise<Onda | null | undefined> {
  // The engine answers with an error for a film without sound, and such films are nothing unusual. Of a file that it
  // could not measure nobody knows yet.
  const { temAudio } = await medirMidia(caminho);
  if (!temAudio) return temAudio === false ? null : undefined;
  const resposta = await fetch(endereco('/api/envelope', { f: caminho }));
  return resposta.ok ? lerOnda(await resposta.arrayBuffer()) : undefined;
}
