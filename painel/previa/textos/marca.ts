// The project's watermark on the preview.

import { RE_IMAGEM, tipoDaFoto } from '../../../comum/midia.ts';
import type { Marca } from '../../../comum/projeto/tipos.ts';
import { endereco } from '../../app/motor.ts';
import { reabrirPastas } from '../../app/pastas.ts';
import { EFEITOS } from '../efeitos/estado.ts';
import { reexibir } from '../reexibir.ts';
import { isolar } from './pincel.ts';

/** How far across and down the free room the picture stands. Any other place is the lower right corner. */
const POSICOES = new Map<string, readonly [x: number, y: number]>([
  ['superior-esquerda', [0, 0]],
  ['superior-direita', [1, 0]],
  ['inferior-esquerda', [0, 1]],
  ['centro', [0.5, 0.5]],
]);

/** Null without a watermark, and until its picture has arrived. */
export function imagemDaMarca({ arquivo }: Marca): HTMLImageElement | null {
  if (arquivo !== EFEITOS.marcaSrc) {
    EFEITOS.marcaSrc = arquivo;
    EFEITOS.marcaImg = arquivo ? pedirImagem(arquivo) : null;
  }
  const imagem = EFEITOS.marcaImg;
  return imagem?.complete && imagem.naturalWidth ? imagem : null;
}

export function pintarMarca(ctx: CanvasRenderingContext2D, imagem: HTMLImageElement, marca: Marca): void {
  const { width: L, height: A } = ctx.canvas;
  const largura = L * marca.tamanho;
  const altura = (largura * imagem.naturalHeight) / imagem.naturalWidth;
  const margem = Math.min(L, A) * marca.margem;
  const [x, y] = POSICOES.get(marca.posicao) ?? [1, 1];
  const lugar = (fracao: number, livre: number): number => margem + fracao * (livre - 2 * margem);
  isolar(ctx, () => {
    ctx.globalAlpha = marca.opacidade;
    ctx.drawImage(imagem, lugar(x, L - largura), lugar(y, A - altura), largura, altura);
  });
}

function pedirImagem(f: string): HTMLImageElement {
  const imagem = new Image();
  imagem.onload = reexibir;
  // A thumbnail is a JPEG, and would show a transparent logo on a solid box.
  const src = endereco(tipoDaFoto(f) ? '/api/thumb-arquivo' : '/api/thumb', { f });
  // A path that was typed may lie in a folder that the library never opened. One that is still being typed has
  // no extension, and its folder is none that the person named.
  if (RE_IMAGEM.test(f))
    void reabrirPastas({ trilhas: [], marca: { arquivo: f } }).then(() => Object.assign(imagem, { src }));
  else imagem.src = src;
  return imagem;
}
