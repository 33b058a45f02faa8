// Which track the others give way to, once its voice is heard somewhere else.

import { clipeSoa, trilhaSoa, vozDe } from './ouvidos.ts';
import { duracaoNaTimeline } from './projeto/tempo.ts';
import type { Cartela, Clipe, Projeto, Trilha } from './projeto/tipos.ts';

/**
 * Call it when `item` or its sound has left the track `origem`. If that track lowers the others, the one on which
 * more seconds of its files are now heard takes over: the music would play at full level over the voice.
 */
export function passarDucking(
  { trilhas, audio }: Pick<Projeto, 'trilhas' | 'audio'>,
  origem: Trilha,
  item: Clipe | Cartela,
): void {
  if (origem.id !== audio.duckingTrilha) return;
  const falas = new Set([item, ...origem.clipes].map(({ caminho }) => caminho));
  const comVoz = [origem, ...trilhas.filter((trilha) => trilha !== origem)]
    .map((trilha) => ({
      trilha,
      segundos: segundosDe(trilha, falas),
      daVoz: segundosDaVoz(trilha, trilhas, falas),
    }))
    .filter(({ segundos }) => segundos > 0);
  const ouvidas = comVoz.filter(({ trilha }) => trilhaSoa(trilha, trilhas));
  // The person may have muted the voice for a moment, or be listening to another track alone.
  const [maior] = (ouvidas.length ? ouvidas : comVoz).sort(
    (a, b) => b.daVoz - a.daVoz || b.segundos - a.segundos,
  );
  if (!maior) return;
  audio.duckingTrilha = maior.trilha.id;
  for (const clipe of trilhas.flatMap(({ clipes }) => clipes))
    if (clipe._falaCom === origem.id) clipe._falaCom = maior.trilha.id;
}

/** With what is linked to its clips, which stays part of its voice. */
function segundosDaVoz(voz: Trilha, trilhas: readonly Trilha[], arquivos: ReadonlySet<unknown>): number {
  const daVoz = vozDe(voz);
  return trilhas.reduce((soma, trilha) => {
    const clipes = trilha.clipes.filter((clipe) => daVoz(clipe, trilha));
    return soma + segundosDe({ clipes }, arquivos);
  }, 0);
}

function segundosDe({ clipes }: Pick<Trilha, 'clipes'>, arquivos: ReadonlySet<unknown>): number {
  return clipes
    .filter((clipe) => arquivos.has(clipe.caminho) && clipeSoa(clipe))
    .reduce((soma, clipe) => soma + duracaoNaTimeline(clipe), 0);
}
