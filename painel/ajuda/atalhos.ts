// The list of shortcuts. It only describes: the keys are handled in `partida/teclado.ts`.

import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { grupo } from '../kit/formulario.ts';
import { abrirLeitura } from './leitura.ts';

/**
 * `linhaDe` translates `teclas` but shows `faz` as given, so `faz` must already be in the person's
 * language when it is put here.
 */
type Atalho = [teclas: string, faz: string];

export function dialogoAtalhos(): void {
  // `linhaDe` gives a `dt` and a `dd` with no wrapper, and `flatMap` lays them side by side in the
  // `dl`: the six shortcuts of "Edição" become twelve children.
  const grupos = atalhos().map(([titulo, linhas]) => grupo(titulo, el('dl', {}, ...linhas.flatMap(linhaDe))));
  // The class goes on the box that the dialog returns, while `atalhos` is the class of the text
  // inside it.
  abrirLeitura(T('Atalhos'), 'atalhos', ...grupos).classList.add('largo');
}

/**
 * Built anew at each opening, because `T` answers in the language of the moment. A constant filled
 * when the module loads would keep the old words after the person changes the language in the
 * settings.
 */
function atalhos(): [titulo: string, linhas: Atalho[]][] {
  return [
    [
      T('Reprodução'),
      [
        [chave('Espaço'), T('tocar / pausar')],
        ['J · K · L', T('voltar · pausar · tocar (repetir acelera)')],
        ['← →', T('um quadro')],
        ['↑ ↓', T('corte anterior / seguinte')],
        [chave('Home · End'), T('início · fim')],
      ],
    ],
    [
      T('Comando de voz'),
      [
        [`⌥ ${T('Espaço')}`, T('segure, fale e solte (ex.: “corta aqui”, “vai para 30 segundos”)')],
        ['1 · 2 · 3', T('escolhe a opção quando a voz fica em dúvida')],
      ],
    ],
    [
      T('Telas e janelas'),
      [
        ['⌘1 · ⌘2 · ⌘3', T('Rápido · Texto · Estúdio')],
        ['Esc', T('fecha o diálogo ou o menu aberto')],
        ['Tab', T('anda pelos controles da tela')],
      ],
    ],
    [
      T('Edição'),
      [
        ['S', T('dividir no cursor')],
        ['⌘D', T('duplicar')],
        [chave('Delete'), T('remover (a seleção inteira)')],
        ['⌘C · ⌘X · ⌘V', T('copiar · recortar · colar na agulha')],
        ['⌘A', T('selecionar tudo')],
        ['⌘Z · ⇧⌘Z', T('desfazer · refazer')],
      ],
    ],
    [
      T('Seleção'),
      [
        [chave('⌘ clique'), T('acrescenta à seleção')],
        [chave('⇧ clique'), T('estende na trilha')],
        [chave('arrastar membro'), T('move o grupo todo')],
      ],
    ],
    [
      T('Ferramentas'),
      [
        ['V', T('seta')],
        ['H', T('mão (arrastar a visão)')],
        ['R', T('gravar na trilha armada')],
        [chave('⌘ roda'), T('zoom no tempo')],
        [chave('⌥ roda'), T('altura das trilhas')],
        [chave('roda'), T('rolar as trilhas')],
        [chave('⇧ roda'), T('rolar no tempo')],
        [chave('duplo clique no clipe'), T('propriedades')],
      ],
    ],
  ];
}

/** Every key label passes through `T`, which writes Ctrl for ⌘ outside macOS. */
function linhaDe([teclas, faz]: Atalho): HTMLElement[] {
  return [el('dt', {}, el('kbd', { class: 'mono' }, T(teclas))), el('dd', {}, faz)];
}
