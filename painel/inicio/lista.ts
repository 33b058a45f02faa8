// The first step of the home screen: the projects, the work that was left open, and the ways to begin.

import type { ProjetoSalvo, ResumoDeProjeto } from '../../comum/api.ts';
import { resumirFilme } from '../../comum/projeto.ts';
import { escrito, registro } from '../../comum/registro.ts';
import { acaoDe } from '../app/funcoes.ts';
import { miniaturaDe } from '../app/miniatura.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { abrirProjeto } from '../arquivo/abrir.ts';
import { escreverPendentes } from '../arquivo/automatico.ts';
import { esperarUmPouco } from '../arquivo/disco.ts';
import { type RascunhoGuardado, rascunhosGuardados } from '../arquivo/rascunhos.ts';
import {
  contarItens,
  nomeDoRascunho,
  type Recuperavel,
  rascunhosARecuperar,
  retomarRascunho,
} from '../arquivo/recuperar.ts';
import { type Peca, pintarGrade } from '../biblioteca/grade.ts';
import { irParaMesa } from '../cromo/telas.ts';
import { pontoFinal, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { type Atributos, classes, el, type Filho } from '../kit/el.ts';
import { mmssCurto } from '../kit/formatar.ts';
import { escolherParaFilmeNovo } from './arquivos.ts';
import { camada, sairPara } from './camada.ts';
import { criar } from './criar.ts';
import { INICIO } from './estado.ts';
import { prepararDatas, quando } from './quando.ts';

type Partes = Record<'entradas' | 'filtros' | 'grade', HTMLElement>;
type Ficha = { nome: string; detalhe: string };
/** What a card opens: a saved project, or work that no file has. */
type Filme = Partial<ResumoDeProjeto> & {
  id: string;
  nome: string;
  arquivo?: string;
  salvoEm: number;
  marca: string | false;
  abrir: (e: MouseEvent) => unknown;
};

const RECENTES = 'recentes';

let partes: Partes | undefined;
let pedidos = 0;
/** Until the engine has answered once, nobody knows whether there are projects. */
let lida = false;
/** The drafts, as the engine last compared them with their files. */
let comparados: readonly Recuperavel[] = [];

export function montarLista(aoPedirNovo: () => unknown): void {
  partes = {
    entradas: el('div', { class: 'ini-entradas' }),
    filtros: el('div', { class: 'formatos' }),
    grade: el('div', { id: 'ini-grade' }),
  };
  camada().corpo.replaceChildren(cabecalho(aoPedirNovo), ...Object.values(partes));
}

/** Shows what is known at once, and then what the engine lists now. */
export async function atualizarLista(): Promise<void> {
  const pedido = ++pedidos;
  // The open work is in its file then, or among the drafts.
  const escrita = escreverPendentes();
  // Only the engine can tell whether a file has the work of its draft by now.
  const conhecido = ({ chave, quando }: RascunhoGuardado): Recuperavel | undefined =>
    comparados.find((um) => um.chave === chave && um.quando === quando);
  preencher(
    rascunhosGuardados().map((rascunho) => conhecido(rascunho) ?? (rascunho.d.arquivo ? null : rascunho)),
  );
  // Now, or the cards would wait for it.
  prepararDatas();
  const escrito = await esperarUmPouco(escrita);
  await listar(pedido);
  // A slow disk has that film only later.
  if (!escrito) void escrita.then(() => listar(pedido));
}

/** Does nothing for a request that another one has followed. */
async function listar(pedido: number): Promise<void> {
  if (pedido !== pedidos) return;
  const [resposta, rascunhos] = await Promise.all([
    seResponder(pedir('GET /api/projetos')),
    rascunhosARecuperar(),
  ]);
  if (pedido !== pedidos) return;
  INICIO.projetos = resposta?.projetos ?? [];
  lida = true;
  comparados = rascunhos;
  preencher(rascunhos);
}

/**
 * The last draft has a button of its own; the others stand among the projects. Each film stands once: a draft takes the
 * place of the file from which it goes on.
 */
function preencher([ultimo, ...outros]: readonly (Recuperavel | null)[]): void {
  if (!partes) return;
  const { entradas, filtros, grade } = partes;
  const soltos = outros.filter((um) => um !== null);
  const continuados = new Set([ultimo, ...soltos].map((um) => um?.continua));
  const salvos = INICIO.projetos.filter(({ arquivo }) => !continuados.has(arquivo));
  const filmes = [...salvos.map(filmeSalvo), ...soltos.map(filmeNaoSalvo)].sort(
    (a, b) => b.salvoEm - a.salvoEm,
  );
  const formatos = [...new Set(filmes.flatMap(({ formato }) => formato || []))];
  if (!formatos.includes(INICIO.filtro)) INICIO.filtro = RECENTES;
  const mostrados = filmes.filter(({ formato }) => [RECENTES, formato].includes(INICIO.filtro));

  pintarGrade(entradas, ultimo ? [SOLTAR, pecaDeRascunho(ultimo)] : [SOLTAR], entradas);
  pintarGrade(filtros, [RECENTES, ...formatos].map(pecaDeFiltro), filtros);
  pintarGrade(grade, [...mostrados.map(pecaDeFilme), ...FIXOS], grade);
  filtros.hidden = filmes.length === 0;
  grade.hidden = !lida;
}

function cabecalho(aoPedirNovo: () => unknown): HTMLElement {
  return el(
    'header',
    { class: 'ini-topo' },
    el('h1', {}, T('Bom te ver'), el('b', {}, pontoFinal())),
    el('p', {}, T('Solte um vídeo aqui ou abra um projeto.')),
    el(
      'button',
      { type: 'button', id: 'ini-novo', class: 'botao acento grande', onclick: aoPedirNovo },
      ic('mais', 20),
      T('Novo projeto'),
    ),
  );
}

const SOLTAR: Peca = {
  id: 'ini-solta',
  fazer: () =>
    el(
      'button',
      { type: 'button', id: 'ini-solta', onclick: sairPara(escolherParaFilmeNovo) },
      ic('importar', 22),
      el('span', {}, T('Arraste vídeos, fotos ou áudio — ou clique para escolher')),
    ),
};

function pecaDeRascunho(rascunho: RascunhoGuardado): Peca {
  const { chave, d, quando: salvo } = rascunho;
  const detalhe = juntar([contarItens(rascunho), salvo && quando(salvo)]);
  const fazer = (): HTMLElement =>
    el(
      'button',
      { type: 'button', id: 'ini-continuar', onclick: retomar(rascunho) },
      ic('desfazer', 22),
      el(
        'span',
        {},
        el('b', {}, T('Continuar de onde parou')),
        el('small', {}, nomeDoRascunho(rascunho), ` · ${detalhe}`),
      ),
    );
  return { id: 'ini-continuar', mostra: [chave, d.nome, salvo, detalhe], fazer };
}

function pecaDeFiltro(filtro: string): Peca {
  const escolhido = filtro === INICIO.filtro;
  const filtrar = (): void => {
    INICIO.filtro = filtro;
    void atualizarLista();
  };
  const atributos = { type: 'button', class: escolhido && 'on', 'data-v': filtro, onclick: filtrar };
  const fazer = (): HTMLElement => el('button', atributos, filtro === RECENTES ? T('Recentes') : filtro);
  return { id: filtro, mostra: escolhido, fazer };
}

function filmeSalvo({ quando: salvoEm, modelo, ...resto }: ProjetoSalvo): Filme {
  const { arquivo } = resto;
  const abrir = sairPara(() => {
    irParaMesa();
    void abrirProjeto(arquivo);
  });
  return { ...resto, id: arquivo, salvoEm, marca: modelo && T('modelo'), abrir };
}

function filmeNaoSalvo(rascunho: RascunhoGuardado): Filme {
  const { chave: id, d, quando: salvoEm } = rascunho;
  const { imagens, ...resumo } = resumirFilme(registro(d.projeto));
  return {
    ...resumo,
    id,
    nome: escrito(d.nome) || T('sem nome'),
    salvoEm,
    marca: T('não salvo'),
    capa: escrito(imagens[0]),
    abrir: retomar(rascunho),
  };
}

function retomar(rascunho: RascunhoGuardado): (e: MouseEvent) => Promise<void> {
  return async (e) => {
    await retomarRascunho(rascunho);
    sairPara(irParaMesa)(e);
  };
}

function pecaDeFilme({ id, nome, arquivo, formato, duracao, capa, salvoEm, marca, abrir }: Filme): Peca {
  // Rounded first, or 59.5 s would read "0:59".
  const tempo = duracao && mmssCurto(Math.round(duracao));
  const detalhe = juntar([formato, tempo, salvoEm && quando(salvoEm), marca]);
  const atributos = { 'data-arquivo': arquivo, title: nome, onclick: abrir };
  const fazer = (): HTMLElement => cartao(atributos, capaDe(capa), { nome, detalhe });
  return { id, mostra: [nome, detalhe, capa, salvoEm], fazer };
}

const FIXOS: readonly Peca[] = [
  {
    id: 'ini-zero',
    fazer: () =>
      cartao({ id: 'ini-zero', onclick: (e) => criar({}, e) }, quadro('mais', 'vazia'), {
        nome: T('Começar do zero'),
        detalhe: T('projeto vazio no formato padrão'),
      }),
  },
  {
    id: 'ini-tema',
    fazer: () =>
      cartao(
        { id: 'ini-tema', onclick: sairPara(() => acaoDe('tema_video')?.()) },
        quadro('microfone', 'tema'),
        {
          nome: T('Do tema ao vídeo'),
          detalhe: T('roteiro, narração e cenas num toque'),
        },
      ),
  },
];

function cartao(atributos: Atributos, capa: HTMLElement, { nome, detalhe }: Ficha): HTMLElement {
  return el(
    'button',
    { type: 'button', class: 'ini-cartao', ...atributos },
    capa,
    el('b', {}, nome),
    el('small', {}, detalhe),
  );
}

/** Asked for only near the view. One that the engine refuses leaves the cover that a project without a picture has. */
function capaDe(caminho: string | null | undefined): HTMLElement {
  if (!caminho) return quadro('pasta', 'sem-capa');
  const imagem = miniaturaDe(caminho);
  const capa = el('span', { class: 'ini-capa' }, imagem);
  imagem.addEventListener('error', () => capa.replaceWith(capaDe(null)));
  return capa;
}

function quadro(icone: NomeDeIcone, classe: string): HTMLElement {
  return el('span', { class: classes('ini-capa', classe) }, ic(icone, 24));
}

function juntar(partes: readonly Filho[]): string {
  return partes.filter(Boolean).join(' · ');
}
