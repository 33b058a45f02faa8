// Where the transform handles lie on the stage, and what a drag of each makes of the clip's framing.
// Points are screen pixels from the centre of the preview's frame.

import { margemDoGiro } from '../../../comum/camera.ts';
import { deitado, esticamento } from '../../../comum/forma.ts';
import { LIMITES, type Limite } from '../../../comum/limites.ts';
import { arredondar, limitar } from '../../../comum/numeros.ts';
import type { Clipe } from '../../../comum/projeto.ts';
import { type Alcance, noAlcance } from '../../../comum/quadro-das-chaves.ts';
import type { Caixa, Ponto } from '../../kit/medidas.ts';
import type { Transformacao } from '../efeitos/chaves.ts';

/** The handles' rectangle, turned about its centre by `rotacao` degrees. */
export type Moldura = Caixa & { centro: Ponto; rotacao: number };

/** What a drag remembers of its press. `quadro` is the frame's size on screen. */
export type Aperto = { ponto: Ponto; quadro: Caixa; inicial: Transformacao; alcance: Alcance };

export type Lado = keyof Caixa;

/** Pixels from the rectangle's lower edge to the rotation handle, and from that handle to the stage's edge. */
const GIRO = { afastamento: 24, margem: 18 };

/** Degrees. */
const IMA = { passo: 90, alcance: 3, comShift: 15 };

/**
 * The rectangle shows the stored scale, also below 1, where the picture stays as it is. It goes along with the picture
 * only while it covers the frame: the hand needs it there.
 */
export function molduraDe(clipe: Clipe, { escala, x, y, rotacao }: Transformacao, quadro: Caixa): Moldura {
  const ampliacao = margemDoGiro(rotacao, quadro.largura, quadro.altura);
  const lado = (qual: Lado): number => quadro[qual] * ampliacao * escala * esticadoEm(clipe, qual);
  const lugar = noAlcance({ escala, x, y }, { x: 1, y: 1 });
  const desvio = { x: -lugar.x * quadro.largura * ampliacao, y: -lugar.y * quadro.altura * ampliacao };
  return { largura: lado('largura'), altura: lado('altura'), centro: girar(desvio, rotacao), rotacao };
}

/** Below the rectangle, and held inside the stage so that it can be reached when the corners can't. */
export function lugarDoGiro({ centro, altura, rotacao }: Moldura, palco: Caixa): Ponto {
  const abaixo = girar({ x: 0, y: altura / 2 + GIRO.afastamento }, rotacao);
  const dentro = (valor: number, lado: number): number =>
    limitar(valor, GIRO.margem - lado / 2, lado / 2 - GIRO.margem);
  return { x: dentro(centro.x + abaixo.x, palco.largura), y: dentro(centro.y + abaixo.y, palco.altura) };
}

/** The clip's field that stretches this side of the screen: the stretch comes before a quarter turn. */
export function campoDoLado(clipe: Clipe, lado: Lado): 'esticarX' | 'esticarY' {
  return (lado === 'largura') === deitado(clipe) ? 'esticarY' : 'esticarX';
}

export function esticadoEm(clipe: Clipe, lado: Lado): number {
  return esticamento(clipe)?.[campoDoLado(clipe, lado) === 'esticarX' ? 'x' : 'y'] ?? 1;
}

/**
 * The shift comes before the turn and its enlargement, so the pointer's way is taken back through both. It ends where
 * the picture does.
 */
export function posicaoArrastada({ ponto, quadro, inicial, alcance }: Aperto, ponteiro: Ponto): Ponto {
  const ampliacao = margemDoGiro(inicial.rotacao, quadro.largura, quadro.altura);
  const caminho = girar({ x: ponteiro.x - ponto.x, y: ponteiro.y - ponto.y }, -inicial.rotacao);
  const x = inicial.x - caminho.x / Math.max(1, quadro.largura * ampliacao);
  const y = inicial.y - caminho.y / Math.max(1, quadro.altura * ampliacao);
  const lugar = noAlcance({ escala: inicial.escala, x, y }, alcance);
  return { x: arredondar(lugar.x, 4), y: arredondar(lugar.y, 4) };
}

/** The export never draws a clip smaller than the frame. A smaller value that is stored stays, or grows. */
export function escalaArrastada({ ponto, inicial }: Aperto, ponteiro: Ponto): number {
  const fator = Math.hypot(ponteiro.x, ponteiro.y) / Math.max(1, Math.hypot(ponto.x, ponto.y));
  const menor = Math.min(1, inicial.escala);
  return noLimite(inicial.escala * fator, { ...LIMITES.chave.escala, menor });
}

/** `de` is the side's stretch at the press. Distances run along the rectangle's own axis. */
export function esticadoArrastado(
  { ponto, inicial }: Aperto,
  ponteiro: Ponto,
  lado: Lado,
  de: number,
): number {
  const distancia = (um: Ponto): number =>
    Math.abs(girar(um, -inicial.rotacao)[lado === 'largura' ? 'x' : 'y']);
  const fator = Math.max(1, distancia(ponteiro)) / Math.max(8, distancia(ponto));
  return noLimite(de * fator, LIMITES.clipe.esticarX);
}

/**
 * Of the angles that look alike, the one nearest to `anterior`, the drag's last: a jump of a whole turn
 * where the pointer passes the left of the centre would make an animated clip spin.
 */
export function giroArrastado(
  { ponto, inicial }: Aperto,
  ponteiro: Ponto,
  { anterior, shift }: { anterior: number; shift: boolean },
): number {
  const medido = inicial.rotacao + anguloDe(ponteiro) - anguloDe(ponto);
  const angulo = medido + multiploDe(360, anterior - medido);
  if (shift) return multiploDe(IMA.comShift, angulo);
  const reto = multiploDe(IMA.passo, angulo);
  return Math.abs(angulo - reto) < IMA.alcance ? reto : arredondar(angulo, 2);
}

function girar({ x, y }: Ponto, graus: number): Ponto {
  const [seno, cosseno] = [Math.sin((graus * Math.PI) / 180), Math.cos((graus * Math.PI) / 180)];
  return { x: x * cosseno - y * seno, y: x * seno + y * cosseno };
}

const noLimite = (valor: number, { menor, maior }: Limite): number =>
  arredondar(limitar(valor, menor, maior), 4);

const anguloDe = ({ x, y }: Ponto): number => (Math.atan2(y, x) * 180) / Math.PI;

const multiploDe = (passo: number, valor: number): number => Math.round(valor / passo) * passo;
