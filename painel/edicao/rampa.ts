// A clip's speed ramp: a ready model, showing its line, taking it off. None of them moves other clips.

import { mudarVelocidade } from '../../comum/clipes.ts';
import { type Clipe, duracaoBruta } from '../../comum/projeto.ts';
import { aplicar, constante } from '../../comum/rampas.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { guardarVelocidade, pontosVelocidade } from '../timeline.ts';
import { recusarTrancada } from './comandos.ts';

/** A flat model becomes the clip's constant speed. */
export function aplicarModeloDeRampa(clipe: Clipe, { id, nome }: { id: string; nome: string }): void {
  if (recusarClipeTrancado(clipe)) return;
  const fixa = constante(id);
  const envelopeVelocidade = fixa === null ? aplicar(id, duracaoBruta(clipe)) : '';
  mudar(chave('modelo de rampa'), () =>
    mudarVelocidade(clipe, { velocidade: fixa ?? 1, envelopeVelocidade, mostrarEnvVel: fixa === null }),
  );
  aviso(comRotulo(T('rampa aplicada'), T(nome)));
}

/** A new ramp starts flat at the clip's speed, and a hidden one stays in force: the picture never changes. */
export function alternarRampaDoClipe(clipe: Clipe): void {
  if (recusarClipeTrancado(clipe)) return;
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
  if (recusarClipeTrancado(clipe)) return;
  mudar(chave('sem rampa'), () => mudarVelocidade(clipe, { envelopeVelocidade: '', mostrarEnvVel: false }));
}

function recusarClipeTrancado(clipe: Clipe): boolean {
  const trilha = APP.projeto.trilhas.find(({ clipes }) => clipes.includes(clipe));
  return trilha !== undefined && recusarTrancada(trilha);
}
