// What the tabs "Clipe" and "Chaves" both do with a clip's keys: find, create, remove and go to one.

import { CAMPOS } from '../../comum/chaves.ts';
import { limitar } from '../../comum/numeros.ts';
import { type Chave, type Clipe, duracaoNaTimeline } from '../../comum/projeto.ts';
import { VISTAS } from '../app/vistas.ts';
import { levarAgulha } from '../cromo/agulha.ts';
import { chave } from '../i18n.ts';
import {
  chaveNoInstante,
  definirChave,
  MESMO_INSTANTE,
  tempoNoClipe,
  transformaAgora,
} from '../previa/efeitos.ts';
import { parar } from '../previa.ts';
import { type ClipeAberto, emUmPasso } from './edicao.ts';

/** The clip's own records, so that a change to one is a change to the clip. */
export function chavesEmOrdem(c: Clipe): Chave[] {
  return (c.chaves ?? []).toSorted((a, b) => a.t - b.t);
}

export function chavesNaAgulha(c: Clipe): Chave[] {
  const agora = tempoNoClipe(c);
  return (c.chaves ?? []).filter((uma) => chaveNoInstante(uma, agora));
}

/** The nearest key of the visible clip on that side of the needle, passing over those that stand under it. */
export function chaveVizinha(c: Clipe, sentido: 1 | -1): Chave | undefined {
  const [agora, duracao] = [tempoNoClipe(c), duracaoNaTimeline(c)];
  const alem = chavesEmOrdem(c).filter(
    ({ t }) => t >= 0 && t <= duracao && (t - agora) * sentido > MESMO_INSTANTE,
  );
  return alem.at(sentido > 0 ? 0 : -1);
}

/** The new key holds the transform of this instant, so the picture doesn't change. */
export function criarChave({ trilha, c }: ClipeAberto): void {
  emUmPasso(trilha, chave('chave'), () => {
    const agora = transformaAgora(c);
    for (const campo of CAMPOS) definirChave(c, campo, agora[campo]);
  });
}

export function removerChaves({ trilha, c }: ClipeAberto, saem: readonly Chave[]): void {
  emUmPasso(trilha, chave('chave'), () => {
    const ficam = c.chaves?.filter((uma) => !saem.includes(uma));
    c.chaves = ficam?.length ? ficam : null;
  });
}

/**
 * Stops playback and moves the needle too, so that the next change is written into this key. For a key that a trim
 * has left outside of the clip, the needle goes to the edge that moves towards it.
 */
export function irParaChave(c: Clipe, { t }: Chave): void {
  parar();
  levarAgulha(c.inicio + limitar(t, 0, duracaoNaTimeline(c)));
  VISTAS.pintarInspetor();
}
