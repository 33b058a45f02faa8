// Writes a draft: CapCut's list shows it complete or not at all.

import { existsSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { exigirPasta } from '../lib/filme/destino.ts';
import { gravarAtomico } from '../lib/sistema/gravar.ts';
import { renomear } from '../lib/sistema/renomear.ts';
import { gerar, type Opcoes, type Rascunho } from './gerar.ts';
import { validar } from './validar.ts';

/** Refuses an inconsistent draft and one that would replace another; nothing is written then. */
export async function exportar(projeto: unknown, opcoes: Opcoes = {}): Promise<Rascunho> {
  const rascunho = await gerar(projeto, opcoes);
  const { draft, meta, pasta } = rascunho;
  const problemas = validar(draft, meta, projeto);
  if (problemas.length)
    throw new Error(['o rascunho gerado é inconsistente e NADA foi gravado:', ...problemas].join('\n  · '));
  if (existsSync(pasta))
    throw new Error(
      `já existe um projeto chamado "${basename(pasta)}" em ${dirname(pasta)} — escolha outro nome`,
    );
  await gravar(rascunho);
  return rascunho;
}

async function gravar({ draft, meta, pasta }: Rascunho): Promise<void> {
  const parcial = `${pasta}.parcial-${process.pid}`;
  await exigirPasta(pasta);
  // Fails when this process is already writing a draft of the same name: the two would get mixed.
  await mkdir(parcial);
  try {
    await gravarAtomico(join(parcial, 'draft_info.json'), JSON.stringify(draft));
    await gravarAtomico(join(parcial, 'draft_meta_info.json'), JSON.stringify(meta));
    await renomear(parcial, pasta);
  } catch (erro) {
    await rm(parcial, { recursive: true, force: true }).catch(() => {});
    throw erro;
  }
}
