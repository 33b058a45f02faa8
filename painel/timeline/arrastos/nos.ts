// Adding, dragging and removing the nodes of a volume line or a speed ramp. A drag keeps the list that was
// read at its press and writes it at every move, so its node stays the same one when it passes a neighbour.

import { volumeEm } from '../../../comum/envelope.ts';
import { arredondar, limitar } from '../../../comum/numeros.ts';
import { duracaoBruta } from '../../../comum/projeto.ts';
import type { Ponto } from '../../../comum/velocidade.ts';
import { chave } from '../../i18n.ts';
import { guardarEnvelope, guardarVelocidade } from '../envelopes.ts';
import { TL } from '../estado.ts';
import { seg } from '../geometria.ts';
import { agendar } from '../tela.ts';
import {
  type AlvoDeRampa,
  type AlvoDeVolume,
  andarComNo,
  ganhoEm,
  type Posicao,
  tempoDoNo,
  velocidadeNaAltura,
} from '../tracos.ts';
import { pontoDe } from '../zonas.ts';
import { seguirEdicao } from './seguir.ts';

/** The smallest step of time that an envelope's text holds. */
const CENTESIMO = 0.01;

/** A press on the line adds a node with the gain that the line has there, so the sound stays as it was. */
export function arrastarPontoEnvelope(e: PointerEvent, { trilha, pontos, k, faixa }: AlvoDeVolume): void {
  const t = tempoEm(pontoDe(e).x);
  const no = pontos[k] ?? { t, v: volumeEm(trilha.envelope, t) };
  if (k < 0) {
    pontos.push(no);
    guardarEnvelope(trilha, pontos);
  }
  seguirEdicao(e, {
    aoMover({ x, y }) {
      Object.assign(no, { t: tempoEm(x), v: ganhoEm(faixa, y) });
      guardarEnvelope(trilha, pontos);
      TL.aoMexerEnvelope?.(trilha);
    },
    aoLimpar() {
      TL.noArrastado = null;
    },
    aoSoltar: () => TL.aoMudar?.(chave('envelope')),
  });
  TL.noArrastado = { trilha, no };
  agendar();
}

/** A press on the line adds a node at the pointer's speed. The first and the last node keep their time. */
export function arrastarNoVelocidade(e: PointerEvent, alvo: AlvoDeRampa): void {
  const { trilha, clipe, pontos, k } = alvo;
  TL.aoComecarAparar?.(trilha);
  const outros = pontos.filter((_, i) => i !== k);
  const no = pontos[k] ?? noSobOPonteiro(alvo, outros, pontoDe(e));
  if (k < 0) {
    pontos.push(no);
    guardarVelocidade(clipe, pontos);
  }
  const naPonta = no === pontos[0] || no === pontos.at(-1);
  const bruta = duracaoBruta(clipe);
  let { t } = no;
  let andado = 0;
  seguirEdicao(e, {
    aoMover({ y, d }) {
      // Only the way across moves the node in time. The clip's length changes with the node's speed, so the
      // pointer's own place would be another second of the file after a drag straight up.
      const v = velocidadeNaAltura(alvo.faixa, y);
      t = andarComNo(outros, bruta, { t, v }, d - andado);
      andado = d;
      Object.assign(no, naPonta ? { v } : { t: noMeio(t, bruta), v });
      guardarVelocidade(clipe, pontos);
    },
    aoLimpar() {
      TL.noVelArrastado = null;
    },
    aoSoltar: () => TL.aoMudar?.(chave('rampa de velocidade')),
  });
  TL.noVelArrastado = { clipe, no };
  agendar();
}

export function removerPontoEnvelope({ trilha, pontos, k }: AlvoDeVolume): void {
  guardarEnvelope(trilha, pontos.toSpliced(k, 1));
  TL.aoMudar?.(chave('remover nó'));
}

export function removerNoVelocidade({ trilha, clipe, pontos, k }: AlvoDeRampa): void {
  TL.aoComecarAparar?.(trilha);
  guardarVelocidade(clipe, pontos.toSpliced(k, 1));
  TL.aoMudar?.(chave('remover nó de velocidade'));
}

const tempoEm = (x: number): number => Math.max(0, seg(x));

function noSobOPonteiro({ clipe, faixa }: AlvoDeRampa, outros: readonly Ponto[], { x, y }: Posicao): Ponto {
  const v = velocidadeNaAltura(faixa, y);
  const bruta = duracaoBruta(clipe);
  return { t: noMeio(tempoDoNo(outros, bruta, v, seg(x) - clipe.inicio), bruta), v };
}

/** Kept off the clip's ends: a node on top of an end node would take its place and never move again. */
const noMeio = (t: number, bruta: number): number => arredondar(limitar(t, CENTESIMO, bruta - CENTESIMO), 2);
