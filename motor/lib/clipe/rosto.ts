// The way of a camera that follows a face.

import { PADRAO } from '../../../comum/chaves.ts';
import { tempoDePercorrer } from '../../../comum/clipes.ts';
import { tempoParado } from '../../../comum/projeto/duracao.ts';
import type { Chave, Clipe } from '../../../comum/projeto/tipos.ts';
import { centroEm, chavesDoTrecho } from '../../../comum/rosto.ts';
import { ativa as rampaAtiva } from '../../../comum/velocidade.ts';
import { finito } from '../programas/grafo.ts';

export { chavesDoTrecho } from '../../../comum/rosto.ts';

/** Seconds of the file between two places on a speed ramp, where the way bends with the speed. */
const PASSO = 0.1;

/**
 * Where the face stands in the picture while the clip plays the file from `de` to `ate`: in seconds of the clip, with
 * `x` and `y` as fractions of the picture that is mirrored and turned.
 */
export function caminhoDoRosto(clipe: Clipe, de: number, ate: number): Chave[] {
  const lidas = (clipe.rosto?.chaves ?? []).map((chave, i) => {
    const ler = (campo: 't' | 'x' | 'y'): number => finito(chave[campo], `rosto.chaves[${i}].${campo}`);
    return { ...chave, t: ler('t'), x: ler('x'), y: ler('y') };
  });
  const caminho = tempoParado(clipe)
    ? [{ t: de, ...centroEm(lidas, clipe.reverso ? ate : de) }]
    : chavesDoTrecho(lidas, de, ate, clipe.reverso);
  const noClipe = ({ t, x, y }: Pick<Chave, 't' | 'x' | 'y'>): Chave => ({
    ...PADRAO,
    ...naTela(clipe, x, y),
    t: tempoDePercorrer(clipe, t - de),
  });
  if (caminho.length < 2 || !rampaAtiva(clipe.envelopeVelocidade)) return caminho.map(noClipe);
  return Array.from({ length: Math.ceil((ate - de) / PASSO) + 1 }, (_, i) => {
    const t = Math.min(ate, de + i * PASSO);
    return { ...noClipe({ t, ...centroEm(caminho, t) }), curva: 'linear' };
  });
}

function naTela({ espelhar, girar }: Clipe, doArquivo: number, y: number): Pick<Chave, 'x' | 'y'> {
  const x = espelhar ? 1 - doArquivo : doArquivo;
  switch (Number(girar)) {
    case 90:
      return { x: 1 - y, y: x };
    case 180:
      return { x: 1 - x, y: 1 - y };
    case 270:
      return { x: y, y: 1 - x };
    default:
      return { x, y };
  }
}
