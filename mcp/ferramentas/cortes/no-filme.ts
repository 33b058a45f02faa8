// What a project plays of a file in which the best stretches are searched for: none of what was cut out of it comes back.

import { basename } from 'node:path';
import type { CorteViral } from '../../../comum/api.ts';
import { criarSomDoCorte, microfonesDe, type SomDoCorte, unidos } from '../../../comum/clipes.ts';
import { arredondar } from '../../../comum/numeros.ts';
import type { Projeto } from '../../../comum/projeto.ts';
import { cortesNoFilme, falaNoFilme } from '../../../comum/virais.ts';
import { medirAoLado } from '../../projeto.ts';

export type CorteAchado = CorteViral & {
  som?: SomDoCorte;
  /** Of a cut that the film plays in pieces. */
  trechos?: { de: number; ate: number; som: SomDoCorte }[];
};

/** What a film plays of a file, and how it tells of the cuts that were found there. */
export async function filmeDaGravacao(projeto: Projeto, arquivo: string) {
  const comSom = await medirAoLado(
    projeto,
    projeto.trilhas.flatMap((trilha) =>
      trilha.clipes.filter((clipe) => clipe.caminho === arquivo).map((clipe) => ({ trilha, clipe })),
    ),
  );
  const fala = falaNoFilme(projeto, arquivo, microfonesDe(projeto, arquivo, comSom));
  const trechos = unidos(
    fala.tocados({ inicio: 0, fim: Number.POSITIVE_INFINITY }).map(({ trecho }) => trecho),
  );
  if (!trechos.length)
    throw new Error(`o projeto não toca ${basename(arquivo)}. Confira o caminho, ou chame sem projeto.`);
  const somDe = criarSomDoCorte(projeto, arquivo, comSom);
  const cortes = (achados: readonly CorteViral[], minDur: number): CorteAchado[] =>
    cortesNoFilme(achados, fala, minDur).map(({ tocados, ...corte }) => {
      const partes = unidos(tocados.map(({ trecho }) => trecho)).map(({ inicio, fim }) => {
        const [de, ate] = [arredondar(inicio, 3), arredondar(fim, 3)];
        return { de, ate, som: somDe({ de, ate }) };
      });
      const [{ de, som }, { ate }] = [partes[0]!, partes.at(-1)!];
      return { ...corte, de, ate, ...(partes.length > 1 ? { trechos: partes } : { som }) };
    });
  return { trechos, cortes };
}
