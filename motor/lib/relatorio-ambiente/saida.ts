// The report as a few lines to read, and as the file to send.

import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { existe } from '../sistema/existe.ts';
import { MAQUINA } from '../sistema/plataforma.ts';
import type { Relatorio } from './coletar.ts';
import type { ProvaFeita } from './provar.ts';

export function resumoEmTexto({ ambiente, provas, resumo }: Relatorio): string {
  // When the environment could not be collected, its error text stands in the heading, and the
  // results of the proofs still follow.
  const maquina =
    'erro' in ambiente
      ? ambiente.erro
      : `${ambiente.quobrin} · ${ambiente.plataforma}-${ambiente.arquitetura} · ${ambiente.sistema}`;
  const total = [`${resumo.ok}/${resumo.provas} provas passaram em ${resumo.segundos}s`];
  if (resumo.falhas.length) total.push(`FALHARAM: ${resumo.falhas.join('; ')}`);
  if (resumo.binariosAusentes.length) total.push(`binários ausentes: ${resumo.binariosAusentes.join(', ')}`);
  return [`QUOBRIN ${maquina}`, ...provas.map(linhaDe), '', total.join(' · ')].join('\n');
}

/** Gives the file's path. It replaces an earlier report of the same day. */
export async function gravar(relatorio: Relatorio, pasta?: string): Promise<string> {
  const pedida = pasta || join(MAQUINA.casa, 'Desktop');
  const nome = `quobrin-relatorio-${process.platform}-${new Date().toISOString().slice(0, 10)}.json`;
  // A folder that does not exist is not made: the report goes to the system's temporary folder, so
  // callers must show the returned path, not the one they asked for. The day in the name is that
  // of UTC, which near midnight can differ from the local one.
  const arquivo = resolve((await existe(pedida)) ? pedida : tmpdir(), nome);
  await writeFile(arquivo, JSON.stringify(relatorio, null, 2));
  return arquivo;
}

function linhaDe({ nome, ok, detalhe }: ProvaFeita): string {
  const veredito = ok ? '  OK' : 'FALHA';
  // Null has to be asked for first, since veredito counts it as FALHA: it is neither a pass nor a
  // failure. An empty detalhe adds no dash.
  return `${ok === null ? '  -' : veredito}  ${nome}${detalhe && `  —  ${detalhe}`}`;
}
