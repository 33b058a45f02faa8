// What a card's words look like, and where each of them rests. Decided once for the whole card: no word
// moves when another lights up.

import { lugaresNaLinha } from '../../../../../comum/direcao.ts';
import {
  colocarLegenda,
  comecosDeLinha,
  type EstiloPorPalavra,
  type Janela,
  LARGURA_DA_LINHA,
  type MedidasDaLegenda,
  medidasDaLegenda,
} from '../../../../../comum/legendas.ts';
import { quebrarEmLinhas } from '../../../../../comum/linhas.ts';
import { par } from '../../../programas/grafo.ts';
import type { FonteDoTexto } from '../../fontes.ts';
import type { Legenda } from '../legenda.ts';
import type { ImagemDePalavra, PedidoDeImagem } from './imagens.ts';

export type Cena = Legenda & {
  estilo: EstiloPorPalavra;
  medidas: MedidasDaLegenda;
  /** The image of a word while others are spoken; with `outros`, in another look. */
  parada: (texto: string, outros?: Partial<PedidoDeImagem>) => PedidoDeImagem;
  /** The image of a word while it is spoken. */
  ativa: (texto: string, outros?: Partial<PedidoDeImagem>) => PedidoDeImagem;
};

export function criarCena(
  legenda: Legenda,
  estilo: EstiloPorPalavra,
  fonte: FonteDoTexto,
  reducao: number,
): Cena {
  const { cartela, L, cor, corAtiva, textos } = legenda;
  const tamanhos = medidasDaLegenda(L, cartela.tamanho, {}, textos, reducao);
  const { base, contorno } = tamanhos;
  const folga = 3 * contorno + Math.floor(0.3 * base);
  const parada: Cena['parada'] = (texto, outros) => ({
    texto,
    tamanho: base,
    cor,
    borda: contorno,
    margem: { x: folga, y: folga },
    fonte,
    ...outros,
  });
  const maior = {
    tamanho: Math.floor(base * estilo.escala),
    borda: Math.floor(contorno * estilo.escala),
    cor: corAtiva,
  };
  const ativa: Cena['ativa'] = (texto, outros) => parada(texto, { ...maior, ...outros });
  return { ...legenda, estilo, medidas: tamanhos, parada, ativa };
}

export type PalavraEmCena = Janela & {
  texto: string;
  indice: number;
  /** The word's resting image. */
  parada: ImagemDePalavra;
  /** Its centre in the frame. */
  cx: number;
  cy: number;
  anterior: PalavraEmCena | null;
};

export function distribuir(cena: Cena, paradas: readonly ImagemDePalavra[]): PalavraEmCena[] {
  const { espaco, passo, respiro } = cena.medidas;
  const larguras = paradas.map(({ letras }) => letras.L);
  const linhas = quebrarEmLinhas(larguras, espaco, LARGURA_DA_LINHA * cena.L, comecosDeLinha(cena.cartela));
  const largura = par(Math.ceil(Math.max(...linhas.map((linha) => linha.largura))) + 2 * respiro);
  const altura = par(passo * linhas.length + 2 * respiro);
  const canto = colocarLegenda({ largura, altura }, cena, cena.cartela);
  const palavras: PalavraEmCena[] = [];
  for (const [i, linha] of linhas.entries()) {
    const x = canto.x + Math.round((largura - linha.largura) / 2);
    const xs = lugaresNaLinha(linha.palavras, { textos: cena.textos, larguras }, espaco);
    for (const [n, indice] of linha.palavras.entries()) {
      const parada = paradas[indice]!;
      const { L, A } = parada.letras;
      // Whole pixels: FFmpeg rounds towards 0, to the other side beyond the frame's edge.
      const lugar = {
        cx: Math.floor(x + xs[n]! + L / 2),
        cy: canto.y + respiro + i * passo + Math.floor(A / 2),
      };
      const palavra = { ...cena.janelas[indice]!, texto: cena.textos[indice]!, indice, parada };
      palavras.push({ ...palavra, ...lugar, anterior: palavras.at(-1) ?? null });
    }
  }
  return palavras;
}
