// The top bar's aspect-ratio button and its menu.

import type { Opcao } from '../../comum/api.ts';
import { escolherFormato } from '../../comum/formatos.ts';
import { aviso } from '../app/aviso.ts';
import { APP, catalogo } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { adotarMenu, fecharMenu, posicionarMenu } from '../controles/menu.ts';
import { focarAoAbrir, marcarAberto, tecladoDeMenu } from '../controles/teclado-de-menu.ts';
import { elemento } from '../elementos.ts';
import { chave, idiomaAtual, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { formaDaProporcao } from '../kit/medidas.ts';
import { repintar } from '../kit/repintar.ts';
import { proporcaoDe } from '../previa.ts';

/**
 * Sets the menu's order only, not what it offers: the catalogue decides that, and an id missing
 * here still gets its entry, after these seven.
 */
const ORDEM_FORMATOS: readonly string[] = ['9:16', '1:1', '4:5', '16:9', '21:9', '2.39:1', '2:3'];

/**
 * Signature of the last painting. It starts empty, which no real signature can be, so the first
 * call always paints.
 */
let pintado = '';

/** Cheap while nothing has changed, so that every redraw may call it. */
export function pintarFormatos(): void {
  // The button's label and tooltip depend on the network as well as the format, and their words on
  // the language, so a change in one of the three must repaint.
  const { formato, rede } = APP.projeto;
  const assinatura = `${formato} ${rede} ${idiomaAtual()}`;
  if (assinatura === pintado) return;
  pintado = assinatura;
  if (!APP.vistoNoRapido) elemento('r-formato').value = formato;

  const vaga = elemento('topo-formatos');
  // The old menu is about to be replaced, so it is closed while it is still in the page.
  if (vaga.querySelector('.menu:not([hidden])')) fecharMenu();
  const [botao, menu] = [botaoDoFormato(), menuDeFormatos()];
  // The keyboard helper is told not to focus the first entry because `abrir` moves the focus
  // itself, to the current format.
  tecladoDeMenu(menu, fecharMenu, { dono: botao, focarPrimeiro: false });
  botao.addEventListener('click', () => (menu.hidden ? abrir(menu, botao) : fecharMenu()));
  repintar(vaga, botao, menu);
}

function botaoDoFormato(): HTMLButtonElement {
  const { formato } = APP.projeto;
  // A format that the catalogue doesn't list shows its bare id.
  const nome = T(catalogo().formatos.find(({ id }) => id === formato)?.nome ?? formato);
  // A network that was stored with another shape no longer says anything.
  const rede = catalogo().redes.find((uma) => uma.id === APP.projeto.rede && uma.formato === formato);
  const dica = rede ? `${rede.rede} ${T(rede.uso)} · ${formato} · ${nome}` : nome;
  return el(
    'button',
    {
      type: 'button',
      id: 'topo-formato',
      class: 'botao-leve',
      title: `${dica} — ${T('proporção do projeto')}`,
      'aria-haspopup': 'menu',
      'aria-expanded': false,
    },
    forma(formato),
    el('span', {}, rede ? `${rede.rede} · ${formato}` : formato),
    el('small', { 'aria-hidden': true }, '▾'),
  );
}

function menuDeFormatos(): HTMLElement {
  // Without the fallback, `indexOf` would give -1 and put unknown ids first. So '4:5' gets 2,
  // '2:3' gets 6 and an unlisted id gets 7.
  const lugar = ({ id }: Opcao) =>
    ORDEM_FORMATOS.includes(id) ? ORDEM_FORMATOS.indexOf(id) : ORDEM_FORMATOS.length;
  // `toSorted` leaves the shared catalogue as it was, and being stable it keeps unlisted formats
  // in catalogue order.
  const formatos = catalogo().formatos.toSorted((a, b) => lugar(a) - lugar(b));
  return el(
    'div',
    { id: 'menu-formatos', class: 'menu', hidden: true, 'aria-label': T('proporção do projeto') },
    ...formatos.map(itemDeFormato),
  );
}

function itemDeFormato({ id, nome }: Opcao): HTMLButtonElement {
  // The `on` class is more than looks: `abrir` finds the entry to focus by it.
  const atual = id === APP.projeto.formato;
  return el(
    'button',
    {
      type: 'button',
      role: 'menuitemradio',
      class: atual ? 'on' : null,
      'aria-checked': atual,
      'data-escolha': id,
      onclick: () => mudarFormato(id),
    },
    forma(id),
    el('b', {}, id),
    el('span', {}, T(nome)),
  );
}

function forma(formato: string): HTMLElement {
  const { largura, altura } = formaDaProporcao(proporcaoDe(formato));
  return el('i', { class: 'forma', style: `width: ${largura}px; height: ${altura}px` });
}

/**
 * The menu is shown before it is placed and focused, since a hidden element has no size and can't
 * take the focus. No entry is marked `on` when the catalogue lacks the project's format, so the
 * focus target may be null.
 */
function abrir(menu: HTMLElement, botao: HTMLElement): void {
  adotarMenu(menu, botao, () => menu.toggleAttribute('hidden', true));
  menu.hidden = false;
  marcarAberto(botao, true);
  const { left, bottom } = botao.getBoundingClientRect();
  posicionarMenu(menu, { x: left, y: bottom + 5 });
  focarAoAbrir(menu, menu.querySelector<HTMLElement>('.on'));
}

/**
 * Writes the `r-formato` field itself, because `pintarFormatos` leaves that field alone while
 * `APP.vistoNoRapido` is set.
 */
export function mudarFormato(formato: string): void {
  fecharMenu();
  mudar(chave('formato'), () => escolherFormato(APP.projeto, formato));
  elemento('r-formato').value = formato;
  aviso(Tf('saída em {f}', { f: formato }));
}
