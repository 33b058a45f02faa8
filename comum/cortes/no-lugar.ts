// Puts all clips where they belong after a cut, with the volume lines of their tracks.

import { moverPara, vinculadosA } from '../clipes.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { cederAoSeguinte, type Posto } from './ceder.ts';
import type { Fechamento } from './fechamento.ts';
import { QUASE } from './folgas.ts';
import { filmados } from './lacos.ts';
import { levarLinhas } from './linhas-de-volume.ts';

/** What each clip was cut into, and the second at which the material of each piece began before. */
export type Pedacos = ReadonlyMap<Clipe, ReadonlyMap<Clipe, number>>;

/**
 * `passos` says how far each of the other clips goes, and `postos` where those stood that are in their place already.
 * Answers where everything stood that is left.
 */
export function porNoLugar(
  projeto: Pick<Projeto, 'trilhas'>,
  {
    partes = new Map(),
    passos,
    postos = new Map(),
    fecham,
  }: Pick<Fechamento, 'fecham'> & {
    partes?: Pedacos;
    passos: ReadonlyMap<Clipe, number>;
    postos?: ReadonlyMap<Clipe, Posto>;
  },
): Map<Clipe, Posto> {
  const lugares = new Map(postos);
  for (const [clipe, passo] of passos) {
    lugares.set(clipe, { inicio: clipe.inicio, fim: fimDoClipe(clipe) });
    if (passo) moverPara(clipe, clipe.inicio + passo);
  }
  for (const [cortado, pedacos] of partes)
    for (const [pedaco, inicio] of pedacos)
      lugares.set(pedaco, { inicio, fim: fimDoClipe(cortado), cortado });

  const mexidas = projeto.trilhas.filter(({ clipes }) =>
    clipes.some((um) => partes.has(um) || passos.get(um) || postos.has(um)),
  );
  for (const trilha of mexidas)
    trilha.clipes = trilha.clipes.flatMap((um) => [...(partes.get(um)?.keys() ?? [um])]).sort(porInicio);
  // A film's own sound lasts as long as its picture, also under a transition.
  const sons = vinculadosA(
    projeto,
    [...fecham].flatMap(({ clipes }) => clipes),
  ).flatMap(({ trilha, clipe }) => (trilha.tipo === 'audio' ? clipe : []));
  // A film is cut whole by way of a sound that goes on over its next shot, which may then have lost all of its time.
  const cortados = [...partes.keys()].map(trechoDoClipe);
  const planos = [...fecham].flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
  const firmes = planos.filter((um) => {
    const { inicio } = lugares.get(um) ?? um;
    return !cortados.some((cortado) => cortado.inicio < inicio && inicio < cortado.fim - QUASE);
  });
  // Two voices never come to lie over each other, and an effect is heard over them.
  const doFilme = filmados(projeto);
  const soltos = projeto.trilhas.flatMap(({ tipo, clipes }) =>
    tipo === 'audio'
      ? clipes.filter(({ caminho, _simplesMusica }) => !doFilme.has(caminho) && !_simplesMusica)
      : [],
  );
  const ceder = { inteiros: new Set([...sons, ...firmes, ...soltos]), volta: partes.size === 0 };
  for (const trilha of mexidas)
    if (!fecham.has(trilha) || (partes.size && trilha.tipo === 'video'))
      cederAoSeguinte(projeto, trilha, lugares, ceder);
  levarLinhas(projeto, lugares);
  return lugares;
}
