// The text tab without a card of its own: what makes and styles all captions, over the list of them.

import { modeloDeLegenda } from '../../comum/cartelas.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { comNegrito, el } from '../kit/el.ts';
import { contarCartelas, trilhaDeLegendas } from '../legendas/cartelas.ts';
import { dialogoLegenda } from '../legendas/dialogo.ts';
import { aplicarModeloATodas, escolherFonte, fonteEscolhida, modeloDaLista } from '../legendas/modelos.ts';
import { novaCartela } from '../legendas/nova-cartela.ts';
import { dialogoImportarSrt, exportarSrt } from '../legendas/srt.ts';
import { bloco } from './bloco.ts';
import { botaoImportarFonte, linhaDeFonte } from './cartela.ts';
import { abrirGaleria } from './galeria.ts';
import { botao, dica, linhaBotoes } from './linhas.ts';
import { listaDeCartelas } from './lista-de-cartelas.ts';

/**
 * Builds everything anew from the current caption track on each call. Without a track the first
 * two sections stay usable, while the last one counts 0 cards and shows the hint instead of a
 * list, just as it does for a track with no cards.
 */
export function inspetorLegendas(): HTMLElement[] {
  const trilha = trilhaDeLegendas();
  return [
    bloco(
      chave('Legendas'),
      linhaBotoes(
        botao(chave('Legenda automática'), dialogoLegenda, { classe: 'acento' }),
        botao(chave('Nova cartela'), novaCartela, { sinal: '+' }),
      ),
      linhaBotoes(
        botao(chave('Exportar .srt'), exportarSrt),
        botao(chave('Importar .srt'), dialogoImportarSrt),
      ),
    ),
    bloco(
      chave('Estilo'),
      botaoDoModelo(),
      linhaDeFonte(fonteEscolhida(), (fonte) => {
        // Whatever `escolherFonte` does, the answer is true: in these rows false means that the
        // change was refused and the old value comes back.
        escolherFonte(fonte);
        return true;
      }),
      linhaBotoes(botao(chave('Aplicar a todas'), aplicarModeloATodas), botaoImportarFonte()),
    ),
    bloco(
      contarCartelas(trilha?.textos.length ?? 0),
      trilha?.textos.length ? listaDeCartelas(trilha) : semCartelas(),
    ),
  ];
}

function botaoDoModelo(): HTMLElement {
  // With a model chosen, the button reads its translated name, a dash and the invitation to
  // choose; without one, the invitation stands alone and no model is looked up.
  const id = modeloDaLista();
  const escolher = T('escolher na galeria');
  return el(
    'button',
    { class: 'botao acento cheio cart-modelo', onclick: () => abrirGaleria('legendas') },
    comRotulo(T('Estilo'), id ? `${T(modeloDeLegenda(id).nome)} — ${escolher}` : escolher),
  );
}

function semCartelas(): HTMLElement {
  // These repeat the labels of the two buttons in the first section, with "+" put before the
  // second as `botao` does with its `sinal`. Change them together, or the hint names a button that
  // reads differently.
  const botoes = { auto: T('Legenda automática'), nova: `+ ${T('Nova cartela')}` };
  return dica(T('Nenhuma cartela ainda.'), el('br'), ...comNegrito(T('Use {auto} ou {nova}.'), botoes));
}
