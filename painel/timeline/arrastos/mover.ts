// Moves an item in time and towards another track, with the clips that are selected or linked with it.

import { arredondar } from '../../../comum/numeros.ts';
import type { ClipeNaTrilha, SomPartilhado } from '../../../comum/vinculos.ts';
import { chave } from '../../i18n.ts';
import {
  clipesJuntos,
  dividirSom,
  escolher,
  escolherVarios,
  naMultipla,
  somComOutraMetade,
} from '../escolha.ts';
import { type AlvoDeItem, type Destino, TL } from '../estado.ts';
import { imantar } from '../imantar.ts';
import { ondeSolta } from '../zonas.ts';
import { ordenar, seguirEdicao } from './seguir.ts';

export function arrastarItem(e: PointerEvent, alvo: AlvoDeItem): void {
  const { item, trilha, tipo } = alvo;
  const { inicio } = item;
  const fim = alvo.tipo === 'texto' ? alvo.item.fim : null;
  let companheiros: (ClipeNaTrilha & { inicio: number })[] = [];
  let moveis: (typeof item)[] = [item];
  let sons: readonly SomPartilhado[] = [];
  let destino: Destino = { nova: false, trilha };

  const levar = (para: number): void => {
    const passo = para - inicio;
    item.inicio = para;
    if (fim !== null) item.fim = fim + passo;
    // Rounding what did not move would leave an undo step that takes nothing back.
    for (const { clipe, inicio: de } of companheiros)
      clipe.inicio = passo ? Math.max(0, arredondar(de + passo, 3)) : de;
  };

  const devolver = (): void => {
    levar(inicio);
    dividirSom(sons, false);
  };

  const pousar = (): void => {
    if (item.inicio === inicio) devolver();
    const mudaDeTrilha = destino.nova || destino.trilha !== trilha;
    if (mudaDeTrilha) TL.aoSoltarEmTrilha?.(item, trilha, destino, tipo, devolver);
    ordenar(trilha, ...companheiros.map((junto) => junto.trilha));
    if (!mudaDeTrilha) TL.aoMudar?.(chave('mover'));
  };

  seguirEdicao(e, {
    aoComecar() {
      sons = somComOutraMetade(alvo, ['esq', 'dir'], clipesJuntos(alvo));
      dividirSom(sons, true);
      companheiros = clipesJuntos(alvo).map((junto) => ({ ...junto, inicio: junto.clipe.inicio }));
      moveis = [item, ...companheiros.map(({ clipe }) => clipe)];
    },
    aoMover({ d, y }) {
      levar(Math.max(0, imantar(Math.max(0, inicio + d), moveis)));
      destino = ondeSolta(y, trilha);
      TL.destino = destino;
    },
    aoLimpar() {
      TL.destino = null;
    },
    aoSoltar(moveu) {
      if (moveu) pousar();
      else if (naMultipla(alvo) && TL.selecaoMultipla.length > 1) {
        escolherVarios([]);
        escolher(alvo);
      }
    },
  });
}
