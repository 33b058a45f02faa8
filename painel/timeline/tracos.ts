// Where a track's volume line and a clip's speed ramp stand on the canvas, and what a point of the canvas
// means on them. Painting and hit testing share one outline, so the line that is seen is the one grabbed.

import { limitar } from '../../comum/numeros.ts';
import { type Clipe, duracaoBruta, type Trilha } from '../../comum/projeto.ts';
import {
  escreverPontos,
  type Ponto,
  pontos,
  tempoDeFonte,
  tempoDeSaida,
  trechos,
} from '../../comum/velocidade.ts';
import { pontosEnvelope, pontosVelocidade } from './envelopes.ts';
import { type Caixa, caixaDoClipe, faixaDosClipes, type Linha, linhas, px } from './geometria.ts';

export type Posicao = { x: number; y: number };

/** The rows of pixels between a line's highest and lowest value. */
export type Faixa = Pick<Caixa, 'y' | 'h'>;

/** `pontos` were read for this hit; `k` is the one under the pointer, or -1 on the line between them. */
export type AlvoDeVolume = { trilha: Trilha; pontos: Ponto[]; k: number; faixa: Faixa };
export type AlvoDeRampa = AlvoDeVolume & { clipe: Clipe };

const MAIOR_GANHO = 2;
/** The ramp's band runs from the reciprocal of this speed up to it, with 1× in the middle. */
const MAIOR_VELOCIDADE = 4;

// How near counts, in pixels.
const FOLGA_DA_FAIXA = 10;
const FOLGA_DO_NO = 10;
const FOLGA_DO_NO_DA_RAMPA = 11;
const FOLGA_DA_LINHA = 12;

export const mostraVolume = ({ tipo, mostrarEnvelope }: Trilha): boolean =>
  Boolean(mostrarEnvelope) && tipo !== 'texto';

export const faixaDoVolume = ({ topo, altura }: Linha): Faixa => ({ y: topo + 4, h: altura - 8 });

/** Above the clip's name. The lowest rows have no room for both, and the ramp runs over the name. */
export const faixaDaRampa = ({ y, h }: Faixa): Faixa => ({ y: y + 4, h: Math.max(8, h - 22) });

export const ganhoEm = (faixa: Faixa, y: number): number => MAIOR_GANHO * fracaoEm(faixa, y);

export const velocidadeNaAltura = (faixa: Faixa, y: number): number =>
  MAIOR_VELOCIDADE ** (2 * fracaoEm(faixa, y) - 1);

export function posicaoNoVolume(faixa: Faixa, { t, v }: Ponto): Posicao {
  return { x: px(t), y: yDaFracao(faixa, v / MAIOR_GANHO) };
}

/** Places a node where its moment of the file plays; a speed beyond the band stands at the band's edge. */
export function posicaoNaRampa(clipe: Clipe, caixa: Caixa): (no: Ponto) => Posicao {
  const faixa = faixaDaRampa(caixa);
  const bruta = duracaoBruta(clipe);
  const rampa = pontos(escreverPontos(pontosVelocidade(clipe)), bruta);
  const porSegundo = caixa.w / tempoDeSaida(rampa, bruta);
  return ({ t, v }) => ({
    x: caixa.x + tempoDeSaida(rampa, t) * porSegundo,
    y: yDaFracao(faixa, (Math.log(v) / Math.log(MAIOR_VELOCIDADE) + 1) / 2),
  });
}

/**
 * The second of the file at which a node of speed `v`, put among the `outros`, plays `rel` seconds into the
 * clip. The node's own speed counts on the way to it, which is what keeps it under the pointer.
 */
export function tempoDoNo(outros: readonly Ponto[], bruta: number, v: number, rel: number): number {
  const rampa = pontos(escreverPontos(outros), bruta);
  for (const [a, b] of trechos(rampa)) {
    const t = a.t + (rel - tempoDeSaida(rampa, a.t)) * velocidadeAte(a, v);
    if (t <= b.t) return limitar(t, a.t, bruta);
  }
  return bruta;
}

/**
 * The second of the file to which a node moves when it is dragged `passo` seconds of the timeline on. Between
 * two of the `outros` it stays with the pointer; without a `passo` it stays on its second, whatever its speed.
 */
export function andarComNo(outros: readonly Ponto[], bruta: number, { t, v }: Ponto, passo: number): number {
  const rampa = pontos(escreverPontos(outros), bruta);
  const caminho = trechos(rampa).flatMap(([a, b]) => {
    const media = velocidadeAte(a, v);
    return [
      { t: a.t, v: media },
      { t: b.t, v: media },
    ];
  });
  return passo ? tempoDeFonte(caminho, tempoDeSaida(caminho, t) + passo) : t;
}

/** The node or the stretch of a volume line at the point. Only the first track that reaches it is tried. */
export function pontoEnvelopeEm(x: number, y: number): AlvoDeVolume | null {
  const linha = linhas().find(
    (uma) => mostraVolume(uma.trilha) && naFaixa(faixaDoVolume(uma), y, FOLGA_DA_FAIXA),
  );
  if (!linha) return null;
  const { trilha } = linha;
  const faixa = faixaDoVolume(linha);
  const nos = pontosEnvelope(trilha);
  const traco = nos.map((no) => posicaoNoVolume(faixa, no));
  const k = acertar(traco, { x, y }, FOLGA_DO_NO);
  return k === null ? null : { trilha, pontos: nos, k, faixa };
}

/** The same for a speed ramp. One on an audio track is only drawn. */
export function pontoVelocidadeEm(x: number, y: number): AlvoDeRampa | null {
  const linha = linhas().find((uma) => uma.trilha.tipo === 'video' && naFaixa(faixaDosClipes(uma), y));
  if (!linha) return null;
  const { trilha } = linha;
  for (const clipe of trilha.clipes.filter(({ mostrarEnvVel }) => mostrarEnvVel)) {
    const caixa = caixaDoClipe(linha, clipe);
    if (x < caixa.x || x > caixa.x + caixa.w) continue;
    const nos = pontosVelocidade(clipe);
    const k = acertar(nos.map(posicaoNaRampa(clipe, caixa)), { x, y }, FOLGA_DO_NO_DA_RAMPA);
    if (k !== null) return { trilha, clipe, pontos: nos, k, faixa: faixaDaRampa(caixa) };
  }
  return null;
}

/** Seconds of the file that play in one of the timeline, on the way from a node to one of speed `v`. */
const velocidadeAte = (a: Ponto, v: number): number =>
  1 /
  tempoDeSaida(
    [
      { t: 0, v: a.v },
      { t: 1, v },
    ],
    1,
  );

const fracaoEm = (faixa: Faixa, y: number): number => limitar(1 - (y - faixa.y) / faixa.h, 0, 1);

const yDaFracao = ({ y, h }: Faixa, fracao: number): number => y + (1 - limitar(fracao, 0, 1)) * h;

const naFaixa = (faixa: Faixa, y: number, folga = 0): boolean =>
  y >= faixa.y - folga && y <= faixa.y + faixa.h + folga;

/** The index of the node at the point, -1 on the line between nodes, null beside the line. */
function acertar(traco: readonly Posicao[], { x, y }: Posicao, folgaDoNo: number): number | null {
  const k = traco.findIndex((no) => Math.hypot(no.x - x, no.y - y) <= folgaDoNo);
  return k >= 0 || Math.abs(alturaDoTraco(traco, x) - y) <= FOLGA_DA_LINHA ? k : null;
}

/** Straight between nodes, and level beyond the first and the last. */
function alturaDoTraco(traco: readonly Posicao[], x: number): number {
  const a = traco.findLast((no) => no.x <= x) ?? traco[0]!;
  const b = traco.find((no) => no.x > x) ?? a;
  return a === b ? a.y : a.y + ((b.y - a.y) * (x - a.x)) / (b.x - a.x);
}
