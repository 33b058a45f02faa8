// Replaces a clip by the stretches of it that stay, with all that a cut by sound or speech takes along.

import { cortarNoFilme } from '../../comum/corte-do-filme.ts';
import { arredondar } from '../../comum/numeros.ts';
import type { Projeto, Trecho } from '../../comum/projeto.ts';
import type { ClipeNaTrilha } from '../../comum/vinculos.ts';
import { avisos, comLegendasSoltas, conferirFimDasCartelas } from './cartelas.ts';
import { avisoDoTrancado } from './deslocar.ts';
import { renovarId, tirarLegendasDoClipe } from './legendas.ts';
import { fimDe, fimDosClipes } from './medidas.ts';

/** The next clip then starts where the last piece ends, whether it overlapped the old clip or left a gap. */
export function substituirPorTrechos(projeto: Projeto, alvo: ClipeNaTrilha, trechos: readonly Trecho[]) {
  const { clipe } = alvo;
  // An agent captions anew after a cut: the old captions no longer match what the pieces say.
  tirarLegendasDoClipe(projeto, alvo);
  const corte = comLegendasSoltas(projeto, () => cortarNoFilme(projeto, { ...alvo, trechos, emendar: true }));
  if (!corte) throw new Error('não sobrou nenhum trecho com som');
  const { pedacos, lugaresAntigos } = corte;
  const trancado = avisoDoTrancado(projeto, [clipe, ...lugaresAntigos.keys()]);
  for (const pedaco of pedacos) {
    pedaco.transicao = 'corte';
    delete pedaco._crossfadeAuto;
    if (clipe.id) renovarId(projeto, pedaco);
  }
  return {
    pedacos: pedacos.length,
    encurtou: arredondar(fimDe(clipe) - fimDosClipes(pedacos), 2),
    aviso: avisos(conferirFimDasCartelas(projeto), trancado),
  };
}
