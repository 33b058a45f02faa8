// The player's own controls: the quality switch, the master fader, and the gestures that wake the sound.

import { aviso } from '../app/aviso.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { TL } from '../timeline/estado.ts';
import { PLAYER } from './estado.ts';
import { esvaziarImagem } from './imagem.ts';
import { acordarMixer, definirMestre } from './mixer.ts';
import { irPara } from './mostrar.ts';
import { agendarAquecimentoDeProxies } from './proxies.ts';
import { soltarSons } from './sons.ts';

export function ligarControlesDaPrevia(): void {
  // Browsers hold sound back until the user acts. The listeners stay after the first gesture, and
  // being passive they can't delay scrolling.
  for (const gesto of ['pointerdown', 'keydown'])
    window.addEventListener(gesto, acordarMixer, { passive: true });

  const qualidade = elemento('e-qualidade');
  qualidade.addEventListener('change', () => definirQualidade(qualidade.value === 'leve'));

  const fader = elemento('mestre-fader');
  fader.addEventListener('input', () => definirMestre(fader.valueAsNumber));
}

/** `leve` plays the proxies, otherwise the files themselves. */
export function definirQualidade(leve: boolean): void {
  // Choosing the current quality again would otherwise empty the picture and drop the sounds for
  // nothing.
  if (leve === PLAYER.usarProxy) return;
  PLAYER.usarProxy = leve;
  const botao = elemento('e-proxy');
  botao.classList.toggle('on', leve);
  botao.textContent = leve ? T('Prévia leve') : T('Original');
  // Keeps the switch right when the call comes from elsewhere. Setting the value from code fires
  // no `change`, so this doesn't call itself again.
  elemento('e-qualidade').value = leve ? 'leve' : 'original';

  // Picture and sounds are let go before the jump to the needle, which comes after the flag has
  // changed.
  esvaziarImagem();
  soltarSons();
  irPara(TL.cursor);
  agendarAquecimentoDeProxies();
  aviso(leve ? T('editando com a prévia leve') : T('mostrando o arquivo original'));
}
