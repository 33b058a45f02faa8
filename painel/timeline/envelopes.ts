// A track's volume line and a clip's speed ramp as points that can be edited, and back into their texts.

import { pontosDeVolume } from '../../comum/envelope.ts';
import { numero } from '../../comum/numeros.ts';
import { type Clipe, duracaoBruta, type Trilha } from '../../comum/projeto.ts';
import { escrito } from '../../comum/registro.ts';
import { escreverPontos, type Ponto, pontosEscritos } from '../../comum/velocidade.ts';

export function pontosEnvelope(trilha: Trilha): Ponto[] {
  const texto = escrito(trilha.envelope).trim();
  return texto ? pontosDeVolume(texto) : [{ t: 0, v: numero(trilha.volume, 1) }];
}

/** The nodes as written, none added at the ends; without a ramp, a flat line at the clip's speed. */
export function pontosVelocidade(clipe: Clipe): Ponto[] {
  const texto = escrito(clipe.envelopeVelocidade).trim();
  const v = numero(clipe.velocidade) || 1;
  return texto ? pontosEscritos(texto) : [0, duracaoBruta(clipe)].map((t) => ({ t, v }));
}

export function guardarEnvelope(trilha: Trilha, pontos: Ponto[]): void {
  trilha.envelope = emOrdem(pontos);
}

export function guardarVelocidade(clipe: Clipe, pontos: Ponto[]): void {
  clipe.envelopeVelocidade = emOrdem(pontos);
}

/** Sorts the caller's own list: a drag goes on with it. */
function emOrdem(pontos: Ponto[]): string {
  return escreverPontos(pontos.sort((a, b) => a.t - b.t));
}
