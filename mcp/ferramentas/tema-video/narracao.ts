// The voice of a topic's video: which one speaks, and whether it can speak a text.

import type { Cena } from '../../../motor/lib/agente/tema-video.ts';
import * as audioLocal from '../../../motor/lib/gravacao/audio-local.ts';
import * as doSistema from '../../../motor/lib/gravacao/vozes.ts';
import { ehNeural, narrar } from '../som.ts';
import { temposDasCenas } from './tempos.ts';

/** What `narrar` is told of the voice. */
export type Locutor = { idioma: string; voz?: string; estilo?: string; velocidade?: number };

export type CenaNarrada = Cena & { arquivo: string; duracao: number; inicio: number };

type Pedido = { idioma: string; voz?: string; estilo?: string; velocidade?: number };

/** A manner of speaking goes only to a neural voice, and a pace only to one of the system's. */
export async function escolherLocutor({ idioma, voz: pedida, estilo, velocidade }: Pedido): Promise<Locutor> {
  const voz = pedida || (await primeiraNeural(idioma));
  if (voz && ehNeural(voz)) return { idioma, voz, ...(estilo && { estilo }) };
  return { idioma, ...(voz && { voz }), ...(velocidade !== undefined && { velocidade }) };
}

/** Refuses what `narrar` would refuse of these texts, without making a sound. */
export async function exigirFala({ idioma, voz = '', estilo }: Locutor, ...textos: string[]): Promise<void> {
  if (!ehNeural(voz)) doSistema.escolherVoz(voz, await doSistema.listar({ idioma }));
  else for (const texto of textos) await audioLocal.validarFala({ texto, voz, estilo });
}

/** Narrates the scenes one after the other, since the audio engine makes one sound at a time. */
export async function narrarCenas(
  cenas: readonly Cena[],
  locutor: Locutor,
  pasta: string,
): Promise<{ cenas: CenaNarrada[]; total: number }> {
  const falas: { arquivo: string; duracao: number }[] = [];
  for (const { fala } of cenas) falas.push(await narrar.executar({ ...locutor, texto: fala, pasta }));
  const { inicios, total } = temposDasCenas(falas.map(({ duracao }) => duracao));
  const narradas = cenas.map((cena, i) => {
    const { arquivo, duracao } = falas[i]!;
    return { ...cena, arquivo, duracao, inicio: inicios[i]! };
  });
  return { cenas: narradas, total };
}

/** Not a clone: that is somebody's voice, and nobody has asked for it. */
async function primeiraNeural(idioma: string): Promise<string | undefined> {
  try {
    const motor = await audioLocal.estado();
    const vozes = motor.voz ? await audioLocal.listarNeurais(motor) : [];
    return vozes.find((voz) => !voz.clone && (!voz.idioma || voz.idioma.startsWith(idioma)))?.id;
  } catch {
    // The system's voices can do it too.
    return undefined;
  }
}
