// The blank project, and the small questions that every part of the page asks of the open one.

import {
  type Cartela,
  type Clipe,
  fimDoClipe,
  PROJETO_PADRAO,
  type Projeto,
  TRILHA_PADRAO,
  type Trilha,
} from '../../comum/projeto.ts';
import { copiar, escrito } from '../../comum/registro.ts';
import { chave, comNumero, T, Tf } from '../i18n.ts';
import { APP, type Selecao } from './estado.ts';

export const CORES_TRILHA = [
  '#4a8fd6',
  '#8b7ad6',
  '#3fd97a',
  '#f2c94c',
  '#e0894a',
  '#4ad6d6',
  '#d64a8f',
  '#8ad6c0',
] as const;

/** In 1080p and H.264, which export quickly and play everywhere; the engine's own defaults are larger. */
export function projetoEmBranco(): Projeto {
  const [azul, roxo] = CORES_TRILHA;
  const video: Trilha = { ...copiar(TRILHA_PADRAO), id: 'v1', nome: 'Vídeo 1', cor: azul, altura: 100 };
  const texto: Trilha = { ...copiar(TRILHA_PADRAO), id: 't1', tipo: 'texto', nome: chave('Texto') };
  const { versao, nome, formato, rede, ...resto } = copiar(PROJETO_PADRAO);
  return {
    versao,
    nome,
    formato: escrito(APP.config.formatoPadrao) || formato,
    rede,
    ...resto,
    resolucao: escrito(APP.config.resolucaoPadrao) || '1080p',
    codec: 'h264',
    trilhas: [
      { ...video, envelope: '' },
      { ...texto, cor: roxo, altura: 62 },
    ],
  };
}

export function trilhaPorId(id: string): Trilha | undefined {
  return APP.projeto.trilhas.find((trilha) => trilha.id === id);
}

export function trilhaDoClipe(clipe: Clipe): Trilha | undefined {
  return APP.projeto.trilhas.find(({ clipes }) => clipes.includes(clipe));
}

/** For an answer that comes late: an undo meanwhile has replaced every record of the project. */
export function clipePorId(id: string | undefined): { trilha: Trilha; clipe: Clipe } | undefined {
  return APP.projeto.trilhas
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .find(({ clipe }) => clipe._id === id);
}

export function itensDe(trilha: Trilha, tipo: Selecao['tipo']): Clipe[] | Cartela[] {
  return tipo === 'texto' ? trilha.textos : trilha.clipes;
}

export type ItemSelecionado =
  | { tipo: 'clipe'; trilha: Trilha; item: Clipe | undefined }
  | { tipo: 'texto'; trilha: Trilha; item: Cartela | undefined };

/** Null without a selection, or when its track is gone. */
export function itemSelecionado(selecao: Selecao | null = APP.selecao): ItemSelecionado | null {
  const trilha = selecao && trilhaPorId(selecao.trilha);
  if (!trilha) return null;
  return selecao.tipo === 'texto'
    ? { tipo: 'texto', trilha, item: trilha.textos[selecao.indice] }
    : { tipo: 'clipe', trilha, item: trilha.clipes[selecao.indice] };
}

export function fimDaTrilha({ clipes, textos }: Trilha): number {
  const dosClipes = clipes.reduce((fim, clipe) => Math.max(fim, fimDoClipe(clipe)), 0);
  return textos.reduce((fim, cartela) => Math.max(fim, cartela.fim), dosClipes);
}

/** The whole project as text: what an undo step holds, and what tells whether anything changed. */
export function instantaneo(): string {
  return JSON.stringify(APP.projeto);
}

export function estaSujo(): boolean {
  return instantaneo() !== APP.salvoNoDisco;
}

/** Whether leaving would lose work: an empty project is never worth a question. */
export function temMudanca(): boolean {
  return temItens(APP.projeto) && estaSujo();
}

/** Whether the next film can be made in the open project: it holds none, and neither does a file of it. */
export function porComecar(): boolean {
  return !APP.arquivoProjeto && !temItens(APP.projeto);
}

/** Whether some track holds a clip or a card. */
export function temItens({ trilhas }: Pick<Projeto, 'trilhas'>): boolean {
  return trilhas.some(({ clipes, textos }) => clipes.length + textos.length > 0);
}

/** What the program calls its tracks, alone or with a number. */
const NOMES_DADOS: readonly string[] = [
  chave('Vídeo'),
  chave('Áudio'),
  chave('Texto'),
  chave('Legendas'),
  chave('Títulos'),
  chave('Trilha'),
];

/** Such a name is stored in Portuguese and shown in the page's language. One that a person wrote stays as it is. */
export function nomeDaTrilha({ nome }: Pick<Trilha, 'nome'>): string {
  const [, separado, dado = '', numero = ''] = /^(Áudio de )?(\S+)( \d+)?$/.exec(escrito(nome)) ?? [];
  if (!NOMES_DADOS.includes(dado)) return escrito(nome);
  const mostrado = T(dado) + numero;
  return separado ? Tf('Áudio de {nome}', { nome: mostrado }) : mostrado;
}

/** The line under a sound input's name: "2 canais · USB". */
export function detalheDaEntrada({ canais, transporte }: { canais?: number; transporte?: string }): string {
  const contagem = canais && comNumero(canais, canais > 1 ? T('canais') : T('canal'));
  return [contagem, transporte].filter(Boolean).join(' · ');
}

/** Notes on a clip what only this page needs to know. JSON doesn't see it, so it never counts as a change. */
export function anotar(clipe: Clipe, campo: '_erroMidia', valor: string | undefined): void {
  Object.defineProperty(clipe, campo, {
    value: valor,
    writable: true,
    configurable: true,
    enumerable: false,
  });
}

/** Gives an `_id` to each clip that has none, or that of a clip before it. */
export function darIds({ trilhas }: Projeto): void {
  const usados = new Set<string>();
  for (const clipe of trilhas.flatMap(({ clipes }) => clipes)) {
    if (typeof clipe._id !== 'string' || !clipe._id || usados.has(clipe._id)) clipe._id = novoId('c', usados);
    usados.add(clipe._id);
  }
}

/** An id for a clip, a track or a group, drawn again until it is unused. */
export function novoId(prefixo: string, usados: ReadonlySet<unknown>): string {
  for (;;) {
    const id = prefixo + Math.random().toString(36).slice(2, 10);
    if (!usados.has(id)) return id;
  }
}
