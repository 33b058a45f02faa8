// Decides whether a request may reach a route. The engine listens on this machine only, but every web
// page that the person visits can send requests here: what tells our page from theirs is checked first.

import type { IncomingHttpHeaders } from 'node:http';
import { caminhoPermitido, porQueNegado } from '../lib/mesa/permitidos.ts';
import type { Acesso } from '../rotas/rota.ts';
import type { Endereco } from './endereco.ts';

export const CABECALHOS_SEGURANCA: Readonly<Record<string, string>> = {
  'Content-Security-Policy':
    "default-src 'self'; script-src 'self'; style-src 'self' 'unsafe-inline'; img-src 'self' data: blob:; media-src 'self' blob:; font-src 'self' data:; connect-src 'self'; object-src 'none'; base-uri 'none'; form-action 'none'; frame-ancestors 'none'",
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'no-referrer',
  'X-Frame-Options': 'DENY',
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Resource-Policy': 'same-origin',
};

const FORA =
  'este arquivo não está numa pasta que o Quobrin abriu (mídia: projeto, entregas, pastas de vídeo ou pasta escolhida no seletor)';

const MAQUINA_LOCAL = new Set(['localhost', '127.0.0.1', '[::1]']);
const ORIGEM_LOCAL = /^https?:\/\/(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?$/;

/** Why the request is refused, or null when its routes may run. */
export async function motivoDeRecusa(
  cabecalhos: IncomingHttpHeaders,
  { caminho, query }: Endereco,
  rotas: readonly Acesso[],
): Promise<string | null> {
  if (!origemConfiavel(cabecalhos)) return 'origem não autorizada';
  if (!caminho.startsWith('/api/')) return null;
  if (rotas.some((rota) => rota.midia)) {
    if (deOutroSite(cabecalhos)) return 'mídia pedida de fora do painel';
  } else if (!cabecalhos['x-quobrin']) {
    // Another site can't add this header without asking first, and the engine never answers yes.
    return 'requisição sem a marca do painel';
  }
  const f = query.get('f');
  if (rotas.some((rota) => rota.arquivo) && !(await caminhoPermitido(f))) return porQueNegado(f, FORA);
  return null;
}

/** The host name is checked too: any site may let its own name point to this machine. */
function origemConfiavel({ host = '', origin = '' }: IncomingHttpHeaders): boolean {
  if (!MAQUINA_LOCAL.has(host.replace(/:\d+$/, ''))) return false;
  return origin === '' || origin === 'null' || ORIGEM_LOCAL.test(origin);
}

function deOutroSite(cabecalhos: IncomingHttpHeaders): boolean {
  // Programs other than browsers don't send it.
  const site = cabecalhos['sec-fetch-site'] || 'none';
  return site !== 'same-origin' && site !== 'none';
}
