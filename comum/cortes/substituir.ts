// Somebody replaces a shot by laying the new one over it, on the same track, and taking the old one out.

import { acabarCom, acompanharFilme, ehLegenda, porEm } from '../cartelas.ts';
import { type ClipeNaTrilha, levarVinculado, vinculadosA } from '../clipes.ts';
import { tirarCrossfade } from '../crossfades.ts';
import { A_OLHO, FRESTA } from '../limites.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, emComum, fimDaImagem, fimDoClipe, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { porPassagem, sobreposicao, temTransicao } from '../transicoes.ts';
import { durarComoAntes, durarMais } from './durar-mais.ts';
import { PONTA, QUASE } from './folgas.ts';
import { coisasDoFilme, notarLacos, passarPara, planosDe } from './lacos.ts';
import { papelNoFilme } from './papel.ts';
import { puxarDesde } from './puxar.ts';
import { vizinhosDe } from './so-dele.ts';

/**
 * The clip that has taken the place of this one, and has none of its own in the film: it is the only one that begins over it, or
 * covers more than half of it. How long a dropped file plays says nothing, and several were laid over the clip:
 *
 *     | a | antigo     | b |          | a | antigo     | b |
 *            |  novo  |                    |um|  |dois|
 */
export function substitutoDe(
  { trilha, clipe }: ClipeNaTrilha,
  saem: readonly ClipeNaTrilha[],
): Clipe | undefined {
  if (trilha.tipo !== 'video') return undefined;
  const comum = (um: Clipe): number => emComum(trechoDoClipe(um), trechoDoClipe(clipe));
  const porCima = trilha.clipes.filter(
    (um) =>
      !saem.some((sai) => sai.clipe === um) &&
      comum(um) > 0 &&
      !emendadosDeProposito(um, clipe) &&
      !emendadosDeProposito(clipe, um) &&
      !temLugar(trilha, um, clipe),
  );
  const comecam = porCima.filter(
    ({ inicio }) => clipe.inicio < inicio + QUASE && inicio < fimDoClipe(clipe) - PONTA,
  );
  return comecam.length === 1 ? comecam[0] : porCima.find((um) => comum(um) > duracaoNaTimeline(clipe) / 2);
}

/**
 * `tirar` takes `antigo` out, and moves no other clip. What lay over it, such as a title, stays:
 *
 *     | a | antigo | b |          | a |  novo   | b |
 *          |  novo   |      ->
 */
export function trocarPor(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe: antigo }: ClipeNaTrilha,
  novo: Clipe,
  tirar: () => void,
): void {
  const { seguinte } = aoLado(trilha, antigo, novo);
  const anterior = [antigo, novo].find((um) => seguinte && emendadosDeProposito(um, seguinte));
  const acabavam = Math.max(fimDoClipe(antigo), fimDoClipe(novo));
  let vao =
    seguinte && (anterior ? seguinte.inicio - fimDoClipe(anterior) : Math.max(0, seguinte.inicio - acabavam));
  const durava = antigo._duraMais !== undefined;
  durarComoAntes(antigo, seguinte);
  const titulos = projeto.trilhas
    .flatMap(({ textos, trancada }) => (trancada ? [] : textos))
    .filter((cartela) => !ehLegenda(cartela))
    .map((titulo) => ({ titulo, inicio: titulo.inicio, fim: titulo.fim }));
  const acabava = fimDaImagem(projeto);
  const chegou = new Set([novo, ...vinculadosA(projeto, [novo]).map(({ clipe }) => clipe)]);
  const eram = trilha.clipes.filter((um) => um !== novo);
  const coisas = coisasDoFilme(projeto, planosDe({ tipo: 'video', clipes: eram }), { fora: chegou });
  tirar();
  const antes = { ...novo };
  const levarLegendas = acompanharFilme(projeto, { falada: trilha, quais: ehLegenda });
  novo.inicio = antigo.inicio;
  // What is said over the later shots would otherwise come before them, or behind.
  if (tempoParado(novo)) novo.congelar = duracaoNaTimeline(antigo);
  for (const { clipe } of vinculadosA(projeto, [novo])) levarVinculado(clipe, novo, antes);
  trilha.clipes.sort(porInicio);
  levarLegendas();
  const acaba = fimDaImagem(projeto);
  for (const { titulo, inicio, fim } of titulos) {
    if (titulo.inicio !== inicio || titulo.fim !== fim) porEm(titulo, inicio, fim);
    if (acaba < fim && fim <= acabava) acabarCom(titulo, acaba);
  }
  notarLacos(passarPara(coisas, antigo, novo), trilha.clipes);
  if (!seguinte || papelNoFilme(projeto, { trilha, clipe: novo }) !== 'filme') return;
  porPassagem(novo, anterior ?? novo);
  novo.transicaoDuracao = (anterior ?? novo).transicaoDuracao;
  // It was set while the two lay over each other.
  if (vao! > -FRESTA) tirarCrossfade(novo);
  const { transicaoDuracao: comum } = novo;
  if (durava && temTransicao(novo) && durarMais(projeto, novo, comum)) vao = -comum;
  puxarDesde(projeto, { trilha, clipe: seguinte }, seguinte.inicio - fimDoClipe(novo) - vao!);
}

/** Whether it has a place of its own in the film, there or beside `tirado`: any overlap makes a transition. */
function temLugar(trilha: Trilha, clipe: Clipe, tirado: Clipe): boolean {
  const { anterior, seguinte } = aoLado(trilha, clipe, tirado);
  const [inicio, fim] = [clipe.inicio - tirado.inicio, fimDoClipe(clipe) - fimDoClipe(tirado)];
  // Nobody lays a clip over the beginning of another one but to hide it.
  if (Math.abs(inicio) < A_OLHO) return false;
  const comeca = anterior ? emendados(anterior, clipe) : inicio < FRESTA;
  if (comeca && (!seguinte || emendados(clipe, seguinte))) return true;
  const antes = inicio < 0 && fim < 0 && !(anterior && escondem(anterior, clipe));
  const depois =
    inicio > 0 && fim > 0 && !escondem(tirado, clipe) && !(seguinte && escondem(clipe, seguinte));
  const comum = emComum(trechoDoClipe(clipe), trechoDoClipe(tirado));
  return (antes || depois) && comum < duracaoNaTimeline(clipe) / 2;
}

function aoLado(
  trilha: Trilha,
  clipe: Clipe,
  sem: Clipe,
): { anterior: Clipe | undefined; seguinte: Clipe | undefined } {
  const { antes, depois } = vizinhosDe(trilha, clipe);
  const [anteriores, seguintes] = [antes, depois].map((uns) =>
    uns.filter((um) => um !== sem).sort(porInicio),
  );
  return { anterior: anteriores!.at(-1), seguinte: seguintes![0] };
}

function emendados(a: Clipe, b: Clipe): boolean {
  return sobreposicao(a, b) > -FRESTA && !escondem(a, b);
}

/** Not by a transition that nobody has chosen. */
function emendadosDeProposito(a: Clipe, b: Clipe): boolean {
  return emendados(a, b) && (!a._crossfadeAuto || sobreposicao(a, b) < FRESTA);
}

/** Whether they share more than a transition shows, which may have been taken off since. */
function escondem(a: Clipe, b: Clipe): boolean {
  return sobreposicao(a, b) > Math.max(PONTA, a.transicaoDuracao) + FRESTA;
}
