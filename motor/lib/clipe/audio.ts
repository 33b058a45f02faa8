// The sound side of an edit: beats to cut on, music that gives way to the voice, volume lines.

import { PASSO_MINIMO, pontosDeVolume } from '../../../comum/envelope.ts';
import { limitar } from '../../../comum/numeros.ts';
import { trechos } from '../../../comum/velocidade.ts';
import { curto, decimais, linha, porTrechos } from '../programas/grafo.ts';

export { batidas, PERIODICIDADE_MINIMA } from './audio/batidas.ts';

export const DUCKING = {
  /** Of the compressor, which hears every voice at full scale: the others then lie some 12 dB lower. */
  limiar: 0.2,
  razao: 9,
  /** Shorter ones would let a voice begin with a click in the music, and let the music come up between two syllables. */
  ataqueMs: 80,
  solturaMs: 800,
  /** About -21 dBFS: a voice that was recorded louder is turned down to it, and so is the noise of its room. */
  nivel: 0.09,
  /** About -40 dBFS: what is quieter then is background and lowers nothing. */
  portaDeRuido: 0.01,
} as const;

/**
 * Two graph lines that lower `musica` under the voice. `voz` names a copy of the voice that is used up as the trigger. All of it
 * is brought to one level first: a quiet recording or a soft syllable would lower the music less than a loud one. Nothing turns it
 * up before the gate, because in a long pause the noise of the room would then lower the music by itself.
 */
export function duckingPartes(musica: string, voz: string, saida: string): [string, string] {
  const { limiar, razao, ataqueMs, solturaMs, nivel, portaDeRuido } = DUCKING;
  const gatilho = `${voz}_sc`;
  const nivelar = `acompressor=threshold=${nivel}:ratio=20:attack=5:release=9000`;
  const porta = `agate=threshold=${portaDeRuido}:range=0.0005:ratio=20:attack=5:release=250:makeup=64`;
  const compressor = `sidechaincompress=threshold=${limiar}:ratio=${razao}:attack=${ataqueMs}:release=${solturaMs}:makeup=1`;
  return [
    // The gate turns up what it lets through until nearly all of it is clipped, and so equally loud.
    linha([voz], ['highpass=f=120', nivelar, porta, 'asoftclip=type=hard'], [gatilho]),
    linha([musica, gatilho], [compressor], [saida]),
  ];
}

export function ducking(musica: string, voz: string, saida: string): string {
  return duckingPartes(musica, voz, saida).join(';');
}

/**
 * Moves a sound to the left (-1) or to the right (1), as the browser's panner does: one channel goes round in a circle, of
 * two the one on the far side comes over. FFmpeg has spread the one channel over both at 0.707 by then.
 */
export function panorama(pan: number, mono = false): string[] {
  const p = limitar(pan, -1, 1);
  if (!p) return [];
  const angulo = ((mono ? (p + 1) / 2 : p < 0 ? p + 1 : p) * Math.PI) / 2;
  const ganhos = [Math.cos(angulo), Math.sin(angulo)].map((g) => decimais(g * (mono ? Math.SQRT2 : 1), 4));
  const [esquerda, direita] = ganhos;
  const lados = mono
    ? [`${esquerda}*c0`, `${direita}*c1`]
    : p < 0
      ? [`c0+${esquerda}*c1`, `${direita}*c1`]
      : [`${esquerda}*c0`, `c1+${direita}*c0`];
  return [`pan=stereo|c0=${lados[0]}|c1=${lados[1]}`];
}

/** A volume line as an expression of `t`; it holds commas, so it stands between quotes in a graph. */
export function envelope(texto: unknown): string {
  const lista = pontosDeVolume(texto);
  const primeiro = lista[0]!;
  if (lista.length === 1) return curto(primeiro.v);
  const subidas = trechos(lista).map(([a, b]) => {
    const dura = decimais(Math.max(PASSO_MINIMO, b.t - a.t), 4);
    return {
      ate: curto(b.t),
      valor: `(${curto(a.v)}+(${decimais(b.v - a.v, 4)})*(t-${curto(a.t)})/${dura})`,
    };
  });
  return porTrechos(
    't',
    [{ ate: curto(primeiro.t), valor: curto(primeiro.v) }, ...subidas],
    curto(lista.at(-1)!.v),
  );
}
