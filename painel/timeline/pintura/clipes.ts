// The clips of a video or audio track. Each reads as a summary of itself: what it shows, how it sounds,
// how long it lasts and what is applied to it.

import { numero } from '../../../comum/numeros.ts';
import type { Clipe } from '../../../comum/projeto.ts';
import { CORES, corDosClipes, pretoA, tomDeOnda } from '../cores.ts';
import { TL } from '../estado.ts';
import { inicioVisual } from '../fechamento.ts';
import { type Caixa, caixaDoClipe, type Linha, vaosDoClipe } from '../geometria.ts';
import { pintarChaves } from './chaves.ts';
import { pintarFades } from './fades.ts';
import { ALTURA_DO_NOME, pintarNome, pintarSelos } from './nome.ts';
import { pintarOnda } from './onda.ts';
import { contornar, dentroDe, emPixels, foraDaTela, type Pincel, preencher } from './pincel.ts';
import { pintarTiras } from './tiras.ts';
import { hachurar } from './vaos.ts';

/** What all the clips of a track share. */
type Tintas = { cor: string; tom: string; soSom: boolean; opacidade: number };

/** A narrower clip goes without name, badges and round corners. */
const ESTREITO = 14;
const RAIO = 6;
/** The black over the band in which a video clip shows its sound. */
const SOMBRA_DA_ONDA = 0.45;

export function pintarClipes(p: Pincel, linha: Linha): void {
  const { trilha } = linha;
  const cor = corDosClipes(trilha);
  const soSom = trilha.tipo === 'audio';
  const tom = tomDeOnda(cor, soSom ? 0 : SOMBRA_DA_ONDA);
  const tintas = { cor, tom, soSom, opacidade: trilha.oculta ? 0.35 : 1 };
  const principal = TL.selecao?.tipo === 'clipe' && TL.selecao.trilha === trilha.id ? TL.selecao.indice : -1;
  const varios = new Set(TL.selecaoMultipla.filter((um) => um.trilha === trilha.id).map((um) => um.indice));

  trilha.clipes.forEach((clipe, indice) => {
    const exata = caixaDoClipe(linha, clipe, inicioVisual(clipe));
    if (foraDaTela(exata)) return;
    const caixa = emPixels(exata);
    const corpo = () => {
      pintarConteudo(p, clipe, caixa, tintas);
      pintarAplicado(p, clipe, exata, indice === principal);
    };

    p.globalAlpha = tintas.opacidade;
    if (exata.w >= ESTREITO)
      dentroDe(p, { ...caixa, x: caixa.x + 0.5, w: caixa.w - 1 }, RAIO, () => {
        corpo();
        pintarNome(p, clipe, caixa);
        pintarSelos(p, clipe, caixa);
      });
    else dentroDe(p, caixa, 0, corpo);
    p.globalAlpha = 1;
    pintarChaves(p, clipe, exata);
    contornar(p, caixa, indice === principal || varios.has(indice));
  });
}

/** Colour, pictures and sound. A muted video shows none: its sound may stand on a track of its own. */
function pintarConteudo(p: Pincel, clipe: Clipe, caixa: Caixa, { cor, tom, soSom }: Tintas): void {
  preencher(p, caixa, cor);
  if (soSom) {
    pintarOnda(p, clipe, caixa, tom);
    return;
  }
  const { x, y, w, h } = caixa;
  const alturaDaOnda = !clipe.mudo && h > 60 ? Math.round(h * 0.34) : 0;
  pintarTiras(p, clipe, { x, y, w, h: h - alturaDaOnda });
  if (!alturaDaOnda) return;
  const faixa = { x, y: y + h - alturaDaOnda, w, h: alturaDaOnda };
  preencher(p, faixa, pretoA(SOMBRA_DA_ONDA));
  pintarOnda(p, clipe, faixa, tom);
}

/** Fades, the outgoing transition and the pauses; all of these are lit on the one selected clip. */
function pintarAplicado(p: Pincel, clipe: Clipe, caixa: Caixa, selecionado: boolean): void {
  const { x, y, w, h } = caixa;
  pintarFades(p, clipe, caixa);
  if (clipe.transicao && clipe.transicao !== 'corte') {
    const largura = Math.min(w, numero(clipe.transicaoDuracao) * TL.escala);
    preencher(p, { x: x + w - largura, y, w: largura, h }, CORES.transicao);
  }
  for (const { x0, x1, inicio } of vaosDoClipe(clipe, x, w)) {
    const apontado = TL.sobreVao?.clipe === clipe && TL.sobreVao.inicio === inicio;
    hachurar(p, { x: x0, y, w: x1 - x0, h: h - ALTURA_DO_NOME }, selecionado || apontado);
  }
}
