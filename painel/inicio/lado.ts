// The home screen's side panel, the same in both of its steps.

import type { IdDeFuncao } from '../app/funcoes/palavras.ts';
import { acaoDe } from '../app/funcoes.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { dialogoGravarVideo } from '../gravacao.ts';
import { chave, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { el } from '../kit/el.ts';
import { comecarFilme } from './arquivos.ts';
import { camada, sairPara } from './camada.ts';

/**
 * Without abrir, a door only closes the home screen, which is how "editor" leads to what lies
 * behind it.
 */
type Porta = { id: string; icone: NomeDeIcone; nome: string; abrir?: () => unknown };

/**
 * The action is looked up at the click, not when this module loads; if none is found, nothing
 * runs.
 */
const rodar = (id: IdDeFuncao) => () => acaoDe(id)?.();

const GRAVAR: Porta = {
  id: 'gravar',
  icone: 'gravar',
  nome: chave('Gravar tela ou câmera'),
  // Handed over uncalled: it begins the film, and answers false when the open project has to stay.
  abrir: () => dialogoGravarVideo(comecarFilme),
};
const ATALHOS: readonly Porta[] = [
  { id: 'modelos', icone: 'ajustes', nome: chave('Modelos de IA'), abrir: rodar('modelos_ia') },
  { id: 'editor', icone: 'midia', nome: chave('Ir para o editor') },
];
const AJUSTES: Porta = {
  id: 'config',
  icone: 'config',
  nome: chave('Configurações'),
  abrir: rodar('configuracoes'),
};

/**
 * Holds the promise, not the text, so paints that come before the answer share one request. An
 * answer without a version is kept too, as an empty text, and is not asked for again.
 */
let versao: Promise<string> | undefined;

/**
 * Builds the whole panel again at each call. Only "projetos" gets aoVoltar directly and stays on
 * the home screen; the other buttons go through porta, which closes it first.
 */
export function pintarLado(aoVoltar: () => unknown): void {
  const linhaDaVersao = el('p', { id: 'ini-versao' }, T('Versão'));
  versao ??= seResponder(pedir('GET /api/versao')).then((resposta) => resposta?.versao ?? '');
  // The panel doesn't wait for the number. Each paint fills the line it made itself, even if a
  // later paint has replaced that line.
  void versao.then((numero) => linhaDaVersao.append(` ${numero}`));

  camada().lado.replaceChildren(
    logotipo(),
    botaoDoLado({ id: 'projetos', icone: 'pasta', nome: chave('Projetos') }, aoVoltar),
    porta(GRAVAR),
    el('h2', {}, T('Atalhos‖para abrir')),
    ...ATALHOS.map(porta),
    linhaDaVersao,
    porta(AJUSTES),
  );
}

function logotipo(): HTMLElement {
  return el(
    'picture',
    {},
    el('source', { srcset: '/quobrin-logotipo.svg', media: '(prefers-color-scheme: dark)' }),
    el('img', { src: '/quobrin-logotipo-claro.svg', alt: 'Quobrin', height: 28 }),
  );
}

/** Leads away from the home screen. */
function porta(item: Porta): HTMLElement {
  return botaoDoLado(item, sairPara(item.abrir));
}

function botaoDoLado({ id, icone, nome }: Porta, onclick: (e: MouseEvent) => unknown): HTMLElement {
  const atributos = { type: 'button', 'data-id': id, class: id === 'projetos' && 'on', title: T(nome) };
  return el('button', { ...atributos, onclick }, ic(icone, 20), el('span', {}, T(nome)));
}
