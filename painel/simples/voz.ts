// Who speaks in the film, and how loud music may be under that voice.

import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { clipesOuvidos, ditasDe, type Falas } from '../../comum/falas.ts';
import { ganhoDoClipe } from '../../comum/ganho.ts';
import { arredondar } from '../../comum/numeros.ts';
import { duracaoNaTimeline, type Projeto } from '../../comum/projeto.ts';

type Filme = Pick<Projeto, 'trilhas'>;
type Parte = ClipeNaTrilha & { segundos: number };

/** Beside the film's own sound, and at most. */
export const VOLUME_DA_MUSICA = 0.25;
/** dB between the voice and the music under it. */
const FOLGA = 10;
/**
 * dB of that gap which are left to ducking. It lowers music by more, but counting on all of it would make the music as loud as the
 * voice in every pause.
 */
const ABAIXA = 4;

/**
 * On the track on which most is said, the clip that says most. Where nobody has heard the film, what is heard longest
 * is taken for the voice.
 */
export function vozDoFilme(filme: Filme, falas: Falas): ClipeNaTrilha | undefined {
  const ditas = ditasDe(filme, falas).map((dita): Parte => ({ ...dita, segundos: dita.fim - dita.inicio }));
  const porOuvir = clipesOuvidos(filme).filter(({ clipe }) => !falas.get(clipe.caminho));
  const partes = ditas.length
    ? ditas
    : porOuvir.map((lugar): Parte => ({ ...lugar, segundos: duracaoNaTimeline(lugar.clipe) }));
  const trilha = aMaior(partes, (parte) => parte.trilha);
  const clipe = aMaior(
    partes.filter((parte) => parte.trilha === trilha),
    (parte) => parte.clipe,
  );
  return trilha && clipe && { trilha, clipe };
}

/** `volumes` are in LUFS, by file. What nobody could measure is taken for as loud as it should be. Noise isn't ducked: `abaixa` is 0. */
export function volumeSobAVoz(
  { trilhas }: Filme,
  voz: ClipeNaTrilha | undefined,
  musica: string,
  volumes: ReadonlyMap<string, number | null>,
  abaixa = ABAIXA,
): number {
  const daMusica = volumes.get(musica);
  const daVoz = voz && volumes.get(voz.clipe.caminho);
  if (!voz || typeof daMusica !== 'number' || typeof daVoz !== 'number') return VOLUME_DA_MUSICA;
  const ganho = ganhoDoClipe(voz.clipe, voz.trilha, trilhas, voz.clipe.inicio);
  const maior = ganho * 10 ** ((daVoz - FOLGA + abaixa - daMusica) / 20);
  return arredondar(Math.min(VOLUME_DA_MUSICA, maior), 3);
}

function aMaior<T>(partes: readonly Parte[], qual: (parte: Parte) => T): T | undefined {
  const somas = new Map<T, number>();
  for (const parte of partes) somas.set(qual(parte), (somas.get(qual(parte)) ?? 0) + parte.segundos);
  return [...somas].sort(([, a], [, b]) => b - a)[0]?.[0];
}
