// What takes the whole window when the engine gave no catalogue. The language is in the catalogue too, so
// this screen speaks Portuguese and English at once.

import { el } from '../kit/el.ts';

export function mostrarFatal(detalhe = 'sem resposta do motor / no answer from the engine'): void {
  const tentar = el(
    'button',
    { class: 'botao acento', onclick: () => location.reload() },
    'Tentar de novo · Try again',
  );
  document.body.replaceChildren(
    el(
      'main',
      { id: 'fatal' },
      el('h1', {}, 'O motor não conseguiu montar o catálogo'),
      el('p', { lang: 'en' }, 'The engine could not build its catalog.'),
      el(
        'p',
        {},
        'Feche e abra o aplicativo, ou tente de novo. Se voltar a acontecer, os detalhes abaixo são o que o suporte precisa ver.',
      ),
      el(
        'p',
        { lang: 'en' },
        'Close and reopen the app, or try again. If it happens again, the details below are what support needs.',
      ),
      tentar,
      el('details', {}, el('summary', {}, 'detalhes técnicos · technical details'), el('pre', {}, detalhe)),
    ),
  );
  tentar.focus();
}
