// The pictures that the moving words are made of: a word in one of its looks, or the box behind it.

import { par } from '../../../programas/grafo.ts';
import { desenhar, medir, medirMaiuscula } from '../../desenhador.ts';
import type { FonteDoTexto } from '../../fontes.ts';
import { imagemEmCache } from '../../imagens.ts';
import { alturaDaLinha } from '../../texto-ff.ts';
import { type Tamanho, VERSAO_DO_DESENHO } from '../pecas.ts';

export type PedidoDeImagem = {
  texto: string;
  tamanho: number;
  cor: string;
  /** Width of the outline. */
  borda: number;
  /** Room beside and above the letters. */
  margem: { x: number; y: number };
  /** For the bare box behind the word: its corners, as a fraction of its height. */
  caixa?: number;
  fonte: FonteDoTexto;
};

export type ImagemDePalavra = Tamanho & {
  arquivo: string;
  /** The letters inside the image: left edge, width, height of their line and of a capital. */
  letras: { x: number; L: number; A: number; maiuscula: number };
};

export function desenharImagem({ fonte, ...pedido }: PedidoDeImagem): Promise<ImagemDePalavra> {
  const chave = { versao: VERSAO_DO_DESENHO, ...pedido, fonte: fonte.identidade };
  return imagemEmCache('quobrin-legendas/m', chave, async (destino) => {
    const { texto, tamanho, cor, borda, margem, caixa } = pedido;
    const { arquivo } = fonte;
    const [[L = 0], A, maiuscula] = await Promise.all([
      medir(arquivo, tamanho, [texto]),
      alturaDaLinha(arquivo, tamanho),
      medirMaiuscula(arquivo, tamanho),
    ]);
    const largura = par(Math.ceil(L + 2 * margem.x));
    const altura = par(Math.ceil(A + 2 * margem.y));
    // In the very midst: layers lie on their words' centres, and a pixel off shows as a twitch.
    const [x, y] = [Math.round((largura - L) / 2), Math.round((altura - A) / 2)];
    const item = { fonte: arquivo, tamanho, cor, x, y };
    const fundo = caixa !== undefined && fundoInteiro(largura, altura, Math.floor(caixa * altura), cor);
    const itens = fundo
      ? [{ ...item, texto: '', fundo }]
      : [{ ...item, texto, ...(borda && { borda: { largura: borda, cor: '#000000F0' } }) }];
    await desenhar({ destino, largura, altura, itens });
    return { largura, altura, letras: { x, L, A, maiuscula } };
  });
}

/** One pixel inside the image, so that scaling it finds a soft edge. */
const fundoInteiro = (largura: number, altura: number, raio: number, cor: string) => ({
  x0: 1,
  y0: 1,
  x1: largura - 2,
  y1: altura - 2,
  raio,
  cor,
});
