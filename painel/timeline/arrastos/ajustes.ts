// The drags that set one number: the length of a fade, the moment of a keyframe, the height of a track.

import { firmarChave } from '../../../comum/chaves.ts';
import { arredondar, limitar, numero } from '../../../comum/numeros.ts';
import { duracaoNaTimeline, type Trilha } from '../../../comum/projeto.ts';
import { chave } from '../../i18n.ts';
import { type AlvoDeClipe, TL } from '../estado.ts';
import { alturaBase, chavesDe, seg } from '../geometria.ts';
import { ALTURA_MAX, ALTURA_MIN } from '../medidas.ts';
import type { AlvoDeChave, LadoDoFade } from '../zonas.ts';
import { seguirEdicao } from './seguir.ts';

/** Picture and sound fade together; `sentido` is the way in which the fade grows. */
const FADES = {
  entrada: { imagem: 'fadeEntrada', som: 'fadeAudioEntrada', sentido: 1 },
  saida: { imagem: 'fadeSaida', som: 'fadeAudioSaida', sentido: -1 },
} as const;

/** Of the clip's length, for each side by itself. */
const MAIOR_FADE = 0.9;

export function arrastarFade(e: PointerEvent, { item }: AlvoDeClipe, qual: LadoDoFade): void {
  const { imagem, som, sentido } = FADES[qual];
  const duracao = duracaoNaTimeline(item);
  // The handle of a fade that is longer than its clip stands at the clip's other end.
  const antes = Math.min(numero(item[imagem]), duracao);
  const maior = MAIOR_FADE * duracao;
  seguirEdicao(e, {
    aoMover({ d }) {
      item[imagem] = arredondar(limitar(antes + sentido * d, 0, maior), 2);
      item[som] = item[imagem];
    },
    aoSoltar: () => TL.aoMudar?.(chave('fade')),
  });
}

export function arrastarChave(e: PointerEvent, { clipe, chave: arrastada }: AlvoDeChave): void {
  const duracao = duracaoNaTimeline(clipe);
  seguirEdicao(e, {
    aoMover({ x }) {
      firmarChave(chavesDe(clipe), arrastada, duracao);
      arrastada.t = arredondar(limitar(seg(x) - clipe.inicio, 0, duracao), 3);
      arrastada._momento = 'marcado';
      clipe.chaves = chavesDe(clipe).sort((a, b) => a.t - b.t);
    },
    aoLimpar() {
      TL.chaveArrastada = null;
    },
    aoSoltar: () => TL.aoMudar?.(chave('mover chave')),
  });
  TL.chaveArrastada = arrastada;
}

/** The stored height is the one before the vertical zoom. */
export function arrastarDivisa(e: PointerEvent, trilha: Trilha): void {
  const antes = numero(trilha.altura) || alturaBase(trilha);
  seguirEdicao(e, {
    aoMover({ dy }) {
      trilha.altura = limitar(antes + dy / TL.zoomV, ALTURA_MIN, ALTURA_MAX);
      TL.aoMudarAltura?.();
    },
    aoSoltar: () => TL.aoTerminarAltura?.(),
  });
}
