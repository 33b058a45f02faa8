// Draws a block of text, once for all renders that ask for it.

import { colocarTitulo, quebrar } from '../../../../comum/legendas.ts';
import { palavrasDe } from '../../../../comum/palavras.ts';
import { fonteParaTexto } from '../fontes.ts';
import { imagemEmCache } from '../imagens.ts';
import { desenhar, disponivel, type EstiloDeTexto, medir } from '../texto-ff.ts';
import { ladoPar, medidasDoBloco, medirPalavras } from './medidas.ts';
import { desenharComPillow } from './pillow.ts';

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

type Desenhador = 'ffmpeg' | 'pillow';

export type ImagemDeTexto = {
  arquivo: string;
  largura: number;
  altura: number;
  /** The top left corner in the frame. */
  x: number;
  y: number;
  linhas: number;
  motor: Desenhador;
  /** Letters that no installed font could draw; `avisoDeLetras` makes the warning. */
  faltam: string[];
};

/** What draws now: FFmpeg where its build has the text filter, unless QUOBRIN_TEXTO names one. */
export async function motor(): Promise<Desenhador> {
  const pedido = process.env.QUOBRIN_TEXTO;
  if (pedido === 'pillow' || pedido === 'ffmpeg') return pedido;
  return (await disponivel()) ? 'ffmpeg' : 'pillow';
}

/** Goes up with every change in how blocks are drawn, or old images would stand beside new ones. */
const REGRAS = 2;

export type PedidoDeTexto = {
  palavras: string[];
  L: number;
  fonte: string;
  tamanho: number;
  cor: string;
  estilo: EstiloDeTexto;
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
  const cor = opcoes.cor || '#FFFFFF';
  const estilo: EstiloDeTexto =
    opcoes.estilo === 'sombra' || opcoes.estilo === 'caixa' ? opcoes.estilo : 'contorno';
  const pedido = {
    palavras: palavrasDe(texto),
    L,
    fonte: fonte.arquivo,
    tamanho,
    cor,
    estilo,
  };
  const com = await motor();
  const imagem = await imagemEmCache(
    `quobrin-texto/qb-txt-${com}-`,
    { ...pedido, fonte: fonte.identidade, A, posicao, regras: REGRAS },
    async (destino) => {
      const desenhada = await (com === 'ffmpeg' ? desenharComFFmpeg : desenharComPillow)(pedido, destino);
      return { ...desenhada, ...colocarTitulo(desenhada, L, A, posicao), motor: com };
    },
  );
  return { ...imagem, faltam: fonte.faltam };
}

async function desenharComFFmpeg(pedido: PedidoDeTexto, destino: string) {
  const { palavras, fonte, cor, estilo } = pedido;
  const escritas = palavras.map((palavra) => palavra.trimEnd());
  const medirEm = (tamanho: number) => medirPalavras(fonte, tamanho, escritas);
  const medidas = await medidasDoBloco(pedido, async (corpo) => (await medirEm(corpo)).larguras);
  const { tamanho, alturaLinha, respiro, larguraMaxima } = medidas;
  const { larguras, espaco, passoLinha } = await medirEm(tamanho);
  const linhas = quebrar(palavras, larguras, espaco, larguraMaxima);
  // The sum of the words comes close, and close means letters touching the edge.
  const inteiras = await medir(fonte, tamanho, linhas);
  const largura = ladoPar(Math.ceil(Math.max(...inteiras.larguras)) + 2 * respiro);
  const altura = ladoPar(alturaLinha * linhas.length + 2 * respiro);
  await desenhar({
    ...{ destino, largura, altura, linhas, estilo, respiro, passoLinha },
    ...{ fontfile: fonte, fontsize: tamanho, corTexto: cor },
  });
  return { largura, altura, linhas: linhas.length };
}
