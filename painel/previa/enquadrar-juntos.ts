// Whom a new framing reaches beside the clip that gets it. Where a clip moves, its keyframes are moments of this clip alone.

import { type Campo, mesmosValores, semMomento } from '../../comum/chaves.ts';
import { pedacosDaTomada } from '../../comum/clipes.ts';
import { esticamento } from '../../comum/forma.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { chavesAVista } from '../timeline/geometria.ts';
import { chaveParaEscrever, definirChave, semBorda, transformaEm } from './efeitos/chaves.ts';
import { type ClipeEmFoco, quemMuda } from './quem-muda.ts';

/**
 * Who is framed with the clip in focus: selected clips that stand still as it does, or move as it does. A logo, or a person
 * without background, has a place of its own over the film.
 */
export function enquadradosCom(foco: ClipeEmFoco): Clipe[] {
  return quemMuda('imagem', foco)
    .map(({ clipe }) => clipe)
    .filter((clipe) => semBorda(clipe) === semBorda(foco.c) && parado(clipe) === parado(foco.c));
}

/** One value of the clip's framing, as a panel sets it. The others that stand get this value, and keep the rest of theirs. */
export function definirEnquadramento(foco: ClipeEmFoco, campo: Campo, valor: number): void {
  const juntos = parado(foco.c) ? enquadradosCom(foco) : [];
  if (juntos.length > 1) esquecerMomento(foco.c);
  definirChave(foco.c, campo, valor);
  if (juntos.length < 2 || !parado(foco.c)) return;
  for (const um of juntos) {
    chaveParaEscrever(um)[campo] = valor;
    esquecerMomento(um);
  }
}

/** A value that was meant for several clips begins no motion in one of them, unless somebody has made a key there. */
function esquecerMomento(clipe: Clipe): void {
  for (const chave of chavesAVista(clipe)) if (chave._momento !== 'marcado') delete chave._momento;
}

/**
 * For a gesture on the stage, which means the picture under the hand. Call it before the gesture changes anything. It answers
 * what takes the clip's new framing to those selected pieces of its take that stood exactly as it did: the next cut would
 * show the old framing again.
 */
export function comecarAEnquadrar(foco: ClipeEmFoco): () => void {
  const { c, trilha } = foco;
  const tomada = new Set(pedacosDaTomada(trilha, c));
  const juntos = parado(c)
    ? enquadradosCom(foco).filter((um) => um !== c && tomada.has(um) && mesmoEnquadramento(um, c))
    : [];
  return () => {
    const [chave, ...outras] = chavesAVista(c);
    if (outras.length) return;
    if (juntos.length) esquecerMomento(c);
    const { _quadroDasChaves, esticarX, esticarY } = c;
    const chaves = chave ? [{ ...semMomento(chave), t: 0 }] : null;
    for (const outro of juntos) {
      Object.assign(outro, copiar({ chaves, _quadroDasChaves, esticarX, esticarY }));
      if (!_quadroDasChaves) delete outro._quadroDasChaves;
    }
  };
}

const parado = (clipe: Clipe): boolean => chavesAVista(clipe).length < 2;

function mesmoEnquadramento(um: Clipe, outro: Clipe): boolean {
  const [a, b] = [esticamento(um), esticamento(outro)];
  return a?.x === b?.x && a?.y === b?.y && mesmosValores(transformaEm(um, 0), transformaEm(outro, 0));
}
