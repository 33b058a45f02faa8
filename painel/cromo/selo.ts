// The seal in the status bar, which holds only as long as nothing has tried to leave the machine.

import { pedir, recusou } from '../app/motor.ts';
import { elemento } from '../elementos.ts';

const INTERVALO = 30_000;

export function vigiarRede(): void {
  void conferirSelo();
  setInterval(conferirSelo, INTERVALO);
}

async function conferirSelo(): Promise<void> {
  // Without an answer the seal keeps its last mark.
  const recibo = await pedir('GET /api/rede').catch(() => null);
  if (recibo && !recusou(recibo)) elemento('selo-rede').classList.toggle('teve', recibo.total > 0);
}
