// The ruler with its times and the music's beats, and the grid that carries its ticks down behind the clips.

import { mmss } from '../../kit/formatar.ts';
import { CORES, FONTE_MONO } from '../cores.ts';
import { TL } from '../estado.ts';
import { px, trechoVisivel } from '../geometria.ts';
import { TELA } from '../medidas.ts';
import { dentroDaTela, type Pincel, preencher, usarLetra } from './pincel.ts';

const PASSOS = [1 / 30, 0.1, 0.25, 0.5, 1, 2, 5, 10, 15, 30, 60, 120, 300, 600];
/** The least distance between two times on the ruler. */
const ESPACO = 104;
/** A time that begins further left of the canvas has too little of itself left to be read. */
const SOBRA_DO_ROTULO = 40;

/** Seconds between two ticks at the present zoom. */
function escolherPasso(): number {
  return PASSOS.find((passo) => passo * TL.escala >= ESPACO) ?? PASSOS.at(-1)!;
}

export function pintarGrade(p: Pincel): void {
  p.beginPath();
  for (const { x } of marcas()) p.rect(x, TL.alturaRegua, 1, TELA.altura - TL.alturaRegua);
  p.fillStyle = CORES.linhaFina;
  p.fill();
}

export function pintarRegua(p: Pincel): void {
  const h = TL.alturaRegua;
  preencher(p, { x: 0, y: 0, w: TELA.largura, h }, CORES.regua);
  preencher(p, { x: 0, y: h - 1, w: TELA.largura, h: 1 }, CORES.linha);
  for (const { t, x } of marcas()) {
    preencher(p, { x, y: 4, w: 1, h: h - 4 }, CORES.linhaFina);
    usarLetra(p, { fonte: `11px ${FONTE_MONO}`, cor: CORES.ink2 });
    p.fillText(mmss(t), x + 5, h / 2);
  }
  p.fillStyle = CORES.batida;
  for (const x of TL.batidas.map(px).filter(dentroDaTela)) p.fillRect(Math.round(x), h - 8, 1, 8);
}

function marcas(): { t: number; x: number }[] {
  const passo = escolherPasso();
  const primeira = Math.floor(TL.deslocamento / passo);
  const quantas = Math.ceil((TL.deslocamento + trechoVisivel()) / passo) - primeira;
  return Array.from({ length: quantas }, (_, i) => (primeira + i) * passo)
    .filter((t) => px(t) >= -SOBRA_DO_ROTULO)
    .map((t) => ({ t, x: Math.round(px(t)) }));
}
