// The gallery of ready camera moves.

import { comMovimento } from '../../comum/camera.ts';
import { movem } from '../../comum/chaves.ts';
import { aviso } from '../app/aviso.ts';
import { catalogo } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { chave, T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { CHAVES_MANDAM } from '../previa/efeitos.ts';
import { clipeAlvoDeLut } from '../previa.ts';
import { type AlvoDeClipe, emClipe, exigirClipe } from './clipe.ts';
import { type Galeria, type Item, nomeEm } from './galeria.ts';

export const MOVIMENTOS = {
  dica: chave(
    'Clique para aplicar no clipe em foco, ou arraste o cartão até um clipe. É o movimento lento de câmera sobre a imagem.',
  ),
  previa: 'movimento',
  itens,
  aplicado: (c = clipeAlvoDeLut()?.c) => (c ? c.movimento || 'nenhum' : null),
  ...emClipe(aplicarMovimento),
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

function aplicarMovimento(id: string, alvo?: AlvoDeClipe): void {
  const c = exigirClipe(alvo)?.c;
  if (!c) return;
  mudar(chave('movimento'), () => {
    Object.assign(c, comMovimento(id));
  });
  const semEfeito = id !== 'nenhum' && movem(c.chaves);
  aviso(semEfeito ? T(CHAVES_MANDAM) : `${T(nomeEm(itens(), id))} — ${nomeDoArquivo(c.caminho)}`);
}
