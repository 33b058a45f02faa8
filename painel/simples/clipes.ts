// The clips that a step works on. The person goes on editing while the engine works, so a step holds ways to
// find its clips again and never the clips themselves.

import { type Clipe, tempoParado } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { type Alvo, alvoDe, clipesDoProjeto } from '../cortes/alvo.ts';
import { T } from '../i18n.ts';

export function clipesDaReceita(): Alvo[] {
  return clipesComFala().map(alvoDe);
}

/**
 * The clips that now show these files, once no drag holds them: the person may have split one or undone a cut.
 * Fails when there is nothing left to work on.
 */
export async function reencontrarClipes(alvos: readonly Alvo[]): Promise<Clipe[]> {
  await semArrasto();
  if (alvos.some(({ abertura }) => abertura !== APP.abertura))
    throw new Error(T('outro projeto foi aberto — o resultado não entrou'));
  const caminhos = new Set(alvos.map(({ caminho }) => caminho));
  const clipes = clipesComFala().filter(({ caminho }) => caminhos.has(caminho));
  if (alvos.length && !clipes.length) throw new Error(T('o clipe saiu do projeto — o resultado não entrou'));
  return clipes;
}

/**
 * Every video clip that has a file. What is silent is left out where something else is heard: one photo or one shot
 * without sound would end the run. A film in which nothing is heard does end it, in the engine's words.
 */
function clipesComFala(): Clipe[] {
  const clipes = clipesDoProjeto('video').map(({ clipe }) => clipe);
  const emMovimento = clipes.filter((clipe) => !tempoParado(clipe));
  const comSom = emMovimento.filter(({ _canais }) => _canais !== 0);
  return [comSom, emMovimento].find(({ length }) => length) ?? clipes;
}
