// Draws a block of text, once for all renders that ask for it.

import { comoCorre } from '../../../../comum/direcao.ts';
import {
  colocarTitulo,
  medidasDoTitulo,
  palavrasPorLinha,
  quebrarPorLinha,
} from '../../../../comum/legendas.ts';
import { reducaoParaCaber } from '../../../../comum/linhas.ts';
import { par } from '../../programas/grafo.ts';
import { type Desenhador, desenhador, desenhar, type Item, medir, medirMaiuscula } from '../desenhador.ts';
import { fonteParaTexto, lerFonte } from '../fontes.ts';
import { imagemEmCache } from '../imagens.ts';
import { medirPalavras } from './medidas.ts';

export type OpcoesDeTexto = {
  /** Key of `ANCORA_DO_TITULO`; the centre for any other. */
  posicao?: string | undefined;
  /** Factor on the usual size. */
  tamanho?: number | undefined;
  cor?: string | undefined;
  estilo?: string | undefined;
  /** Id, name or path of a font. */
  fonte?: string | null | undefined;
};

export type ImagemDeTexto = {
  arquivo: string;
  largura: number;
  altura: number;
  /** The top left corner in the frame. */
  x: number;
  y: number;
  linhas: number;
  motor: Desenhador['nome'];
};

/** Goes up with every change in how blocks are drawn, or old images would stand beside new ones. */
const REGRAS = 4;

type Pedido = {
  /** The words of each line that was typed. */
  porLinha: string[][];
  L: number;
  fonte: string;
  tamanho: number;
  cor: string;
  estilo: string;
};

export async function gerar(
  texto: string,
  L: number,
  A: number,
  opcoes: OpcoesDeTexto = {},
): Promise<ImagemDeTexto> {
  const fonte = await fonteParaTexto(texto, opcoes.fonte);
  if (!fonte) throw new Error('nenhuma fonte encontrada para desenhar o texto');
  const { posicao = 'centro', tamanho = 1 } = opcoes;
  const estilo = opcoes.estilo && Object.hasOwn(REALCES, opcoes.estilo) ? opcoes.estilo : 'contorno';
  const cor = opcoes.cor || '#FFFFFF';
  const pedido = { porLinha: palavrasPorLinha(texto), L, fonte: fonte.arquivo, tamanho, cor, estilo };
  const { nome: motor } = await desenhador(fonte.arquivo);
  return imagemEmCache(
    `quobrin-texto/qb-txt-${motor}-`,
    { ...pedido, fonte: fonte.identidade, A, posicao, regras: REGRAS },
    async (destino) => {
      const desenhada = await desenharBloco(pedido, destino);
      return { ...desenhada, ...colocarTitulo(desenhada, L, A, posicao), motor };
    },
  );
}

async function desenharBloco({ porLinha, L, fonte, cor, ...pedido }: Pedido, destino: string) {
  const escritas = porLinha.flat().map((palavra) => palavra.trimEnd());
  const usuais = medidasDoTitulo(L, pedido.tamanho, pedido.estilo);
  const reducao = reducaoParaCaber(await medir(fonte, usuais.tamanho, escritas), usuais.larguraMaxima);
  const medidas = medidasDoTitulo(L, pedido.tamanho, pedido.estilo, reducao);
  const { tamanho, alturaLinha, respiro, larguraMaxima } = medidas;
  const { larguras, espaco } = await medirPalavras(fonte, tamanho, escritas);
  const linhas = quebrarPorLinha(porLinha, larguras, espaco, larguraMaxima).map((linha) =>
    comoCorre(escritas.join(' '), linha),
  );
  // The sum of the words comes close, and close means letters touching the edge.
  const inteiras = await medir(fonte, tamanho, linhas);
  const largura = par(Math.ceil(Math.max(...inteiras)) + 2 * respiro);
  const altura = par(alturaLinha * linhas.length + 2 * respiro);

  const topo = respiro + (await baseDaLinha(fonte, tamanho)) - (await medirMaiuscula(fonte, tamanho));
  const tinta = { fonte, tamanho, cor, ...REALCES[pedido.estilo]?.(tamanho) };
  const itens: Item[] = linhas.map((texto, i) => ({
    ...tinta,
    texto,
    x: (largura - inteiras[i]!) / 2,
    y: topo + i * alturaLinha,
  }));
  if (pedido.estilo === 'caixa') {
    const raio = Math.max(2, Math.round(0.22 * tamanho));
    const fundo = { x0: 0, y0: 0, x1: largura - 1, y1: altura - 1, raio, cor: '#000000AA' };
    itens.unshift({ ...tinta, texto: '', x: 0, y: 0, fundo });
  }
  await desenhar({ destino, largura, altura, itens });
  return { largura, altura, linhas: linhas.length };
}

/** What makes the letters stand out from the film, by the card's `estilo`. */
const REALCES: Readonly<Record<string, (tamanho: number) => Pick<Item, 'borda' | 'sombra'>>> = {
  contorno: (tamanho) => ({
    borda: { largura: Math.max(2, Math.round(0.09 * tamanho)), cor: '#000000EB' },
  }),
  sombra: (tamanho) => {
    const desvio = Math.max(2, Math.round(0.06 * tamanho));
    return { sombra: { x: desvio, y: desvio, cor: '#000000BF' } };
  },
  caixa: () => ({}),
};

/**
 * How far below the top of its line a text stands, as other programs place it. What a font needs beyond
 * a line's 1.22 times its size hangs out above and below in equal parts.
 */
async function baseDaLinha(fonte: string, tamanho: number): Promise<number> {
  const { ascendente, descendente } = (await lerFonte(fonte)) ?? { ascendente: 1, descendente: 0 };
  return tamanho * (ascendente + Math.min(0, (1.22 - ascendente - descendente) / 2));
}
