// Decides what a skill is made of: which of the files that came are kept, and its name and id.

import { createHash } from 'node:crypto';
import { posix } from 'node:path';
import { semAcento } from '../../../../comum/acentos.ts';
import type { NaoImportado } from '../../../../comum/api.ts';
import { textoDe } from '../../sistema/texto-de-arquivo.ts';
import type { Entrada } from './zip.ts';

export const MB = 2 ** 20;
export const LIMITE_ARQUIVO = MB;
export const LIMITE_TOTAL = 5 * MB;

/** The file that every skill has at its root. */
export const PRINCIPAL = 'SKILL.md';
export const EH_LINK = 'link simbólico';

const NIVEIS = 3;
const NOME_DE_TEXTO = /\.(md|markdown|txt|json|yaml|yml|csv)$/i;
/** A file with a NUL among this many first bytes is not text. */
const JANELA = 8192;
/** What macOS adds to the folders that it packs. */
const DO_MAC = /(^|\/)(\._|(__MACOSX|\.DS_Store)(\/|$))/;

export type Montada = {
  id: string;
  nome: string;
  /** The name of the file that was imported. */
  origem: string;
  /** By path within the skill. */
  textos: ReadonlyMap<string, Buffer>;
  /** Bytes of all texts. */
  tamanho: number;
  ignorados: NaoImportado[];
};

/** Refuses a skill that lacks a usable SKILL.md, or holds too much text. */
export function montarSkill(entradas: readonly Entrada[], origem: string): Montada {
  // Under a second spelling such as "./SKILL.md", a file would be written over the one that was checked.
  const proprias = entradas
    .filter(({ nome }) => !DO_MAC.test(nome))
    .map((entrada) => ({ ...entrada, nome: posix.normalize(entrada.nome) }));
  const textos = new Map(semPastaDeFora(proprias.filter((entrada) => !entrada.link)));
  const principal = exigirPrincipal(textos.get(PRINCIPAL), origem);

  const ignorados: NaoImportado[] = [];
  let tamanho = 0;
  for (const [caminho, dados] of textos) {
    const motivo = motivoContra(caminho, dados);
    if (motivo) {
      textos.delete(caminho);
      ignorados.push({ arquivo: `${origem}: ${caminho}`, motivo });
    } else tamanho += dados.length;
  }
  if (tamanho > LIMITE_TOTAL)
    throw new Error(
      `"${origem}" passa de ${LIMITE_TOTAL / MB} MB de texto — uma skill é critério, não acervo; divida-a`,
    );
  for (const { nome, link } of proprias)
    if (link) ignorados.push({ arquivo: `${origem}: ${nome}`, motivo: EH_LINK });

  const texto = textoDe(principal);
  if (!texto.trim()) throw new Error(`o ${PRINCIPAL} de "${origem}" está vazio`);
  const nome = tituloDe(texto) || origem.replace(/\.(skill|zip|md)$/i, '');
  return { id: `${slugDe(nome)}-${digitalDe(principal)}`, nome, origem, textos, tamanho, ignorados };
}

/** Six digits that tell two contents of one name apart. */
export function digitalDe(conteudo: string | Buffer): string {
  return createHash('sha1').update(conteudo).digest('hex').slice(0, 6);
}

/** Packing a folder puts its name before every path. */
function semPastaDeFora(arquivos: readonly { nome: string; dados: Buffer }[]): [string, Buffer][] {
  const [pasta = ''] = /^[^/]+\//.exec(arquivos[0]?.nome ?? '') ?? [];
  const corte = arquivos.every(({ nome }) => nome.startsWith(pasta)) ? pasta.length : 0;
  return arquivos.map(({ nome, dados }) => [nome.slice(corte), dados]);
}

function exigirPrincipal(dados: Buffer | undefined, origem: string): Buffer {
  if (!dados)
    throw new Error(
      `"${origem}" não tem SKILL.md na raiz — uma skill é um SKILL.md (mais arquivos de texto opcionais)`,
    );
  const motivo = motivoContra(PRINCIPAL, dados);
  if (motivo) throw new Error(`o ${PRINCIPAL} de "${origem}" não pode entrar: ${motivo}`);
  return dados;
}

function motivoContra(caminho: string, dados: Buffer): string | null {
  if (!NOME_DE_TEXTO.test(caminho) || dados.subarray(0, JANELA).includes(0))
    return 'binário ou formato que não é texto';
  if (dados.length > LIMITE_ARQUIVO) return `maior que ${LIMITE_ARQUIVO / MB} MB`;
  return caminho.split('/').length - 1 > NIVEIS ? `mais de ${NIVEIS} níveis de pasta` : null;
}

/** The first level-one heading, without its Markdown signs. */
function tituloDe(texto: string): string {
  const [linha = ''] = /^[ \t]*#[ \t].*/m.exec(texto) ?? [];
  return linha.replace(/[#*_`]/g, '').trim();
}

function slugDe(nome: string): string {
  const ligado = semAcento(nome).replace(/[^a-z0-9]+/g, '-');
  return ligado.replace(/^-|-$/g, '').slice(0, 40) || 'skill';
}
