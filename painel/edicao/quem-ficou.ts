// Who has stayed behind when an edit moved others. Each clip is compared with itself as it was before.

import { agrupar } from '../../comum/agrupar.ts';
import { andamJuntos, emSincronia, tempoNaTimeline } from '../../comum/clipes.ts';
import { clipesOuvidos } from '../../comum/falas.ts';
import { type Clipe, fimDoClipe, fimNoArquivo, type Projeto, type Trilha } from '../../comum/projeto.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** Seconds. Rounding moves clips by less. */
const QUASE = 0.01;

export type Destino = 'ficou' | 'andou' | 'sumiu';

/**
 * Whether of two linked clips that ran in step only one has moved, and either is a voice. One that has come back into step with
 * another of its linked clips makes right what an earlier edit has left.
 */
export function deixouVinculadas(antes: Filme, agora: Filme): boolean {
  const destinoDe = compararCom(agora);
  const atuais = porId(agora);
  const vozes = new Set(
    clipesOuvidos(antes).flatMap(({ trilha, clipe }) => (ehVozLivre(trilha) ? clipe : [])),
  );
  const vinculados = antes.trilhas.flatMap(({ clipes }) => clipes.filter(({ grupo }) => grupo));
  return [...agrupar(vinculados, ({ grupo }) => grupo).values()].some((juntos) => {
    const { ficou: ficaram = [], andou: andaram = [] } = Object.fromEntries(agrupar(juntos, destinoDe));
    const deixou = (clipe: Clipe): boolean =>
      ficaram.some((um) => (vozes.has(um) || vozes.has(clipe)) && emCompasso(clipe, um));
    const voltou = (clipe: Clipe): boolean =>
      ficaram.some((um) => !emCompasso(clipe, um) && emCompasso(atuais.get(clipe._id)!, um));
    return andaram.some((clipe) => deixou(clipe) && !voltou(clipe));
  });
}

/** Tells what has become of a clip by now. One that was only trimmed stays, as long as the rest of it plays when it did. */
export function compararCom(agora: Filme): (era: Clipe) => Destino {
  const atuais = porId(agora);
  return (era) => {
    const clipe = atuais.get(era._id);
    if (!clipe) return 'sumiu';
    const pontas = [Math.max(era.entrada, clipe.entrada), Math.min(fimNoArquivo(era), fimNoArquivo(clipe))];
    return pontas.some((t) => Math.abs(tempoNaTimeline(clipe, t) - tempoNaTimeline(era, t)) > QUASE)
      ? 'andou'
      : 'ficou';
  };
}

function porId({ trilhas }: Filme): ReadonlyMap<unknown, Clipe> {
  return new Map(trilhas.flatMap(({ clipes }) => clipes.map((clipe) => [clipe._id, clipe])));
}

/** Of different files, nothing tells how far apart they were begun. But what was cut together begins or ends together. */
function emCompasso(um: Clipe, outro: Clipe): boolean {
  if (um.caminho === outro.caminho) return emSincronia(um, outro);
  const perto = (a: number, b: number): boolean => Math.abs(a - b) < QUASE;
  return (
    andamJuntos(um, outro) && (perto(um.inicio, outro.inicio) || perto(fimDoClipe(um), fimDoClipe(outro)))
  );
}

/** No edit takes the clips of a locked track along. */
export function ehVozLivre({ tipo, trancada }: Trilha): boolean {
  return tipo === 'audio' && !trancada;
}
