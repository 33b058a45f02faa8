// What the recipe asks of the desk that dresses it. The start-up fills the record in; until then, as without
// the desk, the recipe works all the same and shows nothing.

export type Mesa = {
  /** Shows what a run is doing; an empty text hides the line. */
  status: (texto: string) => void;
  pintar: () => void;
  /** Repaints the preview's sheet, if that is the open one. */
  atualizarPrevia: () => void;
  /** Dresses the studio for Simple mode, or undresses it. */
  ligar: (ativo: boolean) => void;
  /** The whole recipe, as one undo step. */
  fazerTudo: () => unknown;
};

const nada = (): void => {};

export const MESA: Readonly<Mesa> = {
  status: nada,
  pintar: nada,
  atualizarPrevia: nada,
  ligar: nada,
  fazerTudo: nada,
};

/** Once, at start-up. */
export function definirMesa(mesa: Mesa): void {
  Object.assign(MESA, mesa);
}

/** After every change of what the desk shows of the recipe. */
export function pintar(): void {
  MESA.pintar();
  MESA.atualizarPrevia();
}
