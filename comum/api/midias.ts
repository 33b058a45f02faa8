// Media files as the page needs to know them: what they are, which a folder holds, what became of an upload.

import type { Bytes, RespostaErro, RespostaOk } from '../api.ts';

export type RotasDasMidias = {
  'GET /api/pastas': { resposta: RespostaPastas };
  'GET /api/listar': { query: { dir?: string; parcial?: 1 }; resposta: RespostaListar };
  'GET /api/sondar': { query: { f: string }; resposta: InfoDaMidia | RespostaErro };
  /** The same for every copy of a file, and another one once it was recorded anew. */
  'GET /api/conteudo': { query: { f: string }; resposta: { versao: string } };
  'GET /api/existe': { query: { f: string }; resposta: RespostaExiste };
  /** Shows the file in the system's own file browser. */
  'GET /api/revelar': { query: { f: string }; resposta: RespostaOk };
  'POST /api/importar': { query: { nome: string }; corpo: Bytes; resposta: RespostaImportar };
  'GET /api/video': { query: { f: string; v?: string }; resposta: Bytes };
  'GET /api/envelope': { query: { f: string }; resposta: Bytes };
  /** A picture belongs to one version of its file: `v` tells them apart for the browser. */
  'GET /api/thumb': { query: { f: string; v?: string }; resposta: Bytes };
  'GET /api/thumb-em': { query: { f: string; t: number | string; v?: string }; resposta: Bytes };
  'GET /api/thumb-arquivo': { query: { f: string }; resposta: Bytes };
};

export type RespostaPastas = { pastas: readonly string[] };

export type InfoDaMidia = {
  /** Pixels as displayed, after the file's rotation; 0 without a picture. */
  largura: number;
  altura: number;
  /** Degrees, with their sign. */
  rotacao: number;
  /** Seconds; 0 for a photo. */
  duracao: number;
  /** Seconds; only of a video whose sound outlasts its picture. */
  duracaoDoSom?: number;
  /** Bytes. */
  tamanho: number;
  temAudio: boolean;
  canais: number;
  /** Samples a second. */
  taxa: number;
  /** "mono", "stereo", "5.1"…; empty when the file doesn't tell. */
  arranjo: string;
  codecAudio: string | null;
  /** Photos and the cover of a song have one too. */
  codecVideo: string | null;
  transfer: string;
  primaries: string;
  /** Nothing to see, not even a cover. */
  soAudio: boolean;
};

export type RespostaExiste = { existe: boolean };

export type ItemPasta = { tipo: 'pasta'; nome: string; caminho: string };

/** Sounds and photos are called "video" too. While `sondando`, nothing but the name is known. */
export type ItemMidia = { tipo: 'video'; nome: string; caminho: string } & (InfoDaMidia | { sondando: true });

export type RespostaListar = {
  dir: string;
  /** The folder above; of a disk's root, itself. */
  pai: string;
  /** Folders first. */
  itens: (ItemPasta | ItemMidia)[];
  /** Whether the files of this folder may be used. */
  liberada: boolean;
  /** Why they may not. */
  aviso?: string;
  /** How many are `sondando`: asked again, the answer knows more. Only with `parcial=1`. */
  pendentes?: number;
};

export type RespostaImportar = RespostaOk & {
  caminho: string;
  nome: string;
  /** Nothing was stored: the same file had been received before. */
  jaExistia?: true;
} & Partial<InfoDaMidia>;

export type RecusaDeEntrada = RespostaErro & {
  codigo:
    | 'sem-espaco'
    | 'envio-interrompido'
    | 'arquivo-vazio'
    | 'arquivo-ilegivel'
    | 'foto-nova'
    | 'sonda-interrompida';
  /** Of a file that arrived whole, but can't be read. */
  nome?: string;
};
