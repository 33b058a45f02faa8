// Replaces a clip by the stretches of it that stay, with all that a cut by sound or speech takes along.

import { basename } from 'node:path';
import type { ClipeNaTrilha, ComSom } from '../../comum/clipes.ts';
import { assentarTransicoes, type CorteDoFilme, cortarNoFilme } from '../../comum/cortes.ts';
import { arredondar } from '../../comum/numeros.ts';
import type { Projeto, Trecho } from '../../comum/projeto.ts';
import { temTransicao } from '../../comum/transicoes.ts';
import { avisos, comLegendasSoltas, conferirFimDasCartelas } from './cartelas.ts';
import { clipeSeguinte } from './deslocar.ts';
import { renovarId, tirarLegendasDoClipe } from './legendas.ts';
import { fimDe, fimDosClipes } from './medidas.ts';
import { silencioNaEmenda } from './silencio.ts';
import { notarTrancados } from './trancados.ts';

/** An answer names no more clips than this. */
const NOMEADOS = 5;

/** The same in a tool: the transition from the clip before would else have nothing left to blend. */
export async function substituirEAssentar(
  projeto: Projeto,
  alvo: ClipeNaTrilha,
  trechos: readonly Trecho[],
  comSom: ComSom,
): Promise<ReturnType<typeof substituirPorTrechos>> {
  const { trilha, clipe } = alvo;
  const anterior = trilha.clipes.find((um) => clipeSeguinte(trilha, um) === clipe);
  const trocado = substituirPorTrechos(projeto, alvo, trechos, comSom);
  if (anterior && temTransicao(anterior)) {
    const silencio = await silencioNaEmenda(trilha, anterior);
    assentarTransicoes(projeto, trilha, (caminho) => (caminho === anterior.caminho ? silencio : null));
  }
  return trocado;
}

/**
 * The next clip then starts where the last piece ends, whether it overlapped the old clip or left an empty gap. By `comSom`,
 * what was recorded with the clip is cut along.
 */
export function substituirPorTrechos(
  projeto: Projeto,
  alvo: ClipeNaTrilha,
  trechos: readonly Trecho[],
  comSom?: ComSom,
) {
  const { clipe } = alvo;
  const contarTrancados = notarTrancados(projeto);
  // An agent captions anew after a cut: the old captions no longer match what the pieces say.
  tirarLegendasDoClipe(projeto, alvo);
  const corte = comLegendasSoltas(projeto, () =>
    cortarNoFilme(projeto, { ...alvo, trechos, comSom, emendar: true }),
  );
  if (!corte) throw new Error('não sobrou nenhum trecho com som');
  const { pedacos, lugaresAntigos, atravessam } = corte;
  const trancado = contarTrancados([clipe, ...lugaresAntigos.keys()]);
  for (const pedaco of pedacos) {
    pedaco.transicao = 'corte';
    delete pedaco._crossfadeAuto;
    if (clipe.id) renovarId(projeto, pedaco);
  }
  return {
    pedacos: pedacos.length,
    encurtou: arredondar(fimDe(clipe) - fimDosClipes(pedacos), 2),
    aviso: avisos(conferirFimDasCartelas(projeto), trancado, avisoDosQueAtravessam(atravessam)),
  };
}

/** A second camera would show another moment than the voice. */
function avisoDosQueAtravessam(atravessam: CorteDoFilme['atravessam']): string | undefined {
  if (!atravessam.size) return undefined;
  const nomes = [...atravessam].map(
    ([{ caminho }, atraso]) => `"${basename(caminho)}" ${atraso.toFixed(2)} s`,
  );
  const lista = [
    ...nomes.slice(0, NOMEADOS),
    ...(nomes.length > NOMEADOS ? [`e mais ${nomes.length - NOMEADOS}`] : []),
  ];
  return `${nomes.length} clipe(s) de outras trilhas passam por cima do corte e seguem inteiros. Atrás dele estão atrasados: ${lista.join('; ')}. Se mostram a mesma cena, divida-os ali com cortar_clipe e some esse tempo à entrada do resto`;
}
