// Which clip the text screen works on. Words and flags are read again from the transcript store and from the
// clip before every paint and every action, so an undo or another project can't leave old ones behind.

import type { PalavraCronometrada } from '../../comum/projeto.ts';
import type { ClipeNaTrilha } from '../../comum/vinculos.ts';
import { APP } from '../app/estado.ts';
import { clipePorId } from '../app/projeto.ts';
import type { FalaDoClipe } from './corte.ts';
import type { Achado } from './regras.ts';

type Texto = {
  /** `pos` holds the indices of the track and of the clip in it. */
  escolhido: (ClipeNaTrilha & { pos: { t: number; c: number } }) | null;
  palavras: readonly PalavraCronometrada[];
  mantidas: readonly number[];
  /** Word indices, both included. */
  selecao: { de: number; ate: number } | null;
  /** Null while nothing is searched for. */
  achados: Achado[] | null;
  achadoAtual: number;
};

const SEM_PALAVRAS: readonly PalavraCronometrada[] = [];

export const TX: Texto = {
  escolhido: null,
  palavras: SEM_PALAVRAS,
  mantidas: [],
  selecao: null,
  achados: null,
  achadoAtual: 0,
};

export function clipesComAudio(): ClipeNaTrilha[] {
  return APP.projeto.trilhas
    .filter(({ tipo }) => tipo !== 'texto')
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
}

/** Chooses this clip, or none, with nothing selected or found. */
export function escolher(alvo: ClipeNaTrilha | null): void {
  esquecerMarcas();
  ligarAoClipe(alvo);
}

/** Finds the chosen clip in the open project, by its `_id` and then by its place and file, or lets it go. */
export function religarTexto(): void {
  if (!TX.escolhido) return;
  const { clipe, pos } = TX.escolhido;
  const trilha = APP.projeto.trilhas[pos.t];
  const noLugar = trilha?.clipes[pos.c];
  const candidatos = [clipePorId(clipe._id), noLugar && { trilha, clipe: noLugar }];
  ligarAoClipe(candidatos.find((candidato) => candidato?.clipe.caminho === clipe.caminho) ?? null);
}

/** What an action works on: the chosen clip as it is now. Null without a clip or without words. */
export function falaEscolhida(): (FalaDoClipe & ClipeNaTrilha) | null {
  religarTexto();
  const { escolhido, palavras, mantidas } = TX;
  if (!escolhido || !palavras.length) return null;
  return { ...escolhido, palavras, mantidas, comVoz: APP.transcricoes[escolhido.clipe.caminho]?.comVoz };
}

function ligarAoClipe(alvo: ClipeNaTrilha | null): void {
  const palavras = (alvo && APP.transcricoes[alvo.clipe.caminho]?.palavras) ?? SEM_PALAVRAS;
  if (palavras !== TX.palavras) esquecerMarcas();
  TX.escolhido = alvo && {
    ...alvo,
    pos: { t: APP.projeto.trilhas.indexOf(alvo.trilha), c: alvo.trilha.clipes.indexOf(alvo.clipe) },
  };
  TX.palavras = palavras;
  // Flags of another length were set on another transcript of the file.
  const guardadas = alvo?.clipe.textoCortado;
  const valem = Array.isArray(guardadas) && guardadas.length === palavras.length;
  TX.mantidas = palavras.map((_, i) => (valem && !guardadas[i] ? 0 : 1));
}

function esquecerMarcas(): void {
  TX.selecao = null;
  TX.achados = null;
}
