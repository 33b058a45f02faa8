// Some edits part voices from their pictures: in the studio, a deleted clip or another length closes one track alone, and in
// Simple mode, nothing ties a muted camera to its microphones until a pause cut has linked them. If the other tracks followed,
// so would a song that lies there. The person is told, who would only notice it when the film plays.

import { criarGravadosJuntos } from '../../comum/clipes.ts';
import { clipesOuvidos } from '../../comum/falas.ts';
import { clipeCalado, trilhaSoa } from '../../comum/ouvidos.ts';
import type { Clipe, Projeto, Trilha } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { digitandoNumero } from '../controles.ts';
import { T, Tf } from '../i18n.ts';
import { compararCom, type Destino, deixouVinculadas, ehVozLivre } from './quem-ficou.ts';
import { medirAoLado } from './sons-ao-lado.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/**
 * Call it before an edit that deletes clips or changes their length. Where a drag has changed them already, `eram` holds each
 * as it was.
 */
export async function avisarSeVozesFicam(eram?: ReadonlyMap<Clipe, Clipe>): Promise<void> {
  const antes = comClipes(APP.projeto, (clipe) => eram?.get(clipe) ?? { ...clipe });
  const simples = APP.modo === 'simples';
  await semArrasto();
  while (digitandoNumero()) await new Promise(requestAnimationFrame);
  if (deixouVinculadas(antes, APP.projeto) || (await deixouSoltas(antes, simples)))
    aviso(
      Tf('as vozes e as suas imagens se separaram — desfaça: "{t}" tira tudo junto, e "{m}" cala uma tosse', {
        t: T('Tirar trecho'),
        m: T('Mudo'),
      }),
    );
}

/**
 * The same for a silenced camera and the microphones that were recorded with it, though nothing links them. In Simple mode,
 * the camera may also be gone.
 */
async function deixouSoltas(antes: Filme, simples: boolean): Promise<boolean> {
  const soltos = new Set(clipesOuvidos(antes).flatMap(({ clipe }) => (clipe.grupo ? [] : clipe)));
  if (!soltos.size) return false;
  const mudou = (destino: Destino): boolean => destino === 'andou' || (simples && destino === 'sumiu');
  const aoSair = compararCom(APP.projeto);
  const calada = (clipe: Clipe, trilha: Trilha): boolean =>
    trilha.tipo === 'video' &&
    (clipeCalado(clipe) || !trilhaSoa(trilha, antes.trilhas)) &&
    mudou(aoSair(clipe));
  const contam = comClipes(antes, (clipe, trilha) =>
    soltos.has(clipe) || calada(clipe, trilha) ? clipe : [],
  );
  const cameras = contam.trilhas.flatMap((trilha) =>
    trilha.clipes.flatMap((clipe) => (soltos.has(clipe) ? [] : { trilha, clipe })),
  );
  const comSom = await medirAoLado(cameras, contam);
  // The person may have undone it by now.
  const destinoDe = compararCom(APP.projeto);
  const gravadosCom = criarGravadosJuntos(contam, comSom);
  return cameras.some(
    (camera) =>
      mudou(destinoDe(camera.clipe)) &&
      gravadosCom(camera).some(({ trilha, clipe }) => ehVozLivre(trilha) && destinoDe(clipe) === 'ficou'),
  );
}

function comClipes({ trilhas }: Filme, ler: (clipe: Clipe, trilha: Trilha) => Clipe | []): Filme {
  return {
    trilhas: trilhas.map((trilha) => ({
      ...trilha,
      clipes: trilha.clipes.flatMap((clipe) => ler(clipe, trilha)),
    })),
  };
}
