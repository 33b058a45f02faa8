// The gallery of caption models.

import { ESTILOS_LEGENDA } from '../../comum/cartelas.ts';
import { TEXTO_PADRAO } from '../../comum/projeto.ts';
import type { AlvoDaSolta } from '../biblioteca/importar.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import {
  alvosDoModelo,
  aplicarModeloDeLegenda,
  aplicarModeloNaCartela,
  cartelaCobre,
  legendaAplicada,
} from '../legendas/modelos.ts';
import type { Destino, Galeria, Item } from './galeria.ts';

/**
 * Without an `alvo`, unlike the galleries of clips: which cards a click changes is decided by the
 * caption models' own functions.
 */
export const LEGENDAS = {
  dica: chave(
    'Clique para aplicar na cartela selecionada (ou em todas), ou arraste o cartão até uma cartela na linha do tempo.',
  ),
  previa: 'legenda',
  itens,
  contexto,
  aplicado: legendaAplicada,
  aplicar: aplicarModeloDeLegenda,
  arrasto,
  dicaDoAlvo: chave('Solte sobre a trilha de legendas'),
} satisfies Galeria;

function itens(): Item[] {
  return Object.entries(ESTILOS_LEGENDA).map(([id, modelo]) => {
    const { nome, animacao, cor, estilo, tamanho, posicao } = modelo;
    // A model may leave these two out; the text defaults fill them in, so the preview is asked for
    // with a value for both.
    const { sfx = TEXTO_PADRAO.sfx, corAtiva = TEXTO_PADRAO.corAtiva } = modelo;
    return { id, nome, query: { animacao, sfx, cor, corAtiva, estilo, tamanho, posicao } };
  });
}

function contexto(): string {
  const { cartelas, selecionada } = alvosDoModelo();
  if (!cartelas.length) return T('Ainda não há cartelas — o modelo vale para as próximas');
  return selecionada ? T('Cartela selecionada') : comRotulo(T('Todas as cartelas'), String(cartelas.length));
}

/** Between two cards a drop does what a click does. */
function arrasto(id: string, { tempo, trilha }: AlvoDaSolta): Destino | null {
  // Null makes the drag show no drop effect and brings up `dicaDoAlvo`.
  if (trilha?.tipo !== 'texto') return null;
  const cartela = trilha.textos.find((uma) => cartelaCobre(uma, tempo));
  // The whole track lights up, even over a single card, because a drop is taken anywhere on it.
  return {
    destaque: { tipo: 'trilha', trilha: trilha.id },
    // The target is worked out again at the drop, so the card is the one under the pointer then.
    aplicar: () => (cartela ? aplicarModeloNaCartela(id, trilha, cartela) : aplicarModeloDeLegenda(id)),
  };
}
