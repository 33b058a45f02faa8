// The microphone button and the keys of the voice: Alt+Space to talk, and 1 to 3 to answer a question.

import { digitando } from '../app/alvo-da-tecla.ts';
import { elemento } from '../elementos.ts';
import { aoTraduzir, T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { capturarPonteiro } from '../kit/arrastar.ts';
import { el } from '../kit/el.ts';
import { aoSegurarTecla } from '../kit/segurar.ts';
import { escolher } from './comando.ts';
import { comecar, estaOuvindo, terminar } from './escuta.ts';
import { VOZ } from './estado.ts';

/** Milliseconds. A shorter press leaves the microphone on until the next one. */
const TOQUE = 250;

/** Once, at start-up. */
export function ligarVoz(): void {
  const aoTeclar = aoSegurarTecla(comecar, terminar);
  const botao = el(
    'button',
    {
      type: 'button',
      id: 'b-voz',
      class: 'ib',
      'data-estado': 'parado',
      'aria-pressed': false,
      onkeydown: aoTeclar,
      onkeyup: aoTeclar,
    },
    ic('microfone', 18),
  );
  const nomear = (): void => {
    botao.title = `${T('Comando de voz')} · ${T('segure ⌥ Espaço e fale')}`;
    botao.setAttribute('aria-label', T('Comando de voz'));
  };
  nomear();
  aoTraduzir(nomear);
  elemento('b-paleta').before(botao);
  ligarPonteiro(botao);
  ligarAtalho();
  window.addEventListener('keydown', responder, { capture: true });
}

function ligarPonteiro(botao: HTMLElement): void {
  let apertadoEm = Number.NEGATIVE_INFINITY;
  botao.addEventListener('pointerdown', (e) => {
    if (e.button !== 0) return;
    e.preventDefault();
    capturarPonteiro(botao, e);
    if (!estaOuvindo()) apertadoEm = e.timeStamp;
    alternar();
  });
  const soltar = (e: PointerEvent): void => {
    // With the focus left here, the next Space would open the microphone instead of playing the film.
    botao.blur();
    if (e.timeStamp - apertadoEm >= TOQUE) void terminar();
  };
  botao.addEventListener('pointerup', soltar);
  botao.addEventListener('pointercancel', soltar);
  botao.addEventListener('click', (e) => {
    // Assistive technology clicks without a pointer, and can't hold the button.
    if (e.detail === 0) alternar();
  });
}

function alternar(): void {
  void (estaOuvindo() ? terminar() : comecar());
}

function ligarAtalho(): void {
  // When Alt is released first, Space goes on repeating, and would start and stop the playback.
  let espacoDoAtalho = false;
  const apertar = (e: KeyboardEvent): void => {
    // By its code: on a Mac, Alt turns the key's character into a no-break space.
    if (e.code !== 'Space') return;
    espacoDoAtalho = (e.altKey && !e.metaKey && !e.ctrlKey) || (e.repeat && espacoDoAtalho);
    if (!espacoDoAtalho) return;
    e.preventDefault();
    e.stopImmediatePropagation();
    if (e.repeat || VOZ.atalhoSegurando) return;
    VOZ.atalhoSegurando = true;
    void comecar();
  };
  const soltar = (): void => {
    if (!VOZ.atalhoSegurando) return;
    VOZ.atalhoSegurando = false;
    void terminar();
  };
  window.addEventListener('keydown', apertar, { capture: true });
  window.addEventListener('keyup', (e) => (e.code === 'Space' || e.key === 'Alt') && soltar(), {
    capture: true,
  });
  // The release of a key never reaches a window that has lost the focus.
  window.addEventListener('blur', soltar);
}

function responder(e: KeyboardEvent): void {
  const indice = ['1', '2', '3'].indexOf(e.key);
  if (indice < 0 || !VOZ.pendente || e.metaKey || e.ctrlKey || digitando(e)) return;
  e.preventDefault();
  escolher(indice);
}
