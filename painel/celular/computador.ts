// The phone's requests to the computer. None of them throws: on Wi-Fi a lost request is nothing unusual.

import type { OrdemAoCelular } from '../../comum/api.ts';
import type { Entrega } from './envio.ts';

/** The server writes the session's token and the page's number in these places. */
const TOKEN = '{{token}}';
const PAGINA = '{{pagina}}';
/** A request may hang on a dead connection for minutes: a poll would keep the page from hearing the stop. */
const PRAZO_DA_CONSULTA_MS = 5000;
/** Less than the computer waits for the next slice after its stop. */
const PRAZO_DO_ENVIO_MS = 20_000;

export function postar(rota: string, corpo?: Blob): Promise<Entrega> {
  const pedido = { method: 'POST', body: corpo ?? null };
  return perguntar<Entrega>(rota, pedido, PRAZO_DO_ENVIO_MS, 'perdida', async ({ ok }) =>
    ok ? 'aceita' : 'recusada',
  );
}

/**
 * Null when no answer came; "acabou" when the session is over, or another page films for it; "barrado" when the computer
 * answers nobody at this address for a while.
 */
export function consultar(): Promise<OrdemAoCelular | 'acabou' | 'barrado' | null> {
  return perguntar('estado', {}, PRAZO_DA_CONSULTA_MS, null, async (resposta) => {
    if (resposta.status === 404) return 'acabou';
    if (resposta.status === 429) return 'barrado';
    return resposta.ok ? resposta.json() : null;
  });
}

async function perguntar<Lida>(
  rota: string,
  pedido: RequestInit,
  ms: number,
  semResposta: Lida,
  ler: (resposta: Response) => Promise<Lida>,
): Promise<Lida> {
  const endereco = new URL(`/c/${TOKEN}/${rota}`, location.origin);
  endereco.searchParams.set('pagina', PAGINA);
  const prazo = new AbortController();
  const relogio = setTimeout(() => prazo.abort(), ms);
  try {
    return await ler(await fetch(endereco, { ...pedido, signal: prazo.signal }));
  } catch {
    return semResposta;
  } finally {
    clearTimeout(relogio);
  }
}
