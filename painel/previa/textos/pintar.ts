// Paints the text layer: the cards of the preview's moment, and the watermark over them. The layer has the
// pixels of the output's frame, so that sizes and line breaks are those of the export.

import {
  type EmCena,
  ENCOSTADAS,
  emCena,
  estiloDaLegenda,
  noMesmoLugar,
  type Retangulo,
  textosAcesos,
} from '../../../comum/legendas.ts';
import { type Cartela, TEXTO_PADRAO, type Trilha } from '../../../comum/projeto.ts';
import { APP } from '../../app/estado.ts';
import { itemSelecionado } from '../../app/projeto.ts';
import { elemento } from '../../elementos.ts';
import { EFEITOS } from '../efeitos/estado.ts';
import { tempoDoPreview } from '../estado.ts';
import { dimensoesDaSaida } from '../quadro.ts';
import { legivel } from './ausentes.ts';
import { pintarClassica } from './classica.ts';
import { familiasDaCartela } from './fontes.ts';
import { imagemDaMarca, pintarMarca } from './marca.ts';
import { pintarPalavrasMotion } from './movimento.ts';
import { lugaresCedidos } from './onde.ts';
import { type Cena, isolar } from './pincel.ts';
import { pintarTitulo } from './titulo.ts';

type NoAr = { trilha: Trilha; indice: number; cartela: Cartela; cena: EmCena };

export function pintarTextosNoPreview(tela = elemento('camada-texto')): void {
  const t = tempoDoPreview();
  const noAr = cartelasEm(t);
  const marca = imagemDaMarca(APP.projeto.marca);
  const vazia = !noAr.length && !marca;
  EFEITOS.caixasTexto = [];
  tela.toggleAttribute('hidden', vazia);
  const ctx = vazia ? null : tela.getContext('2d');
  if (!ctx) return;

  const [L, A] = dimensoesDaSaida();
  if (tela.width !== L || tela.height !== A) Object.assign(tela, { width: L, height: A });
  ctx.clearRect(0, 0, L, A);
  ctx.textAlign = 'center';
  ctx.lineJoin = 'round';
  const selecionada = itemSelecionado()?.item;
  const cedidos = lugaresCedidos({ inicio: t, fim: t });
  for (const { trilha, indice, cartela, cena } of noAr) {
    // A caption doesn't fade out, and at its very end it would show under the one that follows.
    const segue = (outra: NoAr): boolean =>
      outra.cartela.fim > t && (outra.trilha === trilha || noMesmoLugar(outra.cartela, cartela));
    const rendida = t >= cena.cartela.fim && noAr.some(segue);
    const caixa = isolar(ctx, () => {
      if (rendida) ctx.globalAlpha = 0;
      // A caption model may have cleared the colour.
      const corAtiva = cartela.corAtiva || TEXTO_PADRAO.corAtiva;
      const completa = { ...cena.cartela, ...cedidos.get(cartela), corAtiva };
      const familias = familiasDaCartela(cartela.fonte);
      return pintarCartela({ ...cena, ctx, cartela: completa, t, L, A, familias });
    });
    EFEITOS.caixasTexto.push({ trilha: trilha.id, indice, ...caixa });
    if (cartela === selecionada) isolar(ctx, () => emoldurar(ctx, caixa));
  }
  if (marca) pintarMarca(ctx, marca, APP.projeto.marca);
}

/** From the bottom up. A card counts at both of its ends, where the playhead snaps to. */
function cartelasEm(t: number): NoAr[] {
  const visiveis = APP.projeto.trilhas.filter(({ tipo, oculta }) => tipo === 'texto' && !oculta);
  const todas = visiveis.flatMap(({ textos }) => textos);
  return visiveis.flatMap((trilha) =>
    trilha.textos.flatMap((cartela, indice): NoAr[] => {
      if (t < cartela.inicio || cartela.fim + ENCOSTADAS < t) return [];
      const cena = emCena(cartela, todas, legivel);
      return t <= Math.max(cartela.fim, cena.cartela.fim) ? [{ trilha, indice, cartela, cena }] : [];
    }),
  );
}

function pintarCartela(cena: Cena): Retangulo {
  const textos = textosAcesos(cena.cartela);
  if (!textos) return pintarTitulo(cena);
  const estilo = estiloDaLegenda(cena.cartela.animacao);
  return 'motor' in estilo
    ? pintarPalavrasMotion(cena, estilo, textos)
    : pintarClassica(cena, estilo, textos);
}

function emoldurar(ctx: CanvasRenderingContext2D, { x0, x1, y0, y1 }: Retangulo): void {
  ctx.strokeStyle = '#137C72';
  ctx.lineWidth = Math.max(2, 0.0022 * ctx.canvas.width);
  ctx.setLineDash([8, 6]);
  ctx.strokeRect(x0, y0, x1 - x0, y1 - y0);
}
