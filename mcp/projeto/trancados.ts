// Tells an agent what a locked track has kept as it was while the film changed.

import { segundoDoArquivo } from '../../comum/clipes.ts';
import { type Clipe, fimDoClipe, NOTAVEL, type Projeto, type Trilha } from '../../comum/projeto.ts';
import { avisos } from './cartelas.ts';

/** Call it before an edit, and the function that it returns afterwards, with the clips that were changed. */
export function notarTrancados(projeto: Projeto): (mudaram: readonly Clipe[]) => string | undefined {
  const trancadas = projeto.trilhas.filter(({ tipo, trancada }) => trancada && tipo === 'video');
  const antes = trancadas.map(
    (trilha) => [trilha, trilha.clipes.map((um) => filmeSob(projeto, trilha, um))] as const,
  );
  return (mudaram) => {
    const solta = antes.find(([trilha, eram]) =>
      trilha.clipes.some((um, i) => !mesmoMomento(eram[i], filmeSob(projeto, trilha, um))),
    )?.[0];
    return avisos(
      vinculadoQueFicou(projeto, mudaram),
      solta &&
        `a trilha "${solta.nome}" está trancada: o que ela põe por cima do filme ficou onde estava, e já não cobre a mesma parte dele`,
    );
  };
}

type MomentoDoFilme = { caminho: string; segundo: number };

/** The moment of the film over which a picture begins. */
function filmeSob({ trilhas }: Projeto, trilha: Trilha, { inicio }: Clipe): MomentoDoFilme | undefined {
  const filme = trilhas
    .slice(0, trilhas.indexOf(trilha))
    .filter(({ tipo, oculta }) => tipo === 'video' && !oculta)
    .flatMap(({ clipes }) => clipes)
    .find((um) => um.inicio <= inicio + NOTAVEL && inicio + NOTAVEL < fimDoClipe(um));
  return filme && { caminho: filme.caminho, segundo: segundoDoArquivo(filme, inicio) };
}

function mesmoMomento(era: MomentoDoFilme | undefined, agora: MomentoDoFilme | undefined): boolean {
  return !era || (era.caminho === agora?.caminho && Math.abs(era.segundo - agora.segundo) < NOTAVEL);
}

function vinculadoQueFicou({ trilhas }: Projeto, mudaram: readonly Clipe[]): string | undefined {
  const grupos = new Set(mudaram.flatMap(({ grupo }) => grupo || []));
  const ficou = (clipe: Clipe): boolean => grupos.has(clipe.grupo ?? '') && !mudaram.includes(clipe);
  const presa = trilhas.find(({ trancada, clipes }) => trancada && clipes.some(ficou));
  return (
    presa &&
    `a trilha "${presa.nome}" está trancada: o que nela é vinculado a este trecho ficou onde estava, e som e imagem podem ter saído de sincronia`
  );
}
