// The pill at the foot of the window that says what the voice is doing. The microphone button shows its state too.

import { elemento } from '../elementos.ts';
import { ic } from '../icones.ts';
import { el } from '../kit/el.ts';
import { VOZ } from './estado.ts';

type Botao = { rotulo: string; aoClicar: () => void };

/** The texts are translated already. */
export type Recado = {
  estado: keyof typeof ICONES;
  titulo: string;
  /** What was heard. */
  frase?: string;
  opcoes?: readonly Botao[];
  acao?: Botao | null;
  /** Milliseconds until the pill hides; without them it stays. */
  dura?: number;
};

const ICONES = {
  ouvindo: 'microfone',
  entendendo: 'microfone',
  duvida: 'microfone',
  feito: 'ok',
  erro: 'fechar',
} as const;

let hud: HTMLElement | undefined;

export function mostrar({ estado, titulo, frase, opcoes = [], acao, dura }: Recado): void {
  window.clearTimeout(VOZ.sumir);
  // A change of language must not translate the words that were heard.
  hud ??= document.body.appendChild(
    el('div', { id: 'voz-hud', role: 'status', 'aria-live': 'polite', translate: 'no' }),
  );
  hud.hidden = false;
  hud.dataset.estado = estado;
  hud.replaceChildren(
    ic(ICONES[estado], 20),
    el(
      'div',
      {},
      el('b', {}, titulo),
      el('div', { class: 'voz-fala' }, frase && `“${frase}”`),
      el('div', { class: 'voz-opcoes' }, ...opcoes.map((opcao) => botao(opcao, 'botao'))),
    ),
    botao(acao, 'botao voz-acao'),
  );
  marcarMicrofone(estado);
  // Many functions answer with a toast, which would cover the pill and its "Desfazer".
  elemento('aviso').style.marginBottom = `calc(${hud.offsetHeight}px + var(--e-2))`;
  VOZ.sumir = dura ? window.setTimeout(esconder, dura) : undefined;
}

/** An open question stays open. */
export function esconder(): void {
  window.clearTimeout(VOZ.sumir);
  VOZ.sumir = undefined;
  if (hud) hud.hidden = true;
  marcarMicrofone('parado');
  elemento('aviso').style.marginBottom = '';
}

function botao(qual: Botao | null | undefined, classe: string): HTMLElement {
  return el(
    'button',
    { type: 'button', class: classe, hidden: !qual, onclick: () => qual?.aoClicar() },
    qual?.rotulo,
  );
}

function marcarMicrofone(estado: Recado['estado'] | 'parado'): void {
  const microfone = document.getElementById('b-voz');
  microfone?.setAttribute('data-estado', estado);
  microfone?.setAttribute('aria-pressed', String(estado === 'ouvindo'));
}
