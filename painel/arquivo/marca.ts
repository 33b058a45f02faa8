// The mark in the top bar that says whether the file has all that the page shows.

import { lembrarProjetoAberto } from '../app/casca.ts';
import { estaSujo } from '../app/projeto.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { el } from '../kit/el.ts';

type Marca = {
  /** For a caller that knows already: finding out serialises the whole project. */
  sujo?: boolean;
  /** The moment of the autosave that has just ended. */
  automatico?: Date | undefined;
};

let mostrado: Date | undefined;

export function marcarSujo({ sujo = estaSujo(), automatico }: Marca = {}): void {
  mostrado = automatico;
  const salvo = automatico ? `${T('salvo automaticamente')} ${horaEMinuto(automatico)}` : T('salvo');
  const marca = elemento('salvo');
  marca.classList.toggle('sujo', sujo);
  marca.title = sujo ? T('há alterações que ainda não foram salvas') : T('tudo salvo');
  marca.replaceChildren(ic(sujo ? 'relogio' : 'marcador', 16), el('span', {}, sujo ? T('não salvo') : salvo));
  lembrarProjetoAberto();
}

/** After a change of language. */
export function traduzirMarca(): void {
  marcarSujo({ automatico: mostrado });
}

function horaEMinuto(momento: Date): string {
  return [momento.getHours(), momento.getMinutes()].map((parte) => String(parte).padStart(2, '0')).join(':');
}
