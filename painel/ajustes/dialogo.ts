// The settings dialog and its tabs. It has no Save button: each control writes its setting as it changes.

import { abrirDialogo, dialogoAberto } from '../app/dialogo.ts';
import { marcarAbas } from '../cromo/abas.ts';
import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { abaDesempenho } from './desempenho.ts';
import { abaGeral } from './geral.ts';
import { abaGravacao } from './gravacao.ts';

/** A tab without `montar` is disabled. */
type Aba = { id: string; nome: string; montar?: () => HTMLElement[] };

const ABAS: readonly Aba[] = [
  { id: 'geral', nome: chave('Geral'), montar: () => abaGeral(reabrirNoNovoIdioma) },
  { id: 'desempenho', nome: chave('Desempenho'), montar: abaDesempenho },
  { id: 'modelos', nome: chave('Modelos de IA') },
  { id: 'gravacao', nome: chave('Gravação'), montar: abaGravacao },
];

export function dialogoConfig(paneInicial?: string): void {
  const paineis = ABAS.map(({ id, nome, montar }) =>
    el('div', { id: `cfg-${id}`, role: 'tabpanel', 'aria-label': T(nome) }, ...(montar?.() ?? [])),
  );
  const mostrar = (id: string): void => {
    marcarAbas(fila, (aba) => aba.dataset.pane === id);
    for (const painel of paineis) painel.hidden = painel.id !== `cfg-${id}`;
  };
  const abas = ABAS.map(({ id, nome, montar }) =>
    el(
      'button',
      { 'data-pane': id, 'aria-controls': `cfg-${id}`, disabled: !montar, onclick: () => mostrar(id) },
      T(nome),
    ),
  );
  const fila = el('nav', { class: 'abas abas-cfg' }, ...abas);
  mostrar(ABAS.find(({ id, montar }) => id === paneInicial && montar)?.id ?? 'geral');

  const caixa = abrirDialogo(T('Configurações'), el('div', { class: 'ajustes' }, ...paineis));
  // Outside the body, so that the tabs don't scroll away with it.
  caixa.querySelector('.dlg-topo')?.after(fila);
  abaAberta()?.focus();
}

/** The person may have closed the dialog, or gone to another tab, while the language was being written. */
function reabrirNoNovoIdioma(): void {
  const aba = abaAberta();
  if (!aba) return;
  dialogoConfig(aba.dataset.pane);
  document.getElementById('cfg-idioma')?.focus();
}

function abaAberta(): HTMLElement | null {
  return dialogoAberto() ? document.querySelector<HTMLElement>('#dialogo > .abas-cfg > .on') : null;
}
