// What the inspector does about a clip that follows a face.

import type { Clipe } from '../../comum/projeto.ts';
import { mudar } from '../app/historico.ts';
import { VISTAS } from '../app/vistas.ts';
import { chave } from '../i18n.ts';
import { irPara } from '../previa.ts';
import { TL } from '../timeline.ts';

export function pararDeSeguirRosto(c: Clipe): void {
  mudar(chave('parar de seguir o rosto'), () => {
    delete c.rosto;
  });
  VISTAS.pintarInspetor();
  irPara(TL.cursor, false);
}
