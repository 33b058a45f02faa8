// Keeps texts apart in the frame: which cards are titles, where a title or captions go for which nobody has named a place,
// and where a title goes when captions come to stand over it.

import type { Retangulo } from '../legendas/disposicao.ts';
import { escritaComoTitulo, veioDeSrt } from '../legendas.ts';
import { LIMITES } from '../limites.ts';
import { arredondar } from '../numeros.ts';
import { porSegundo } from '../por-segundo.ts';
import { emComum, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Projeto } from '../projeto/tipos.ts';
import { ehLegenda } from './dono.ts';
import { lidasCom } from './na-trilha.ts';

/** The part of the frame that a card's lines take; null when it shows nothing. */
export type Onde = (cartela: Cartela) => Retangulo | null;

export type LugarNoQuadro = Pick<Cartela, 'posicao' | 'tamanho'>;

type Opcoes = {
  /** In the order of preference. */
  posicoes?: readonly string[];
  /** Whether the letters may be smaller above or below other cards: nobody has chosen their size. */
  encolhe?: boolean;
};

/** Seconds. Cards that share less are read one after the other. */
const AO_MESMO_TEMPO = 0.1;
/** From one size to the next smaller one that is tried. */
const PASSO = 0.05;

/** The cards that the film shows, from the bottom up. */
export function cartelasAVista({ trilhas }: Pick<Projeto, 'trilhas'>): Cartela[] {
  return trilhas.flatMap(({ tipo, oculta, opacidade, textos }) =>
    tipo === 'texto' && !oculta && opacidade ? textos : [],
  );
}

/**
 * Whether a card of these, which share a track, is a title: it was written as one, or typed, as by an earlier version, and is
 * read at the same time as a caption.
 */
export function ehTitulo(cartela: Cartela, textos: readonly Cartela[]): boolean {
  if (ehLegenda(cartela)) return false;
  return (
    escritaComoTitulo(cartela) || textos.some((outra) => ehLegenda(outra) && aoMesmoTempo(cartela, outra))
  );
}

/** A long text was divided into several cards, which stand in one place. */
export function partesDoTexto(cartela: Cartela, textos: readonly Cartela[]): readonly Cartela[] {
  return cartela.pedido ? textos.filter(({ pedido }) => pedido === cartela.pedido) : [cartela];
}

/** Whether both are read at the same time, and one is written over the other. */
export function ficamSobrepostas(a: Cartela, b: Cartela, onde: Onde): boolean {
  return aoMesmoTempo(a, b) && seTocam(onde(a), onde(b));
}

/** One place for all cards of a text: where it touches no other card, else the top. */
export function lugarDoTitulo(
  cartelas: readonly Cartela[],
  outras: readonly Cartela[],
  onde: Onde,
  { posicoes = ['centro', 'topo', 'baixo'], encolhe = true }: Opcoes = {},
): LugarNoQuadro {
  const { tamanho } = cartelas[0]!;
  return lugarLivre(cartelas, outras, onde, { posicoes, encolhe }) ?? { posicao: 'topo', tamanho };
}

/**
 * Where new captions go that usually stand at `usual`: in the place of others only if they are read in turn with them, as
 * at a transition between their clips.
 */
export function posicaoDasLegendas(
  novas: readonly Cartela[],
  outras: readonly Cartela[],
  onde: Onde,
  usual: string,
): string {
  if (!lidasCom(outras)(novas)) return usual;
  const legendas = outras.filter(ehLegenda);
  const posicoes = new Set([usual, 'baixo', 'topo', 'centro']);
  return lugarLivre(novas, legendas, onde, { posicoes: [...posicoes] })?.posicao ?? usual;
}

/** The cards of one text, and the place where all of them go. */
export type TituloAfastado = { partes: readonly Cartela[]; lugar: LugarNoQuadro };

/**
 * The titles that these captions come to stand over. One that a hand has moved stays there, as does one on a locked track.
 */
export function afastarTitulos(
  projeto: Pick<Projeto, 'trilhas'>,
  legendas: readonly Cartela[],
  onde: Onde,
): TituloAfastado[] {
  const soltas = projeto.trilhas.filter(({ trancada }) => !trancada);
  const titulos = cartelasAVista({ trilhas: soltas }).filter(
    (cartela) => !ehLegenda(cartela) && !legendas.includes(cartela) && podeSubir(cartela),
  );
  return titulos.flatMap((titulo) => {
    const partes = partesDoTexto(titulo, titulos);
    if (titulo !== partes[0]) return [];
    const cobertas = partes.some((parte) =>
      legendas.some((legenda) => ficamSobrepostas(parte, legenda, onde)),
    );
    if (!cobertas) return [];
    const outras = cartelasAVista(projeto).filter((cartela) => !partes.includes(cartela));
    const lugar = lugarDoTitulo(partes, outras, onde, { posicoes: ['topo', 'baixo'] });
    return lugar.posicao === titulo.posicao && lugar.tamanho === titulo.tamanho ? [] : { partes, lugar };
  });
}

/** Where the lines of a subtitle file go that have come to stand over captions, which they may translate. All go, to stay in one place. */
export function afastarLinhas(
  projeto: Pick<Projeto, 'trilhas'>,
  onde: Onde,
): { linhas: readonly Cartela[]; posicao: string } | undefined {
  const soltas = projeto.trilhas.filter(({ trancada }) => !trancada);
  const linhas = cartelasAVista({ trilhas: soltas }).filter(veioDeSrt);
  const legendas = cartelasAVista(projeto).filter((uma) => ehLegenda(uma) && !veioDeSrt(uma));
  const em = porSegundo(legendas);
  const coberta = linhas.find((linha) =>
    em(linha.inicio, linha.fim).some((legenda) => ficamSobrepostas(linha, legenda, onde)),
  );
  return coberta && { linhas, posicao: posicaoDasLegendas(linhas, legendas, onde, coberta.posicao) };
}

function podeSubir({ posicao, deslocaX, deslocaY }: Cartela): boolean {
  return posicao !== 'baixo' && !deslocaX && !deslocaY;
}

function lugarLivre(
  cartelas: readonly Cartela[],
  outras: readonly Cartela[],
  onde: Onde,
  { posicoes = [], encolhe = false }: Opcoes,
): LugarNoQuadro | null {
  const vizinhas = outras
    .filter((outra) => cartelas.some((cartela) => aoMesmoTempo(cartela, outra)))
    .map((outra) => ({ outra, ocupado: onde(outra) }));
  const cabem = (lugar: LugarNoQuadro): boolean =>
    cartelas.every((cartela) => {
      const ocuparia = onde({ ...cartela, ...lugar });
      return !vizinhas.some(
        ({ outra, ocupado }) => aoMesmoTempo(cartela, outra) && seTocam(ocuparia, ocupado),
      );
    });
  const { tamanho: inteiro } = cartelas[0]!;
  for (const posicao of posicoes) {
    const menor = encolhe && posicao !== 'centro' ? LIMITES.cartela.tamanho.menor : inteiro;
    for (let tamanho = inteiro; tamanho >= menor; tamanho = arredondar(tamanho - PASSO, 2))
      if (cabem({ posicao, tamanho })) return { posicao, tamanho };
  }
  return null;
}

/** Whether both are read together. */
export function aoMesmoTempo(a: Trecho, b: Trecho): boolean {
  return emComum(a, b) > AO_MESMO_TEMPO;
}

function seTocam(a: Retangulo | null, b: Retangulo | null): boolean {
  return Boolean(a && b && a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1);
}
