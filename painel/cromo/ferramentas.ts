// The half of the tool bar that follows the selection.

import type { Selecao } from '../app/estado.ts';
import { ligarControle } from '../app/funcoes.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { selecionados } from '../app/selecao.ts';
import { elemento } from '../elementos.ts';
import { chave, idiomaAtual, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { classes, el } from '../kit/el.ts';
import { repintar } from '../kit/repintar.ts';

type Ferramenta = {
  id: `f-${string}`;
  ic: NomeDeIcone;
  rot: string;
  dica?: string;
  /** What has to be selected; without it the tool always shows. */
  quando?: readonly Selecao['tipo'][];
  /** The app does it by itself. */
  auto?: true;
  abreMenu?: true;
};

const CLIPE = ['clipe'] as const;
const QUALQUER = ['clipe', 'texto'] as const;

/** In groups, with a line between those that show a tool. */
const FERRAMENTAS: readonly (readonly Ferramenta[])[] = [
  [
    { id: 'f-cortar', ic: 'dividir', rot: chave('Dividir'), dica: 'S' },
    { id: 'f-trecho', ic: 'trecho', rot: chave('Tirar trecho'), quando: CLIPE },
    { id: 'f-excluir', ic: 'excluir', rot: chave('Excluir'), dica: chave('Delete'), quando: QUALQUER },
    { id: 'f-duplicar', ic: 'duplicar', rot: chave('Duplicar'), dica: '⌘D', quando: QUALQUER },
  ],
  [
    { id: 'f-velocidade', ic: 'velocidade', rot: chave('Velocidade'), quando: CLIPE },
    { id: 'f-cor', ic: 'cor', rot: chave('Cor'), quando: CLIPE },
    { id: 'f-texto', ic: 'legenda', rot: chave('Estilo de texto'), quando: ['texto'] },
    { id: 'f-corte', ic: 'corte', rot: chave('Corte auto'), quando: CLIPE, auto: true },
    { id: 'f-batidas', ic: 'onda', rot: chave('Batidas'), quando: CLIPE },
  ],
  [
    { id: 'f-titulo', ic: 'texto', rot: chave('Título'), dica: chave('texto na tela') },
    { id: 'f-legenda', ic: 'texto', rot: chave('Legenda automática'), auto: true },
    { id: 'f-virais', ic: 'onda', rot: chave('Cortes virais'), auto: true },
    { id: 'f-trilha', ic: 'mais', rot: chave('+ Trilha'), abreMenu: true },
  ],
];

let pintadas = '';

export function pintarFerramentas(): void {
  const selecionado = itemSelecionado();
  const tipo = selecionados().length ? 'clipe' : selecionado?.item && selecionado.tipo;
  // Every redraw comes here, and few change the tools.
  const assinatura = `${tipo} ${idiomaAtual()}`;
  if (assinatura === pintadas) return;
  pintadas = assinatura;

  const grupos = FERRAMENTAS.map((grupo) =>
    grupo.filter(({ quando }) => !quando || (tipo && quando.includes(tipo))),
  ).filter((grupo) => grupo.length > 0);
  const filhos = grupos.flatMap((grupo) => [el('i', { class: 'fio' }), ...grupo.map(botaoDe)]).slice(1);
  repintar(elemento('fer-contexto'), ...filhos);
}

function botaoDe(ferramenta: Ferramenta): HTMLButtonElement {
  const { id, rot, dica, auto, abreMenu } = ferramenta;
  const botao = el(
    'button',
    {
      type: 'button',
      id,
      class: classes('botao-leve', auto && 'auto'),
      title: dica ? `${T(rot)} · ${T(dica)}` : T(rot),
      'aria-label': T(rot),
      ...(abreMenu && { 'aria-haspopup': 'menu', 'aria-expanded': false }),
    },
    ic(ferramenta.ic, 20),
    el('span', { class: 'rot' }, T(rot)),
  );
  ignorarCliqueAlheio(botao);
  ligarControle(botao, id);
  return botao;
}

/**
 * A tool that changes the selection rebuilds the bar, so the second half of a double click lands on another
 * tool: after "Título" on "Excluir". That half neither runs the tool nor takes the focus.
 */
function ignorarCliqueAlheio(botao: HTMLButtonElement): void {
  let teveOPrimeiro = false;
  const conferir = (e: MouseEvent): void => {
    teveOPrimeiro ||= e.detail <= 1;
    if (teveOPrimeiro) return;
    e.preventDefault();
    e.stopImmediatePropagation();
  };
  botao.addEventListener('mousedown', conferir);
  botao.addEventListener('click', conferir);
}
