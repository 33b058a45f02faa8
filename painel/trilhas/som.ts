// The fader and the pan knob of a track header. Both are heard while they move.

import { arredondar, limitar, numero } from '../../comum/numeros.ts';
import type { Trilha } from '../../comum/projeto.ts';
import { mudar } from '../app/historico.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { arrastar } from '../kit/arrastar.ts';
import { el } from '../kit/el.ts';
import { aoRodar } from '../kit/rodar.ts';
import { rotuloDeDb } from '../previa/niveis.ts';
import { irPara } from '../previa.ts';
import { TL } from '../timeline.ts';
import { type Controle, type MudarAoVivo, nomear, type TrilhaAtual } from './botoes.ts';

/**
 * Builds two controls that share one pattern: each reads the track afresh through `atual`, sends
 * its changes out through `mudarAoVivo`, and shows a value only when its `pintar` is called.
 * Dragging, wheel and keys end in `mixar`, which changes the track and then moves the preview to
 * the cursor. The double click on the knob goes through `mudar` instead.
 */
export const VOLUME_MAXIMO = 2;

/** A pan no further than this from 0 counts as the centre. */
const CENTRO = 0.02;
/**
 * `graus` is the knob's turn at full pan, `pixels` the drag that makes a pan of 1, and the others
 * are what one wheel notch or key press adds.
 */
const PAN = { graus: 55, pixels: 150, roda: 0.04, tecla: 0.05, teclaFina: 0.01 };
const SENTIDO_DA_TECLA: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowDown: -1,
  ArrowRight: 1,
  ArrowUp: 1,
};

export function fader(atual: TrilhaAtual, mudarAoVivo: MudarAoVivo): Controle {
  const curso = el('input', { type: 'range', min: 0, max: VOLUME_MAXIMO, step: 0.01 });
  const db = el('span', { class: 'db', 'aria-hidden': true });
  const medidor = el('i', { class: 'vu-trilha', 'data-trilha': atual().id });
  const raiz = el('span', { class: 'fader' }, medidor, curso, db);
  // The `input` event comes at every step of a drag, where `change` would wait for the release.
  curso.addEventListener('input', () => mixar(mudarAoVivo, chave('volume'), { volume: curso.valueAsNumber }));

  function pintar(): void {
    const volume = numero(atual().volume, 1);
    curso.valueAsNumber = volume;
    db.textContent = rotuloDeDb(volume);
    curso.ariaValueText = `${db.textContent} dB`;
    // The level as a share of the whole travel: a volume of 1 gives 0.5000.
    raiz.style.setProperty('--nivel', (volume / VOLUME_MAXIMO).toFixed(4));
    nomear(curso, T('volume'));
  }
  return { raiz, pintar };
}

export function botaoDePan(atual: TrilhaAtual, mudarAoVivo: MudarAoVivo): Controle {
  const pan = (): number => numero(atual().pan);
  // Finer than a slow turn on a trackpad, whose events would be lost one by one.
  const girar = (para: number, rotulo: string = chave('pan')): void =>
    mixar(mudarAoVivo, rotulo, { pan: arredondar(limitar(para, -1, 1), 4) });
  const raiz = el(
    'span',
    { class: 'pan', role: 'slider', tabindex: 0, 'aria-valuemin': -1, 'aria-valuemax': 1 },
    el('i'),
  );

  raiz.addEventListener('pointerdown', (e) => {
    const de = pan();
    // Right and up both raise the pan, since dy grows downwards. From 0, 30 pixels right and 30 up
    // make 60 / 150 = 0.4.
    if (e.button === 0) arrastar(raiz, e, { aoMover: (_, dx, dy) => girar(de + (dx - dy) / PAN.pixels) });
  });
  raiz.addEventListener('dblclick', () => {
    mudar(chave('centralizar panorama'), () => {
      if (pan() !== 0) atual().pan = 0;
    });
  });
  aoRodar(raiz, (dentes) => girar(pan() + dentes * PAN.roda));
  raiz.addEventListener('keydown', (e) => {
    const sentido = SENTIDO_DA_TECLA[e.key];
    // `girar` limits the sum, so a key held down stops at -1 or 1.
    if (sentido) girar(pan() + sentido * (e.shiftKey ? PAN.teclaFina : PAN.tecla));
    else if (e.key === 'Home' || e.key === '0') girar(0, chave('centralizar panorama'));
    else return;
    // Reached only by keys the knob has used. The others have returned, so Tab still moves the
    // focus.
    e.preventDefault();
  });

  function pintar(): void {
    raiz.style.setProperty('--giro', `${pan() * PAN.graus}deg`);
    raiz.classList.toggle('fora', foraDoCentro(atual()));
    raiz.ariaValueNow = pan().toFixed(2);
    raiz.ariaValueText = rotuloPan(pan());
    nomear(raiz, comRotulo(T('panorama'), `${rotuloPan(pan())} — ${T('arraste; duplo clique centraliza')}`));
  }
  return { raiz, pintar };
}

/**
 * A pan of -0.5 is written as the mark for left and 50, and anything nearer to 0 than `CENTRO` as
 * C.
 */
function rotuloPan(pan: number): string {
  if (Math.abs(pan) < CENTRO) return 'C';
  return `${pan < 0 ? T('E‖esquerda') : T('D‖direita')}${Math.round(Math.abs(pan) * 100)}`;
}

export function foraDoCentro(trilha: Trilha): boolean {
  return Math.abs(numero(trilha.pan)) > CENTRO;
}

function mixar(mudarAoVivo: MudarAoVivo, rotulo: string, campos: Partial<Trilha>): void {
  // The change goes first, so that the preview moves to the cursor with the new value already in
  // the track.
  mudarAoVivo(rotulo, campos);
  irPara(TL.cursor);
}
