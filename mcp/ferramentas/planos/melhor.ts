// Keeps the project and the films of a loop's best pass beside those of the next one, which may turn out worse.

import { randomBytes } from 'node:crypto';
import { copyFile, link } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import type { MedidaDoLaco, Passada } from '../../../comum/api.ts';
import { registro, registros } from '../../../comum/registro.ts';
import type { Plano } from '../../../motor/lib/agente/plano.ts';
import { gravarSobre } from '../../../motor/lib/filme/projeto.ts';
import type { Lixo } from '../../../motor/lib/sistema/lixo.ts';
import { renomear } from '../../../motor/lib/sistema/renomear.ts';
import { type Retrato, retratar, ultimoDoTipo } from './historico.ts';
import type { Execucao } from './nucleo.ts';

export type Medida = { plano: Plano; passada: Passada; execucao: Execucao };

export type Guardada = { projeto: Buffer; filme?: { nome: string; copia: string } };

/** What blocks the film; each card that can't be read and each word that was cut counts. */
export function faltasDe(medidas: readonly MedidaDoLaco[]): number {
  return medidas.reduce((soma, lida) => soma + faltasEm(lida), 0);
}

/**
 * The oracles whose levers made a film worse: those that found no fewer faults after the move, or else all that moved.
 */
export function semProveito(
  antes: readonly MedidaDoLaco[],
  depois: readonly MedidaDoLaco[],
  movidas: readonly string[],
): string[] {
  const faltas = (medidas: readonly MedidaDoLaco[], oraculo: string): number =>
    faltasDe(medidas.filter((lida) => lida.oraculo === oraculo));
  const vas = movidas.filter((oraculo) => faltas(depois, oraculo) >= faltas(antes, oraculo));
  return vas.length ? vas : [...movidas];
}

/** `retrato` is the project as the pass has left it. */
export async function guardar({ filme }: Execucao, retrato: Retrato, lixo: Lixo): Promise<Guardada> {
  const projeto = retrato.bytes;
  if (!filme) return { projeto };
  const nome = `.passada-${randomBytes(4).toString('hex')}.parcial${extname(filme)}`;
  const copia = await lixo.registrar(join(dirname(filme), nome));
  // Memory cards know no second name for a file.
  await link(filme, copia).catch(() => copyFile(filme, copia));
  return { projeto, filme: { nome: filme, copia } };
}

/** False where somebody has saved the project since the last pass: their edit stays, and so does its film. */
export async function restaurar({ projeto, filme }: Guardada, arquivo: string): Promise<boolean> {
  const agora = await retratar(arquivo);
  if (!agora || ultimoDoTipo(agora, 'plano')?.depoisHash !== agora.identidade) return false;
  await gravarSobre(projeto, arquivo, agora.versao);
  if (filme) await renomear(filme.copia, filme.nome);
  return true;
}

function faltasEm({ bloqueia, medida }: MedidaDoLaco): number {
  if (!bloqueia) return 0;
  const { falhas, cortadas } = registro(medida);
  return Math.max(1, registros(falhas ?? cortadas).length);
}
