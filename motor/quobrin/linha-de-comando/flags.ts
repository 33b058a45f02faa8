// What the command line understands: one row for each flag, from which follow the check of unknown
// names, the reading of values with their defaults, and the usage lines.

import { caminhoDe, comandoDesteProcesso, usoDesteSistema, valorDe } from '../../lib/sistema/argumentos.ts';

type Flag = {
  /** `--nome=texto`, `--nome=número`, a text that names a file, or a switch, `--nome` alone. */
  tipo: 'texto' | 'numero' | 'caminho' | 'chave';
  padrao?: string | number;
  /** Stands in the usage lines. */
  exemplo?: string;
  /** Ends the refusal of what is no number. */
  dica?: string;
};

/** In the order in which a refusal lists them. Switches without a comment only print something. */
const FLAGS = {
  projeto: { tipo: 'caminho', exemplo: 'meu.qbrn.json' },
  // From here to `normalizar` they make up a film without a project file, and count for nothing with one.
  clipes: { tipo: 'texto', exemplo: '"/a.mp4,/b.mp4"' },
  cortes: { tipo: 'texto' },
  formato: { tipo: 'texto', padrao: '9:16' },
  resolucao: { tipo: 'texto', padrao: '1080p' },
  codec: { tipo: 'texto' },
  fps: { tipo: 'texto', padrao: '30' },
  encaixe: { tipo: 'texto', padrao: 'desfoque' },
  neural: { tipo: 'texto' },
  nitidez: { tipo: 'numero', padrao: 0.7 },
  denoise: { tipo: 'numero', padrao: 1 },
  grao: { tipo: 'numero', padrao: 0 },
  brilho: { tipo: 'numero', padrao: 0 },
  contraste: { tipo: 'numero', padrao: 1 },
  saturacao: { tipo: 'numero', padrao: 1 },
  filtro: { tipo: 'texto', padrao: 'nenhum' },
  log: { tipo: 'texto', padrao: 'nenhum' },
  movimento: { tipo: 'texto', padrao: 'nenhum' },
  lut: { tipo: 'caminho' },
  lutforca: { tipo: 'numero', padrao: 1 },
  marca: { tipo: 'caminho' },
  transicao: { tipo: 'numero', padrao: 0 },
  gancho: { tipo: 'texto', exemplo: '"texto"' },
  musica: { tipo: 'caminho' },
  volume: { tipo: 'texto' },
  normalizar: { tipo: 'numero', dica: ' (LUFS, ex.: -14)' },
  // These count with a project file too.
  saida: { tipo: 'caminho', exemplo: '"/o.mp4"' },
  destino: { tipo: 'texto' },
  'formatos-lote': { tipo: 'texto' },
  estimar: { tipo: 'chave' },
  formatos: { tipo: 'chave' },
  resolucoes: { tipo: 'chave' },
  modelos: { tipo: 'chave' },
  filtros: { tipo: 'chave' },
  luts: { tipo: 'chave' },
  help: { tipo: 'chave' },
  'cartela-final': { tipo: 'chave' },
  'sem-cartela-final': { tipo: 'chave' },
} as const satisfies Record<string, Flag>;

type Nome = keyof typeof FLAGS;
type DoTipo<T extends Flag['tipo']> = {
  [N in Nome]: (typeof FLAGS)[N]['tipo'] extends T ? N : never;
}[Nome];

export const CONHECIDAS = Object.keys(FLAGS);

/** `--estimar=1` switches nothing on. */
export function ligada(args: readonly string[], nome: DoTipo<'chave'>): boolean {
  return args.includes(`--${nome}`);
}

export function dada(args: readonly string[], nome: DoTipo<'texto' | 'caminho'>): boolean {
  return valorDe(args, nome) !== undefined;
}

export function texto(args: readonly string[], nome: DoTipo<'texto'>): string {
  return valorDe(args, nome) ?? String(linhaDe(nome).padrao ?? '');
}

export function caminho(args: readonly string[], nome: DoTipo<'caminho'>): string {
  return caminhoDe(args, nome);
}

/** Null where neither the call nor the table has one. */
export function numero(args: readonly string[], nome: DoTipo<'numero'>): number | null {
  const valor = valorDe(args, nome);
  const { padrao } = linhaDe(nome);
  if (valor) return lerNumero(valor);
  return padrao === undefined ? null : Number(padrao);
}

/** A sentence for each flag that wants a number and was given something else. */
export function semNumero(args: readonly string[]): string[] {
  return Object.entries<Flag>(FLAGS).flatMap(([nome, { tipo, padrao, dica = '' }]) => {
    const valor = valorDe(args, nome);
    // Without a default, an empty value means none.
    const vazio = valor === undefined || (valor === '' && padrao === undefined);
    const serve = tipo !== 'numero' || vazio || Number.isFinite(lerNumero(valor));
    return serve ? [] : [`--${nome}=${valor} não é um número${dica}`];
  });
}

export function desconhecidas(args: readonly string[]): string[] {
  return args
    .filter((arg) => arg.startsWith('--'))
    .map((arg) => arg.slice(2).split('=', 1)[0]!)
    .filter((nome) => !Object.hasOwn(FLAGS, nome));
}

/** A sentence for each flag that wants a value after "=" and has none, as in `--saida video.mp4`. */
export function semValor(args: readonly string[]): string[] {
  return Object.entries<Flag>(FLAGS)
    .filter(([nome, { tipo }]) => tipo !== 'chave' && args.includes(`--${nome}`))
    .map(([nome]) => `--${nome} está sem valor — escreva --${nome}=valor, com "=" e sem espaço`);
}

/** How to start this program, with the flags that most people need. */
export function uso(): string[] {
  const comando = comandoDesteProcesso();
  const exemplos = (...nomes: Nome[]): string =>
    nomes.map((nome) => `--${nome}=${linhaDe(nome).exemplo}`).join(' ');
  const listas: DoTipo<'chave'>[] = ['formatos', 'filtros', 'modelos', 'luts'];
  return usoDesteSistema([
    '',
    `Uso: ${comando} ${exemplos('projeto')}`,
    `     ${comando} ${exemplos('clipes', 'gancho', 'saida')}`,
    `     ${comando} ${listas.map((nome) => `--${nome}`).join(' | ')}`,
    '',
  ]);
}

/** A unit may follow, but no decimal comma: "0,5" would count as 0. */
function lerNumero(valor: string): number {
  return /^\s*[+-]?\d+,\d/.test(valor) ? Number.NaN : Number.parseFloat(valor);
}

function linhaDe(nome: Nome): Flag {
  return FLAGS[nome];
}
