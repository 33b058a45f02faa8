// Where the texts that agents add stand in the frame. Nobody looks at the film meanwhile, so each answer tells which of them
// are written over each other.

import {
  afastarTitulos,
  cartelasAVista,
  citar,
  type LugarNoQuadro,
  lugarDoTitulo,
  posicaoDasLegendas,
} from '../../comum/cartelas.ts';
import type { Cartela, Projeto } from '../../comum/projeto.ts';
import { preencher } from '../../comum/texto.ts';
import { sabendoOnde, textosSobrepostos } from '../../motor/lib/letras/lugares.ts';
import { avisos, desencavalarLegendas } from './cartelas.ts';

/** For a text for which the agent has named no place. */
export function lugarDoTexto(
  projeto: Projeto,
  partes: readonly Cartela[],
  encolhe: boolean,
): Promise<LugarNoQuadro> {
  const outras = cartelasAVista(projeto);
  return sabendoOnde(projeto, (onde) => lugarDoTitulo(partes, outras, onde, { encolhe }));
}

/** Gives new captions, which the project holds already, their place, and makes room for them. Answers what to tell. */
export async function porNoQuadro(
  projeto: Projeto,
  novas: readonly Cartela[],
  { posicao, usual }: { posicao: string | undefined; usual: string },
): Promise<string | undefined> {
  const outras = cartelasAVista(projeto).filter((cartela) => !novas.includes(cartela));
  const lugarDelas =
    posicao ?? (await sabendoOnde(projeto, (onde) => posicaoDasLegendas(novas, outras, onde, usual)));
  for (const nova of novas) nova.posicao = lugarDelas;
  // As the save would. Only now it is known which of them share a place.
  desencavalarLegendas(projeto);
  const afastados = await sabendoOnde(projeto, (onde) => afastarTitulos(projeto, novas, onde));
  for (const { partes, lugar } of afastados) for (const parte of partes) Object.assign(parte, lugar);
  return avisos(
    ...afastados.map(
      ({ partes, lugar: { posicao, tamanho } }) =>
        `${citar(partes[0]!)} ficaria sob as legendas e foi para posicao:"${posicao}", tamanho:${tamanho}`,
    ),
    await contarSobrepostos(projeto, novas),
  );
}

export async function contarSobrepostos(
  projeto: Projeto,
  novas: readonly Cartela[],
): Promise<string | undefined> {
  const ressalva = await textosSobrepostos(projeto, novas);
  return ressalva ? preencher(ressalva.frase, ressalva.valores) : undefined;
}
