// Which clip the text screen works on, and what is struck in its file. Words and strikes are read again from the transcript
// store and from the project before every paint and every action, so an undo or another project can't leave old ones behind.

import { type ClipeNaTrilha, criarGravadosJuntos, somDosOutros, unidos } from '../../comum/clipes.ts';
import { clipeSoa, trilhaSoa } from '../../comum/ouvidos.ts';
import type { Achado } from '../../comum/palavras.ts';
import type { Clipe, PalavraCronometrada, Trecho, Trilha } from '../../comum/projeto.ts';
import { marcasDe } from '../../comum/riscos.ts';
import { APP } from '../app/estado.ts';
import { clipePorId } from '../app/projeto.ts';
import { sonsMedidos } from '../edicao/sons-ao-lado.ts';
import { type FalaNaTrilha, palavrasTocadas } from './corte.ts';

/** The first of its clips is the one that was asked for. */
export type FalaAberta = FalaNaTrilha & ClipeNaTrilha;

type Texto = {
  /** `pos` holds the indices of the track and of the clip in it. */
  escolhido: (ClipeNaTrilha & { pos: { t: number; c: number } }) | null;
  palavras: readonly PalavraCronometrada[];
  mantidas: readonly number[];
  /** Whether the film plays the word at all. */
  tocadas: readonly boolean[];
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
  tocadas: [],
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

/**
 * What an action works on: the chosen clip's talk as it is now; null without a clip or without words. The clip is found in
 * the open project by its `_id` and then by its place and file, or let go.
 */
export function falaEscolhida(): FalaAberta | null {
  if (!TX.escolhido) return null;
  const { clipe, pos } = TX.escolhido;
  const trilha = APP.projeto.trilhas[pos.t];
  const noLugar = trilha?.clipes[pos.c];
  const candidatos = [clipePorId(clipe._id), noLugar && { trilha, clipe: noLugar }];
  return ligarAoClipe(candidatos.find((candidato) => candidato?.clipe.caminho === clipe.caminho) ?? null);
}

/** What "Aplicar ao corte" cuts: the chosen talk, which comes first, and all others in which words are struck. */
export function falasDoCorte(): FalaAberta[] {
  const escolhida = falaEscolhida();
  return [...(escolhida ? [escolhida] : []), ...falasRiscadas(escolhida?.clipes)];
}

/** The clips of all these talks. */
export function lugaresDasFalas(): ClipeNaTrilha[] {
  return falasDoCorte().flatMap(({ trilha, clipes }) => clipes.map((clipe) => ({ trilha, clipe })));
}

/** Those whose words are known, without the talk of these clips. */
export function falasRiscadas(menos: readonly Clipe[] = []): FalaAberta[] {
  const vistos = new Set(menos);
  return clipesRiscados().flatMap((lugar) => {
    const fala = vistos.has(lugar.clipe) ? null : falaDe(lugar);
    for (const clipe of fala?.clipes ?? []) vistos.add(clipe);
    return fala ?? [];
  });
}

export function clipesRiscados(): ClipeNaTrilha[] {
  return clipesComAudio().filter(({ clipe }) => clipe.textoCortado);
}

/** A cut talk is many clips: what is struck in one of them is struck in all that play the file on that track. */
function falaDe({ trilha, clipe }: ClipeNaTrilha): FalaAberta | null {
  const lida = APP.transcricoes[clipe.caminho];
  if (!lida?.palavras.length) return null;
  const demais = trilha.clipes.filter((um) => um !== clipe && um.caminho === clipe.caminho);
  const [clipes, { palavras, comVoz }] = [[clipe, ...demais], lida];
  const outros = outrosNaFala(trilha, clipes);
  const soa = trilha.tipo === 'video' ? sonsMedidos().get(clipe.caminho) : undefined;
  return { trilha, clipe, clipes, palavras, comVoz, outros, soa, mantidas: marcasDe(clipes, palavras) };
}

/** A chapter that was moved to another track is still in the film. */
function queSoamAlhures({ trilha: desta, clipe: { caminho } }: FalaAberta): Clipe[] {
  const { trilhas } = APP.projeto;
  return clipesComAudio()
    .filter(({ trilha, clipe }) => trilha !== desta && clipe.caminho === caminho)
    .filter(({ trilha, clipe }) => trilhaSoa(trilha, trilhas) && clipeSoa(clipe))
    .map(({ clipe }) => clipe);
}

function outrosNaFala(trilha: Trilha, clipes: readonly Clipe[]): Trecho[] {
  const comSom = sonsMedidos();
  const gravadosCom = criarGravadosJuntos(APP.projeto, comSom);
  return unidos(clipes.flatMap((clipe) => somDosOutros(clipe, gravadosCom({ trilha, clipe }), comSom)));
}

function ligarAoClipe(alvo: ClipeNaTrilha | null): FalaAberta | null {
  const fala = alvo && falaDe(alvo);
  const palavras = fala?.palavras ?? SEM_PALAVRAS;
  if (palavras !== TX.palavras) esquecerMarcas();
  TX.escolhido = alvo && {
    ...alvo,
    pos: { t: APP.projeto.trilhas.indexOf(alvo.trilha), c: alvo.trilha.clipes.indexOf(alvo.clipe) },
  };
  TX.palavras = palavras;
  TX.mantidas = fala?.mantidas ?? [];
  TX.tocadas = fala ? palavrasTocadas({ ...fala, clipes: [...fala.clipes, ...queSoamAlhures(fala)] }) : [];
  return fala;
}

function esquecerMarcas(): void {
  TX.selecao = null;
  TX.achados = null;
}
