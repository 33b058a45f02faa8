// Captions whose every word moves by itself. The words keep their places: the spoken one grows about its own
// centre and never pushes its neighbours.

import {
  disporPalavras,
  type EstiloPorPalavra,
  janelas,
  LARGURA_DA_LINHA,
  type Lugar,
  letrasDe,
  medidasDaLegenda,
  type Retangulo,
} from '../../../comum/legendas.ts';
import { limitar } from '../../../comum/numeros.ts';
import {
  type Cena,
  caixaDoBloco,
  escrever,
  isolar,
  larguraDoContorno,
  reducaoDe,
  usarTamanho,
} from './pincel.ts';
import { estaAtiva, type Palavra, type Pose, poseDaPalavra, poseDaTarja, type Tarja } from './poses.ts';

/** Pixels: the text size, the height of a capital, and that from a capital's top to the foot of a "g". */
type Corpo = { S: number; maiuscula: number; altura: number };
type PalavraNoLugar = Palavra & Lugar & Corpo;
type Faixa = [x: number, y: number, largura: number, altura: number];

/** The parts of a word that show, about the middle of its capitals. W is its width and S the text size. */
const RECORTES: Readonly<
  Record<NonNullable<Pose['recorte']>['forma'], (fracao: number, W: number, S: number) => Faixa[]>
> = {
  esquerda: (fracao, W, S) => (fracao ? [[-W / 2 - 0.2 * S, -S, fracao * W + 0.2 * S, 2 * S]] : []),
  direita: (fracao, W, S) => (fracao ? [[W / 2 - fracao * W, -S, fracao * W + 0.2 * S, 2 * S]] : []),
  cortina: (fracao, W, S) => [[-W / 2 - 0.15 * S, (0.45 - 0.9 * fracao) * S, W + 0.3 * S, 0.9 * S * fracao]],
  iris: (fracao, W, S) => [[(-fracao * (W + 0.3 * S)) / 2, -0.45 * S, fracao * (W + 0.3 * S), 0.9 * S]],
  persiana: (fracao, W, S) =>
    Array.from({ length: 8 }, (_, i) => [
      -W / 2 - 0.15 * S,
      (0.12 * i - 0.45) * S,
      W + 0.3 * S,
      0.12 * S * fracao,
    ]),
};

export function pintarPalavrasMotion(
  cena: Cena,
  estilo: EstiloPorPalavra,
  textos: readonly string[],
): Retangulo {
  const { ctx, cartela, t, L, A } = cena;
  const usual = medidasDaLegenda(L, cartela.tamanho).base;
  const reducao = reducaoDe(cena, textos, usual, LARGURA_DA_LINHA * L);
  const medidas = medidasDaLegenda(L, cartela.tamanho, {}, textos, reducao);
  const S = medidas.base;
  const maiuscula = usarTamanho(cena, S);
  const { actualBoundingBoxAscent, actualBoundingBoxDescent } = ctx.measureText('Hg');
  const corpo = { S, maiuscula, altura: actualBoundingBoxAscent + actualBoundingBoxDescent };
  const larguras = textos.map((texto) => ctx.measureText(texto).width);
  const { lugares, bloco } = disporPalavras(cena, medidas, { textos, larguras, maiuscula });
  const palavras = janelas(cartela).map(
    (janela, indice): PalavraNoLugar => ({
      ...janela,
      ...lugares[indice]!,
      ...corpo,
      texto: textos[indice]!,
      indice,
    }),
  );

  const ativa = palavras.findLast((palavra) => estaAtiva(palavra, t));
  if (ativa && estilo.entrada === 'tarja') pintarTarja(cena, estilo, ativa, palavras[ativa.indice - 1]);
  // The spoken word lies over the others, as in the export.
  for (const palavra of [...palavras.filter((uma) => uma !== ativa), ...(ativa ? [ativa] : [])]) {
    const pose = poseDaPalavra(estilo, palavra, { t, inicio: cartela.inicio, S, L, A });
    const tinta =
      palavra === ativa
        ? { cor: cartela.corAtiva, contorno: larguraDoContorno(S) * estilo.escala }
        : { cor: cartela.cor, contorno: larguraDoContorno(S) };
    if (pose) isolar(ctx, () => pintarPalavra(cena, palavra, pose, pose.naTarja ? NA_TARJA : tinta));
  }
  return caixaDoBloco(bloco, S);
}

type Tinta = { cor: string; contorno: number };
const NA_TARJA: Tinta = { cor: '#101010', contorno: 0 };

function pintarTarja(
  { ctx, cartela, t }: Cena,
  { raio = 0.3 }: EstiloPorPalavra,
  ativa: PalavraNoLugar,
  anterior: PalavraNoLugar | undefined,
): void {
  const tarjaDe = ({ cx, topo, largura, maiuscula, S }: PalavraNoLugar): Tarja => ({
    cx,
    cy: topo + maiuscula / 2,
    largura: largura + 0.44 * S,
    altura: 1.18 * S,
  });
  const { cx, cy, largura, altura } = poseDaTarja(
    tarjaDe(ativa),
    anterior && tarjaDe(anterior),
    t - ativa.de,
  );
  ctx.beginPath();
  ctx.roundRect(cx - largura / 2, cy - altura / 2, largura, altura, raio * altura);
  ctx.fillStyle = cartela.corAtiva;
  ctx.fill();
}

function pintarPalavra({ ctx, cartela }: Cena, palavra: PalavraNoLugar, pose: Pose, tinta: Tinta): void {
  const { texto, cx, topo, largura, S, maiuscula, altura } = palavra;
  const { fantasma, sombra, recorte, feixe, letras } = pose;
  const y = maiuscula / 2;
  const aoCentro = (sx: number, sy: number): void => {
    ctx.scale(sx, sy);
    ctx.translate(0, (maiuscula - altura) / 2);
  };
  const copia = (pintar: () => void, opacidade: number): void =>
    isolar(ctx, () => {
      ctx.globalAlpha *= opacidade;
      pintar();
    });

  // The export turns and scales a word about the middle of its line, which lies below that of its capitals.
  ctx.translate(cx, topo + altura / 2);
  if (fantasma) {
    copia(() => {
      aoCentro(fantasma.escala, fantasma.escala);
      escrever(ctx, texto, { y, ...tinta });
    }, fantasma.opacidade);
  }
  ctx.globalAlpha *= limitar(pose.opacidade, 0, 1);
  ctx.translate(pose.dx, pose.dy);
  ctx.rotate((pose.giro * Math.PI) / 180);
  aoCentro(pose.escala * pose.sx, pose.escala * pose.sy);
  if (sombra) {
    const desvio = sombra / pose.escala;
    // With the word's outline, or it would stay hidden behind that.
    copia(() => escrever(ctx, texto, { ...tinta, x: desvio, y: y + desvio, cor: '#000' }), 0.85);
  }
  if (pose.sobreParada) escrever(ctx, texto, { y, ...tinta, cor: cartela.cor });
  // A word that is all revealed shows its accents too, which reach beyond the bands.
  if (recorte && recorte.fracao < 1) recortar(ctx, RECORTES[recorte.forma](recorte.fracao, largura, S));
  if (letras) pintarLetras(ctx, palavra, letras, tinta);
  else escrever(ctx, texto, { y, ...tinta });
  if (feixe !== undefined) {
    const banda = 0.22 * largura;
    recortar(ctx, [[-largura / 2 + (largura + banda) * feixe - banda, -S, banda, 2 * S]]);
    escrever(ctx, texto, { y, cor: '#fff' });
  }
}

function recortar(ctx: CanvasRenderingContext2D, faixas: readonly Faixa[]): void {
  ctx.beginPath();
  for (const faixa of faixas) ctx.rect(...faixa);
  ctx.clip();
}

/** Measured one by one the letters lose their kerning, so they are spread over the width of the word. */
function pintarLetras(
  ctx: CanvasRenderingContext2D,
  { texto, largura, maiuscula }: PalavraNoLugar,
  escalas: readonly number[],
  tinta: Tinta,
): void {
  const letras = letrasDe(texto).map((letra) => ({ letra, ocupa: ctx.measureText(letra).width }));
  const fator = largura / (letras.reduce((soma, { ocupa }) => soma + ocupa, 0) || 1);
  let x = -largura / 2;
  for (const [i, { letra, ocupa }] of letras.entries()) {
    const escala = escalas[i];
    if (!escala) return;
    isolar(ctx, () => {
      ctx.translate(x + (ocupa * fator) / 2, 0);
      ctx.scale(escala, escala);
      escrever(ctx, letra, { y: maiuscula / 2, ...tinta });
    });
    x += ocupa * fator;
  }
}
