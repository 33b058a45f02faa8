// A clip's speed ramp: a ready model, showing its line, taking it off. What follows the clip moves with its new end.

import { mudarVelocidade } from '../../comum/clipes.ts';
import { type Clipe, duracaoBruta } from '../../comum/projeto.ts';
import { aplicar, constante } from '../../comum/rampas.ts';
import { aviso } from '../app/aviso.ts';
import { mudar } from '../app/historico.ts';
import { trilhaDoClipe } from '../app/projeto.ts';
import { mantendoSelecao } from '../app/selecao.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { guardarVelocidade, pontosVelocidade } from '../timeline.ts';
import { recusarTrancada } from './comandos.ts';
import { ajustarTodosCrossfades } from './crossfades.ts';
import { mudarDuracao } from './ripple.ts';

/** A flat model becomes the clip's constant speed. */
export function aplicarModeloDeRampa(clipe: Clipe, { id, nome }: { id: string; nome: string }): void {
  const fixa = constante(id);
  const campos = (um: Clipe): Partial<Clipe> => ({
    velocidade: fixa ?? 1,
    envelopeVelocidade: fixa === null ? aplicar(id, duracaoBruta(um)) : '',
    mostrarEnvVel: fixa === null,
  });
  if (mudarRampa(chave('modelo de rampa'), clipe, campos)) aviso(comRotulo(T('rampa aplicada'), T(nome)));
}

/** One undo step. False after a toast has said that the track is locked. */
export function mudarRampa(rotulo: string, clipe: Clipe, campos: (clipe: Clipe) => Partial<Clipe>): boolean {
  const trilha = trilhaDoClipe(clipe);
  if (!trilha || recusarTrancada(trilha)) return false;
  mudar(rotulo, () =>
    mantendoSelecao(() => {
      mudarDuracao({ trilha, clipes: [clipe] }, (um) => mudarVelocidade(um, campos(um)));
      ajustarTodosCrossfades();
    }),
  );
  return true;
}

/** A new ramp starts flat at the clip's speed, and a hidden one stays in force: the picture never changes. */
export function alternarRampaDoClipe(clipe: Clipe): void {
  const trilha = trilhaDoClipe(clipe);
  if (trilha && recusarTrancada(trilha)) return;
  mudar(chave('rampa'), () => {
    clipe.mostrarEnvVel = !clipe.mostrarEnvVel;
    if (clipe.mostrarEnvVel && !clipe.envelopeVelocidade) guardarVelocidade(clipe, pontosVelocidade(clipe));
  });
  aviso(
    clipe.mostrarEnvVel
      ? T('arraste a linha âmbar para acelerar ou desacelerar · clique duas vezes para criar um nó')
      : T('rampa escondida'),
  );
}

export function removerRampa(clipe: Clipe): void {
  mudarRampa(chave('sem rampa'), clipe, () => ({ envelopeVelocidade: '', mostrarEnvVel: false }));
}
