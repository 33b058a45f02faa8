// The three checks of a plan: its shape, each step against its tool, and the order of the steps. Each gives all
// the problems that it finds, so that the planner can mend them in one go.

import { resolve } from 'node:path';
import { comoVeio, ehRegistro, type Registro, registro } from '../../../../comum/registro.ts';
import { ehExterno, MAX_PASSOS, type Passo, PLANAVEIS, type Plano } from './passos.ts';

/** What the checks read of a registered tool. */
export type FerramentaDeclarada = {
  nome: string;
  esquema: { properties: Readonly<Record<string, Registro>>; required: readonly string[] };
};

const CHAVES_DO_PLANO = ['objetivo', 'receita', 'projeto', 'passos', 'decisoes', 'medidas'];
const CHAVES_DO_PASSO = ['ferramenta', 'args', 'razao'];
const MAIOR_OBJETIVO = 300;

/** By the `type` of a schema. A plan gets none of the leniency of a direct call: "0" is no number here. */
const ESCALARES = new Map<unknown, { nome: string; aceita(valor: unknown): boolean }>([
  ['number', { nome: 'número', aceita: Number.isFinite }],
  ['string', { nome: 'texto', aceita: ehTexto }],
  ['boolean', { nome: 'sim/não', aceita: (valor) => typeof valor === 'boolean' }],
]);

/** The value as a plan; refuses one whose shape is wrong. */
export function lerPlano(bruto: unknown): Plano {
  const erros = validarEsqueleto(bruto);
  if (erros.length) throw planoInvalido(erros);
  // The shape check has tested every member that the type names.
  return bruto as Plano;
}

export function planoInvalido(erros: readonly string[]): Error {
  return new Error(`plano inválido, nada foi feito: ${erros.join('; ')}`);
}

export function validarEsqueleto(plano: unknown): string[] {
  if (!ehRegistro(plano)) return ['o plano precisa ser um objeto {objetivo, passos:[…]}'];
  const { objetivo, passos } = plano;
  const erros = chavesAlheias(plano, CHAVES_DO_PLANO).map(
    (chave) => `o plano tem a chave desconhecida "${chave}" — as chaves são objetivo, receita, passos`,
  );
  if (!temTexto(objetivo)) erros.push('objetivo precisa ser um texto não vazio');
  else if (objetivo.length > MAIOR_OBJETIVO) erros.push(`objetivo passa de ${MAIOR_OBJETIVO} caracteres`);
  if (!Array.isArray(passos) || passos.length === 0)
    return [...erros, 'passos precisa ser uma lista com pelo menos 1 passo'];
  if (passos.length > MAX_PASSOS) erros.push(`o plano tem ${passos.length} passos (máximo ${MAX_PASSOS})`);
  return erros.concat(
    passos.flatMap((passo, i) => errosDaForma(passo).map((erro) => `passo ${i + 1}: ${erro}`)),
  );
}

/** Names and types only. Ranges, options and files are for the tools' own checks. */
export function validarContraFerramentas(
  plano: Plano,
  ferramentas: readonly FerramentaDeclarada[],
): string[] {
  return plano.passos.flatMap(({ ferramenta, args }, i) => {
    const esquema = ferramentas.find(({ nome }) => nome === ferramenta)?.esquema;
    if (!esquema || !ehRegistro(args)) return [];
    return errosDosArgumentos(args, esquema).map((erro) => `passo ${i + 1} (${ferramenta}): ${erro}`);
  });
}

/** `projeto` is the absolute path of the one project that the steps may name. */
export function validarOrdem({ passos }: Plano, projeto?: string): string[] {
  const primeiroExterno = passos.findIndex(ehExterno);
  return passos.flatMap((passo, i) => {
    const quem = `passo ${i + 1} (${passo.ferramenta})`;
    const cria = passo.ferramenta === 'criar_projeto';
    const alvo = passo.args[cria ? 'caminho' : 'projeto'];
    const erros: string[] = [];
    if (primeiroExterno !== -1 && i > primeiroExterno && !ehExterno(passo))
      erros.push(
        `${quem} vem DEPOIS do passo ${primeiroExterno + 1}, que grava arquivo fora do projeto — passos que mudam o projeto têm de vir antes (tudo ou nada)`,
      );
    if (cria && i > 0) erros.push(criadoTarde(passos.slice(0, i)));
    if (projeto && alvo !== undefined && resolve(comoVeio(alvo)) !== projeto)
      erros.push(`${quem}: usa outro projeto (${comoVeio(alvo)}) — um plano edita UM projeto: ${projeto}`);
    return erros;
  });
}

function errosDaForma(passo: unknown): string[] {
  if (!ehRegistro(passo)) return ['precisa ser {ferramenta, args, razao}'];
  const { ferramenta, args, razao } = passo;
  const erros = chavesAlheias(passo, CHAVES_DO_PASSO).map((chave) => `chave desconhecida "${chave}"`);
  if (!ehTexto(ferramenta)) erros.push('falta a ferramenta');
  else if (!PLANAVEIS.some((nome) => nome === ferramenta))
    erros.push(
      `a ferramenta "${ferramenta}" não pode estar num plano — as possíveis são ${PLANAVEIS.join(', ')}`,
    );
  if (!ehRegistro(args)) erros.push('args precisa ser um objeto');
  if (!temTexto(razao)) erros.push('falta a razão (por que este passo existe)');
  return erros;
}

function errosDosArgumentos(
  args: Registro,
  { properties, required }: FerramentaDeclarada['esquema'],
): string[] {
  const aceitos = Object.keys(properties);
  const faltam = required.filter((nome) => nome !== 'projeto' && (args[nome] ?? '') === '');
  const errados = Object.entries(args).flatMap(([nome, valor]) => {
    if (!aceitos.includes(nome)) return `não conheço \`${nome}\` — a ferramenta aceita ${aceitos.join(', ')}`;
    const esperado = tipoQueFalta(valor, properties[nome]!);
    return esperado ? `\`${nome}\` precisa ser ${esperado}` : [];
  });
  return [...faltam.map((nome) => `falta \`${nome}\``), ...errados];
}

/** Null when the value is of the declared type. */
function tipoQueFalta(valor: unknown, { type, items }: Registro): string | null {
  if (type === 'array') {
    const serve = Array.isArray(valor) && (registro(items).type !== 'string' || valor.every(ehTexto));
    return serve ? null : 'lista de texto';
  }
  const escalar = ESCALARES.get(type);
  if (!escalar || escalar.aceita(valor)) return null;
  const recebido = Array.isArray(valor) ? 'array' : valor === null ? 'null' : typeof valor;
  return `${escalar.nome} (recebi ${recebido})`;
}

function criadoTarde(antes: readonly Passo[]): string {
  const nomes = antes.map(({ ferramenta }) => ferramenta).join(', ');
  const quais = antes.length === 1 ? '(passo 1) vem' : `(passos 1–${antes.length}) vêm`;
  return `passo ${antes.length + 1}: criar_projeto só pode ser o primeiro passo — ${nomes} ${quais} antes de o projeto existir; ponha criar_projeto no passo 1`;
}

function chavesAlheias(dados: Registro, conhecidas: readonly string[]): string[] {
  return Object.keys(dados).filter((chave) => !conhecidas.includes(chave));
}

function ehTexto(valor: unknown): valor is string {
  return typeof valor === 'string';
}

function temTexto(valor: unknown): valor is string {
  return ehTexto(valor) && valor.trim() !== '';
}
