// What becomes of music that was laid under a film when the film gets another length.

import { arredondar, numero } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoDoFilme, fimDoClipe, tempoNoArquivo } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import type { FilmeAntes } from './acabar.ts';
import { passosDosOutros } from './assentar.ts';
import type { Fechamento } from './fechamento.ts';
import { porNoLugar } from './no-lugar.ts';

/** Seconds. No piece of music is shorter. */
const MENOR_PEDACO = 0.5;
/** Music whose end is no further than this from the film's ends with it: times are stored to the millisecond. */
const PERTO_DO_FIM = 0.01;
/** The fields by which a clip is trimmed, at whatever speed. */
const CORTE = ['entrada', 'saida', 'velocidade', 'envelopeVelocidade'] as const;

/**
 * It goes on from where it began, as over any other cut, when a span of time is taken out of all tracks. It then ends behind
 * the film, until the edit is over:
 *
 *     film   | a | x | b |          | a | b |
 *     music  |           |    ->    |           |
 */
export function levarMusica(
  projeto: Pick<Projeto, 'trilhas'>,
  { passoEm }: Pick<Fechamento, 'passoEm'>,
): void {
  const outros = { has: ({ _simplesMusica }: Clipe) => !_simplesMusica };
  const { passos } = passosDosOutros(
    projeto,
    { fecham: new Set(), fundos: new Set(), passoEm, planos: [] },
    outros,
  );
  const trilhas = projeto.trilhas
    .filter(temMusica)
    .map((trilha) => ({ ...trilha, clipes: trilha.clipes.filter((clipe) => passos.has(clipe)) }));
  porNoLugar({ trilhas }, { partes: new Map(), passos, fecham: new Set() });
}

/**
 * What ended with the film still does, and none goes on over black, but on a locked track. Music that the edit itself has
 * trimmed stays as it is. False where nothing was to be done.
 */
export function acabarMusica(projeto: Pick<Projeto, 'trilhas'>, antes: FilmeAntes): boolean {
  const { trilhas } = antes;
  // A sound that this edit has made the film's music is new music.
  const era = (clipe: Clipe): Clipe | undefined => [antes.era(clipe)].find((um) => um && ehMusica(um));
  const comMusica = projeto.trilhas.filter((trilha) => !trilha.trancada && temMusica(trilha));
  const [fimAntes, fim] = [fimSemMusica({ trilhas }), fimSemMusica(projeto)];
  const mudouDeLugar = (clipe: Clipe): boolean => clipe.inicio !== (era(clipe)?.inicio ?? clipe.inicio);
  if (fim === fimAntes && !comMusica.some(({ clipes }) => clipes.filter(ehMusica).some(mudouDeLugar)))
    return false;
  for (const trilha of comMusica) {
    const { ficam, ultima } = semSobras(trilha, fim);
    for (const clipe of ficam) {
      const musica = era(clipe);
      if (musica && CORTE.some((campo) => clipe[campo] !== musica[campo])) continue;
      if (musica && clipe.inicio > fim - MENOR_PEDACO)
        clipe.inicio = arredondar(Math.max(0, musica.inicio + fim - fimAntes), 3);
      // The last piece that is left plays on for those that are gone.
      const final = clipe === ficam.at(-1) ? ultima : clipe;
      const eraFinal = era(final);
      clipe.fadeAudioSaida = final.fadeAudioSaida;
      // Music that was shortened with the film is laid out again as far as its file goes.
      if (eraFinal && fimDoClipe(eraFinal) > fimAntes - PERTO_DO_FIM && clipe._duracaoArquivo)
        clipe.saida = clipe._duracaoArquivo;
      terminarMusica(clipe, fim);
    }
  }
  return comMusica.length > 0;
}

/** Ends it there, if it doesn't end before. */
export function terminarMusica(clipe: Clipe, fim: number): void {
  const saida = Math.max(clipe.entrada + MENOR_PEDACO, tempoNoArquivo(clipe, fim - clipe.inicio));
  if (numero(clipe.saida, Number.POSITIVE_INFINITY) > saida) clipe.saida = arredondar(saida, 3);
}

/** The end of the film: such music makes none longer, not even one that is sound alone. */
export function fimSemMusica({ trilhas }: Pick<Projeto, 'trilhas'>): number {
  const semMusica = trilhas.map((trilha) => ({
    ...trilha,
    clipes: trilha.clipes.filter((clipe) => !ehMusica(clipe)),
  }));
  return duracaoDoFilme({ trilhas: semMusica });
}

export function temMusica({ clipes }: Pick<Trilha, 'clipes'>): boolean {
  return clipes.some(ehMusica);
}

export function ehMusica({ _simplesMusica }: Clipe): boolean {
  return Boolean(_simplesMusica);
}

/**
 * Takes out the later pieces of divided music that would begin after the film's end, and answers what stays, and which piece
 * was the last one.
 */
function semSobras(trilha: Trilha, fim: number): { ficam: Clipe[]; ultima: Clipe } {
  const musicas = trilha.clipes.filter(ehMusica).sort(porInicio);
  const ficam = musicas.filter(({ inicio }, i) => i === 0 || inicio <= fim - MENOR_PEDACO);
  trilha.clipes = trilha.clipes.filter((clipe) => !ehMusica(clipe) || ficam.includes(clipe));
  return { ficam, ultima: musicas.at(-1)! };
}
