// The settings dialog and its tabs. It has no Save button: each control writes its setting as it changes.

import { abrirDialogo, dialogoAberto } from '../app/dialogo.ts';
import { marcarAbas } from '../cromo/abas.ts';
import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { QMODELOS } from '../modelos-ia.ts';
import { abaDesempenho } from './desempenho.ts';
import { abaGeral } from './geral.ts';
import { abaGravacao } from './gravacao.ts';

type Aba = {
  id: string;
  nome: string;
  /** Fills the pane when the dialog opens. */
  montar?: () => HTMLElement[];
  /** Paints the pane each time that it is shown, and never before: for what takes the engine long to find out. */
  pintar?: (painel: HTMLElement) => unknown;
};

const ABAS: readonly Aba[] = [
  { id: 'geral', nome: chave('Geral'), montar: () => abaGeral(reabrirNoNovoIdioma) },
  { id: 'desempenho', nome: chave('Desempenho'), montar: abaDesempenho },
  { id: 'modelos', nome: chave('Modelos de IA'), pintar: QMODELOS.pintar },
  { id: 'gravacao', nome: chave('Gravação'), montar: abaGravacao },
];

export function dialogoConfig(paneInicial?: string): void {
  const paineis = ABAS.map(({ id, nome, montar }) =>
    el('div', { id: `cfg-${id}`, role: 'tabpanel', 'aria-label': T(nome) }, ...(montar?.() ?? [])),
  );
  const mostrar = (aberta: string): void => {
    marcarAbas(fila, (aba) => aba.dataset.pane === aberta);
    // Or the pane would begin where the last one had been scrolled to.
    corpo.parentElement!.scrollTop = 0;
    for (const [i, { id, pintar }] of ABAS.entries()) {
      const painel = paineis[i]!;
      painel.hidden = id !== aberta;
      if (!painel.hidden) void pintar?.(painel);
    }
  };
  const abas = ABAS.map(({ id, nome }) =>
    el('button', { 'data-pane': id, 'aria-controls': `cfg-${id}`, onclick: () => mostrar(id) }, T(nome)),
  );
  const fila = el('nav', { class: 'abas abas-cfg' }, ...abas);

  const corpo = el('div', { class: 'ajustes' }, ...paineis);
  const caixa = abrirDialogo(T('Configurações'), corpo);
  // Outside the body, so that the tabs don't scroll away with it.
  caixa.querySelector('.dlg-topo')?.after(fila);
  mostrar(ABAS.some(({ id }) => id === paneInicial) ? paneInicial! : 'geral');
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
