// What the tabs "Clipe" and "Chaves" both do with a clip's keys: find, create, remove and go to one.

import { instanteVisto } from '../../comum/chaves.ts';
import { type Chave, type Clipe, duracaoNaTimeline } from '../../comum/projeto.ts';
import { VISTAS } from '../app/vistas.ts';
import { levarAgulha } from '../cromo/agulha.ts';
import { chave } from '../i18n.ts';
import { chavesNoInstante, criarChaveNaAgulha, MESMO_INSTANTE, tempoNoClipe } from '../previa/efeitos.ts';
import { parar } from '../previa.ts';
import { chavesAVista } from '../timeline/geometria.ts';
import { type ClipeAberto, emUmPasso } from './edicao.ts';

export function chavesNaAgulha(c: Clipe): Chave[] {
  return chavesNoInstante(c, tempoNoClipe(c));
}

/** The nearest key on that side of the needle, passing over those that stand under it. */
export function chaveVizinha(c: Clipe, sentido: 1 | -1): Chave | undefined {
  const [agora, duracao] = [tempoNoClipe(c), duracaoNaTimeline(c)];
  const alem = chavesAVista(c).filter(
    (uma) => (instanteVisto(uma, duracao) - agora) * sentido > MESMO_INSTANTE,
  );
  return alem.at(sentido > 0 ? 0 : -1);
}

/** The new key holds the transform of this instant, so the picture doesn't change. */
export function criarChave({ trilha, c }: ClipeAberto): void {
  emUmPasso(trilha, chave('chave'), () => criarChaveNaAgulha(c));
}

export function removerChaves({ trilha, c }: ClipeAberto, saem: readonly Chave[]): void {
  emUmPasso(trilha, chave('chave'), () => {
    const ficam = c.chaves?.filter((uma) => !saem.includes(uma));
    c.chaves = ficam?.length ? ficam : null;
  });
}

/** Stops playback and moves the needle too, so that the next change is written into this key. */
export function irParaChave(c: Clipe, uma: Chave): void {
  parar();
  levarAgulha(c.inicio + instanteVisto(uma, duracaoNaTimeline(c)));
  VISTAS.pintarInspetor();
}
