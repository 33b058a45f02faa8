// Copies a project into the projects folder as a template, which the editor opens as a new project.

import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { ModeloImportado } from '../../../../comum/api.ts';
import { ARQUIVO_DE_PROJETO } from '../../../../comum/nomes.ts';
import { type Registro, registro } from '../../../../comum/registro.ts';
import { validarBruto } from '../../filme/projeto.ts';
import { existe } from '../../sistema/existe.ts';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { pastaProjetos } from '../../sistema/pastas.ts';
import { textoDe } from '../../sistema/texto-de-arquivo.ts';
import { digitalDe } from './montar.ts';

/** Another template of the same name stays: this one is written beside it. */
export async function importarModelo(caminho: string): Promise<ModeloImportado> {
  const origem = basename(caminho);
  const projeto = lerProjeto(await readFile(caminho), origem);
  const base = `${origem.replace(ARQUIVO_DE_PROJETO, '').replace(/\s+\(modelo\)$/i, '')} (modelo)`;
  // The list of projects looks for `modelo` only at the head of a file.
  const conteudo = JSON.stringify({ modelo: true, ...projeto, nome: projeto.nome || base }, null, 2);
  const ocupado = (await existe(arquivoDe(base))) && (await readFile(arquivoDe(base), 'utf8')) !== conteudo;
  const nome = ocupado ? `${base} ${digitalDe(conteudo)}` : base;
  return { nome, arquivo: await gravarAtomico(arquivoDe(nome), conteudo), origem };
}

function lerProjeto(bytes: Buffer, origem: string): Registro {
  let projeto: Registro;
  try {
    projeto = registro(JSON.parse(textoDe(bytes)));
  } catch {
    throw new Error(`"${origem}" não é JSON válido`);
  }
  if (!Array.isArray(projeto.trilhas))
    throw new Error(`"${origem}" não é um projeto do Quobrin (falta "trilhas")`);
  const [problema] = validarBruto(projeto);
  if (problema) throw new Error(`"${origem}" tem valores inválidos: ${problema}`);
  return projeto;
}

function arquivoDe(nome: string): string {
  return join(pastaProjetos(), `${nome}.qbrn.json`);
}
