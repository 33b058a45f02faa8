// The projects that the person saved: where each is written, and what their cards show.

import { mkdir, readdir, readFile, realpath, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { chave } from '../../../comum/a-traduzir.ts';
import type { ProjetoSalvo, ResumoDeProjeto } from '../../../comum/api.ts';
import { codigoDoErro, DISCO_MUDO } from '../../../comum/erros.ts';
import { ARQUIVO_DE_PROJETO } from '../../../comum/nomes.ts';
import { resumirFilme } from '../../../comum/projeto/resumo.ts';
import { type Registro, registro } from '../../../comum/registro.ts';
import { salvar, salvarSobre } from '../filme/projeto.ts';
import { existe } from '../sistema/existe.ts';
import { nomeDeProjeto } from '../sistema/nomes.ts';
import { pastaProjetos } from '../sistema/pastas.ts';
import { discoResponde } from '../sistema/plataforma.ts';
import { textoDe } from '../sistema/texto-de-arquivo.ts';
import { caminhoPermitido } from './permitidos.ts';
import { ESPERA_DO_DISCO, projetosDeFora } from './projetos-de-fora.ts';

const FINAL = '.qbrn.json';

const SEM_PERMISSAO = chave(
  'não consigo gravar na pasta do projeto — confira a permissão dela, e se o disco está protegido contra gravação',
);
const PROTEGIDA = new Set<unknown>(['EROFS', 'EACCES', 'EPERM']);

let pedidos = 0;
const gravacoes = new Map<string, { pedido: number; feita: Promise<string> }>();

/**
 * Gives the file written: `arquivo` when it may be, else one in the projects folder, so that the work is
 * safe wherever the person opened it.
 */
export async function guardarProjeto(nome: string, projeto: Registro, arquivo?: unknown): Promise<string> {
  pedidos += 1;
  const pedido = pedidos;
  const { limpo, alvo } = await destinoDe(nome, arquivo);
  const ultima = gravacoes.get(alvo);
  // Looking at folders takes its time: a later state of the same project may be on its way already.
  if (ultima && ultima.pedido > pedido) return ultima.feita;
  const feita = salvar({ ...projeto, nome: limpo }, alvo).catch(explicarFalha);
  gravacoes.set(alvo, { pedido, feita });
  return feita;
}

/** The same, but only over that version of the file: see `salvarSobre`. */
export async function guardarProjetoSobre(
  nome: string,
  projeto: Registro,
  arquivo: unknown,
  versao: string | null,
): Promise<{ arquivo: string; versao: string }> {
  const { limpo, alvo } = await destinoDe(nome, arquivo);
  const nova = await salvarSobre({ ...projeto, nome: limpo }, alvo, versao).catch(explicarFalha);
  return { arquivo: alvo, versao: nova };
}

function explicarFalha(erro: unknown): never {
  throw PROTEGIDA.has(codigoDoErro(erro)) ? new Error(SEM_PERMISSAO, { cause: erro }) : erro;
}

async function destinoDe(nome: string, arquivo: unknown): Promise<{ limpo: string; alvo: string }> {
  const limpo = nomeDeProjeto(nome);
  // In the projects folder, another film may have the name.
  if (typeof arquivo === 'string' && !(await discoResponde(arquivo))) throw new Error(DISCO_MUDO);
  const pedida = typeof arquivo === 'string' && (await caminhoPermitido(arquivo, ARQUIVO_DE_PROJETO));
  return { limpo, alvo: pedida ? arquivo : join(pastaProjetos(), limpo + FINAL) };
}

/** Those of the projects folder and those that were opened elsewhere, the last changed first. */
export async function listarProjetos(): Promise<ProjetoSalvo[]> {
  const pasta = pastaProjetos();
  await mkdir(pasta, { recursive: true });
  const nomes = (await readdir(pasta)).filter((nome) => nome.endsWith(FINAL));
  const deFora = (await projetosDeFora()).map(async (arquivo) => {
    const cartao = await cartaoDe(arquivo);
    return cartao && { ...cartao, deFora: true as const };
  });
  const cartoes = await Promise.all([...nomes.map((nome) => cartaoDe(join(pasta, nome))), ...deFora]);
  return cartoes.filter((cartao) => cartao !== null).sort((a, b) => b.quando - a.quando);
}

/**
 * A project's path as the list has it. Other programs write it otherwise, with a link or with "c:" for "C:",
 * and the page would take the project for another one of the same name.
 */
export async function comoListado(arquivo: string): Promise<string> {
  const [real, pasta] = await Promise.all([realpath(arquivo), realpath(pastaProjetos())]).catch(() => []);
  return real && dirname(real) === pasta ? join(pastaProjetos(), basename(real)) : arquivo;
}

/** Null for what is no file, or no longer there. */
async function cartaoDe(arquivo: string): Promise<ProjetoSalvo | null> {
  const dados = await stat(arquivo).catch(() => null);
  if (!dados?.isFile()) return null;
  const { modelo, resumo, imagens } = await ler(arquivo, `${dados.mtimeMs} ${dados.size}`);
  return {
    nome: basename(arquivo, FINAL),
    arquivo,
    quando: dados.mtimeMs,
    modelo,
    ...(resumo && { ...resumo, capa: await primeiroQueExiste(imagens) }),
  };
}

type Leitura = {
  modelo: boolean;
  /** Null for a file that can't be read as a project: its card shows the name alone. */
  resumo: Omit<ResumoDeProjeto, 'capa'> | null;
  /** What may serve as its cover. */
  imagens: unknown[];
};

const leituras = new Map<string, { versao: string; leitura: Promise<Leitura> }>();

/** Reads each version of a file once: hundreds of long projects take a second, at every look at the list. */
function ler(arquivo: string, versao: string): Promise<Leitura> {
  const lida = leituras.get(arquivo);
  if (lida?.versao === versao) return lida.leitura;
  const leitura = readFile(arquivo).then(
    (bytes) => interpretar(textoDe(bytes)),
    () => {
      leituras.delete(arquivo);
      return interpretar('');
    },
  );
  leituras.set(arquivo, { versao, leitura });
  return leitura;
}

function interpretar(texto: string): Leitura {
  // Only a first key counts: a project may carry the word further down.
  const modelo = /^\s*\{\s*"modelo"\s*:\s*true/.test(texto.slice(0, 64));
  const projeto = lerProjeto(texto);
  if (!projeto) return { modelo, resumo: null, imagens: [] };
  const { imagens, ...resumo } = resumirFilme(projeto);
  return { modelo, resumo, imagens };
}

function lerProjeto(texto: string): Registro | null {
  try {
    return registro(JSON.parse(texto));
  } catch {
    return null;
  }
}

async function primeiroQueExiste(caminhos: readonly unknown[]): Promise<string | null> {
  for (const caminho of new Set(caminhos))
    if (
      typeof caminho === 'string' &&
      (await discoResponde(caminho, { espera: ESPERA_DO_DISCO })) &&
      (await existe(caminho))
    )
      return caminho;
  return null;
}
