// What moves with an item that is dragged: the clips that are selected or linked with it, the captions that are heard in them
// and, with the whole film, its titles.

import { levarLegendas, notarLugar } from '../../../comum/cartelas.ts';
import { todoOFilme } from '../../../comum/cortes.ts';
import { arredondar } from '../../../comum/numeros.ts';
import type { Cartela, Clipe, Trilha } from '../../../comum/projeto.ts';
import { clipesJuntos, dividirSom, somComOutraMetade } from '../escolha.ts';
import type { AlvoDeItem } from '../estado.ts';
import { trilhas } from '../geometria.ts';

export type Juntos = {
  itens: (Clipe | Cartela)[];
  trilhas: Trilha[];
  /** Puts the item there, and the others as far from where they were. At the film's start, all stop with the first of them. */
  levar(inicio: number): void;
  /** Takes all back to where they were at the press. */
  devolver(): void;
  /** The drag has ended: each caption finds its place over its film. */
  assentar(): void;
};

export function pegarJuntos(alvo: AlvoDeItem): Juntos {
  const { item, trilha } = alvo;
  const { inicio } = item;
  const fim = alvo.tipo === 'texto' ? alvo.item.fim : null;
  const sons = somComOutraMetade(alvo, ['esq', 'dir'], clipesJuntos(alvo));
  dividirSom(sons, true);
  const companheiros = clipesJuntos(alvo).map((junto) => ({ ...junto, de: junto.clipe.inicio }));
  const clipes = companheiros.map(({ clipe }) => clipe);
  const primeiro = Math.min(inicio, ...companheiros.map(({ de }) => de));
  const projeto = { trilhas: [...trilhas()] };
  const movidos = alvo.tipo === 'clipe' ? [alvo.item, ...clipes] : [];
  const legendas = movidos.length
    ? levarLegendas(projeto, trilha, movidos, todoOFilme(projeto, movidos))
    : null;

  const levar = (para: number): void => {
    item.inicio = Math.max(para, inicio - primeiro);
    const passo = item.inicio - inicio;
    if (fim !== null) item.fim = fim + passo;
    // Rounding what did not move would leave an undo step that takes nothing back.
    for (const { clipe, de } of companheiros) clipe.inicio = passo ? arredondar(de + passo, 3) : de;
    legendas?.mover(passo);
  };
  return {
    itens: [item, ...clipes, ...(legendas?.levadas ?? [])],
    trilhas: [trilha, ...companheiros.map((junto) => junto.trilha)],
    levar,
    devolver() {
      levar(inicio);
      dividirSom(sons, false);
    },
    assentar() {
      if (item.inicio === inicio) return;
      legendas?.assentar();
      if (alvo.tipo === 'texto') notarLugar(projeto, alvo.item, item.inicio - inicio);
    },
  };
}
