// How far a clip has played into its file, by its speed and its ramp, and what a piece of the clip keeps of them.

import { arredondar, numero } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { fimNoArquivo } from '../projeto/tempo.ts';
import type { Clipe } from '../projeto/tipos.ts';
import {
  ativa,
  escreverPontos,
  pontos,
  rampaExata,
  tempoDeFonte,
  tempoDeSaida,
  velocidadeEm,
} from '../velocidade.ts';

/** The fields that tie a clip to its file; a trim keeps them as they were at the press. */
export type Janela = Pick<
  Clipe,
  'entrada' | 'saida' | 'velocidade' | 'envelopeVelocidade' | 'reverso' | '_duracaoArquivo' | '_rampaCortada'
>;

/** The fields that say how fast a clip runs. */
type Velocidade = Pick<Clipe, 'velocidade' | 'envelopeVelocidade' | 'mostrarEnvVel'>;

const QUASE_NADA = 1e-9;

/**
 * Seconds of the file that the clip has played `rel` timeline seconds after its start. Before its start and
 * past its end, where a trim reaches, the ramp's first and last speed go on.
 */
export function percorrido(clipe: Janela, rel: number): number {
  if (!ativa(clipe.envelopeVelocidade)) return rel * (numero(clipe.velocidade) || 1);
  const lista = pontos(clipe.envelopeVelocidade);
  if (rel <= 0) return rel * lista[0]!.v;
  const ultimo = lista.at(-1)!;
  const alem = rel - tempoDeSaida(lista, ultimo.t);
  return alem > 0 ? ultimo.t + alem * ultimo.v : tempoDeFonte(lista, rel);
}

/** The inverse of `percorrido`: the timeline seconds in which the clip plays `fonte` seconds of its file. */
export function tempoDePercorrer(clipe: Janela, fonte: number): number {
  if (!ativa(clipe.envelopeVelocidade)) return fonte / (numero(clipe.velocidade) || 1);
  const lista = pontos(clipe.envelopeVelocidade, fonte);
  return fonte <= 0 ? fonte / lista[0]!.v : tempoDeSaida(lista, fonte);
}

/** Gives the clip another speed, and leaves each keyframe on the moment of the file on which it stood. */
export function mudarVelocidade(clipe: Clipe, campos: Partial<Velocidade>): void {
  const antes = { ...clipe };
  Object.assign(clipe, campos);
  if (tempoParado(clipe)) return;
  // A bar that is dragged comes here often: with the usual three decimals the keyframes would wander.
  for (const chave of clipe.chaves ?? [])
    chave.t = arredondar(tempoDePercorrer(clipe, percorrido(antes, chave.t)), 6);
}

/**
 * The speed fields of the piece from `entrada` to `saida` of the clip's file. A reversed clip is turned around
 * before its ramp applies, so its ramp counts back from the out point.
 */
export function rampaDoPedaco(
  clipe: Janela,
  entrada: number,
  saida: number | null,
  escrever = escreverPontos,
): Pick<Clipe, 'velocidade' | 'envelopeVelocidade'> {
  const { velocidade } = clipe;
  const rampa = rampaExata(clipe);
  const fim = fimNoArquivo(clipe);
  const envelopeVelocidade = clipe.reverso
    ? envelopeDoPedaco(rampa, 0, fim - (saida ?? fim), fim - entrada, escrever)
    : envelopeDoPedaco(rampa, clipe.entrada, entrada, saida, escrever);
  // A stretch at 1× is no ramp, and the constant speed that the ramp overruled would come back.
  return { envelopeVelocidade, velocidade: ativa(rampa) && !ativa(envelopeVelocidade) ? 1 : velocidade };
}

/**
 * The ramp between two moments of the file, counted from the first; without `novaSaida` it runs to the end.
 * A flat stretch stays a ramp, which holds its speed; only one at 1× is the empty text.
 */
export function envelopeDoPedaco(
  envelope: unknown,
  entradaAntiga: number,
  novaEntrada: number,
  novaSaida?: number | null,
  escrever = escreverPontos,
): string {
  if (!ativa(envelope)) return '';
  const lista = pontos(envelope);
  const de = numero(novaEntrada) - numero(entradaAntiga);
  const ate = (novaSaida ?? Number.POSITIVE_INFINITY) - numero(entradaAntiga);
  const pedaco = [
    { t: de, v: velocidadeEm(lista, de + QUASE_NADA) },
    ...lista.filter(({ t }) => t > de + QUASE_NADA && t < ate - QUASE_NADA),
    ...(Number.isFinite(ate) ? [{ t: ate, v: velocidadeEm(lista, ate - QUASE_NADA) }] : []),
  ].map(({ t, v }) => ({ t: t - de, v }));
  // One point alone would not count as a ramp.
  if (pedaco.length === 1) pedaco.push({ t: 1, v: pedaco[0]!.v });
  const texto = escrever(pedaco);
  return ativa(texto) ? texto : '';
}
