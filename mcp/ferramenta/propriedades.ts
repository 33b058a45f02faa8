// The kinds of argument that a tool may declare. Each says what the schema shows, how a value is read and
// which type the handler gets. Options, ranges and defaults are added to the description, never written in it.

import type { Registro } from '../../comum/registro.ts';
import type { SegundoNomeado } from '../projeto/segundos.ts';
import { enumOu, lista, type Opcao } from './enums.ts';
import { comoVeio, corHex, emBranco, lerBooleano, listaDeCaminhos } from './valores.ts';

type Tipo = 'string' | 'number' | 'boolean' | 'array' | 'object';

/** `Sempre` is true where the handler can count on a value: the property is required, or has a default. */
export type Propriedade<T = unknown, Sempre extends boolean = boolean> = {
  /** JSON Schema, without the description. */
  esquema: { type: Tipo } & Registro;
  descricao: string;
  obrigatorio?: true;
  padrao?: T;
  opcoes?: readonly Opcao[];
  /** Goes through the range check. */
  numerica?: true;
  /** It names a second of the film, at which something begins or ends. */
  noFilme?: SegundoNomeado['borda'];
  /** It names a file or a folder. With a `sujeito` the path is resolved and tested before the handler runs. */
  caminho?: { sujeito: string | null };
  /** Gets a value that is not null. Refuses it with a sentence, or answers undefined to take it as absent. */
  ler(valor: unknown, nome: string): T | undefined;
  /** For the compiler only. */
  sempre?: Sempre;
};

export type Propriedades = Readonly<Record<string, Propriedade>>;

/** What a handler gets. An argument that didn't come, or came as null, has no key. */
export type Argumentos<P extends Propriedades> = {
  -readonly [Nome in keyof P as P[Nome] extends Propriedade<unknown, true> ? Nome : never]: Valor<P[Nome]>;
} & {
  -readonly [Nome in keyof P as P[Nome] extends Propriedade<unknown, true> ? never : Nome]?: Valor<P[Nome]>;
};

type Valor<P> = P extends Propriedade<infer T> ? T : never;
type Presenca<T> = { obrigatorio?: true; padrao?: T };
type Declarada<T, O> = Propriedade<T, O extends { obrigatorio: true } | { padrao: unknown } ? true : false>;
type Opcional = Record<never, never>;

export const OBRIGATORIO = { obrigatorio: true } as const;

/** A text; the empty one reaches the handler. */
export function txt<const O extends Presenca<string> = Opcional>(
  descricao: string,
  presenca?: O,
): Declarada<string, O> {
  return { esquema: { type: 'string' }, descricao, ler: lerTexto, ...presenca };
}

/** A number, within the range that the tool's `familia` has under the property's name. */
export function num<const O extends Presenca<number> = Opcional>(
  descricao: string,
  presenca?: O,
): Declarada<number, O> {
  return { esquema: { type: 'number' }, descricao, numerica: true, ler: Number, ...presenca };
}

/** A second of the film as the last answer told it: the call is refused where another moment is seen there now. */
export function segundo<const O extends Presenca<number> = Opcional>(
  descricao: string,
  presenca?: O,
  noFilme: SegundoNomeado['borda'] = 'comeco',
): Declarada<number, O> {
  return { ...num(descricao, presenca), noFilme };
}

export function bool<const O extends Presenca<boolean> = Opcional>(
  descricao: string,
  presenca?: O,
): Declarada<boolean, O> {
  return { esquema: { type: 'boolean' }, descricao, ler: lerBooleano, ...presenca };
}

/**
 * One of a list, mostly a row of `ENUMS`. `palavra` is what a refusal calls the argument, when not by its
 * name; with `semCaixa`, letter case and blanks around the value don't count.
 */
export function opcao<
  const T extends Opcao,
  const O extends Presenca<NoInfer<T>> & { palavra?: string; semCaixa?: true } = Opcional,
>(descricao: string, opcoes: readonly T[], ajustes?: O): Declarada<T, O> {
  const preparar = (valor: unknown): unknown =>
    ajustes?.semCaixa ? comoVeio(valor).trim().toLowerCase() : valor;
  return {
    esquema: { type: typeof opcoes[0] === 'number' ? 'number' : 'string' },
    descricao: descricao ? `${descricao}: ${lista(opcoes)}` : lista(opcoes),
    opcoes,
    ler: (valor, nome) => enumOu(preparar(valor), opcoes, ajustes?.palavra ?? nome),
    ...ajustes,
  };
}

/** A colour as #RRGGBB. */
export function hex<const O extends Presenca<string> = Opcional>(
  descricao: string,
  presenca?: O,
): Declarada<string, O> {
  return {
    esquema: { type: 'string' },
    descricao: `${descricao}, em #RRGGBB`,
    ler: (valor, nome) => (emBranco(valor) ? undefined : corHex(valor, nome)),
    ...presenca,
  };
}

/**
 * A file or a folder. The handler gets it absolute and inside the call's folders; `sujeito` opens the refusal:
 * "o arquivo". With null the handler gets the text as written and must call `exigirDentroDasPastas` itself:
 * that is for a path that it completes first, or a text that is only sometimes a path.
 */
export function caminho<const O extends { obrigatorio?: true } = Opcional>(
  descricao: string,
  sujeito: string | null,
  presenca?: O,
): Declarada<string, O> {
  return {
    esquema: { type: 'string' },
    descricao,
    caminho: { sujeito },
    ler: (valor, nome) => (sujeito && emBranco(valor) ? undefined : lerTexto(valor, nome)),
    ...presenca,
  };
}

/** One path or more, each as in `caminho`. */
export function caminhos<const O extends { obrigatorio?: true } = Opcional>(
  descricao: string,
  sujeito: string | null,
  presenca?: O,
): Declarada<string[], O> {
  const esquema = { type: 'array', items: { type: 'string' } } as const;
  return { esquema, descricao, caminho: { sujeito }, ler: listaDeCaminhos, ...presenca };
}

/** A property with a schema and a reader of its own: a list of records, or a value with its own refusal. */
export function propria<T, const O extends Presenca<NoInfer<T>> = Opcional>(
  descricao: string,
  esquema: Propriedade['esquema'],
  ler: (valor: unknown, nome: string) => T | undefined,
  presenca?: O,
): Declarada<T, O> {
  return { esquema, descricao, ler, ...presenca };
}

export const PROJETO = caminho('caminho do arquivo .qbrn.json do projeto', 'o projeto', OBRIGATORIO);

/** For `acharTrilha`, which has the refusal. */
export function refDeTrilha(descricao = 'id, nome ou índice da trilha (padrão: a primeira de vídeo)') {
  return propria(descricao, { type: 'string' }, lerReferencia);
}

/** For `acharClipe`, which has the refusal. */
export function refDeClipe<const O extends Presenca<Opcao> = Opcional>(
  presenca?: O,
  descricao = 'índice do clipe na trilha, a partir de 0',
): Declarada<Opcao, O> {
  return propria(descricao, { type: 'number' }, lerReferencia, presenca);
}

function lerTexto(valor: unknown, nome: string): string {
  if (typeof valor !== 'object') return String(valor);
  throw new Error(`\`${nome}\` precisa ser um texto (recebi ${comoVeio(valor)}). Nada foi alterado.`);
}

function lerReferencia(valor: unknown): Opcao | undefined {
  if (emBranco(valor)) return undefined;
  return typeof valor === 'number' ? valor : comoVeio(valor);
}
