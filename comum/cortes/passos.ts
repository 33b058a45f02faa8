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
import { planosDasVozes } from './planos-das-vozes.ts';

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
    agora,
  }: Pick<Fechamento, 'fecham'> & { passoEm: PassoEm; planos?: readonly Clipe[]; agora?: readonly Clipe[] },
  cortados: { has(clipe: Clipe): boolean },
): Map<Clipe, number> {
  const passos = new Map<Clipe, number>();
  const doGrupo = new Map<string, number>();
  const doFilme = filmados({ trilhas });
  const vozes = trilhas.flatMap((trilha) =>
    trilha.tipo === 'audio' ? sonsInteiros(trilha).filter(ehVoz) : [],
  );
  const seus = planosDasVozes(
    vozes.sort(([a], [b]) => porInicio(a, b)),
    planos,
    agora,
  );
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
    const voz = vozAntes(sons, som, passos);
    const daVoz = voz && passos.get(voz.at(-1)!);
    if (daVoz === undefined) return passoEm(momentoDe(clipe), clipe, Number.NEGATIVE_INFINITY);
    if (continua(voz!, som)) return daVoz;
    const espera = daVoz + fimDoSom(voz!) - inicio;
    return Math.max(passoEm(momentoDe(clipe), clipe, espera), espera);
  };
  const continua = (voz: Som, [clipe]: Som): boolean =>
    Math.abs(clipe.inicio - fimDoSom(voz)) < MESMO_FOLEGO && !clipe._sobre && !seus.has(clipe);
  /** One that was laid to a shot a little early goes along with that shot all the same. */
  const momentoDe = (clipe: Clipe): number => (seus.get(clipe) ?? clipe).inicio;
  /** As they are heard afterwards: shots that change places take their voices along. */
  const emOrdem = (sons: readonly Som[]): Som[] => {
    const lugares = new Map<Som, number>();
    for (const som of sons) {
      const [{ inicio }] = som;
      const voz = vozAntes([...lugares.keys(), som], som, passos);
      const livre = (): number => inicio + passoEm(momentoDe(som[0]), som[0], Number.NEGATIVE_INFINITY);
      lugares.set(
        som,
        voz && continua(voz, som)
          ? lugares.get(voz)! + inicio - voz[0].inicio
          : ehVoz(som)
            ? livre()
            : inicio,
      );
    }
    return sons.toSorted((a, b) => lugares.get(a)! - lugares.get(b)!);
  };
  const vez = (trilha: Trilha): number => (fecham.has(trilha) ? 0 : trilha.tipo === 'video' ? 1 : 2);
  const doSom = (trilha: Trilha): boolean =>
    trilha.tipo === 'audio' && !trilha.trancada && !fecham.has(trilha);
  const faladas = trilhas.filter((trilha) => doSom(trilha) && ehFalada(trilhas, trilha));
  for (const trilha of trilhas.toSorted((a, b) => vez(a) - vez(b))) {
    // Voices wait for each other also where they have tracks of their own.
    const juntas = faladas.includes(trilha) ? faladas : [trilha];
    if (juntas[0] !== trilha) continue;
    const inteiros = juntas.flatMap(sonsInteiros).sort(([a], [b]) => porInicio(a, b));
    const sons = doSom(trilha) ? emOrdem(inteiros) : inteiros;
    for (const clipe of sons.flat()) {
      if (cortados.has(clipe)) continue;
      const passo = fecham.has(trilha) ? passoEm(clipe.inicio, clipe) : passoDe(clipe, trilha, sons);
      passos.set(clipe, passo);
      if (clipe.grupo && !doGrupo.has(clipe.grupo)) doGrupo.set(clipe.grupo, passo);
    }
  }
  return passos;
}

/** Whether something that the track plays has captions. Nothing else tells a voice from a song. */
function ehFalada(trilhas: readonly Trilha[], { clipes }: Trilha): boolean {
  return trilhas.some(({ textos }) =>
    textos.some(({ _ouvidaEm }) => clipes.some(({ caminho }) => caminho === _ouvidaEm)),
  );
}

/** Of those in front of it, the last to end. What was heard at the same time still is. */
function vozAntes(sons: readonly Som[], som: Som, passos: ReadonlyMap<Clipe, number>): Som | undefined {
  const fim = (um: Som): number => fimDoSom(um) + (passos.get(um.at(-1)!) ?? 0);
  const separados = (a: Som, b: Som): boolean => fimDoSom(a) < b[0].inicio + QUASE;
  const antes = sons
    .slice(0, sons.indexOf(som))
    .filter((um) => ehVoz(um) && (separados(um, som) || separados(som, um)));
  return antes.sort((a, b) => fim(a) - fim(b)).at(-1);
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
