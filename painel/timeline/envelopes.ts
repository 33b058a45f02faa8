// A track's volume line and a clip's speed ramp as points that can be edited, and back into their texts.

import { mudarVelocidade } from '../../comum/clipes.ts';
import { pontosDeVolume } from '../../comum/envelope.ts';
import { numero } from '../../comum/numeros.ts';
import { type Clipe, duracaoBruta, type Trilha } from '../../comum/projeto.ts';
import { escrito } from '../../comum/registro.ts';
import { ativa, escreverPontos, type Ponto, pontosEscritos } from '../../comum/velocidade.ts';

/** An empty line stands at 1, not at the track's volume: the two are multiplied. */
export function pontosEnvelope(trilha: Trilha): Ponto[] {
  return pontosDeVolume(trilha.envelope);
}

/** The nodes as written, none added at the ends; without a ramp, a flat line at the clip's speed. */
export function pontosVelocidade(clipe: Clipe): Ponto[] {
  const texto = escrito(clipe.envelopeVelocidade).trim();
  const v = numero(clipe.velocidade) || 1;
  if (ativa(texto)) return pontosEscritos(texto);
  // Nodes that all stand at 1× are no ramp either: the clip plays at its constant speed.
  const tempos = texto.includes(',') ? pontosEscritos(texto).map(({ t }) => t) : [0, duracaoBruta(clipe)];
  return tempos.map((t) => ({ t, v }));
}

/** No points at all make the flat line that changes nothing. */
export function guardarEnvelope(trilha: Trilha, pontos: Ponto[]): void {
  trilha.envelope = emOrdem(pontos.length ? pontos : [{ t: 0, v: 1 }]);
}

export function guardarVelocidade(clipe: Clipe, pontos: Ponto[]): void {
  const envelopeVelocidade = emOrdem(pontos);
  // A line drawn at 1× is no ramp, and the constant speed that the ramp overruled would come back.
  mudarVelocidade(clipe, { envelopeVelocidade, ...(!ativa(envelopeVelocidade) && { velocidade: 1 }) });
}

/** Sorts the caller's own list: a drag goes on with it. */
function emOrdem(pontos: Ponto[]): string {
  return escreverPontos(pontos.sort((a, b) => a.t - b.t));
}
