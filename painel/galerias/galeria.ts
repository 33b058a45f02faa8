// What a gallery consists of: one row of `TIPOS`, and the items that become its cards.

import type { PedidoDePrevia, TipoDePrevia } from '../../comum/api.ts';
import type { AlvoDaSolta } from '../biblioteca/importar.ts';
import type { Destaque } from '../timeline/estado.ts';

/** Texts are Portuguese and translated when shown, except what `contexto` answers. */
export type Galeria = {
  /** Shown above the cards. */
  dica: string;
  previa: TipoDePrevia;
  itens: () => Item[];
  /** The person's own footage to show the previews on. They are loaded again when it changes. */
  quadro?: () => Quadro;
  /** The line that names what a click would change. */
  contexto: () => string;
  /** The id of the item that the target of a click has now; null without a target or a matching item. */
  aplicado: () => string | null;
  /** What a click on a card does. */
  aplicar: (id: string) => void;
  /** What a card dropped at this point would land on. */
  arrasto: (id: string, ponto: AlvoDaSolta) => Destino | null;
  /** Says where to drop, while a card is held over the wrong place. */
  dicaDoAlvo: string;
};

export type Item = {
  id: string;
  /** A bare name, or the catalogue's "name · hint". */
  nome: string;
  /** The line under the name, and the tooltip's hint. Each falls back to the hint in `nome`. */
  sub?: string;
  dica?: string;
  /** The id of its preview, where that is not `id`. */
  previa?: string;
  query?: Omit<PedidoDePrevia, 'tipo' | 'id'>;
  /** A drawing in place of the preview. */
  svg?: 'reta';
  /** The first card, which takes the effect off. */
  fixo?: true;
};

export type Quadro = Pick<PedidoDePrevia, 'f' | 't'>;

export type Destino = { destaque: Destaque; aplicar: () => void };

/** The id of the card that takes a look or a ramp off. */
export const ORIGINAL = '__original__';

export function partirNome(inteiro: string): { nome: string; resto: string } {
  const [nome = '', ...resto] = inteiro.split(' · ');
  return { nome, resto: resto.join(' · ') };
}

/** The id itself for an item that the list doesn't have. */
export function nomeEm(itens: readonly Item[], id: string): string {
  const item = itens.find((um) => um.id === id);
  return item ? partirNome(item.nome).nome : id;
}
