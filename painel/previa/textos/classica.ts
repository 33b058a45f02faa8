// Captions whose words stay in a block, in which the spoken one lights up.

import {
  disporPalavras,
  ENTRADAS_DA_CARTELA,
  type EstiloClassico,
  type Imagem,
  janelas,
  LARGURA_DA_LINHA,
  type Lugar,
  medidasDaLegenda,
  moverImagem,
  movimentoSfx,
  type Retangulo,
} from '../../../comum/legendas.ts';
import {
  type Cena,
  caixaDoBloco,
  escrever,
  isolar,
  larguraDoContorno,
  reducaoDe,
  usarTamanho,
} from './pincel.ts';

/**
 * Lays the words out at their resting size, then draws them one by one, the spoken one enlarged.
 * Returns the block's box even when nothing is drawn.
 */
export function pintarClassica(cena: Cena, estilo: EstiloClassico, todas: readonly string[]): Retangulo {
  const { ctx, cartela, t, L } = cena;
  const tempos = janelas(cartela);
  // The last word that has begun, so it stays lit through a pause until the next one; -1 before
  // the first.
  const falada = tempos.findLastIndex(({ de }) => de <= t);
  const textos = estilo.umaPorVez ? [todas[Math.max(0, falada)]!] : todas;
  // With one word at a time `textos` has a single entry, so the active index is 0, or -1 before
  // the first word.
  const ativa = estilo.umaPorVez ? Math.min(0, falada) : falada;

  const usual = medidasDaLegenda(L, cartela.tamanho, estilo).base;
  // Measured over all words at the larger size, even when one shows at a time, so that the size
  // doesn't change from word to word.
  const reducao = reducaoDe(cena, todas, Math.floor(usual * estilo.escala), LARGURA_DA_LINHA * L);
  const medidas = medidasDaLegenda(L, cartela.tamanho, estilo, textos, reducao);
  const { base } = medidas;
  const maior = Math.floor(base * estilo.escala);
  const maiuscula = usarTamanho(cena, base);
  // Widths at `base`, scaled up for the active word: with base 50 and maior 60, 100 becomes 120.
  const normais = textos.map((texto) => ctx.measureText(texto).width);
  const { lugares, bloco, imagem } = disporPalavras(cena, medidas, {
    textos,
    larguras: normais.map((largura, i) => (i === ativa ? (largura * maior) / base : largura)),
    // Lines break by each word's larger size, so that they stay as they are when another one lights up.
    reguas: normais.map((largura) => largura * Math.max(1, maior / base)),
    maiuscula,
  });
  const caixa = caixaDoBloco(bloco, base);
  if (estilo.umaPorVez && falada < 0) return caixa;

  // Seconds since the spoken word began, so the movement starts over with each word.
  const u = t - (tempos[falada]?.de ?? t);
  if (falada >= 0) moverCartela(cena, estilo, imagem, u);
  for (const [i, lugar] of lugares.entries()) {
    const texto = textos[i]!;
    if (i === ativa) {
      // Raised, or the larger word would hang below the others.
      const erguido = { ...lugar, topo: lugar.topo - Math.floor((maior - base) * 0.42) };
      // Isolated because the active word shifts the origin, changes the size and may set a shadow,
      // none of which may reach the words drawn after it.
      isolar(ctx, () => pintarAtiva(cena, estilo, { ...erguido, texto, tamanho: maior }));
    } else {
      const y = lugar.topo + maiuscula;
      escrever(ctx, texto, { x: lugar.cx, y, cor: cartela.cor, contorno: larguraDoContorno(base) });
    }
  }
  return caixa;
}

/** Moves all that is drawn next, as the export moves its picture of the card. An effect replaces the entrance. */
function moverCartela(
  { ctx, cartela, A }: Cena,
  { entrada }: EstiloClassico,
  { cx, cy, largura, altura }: Imagem,
  u: number,
): void {
  const movimento =
    movimentoSfx(cartela.sfx, u, largura, altura) ??
    moverImagem(ENTRADAS_DA_CARTELA[entrada], { U: u, W: largura, A });
  // Turns and zooms about the card's middle: the origin goes there first and is taken back last.
  // In another order the card would swing around the canvas corner.
  ctx.translate(cx + movimento.dx, cy + movimento.dy);
  ctx.rotate(movimento.giro);
  ctx.scale(movimento.zoom, movimento.zoom);
  ctx.translate(-cx, -cy);
}

type Ativa = Lugar & { texto: string; tamanho: number };

/**
 * Draws around the word's middle, so `y` is half a capital below the origin. `largura` is already
 * the enlarged width.
 */
function pintarAtiva(cena: Cena, estilo: EstiloClassico, { texto, cx, topo, largura, tamanho }: Ativa): void {
  const { ctx, cartela } = cena;
  const maiuscula = usarTamanho(cena, tamanho);
  ctx.translate(cx, topo + maiuscula / 2);
  const y = maiuscula / 2;
  const contorno = larguraDoContorno(tamanho) * (estilo.contorno ?? 1);
  if (estilo.destaque === 'caixa') {
    // With tamanho 100, largura 300 and maiuscula 70 the box is 344 by 110, its corners 22 by
    // default; a `raio` of 0.5 or more gives round ends.
    const [W, H] = [largura + 0.44 * tamanho, maiuscula + 0.4 * tamanho];
    ctx.beginPath();
    ctx.roundRect(-W / 2, -H / 2, W, H, H * Math.min(0.5, estilo.raio ?? 0.2));
    ctx.fillStyle = cartela.corAtiva;
    ctx.fill();
    escrever(ctx, texto, { y, cor: '#000' });
  } else if (estilo.destaque === 'halo') {
    ctx.shadowColor = cartela.corAtiva;
    ctx.shadowBlur = 0.55 * tamanho;
    escrever(ctx, texto, { y, cor: '#fff', contorno });
  } else {
    escrever(ctx, texto, { y, cor: cartela.corAtiva, contorno });
  }
}
