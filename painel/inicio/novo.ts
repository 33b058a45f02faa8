// The second step of the home screen: a new project is made for the place where the film will be published.

import { escrito } from '../../comum/registro.ts';
import { APP } from '../app/estado.ts';
import { interrogacao, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { aoDarEnter } from '../kit/formulario.ts';
import { contornoDoFormato } from '../kit/medidas.ts';
import { repintar } from '../kit/repintar.ts';
import { camada } from './camada.ts';
import { criar } from './criar.ts';
import { type Destino, destinosOferecidos } from './destinos.ts';
import { INICIO } from './estado.ts';

const LETRAS_DO_NOME = 80;

/**
 * The text typed so far comes back in as nome when the step is painted again; the chosen
 * destination needs no parameter, because it lives in INICIO.
 */
export function pintarNovo(aoVoltar: () => unknown, nome = ''): void {
  const destinos = destinosOferecidos();
  // The index counts among the offered destinations, whose number follows the catalogue: a stored
  // 6 with only five on offer falls back to 0. With none on offer even 0 finds nothing, which the
  // empty object below allows for.
  if (!destinos[INICIO.destino]) INICIO.destino = 0;
  // Reads the name and the destination when it runs, not when the step is painted. Enter calls it
  // without a click, and criar then just closes the screen.
  const criarAqui = (clique?: MouseEvent): void => {
    const { formato, destino } = destinos[INICIO.destino] ?? {};
    // A missing value leaves its key out altogether: "Quadrado" passes formato '1:1' and the name,
    // but no destino.
    criar({ ...(formato && { formato }), ...(destino && { destino }), nome: campo.value.trim() }, clique);
  };
  const campo = el('input', {
    id: 'ini-nome',
    value: nome,
    class: 'entrada',
    type: 'text',
    maxlength: LETRAS_DO_NOME,
    placeholder: T('nome do projeto'),
    'aria-label': T('nome do projeto'),
    autocomplete: 'off',
    onkeydown: aoDarEnter(() => criarAqui()),
  });
  const voltar = {
    type: 'button',
    id: 'ini-voltar',
    class: 'ib',
    title: T('voltar'),
    'aria-label': T('voltar'),
  };
  // The click event reaches criar this way, which needs it to stop the second half of a double
  // click.
  const acao = { type: 'button', id: 'ini-criar', class: 'botao acento grande', onclick: criarAqui };
  const [abre, fecha] = interrogacao();
  repintar(
    camada().corpo,
    el(
      'header',
      { class: 'ini-topo novo' },
      el('button', { ...voltar, onclick: aoVoltar }, '←'),
      el('h1', {}, abre && el('b', {}, abre), T('Para onde vai'), el('b', {}, fecha)),
    ),
    escolhaDeDestino(destinos),
    el(
      'div',
      { class: 'ini-fim' },
      campo,
      el('span', { class: 'ini-qualidade' }, qualidade()),
      el('button', acao, T('Criar')),
    ),
  );
}

/**
 * A choice changes INICIO.destino and the marks in place, without a repaint, so the name field is
 * left alone.
 */
function escolhaDeDestino(destinos: readonly Destino[]): HTMLElement {
  const ladrilhos = destinos.map(({ nome, formato }, i) => {
    const escolher = (): void => {
      INICIO.destino = i;
      // These are buttons with a radio role, so the browser doesn't clear the others: choosing the
      // third sets "true" at index 2 and "false" everywhere else.
      for (const [lugar, ladrilho] of ladrilhos.entries()) ladrilho.ariaChecked = String(lugar === i);
    };
    const { largura, altura } = contornoDoFormato(formato);
    return el(
      'button',
      { type: 'button', role: 'radio', 'aria-checked': i === INICIO.destino, onclick: escolher },
      el('span', {}, el('i', { class: 'forma', style: `width: ${largura}px; height: ${altura}px` })),
      el('b', {}, T(nome)),
      el('small', {}, formato),
    );
  });
  const atributos = { class: 'opcoes', role: 'radiogroup', 'aria-label': T('destino do vídeo') };
  return el('div', atributos, ...ladrilhos);
}

/** What every new project begins with. */
function qualidade(): string {
  // With '1080p' this reads "1080P · 30" and the translated unit; the 30 is fixed here, not read
  // from the settings.
  return `${(escrito(APP.config.resolucaoPadrao) || '1080p').toUpperCase()} · 30 ${T('q/s')}`;
}
