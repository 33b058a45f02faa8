// What lies under a point of the canvas. Press, hover, double click and menu all ask `zonaEm`, so the
// pointer's shape always promises the gesture that a press there starts.

import { limitar } from '../../comum/numeros.ts';
import { type Cartela, type Chave, type Clipe, fimDoClipe, type Trilha } from '../../comum/projeto.ts';
import {
  type Alvo,
  type AlvoDeClipe,
  type AlvoDeItem,
  type Destino,
  indiceEscolhido,
  type Lado,
  TL,
} from './estado.ts';
import {
  alcasDeFade,
  alturaTotalTrilhas,
  caixaDoClipe,
  chavesAVista,
  faixaDosClipes,
  type Linha,
  linhas,
  px,
  topoDaVisao,
  topoDe,
  xDaChave,
  yDasChaves,
} from './geometria.ts';
import { TELA } from './medidas.ts';
import { type AlvoDeRampa, type AlvoDeVolume, pontoEnvelopeEm, pontoVelocidadeEm } from './tracos.ts';

export type LadoDoFade = 'entrada' | 'saida';

export type AlvoDeChave = { clipe: Clipe; chave: Chave; trilha: Trilha };

/** `alvo` is the track and item seen at the point: none where the ruler or the overview strip cover them. */
export type Zona =
  | { tipo: 'regua'; alvo: null }
  | { tipo: 'visao'; alvo: null }
  | { tipo: 'divisa'; alvo: Alvo | null; trilha: Trilha }
  | ({ tipo: 'chave'; alvo: Alvo | null } & AlvoDeChave)
  | ZonaDeLinha
  | ZonaDeItem
  | { tipo: 'vazio'; alvo: Alvo | null };

/** A pull up or down bends the line. One sideways does so too, unless it is meant for the item under it, `deLado`. */
export type ZonaDeLinha = { alvo: Alvo | null; deLado: ZonaDeItem | null } & (
  | ({ tipo: 'rampa' } & AlvoDeRampa)
  | ({ tipo: 'volume' } & AlvoDeVolume)
);

export type ZonaDeItem =
  | { tipo: 'fade'; alvo: AlvoDeClipe; qual: LadoDoFade }
  | { tipo: 'alca'; alvo: AlvoDeItem; lado: Lado }
  | { tipo: 'corpo'; alvo: AlvoDeItem };

// How near counts, in pixels.
const FOLGA_DIVISA = 4;
const FOLGA_CHAVE = 10;
const CHAVE_FORA_DA_CAIXA = 8;
const FOLGA_FADE = 12;
const FAIXA_DO_FADE = 14;
const FOLGA_TRILHA_NOVA = 6;
const ALCA_MIN = 3;
const ALCA_MAX = 11;

/** The first that applies. `semDivisas` is for presses that can't resize a track and go to what lies under. */
export function zonaEm(x: number, y: number, { semDivisas = false } = {}): Zona {
  if (y < TL.alturaRegua) return { tipo: 'regua', alvo: null };
  const naVisao = y > topoDaVisao();
  const alvo = naVisao ? null : alvoEm(x, y);
  const acima = semDivisas ? undefined : linhas()[divisaEm(y)];
  if (acima) return { tipo: 'divisa', alvo, trilha: acima.trilha };
  if (naVisao) return { tipo: 'visao', alvo: null };
  const chave = chaveEm(x, y);
  if (chave) return { tipo: 'chave', alvo, ...chave };
  const noItem = alvo && alvo.tipo !== 'vazio' ? zonaDoItem(alvo, x, y) : null;
  const rampa = pontoVelocidadeEm(x, y);
  if (rampa) return { tipo: 'rampa', alvo, ...rampa, deLado: soDoItem(rampa, noItem) };
  const volume = pontoEnvelopeEm(x, y);
  if (volume) return { tipo: 'volume', alvo, ...volume, deLado: soDoItem(volume, noItem) };
  return noItem ?? { tipo: 'vazio', alvo };
}

/**
 * What a pull sideways on a line does to the item under it. A point of the line is moved instead, but for the outermost ones on
 * an item's edge, by which that could not be trimmed.
 */
function soDoItem({ k, pontos }: AlvoDeVolume, noItem: ZonaDeItem | null): ZonaDeItem | null {
  if (noItem?.alvo.trilha.trancada) return null;
  const naPonta = k === 0 || k === pontos.length - 1;
  return k < 0 || (naPonta && noItem?.tipo === 'alca') ? noItem : null;
}

/** Where a pointer or wheel event happened, counted from the canvas's corner. */
export function pontoDe({ clientX, clientY }: MouseEvent): { x: number; y: number } {
  const { left = 0, top = 0 } = TELA.canvas?.getBoundingClientRect() ?? {};
  return { x: clientX - left, y: clientY - top };
}

/**
 * Where items overlap or touch, the one painted on top is hit: the selected clip, or else the last of the list. Through the
 * cards the outline of the selected one is seen, so its edges are hit first.
 */
function alvoEm(x: number, y: number): Alvo | null {
  const linha = linhaEm(y);
  if (!linha) return null;
  const { trilha, iTrilha } = linha;
  if (trilha.tipo === 'texto') {
    const escolhida = ultimoEm(trilha.textos, ({ fim }) => fim, x, indiceEscolhido(trilha));
    const achado =
      escolhida && alcaEm(escolhida, x) ? escolhida : ultimoEm(trilha.textos, ({ fim }) => fim, x);
    if (achado) return { tipo: 'texto', trilha, iTrilha, ...achado };
  } else {
    const achado =
      ultimoEm(trilha.clipes, fimDoClipe, x, indiceEscolhido(trilha)) ??
      ultimoEm(trilha.clipes, fimDoClipe, x);
    if (achado) return { tipo: 'clipe', trilha, iTrilha, ...achado };
  }
  return { tipo: 'vazio', trilha, iTrilha };
}

/** The index of the track whose lower edge lies at `y`, or -1. */
function divisaEm(y: number): number {
  if (y < TL.alturaRegua) return -1;
  return linhas().findIndex(({ topo, altura }) => Math.abs(y - topo - altura) <= FOLGA_DIVISA);
}

function chaveEm(x: number, y: number): AlvoDeChave | null {
  for (const linha of linhas()) {
    const { trilha } = linha;
    const fileira = trilha.tipo === 'video' ? yDasChaves(faixaDosClipes(linha)) : null;
    if (fileira === null || Math.abs(y - fileira) > FOLGA_CHAVE) continue;
    for (const clipe of trilha.clipes.filter(({ chaves }) => chaves)) {
      const caixa = caixaDoClipe(linha, clipe);
      if (x < caixa.x - CHAVE_FORA_DA_CAIXA || x > caixa.x + caixa.w + CHAVE_FORA_DA_CAIXA) continue;
      const chaves = chavesAVista(clipe);
      const chave = chaves.find((uma) => Math.abs(xDaChave(caixa, uma, chaves) - x) <= FOLGA_CHAVE);
      if (chave) return { clipe, chave, trilha };
    }
  }
  return null;
}

/** Where an item of `trilhaOrigem` lands when it is let go at `y`. */
export function ondeSolta(y: number, trilhaOrigem: Trilha): Destino {
  const topo = topoDe(0);
  if (y < topo + FOLGA_TRILHA_NOVA) return { nova: true, onde: 'acima' };
  if (y > topo + alturaTotalTrilhas() + FOLGA_TRILHA_NOVA) return { nova: true, onde: 'abaixo' };
  return { nova: false, trilha: linhaEm(y)?.trilha ?? trilhaOrigem };
}

function zonaDoItem(alvo: AlvoDeItem, x: number, y: number): ZonaDeItem {
  const linha = linhaEm(y);
  if (linha && alvo.tipo === 'clipe') {
    const caixa = caixaDoClipe(linha, alvo.item);
    const alcas = alcasDeFade(alvo.item, caixa);
    const qual = (['entrada', 'saida'] as const).find((lado) => Math.abs(x - alcas[lado]) < FOLGA_FADE);
    if (qual && y - caixa.y < FAIXA_DO_FADE) return { tipo: 'fade', alvo, qual };
  }
  const lado = alcaEm(alvo, x);
  return lado ? { tipo: 'alca', alvo, lado } : { tipo: 'corpo', alvo };
}

function alcaEm({ x0, x1 }: Pick<AlvoDeItem, 'x0' | 'x1'>, x: number): Lado | null {
  // A quarter at most, so that a short item keeps a middle to be moved by.
  const alca = limitar((x1 - x0) / 4, ALCA_MIN, ALCA_MAX);
  if (x - x0 < alca) return 'esq';
  return x1 - x < alca ? 'dir' : null;
}

function linhaEm(y: number): Linha | undefined {
  return linhas().find(({ topo, altura }) => y >= topo && y < topo + altura);
}

function ultimoEm<Item extends Clipe | Cartela>(
  itens: Item[],
  fimDe: (item: Item) => number,
  x: number,
  so?: number,
) {
  const indice = itens.findLastIndex(
    (item, i) => (so === undefined || i === so) && px(item.inicio) <= x && x <= px(fimDe(item)),
  );
  const item = itens[indice];
  return item && { indice, item, x0: px(item.inicio), x1: px(fimDe(item)) };
}
