// Records that come from outside: a file, a request, an agent.

export type Registro = { [chave: string]: unknown };

export function ehRegistro(valor: unknown): valor is Registro {
  return typeof valor === 'object' && valor !== null && !Array.isArray(valor);
}

export function registro(valor: unknown): Registro {
  return ehRegistro(valor) ? valor : {};
}

/** The records of a list; anything else in it, and anything but a list, holds nothing to keep. */
export function registros(valor: unknown): Registro[] {
  return Array.isArray(valor) ? valor.filter(ehRegistro) : [];
}

/** What was written as a text or a number; nothing for a record, on which String() may throw. */
export function escrito(valor: unknown): string {
  return typeof valor === 'string' || typeof valor === 'number' ? String(valor) : '';
}

/** A field that was left out, or left empty in a form. */
export function emBranco(valor: unknown): valor is undefined | null | '' {
  return valor === undefined || valor === null || valor === '';
}

/** A value as a refusal quotes it. */
export function comoVeio(valor: unknown): string {
  return typeof valor === 'object' ? JSON.stringify(valor) : String(valor);
}

/** The keys of a table, with their type. */
export function ids<Id extends string>(tabela: Readonly<Record<Id, unknown>>): Id[] {
  return Object.keys(tabela) as Id[];
}

/**
 * A copy that shares nothing with its source. A key "__proto__", harmless in a parsed file, would swap the
 * prototype of whatever record it is later assigned to: it is left behind.
 */
export function copiar<T extends object>(valor: T): T {
  const texto = JSON.stringify(valor);
  if (!texto.includes('"__proto__"')) return JSON.parse(texto);
  return JSON.parse(texto, (chave, parte) => (chave === '__proto__' ? undefined : parte));
}

/**
 * The defaults with the given keys laid over them: the default keys first, in their order, then the
 * others as they arrived. What the defaults name keeps the value that came, of whatever kind it is, but
 * for a number in the place of a text: a title such as 2026 is easily written without its quotes.
 */
export function sobre<P extends object>(padrao: Readonly<P>, dados: Registro): P {
  const textos = Object.entries(padrao)
    .filter(([campo, valor]) => typeof valor === 'string' && typeof dados[campo] === 'number')
    .map(([campo]) => [campo, String(dados[campo])]);
  return { ...padrao, ...dados, ...Object.fromEntries(textos) };
}
