// How long a clip stands on the timeline. Page and render must agree to the millisecond, or a cut
// opens a gap or an overlap.

import { RE_IMAGEM } from '../midia.ts';
import { numero } from '../numeros.ts';
import { escrito } from '../registro.ts';
import { ativa, duracaoFinal } from '../velocidade.ts';
import type { Clipe } from './tipos.ts';

export type Corte = Pick<
  Clipe,
  'caminho' | 'entrada' | 'saida' | 'congelar' | 'velocidade' | 'envelopeVelocidade' | '_duracaoArquivo'
>;

/** What a photo gets that says neither how long it stands nor where it ends. */
export const SEGUNDOS_DE_FOTO = 4;

/**
 * Timeline seconds of a clip, at least 0.1; only a freeze may be shorter. `duracaoArquivo` is the length
 * of its file; without it the clip's own measurement counts, then its out point.
 */
export function duracaoClipe(clipe: Partial<Corte>, duracaoArquivo?: number | null): number {
  const parado = tempoParado(clipe);
  if (parado) return parado;

  const saida = ponto(clipe.saida);
  const arquivo =
    medida(duracaoArquivo) ?? medida(clipe._duracaoArquivo) ?? saida ?? Number.POSITIVE_INFINITY;
  const bruta = Math.max(0.05, Math.min(saida ?? arquivo, arquivo) - numero(clipe.entrada));
  if (!Number.isFinite(bruta)) return 0.1;
  return Math.max(
    0.1,
    ativa(clipe.envelopeVelocidade)
      ? duracaoFinal(clipe.envelopeVelocidade, bruta)
      : bruta / (numero(clipe.velocidade) || 1),
  );
}

/**
 * The seconds that a clip's file counts for, which has `medidos` now. Where the clip was cut from a longer one, the last
 * picture stands for the rest.
 */
export function duracaoDoArquivo(clipe: Partial<Corte>, medidos: number): number {
  return Math.max(medidos, medida(clipe._duracaoArquivo) ?? numero(clipe.saida));
}

/**
 * Timeline seconds of a clip that is one still picture, 0 for one that moves. Speed means
 * nothing to a still. A photo is one even without a freeze.
 */
export function tempoParado(clipe: Partial<Corte>): number {
  const congelar = numero(clipe.congelar);
  if (congelar > 0) return congelar;
  if (!RE_IMAGEM.test(escrito(clipe.caminho))) return 0;
  const saida = ponto(clipe.saida);
  return saida === null ? SEGUNDOS_DE_FOTO : Math.max(0.1, saida - numero(clipe.entrada));
}

/** The refusal of a clip that has no out point, in a file that tells no length. */
export function semDuracao({ caminho }: Pick<Corte, 'caminho'>): Error {
  return new Error(
    `clipe "${caminho}" sem \`saida\` e sem como medir a duração — passe --cortes=entrada:saida ou grave \`saida\` no projeto`,
  );
}

function ponto(saida: unknown): number | null {
  return saida === null || saida === undefined ? null : numero(saida);
}

/** Probes give 0 for a length that the file doesn't tell, as recordings of a browser don't. */
function medida(duracao: unknown): number | null {
  return numero(duracao) > 0 ? numero(duracao) : null;
}
