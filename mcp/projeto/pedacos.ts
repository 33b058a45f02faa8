// Replaces a clip by the stretches of it that stay, and closes the track behind them.

import { pedacosDoClipe } from '../../comum/divisao.ts';
import { arredondar } from '../../comum/numeros.ts';
import type { Projeto, Trecho } from '../../comum/projeto.ts';
import { type ClipeNaTrilha, novoIdClipe } from './achar.ts';
import { conferirFimDasCartelas } from './cartelas.ts';
import { clipeSeguinte, deslocarSeguintes } from './deslocar.ts';
import { removerCartelasDoClipe } from './legendas.ts';
import { fimDe, fimDosClipes } from './medidas.ts';

/** The next clip then starts where the last piece ends, whether it overlapped the old clip or left a gap. */
export function substituirPorTrechos(projeto: Projeto, alvo: ClipeNaTrilha, trechos: readonly Trecho[]) {
  const { trilha, clipe } = alvo;
  if (trechos.length === 0) throw new Error('não sobrou nenhum trecho com som');
  const pedacos = pedacosDoClipe(clipe, trechos);
  if (clipe.id) for (const pedaco of pedacos) pedaco.id = novoIdClipe();
  const fim = fimDosClipes(pedacos);

  // The clip's captions no longer match what the pieces say.
  removerCartelasDoClipe(projeto, alvo);
  const seguinte = clipeSeguinte(trilha, clipe);
  if (seguinte) deslocarSeguintes(projeto, trilha, seguinte.inicio, fim - seguinte.inicio, clipe);
  trilha.clipes.splice(trilha.clipes.indexOf(clipe), 1, ...pedacos);
  return {
    pedacos: pedacos.length,
    encurtou: arredondar(fimDe(clipe) - fim, 2),
    aviso: conferirFimDasCartelas(projeto),
  };
}
