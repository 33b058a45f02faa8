// Until a pause cut has linked a muted camera to its microphones, they stay behind when a person deletes, trims or speeds up a
// piece of it in Simple mode: if they followed, so would a song that lies there. The person is told, who would only notice it
// when the film plays.

import { criarGravadosJuntos } from '../../comum/clipes.ts';
import { clipesOuvidos } from '../../comum/falas.ts';
import { type Clipe, fimDoClipe } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { clipePorId } from '../app/projeto.ts';
import { T, Tf } from '../i18n.ts';
import { medirAoLado } from './sons-ao-lado.ts';

/** Call it before these clips are deleted, trimmed or sped up: they are looked up where they stand now. */
export async function avisarSeVozesFicam(editados: readonly Clipe[]): Promise<void> {
  const mudos = editados.filter(({ mudo }) => mudo);
  if (!mudos.length) return;
  const soltos = clipesOuvidos(APP.projeto).flatMap(({ clipe }) => (clipe.grupo ? [] : clipe));
  const contam = new Set([...mudos, ...soltos]);
  const antes = {
    trilhas: APP.projeto.trilhas.map((trilha) => ({
      ...trilha,
      clipes: trilha.clipes.filter((clipe) => contam.has(clipe)).map((clipe) => ({ ...clipe })),
    })),
  };
  const cameras = antes.trilhas.flatMap((trilha) =>
    trilha.clipes.flatMap((clipe) => (clipe.mudo ? { trilha, clipe } : [])),
  );
  const comSom = await medirAoLado(cameras, antes);
  // The person may have undone it by now.
  const vozes = cameras
    .filter(({ clipe }) => !estaComoEra(clipe))
    .flatMap(criarGravadosJuntos(antes, comSom))
    .filter(({ trilha }) => trilha.tipo === 'audio');
  if (vozes.some(({ clipe }) => estaComoEra(clipe)))
    aviso(Tf('as vozes ficaram onde estavam — desfaça, e "{t}" tira tudo junto', { t: T('Tirar trecho') }));
}

function estaComoEra(era: Clipe): boolean {
  const agora = clipePorId(era._id)?.clipe;
  return agora?.inicio === era.inicio && fimDoClipe(agora) === fimDoClipe(era);
}
