// The library's lists of saved projects and of fonts.

import type { ProjetoSalvo } from '../../comum/api.ts';
import { aviso } from '../app/aviso.ts';
import { APP, catalogo } from '../app/estado.ts';
import type { IdDeFuncao } from '../app/funcoes/palavras.ts';
import { acaoDe } from '../app/funcoes.ts';
import { pedir, recusou } from '../app/motor.ts';
import { abrirProjeto } from '../arquivo/abrir.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { el, type Filho } from '../kit/el.ts';
import { repintar } from '../kit/repintar.ts';
import { dialogoImportar } from './importar.ts';

/**
 * An empty or false `detalhe` leaves the row without its second text.
 */
type Linha = { figura: Filho; nome: string; detalhe?: string | false };

/**
 * The texts are stored as keys and translated on each painting, so the rows follow a change of
 * language.
 */
const ACOES: readonly { funcao: IdDeFuncao; ic: NomeDeIcone; rot: string; detalhe: string }[] = [
  {
    funcao: 'gravar_video',
    ic: 'gravar',
    rot: chave('Gravar tela ou câmera'),
    detalhe: chave('a gravação já cai na timeline, pronta para editar'),
  },
  {
    funcao: 'decupar',
    ic: 'cortar',
    rot: chave('Decupar pela fala'),
    detalhe: chave('revisar o que sai antes de cortar: pausas, recomeços, "éé"'),
  },
  {
    funcao: 'cara_de_video',
    ic: 'looks',
    rot: chave('Cara de um vídeo'),
    detalhe: chave('medir uma referência: ritmo, pausas, fala, som'),
  },
];

const ORIGENS = { usuario: chave('usuario'), sistema: chave('sistema') };

/**
 * Number of the latest request for the projects, by which an older answer is recognised.
 */
let pedidos = 0;

/** The list keeps what it shows until the answer is there. */
export async function pintarProjetos(): Promise<void> {
  // If two calls overlap, they hold 1 and 2 while the counter stands at 2. The answer to 1 is
  // dropped even when it arrives last, so it can't overwrite the newer list.
  const pedido = ++pedidos;
  const resposta = await pedir('GET /api/projetos');
  // Comes before the check for a refusal, so a late error isn't announced to someone who has moved
  // to another tab.
  if (APP.abaEsq !== 'projetos' || pedido !== pedidos) return;
  if (recusou(resposta)) return aviso(resposta.erro, 'erro');
  const salvos = resposta.projetos.map(linhaDeProjeto);
  repintar(
    elemento('lista-esq'),
    ...ACOES.map((acao) =>
      botaoDaLista(
        'acao',
        { figura: ic(acao.ic, 20), nome: T(acao.rot), detalhe: T(acao.detalhe) },
        acaoDe(acao.funcao),
      ),
    ),
    ...(salvos.length ? salvos : [el('p', { class: 'vazio' }, T('Sem projeto salvo'))]),
  );
}

/**
 * Paints at once from the catalogue already loaded, with no request. It leaves `pedidos` alone: a
 * projects answer still on its way is held back by the tab check in `pintarProjetos`.
 */
export function pintarFontes(): void {
  repintar(
    elemento('lista-esq'),
    botaoDaLista('acao', { figura: '+', nome: T('Importar fonte'), detalhe: '.ttf · .otf · .ttc' }, () =>
      dialogoImportar('fonte'),
    ),
    ...catalogo().fontes.map(({ nome, origem }) =>
      el('div', { class: 'item fonte' }, ...conteudo({ figura: 'A', nome, detalhe: T(ORIGENS[origem]) })),
    ),
  );
}

/**
 * For a project that isn't a model, `modelo &&` passes the falsy value on, and `conteudo` then
 * makes no detail.
 */
function linhaDeProjeto({ nome, modelo, arquivo }: ProjetoSalvo): HTMLElement {
  return botaoDaLista('proj', { figura: '▣', nome, detalhe: modelo && T('modelo') }, () =>
    abrirProjeto(arquivo),
  );
}

/**
 * A row without an action is drawn disabled, not left out. The tooltip repeats the name alone,
 * without the detail.
 */
export function botaoDaLista(classe: string, linha: Linha, acao?: () => unknown): HTMLElement {
  const atributos = { type: 'button', class: `item ${classe}`, title: linha.nome, disabled: !acao };
  return el('button', { ...atributos, onclick: () => acao?.() }, ...conteudo(linha));
}

/**
 * Shared by the clickable rows and the plain font rows. The figure is hidden from screen readers,
 * as it is only decoration beside the name.
 */
function conteudo({ figura, nome, detalhe }: Linha): Filho[] {
  return [
    el('span', { class: 'mini', 'aria-hidden': true }, figura),
    el('span', { class: 'nome' }, nome),
    detalhe && el('span', { class: 'det' }, detalhe),
  ];
}
