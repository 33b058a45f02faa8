// Writes the table of tools in docs/MCP.md from what the server itself announces, and leaves the prose alone.
// With `--verificar` it only compares.

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { mensagemDe } from '../comum/erros.ts';
import { iniciadoDireto } from '../motor/lib/sistema/direto.ts';
import { gravarAtomico } from '../motor/lib/sistema/gravar.ts';
import { raiz } from '../motor/lib/sistema/plataforma.ts';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';

/** A tool as `tools/list` gives it. */
export type Anunciada = {
  name: string;
  description: string;
  inputSchema: { properties: Record<string, { type: string; description?: string }>; required: string[] };
};

export const DOC = join(raiz(), 'docs', 'MCP.md');

const TITULO = '## As ferramentas (';
const PRAZO_S = 20;
const TIPO: Readonly<Record<string, string>> = {
  string: 'texto',
  number: 'número',
  boolean: 'sim/não',
  array: 'lista',
  object: 'objeto',
};
/** Git's marks around the two sides of a conflict, with or without the common ancestor between them. */
const CONFLITO = /^<{7}.*\n([\s\S]*?)(?:^\|{7}[\s\S]*?)?^={7}\r?\n([\s\S]*?)^>{7}.*\r?\n/gm;

export async function listarFerramentas(): Promise<Anunciada[]> {
  const servidor = fileURLToPath(new URL('servidor.js', import.meta.url));
  // The server answers, finds its input at an end, and exits.
  const { stdout, stderr, error } = await rodarPrograma(process.execPath, [servidor], {
    input: `${JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'tools/list' })}\n`,
    timeout: PRAZO_S * 1000,
  });
  const resposta = stdout.split('\n').find((linha) => linha.startsWith('{"jsonrpc":"2.0","id":1,"result"'));
  if (resposta) return JSON.parse(resposta).result.tools;
  throw new Error(`o servidor não respondeu tools/list${error ? ` em ${PRAZO_S} s` : `: ${stderr.trim()}`}`);
}

export function tabela(ferramentas: readonly Anunciada[]): string {
  return [
    '| Ferramenta | O que faz | Parâmetros (**obrigatórios** em negrito) |',
    '|---|---|---|',
    ...ferramentas.map((f) => `| \`${f.name}\` | ${celula(f.description)} | ${parametros(f)} |`),
  ].join('\n');
}

/** The document with the count and the table of these tools. */
export function reescrever(documento: string, ferramentas: readonly Anunciada[]): string {
  const quebra = documento.includes('\r\n') ? '\r\n' : '\n';
  const linhas = semConflitosNaTabela(documento).split(quebra);
  const titulo = linhas.findIndex((linha) => linha.startsWith(TITULO));
  if (titulo === -1)
    throw new Error(`docs/MCP.md perdeu o título "${TITULO}N …" — a geração não sabe onde escrever`);
  linhas[titulo] = linhas[titulo]!.replace(/\(\d*/, `(${ferramentas.length}`);
  let inicio = titulo;
  while (inicio < linhas.length && !linhas[inicio]!.startsWith('|')) inicio++;
  let fim = inicio;
  while (linhas[fim]?.startsWith('|')) fim++;
  return linhas.toSpliced(inicio, fim - inicio, ...tabela(ferramentas).split('\n')).join(quebra);
}

async function principal(soVerificar: boolean): Promise<void> {
  const ferramentas = await listarFerramentas();
  const atual = await readFile(DOC, 'utf8');
  const novo = reescrever(atual, ferramentas);
  if (!soVerificar) {
    await gravarAtomico(DOC, novo);
    console.log(`docs/MCP.md regenerado: ${ferramentas.length} ferramentas`);
  } else if (novo === atual)
    console.log(`docs/MCP.md confere com tools/list (${ferramentas.length} ferramentas)`);
  else
    throw new Error(
      'docs/MCP.md está desatualizado em relação a tools/list — rode: node dist/mcp/gerar-doc.js',
    );
}

function parametros({ inputSchema: { properties, required } }: Anunciada): string {
  const descritos = Object.entries(properties).map(([nome, { type, description = '' }]) => {
    const negrito = required.includes(nome) ? '**' : '';
    return `${negrito}\`${nome}\`${negrito} (${TIPO[type] ?? type}) — ${celula(description)}`;
  });
  return descritos.join('<br>') || '—';
}

function celula(texto: string): string {
  return texto.replaceAll('|', '\\|').replace(/\r?\n/g, ' ');
}

/** Two branches that add tools always collide here. A conflict in the prose is left for a person. */
function semConflitosNaTabela(documento: string): string {
  const prosa = (lado: string): string =>
    lado
      .split('\n')
      .filter((linha) => !linha.startsWith('|') && !linha.startsWith(TITULO))
      .join('\n');
  return documento.replace(CONFLITO, (tudo, um: string, outro: string) =>
    prosa(um) === prosa(outro) ? um : tudo,
  );
}

if (iniciadoDireto(import.meta.url))
  await principal(process.argv.includes('--verificar')).catch((erro) => {
    console.error(mensagemDe(erro));
    process.exitCode = 1;
  });
