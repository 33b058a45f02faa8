// Where the lines of a card stand in the frame. Whoever tells how wide its words are gets the places at which they are
// drawn: the preview lays cards out by this, and titles and captions are kept apart by it.

import { comoCorre, lugaresNaLinha } from '../direcao.ts';
import { quebrarEmLinhas, reducaoParaCaber } from '../linhas.ts';
import { arredondar } from '../numeros.ts';
import type { Cartela } from '../projeto/tipos.ts';
import { acendePalavras, estiloDaLegenda } from './estilos.ts';
import {
  colocarLegenda,
  LARGURA_DA_LINHA,
  type MedidasDaLegenda,
  medidasDaLegenda,
} from './medidas-da-legenda.ts';
import {
  colocarTitulo,
  MARGEM_DO_TITULO,
  type MedidasDoTitulo,
  medidasDoTitulo,
} from './medidas-do-titulo.ts';
import { comecosDeLinha, comPalavrasAcesas } from './palavras.ts';
import { palavrasPorLinha, quebrarPorLinha, textoEmLinhas } from './texto-do-titulo.ts';

/** Pixels. */
export type Quadro = { L: number; A: number };
export type Retangulo = { x0: number; x1: number; y0: number; y1: number };
/** `cortadas` is what the frame cuts off of them, as a fraction of its height: less than 0 at the top. */
export type LinhasNoQuadro = Retangulo & { cortadas?: number };

/** In pixels, in the font that draws the card: each text, a blank, and the height of a capital. */
export type Larguras = { larguras: readonly number[]; espaco: number; maiuscula: number };
export type Medidor = (tamanho: number, textos: readonly string[]) => Larguras;

/** Lines of text, one under the other. `cy` is the middle of the first. */
export type Bloco = { cx: number; cy: number; largura: number; linhas: number; passo: number };

/** `cx` is the word's middle and `topo` the top of its line's capitals. */
export type Lugar = { cx: number; topo: number; largura: number };

/** The picture that the export makes of the whole card, margins included, by its middle. */
export type Imagem = { cx: number; cy: number; largura: number; altura: number };

export type Palavras = {
  textos: readonly string[];
  larguras: readonly number[];
  /** The widths by which lines break, where they are not those drawn. */
  reguas?: readonly number[];
  /** Height of a capital at the resting size. */
  maiuscula: number;
};

/** With the box behind them, which hides what it covers. Null for a card that shows nothing. */
export function linhasNoQuadro(cartela: Cartela, quadro: Quadro, medir: Medidor): LinhasNoQuadro | null {
  const acesa = comPalavrasAcesas(cartela);
  const textos = textosAcesos(acesa);
  if (textos) return retanguloDe(blocoDaLegenda(acesa, textos, quadro, medir));
  const titulo = disporTitulo(cartela, quadro, medir);
  const linhas = retanguloDe(titulo, cartela.estilo === 'caixa' ? titulo.medidas.respiro : 0);
  if (!linhas) return null;
  // A hand may have put it nearer to the edge.
  const margem = cartela.deslocaY ? 0 : MARGEM_DO_TITULO;
  const acima = Math.min(0, arredondar(linhas.y0 / quadro.A, 3));
  const abaixo = Math.max(0, arredondar(linhas.y1 / quadro.A - 1 + margem, 3));
  return { ...linhas, cortadas: acima || abaixo };
}

function retanguloDe({ cx, cy, largura, linhas, passo }: Bloco, margem = 0): Retangulo | null {
  if (!largura) return null;
  const [lado, acima] = [largura / 2 + margem, passo / 2 + margem];
  return { x0: cx - lado, x1: cx + lado, y0: cy - acima, y1: cy + (linhas - 1) * passo + acima };
}

/** The words of a card that light up one by one, as they are written; null for one that is drawn as a whole. */
export function textosAcesos({ animacao, palavras, maiusculas }: Cartela): string[] | null {
  const textos = (palavras ?? []).map(({ texto }) => (maiusculas === false ? texto : texto.toUpperCase()));
  return acendePalavras(animacao) && textos.some((texto) => texto.trim()) ? textos : null;
}

function blocoDaLegenda(cartela: Cartela, textos: readonly string[], quadro: Quadro, medir: Medidor): Bloco {
  const estilo = estiloDaLegenda(cartela.animacao);
  // A word that is an image of its own grows beyond its place.
  const classico = 'motor' in estilo ? undefined : estilo;
  const [{ L }, escala] = [quadro, classico?.escala ?? 1];
  const maior = Math.floor(medidasDaLegenda(L, cartela.tamanho, classico).base * escala);
  const reducao = reducaoParaCaber(medir(maior, textos).larguras, LARGURA_DA_LINHA * L);
  const medidas = medidasDaLegenda(L, cartela.tamanho, classico, textos, reducao);
  const { larguras, maiuscula } = medir(medidas.base, textos);
  const mostradas = classico?.umaPorVez ? [Math.max(...larguras)] : larguras;
  const reguas = mostradas.map((largura) => largura * Math.max(1, escala));
  return disporPalavras({ cartela, ...quadro }, medidas, { textos, larguras: mostradas, reguas, maiuscula })
    .bloco;
}

export function disporPalavras(
  { cartela, L, A }: Quadro & { cartela: Cartela },
  { espaco, passo, respiro }: MedidasDaLegenda,
  { textos, larguras, reguas = larguras, maiuscula }: Palavras,
): { lugares: Lugar[]; bloco: Bloco; imagem: Imagem } {
  const linhas = quebrarEmLinhas(reguas, espaco, LARGURA_DA_LINHA * L, comecosDeLinha(cartela));
  const imagem = {
    largura: Math.max(...linhas.map(({ largura }) => largura)) + 2 * respiro,
    altura: passo * linhas.length + 2 * respiro,
  };
  const canto = colocarLegenda(imagem, { L, A }, cartela);
  const meio = canto.x + imagem.largura / 2;
  const topo = canto.y + respiro;
  const ocupadas = linhas.map(({ palavras }) =>
    palavras.reduce((soma, palavra) => soma + larguras[palavra]! + espaco, -espaco),
  );
  const lugares = linhas.flatMap(({ palavras }, i) => {
    const xs = lugaresNaLinha(palavras, { textos, larguras }, espaco);
    return palavras.map((palavra, n) => {
      const largura = larguras[palavra]!;
      return { cx: meio - ocupadas[i]! / 2 + xs[n]! + largura / 2, topo: topo + i * passo, largura };
    });
  });
  const largura = Math.max(...ocupadas);
  return {
    lugares,
    imagem: { ...imagem, cx: meio, cy: canto.y + imagem.altura / 2 },
    bloco: { cx: meio, cy: topo + maiuscula / 2, largura, linhas: linhas.length, passo },
  };
}

export type TituloDisposto = Bloco & { medidas: MedidasDoTitulo; textos: string[] };

/** A card that is drawn as a whole, with the text of each line. */
export function disporTitulo(cartela: Cartela, { L, A }: Quadro, medir: Medidor): TituloDisposto {
  const { estilo, posicao, deslocaX, deslocaY } = cartela;
  const porLinha = palavrasPorLinha(textoEmLinhas(cartela));
  const escritas = porLinha.flat().map((palavra) => palavra.trimEnd());
  const usuais = medidasDoTitulo(L, cartela.tamanho, estilo);
  const reducao = reducaoParaCaber(medir(usuais.tamanho, escritas).larguras, usuais.larguraMaxima);
  const medidas = medidasDoTitulo(L, cartela.tamanho, estilo, reducao);
  const { tamanho, alturaLinha: passo, respiro, larguraMaxima } = medidas;
  const { larguras, espaco } = medir(tamanho, escritas);
  const textos = quebrarPorLinha(porLinha, larguras, espaco, larguraMaxima).map((linha) =>
    comoCorre(cartela.texto, linha),
  );
  const largura = Math.max(0, ...medir(tamanho, textos).larguras);
  const linhas = textos.length || 1;
  const { y } = colocarTitulo({ largura, altura: linhas * passo + 2 * respiro }, L, A, posicao);
  const cy = y + respiro + deslocaY * A + passo / 2;
  return { medidas, textos, cx: L / 2 + deslocaX * L, cy, largura, linhas, passo };
}
