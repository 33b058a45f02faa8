// What the engine knows of the service, and how its amounts are written.

import type { EstadoDoVeo } from '../../comum/api.ts';
import { pedir } from '../app/motor.ts';
import { comDecimais, T } from '../i18n.ts';

/** Only `erro` when the engine doesn't answer. With the models, the service is asked too: that costs nothing. */
export async function lerEstado(comModelos = false): Promise<Partial<EstadoDoVeo>> {
  return pedir('GET /api/veo/estado', comModelos ? { modelos: 1 } : {}).catch(() => ({
    erro: T('o motor do Quobrin não respondeu — feche e abra o aplicativo'),
  }));
}

/** "US$ 0,05" in Portuguese, and a dash for an amount that isn't known. */
export function dinheiro(valor: number | null | undefined): string {
  return typeof valor === 'number' ? `US$ ${comDecimais(valor.toFixed(2))}` : '—';
}
