// Splits a request target into its path and its query.

export type Endereco = { caminho: string; query: ReadonlyMap<string, string> };

/** Null for a target that is no address. */
export function lerEndereco(alvo: string): Endereco | null {
  // After two slashes the rules of URLs would expect a host name.
  const url = analisar(alvo.replace(/^\/{2,}/, '/'));
  return url && { caminho: url.pathname, query: new Map(url.searchParams) };
}

function analisar(alvo: string): URL | null {
  try {
    return new URL(alvo, 'http://localhost');
  } catch {
    return null;
  }
}
