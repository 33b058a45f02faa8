// Where the files that play side by side carry sound, by which the film knows what was recorded together. What was
// measured stays in the page for as long as it is open.

import {
  type ClipeNaTrilha,
  type ComSom,
  criarGravadosJuntos,
  PERFIL_DA_COMPARACAO,
  porMedirAoLado,
  somDosOutros,
} from '../../comum/clipes.ts';
import type { Projeto, Trecho } from '../../comum/projeto.ts';
import { estadoPassageiro } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { medirMidia } from '../app/midias.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { T } from '../i18n.ts';
import { esperarEnvelope } from '../timeline.ts';
import { arquivosNasPassagens } from './silencio.ts';

/** By profile and path. */
const medidos = new Map<string, Map<string, readonly Trecho[]>>();

/**
 * What a cut of these clips has to know. Nothing is measured for a clip that plays alone. Of a film as it was `antes`, it is
 * found out without a word in the status line: nobody waits for it.
 */
export async function medirAoLado(
  lugares: readonly ClipeNaTrilha[],
  antes?: Pick<Projeto, 'trilhas'>,
): Promise<ComSom> {
  const comSom = new Map(medidos.get(PERFIL_DA_COMPARACAO));
  const comOnda = new Set<string>();
  for (;;) {
    // The cut follows at once.
    await semArrasto();
    const arquivos = porMedirAoLado(antes ?? APP.projeto, lugares, comSom);
    const semOnda = antes ? [] : arquivosNasPassagens(lugares).filter((um) => !comOnda.has(um));
    if (!arquivos.length && !semOnda.length) return comSom;
    const calar = antes ? undefined : estadoPassageiro(T('procurando pausas…'));
    await medir(arquivos, PERFIL_DA_COMPARACAO, comSom);
    for (const caminho of semOnda) {
      await esperarEnvelope(caminho);
      comOnda.add(caminho);
    }
    calar?.();
  }
}

/** The same without waiting: what the page has measured by now. */
export function sonsMedidos(): ComSom {
  return medidos.get(PERFIL_DA_COMPARACAO) ?? new Map();
}

/** Where somebody is heard beside this clip who was recorded with it, in seconds of the clip's file. */
export async function somAoLado(lugar: ClipeNaTrilha, perfil = PERFIL_DA_COMPARACAO): Promise<Trecho[]> {
  const comSom = await medirAoLado([lugar]);
  const juntos = criarGravadosJuntos(APP.projeto, comSom)(lugar);
  const noPerfil = new Map(medidos.get(perfil));
  const calar = estadoPassageiro(T('procurando pausas…'));
  await medir(
    juntos.map(({ clipe }) => clipe.caminho),
    perfil,
    noPerfil,
  );
  calar();
  return somDosOutros(lugar.clipe, juntos, noPerfil);
}

/** A file that can't be measured was recorded with nothing: it may be lost, and the others can still be cut. */
async function medir(
  arquivos: readonly string[],
  perfil: string,
  comSom: Map<string, readonly Trecho[]>,
): Promise<void> {
  const guardados = medidos.get(perfil) ?? new Map<string, readonly Trecho[]>();
  medidos.set(perfil, guardados);
  for (const caminho of arquivos) {
    if (comSom.has(caminho)) continue;
    const temSom = (await medirMidia(caminho)).canais !== 0;
    const medida = temSom && (await seResponder(pedir('POST /api/cortes', { caminho, perfil })));
    if (medida) guardados.set(caminho, medida.trechos);
    comSom.set(caminho, medida ? medida.trechos : []);
  }
}
