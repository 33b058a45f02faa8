// The gallery of ready camera moves.

import { comMovimento } from '../../comum/camera.ts';
import { movem } from '../../comum/chaves.ts';
import { aviso } from '../app/aviso.ts';
import { catalogo } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { chave, T } from '../i18n.ts';
import { CHAVES_MANDAM } from '../previa/efeitos.ts';
import { type ClipeEmFoco, clipeEmFoco, quemMuda } from '../previa.ts';
import { emClipe, exigirClipe, nomeDeQuemMudou } from './clipe.ts';
import { type Galeria, type Item, nomeEm } from './galeria.ts';

/**
 * Offers the camera moves as cards and writes the chosen one into clips. The list comes from itens
 * and the mark from aplicado, while aplicarMovimento changes the clips inside a single mudar call
 * and then announces the result.
 */
export const MOVIMENTOS = {
  dica: chave(
    'Clique para aplicar no clipe em foco, ou arraste o cartão até um clipe. É o movimento lento de câmera sobre a imagem.',
  ),
  previa: 'movimento',
  itens,
  // A clip without a movimento counts as 'nenhum', which marks the still card; with no clip, null
  // matches no card.
  aplicado: (c = clipeEmFoco('imagem')?.c) => (c ? c.movimento || 'nenhum' : null),
  ...emClipe('imagem', aplicarMovimento),
} satisfies Galeria;

/** A transition has the same name in Portuguese, and another one in most languages. */
const SOBE = chave('Sobe‖a câmera');

function itens(): Item[] {
  return [
    { id: 'nenhum', nome: chave('Parado'), sub: chave('sem movimento'), fixo: true },
    ...catalogo()
      .movimentos.filter(({ id }) => id !== 'nenhum')
      .map(({ id, nome }) => ({ id, nome: id === 'panCima' ? SOBE : nome })),
  ];
}

function aplicarMovimento(id: string, alvo?: ClipeEmFoco): void {
  const foco = exigirClipe('imagem', alvo);
  if (!foco) return;
  mudar(chave('movimento'), () => {
    for (const { clipe } of quemMuda('imagem', foco)) Object.assign(clipe, comMovimento(id));
  });
  // One changed clip whose keyframes don't move is enough for the usual message. Only when they
  // move in all of them does CHAVES_MANDAM replace it, and never for 'nenhum'.
  const semEfeito = id !== 'nenhum' && quemMuda('imagem', foco).every(({ clipe }) => movem(clipe.chaves));
  const feito = `${T(nomeEm(itens(), id))} — ${nomeDeQuemMudou('imagem', foco)}`;
  aviso(semEfeito ? T(CHAVES_MANDAM) : feito);
}
