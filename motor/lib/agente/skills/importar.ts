// Imports a file, or the first level of a folder: skills, and the templates, LUTs and fonts that people keep
// beside them. A file that fails costs only itself.

import { lstat, readdir, readFile, realpath, stat } from 'node:fs/promises';
import { basename, dirname, extname, isAbsolute, join } from 'node:path';
import type { RelatorioDeImportacao } from '../../../../comum/api.ts';
import { mensagemDe } from '../../../../comum/erros.ts';
import { ARQUIVO_DE_PROJETO } from '../../../../comum/nomes.ts';
import * as luts from '../../clipe/luts.ts';
import * as fontes from '../../letras/fontes.ts';
import { MAQUINA } from '../../sistema/plataforma.ts';
import { gravarSkill } from './indice.ts';
import { importarModelo } from './modelo.ts';
import { EH_LINK, LIMITE_ARQUIVO, LIMITE_TOTAL, MB, montarSkill, PRINCIPAL } from './montar.ts';
import { type Entrada, lerZip } from './zip.ts';

type Arquivo = { caminho: string; nome: string; bytes: number };

type Tipo = {
  serve(nome: string): boolean;
  importar(arquivo: Arquivo, relatorio: RelatorioDeImportacao): Promise<unknown>;
};

/** A package is read whole into memory. */
const MAIOR_PACOTE = 4 * LIMITE_TOTAL;

/**
 * The first kind whose serve accepts the name takes the file, so the order decides if two would.
 * Only the name is looked at here; contents are judged by the importer of that kind, whose result
 * goes into the report.
 */
const TIPOS: readonly Tipo[] = [
  {
    serve: (nome) => ARQUIVO_DE_PROJETO.test(nome),
    importar: async ({ caminho }, { modelos }) => modelos.push(await importarModelo(caminho)),
  },
  {
    serve: (nome) => /\.(skill|zip)$/i.test(nome),
    importar: async (arquivo, relatorio) => guardar(await lerPacote(arquivo), arquivo, relatorio),
  },
  {
    serve: (nome) => /\.md$/i.test(nome),
    importar: async (arquivo, relatorio) => guardar(await lerAvulsa(arquivo), arquivo, relatorio),
  },
  {
    serve: (nome) => luts.SUPORTADAS.includes(extname(nome).toLowerCase()),
    importar: async ({ caminho }, relatorio) => relatorio.luts.push(await luts.importar(caminho)),
  },
  {
    serve: (nome) => fontes.SUPORTADAS.test(nome),
    importar: async ({ caminho }, relatorio) => relatorio.fontes.push(await fontes.importar(caminho)),
  },
];

/** Throws only for a path that it refuses; what became of each file is in the report. */
export async function importar(caminho: unknown): Promise<RelatorioDeImportacao> {
  // A chosen path that is a link is followed, and the report then bears the target's name. Links
  // found inside a folder are refused later, in importarArquivo.
  const real = await exigirOrigem(caminho);
  const relatorio: RelatorioDeImportacao = {
    skills: [],
    modelos: [],
    luts: [],
    fontes: [],
    ignorados: [],
    erros: [],
  };
  const arquivos = (await stat(real)).isDirectory() ? await visiveisEm(real) : [real];
  if (arquivos.length === 0) relatorio.erros.push({ arquivo: basename(real), motivo: 'a pasta está vazia' });
  // One at a time, so that skills enter the index, and errors the report, in the order of the
  // names.
  for (const arquivo of arquivos) {
    await importarArquivo(arquivo, relatorio).catch((erro: unknown) =>
      relatorio.erros.push({ arquivo: basename(arquivo), motivo: mensagemDe(erro) }),
    );
  }
  return relatorio;
}

async function exigirOrigem(caminho: unknown): Promise<string> {
  if (typeof caminho !== 'string' || caminho.includes('\0') || !isAbsolute(caminho))
    throw new Error('informe o caminho completo da pasta ou do arquivo');
  // Both paths go through realpath, so a link to the home folder is caught too. A home that cannot
  // be resolved is null and never equals real, since a null real has thrown by then.
  const [real, casa] = await Promise.all(
    [caminho, MAQUINA.casa].map((lugar) => realpath(lugar).catch(() => null)),
  );
  if (!real) throw new Error(`a pasta ou arquivo não existe: ${caminho}`);
  // Only the root of a disk is its own parent.
  if (real === dirname(real) || real === casa)
    throw new Error('escolha uma pasta específica (a raiz do disco e a sua pasta pessoal inteira não valem)');
  return real;
}

/**
 * Hidden names are dropped without a report, so a folder of nothing else counts as empty. The sort
 * goes by UTF-16 code: B.md comes before a.md.
 */
async function visiveisEm(pasta: string): Promise<string[]> {
  const nomes = (await readdir(pasta)).filter((nome) => !nome.startsWith('.'));
  return nomes.sort().map((nome) => join(pasta, nome));
}

async function importarArquivo(caminho: string, relatorio: RelatorioDeImportacao): Promise<void> {
  const nome = basename(caminho);
  const ignorar = (motivo: string): void => void relatorio.ignorados.push({ arquivo: nome, motivo });
  // lstat describes the link itself, where stat would follow it, perhaps out of the chosen folder.
  const dados = await lstat(caminho);
  if (!dados.isFile()) return ignorar(dados.isSymbolicLink() ? EH_LINK : 'não é arquivo');
  const tipo = TIPOS.find(({ serve }) => serve(nome));
  if (!tipo) return ignorar('formato que o importador não conhece');
  await tipo.importar({ caminho, nome, bytes: dados.size }, relatorio);
}

async function lerPacote({ caminho, nome, bytes }: Arquivo): Promise<Entrada[]> {
  // The cap is 4 × 5 = 20 MB, held against the size from lstat, so a package of 20.5 MB is refused
  // before it is read.
  if (bytes > MAIOR_PACOTE)
    throw new Error(
      `"${nome}" tem ${(bytes / MB).toFixed(1)} MB — uma skill é texto; pacote acima de ${MAIOR_PACOTE / MB} MB não é lido`,
    );
  return lerZip(await readFile(caminho));
}

async function lerAvulsa({ caminho, nome, bytes }: Arquivo): Promise<Entrada[]> {
  if (bytes > LIMITE_ARQUIVO)
    throw new Error(`"${nome}" passa de ${LIMITE_ARQUIVO / MB} MB — uma skill é critério, não acervo`);
  // A lone .md becomes a package of one entry called SKILL.md and so meets the same checks in
  // montarSkill. Its own name lives on as the origin, which also names the skill when there is no
  // heading.
  return [{ nome: PRINCIPAL, link: false, dados: await readFile(caminho) }];
}

async function guardar(
  entradas: Entrada[],
  { nome }: Arquivo,
  relatorio: RelatorioDeImportacao,
): Promise<void> {
  const montada = montarSkill(entradas, nome);
  relatorio.skills.push(await gravarSkill(montada));
  // Reached only once the skill is on disk, so a refused one leaves its error and nothing about
  // its files. concat puts a new array in the report: code that held on to the old one would miss
  // these entries, whereas ignorar looks it up at each call.
  relatorio.ignorados = relatorio.ignorados.concat(montada.ignorados);
}
