// Whom a new framing reaches beside the clip that gets it. Where a clip moves, its keyframes are moments of this clip alone.

import { type Campo, mesmosValores, semMomento, soEnquadram } from '../../comum/chaves.ts';
import { pedacosDaTomada } from '../../comum/clipes.ts';
import { esticamento } from '../../comum/forma.ts';
import type { Chave, Clipe } from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { APP } from '../app/estado.ts';
import { TL } from '../timeline/estado.ts';
import { chavesAVista } from '../timeline/geometria.ts';
import { chaveParaEscrever, definirChave, semBorda, transformaEm } from './efeitos/chaves.ts';
import { type ClipeEmFoco, quemMuda } from './quem-muda.ts';

/** Which clips were framed since their film was opened, and where the needle stood then. */
const enquadrados = new Set<string>();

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
  // The film's file keeps moments of other days, too, which nobody has in mind any more.
  const deHoje = enquadrados.has(noMomento(foco.c, chavesAVista(foco.c)[0]?._momento));
  if (juntos.length > 1 || !deHoje) esquecerMomento(foco.c);
  definirChave(foco.c, campo, valor);
  enquadrados.add(noMomento(foco.c, TL.cursor));
  if (juntos.length < 2 || !parado(foco.c)) return;
  for (const um of juntos) {
    chaveParaEscrever(um)[campo] = valor;
    esquecerMomento(um);
  }
}

/** The next value begins no motion in the clip, unless somebody has made a key there. */
function esquecerMomento(clipe: Clipe): void {
  const chaves = chavesAVista(clipe);
  if (soEnquadram(chaves)) Object.assign(chaves[0]!, { t: 0, _momento: undefined });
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
    enquadrados.add(noMomento(c, TL.cursor));
    if (juntos.length) esquecerMomento(c);
    const { _quadroDasChaves, esticarX, esticarY } = c;
    const chaves = chave ? [{ ...semMomento(chave), t: 0 }] : null;
    for (const outro of juntos) {
      Object.assign(outro, copiar({ chaves, _quadroDasChaves, esticarX, esticarY }));
      if (!_quadroDasChaves) delete outro._quadroDasChaves;
    }
  };
}

const noMomento = ({ _id }: Clipe, momento: Chave['_momento']): string => `${APP.abertura} ${_id} ${momento}`;

const parado = (clipe: Clipe): boolean => chavesAVista(clipe).length < 2;

function mesmoEnquadramento(um: Clipe, outro: Clipe): boolean {
  const [a, b] = [esticamento(um), esticamento(outro)];
  return a?.x === b?.x && a?.y === b?.y && mesmosValores(transformaEm(um, 0), transformaEm(outro, 0));
}
