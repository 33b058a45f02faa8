// Which song plays under the film, for the sheet "Música": the recipe's, or one that the person has laid by hand.

import type { Clipe } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { nadaSabido, proximaDasMusicas } from './passos.ts';
import { perguntar } from './perguntas.ts';
import { cancoesTrazidas, talvezCantadas } from './trazidas.ts';
import { aplicarVolumeEMusica, musicaDoFilme } from './volume.ts';

let sabido = nadaSabido();
let reconhecendo: Promise<boolean> | null = null;

/** One that was laid by hand is found once `reconhecerMusicas` has asked about it. */
export function musicaPosta(): Clipe | undefined {
  return musicaDoFilme() ?? cancoesTrazidas(APP.projeto, sabido)[0]?.clipe;
}

export function tirarMusicaPosta(): void {
  const posta = musicaPosta();
  const pedacos = cancoesTrazidas(APP.projeto, sabido).filter(
    ({ clipe }) => clipe.caminho === posta?.caminho,
  );
  aplicarVolumeEMusica({ musica: null, saem: musicaDoFilme() ? [] : pedacos });
}

/** Finds out which sounds of the film are songs, without a word about it. False where that has changed nothing. */
export function reconhecerMusicas(): Promise<boolean> {
  reconhecendo ??= reconhecer().finally(() => {
    reconhecendo = null;
  });
  return reconhecendo;
}

async function reconhecer(): Promise<boolean> {
  if (talvezCantadas(APP.projeto, sabido.falas).every((um) => sabido.comPausas.has(um))) return false;
  const novo = nadaSabido();
  try {
    await perguntar(
      () => proximaDasMusicas(novo),
      () => {},
    );
  } catch {
    // Such a song isn't named, then. Whoever chooses another one is told what is wrong.
    return false;
  }
  sabido = novo;
  return true;
}
