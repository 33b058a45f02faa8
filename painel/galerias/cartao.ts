// One card of a gallery: its picture, its name, and the click, key and drag that apply it.

import { emControleFocadoPeloTeclado } from '../app/alvo-da-tecla.ts';
import { T } from '../i18n.ts';
import { classes, el } from '../kit/el.ts';
import { ligarArrasto } from './arrasto.ts';
import { type Item, partirNome } from './galeria.ts';
import { type AbaDeGaleria, TIPOS } from './tipos.ts';

/** An item that is drawn has no video. The video has no address yet. */
export type Cartao = { item: Item; raiz: HTMLElement; video: HTMLVideoElement | null };

export function montarCartao(aba: AbaDeGaleria, item: Item): Cartao {
  const { nome, resto } = partirNome(item.nome);
  const [sub, dica] = [item.sub || resto, item.dica || resto];
  const video = item.svg ? null : el('video', { loop: true, playsinline: true, preload: 'none' });
  // The attribute mutes only a video that came from markup.
  if (video) video.muted = true;
  const quadro = el('span', { class: 'gal-quadro' }, video, el('span', { class: 'gal-selo' }, T('aplicado')));
  const aplicar = (): void => TIPOS[aba].aplicar(item.id);
  const raiz = el(
    'div',
    {
      class: classes('gal-cartao', item.svg && `pronto ${item.svg}`),
      role: 'button',
      tabindex: 0,
      draggable: 'true',
      'data-id': item.id,
      'aria-pressed': false,
      title: dica ? `${T(nome)} — ${T(dica)}` : T(nome),
      // The second click of a double click would take off again what the first one has applied.
      onclick: ({ detail }) => detail < 2 && aplicar(),
      onkeydown(e) {
        // After a click the space bar still plays, as it does after a click on any button.
        if (e.key !== 'Enter' && !(e.key === ' ' && emControleFocadoPeloTeclado(e))) return;
        e.preventDefault();
        aplicar();
      },
    },
    quadro,
    el('span', { class: 'gal-nome' }, item.fixo && '◯ ', T(nome)),
    sub && el('span', { class: 'gal-sub' }, T(sub)),
  );
  ligarArrasto(raiz, quadro, { aba, id: item.id });
  return { item, raiz, video };
}
