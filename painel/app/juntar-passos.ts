// Makes one undo step of all that the app has done in a run, however many it made on the way.

import { APP } from './estado.ts';
import { encerrarGesto } from './gesto.ts';
import { type Foto, fotografar, pintarDesfazer } from './passos.ts';
import { fecharRajadas } from './rajadas.ts';

export type Comeco = { foto: Foto; numero: number };

/** What `juntarPassos` needs to know of the moment when a run starts. */
export function marcarComeco(): Comeco {
  fecharRajadas();
  // The click that starts the run is a gesture on the desk, and would record the run's first steps at its end.
  encerrarGesto();
  const numeros = [...APP.desfazer, ...APP.refazer].map(({ numero }) => numero);
  return { foto: fotografar(''), numero: Math.max(0, ...numeros) };
}

/**
 * Folds the steps since then, the person's own too, into one that leads back to the start. That state comes
 * from the start itself: a long run pushes its own first step off the stack.
 */
export function juntarPassos({ foto, numero }: Comeco, rotulo: string): void {
  fecharRajadas();
  const ultimo = APP.desfazer.at(-1);
  if (!ultimo || ultimo.numero <= numero) return;
  const anteriores = APP.desfazer.filter((passo) => passo.numero <= numero);
  APP.desfazer = [...anteriores, { ...foto, numero: ultimo.numero, rotulo }];
  pintarDesfazer();
}
