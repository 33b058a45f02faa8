// Gathers the report. No part of it and no probe can stop the rest.

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { mensagemDe } from '../../../comum/erros.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { anonimizar } from './anonimo.ts';
import { ambiente, type Binario, binarios, capacidades, type Versoes } from './inventario.ts';
import { type ProvaFeita, provar } from './provar.ts';
import { PROVAS } from './provas.ts';

export type Relatorio = Awaited<ReturnType<typeof coletar>>;

/** Programs that not every system has or needs: the report doesn't count them as missing. */
const DISPENSAVEIS = ['rosto', 'quobrin-captura', 'python3'];

export async function coletar(versoes?: Versoes) {
  const inicio = new Date();
  const partes = {
    ambiente: await ambiente(versoes).catch(comoErro),
    binarios: await binarios().catch(comoErro),
    capacidades: await capacidades().catch(comoErro),
    provas: await provarTudo(),
  };
  const programas = Array.isArray(partes.binarios) ? partes.binarios : [];
  return {
    versaoDoRelatorio: 1,
    geradoEm: inicio.toISOString(),
    ...partes,
    resumo: resumir(partes.provas, programas, Date.now() - inicio.getTime()),
  };
}

function comoErro(erro: unknown): { erro: string } {
  return { erro: anonimizar(mensagemDe(erro)) };
}

async function provarTudo(): Promise<ProvaFeita[]> {
  const pasta = await mkdtemp(join(tmpdir(), 'quobrin rel ação '));
  const feitas: ProvaFeita[] = [];
  for (const prova of PROVAS) feitas.push(await provar(prova, pasta));
  // A folder that is open in the file browser may stay; the system clears it some day.
  await rm(pasta, { recursive: true, force: true }).catch(() => {});
  return feitas;
}

function resumir(provas: readonly ProvaFeita[], programas: readonly Binario[], ms: number) {
  const com = (resultado: ProvaFeita['ok']): string[] =>
    provas.filter(({ ok }) => ok === resultado).map(({ nome }) => nome);
  return {
    provas: provas.length - com(null).length,
    ok: com(true).length,
    falhas: com(false),
    naoSeAplicam: com(null).length,
    binariosAusentes: programas
      .filter(({ nome, existe, noPacote }) => noPacote && !existe && !DISPENSAVEIS.includes(nome))
      .map(({ nome }) => nome),
    segundos: arredondar(ms / 1000, 1),
  };
}
