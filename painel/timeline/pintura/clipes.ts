// The clips of a video or audio track. Each reads as a summary of itself: what it shows, how it sounds,
// how long it lasts and what is applied to it.

import { encobertosNaTrilha } from '../../../comum/clipes.ts';
import { numero } from '../../../comum/numeros.ts';
import type { Clipe } from '../../../comum/projeto.ts';
import { temTransicao } from '../../../comum/transicoes.ts';
import { CORES, corDosClipes, pretoA, tomDeOnda } from '../cores.ts';
import { indiceEscolhido, TL } from '../estado.ts';
import { inicioVisual } from '../fechamento.ts';
import { type Caixa, caixaDoClipe, type Linha, vaosDoClipe } from '../geometria.ts';
import { pintarChaves } from './chaves.ts';
import { pintarFades, temFades } from './fades.ts';
import { ALTURA_DO_NOME, pintarNome, pintarSelos } from './nome.ts';
import { pintarOndas } from './onda.ts';
import {
  contornar,
  dentroDe,
  emPixels,
  foraDaTela,
  type NaTela,
  type Pincel,
  preencher,
  preencherTodas,
} from './pincel.ts';
import { pintarTiras } from './tiras.ts';
import { pintarEnvelopeVelocidade } from './tracos.ts';
import { hachurar } from './vaos.ts';

type Posto = NaTela & {
  /** The box of the clip in view, before it was put on whole pixels. */
  exata: Caixa;
  principal: boolean;
  selecionado: boolean;
  /** The bands of the transitions that reach into the box: the clip's own, and those of clips under it. */
  transicoes: Caixa[];
  /** How many pixels from its start on another clip of the track hides. */
  escondido: number;
};

/** What all the clips of a track share. */
type Tintas = { cor: string; tom: string; soSom: boolean; opacidade: number };

/** A narrower clip goes without name, badges and round corners. */
const ESTREITO = 14;
const RAIO = 6;
/** Of what is not seen in the film: a hidden track, or a clip behind another one. */
const OPACIDADE_DO_ESCONDIDO = 0.35;
/** The black over the band in which a video clip shows its sound. */
const SOMBRA_DA_ONDA = 0.45;

export function pintarClipes(p: Pincel, linha: Linha): void {
  const { trilha } = linha;
  const cor = corDosClipes(trilha);
  const soSom = trilha.tipo === 'audio';
  const tom = tomDeOnda(cor, soSom ? 0 : SOMBRA_DA_ONDA);
  const tintas = { cor, tom, soSom, opacidade: trilha.oculta ? OPACIDADE_DO_ESCONDIDO : 1 };

  const postos = postosDe(linha);
  for (const lote of emLotes(postos)) {
    const { caixa, escondido } = lote[0]!;
    if (escondido) {
      const { x, w } = caixa;
      const apagadas = { ...tintas, opacidade: OPACIDADE_DO_ESCONDIDO };
      dentroDe(p, { ...caixa, w: escondido }, 0, () => pintarLote(p, lote, apagadas));
      dentroDe(p, { ...caixa, x: x + escondido, w: w - escondido }, 0, () => pintarLote(p, lote, tintas));
    } else pintarLote(p, lote, tintas);
    p.globalAlpha = 1;
    for (const { clipe, exata } of lote) pintarChaves(p, clipe, exata);
    contornar(p, lote);
  }
  // After all clips: where the next clip covers a ramp, its nodes still answer the pointer.
  for (const { clipe, exata } of postos) if (clipe.mostrarEnvVel) pintarEnvelopeVelocidade(p, clipe, exata);
}

function postosDe(linha: Linha): Posto[] {
  const { id, clipes } = linha.trilha;
  const oPrincipal = indiceEscolhido(linha.trilha);
  // Sounds that lie over each other are all heard.
  const encobertos = linha.trilha.tipo === 'video' ? encobertosNaTrilha(linha.trilha) : [];
  const escondidos = new Map(encobertos.map(({ clipe, ate }) => [clipe, ate - clipe.inicio]));
  const varios = new Set(TL.selecaoMultipla.filter((um) => um.trilha === id).map((um) => um.indice));
  const postos: Posto[] = [];
  let transicoes: Caixa[] = [];
  clipes.forEach((clipe, indice) => {
    const exata = caixaDoClipe(linha, clipe, inicioVisual(clipe));
    if (foraDaTela(exata)) return;
    const principal = indice === oPrincipal;
    const caixa = emPixels(exata);
    if (transicoes.length) transicoes = transicoes.filter(({ x, w }) => x + w > caixa.x);
    if (temTransicao(clipe)) transicoes = [...transicoes, faixaDaTransicao(clipe, caixa)];
    postos.push({
      clipe,
      exata,
      caixa,
      transicoes,
      escondido: escondidos.has(clipe)
        ? Math.round(exata.x + escondidos.get(clipe)! * TL.escala) - caixa.x
        : 0,
      principal,
      selecionado: principal || varios.has(indice),
    });
  });
  // On top, as it is hit: of two takes that lie over each other, one sees which one Delete removes.
  return [...postos.filter(({ principal }) => !principal), ...postos.filter(({ principal }) => principal)];
}

/**
 * Narrow clips come by the hundred, and a canvas charges by the call: those that follow one another without
 * overlapping are painted together, layer by layer. A wide clip is a batch of its own, and so is one that is hidden.
 */
function emLotes(postos: readonly Posto[]): Posto[][] {
  const lotes: Posto[][] = [];
  postos.forEach((posto, i) => {
    const anterior = postos[i - 1];
    const aSeguir = anterior && !ehSo(anterior) && anterior.exata.x + anterior.exata.w < posto.exata.x + 1;
    if (aSeguir && !ehSo(posto)) lotes.at(-1)!.push(posto);
    else lotes.push([posto]);
  });
  return lotes;
}

const ehLargo = ({ exata }: Posto): boolean => exata.w >= ESTREITO;
const ehSo = (posto: Posto): boolean => ehLargo(posto) || posto.escondido > 0;

function pintarLote(p: Pincel, lote: readonly Posto[], tintas: Tintas): void {
  p.globalAlpha = tintas.opacidade;
  if (ehLargo(lote[0]!)) pintarLargo(p, lote[0]!, tintas);
  else pintarEstreitos(p, lote, tintas);
}

function pintarLargo(p: Pincel, posto: Posto, tintas: Tintas): void {
  const { clipe, caixa } = posto;
  dentroDe(p, { ...caixa, x: caixa.x + 0.5, w: caixa.w - 1 }, RAIO, () => {
    pintarConteudo(p, [posto], tintas);
    pintarAplicado(p, posto);
    pintarNome(p, clipe, caixa);
    pintarSelos(p, clipe, caixa);
  });
}

function pintarEstreitos(p: Pincel, lote: readonly Posto[], tintas: Tintas): void {
  pintarConteudo(p, lote, tintas);
  for (const posto of lote)
    if (temAplicado(posto)) dentroDe(p, posto.caixa, 0, () => pintarAplicado(p, posto));
}

/** Colour, pictures and sound. A muted video shows none: its sound may stand on a track of its own. */
function pintarConteudo(p: Pincel, lote: readonly Posto[], { cor, tom, soSom }: Tintas): void {
  preencherTodas(p, lote, cor);
  if (soSom) {
    pintarOndas(p, lote, tom);
    return;
  }
  const [tiras, faixas]: [NaTela[], NaTela[]] = [[], []];
  for (const { clipe, caixa } of lote) {
    const { x, y, w, h } = caixa;
    const daOnda = !clipe.mudo && h > 60 ? Math.round(h * 0.34) : 0;
    tiras.push({ clipe, caixa: { x, y, w, h: h - daOnda } });
    if (daOnda) faixas.push({ clipe, caixa: { x, y: y + h - daOnda, w, h: daOnda } });
  }
  pintarTiras(p, tiras);
  preencherTodas(p, faixas, pretoA(SOMBRA_DA_ONDA));
  pintarOndas(p, faixas, tom);
}

function faixaDaTransicao({ transicaoDuracao }: Clipe, { x, y, w, h }: Caixa): Caixa {
  const largura = Math.min(w, numero(transicaoDuracao) * TL.escala);
  return { x: x + w - largura, y, w: largura, h };
}

const temAplicado = ({ clipe, transicoes }: Posto): boolean =>
  temFades(clipe) || transicoes.length > 0 || Boolean(clipe._silencios);

/** Fades, transitions and the pauses, which are all lit on the main selection. */
function pintarAplicado(p: Pincel, { clipe, exata, caixa, principal, transicoes }: Posto): void {
  const { y, h } = caixa;
  pintarFades(p, clipe, caixa);
  for (const faixa of transicoes) preencher(p, faixa, CORES.transicao);
  for (const { x0, x1, inicio } of vaosDoClipe(clipe, exata.x, exata.w)) {
    const apontado = TL.sobreVao?.clipe === clipe && TL.sobreVao.inicio === inicio;
    hachurar(p, { x: x0, y, w: x1 - x0, h: h - ALTURA_DO_NOME }, principal || apontado);
  }
}
