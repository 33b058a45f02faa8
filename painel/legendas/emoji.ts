// Tells whoever types an emoji that the film won't show it, while the text is still under their hands.

import { emojisDe } from '../../comum/legendas.ts';
import { aviso } from '../app/aviso.ts';
import { T } from '../i18n.ts';

export function vigiarEmoji(campo: HTMLInputElement | HTMLTextAreaElement): void {
  let antes = 0;
  campo.addEventListener('beforeinput', () => {
    antes = emojisDe(campo.value).length;
  });
  campo.addEventListener('input', () => {
    if (emojisDe(campo.value).length > antes) aviso(T('emoji não aparecem no vídeo'));
  });
}
