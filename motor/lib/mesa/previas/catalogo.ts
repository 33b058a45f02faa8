// All that can be previewed, by the galleries of the page.

import type { TipoDePrevia } from '../../../../comum/api.ts';
import type { Desenho } from './desenho.ts';
import { FalhaDePrevia, type Galeria, naoExiste, type OpcoesDePrevia } from './galeria.ts';
import { GALERIA_DE_LEGENDAS } from './legenda.ts';
import { GALERIA_DE_LOOKS } from './look.ts';
import { GALERIA_DE_MOVIMENTOS } from './movimento.ts';
import { GALERIA_DE_RAMPAS } from './rampa.ts';
import { GALERIA_DE_TRANSICOES } from './transicao.ts';

/**
 * The order of the keys is the order in which `TIPOS` and the refusal of an unknown kind list
 * them.
 */
export const GALERIAS: Readonly<Record<TipoDePrevia, Galeria>> = {
  transicao: GALERIA_DE_TRANSICOES,
  look: GALERIA_DE_LOOKS,
  legenda: GALERIA_DE_LEGENDAS,
  rampa: GALERIA_DE_RAMPAS,
  movimento: GALERIA_DE_MOVIMENTOS,
};

/**
 * `Object.keys` gives plain strings; the filter drops none and only narrows their type.
 */
export const TIPOS = Object.keys(GALERIAS).filter(ehTipo);

export function lerTipo(tipo: string): TipoDePrevia {
  if (ehTipo(tipo)) return tipo;
  throw naoExiste('tipo de prévia', tipo, TIPOS, 'TIPO_INEXISTENTE');
}

function ehTipo(tipo: string): tipo is TipoDePrevia {
  // Own keys only, so that an inherited name such as `constructor` is not taken for a kind.
  return Object.hasOwn(GALERIAS, tipo);
}

/** Refuses, before anything is drawn, what can't be previewed. */
export async function resolver(tipo: TipoDePrevia, id: string, opcoes: OpcoesDePrevia): Promise<Desenho> {
  const galeria = GALERIAS[tipo];
  // Called only for a refusal: a known id needs no listing of its gallery.
  const ids = async (): Promise<string[]> => [...(await galeria.itens()).keys()];
  // Comes before `item`, since the caption gallery returns an item for any id, even an empty one.
  if (!id) {
    const primeiros = (await ids()).slice(0, 12).join(', ');
    throw new FalhaDePrevia('ID_INEXISTENTE', `faltou o id — opções de ${tipo}: ${primeiros}`);
  }
  const item = await galeria.item(id);
  if (!item) throw naoExiste(galeria.nome, id, await ids());
  return item(opcoes);
}
