// Live controls (bars, faders, colour pickers) write into the project at every value. A run of such changes
// is a burst, and becomes one undo step when the control has been quiet for a moment.

import { digitandoNumero } from '../controles.ts';
import { encerrarGesto, gestoEmCurso, ponteiroApertado } from './gesto.ts';
import { concluirEdicao, depoisDeEditar, fotografar, registrarPasso } from './passos.ts';
import { instantaneo } from './projeto.ts';
import { redesenhar } from './vistas.ts';

export type Rajada = {
  rotulo: string;
  /** Changes of one group fold into one step; without one, those of one label do. */
  grupo?: string;
  /** Milliseconds of quiet that end it. */
  espera?: number;
};

let aberta: { grupo: string; rotulo: string; antes: string } | null = null;
let relogio: number | undefined;

/**
 * Makes one change of a burst, and tells `mudanca` whether it is the first. Painting what shows the value is
 * the control's job; the redraw comes last.
 */
export function rajada(
  { rotulo, grupo = rotulo, espera = 350 }: Rajada,
  mudanca: (primeira: boolean) => void,
): void {
  if (aberta?.grupo !== grupo) fecharRajadas();
  const primeira = !aberta;
  // A drag inside the watched area is the gesture's to record.
  if (!gestoEmCurso() || !ponteiroApertado()) {
    encerrarGesto();
    aberta = { grupo, rotulo, antes: aberta?.antes ?? instantaneo() };
  }
  try {
    mudanca(primeira);
  } finally {
    // A control that fails to paint its new value has changed the project all the same.
    terminarEm(espera);
  }
}

/** Records the open burst now. Comes first in whatever reads or changes the history or the file. */
export function fecharRajadas(): void {
  if (!aberta) return;
  const { rotulo, antes } = aberta;
  aberta = null;
  if (!concluirEdicao(antes)) return;
  registrarPasso(fotografar(rotulo, antes));
  depoisDeEditar();
}

function terminarEm(espera: number): void {
  window.clearTimeout(relogio);
  relogio = window.setTimeout(() => {
    // While the button is down the drag isn't over. A number that is being typed belongs to the burst, too.
    if (ponteiroApertado() || digitandoNumero()) return terminarEm(espera);
    fecharRajadas();
    redesenhar();
  }, espera);
}
