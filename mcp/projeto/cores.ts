// How a clip's picture is coloured, as an agent is told of it.

import { type ClipeNaTrilha, pedacosDaTomada } from '../../comum/clipes.ts';
import { CONTROLES_DE_COR, COR_PADRAO, CURVAS_DE_COR, completarCor, RODAS_DE_COR } from '../../comum/cor.ts';
import type { Clipe } from '../../comum/projeto.ts';

/** The corrections that a clip has, but for its LUT: numbers with their values. */
export function coresDe({ cor: parcial, vinheta }: Pick<Clipe, 'cor' | 'vinheta'>): string[] {
  const cor = completarCor(parcial);
  return [
    ...CONTROLES_DE_COR.filter((campo) => cor[campo] !== COR_PADRAO[campo]).map(
      (campo) => `${campo} ${cor[campo]}`,
    ),
    ...RODAS_DE_COR.filter((roda) => Object.values(cor[roda]).some(Boolean)).map((roda) => `cor das ${roda}`),
    ...CURVAS_DE_COR.filter((curva) => cor[curva]),
    ...(vinheta ? [`vinheta ${vinheta}`] : []),
  ];
}

/** A take that cuts have left in pieces was filmed in one light. */
export function avisoDaTomada({ trilha, clipe }: ClipeNaTrilha): string | undefined {
  const cores = ({ cor, vinheta, log, filtro }: Clipe): string =>
    JSON.stringify([completarCor(cor), vinheta, log, filtro]);
  const outros = pedacosDaTomada(trilha, clipe).filter((um) => cores(um) !== cores(clipe)).length;
  return outros
    ? `${outros} outro(s) pedaço(s) da mesma tomada estão com outra cor — sem clipe, a cor vale para a trilha inteira`
    : undefined;
}
