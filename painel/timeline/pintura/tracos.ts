// The volume line of a track and the speed ramp of a clip, and the value beside the node being dragged.

import { limitar } from '../../../comum/numeros.ts';
import type { Clipe } from '../../../comum/projeto.ts';
import { brancoA, CORES, FONTE_UI } from '../cores.ts';
import { pontosEnvelope, pontosVelocidade } from '../envelopes.ts';
import { TL } from '../estado.ts';
import { type Caixa, caixaDoClipe, type Linha } from '../geometria.ts';
import { TELA } from '../medidas.ts';
import {
  type Faixa,
  faixaDaRampa,
  faixaDoVolume,
  type Posicao,
  posicaoNaRampa,
  posicaoNoVolume,
} from '../tracos.ts';
import { dentroDe, emPixels, type Pincel, preencher, usarLetra } from './pincel.ts';

const RAIO = 6;
const ALTURA_DO_VALOR = 22;
/** At or below this gain nothing is heard. */
const SILENCIO = 0.001;

export function pintarEnvelope(p: Pincel, linha: Linha): void {
  const faixa = faixaDoVolume(linha);
  const nos = pontosEnvelope(linha.trilha).map((no) => posicaoNoVolume(faixa, no));
  const [primeiro, ultimo] = [nos[0]!, nos.at(-1)!];
  const esquerda = { x: Math.min(0, primeiro.x), y: primeiro.y };
  const direita = { x: Math.max(TELA.largura, ultimo.x), y: ultimo.y };
  tracejarMeio(p, faixa, 0, TELA.largura, brancoA(0.16));
  tracar(p, [esquerda, ...nos, direita], CORES.acento);
  pintarNos(p, nos, CORES.acento);
}

export function pintarEnvelopeVelocidade(p: Pincel, clipe: Clipe, caixa: Caixa): void {
  const nos = pontosVelocidade(clipe).map(posicaoNaRampa(clipe, caixa));
  dentroDe(p, emPixels(caixa), 0, () => {
    const [de, ate] = [Math.max(0, caixa.x), Math.min(TELA.largura, caixa.x + caixa.w)];
    tracejarMeio(p, faixaDaRampa(caixa), de, ate, brancoA(0.18));
    tracar(p, nos, CORES.rampa);
    pintarNos(p, nos, CORES.rampa);
  });
}

/** Over all rows and outside the clip's box, where a ramp's last node has no room for its value. */
export function pintarValorDoNo(p: Pincel, linha: Linha): void {
  const { noArrastado: doVolume, noVelArrastado: daRampa } = TL;
  if (doVolume?.trilha === linha.trilha) {
    const { v } = doVolume.no;
    const db = v <= SILENCIO ? '−∞' : (20 * Math.log10(v)).toFixed(1);
    escreverAoLado(p, posicaoNoVolume(faixaDoVolume(linha), doVolume.no), `${db} dB`, CORES.acentoTexto);
  } else if (daRampa && linha.trilha.clipes.includes(daRampa.clipe)) {
    const { clipe, no } = daRampa;
    const posicao = posicaoNaRampa(clipe, caixaDoClipe(linha, clipe));
    escreverAoLado(p, posicao(no), `${no.v.toFixed(2)}×`, CORES.rampa);
  }
}

/** Unchanged volume and normal speed both lie in the middle of their band. */
function tracejarMeio(p: Pincel, { y, h }: Faixa, de: number, ate: number, cor: string): void {
  const meio = Math.floor(y + h / 2) + 0.5;
  p.setLineDash([3, 4]);
  tracar(
    p,
    [de, ate].map((x) => ({ x, y: meio })),
    cor,
    1,
  );
  p.setLineDash([]);
}

function tracar(p: Pincel, posicoes: readonly Posicao[], cor: string, espessura = 2): void {
  p.beginPath();
  for (const { x, y } of posicoes) p.lineTo(x, y);
  p.strokeStyle = cor;
  p.lineWidth = espessura;
  p.stroke();
}

function pintarNos(p: Pincel, nos: readonly Posicao[], cor: string): void {
  p.fillStyle = cor;
  p.strokeStyle = CORES.escuro;
  p.lineWidth = 2;
  for (const { x, y } of nos) {
    if (x < -RAIO - 2 || x > TELA.largura + RAIO + 2) continue;
    p.beginPath();
    p.arc(x, y, RAIO, 0, 2 * Math.PI);
    p.fill();
    p.stroke();
  }
}

/** To the node's right, or to its left where the canvas ends. */
function escreverAoLado(p: Pincel, no: Posicao, texto: string, cor: string): void {
  usarLetra(p, { fonte: `12px ${FONTE_UI}`, cor });
  const w = Math.round(p.measureText(texto).width + 12);
  const x = Math.round(no.x + 10 + w > TELA.largura ? no.x - 10 - w : no.x + 10);
  const y = Math.round(limitar(no.y - ALTURA_DO_VALOR / 2, TL.alturaRegua, TELA.altura));
  preencher(p, { x, y, w, h: ALTURA_DO_VALOR }, 'rgba(15,15,15,0.92)');
  p.fillStyle = cor;
  p.fillText(texto, x + 6, y + ALTURA_DO_VALOR / 2);
}
