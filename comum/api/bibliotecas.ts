// The two libraries that the person fills with files of their own: fonts and colour tables.

import type { Bytes, RespostaOk } from '../api.ts';
import type { Fonte, Lut, Opcao } from './catalogo.ts';

export type RotasDasBibliotecas = {
  /** Another text after each change in the folders of the two. */
  'GET /api/bibliotecas': { resposta: { estado: string } };
  'GET /api/fontes': { resposta: { fontes: Fonte[]; pasta: string } };
  'POST /api/fontes': {
    corpo: PedidoDeBiblioteca;
    resposta: RespostaOk & { fonte?: Importado; fontes: Fonte[] };
  };
  'GET /api/fontes/abrir': { resposta: RespostaOk };
  /** By the font's id or name. */
  'GET /api/fonte-arquivo': { query: { id: string }; resposta: Bytes };
  /** Of the letters of a text, those that no font of this computer draws. */
  'GET /api/letras-ausentes': { query: { texto: string }; resposta: { faltam: string[] } };
  'GET /api/luts': { resposta: { luts: Lut[]; pasta: string } };
  'POST /api/luts': { corpo: PedidoDeBiblioteca; resposta: RespostaOk & { lut?: Importado; luts: Lut[] } };
  'GET /api/luts/abrir': { resposta: RespostaOk };
  /** This and the next answer raw floats, with the size of the grid in the header `X-Grade`. */
  'GET /api/lut': { query: { id: string }; resposta: Bytes };
  'GET /api/log-lut': { query: { perfil: string; exposicao?: number }; resposta: Bytes };
};

/** The path of a file to import, or the id of one to remove. */
export type PedidoDeBiblioteca = { caminho: string } | { remover: string };

/** The copy that the library keeps of an imported file. */
export type Importado = Opcao & { caminho: string };
