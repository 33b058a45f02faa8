// The first step of the home screen: the projects, the work that was left open, and the ways to begin.

import type { ProjetoSalvo } from '../../comum/api.ts';
import { acaoDe } from '../app/funcoes.ts';
import { miniaturaDe } from '../app/miniatura.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { abrirProjeto } from '../arquivo/abrir.ts';
import { type RascunhoGuardado, rascunhosGuardados } from '../arquivo/rascunhos.ts';
import { contarItens, nomeDoRascunho, retomarRascunho } from '../arquivo/recuperar.ts';
import { type Peca, pintarGrade } from '../biblioteca/grade.ts';
import { irParaMesa } from '../cromo/telas.ts';
import { pontoFinal, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { type Atributos, classes, el, type Filho } from '../kit/el.ts';
import { mmssCurto } from '../kit/formatar.ts';
import { camada, sairPara } from './camada.ts';
import { criar } from './criar.ts';
import { INICIO } from './estado.ts';
import { prepararDatas, quando } from './quando.ts';

type Partes = Record<'entradas' | 'filtros' | 'grade', HTMLElement>;
type Ficha = { nome: string; detalhe: string };

const RECENTES = 'recentes';

let partes: Partes | undefined;
let pedidos = 0;
/** Until the engine has answered once, nobody knows whether there are projects. */
let lida = false;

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
  const [rascunho] = rascunhosGuardados();
  preencher(rascunho);
  const pedido = ++pedidos;
  const chegada = seResponder(pedir('GET /api/projetos'));
  // While the engine lists the projects, or the cards would wait for it.
  prepararDatas();
  const resposta = await chegada;
  if (pedido !== pedidos) return;
  INICIO.projetos = resposta?.projetos ?? [];
  lida = true;
  preencher(rascunho);
}

function preencher(rascunho: RascunhoGuardado | undefined): void {
  if (!partes) return;
  const { entradas, filtros, grade } = partes;
  const { projetos } = INICIO;
  const formatos = [...new Set(projetos.flatMap(({ formato }) => formato || []))];
  if (!formatos.includes(INICIO.filtro)) INICIO.filtro = RECENTES;
  const mostrados = projetos.filter(({ formato }) => [RECENTES, formato].includes(INICIO.filtro));

  pintarGrade(entradas, rascunho ? [SOLTAR, pecaDeRascunho(rascunho)] : [SOLTAR], entradas);
  pintarGrade(filtros, [RECENTES, ...formatos].map(pecaDeFiltro), filtros);
  pintarGrade(grade, [...mostrados.map(pecaDeProjeto), ...FIXOS], grade);
  filtros.hidden = projetos.length === 0;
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
      { type: 'button', id: 'ini-solta', onclick: sairPara(() => acaoDe('importar')?.()) },
      ic('importar', 22),
      el('span', {}, T('Arraste vídeos, fotos ou áudio — ou clique para escolher')),
    ),
};

function pecaDeRascunho(rascunho: RascunhoGuardado): Peca {
  const { chave, d, quando: salvo } = rascunho;
  const detalhe = juntar([contarItens(rascunho), salvo && quando(salvo)]);
  const continuar = async (e: MouseEvent): Promise<void> => {
    await retomarRascunho(rascunho);
    sairPara(irParaMesa)(e);
  };
  const fazer = (): HTMLElement =>
    el(
      'button',
      { type: 'button', id: 'ini-continuar', onclick: continuar },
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

function pecaDeProjeto({ nome, arquivo, formato, duracao, capa, ...resto }: ProjetoSalvo): Peca {
  // Rounded first, or 59.5 s would read "0:59".
  const tempo = duracao && mmssCurto(Math.round(duracao));
  const detalhe = juntar([formato, tempo, quando(resto.quando), resto.modelo && T('modelo')]);
  const abrir = sairPara(() => {
    irParaMesa();
    void abrirProjeto(arquivo);
  });
  const fazer = (): HTMLElement =>
    cartao({ 'data-arquivo': arquivo, title: nome, onclick: abrir }, capaDe(capa), { nome, detalhe });
  return { id: arquivo, mostra: [detalhe, capa], fazer };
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
