// Which song plays under the film, for the sheet "Música": the recipe's, or one that the person has laid by hand.

import type { Clipe } from '../../comum/projeto.ts';
import type { OQueSoa } from '../../comum/voz-ou-cancao.ts';
import { APP } from '../app/estado.ts';
import { nadaSabido, proximaDasMusicas } from './passos.ts';
import { perguntar } from './perguntas.ts';
import { arquivosEmDuvida, sonsTrazidos } from './trazidas.ts';
import { aplicarVolumeEMusica, musicaDoFilme } from './volume.ts';

let sabido = nadaSabido();
let reconhecendo: Promise<boolean> | null = null;

/**
 * One that was laid by hand is found once `reconhecerMusicas` has asked about it. It isn't `certa` where nobody could tell a song from
 * a voice: the person can.
 */
export function musicaPosta(): { clipe: Clipe; certa: boolean } | undefined {
  const daReceita = musicaDoFilme();
  if (daReceita) return { clipe: daReceita, certa: true };
  const [certa, talvez] = [trazidas('canção')[0], trazidas(undefined)[0]];
  const posta = certa ?? talvez;
  return posta && { clipe: posta.clipe, certa: posta === certa };
}

export function tirarMusicaPosta(): void {
  const posta = musicaPosta();
  if (!posta) return;
  const { caminho } = posta.clipe;
  const pedacos = trazidas(posta.certa ? 'canção' : undefined).filter(
    ({ clipe }) => clipe.caminho === caminho,
  );
  aplicarVolumeEMusica({ musica: null, saem: musicaDoFilme() ? [] : pedacos });
}

/** Of a sound whose waveform nobody has read yet, nothing is said. */
function trazidas(soa: OQueSoa): ReturnType<typeof sonsTrazidos> {
  const lugares = sonsTrazidos(APP.projeto, sabido, soa);
  return soa === undefined ? lugares.filter(({ clipe }) => sabido.ondas.has(clipe.caminho)) : lugares;
}

/**
 * Finds out which sounds of the film are songs, without a word about it. With `ouvir`, one that only its words could tell is heard.
 * False where that has changed nothing.
 */
export function reconhecerMusicas(ouvir: boolean): Promise<boolean> {
  reconhecendo ??= reconhecer(ouvir).finally(() => {
    reconhecendo = null;
  });
  return reconhecendo;
}

async function reconhecer(ouvir: boolean): Promise<boolean> {
  const { falas, emDuvida } = sabido;
  const perguntado = (um: string): boolean =>
    ouvir ? Boolean(falas.get(um)) || emDuvida.has(um) : falas.has(um);
  if (arquivosEmDuvida(APP.projeto, sabido).every(perguntado)) return false;
  const novo = nadaSabido();
  try {
    await perguntar(
      () => proximaDasMusicas(novo, { ouvir: () => ouvir }),
      () => {},
    );
  } catch {
    // Such a song isn't named, then. Whoever chooses another one is told what is wrong.
    return false;
  }
  sabido = novo;
  return true;
}
