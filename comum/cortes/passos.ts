// How far each clip goes that stands over a film that is cut.

import { FRESTA } from '../limites.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { cedeu } from './ceder.ts';
import type { Fechamento } from './fechamento.ts';
import { QUASE } from './folgas.ts';
import { filmados } from './papel.ts';

/** Seconds. What is shorter is an effect. */
const MENOR_VOZ = 1.5;
/** Seconds. A voice that goes on so soon speaks of the same. */
const MESMO_FOLEGO = 0.5;

/** All that somebody's blade or a cut has left of one sound. */
type Som = [Clipe, ...Clipe[]];
/** A voice that would go less far than `minimo` has to wait until the one before it is over. */
type PassoEm = (t: number, clipe: Clipe, minimo?: number) => number;

/**
 * In seconds; none for those that are cut themselves. Linked clips go as far as their picture. A song or a narration in
 * several pieces is one sound, as it was before somebody divided it, and so is a photo: the song would skip.
 */
export function passosDosOutros(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  {
    fecham,
    passoEm,
    planos = [...fecham].flatMap(({ clipes }) => clipes),
  }: Pick<Fechamento, 'fecham'> & { passoEm: PassoEm; planos?: readonly Pick<Clipe, 'inicio'>[] },
  cortados: { has(clipe: Clipe): boolean },
): Map<Clipe, number> {
  const passos = new Map<Clipe, number>();
  const doGrupo = new Map<string, number>();
  const doFilme = filmados({ trilhas });
  const passoDe = (clipe: Clipe, { tipo, trancada }: Trilha, sons: readonly Som[]): number => {
    const { grupo, inicio, caminho } = clipe;
    if (trancada) return 0;
    if (grupo) return doGrupo.get(grupo) ?? passoEm(inicio, clipe);
    const ehSom = tipo === 'audio' && !doFilme.has(caminho);
    if (!ehSom && !tempoParado(clipe)) return passoEm(inicio, clipe);
    const som = sons.find((pedacos) => pedacos.includes(clipe))!;
    const anterior = passos.get(som[som.indexOf(clipe) - 1]!);
    if (anterior !== undefined) return anterior;
    if (!ehSom || !ehVoz(som)) return passoEm(inicio, clipe);
    const voz = vozAntes(sons, som);
    const daVoz = voz && passos.get(voz.at(-1)!);
    if (daVoz === undefined) return passoEm(inicio, clipe, Number.NEGATIVE_INFINITY);
    const vao = inicio - fimDoSom(voz!);
    const comPlano = planos.some((plano) => Math.abs(plano.inicio - inicio) < QUASE);
    if (vao < MESMO_FOLEGO && !clipe._sobre && !comPlano) return daVoz;
    return Math.max(passoEm(inicio, clipe, daVoz - vao), daVoz - vao);
  };
  const vez = (trilha: Trilha): number => (fecham.has(trilha) ? 0 : trilha.tipo === 'video' ? 1 : 2);
  for (const trilha of trilhas.toSorted((a, b) => vez(a) - vez(b))) {
    const sons = fecham.has(trilha) ? [] : sonsInteiros(trilha);
    for (const clipe of trilha.clipes.toSorted(porInicio)) {
      if (cortados.has(clipe)) continue;
      const passo = fecham.has(trilha) ? passoEm(clipe.inicio, clipe) : passoDe(clipe, trilha, sons);
      passos.set(clipe, passo);
      if (clipe.grupo && !doGrupo.has(clipe.grupo)) doGrupo.set(clipe.grupo, passo);
    }
  }
  return passos;
}

/** The one that is over when this one begins. */
function vozAntes(sons: readonly Som[], som: Som): Som | undefined {
  const antes = sons.filter((um) => um !== som && fimDoSom(um) < som[0].inicio + QUASE && ehVoz(um));
  return antes.sort((a, b) => fimDoSom(a) - fimDoSom(b)).at(-1);
}

/** Effects are heard over what is said, and so are the sound of pictures and music. */
function ehVoz(som: Som): boolean {
  return !som[0].grupo && !som[0]._simplesMusica && fimDoSom(som) - som[0].inicio > MENOR_VOZ - QUASE;
}

function fimDoSom(som: Som): number {
  return fimDoClipe(som.at(-1)!);
}

/** The track's clips in order of start, with those in one list that are one sound, in pieces. */
export function sonsInteiros({ clipes }: Pick<Trilha, 'clipes'>): Som[] {
  const sons: Som[] = [];
  for (const clipe of clipes.toSorted(porInicio)) {
    const som = sons.findLast((pedacos) => segue(pedacos.at(-1)!, clipe));
    if (som) som.push(clipe);
    else sons.push([clipe]);
  }
  return sons;
}

/** Where one had to give way to the other, or that one to wait, they touch only since. */
function segue(antes: Clipe, { caminho, inicio, _sobre }: Clipe): boolean {
  const encosta = antes.inicio < inicio && inicio < fimDoClipe(antes) + FRESTA;
  return antes.caminho === caminho && encosta && !cedeu(antes) && !_sobre;
}
