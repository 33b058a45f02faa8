// What goes along when clips of a track move, are trimmed or change their speed: the clips that are linked to them, and
// the cards that stand over them. What a cut takes along is told in corte-do-filme.ts.

import { acompanharFilme } from './cartelas.ts';
import { type Clipe, type Projeto, porInicio, type Trilha } from './projeto.ts';
import { levarVinculado, repartirSom, vinculadosA } from './vinculos.ts';

/** The fields that say when a clip plays which moment of its file. */
const TEMPOS = ['inicio', 'entrada', 'saida', 'velocidade', 'envelopeVelocidade', 'congelar'] as const;

/** `edicao` changes the times of this track's clips, and neither adds nor removes any. For `revezam`, see `acompanharFilme`. */
export function comTomadaInteira(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  edicao: () => void,
  { revezam = true }: { revezam?: boolean } = {},
): void {
  repartirSom(projeto, trilha);
  const levarCartelas = acompanharFilme(projeto, { falada: trilha, revezam });
  const antes = new Map<Clipe, Clipe>(trilha.clipes.map((clipe) => [clipe, { ...clipe }]));
  edicao();
  const mudaram = [...antes].filter(([clipe, antigo]) =>
    TEMPOS.some((campo) => clipe[campo] !== antigo[campo]),
  );
  // Pieces of a track that share a group are played with the first one's sound.
  const porGrupo = new Map(mudaram.toReversed().map((par) => [par[0].grupo, par]));
  for (const vinculado of vinculadosA(projeto, trilha.clipes)) {
    const par = porGrupo.get(vinculado.clipe.grupo);
    if (!par) continue;
    levarVinculado(vinculado.clipe, ...par);
    vinculado.trilha.clipes.sort(porInicio);
  }
  levarCartelas();
}
