// Which of the four screens the window shows. The desk serves two of them.

import { APP, type Modo } from '../app/estado.ts';
import { redesenhar, VISTAS } from '../app/vistas.ts';
import { pintarMidia } from '../biblioteca/pintar.ts';
import { fecharMenu } from '../controles/menu.ts';
import { elemento } from '../elementos.ts';
import { depoisDeMedir } from '../kit/quadros.ts';
import { irPara } from '../previa.ts';
import { ajustar, cursor } from '../timeline.ts';
import { marcarAbas } from './abas.ts';
import { reencaixarAlturaTL } from './divisores.ts';
import { atualizarDiretorFlutuante } from './gaveta.ts';
import { largarFerramentas, retomarRipple } from './modos-de-edicao.ts';

/** Runs in full also when the screen stays the same. */
export function trocarModo(modo: Modo): void {
  // The button that opened the menu may be about to leave the screen.
  fecharMenu();
  // No other screen shows what the studio's tool bar has switched on.
  if (APP.modo === 'estudio' && modo !== 'estudio') largarFerramentas();
  if (APP.modo !== 'estudio' && modo === 'estudio') retomarRipple();
  APP.modo = modo;
  marcarAbas(elemento('modos'), (botao) => botao.dataset.modo === modo);
  elemento('tela-rapido').hidden = modo !== 'rapido';
  elemento('tela-texto').hidden = modo !== 'texto';
  elemento('tela-estudio').hidden = !naMesa();
  elemento('tl').hidden = !naMesa();
  VISTAS.aoTrocarModo();

  if (naMesa()) {
    pintarMidia();
    depoisDeMedir(enquadrarMesa);
  }
  redesenhar();
  atualizarDiretorFlutuante();
  requestAnimationFrame(reencaixarAlturaTL);
}

/** For a project that has just been chosen: the quick and the text screen don't show it whole. */
export function irParaMesa(): void {
  if (!naMesa()) trocarModo('estudio');
}

export function naMesa(): boolean {
  return APP.modo === 'estudio' || APP.modo === 'simples';
}

function enquadrarMesa(): void {
  // Left again in the meantime, the timeline has no width to fit to.
  if (!naMesa()) return;
  ajustar();
  irPara(cursor());
}
