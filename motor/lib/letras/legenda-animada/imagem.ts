// One image of a whole card with one word highlighted.

import { lugaresNaLinha } from '../../../../comum/direcao.ts';
import {
  type EstiloClassico,
  LARGURA_DA_LINHA,
  type MedidasDaLegenda,
  medidasDaLegenda,
} from '../../../../comum/legendas.ts';
import { quebrarEmLinhas, reducaoParaCaber } from '../../../../comum/linhas.ts';
import { par } from '../../programas/grafo.ts';
import { desenhador, desenhar, type Fundo, type Item, medir, medirMaiuscula } from '../desenhador.ts';
import type { FonteDoTexto } from '../fontes.ts';
import { imagemEmCache } from '../imagens.ts';
import type { Legenda } from './legenda.ts';
import { type Tamanho, VERSAO_DO_DESENHO } from './pecas.ts';

export type PedidoDeCartela = {
  textos: readonly string[];
  /** As `comecosDeLinha` gives them, where there are any. */
  comecos?: readonly number[];
  /** Place of the highlighted word in the list; null while none is spoken. */
  ativa: number | null;
  estilo: EstiloClassico;
  /** Width of the frame. */
  L: number;
  tamanho: number;
  /** As `reducaoDaCartela` gives it, for all of the card's words. */
  reducao: number;
  cor: string;
  corAtiva: string;
};

/** The part of its size at which the card is drawn, so that its widest word fits its line also when it is lit. */
export async function reducaoDaCartela(
  { textos, L, cartela: { tamanho } }: Legenda,
  estilo: Pick<EstiloClassico, 'escala' | 'corpo'>,
  fonte: FonteDoTexto | null,
): Promise<number> {
  const corpo = Math.floor(medidasDaLegenda(L, tamanho, estilo).base * estilo.escala);
  return reducaoParaCaber(await medir(fonte?.arquivo ?? '', corpo, textos), LARGURA_DA_LINHA * L);
}

export async function desenharCartela(
  pedido: PedidoDeCartela,
  fonte: FonteDoTexto | null,
): Promise<Tamanho & { arquivo: string }> {
  const arquivo = fonte?.arquivo ?? '';
  const com = (await desenhador(arquivo)).nome;
  const chave = { versao: VERSAO_DO_DESENHO, desenhador: com, ...pedido, fonte: fonte?.identidade };
  return imagemEmCache('quobrin-legendas/', chave, (destino) => desenharPalavras(pedido, arquivo, destino));
}

async function desenharPalavras(pedido: PedidoDeCartela, fonte: string, destino: string): Promise<Tamanho> {
  const { textos, comecos, ativa, estilo, L, cor } = pedido;
  const { base, contorno, espaco, passo, respiro } = medidasDoPedido(pedido);
  const maior = Math.floor(base * estilo.escala);
  const [normais, crescidas] = await Promise.all([base, maior].map((corpo) => medir(fonte, corpo, textos)));
  const larguras = textos.map((_, i) => (i === ativa ? crescidas : normais)![i]!);
  // Lines break by each word's larger size, so that they stay as they are when another one lights up.
  const reguas = textos.map((_, i) => Math.max(normais![i]!, crescidas![i]!));
  const linhas = quebrarEmLinhas(reguas, espaco, LARGURA_DA_LINHA * L, comecos);
  const largura = par(Math.ceil(Math.max(...linhas.map((linha) => linha.largura))) + 2 * respiro);
  const altura = par(passo * linhas.length + 2 * respiro);

  const itens = linhas.flatMap(({ palavras }, i) => {
    const ocupada = palavras.reduce((soma, palavra) => soma + larguras[palavra]! + espaco, -espaco);
    const xs = lugaresNaLinha(palavras, { textos, larguras }, espaco);
    return palavras.map((palavra, n): Item => {
      const lugar = { x: (largura - ocupada) / 2 + xs[n]!, y: respiro + i * passo };
      return {
        texto: textos[palavra]!,
        ...lugar,
        fonte,
        tamanho: base,
        cor,
        borda: { largura: contorno, cor: PRETO },
      };
    });
  });
  const falada = ativa === null ? null : itens[ativa];
  if (ativa !== null && falada) {
    // Raised, or the larger word would hang below the others.
    const y = falada.y - Math.floor((maior - base) * 0.42);
    const destacar = DESTAQUES[estilo.destaque];
    itens.splice(ativa, 1, ...(await destacar({ ...falada, y, tamanho: maior }, larguras[ativa]!, pedido)));
  }
  await desenhar({ destino, largura, altura, itens });
  return { largura, altura };
}

const medidasDoPedido = ({ L, tamanho, estilo, textos, reducao }: PedidoDeCartela): MedidasDaLegenda =>
  medidasDaLegenda(L, tamanho, estilo, textos, reducao);

const PRETO = '#000000F0';

type Destaque = (palavra: Item, largura: number, pedido: PedidoDeCartela) => Promise<Item[]>;

/** The spoken word in each kind of highlight, from the bottom up. */
const DESTAQUES: Readonly<Record<EstiloClassico['destaque'], Destaque>> = {
  cor: async (palavra, _, { corAtiva }) => [{ ...palavra, cor: corAtiva }],
  halo: async (palavra, _, pedido) => {
    const { contorno } = medidasDoPedido(pedido);
    const cor = pedido.corAtiva;
    return [
      { ...palavra, cor, borda: { largura: Math.floor(2.4 * contorno), cor } },
      { ...palavra, borda: { largura: Math.max(2, Math.floor(0.5 * contorno)), cor: PRETO } },
    ];
  },
  caixa: async ({ borda, ...palavra }, largura, pedido) => [
    { ...palavra, cor: '#101010', fundo: await caixaDe(palavra, largura, pedido) },
  ],
};

/** Hugs the capitals. */
async function caixaDe(
  { x, y, fonte, tamanho }: Item,
  largura: number,
  pedido: PedidoDeCartela,
): Promise<Fundo> {
  const { base } = medidasDoPedido(pedido);
  const [lado, acima] = [Math.floor(0.22 * base), Math.floor(0.2 * base)];
  const [y0, y1] = [Math.round(y - acima), Math.round(y + (await medirMaiuscula(fonte, tamanho)) + acima)];
  return {
    x0: Math.round(x - lado),
    x1: Math.round(x + largura + lado),
    y0,
    y1,
    // More than half the height would break the corners.
    raio: Math.min(Math.floor(base * (pedido.estilo.raio ?? 0.18)), Math.floor((y1 - y0) / 2)),
    cor: pedido.corAtiva,
  };
}
