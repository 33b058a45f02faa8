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

/**
 * On the line between two nodes, a drag adds one. It does so only once the pointer has left the place of the press: most people
 * who click there mean the clip.
 */
export function arrastarPontoEnvelope(e: PointerEvent, alvo: AlvoDeVolume): void {
  const { trilha, pontos, k, faixa } = alvo;
  const aperto = pontoDe(e);
  let no = pontos[k];
  seguirEdicao(e, {
    aoMover({ x, y }) {
      no ??= novoPonto(alvo, aperto);
      TL.noArrastado = { trilha, no };
      Object.assign(no, { t: tempoEm(x), v: ganhoEm(faixa, y) });
      guardarEnvelope(trilha, pontos);
      TL.aoMexerEnvelope?.(trilha);
    },
    aoLimpar() {
      TL.noArrastado = null;
    },
    aoSoltar: (moveu) => moveu && no && TL.aoMudar?.(chave('envelope')),
  });
  if (no) TL.noArrastado = { trilha, no };
  agendar();
}

/** The same on a speed ramp. The first and the last node keep their time. */
export function arrastarNoVelocidade(e: PointerEvent, alvo: AlvoDeRampa): void {
  const { trilha, clipe, pontos, k } = alvo;
  TL.aoComecarAparar?.(trilha);
  const aperto = pontoDe(e);
  const outros = pontos.filter((_, i) => i !== k);
  const bruta = duracaoBruta(clipe);
  let no = pontos[k];
  const naPonta = no !== undefined && (no === pontos[0] || no === pontos.at(-1));
  let t = no?.t ?? 0;
  let andado = 0;
  seguirEdicao(e, {
    aoMover({ y, d }) {
      if (!no) {
        no = novoNo(alvo, aperto);
        t = no.t;
      }
      TL.noVelArrastado = { clipe, no };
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
    aoSoltar: (moveu) => moveu && no && TL.aoMudar?.(chave('rampa de velocidade')),
  });
  if (no) TL.noVelArrastado = { clipe, no };
  agendar();
}

/** For a double click on the line. The sound stays as it was. */
export function porPontoEnvelope(alvo: AlvoDeVolume, lugar: Posicao): void {
  novoPonto(alvo, lugar);
  guardarEnvelope(alvo.trilha, alvo.pontos);
  TL.aoMudar?.(chave('envelope'));
}

export function porNoVelocidade(alvo: AlvoDeRampa, lugar: Posicao): void {
  TL.aoComecarAparar?.(alvo.trilha);
  novoNo(alvo, lugar);
  guardarVelocidade(alvo.clipe, alvo.pontos);
  TL.aoMudar?.(chave('rampa de velocidade'));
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

/** With the gain that the line has there. */
function novoPonto({ trilha, pontos }: AlvoDeVolume, { x }: Posicao): Ponto {
  const t = tempoEm(x);
  const no = { t, v: volumeEm(trilha.envelope, t) };
  pontos.push(no);
  return no;
}

/** At the pointer's speed. */
function novoNo({ clipe, pontos, faixa }: AlvoDeRampa, { x, y }: Posicao): Ponto {
  const v = velocidadeNaAltura(faixa, y);
  const bruta = duracaoBruta(clipe);
  const no = { t: noMeio(tempoDoNo(pontos, bruta, v, seg(x) - clipe.inicio), bruta), v };
  pontos.push(no);
  return no;
}

/** Kept off the clip's ends: a node on top of an end node would take its place and never move again. */
const noMeio = (t: number, bruta: number): number => arredondar(limitar(t, CENTESIMO, bruta - CENTESIMO), 2);
