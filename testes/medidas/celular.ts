// Whether the desk stays quick while a phone's take is converted.

import { readFile } from 'node:fs/promises';
import { setTimeout as dormir } from 'node:timers/promises';
import type { SessaoDoCelular } from '../../comum/api.ts';
import { doCelular, enviarFilme } from '../celular.ts';
import { midia } from '../midia.ts';
import { subirMotor } from '../motor.ts';
import type { Medida } from './medida.ts';

export const CELULAR: readonly Medida[] = [
  {
    nome: 'maior espera de outro pedido durante a conversão de um take do celular',
    unidade: 'ms',
    meta: 100,
    medir: espera,
  },
];

/** Five seconds in 1080p, at the bit rate that the phone's page asks for. */
async function espera(): Promise<number> {
  // Made before the engine starts, so that encoding the sample doesn't compete with what is
  // measured.
  const filme = await midia('fone.webm', [
    ...['-f', 'lavfi', '-i', 'testsrc2=s=1920x1080:r=30:d=5', '-f', 'lavfi', '-i', 'sine=d=5'],
    ...['-c:v', 'libvpx', '-deadline', 'realtime', '-cpu-used', '8', '-b:v', '8M', '-c:a', 'libopus'],
  ]);
  const motor = await subirMotor();
  try {
    const pedir = async (rota: string, corpo?: object) =>
      JSON.parse(await (await motor.pedir(`/api/celular/${rota}`, corpo)).text());
    const sessao: SessaoDoCelular = await pedir('iniciar', {});
    // The inner call finishes first: the whole film is sent, and its result becomes the total that
    // closes the take.
    await doCelular(sessao, `/fim?total=${await enviarFilme(sessao, await readFile(filme), 1_000_000)}`, '');
    // Left unawaited so that other requests can be timed while it is pending.
    const parada = pedir('parar', sessao);
    let maior = 0;
    // `dormir` resolves to undefined, which keeps the loop going after 10 ms; the answer to
    // `parar` is an object and ends it. A rejected `parar` throws here.
    while (!(await Promise.race([parada, dormir(10)]))) {
      const inicio = performance.now();
      await pedir('diagnostico');
      maior = Math.max(maior, performance.now() - inicio);
    }
    const { estado, aviso } = await parada;
    // A conversion that failed early would leave a flatteringly short wait, so it gives no figure.
    if (estado !== 'pronto') throw new Error(aviso);
    return maior;
  } finally {
    await motor.parar();
  }
}
