// What a plan's film is measured against: the caller's goals, and the loudness that the plan itself asks for.

import { REDES } from '../../../comum/formatos.ts';
import { numero } from '../../../comum/numeros.ts';
import { ehRegistro, escrito, ids } from '../../../comum/registro.ts';
import { DESTINOS } from '../programas/codecs.ts';
import { type Plano, passosDe } from './plano.ts';

/** LUFS, LU and dBTP. */
export type Metas = { lufs?: number; tolerancia?: number; picoTeto?: number };

/** What a goal or a correction may ask for. Speech with peaks of -1 dBTP can't get louder than -6 LUFS. */
export const FAIXA_LUFS = [-30, -6] as const;

const FAIXAS = { lufs: FAIXA_LUFS, tolerancia: [0.1, 3], picoTeto: [-20, -0.1] } as const;

/** By goal: why a value is refused. `lido` is NaN for what is no number. */
const RECUSAS: Record<keyof Metas, (comoVeio: string, lido: number) => string> = {
  lufs: (comoVeio, lido) =>
    Number.isNaN(lido)
      ? `meta lufs=${comoVeio} não é número`
      : `meta de ${lido} LUFS é fisicamente impossível de entregar com pico real ≤ −1 dBTP (um seno a 0 dBFS mede −3 LUFS; fala comprimida chega a uns −6): a faixa é ${FAIXA_LUFS.join(' a ')} LUFS. Nada foi executado.`,
  tolerancia: (comoVeio) => `meta tolerancia=${comoVeio} fora de 0,1 a 3 LU. Nada foi executado.`,
  picoTeto: (comoVeio) => `meta picoTeto=${comoVeio} fora de -20 a -0.1 dBTP. Nada foi executado.`,
};

/** Only the goals that were given, as numbers. Refuses the first that can't be met. */
export function validarMetas(pedidas: unknown): Metas {
  if (pedidas === undefined || pedidas === null) return {};
  if (!ehRegistro(pedidas)) throw new Error('metas precisa ser um objeto {lufs?, tolerancia?, picoTeto?}');
  const alheia = Object.keys(pedidas).find((nome) => !Object.hasOwn(FAIXAS, nome));
  if (alheia !== undefined)
    throw new Error(`meta "${alheia}" não existe — as metas são ${ids(FAIXAS).join(', ')}`);
  const metas: Metas = {};
  for (const nome of ids(FAIXAS)) {
    const valor = pedidas[nome] ?? null;
    if (valor === null) continue;
    const lido = numero(escrito(valor), Number.NaN);
    const [menor, maior] = FAIXAS[nome];
    if (!(lido >= menor && lido <= maior)) throw new Error(RECUSAS[nome](JSON.stringify(valor), lido));
    metas[nome] = lido;
  }
  return metas;
}

/** In LUFS: the render's own target, else its destination's, else that of the project's network; null without any. */
export function alvoDoPlano(plano: Plano): number | null {
  const { normalizar, destino } = passosDe(plano, 'renderizar')[0]?.args ?? {};
  const pedido = numero(normalizar, Number.NaN);
  if (!Number.isNaN(pedido)) return pedido;
  const rede = escrito(passosDe(plano, 'criar_projeto')[0]?.args.rede).trim().toLowerCase();
  const nome = destino || REDES.find(({ id }) => id === rede)?.destino;
  const id = ids(DESTINOS).find((id) => id === nome);
  return id ? DESTINOS[id].normalizar : null;
}
