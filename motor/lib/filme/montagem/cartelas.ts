// A card as a pile of images: one for each word where words light up, else one for the whole text.

import { type EmCena, emCena, semAusentes } from '../../../../comum/legendas.ts';
import { numero } from '../../../../comum/numeros.ts';
import type { Cartela } from '../../../../comum/projeto/tipos.ts';
import { avisoDeLetras, fonteParaTexto } from '../../letras/fontes.ts';
import { type Camada, caixaDasCamadas, temQuadro } from '../../letras/legenda-animada/camadas.ts';
import { type CartelaPreparada, ESTILOS, prepararCartela } from '../../letras/legenda-animada.ts';
import { curto, decimais } from '../../programas/grafo.ts';
import type { ContextoDeMontagem } from './tipos.ts';

/** Null for a card that has nothing to show. `todas` are those that are shown, this one among them. */
export async function prepararTexto(
  daTrilha: Cartela,
  todas: readonly Cartela[],
  ctx: ContextoDeMontagem,
): Promise<CartelaPreparada | null> {
  const { L, A, fps } = ctx;
  const escrito = [daTrilha.texto, ...(daTrilha.palavras ?? []).map(({ texto }) => texto)].join(' ');
  const faltam = (await fonteParaTexto(escrito, daTrilha.fonte))?.faltam ?? [];
  const aviso = avisoDeLetras(daTrilha.texto, faltam);
  if (aviso) ctx.aviso(aviso);
  const cena = emCena(daTrilha, todas, (texto) => semAusentes(texto, (letra) => faltam.includes(letra)));
  const { cartela } = cena;
  const porPalavra = cartela.palavras?.length && Object.hasOwn(ESTILOS, cartela.animacao);
  const animada = porPalavra ? await prepararCartela(cartela, { L, A, fps }) : null;
  if (animada || !String(cartela.texto ?? '').trim()) return animada;
  const camadas = (await comoImagem(cena, ctx)).filter((camada) => temQuadro(camada, fps));
  return camadas.length ? { camadas, fps, caixa: caixaDasCamadas(camadas, { L, A, fps }) } : null;
}

/**
 * The text stands still between its entry and its exit: there it is one picture, however long it stays,
 * and not one for each frame.
 */
async function comoImagem(cena: EmCena, { L, A, textoPng }: ContextoDeMontagem): Promise<Camada[]> {
  const { cartela, some } = cena;
  const { arquivo, largura, altura, x, y } = await textoPng(cartela);
  const { inicio, fim } = cartela;
  const entrada = ENTRADAS.get(cartela.animacao)?.(cena) ?? { dura: 0, filtros: [] };
  const lugar = {
    imagem: arquivo,
    largura,
    altura,
    x: curto(Math.round(x + numero(cartela.deslocaX) * L)),
    y: curto(Math.round(y + numero(cartela.deslocaY) * A)) + (entrada.dy ?? ''),
  };
  const [entrou, saindo] = [inicio + entrada.dura, fim - some];
  return [
    { ...lugar, de: inicio, ate: entrou, filtros: entrada.filtros },
    { ...lugar, de: entrou, ate: saindo },
    { ...lugar, de: saindo, ate: fim, filtros: [`fade=t=out:st=0:d=${decimais(some, 3)}:alpha=1`] },
  ];
}

type Entrada = {
  /** Seconds after which nothing moves any more. */
  dura: number;
  filtros: string[];
  /** Added to the height at which it stands. */
  dy?: string;
};

const ENTRADAS = new Map<string, (cena: EmCena) => Entrada>([
  ['surgir', ({ surge }) => ({ dura: surge, filtros: [`fade=t=in:st=0:d=${decimais(surge, 2)}:alpha=1`] })],
  [
    'subir',
    ({ cartela: { inicio } }) => ({
      dura: 0,
      filtros: [],
      dy: `+40*(1-min(1,(t-${decimais(inicio, 3)})/0.35))`,
    }),
  ],
  [
    // The text is erased to the right of a line that crosses it, at the pace of its characters.
    'maquina',
    ({ cartela: { inicio, fim, texto } }) => {
      const dura = Math.min(0.6 * (fim - inicio), Math.max(0.5, 0.045 * [...texto].length));
      const alfa = `if(lt(X,W*min(1,T/${decimais(dura, 2)})),alpha(X,Y),0)`;
      return { dura, filtros: [`geq=r='r(X,Y)':g='g(X,Y)':b='b(X,Y)':a='${alfa}'`] };
    },
  ],
]);
