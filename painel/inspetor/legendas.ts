// The text tab without a card of its own: what makes and styles all captions, over the list of them.

import { modeloDeLegenda } from '../../comum/cartelas.ts';
import { APP } from '../app/estado.ts';
import { abrirAbaEsq } from '../cromo/abas-esquerda.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { contarCartelas, novaCartela, trilhaDeLegendas } from '../legendas/cartelas.ts';
import { dialogoLegenda } from '../legendas/dialogo.ts';
import { aplicarModeloATodas, legendaAplicada } from '../legendas/modelos.ts';
import { dialogoImportarSrt, exportarSrt } from '../legendas/srt.ts';
import { bloco } from './bloco.ts';
import { botaoImportarFonte, linhaDeFonte } from './cartela.ts';
import { botao, dica, linhaBotoes } from './linhas.ts';
import { listaDeCartelas } from './lista-de-cartelas.ts';

export function inspetorLegendas(): HTMLElement[] {
  const trilha = trilhaDeLegendas();
  return [
    bloco(
      'Legendas',
      linhaBotoes(
        botao('Legenda automática', dialogoLegenda, { classe: 'acento' }),
        botao('Nova cartela', () => novaCartela(), { sinal: '+' }),
      ),
      linhaBotoes(botao('Exportar .srt', exportarSrt), botao('Importar .srt', dialogoImportarSrt)),
    ),
    bloco(
      'Estilo',
      botaoDoModelo(),
      linhaDeFonte(APP.fonteLegenda ?? '', (fonte) => {
        APP.fonteLegenda = fonte;
        return true;
      }),
      linhaBotoes(botao('Aplicar a todas', aplicarModeloATodas), botaoImportarFonte()),
    ),
    bloco(
      contarCartelas(trilha?.textos.length ?? 0),
      trilha?.textos.length ? listaDeCartelas(trilha) : semCartelas(),
    ),
  ];
}

function botaoDoModelo(): HTMLElement {
  const { nome } = modeloDeLegenda(legendaAplicada() ?? APP.estiloLegenda ?? 'karaoke');
  return el(
    'button',
    { class: 'botao acento cheio cart-modelo', onclick: () => abrirAbaEsq('legendas') },
    `${T('Estilo')}: ${T(nome)} — ${T('escolher na galeria')}`,
  );
}

function semCartelas(): HTMLElement {
  const nomes: Record<string, string> = {
    '{auto}': T('Legenda automática'),
    '{nova}': `+ ${T('Nova cartela')}`,
  };
  const partes = T('Use {auto} ou {nova}.').split(/(\{\w+\})/);
  return dica(
    T('Nenhuma cartela ainda.'),
    el('br'),
    ...partes.map((parte) => (nomes[parte] ? el('b', {}, nomes[parte]) : parte)),
  );
}
