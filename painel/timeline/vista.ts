// What the page may ask of the view: which project, how near, from where, with which tool and marks.

import { limitar } from '../../comum/numeros.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { abandonarArrasto } from './arrastos/seguir.ts';
import { type Destaque, type Ferramenta, TL } from './estado.ts';
import { alturaTotalTrilhas, linhaDaTrilha, rolagemMaxima, topoDe, trechoVisivel } from './geometria.ts';
import { ESCALA_MAX, ESCALA_MIN, ESCALA_MIN_DA_BARRA, TELA, ZOOM_V_MAX, ZOOM_V_MIN } from './medidas.ts';
import { agendar } from './tela.ts';
import { duracaoDaVisao } from './tempos.ts';

/** Shows this very object: gestures change it in place. */
export function definirProjeto(projeto: Projeto): void {
  if (projeto !== TL.projeto) {
    TL.fechamento = null;
    abandonarArrasto();
  }
  TL.projeto = projeto;
  conterRolagem();
  agendar();
}

/** The zoom in pixels a second; with a value, sets it within the range of the zoom bar. */
export function escala(valor?: number): number {
  if (valor !== undefined) {
    TL.escala = limitar(valor, ESCALA_MIN_DA_BARRA, ESCALA_MAX);
    agendar();
  }
  return TL.escala;
}

/** The playhead; with a value, puts it there without snapping and tells nobody. */
export function cursor(segundos?: number): number {
  if (segundos !== undefined) {
    TL.cursor = Math.max(0, segundos);
    agendar();
  }
  return TL.cursor;
}

/** Fits the whole project, however near that takes the view. */
export function ajustar(): void {
  TL.escala = escalaInteira();
  TL.deslocamento = 0;
  agendar();
}

/** For clips that have just come: the view of an empty project is a second long, and nobody has chosen it. */
export function ajustarSeSoHa(novos: number): void {
  if (TL.projeto?.trilhas.flatMap(({ clipes }) => clipes).length === novos) ajustar();
}

/** False when the person has gone nearer to work on a part of the project. */
export function projetoInteiroAVista(): boolean {
  return TL.deslocamento === 0 && TL.escala <= escalaInteira() * 1.05;
}

/** The left edge stays put. */
export function zoom(fator: number): void {
  TL.escala = limitar(TL.escala * fator, ESCALA_MIN, ESCALA_MAX);
  agendar();
}

/** Frames a span, with a tenth of it as a margin on either side. */
export function enquadrar(de: number, ate: number): void {
  const duracao = Math.max(0.2, ate - de);
  TL.escala = limitar((TELA.largura - 40) / (duracao * 1.2), ESCALA_MIN, ESCALA_MAX);
  TL.deslocamento = Math.max(0, de - duracao * 0.1);
  agendar();
}

/** Scrolls only where some of the span is out of sight, and goes farther away only where it wouldn't fit. */
export function mostrarTrecho(de: number, ate: number): void {
  const visivel = trechoVisivel();
  if (de >= TL.deslocamento && ate <= TL.deslocamento + visivel) return;
  if (ate - de > visivel * 0.9) {
    enquadrar(de, ate);
    return;
  }
  TL.deslocamento = Math.max(0, (de + ate - visivel) / 2);
  agendar();
}

export function zoomVertical(fator: number): void {
  TL.zoomV = limitar(TL.zoomV * fator, ZOOM_V_MIN, ZOOM_V_MAX);
  conterRolagem();
  TL.aoMudarAltura?.();
  agendar();
}

/** Scrolls just enough to show the track; false when there was no need, or no such track. */
export function mostrarTrilha(id: string): boolean {
  const linha = linhaDaTrilha(id);
  if (!linha) return false;
  const acima = linha.topo - topoDe(0);
  const visivel = TELA.altura - TL.alturaRegua;
  const passaEmBaixo = acima + linha.altura > TL.deslocamentoY + visivel;
  if (acima >= TL.deslocamentoY && !passaEmBaixo) return false;
  const alvo = acima < TL.deslocamentoY ? acima : acima + linha.altura - visivel;
  TL.deslocamentoY = limitar(alvo, 0, Math.max(0, alturaTotalTrilhas() - visivel));
  agendar();
  return true;
}

export function definirBatidas(batidas?: number[] | null): void {
  TL.batidas = batidas ?? [];
  agendar();
}

/** The tool in hand; with a value, takes that one. */
export function ferramenta(nova?: Ferramenta): Ferramenta {
  if (nova !== undefined) {
    TL.ferramenta = nova;
    if (TELA.canvas) TELA.canvas.style.cursor = nova === 'mao' ? 'grab' : 'default';
    // The skim line tells the blade by its colour.
    agendar();
  }
  return TL.ferramenta;
}

/** Lights what a gallery card would land on; nothing puts the light out. */
export function destacar(destaque?: Destaque | null): void {
  TL.destaque = destaque ?? null;
  agendar();
}

/** Tracks that went or shrank may have left the view over nothing. */
function conterRolagem(): void {
  TL.deslocamentoY = Math.min(TL.deslocamentoY, rolagemMaxima());
}

function escalaInteira(): number {
  return Math.max(ESCALA_MIN, (TELA.largura - 24) / duracaoDaVisao());
}
