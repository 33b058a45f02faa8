// Where the files beside a clip carry sound, by which an agent's cut knows what was recorded together.

import { stat } from 'node:fs/promises';
import {
  type ClipeNaTrilha,
  type ComSom,
  criarGravadosJuntos,
  PERFIL_DA_COMPARACAO,
  porMedirAoLado,
  somDosOutros,
} from '../../comum/clipes.ts';
import type { Trecho } from '../../comum/projeto.ts';
import { trechosComSom } from '../../motor/lib/analise/cortes.ts';
import type { Projeto } from '../../motor/lib/filme/projeto.ts';
import { chamada } from '../chamada.ts';

export type SonsAoLado = {
  comSom: ComSom;
  /** Where others are heard whom other microphones have recorded meanwhile, in seconds of the clip's file. */
  outrosEm: (projeto: Projeto) => (lugar: ClipeNaTrilha) => Trecho[];
};

/** By profile, path, size and time of change: a long recording is read whole each time. */
const medidos = new Map<string, readonly Trecho[]>();

/** What a cut of these clips has to know. Nothing is measured for a clip that plays alone. */
export async function medirAoLado(
  projeto: Projeto,
  lugares: readonly ClipeNaTrilha[],
): Promise<Map<string, readonly Trecho[]>> {
  const comSom = new Map<string, readonly Trecho[]>();
  for (;;) {
    const arquivos = porMedirAoLado(projeto, lugares, comSom);
    if (!arquivos.length) return comSom;
    await medir(arquivos, PERFIL_DA_COMPARACAO, comSom);
  }
}

/** `perfil` is that of the cut, by which the others pause, too. */
export async function ouvirAoLado(
  projeto: Projeto,
  lugares: readonly ClipeNaTrilha[],
  perfil: string = PERFIL_DA_COMPARACAO,
): Promise<SonsAoLado> {
  const comSom = await medirAoLado(projeto, lugares);
  const juntos = lugares.flatMap(criarGravadosJuntos(projeto, comSom));
  const noPerfil = perfil === PERFIL_DA_COMPARACAO ? comSom : new Map<string, readonly Trecho[]>();
  await medir(
    juntos.map(({ clipe }) => clipe.caminho),
    perfil,
    noPerfil,
  );
  const outrosEm: SonsAoLado['outrosEm'] = (agora) => {
    const gravadosCom = criarGravadosJuntos(agora, comSom);
    return (lugar) => somDosOutros(lugar.clipe, gravadosCom(lugar), noPerfil);
  };
  return { comSom, outrosEm };
}

/** A file that can't be measured was recorded with nothing: it may be lost, and the others can still be cut. */
async function medir(
  arquivos: readonly string[],
  perfil: string,
  comSom: Map<string, readonly Trecho[]>,
): Promise<void> {
  const { signal } = chamada();
  for (const arquivo of arquivos) {
    if (comSom.has(arquivo)) continue;
    const { size, mtimeMs } = (await stat(arquivo).catch(() => null)) ?? {};
    const chave = JSON.stringify([perfil, arquivo, size, mtimeMs]);
    const trechos =
      medidos.get(chave) ?? (await trechosComSom(arquivo, { perfil, signal }).catch(() => null))?.trechos;
    signal.throwIfAborted();
    if (trechos) medidos.set(chave, trechos);
    comSom.set(arquivo, trechos ?? []);
  }
}
