// What goes along when clips move, are trimmed or change their speed: the clips that are linked to them, and the cards
// that stand over them. What a cut takes along is told in corte-do-filme.ts.

import { acompanharFilme } from './cartelas.ts';
import { type Clipe, type Projeto, porInicio, type Trilha } from './projeto.ts';
import { emSincronia, levarVinculado, repartirSom, vinculadosA } from './vinculos.ts';

/** The fields that say when a clip plays which moment of its file. */
const TEMPOS = ['inicio', 'entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar'] as const;

/**
 * `edicao` changes the times of clips, most of them on this track, and neither adds nor removes any. For `revezam`, see
 * `acompanharFilme`.
 */
export function comTomadaInteira(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  edicao: () => void,
  { revezam = true }: { revezam?: boolean } = {},
): void {
  repartirSom(projeto, trilha);
  const levarCartelas = acompanharFilme(projeto, { falada: trilha, revezam });
  const antes = new Map<Clipe, Clipe>(
    projeto.trilhas.flatMap(({ clipes }) => clipes).map((clipe) => [clipe, { ...clipe }]),
  );
  edicao();
  const mudaram = new Map(
    [...antes].filter(([clipe, antigo]) => TEMPOS.some((campo) => clipe[campo] !== antigo[campo])),
  );
  for (const vinculado of vinculadosA(projeto, [...mudaram.keys()])) {
    const doGrupo = [...antes].filter(
      ([clipe]) => clipe !== vinculado.clipe && clipe.grupo === vinculado.clipe.grupo,
    );
    // Of several films that share a group, a sound goes along with the one that it is heard with.
    const juntos = doGrupo.filter(([, antigo]) => emSincronia(antigo, vinculado.clipe));
    const par = (juntos.length ? juntos : doGrupo).find(([clipe]) => mudaram.has(clipe));
    if (!par) continue;
    const { trilha: dele, clipe } = vinculado;
    if (!levarVinculado(clipe, ...par)) dele.clipes = dele.clipes.filter((um) => um !== clipe);
    dele.clipes.sort(porInicio);
  }
  levarCartelas();
}
