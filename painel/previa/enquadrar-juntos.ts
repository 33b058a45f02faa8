// A framing that stands still is one thing to the person, and goes whole to all clips that are framed together.

import type { Clipe } from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { trilhaDoClipe } from '../app/projeto.ts';
import { chavesAVista } from '../timeline/geometria.ts';
import { alcanceAoEscrever } from './efeitos/chaves.ts';
import { type ClipeEmFoco, quemMuda } from './quem-muda.ts';

/** After the clip was framed anew. Where it moves, its keyframes are moments of this clip, and the others stay as they are. */
export function enquadrarJuntos(clipe: Clipe): void {
  const trilha = trilhaDoClipe(clipe);
  const [chave, ...outras] = chavesAVista(clipe);
  if (!trilha || outras.length) return;
  const { _quadroDasChaves, esticarX, esticarY } = clipe;
  const chaves = chave ? [{ ...chave, t: 0 }] : null;
  for (const outro of enquadradosCom({ trilha, c: clipe })) {
    if (outro === clipe) continue;
    Object.assign(outro, copiar({ chaves, _quadroDasChaves, esticarX, esticarY }));
    if (!_quadroDasChaves) delete outro._quadroDasChaves;
  }
}

/** Who is framed with the clip in focus. A logo, or a person without background, has a place of its own over the film. */
export function enquadradosCom(foco: ClipeEmFoco): Clipe[] {
  const semBorda = (clipe: Clipe): boolean => alcanceAoEscrever(clipe).alem !== undefined;
  return quemMuda('imagem', foco)
    .map(({ clipe }) => clipe)
    .filter((clipe) => semBorda(clipe) === semBorda(foco.c));
}
