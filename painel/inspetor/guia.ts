// What the inspector says while there is nothing to inspect: the next thing to do, in three steps.

import { APP } from '../app/estado.ts';
import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';

/**
 * The constants hold untranslated texts. `guia` passes them through `T` each time it runs, so no
 * translation is fixed when the module loads.
 */
const COM_CLIPES = {
  titulo: chave('Clique num clipe na linha do tempo'),
  apoio: chave('para ver e mudar as propriedades dele.'),
  passos: [chave('Clique no clipe'), chave('Ajuste velocidade, cor, fade'), chave('Exporte quando gostar')],
};

const SEM_CLIPES = {
  titulo: chave('Comece pondo um vídeo aqui'),
  apoio: '',
  passos: [
    chave('Clique em Importar, ou arraste um arquivo do Finder para esta janela'),
    chave('Clique no arquivo na lista à esquerda — ele entra na linha do tempo'),
    chave('Aperte espaço para assistir'),
  ],
};

export function guia(): HTMLElement {
  // Tracks without clips count the same as no tracks at all, and caption cards alone don't count,
  // since only `clipes` is looked at. One clip on one track is enough to switch the guide.
  const temClipes = APP.projeto.trilhas.some(({ clipes }) => clipes.length > 0);
  const { titulo, apoio, passos } = temClipes ? COM_CLIPES : SEM_CLIPES;
  return el(
    'div',
    { class: 'vazio' },
    el('h3', {}, T(titulo)),
    apoio && el('p', {}, T(apoio)),
    el('ol', {}, ...passos.map((passo) => el('li', {}, T(passo)))),
  );
}
