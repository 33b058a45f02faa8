// A saved project, for the command line. One of a newer format is rendered as far as this version
// understands it: the file stays as it is, so nothing in it is lost.

import { readFile } from 'node:fs/promises';
import { codigoDoErro, mensagemDe } from '../../../comum/erros.ts';
import { ehRegistro, type Registro } from '../../../comum/registro.ts';
import { normalizar, type Projeto, validarBruto } from '../../lib/filme/projeto.ts';
import { textoDe } from '../../lib/sistema/texto-de-arquivo.ts';
import { recusar } from './recusa.ts';

/** Together with the frame rate as the file has it. */
export async function projetoDeArquivo(arquivo: string): Promise<{ projeto: Projeto; fps: unknown }> {
  const bruto = await ler(arquivo);
  const problemas = validarBruto(bruto).map((problema) => `· ${problema}`);
  if (problemas.length)
    recusar([`projeto inválido (${arquivo}) — corrija e rode de novo; nada foi gravado:`, ...problemas]);
  try {
    return { projeto: normalizar(bruto, { manterEspecies: true }), fps: bruto.fps };
  } catch (erro) {
    throw new Error(`projeto inválido: ${mensagemDe(erro)}`);
  }
}

async function ler(arquivo: string): Promise<Registro> {
  const texto = await textoDoProjeto(arquivo);
  let bruto: unknown;
  try {
    bruto = JSON.parse(texto);
  } catch (erro) {
    throw new Error(`o projeto não é um JSON válido: ${arquivo}\n${mensagemDe(erro)}`);
  }
  if (!ehRegistro(bruto)) throw new Error(`projeto inválido: "${arquivo}" não guarda um projeto do Quobrin`);
  return bruto;
}

/** What the file holds, or a sentence of why it can't be read. */
export function textoDoProjeto(arquivo: string): Promise<string> {
  return readFile(arquivo).then(textoDe, (erro: unknown) => {
    const codigo = codigoDoErro(erro);
    throw new Error(
      codigo === 'ENOENT'
        ? `o projeto não existe: ${arquivo}`
        : `não consegui ler o projeto: ${arquivo} (${codigo})`,
    );
  });
}
