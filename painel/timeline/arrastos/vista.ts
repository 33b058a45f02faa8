// The drags that move the view and leave the project alone: by the hand, and along the overview strip.

import { limitar } from '../../../comum/numeros.ts';
import { TL } from '../estado.ts';
import { rolagemMaxima, trechoVisivel } from '../geometria.ts';
import { TELA } from '../medidas.ts';
import { agendar } from '../tela.ts';
import { duracaoDaVisao } from '../tempos.ts';
import { ferramenta } from '../vista.ts';
import { pontoDe } from '../zonas.ts';
import { seguirPonteiro } from './seguir.ts';

export function arrastarVisao(e: PointerEvent): void {
  const { deslocamento, deslocamentoY } = TL;
  if (TELA.canvas) TELA.canvas.style.cursor = 'grabbing';
  seguirPonteiro(e, {
    aoMover(_, dx, dy) {
      TL.deslocamento = Math.max(0, deslocamento - dx / TL.escala);
      TL.deslocamentoY = limitar(deslocamentoY - dy, 0, rolagemMaxima());
      TL.aoMudarAltura?.();
    },
    // Taking the tool again gives the pointer its shape back.
    aoTerminar: () => ferramenta(TL.ferramenta),
  });
}

/** Centres the view on the point of the project that the pointer is over. */
export function arrastarVisaoGeral(e: PointerEvent): void {
  const total = duracaoDaVisao();
  const centrar = (agora: PointerEvent): void => {
    const fracao = limitar(pontoDe(agora).x / TELA.largura, 0, 1);
    TL.deslocamento = Math.max(0, fracao * total - trechoVisivel() / 2);
  };
  centrar(e);
  agendar();
  seguirPonteiro(e, { aoMover: centrar, desdeOAperto: true });
}
