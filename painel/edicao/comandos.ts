// Splitting, duplicating, removing and a clip's switches. Each is one undo step, and none writes into a locked track.

import { copiaDoClipe, dividirClipeEm, dividirTodas, podeDividir } from '../../comum/clipes.ts';
import { type Cartela, type Clipe, fimDoClipe, type Trilha } from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { chave, T } from '../i18n.ts';
import { TL } from '../timeline.ts';
import { tirarCrossfade } from './crossfades.ts';
import { removerComRipple } from './ripple.ts';
import { limparSelecao, type Selecionado, selecionados } from './selecao.ts';

/** The blade: this clip only, and its second half is linked to nothing. */
export function cortarClipeEm(trilha: Trilha, clipe: Clipe, t: number): void {
  if (recusarTrancada(trilha) || !podeDividir(clipe, t)) return;
  mudar(chave('cortar'), () => inserirDepois(trilha.clipes, clipe, dividirClipeEm(clipe, t)));
}

/** One clip of each track; what is linked behind the needle stays linked among itself. */
export function cortarNoCursor(): void {
  const escolhidos = selecionados().map(({ item }) => item);
  let dividiu = false;
  mudar(chave('cortar'), () => {
    dividiu = dividirTodas(APP.projeto, TL.cursor, escolhidos);
  });
  if (!dividiu) recusarAcao(T('a agulha não está em cima de nenhum clipe'));
}

/** The copy begins where the item ends, over whatever stands there. */
export function duplicar(): void {
  const alvo = itemSelecionado();
  if (!alvo?.item) {
    recusarAcao(T('selecione um clipe'));
    return;
  }
  if (recusarTrancada(alvo.trilha)) return;
  const { trilha, tipo, item } = alvo;
  mudar(chave('duplicar'), () => {
    if (tipo === 'texto') inserirDepois(trilha.textos, item, cartelaSeguinte(item));
    else inserirDepois(trilha.clipes, item, clipeSeguinte(item));
  });
}

export function remover(): void {
  if (APP.selecaoMultipla.length > 1) {
    removerClipes(chave('remover seleção'), selecionados());
    return;
  }
  // A rubber band around one clip leaves no single selection.
  const selecao = APP.selecaoMultipla[0] ?? APP.selecao;
  const alvo = itemSelecionado(selecao);
  if (!selecao || !alvo?.item) {
    recusarAcao();
    return;
  }
  if (recusarTrancada(alvo.trilha)) return;
  mudar(chave('remover'), () => {
    if (alvo.tipo === 'texto') alvo.trilha.textos.splice(selecao.indice, 1);
    else removerComRipple(alvo.trilha, selecao.indice);
  });
  limparSelecao();
}

/** One step; the clips of locked tracks stay. Nothing is selected afterwards. */
export function removerClipes(rotulo: string, lista: readonly Selecionado[]): void {
  mudar(rotulo, () => {
    for (const trilha of APP.projeto.trilhas.filter(({ trancada }) => !trancada)) {
      const indices = lista.filter((um) => um.trilha === trilha).map(({ ref }) => ref.indice);
      if (indices.length) removerComRipple(trilha, ...indices);
    }
  });
  limparSelecao();
}

export function alternarNoClipe(trilha: Trilha, clipe: Clipe, campo: 'mudo' | 'reverso'): void {
  if (recusarTrancada(trilha)) return;
  mudar(campo === 'mudo' ? chave('mudo do clipe') : chave('reverso'), () => {
    clipe[campo] = !clipe[campo];
  });
}

export function recusarTrancada({ trancada }: Trilha): boolean {
  if (trancada) recusarAcao(T('trilha trancada — clique no cadeado para destrancar'));
  return trancada;
}

function inserirDepois<Item>(lista: Item[], item: Item, novo: Item): void {
  lista.splice(lista.indexOf(item) + 1, 0, novo);
}

function cartelaSeguinte(cartela: Cartela): Cartela {
  return { ...copiar(cartela), inicio: cartela.fim, fim: cartela.fim + (cartela.fim - cartela.inicio) };
}

function clipeSeguinte(clipe: Clipe): Clipe {
  const { grupo, ...copia } = copiaDoClipe(clipe);
  tirarCrossfade(copia);
  return { ...copia, inicio: fimDoClipe(clipe) };
}
