// The speed ramp of a clip, and of those that change with it: a ready model, showing its line, taking it off. What follows
// moves with each clip's new end.

import { mudarVelocidade } from '../../comum/clipes.ts';
import { type Clipe, duracaoBruta } from '../../comum/projeto.ts';
import { aplicar, constante } from '../../comum/rampas.ts';
import { aviso } from '../app/aviso.ts';
import { mudar } from '../app/historico.ts';
import { mantendoSelecao } from '../app/selecao.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { type ClipeEmFoco, quemMuda } from '../previa.ts';
import { guardarVelocidade, pontosVelocidade } from '../timeline.ts';
import { recusarTrancada } from './comandos.ts';
import { ajustarTodosCrossfades } from './crossfades.ts';
import { mudarDuracao } from './ripple.ts';

/** A flat model becomes the clip's constant speed. */
export function aplicarModeloDeRampa(foco: ClipeEmFoco, { id, nome }: { id: string; nome: string }): void {
  const fixa = constante(id);
  const campos = (um: Clipe): Partial<Clipe> => ({
    velocidade: fixa ?? 1,
    envelopeVelocidade: fixa === null ? aplicar(id, duracaoBruta(um)) : '',
    mostrarEnvVel: fixa === null,
  });
  if (mudarRampa(chave('modelo de rampa'), foco, campos)) aviso(comRotulo(T('rampa aplicada'), T(nome)));
}

/** One undo step. False after a toast has said that the track is locked. */
export function mudarRampa(
  rotulo: string,
  foco: ClipeEmFoco,
  campos: (clipe: Clipe) => Partial<Clipe>,
): boolean {
  if (recusarTrancada(foco.trilha)) return false;
  mudar(rotulo, () =>
    mantendoSelecao(() => {
      mudarDuracao(quemMuda('andamento', foco), (um) => mudarVelocidade(um, campos(um)));
      ajustarTodosCrossfades();
    }),
  );
  return true;
}

/** A new ramp starts flat at the clip's speed, and a hidden one stays in force: the picture never changes. */
export function alternarRampa(foco: ClipeEmFoco): void {
  if (recusarTrancada(foco.trilha)) return;
  const mostrar = !foco.c.mostrarEnvVel;
  mudar(chave('rampa'), () => {
    for (const { clipe } of quemMuda('andamento', foco)) {
      clipe.mostrarEnvVel = mostrar;
      if (mostrar && !clipe.envelopeVelocidade) guardarVelocidade(clipe, pontosVelocidade(clipe));
    }
  });
  aviso(
    mostrar
      ? T('arraste a linha âmbar para acelerar ou desacelerar · clique duas vezes para criar um nó')
      : T('rampa escondida'),
  );
}

export function removerRampa(foco: ClipeEmFoco): void {
  mudarRampa(chave('sem rampa'), foco, () => ({ envelopeVelocidade: '', mostrarEnvVel: false }));
}
