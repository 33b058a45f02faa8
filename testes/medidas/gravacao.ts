// How far from its true place a take lands on the timeline.

import { open } from 'node:fs/promises';
import { join } from 'node:path';
import * as gravacao from '../../motor/lib/gravacao/audio.ts';
import { criarInventario } from '../../motor/lib/gravacao/audio-io.ts';
import { MAQUINA } from '../../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../../motor/lib/sistema/processo.ts';
import { esperar } from '../esperar.ts';
import { pastaDeTeste } from '../midia.ts';
import { type Medida, mediana } from './medida.ts';

export const GRAVACAO: readonly Medida[] = [
  {
    nome: 'erro da latência de um take simulado',
    unidade: 'ms',
    meta: 30,
    medir: () => mediana(erroDaLatencia),
  },
];

/** The card starts its clock once it has read its phrase: with a pipe for that file, the moment is ours to set. */
async function erroDaLatencia(): Promise<number> {
  const frase = join(pastaDeTeste(), `frase-${Date.now()}`);
  await exigirPrograma('mkfifo', [frase]);
  process.env.QUOBRIN_FALA_SIMULADA = frase;
  const inventario = criarInventario({ ...MAQUINA, env: { QUOBRIN_AUDIO_SIMULADO: '1' } });
  const { id, disparo } = await gravacao.iniciar(
    { trilha: 'a', entrada: 'simulado:fala', ate: 1.5 },
    inventario,
  );
  await (await esperar('the card to ask for its phrase', open(frase, 'w'))).close();
  const real = Date.now() - disparo;
  const { latenciaMs } = await esperar('the take to reach its length', () => gravacao.take(id));
  return Math.abs((latenciaMs ?? 0) - real);
}
