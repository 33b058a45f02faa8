// Where the window may go, and what may be handed to the system's browser.

import { SITE } from '../comum/site.ts';

/** The product's own sites, in lower case; their subdomains count too. Without an entry no link leaves the app. */
export const DOMINIOS_APROVADOS: readonly string[] = SITE ? [new URL(SITE).hostname] : [];

/** Any other scheme would make the system open a file or start a program. */
const ESQUEMAS = ['https:', 'http:'];

export function externoPermitido(destino: string, dominios = DOMINIOS_APROVADOS): boolean {
  const url = analisar(destino);
  if (!url || !ESQUEMAS.includes(url.protocol) || url.username || url.password) return false;
  return dominios.some((dominio) => url.hostname === dominio || url.hostname.endsWith(`.${dominio}`));
}

/** The window holds the bridge, which no page but the engine's may get. */
export function navegacaoInternaPermitida(destino: string, endereco: string): boolean {
  const [url, base] = [analisar(destino), analisar(endereco)];
  return url !== null && base !== null && url.protocol === base.protocol && url.host === base.host;
}

function analisar(endereco: string): URL | null {
  return URL.canParse(endereco) ? new URL(endereco) : null;
}
