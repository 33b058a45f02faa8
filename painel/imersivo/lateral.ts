// The rail over the picture: "Fazer tudo", the families, and the sheet with everything else.

import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { classes, el } from '../kit/el.ts';
import { repintar } from '../kit/repintar.ts';
import { reservarAoLado } from '../previa.ts';
import { type IdDeFamilia, IM } from './estado.ts';
import { FAMILIAS } from './familias.ts';
import { FORMAS, type Lugar, lugarDaLateral, reservaDaLateral } from './lugar.ts';

/** What a press on the rail does. */
export type AoApertar = { tudo: () => void; familia: (qual: IdDeFamilia) => void; mais: () => void };

const ICONE_PX = 22;

export function criarLateral(): HTMLElement {
  return el('div', { id: 'im-lateral', role: 'toolbar' });
}

/**
 * Rebuilds each button from IM, so the caller must update IM first and should not call this
 * without need: a button replaced during a press loses its click. Without a video the whole rail
 * is hidden.
 */
export function pintarLateral(lateral: HTMLElement, temVideo: boolean, aoApertar: AoApertar): void {
  const nomes = Object.keys(FAMILIAS) as IdDeFamilia[];
  const tudo = botao('tudo', 'diretor', IM.fazendo ? chave('Fazendo…') : chave('Fazer tudo'), aoApertar.tudo);
  tudo.classList.add('auto');
  // A disabled button would take no click, and the click tells why nothing happens.
  tudo.ariaDisabled = String(!temVideo || IM.fazendo !== null);
  lateral.ariaLabel = T('Ações');
  lateral.hidden = !temVideo;
  repintar(
    lateral,
    tudo,
    ...nomes.map((id) => {
      const { ic: icone, nome } = FAMILIAS[id];
      // Pressed while its family is open. "Fazer tudo" passes no such state, since it starts a run
      // and does not stay open.
      return botao(id, icone, nome, () => aoApertar.familia(id), IM.familia === id);
    }),
    botao('mais', 'mais', chave('Mais'), aoApertar.mais, IM.folha === 'mais'),
  );
}

/**
 * Needs the rail laid out, because its place follows from its measured size. The picture may give
 * way to the rail, which changes the very measures the place was worked out from.
 */
export function posicionarLateral(lateral: HTMLElement): void {
  // Outside Simple mode, or without a rail to see, the room beside the picture is given back.
  if (!IM.ativo || lateral.hidden) {
    reservarAoLado(0);
    return;
  }
  const { style, classList } = lateral;
  let lugar = lugarAgora(lateral);
  // Only two columns ask for room. When the reservation changes something, the place is worked out
  // once more from the new measures, and only once, so rail and picture can't keep pushing each
  // other.
  if (reservarAoLado(reservaDaLateral(lugar.forma, lateral.offsetWidth))) lugar = lugarAgora(lateral);
  classList.toggle('fora', lugar.fora);
  style.left = `${lugar.x}px`;
  style.top = `${lugar.y}px`;
}

/**
 * Both rectangles are relative to the window, so the stage's corner is subtracted to get the
 * picture's place on the stage.
 */
function lugarAgora(lateral: HTMLElement): Lugar {
  const palco = elemento('palco').getBoundingClientRect();
  const quadro = elemento('quadro').getBoundingClientRect();
  return lugarDaLateral(
    { largura: palco.width, altura: palco.height },
    { x: quadro.x - palco.x, y: quadro.y - palco.y, largura: quadro.width, altura: quadro.height },
    (forma) => {
      // Measuring puts the form's class on the rail itself. lugarDaLateral measures the chosen
      // form last, so the right class is the one that stays.
      for (const uma of FORMAS) lateral.classList.toggle(uma, uma === forma);
      return { largura: lateral.offsetWidth, altura: lateral.offsetHeight };
    },
  );
}

function botao(
  id: string,
  icone: NomeDeIcone,
  nome: string,
  onclick: () => void,
  aberta?: boolean,
): HTMLButtonElement {
  // The data-id is how the desk finds this button again after a rebuild, to give the focus back
  // when a sheet closes.
  const atributos = { type: 'button', 'data-id': id, class: classes(aberta && 'on'), 'aria-pressed': aberta };
  return el('button', { ...atributos, onclick }, el('i', {}, ic(icone, ICONE_PX)), T(nome));
}
