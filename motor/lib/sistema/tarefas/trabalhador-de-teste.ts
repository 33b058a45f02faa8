// A worker whose kinds of work show the ways in which a job may go.

import { once } from 'node:events';
import { connect } from 'node:net';
import { setTimeout as esperar } from 'node:timers/promises';
import { exec } from '../../programas/ff.ts';
import { instalar, rotular } from '../rede.ts';
import { servir } from './servir.ts';
import type { Avisos, Trabalhos } from './trabalho.ts';

const TABELA = {
  ouvir({ texto }: { texto: string }, avisos: Avisos) {
    avisos.log('Ouvindo a fala…');
    avisos.log('Medindo as pausas…');
    return { texto, onda: 'x'.repeat(5_000_000) };
  },
  // The engine rounds this and keeps it within 0 to 99; the throw then ends the job through
  // `fracassar`, with exit code 1.
  contar({ porcento }: { porcento: number }, avisos: Avisos): object {
    avisos.progresso(porcento);
    throw new Error(`parei em ${porcento}`);
  },
  async baixar(
    { motivo, depois }: { motivo: string; depois: 'acabar' | 'falhar' | 'ficar' },
    avisos: Avisos,
  ) {
    // This machine, under an address that the receipt takes for an outside one.
    await rotular(motivo, () => connect(9, '::ffff:127.0.0.1').on('error', () => {}));
    avisos.log('baixando');
    // 900 letters: `fracassar` cuts them to 600, and the engine's `receber` to 300.
    if (depois === 'falhar') throw new Error('x'.repeat(900));
    if (depois === 'ficar') await esperar(60_000);
    return {};
  },
  async tagarelar() {
    // More than a pipe holds.
    if (!process.stdout.write('x'.repeat(1_000_000))) await once(process.stdout, 'drain');
    return {};
  },
  async tropecar() {
    // Thrown from a timer, the error passes by the `try` in `atender` and reaches the
    // 'uncaughtException' listener of `servir`.
    setTimeout(() => {
      throw new Error('tropecei');
    });
    // Without this wait the job would report success before the timer fires.
    await esperar(60_000);
    return {};
  },
  async morrer({ sinal, codigo, queixa = '' }: { sinal?: string; codigo?: number; queixa?: string }) {
    process.stderr.write(queixa);
    if (codigo) process.exit(codigo);
    if (sinal) {
      process.kill(process.pid, sinal);
      await esperar(60_000);
    }
    // A pending promise alone keeps no process alive.
    return new Promise<object>(() => {});
  },
  async exportar({ parcial }: { parcial: string }) {
    // `-re` reads at playing speed, so the 60 seconds take about a minute: time enough to cancel.
    await exec(['-v', 'error', '-re', '-f', 'lavfi', '-i', 'testsrc2=s=64x64', '-t', '60', '-y', parcial]);
    return {};
  },
} satisfies Trabalhos;

export type Tabela = typeof TABELA;

instalar();
servir(TABELA);
