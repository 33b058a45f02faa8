// What the page knows about the file and the draft of a project, from the moment it is put in place. Work
// on the disk holds on to the session that it began in, so a late answer never touches the next project.

import type { Projeto } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { instantaneo, novoId } from '../app/projeto.ts';
import { nomeNoDisco, semFinal } from './conteudo.ts';

/** A project at one moment: `texto` is its JSON, and `salvo` the JSON that last went to its file. */
export type Retrato = {
  texto: string;
  nome: string;
  arquivo: string;
  salvo: string;
  /** The person started over with another film: the file still holds the one before, which stays there. */
  deOutroFilme: boolean;
  /** The person called it otherwise than its file: it waits for one of its own, and the old one stays as it is. */
  renomeado: boolean;
};

export type Sessao = {
  /** Stands in its drafts, and tells them from those of another window or an earlier day. */
  autor: string;
  /** The keys under which it has a draft. */
  rascunhos: Set<string>;
  /** What its draft last held, and since when. Null before the first one. */
  noRascunho: { texto: string; desde: number } | null;
  /** The fingerprint of the file that the page's project grew from; null when nobody knows. */
  base: string | null;
  /** As `nomeNoDisco` has them: the name of its file, and what the film was called there. Agents name the two apart. */
  nomes: Set<string>;
  /** What the file held when the project came to it, with its fingerprint: edits are saved into it unasked. */
  chegada: { texto: string; base: string } | null;
  /** When the file disappeared, perhaps with its disk, and its fingerprint then. Null while it never has. */
  sumida: { quando: number; digital: string | null } | null;
  /** The engine's version of that file, which is all that a write may replace; null without a file. */
  versao: string | null;
  /** The file's time when it was last compared; null when it must be read again. */
  mtime: number | null;
  /** Somebody else's change met unsaved edits: only the person may write over it. */
  retida: boolean;
  /** The field of a caption that somebody else's change would take away: the change waits while the person writes there. */
  esperaPor: Element | null;
  /** Counts up at the start and at the end of each write, so it is odd during one. */
  escritas: number;
  /** How the project was left when another took its place. */
  deixada: Retrato | null;
};

let aberta: Sessao | null = null;
let arquivoComum = '';

export function sessaoAberta(): Sessao {
  aberta ??= {
    autor: novoId('s', new Set()),
    rascunhos: new Set(),
    noRascunho: null,
    base: null,
    nomes: new Set(nomesDe(APP.arquivoProjeto, APP.projeto.nome)),
    chegada: null,
    sumida: null,
    versao: null,
    mtime: null,
    retida: false,
    esperaPor: null,
    escritas: 0,
    deixada: null,
  };
  return aberta;
}

export function fecharSessao(): void {
  const sessao = sessaoAberta();
  sessao.deixada = retratar(sessao);
  aberta = null;
}

export function retratar({ deixada, nomes }: Sessao): Retrato {
  if (deixada) return deixada;
  const { projeto, arquivoProjeto, salvoNoDisco } = APP;
  return {
    texto: instantaneo(),
    nome: projeto.nome,
    arquivo: arquivoProjeto,
    salvo: salvoNoDisco,
    deOutroFilme: arquivoProjeto !== '' && projeto._arquivoAnterior === arquivoProjeto,
    renomeado: arquivoProjeto !== '' && !nomes.has(nomeNoDisco(projeto.nome)),
  };
}

export function arquivoDa({ deixada }: Sessao): string {
  return deixada?.arquivo ?? APP.arquivoProjeto;
}

/** Whether another program works on this file for the person, who wants its changes and their own. */
export function editadoJunto(arquivo: string): boolean {
  return arquivo !== '' && arquivo === arquivoComum;
}

/** An empty text ends it. */
export function definirArquivoComum(arquivo: string): void {
  arquivoComum = arquivo;
}

/** Notes that the file holds this text of the project. */
export function anotarSalvo(sessao: Sessao, arquivo: string, texto: string, base: string): void {
  const chegou = arquivo !== arquivoDa(sessao);
  if (chegou) sessao.sumida = null;
  if (texto && (chegou || !sessao.chegada)) sessao.chegada = { texto, base };
  if (texto) {
    const { nome }: Projeto = JSON.parse(texto);
    sessao.nomes = new Set([...(chegou ? [] : sessao.nomes), ...nomesDe(arquivo, nome)]);
  }
  sessao.base = base;
  sessao.retida = false;
  if (sessao.deixada) {
    sessao.deixada = { ...sessao.deixada, arquivo, salvo: texto, deOutroFilme: false, renomeado: false };
  } else {
    APP.arquivoProjeto = arquivo;
    APP.salvoNoDisco = texto;
  }
}

function nomesDe(arquivo: string, nome: string): string[] {
  return [semFinal(arquivo), nome].map(nomeNoDisco);
}

/**
 * Whoever takes all pictures out is about to begin another film, and the file of the one before would be left without any.
 * It is only emptied at the person's word, or for an agent that works on it too.
 */
export function soFoiEsvaziado({ texto, salvo, arquivo }: Retrato): boolean {
  return salvo !== '' && !editadoJunto(arquivo) && !temImagens(texto) && temImagens(salvo);
}

function temImagens(texto: string): boolean {
  const { trilhas }: Projeto = JSON.parse(texto);
  return trilhas.some(({ tipo, clipes }) => tipo === 'video' && clipes.length > 0);
}
