// The families of actions on the rail, and their pieces in the bar over the timeline.

import type { IdDeFuncao } from '../app/funcoes/palavras.ts';
import { acaoDe } from '../app/funcoes.ts';
import { chave } from '../i18n.ts';
import type { NomeDeIcone } from '../icones.ts';
import type { Automatica, IdDeFamilia, IdDeFolha } from './estado.ts';

/** What a button may ask of the desk. */
export type Comandos = {
  abrirFolha: (qual: IdDeFolha) => void;
  rodarAuto: (qual: Automatica) => unknown;
  porTitulo: () => void;
  /** After a choice in the open sheet, so that it shows the present value. */
  repintarFolha: () => void;
};

export type Botao = {
  id: string;
  ic: NomeDeIcone;
  nome: string;
  /** The app does the work by itself. */
  auto?: true;
  acao: (mesa: Comandos) => unknown;
};

type Familia = { nome: string; ic: NomeDeIcone; pecas: readonly Botao[] };

// biome-ignore format: one line a row
export const FAMILIAS: Record<IdDeFamilia, Familia> = {
  cortar: {
    nome: chave('Cortar'),
    ic: 'cortar',
    pecas: [
      { id: 'trecho', ic: 'trecho', nome: chave('Tirar trecho'), acao: funcao('tirar_trecho') },
      { id: 'dividir', ic: 'dividir', nome: chave('Dividir'), acao: funcao('cortar_clipe') },
      { id: 'velocidade', ic: 'velocidade', nome: chave('Velocidade'), acao: folha('velocidade') },
      { id: 'pausas', ic: 'corte', nome: chave('Tirar pausas'), auto: true, acao: (mesa) => mesa.rodarAuto('pausas') },
    ],
  },
  texto: {
    nome: chave('Texto'),
    ic: 'texto',
    pecas: [
      { id: 'legendas', ic: 'legendas', nome: chave('Legendas'), acao: folha('legendas') },
      { id: 'legendar', ic: 'texto', nome: chave('Legendar sozinho'), auto: true, acao: (mesa) => mesa.rodarAuto('legenda') },
      { id: 'titulo', ic: 'texto', nome: chave('Título'), acao: (mesa) => mesa.porTitulo() },
    ],
  },
  som: {
    nome: chave('Som'),
    ic: 'audio',
    pecas: [
      { id: 'musica', ic: 'audio', nome: chave('Música'), acao: folha('musica') },
      { id: 'volume', ic: 'onda', nome: chave('Volume da rede'), acao: folha('volume') },
    ],
  },
  imagem: {
    nome: chave('Imagem'),
    ic: 'looks',
    pecas: [
      { id: 'filtros', ic: 'looks', nome: chave('Filtros'), acao: folha('filtros') },
      { id: 'formato', ic: 'midia', nome: chave('Formato'), acao: folha('formato') },
    ],
  },
};

/** Runs a row of the function table; without that row the button does nothing. */
export function funcao(id: IdDeFuncao): () => unknown {
  return () => acaoDe(id)?.();
}

export function folha(qual: IdDeFolha): Botao['acao'] {
  return (mesa) => mesa.abrirFolha(qual);
}
