// What the core asks of the areas above it. The start-up fills the record in, so that nothing down here
// imports them. Until then, as in a test that runs without a page, there are no views to tell.

import type { Selecao } from './estado.ts';
import type { Troca } from './trocar-projeto.ts';

export type Vistas = {
  redesenhar: () => void;
  /** For a change that only the inspector shows, such as its tab. */
  pintarInspetor: () => void;
  /** After the catalogue has gained an entry that the left column may list. */
  pintarAbaEsquerda: () => void;
  /** Repaints the whole page in the language that is current. */
  aplicarIdioma: () => void;
  /** Closes the dialog, the menus and all else that floats over the page, as Escape does. */
  fecharFlutuantes: () => void;
  /** Another screen has been chosen, and is not yet fitted to its new room. */
  aoTrocarModo: () => void;
  /** Last in every edit of the person: what ended with the film still does. `antes` is the project's text before it. */
  acabarComOFilme: (antes: string) => void;
  /** The person has changed the project. */
  aoEditar: () => void;
  /** The field of a card's text that holds the caret, also while the person is in another window. */
  campoDaCartela: () => HTMLTextAreaElement | null;
  /** Puts the caret into the selected card's text, all of which is selected: typing replaces it. */
  escreverNaCartela: () => void;
  /** Ends the drag that is changing the project, if there is one, and records nothing. */
  abandonarArrasto: () => void;
  /** The playhead, in seconds. */
  agulha: () => number;
  /** Moves the playhead without showing that moment in the preview. */
  porAgulha: (t: number) => void;
  /** The person has moved the playhead, or playback has stopped. Not called for the frames of playback. */
  aoMoverAgulha: () => void;
  aoSelecionar: (selecao: Selecao | null, multipla: Selecao[]) => void;
  /** A song was dropped, imported or chosen in the library. */
  aoTrazerCancao: (caminho: string) => void;
  /** Arms this audio track for recording, or disarms it when it is the armed one. */
  alternarArmar: (idTrilha: string) => unknown;
  /** The open project is about to give way to another one, and is still in `APP`. False when it has to stay. */
  aoDeixarProjeto: () => boolean;
  /** The other project is in `APP`, and not yet drawn. */
  aoComecarProjeto: () => void;
  /** Last in every replacement of the project's record, an undo too. */
  aoTrocarProjeto: (motivo: Troca['motivo']) => void;
};

const nada = (): void => {};

export const VISTAS: Readonly<Vistas> = {
  redesenhar: nada,
  pintarInspetor: nada,
  pintarAbaEsquerda: nada,
  aplicarIdioma: nada,
  fecharFlutuantes: nada,
  aoTrocarModo: nada,
  acabarComOFilme: nada,
  aoEditar: nada,
  campoDaCartela: () => null,
  escreverNaCartela: nada,
  abandonarArrasto: nada,
  agulha: () => 0,
  porAgulha: nada,
  aoMoverAgulha: nada,
  aoSelecionar: nada,
  aoTrazerCancao: nada,
  alternarArmar: nada,
  aoDeixarProjeto: () => true,
  aoComecarProjeto: nada,
  aoTrocarProjeto: nada,
};

/** Once, at start-up. */
export function definirVistas(vistas: Vistas): void {
  Object.assign(VISTAS, vistas);
}

/** Brings every view of the project up to date. */
export function redesenhar(): void {
  VISTAS.redesenhar();
}
