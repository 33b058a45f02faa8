// Moves an item in time and towards another track, with all that goes along.

import { chave } from '../../i18n.ts';
import { escolher, escolherVarios, naMultipla } from '../escolha.ts';
import { type AlvoDeItem, type Destino, TL } from '../estado.ts';
import { imantar } from '../imantar.ts';
import { ondeSolta } from '../zonas.ts';
import { type Juntos, pegarJuntos } from './juntos.ts';
import { ordenar, seguirEdicao } from './seguir.ts';

export function arrastarItem(e: PointerEvent, alvo: AlvoDeItem): void {
  const { item, trilha, tipo } = alvo;
  const { inicio } = item;
  /** From the first move on. */
  let juntos: Juntos | undefined;
  // Kept here as well as in TL.destino, because aoLimpar empties that one before aoSoltar runs.
  let destino: Destino = { nova: false, trilha };

  // An item back at its old start takes its companions back exactly and undoes the split of the
  // sound. On a change of track, devolver and assentar are handed on instead of settling here.
  // Sorting comes before aoMudar, so the change is reported with the tracks in order.
  const pousar = ({ trilhas, devolver, assentar }: Juntos): void => {
    if (item.inicio === inicio) devolver();
    const mudaDeTrilha = destino.nova || destino.trilha !== trilha;
    if (mudaDeTrilha) TL.aoSoltarEmTrilha?.(item, trilha, destino, tipo, { devolver, assentar });
    else assentar();
    ordenar(...trilhas);
    if (!mudaDeTrilha) TL.aoMudar?.(chave('mover'));
  };

  seguirEdicao(e, {
    aoComecar() {
      juntos = pegarJuntos(alvo);
    },
    aoMover({ d, y }) {
      destino = ondeSolta(y, trilha);
      TL.destino = destino;
      // The outer limit catches a snap that would land before 0.
      juntos?.levar(Math.max(0, imantar(Math.max(0, inicio + d), juntos.itens)));
    },
    aoLimpar() {
      TL.destino = null;
    },
    // Without a move there is no group, so this was a click: on one of several selected items, it
    // leaves that one alone selected.
    aoSoltar() {
      if (juntos) pousar(juntos);
      else if (naMultipla(alvo) && TL.selecaoMultipla.length > 1) {
        escolherVarios([]);
        escolher(alvo);
      }
    },
  });
}
