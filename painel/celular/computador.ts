// The phone's requests to the computer. None of them throws: on Wi-Fi a lost request is nothing unusual.

import type { OrdemAoCelular } from '../../comum/api.ts';

/** The server writes the session's token in this place. */
const TOKEN = '{{token}}';
/** A poll that hangs on a dead connection would keep the page from hearing the stop. */
const PRAZO_DA_CONSULTA_MS = 5000;

/** Resolves to whether the server took it. */
export async function postar(rota: string, corpo?: Blob): Promise<boolean> {
  const resposta = await fetch(`/c/${TOKEN}/${rota}`, { method: 'POST', body: corpo ?? null }).catch(
    () => null,
  );
  return resposta?.ok ?? false;
}

/** Null when no answer came. */
export async function consultar(): Promise<OrdemAoCelular | 'acabou' | null> {
  const prazo = new AbortController();
  const relogio = setTimeout(() => prazo.abort(), PRAZO_DA_CONSULTA_MS);
  try {
    const resposta = await fetch(`/c/${TOKEN}/estado`, { signal: prazo.signal });
    if (resposta.status === 404 || resposta.status === 429) return 'acabou';
    return resposta.ok ? await resposta.json() : null;
  } catch {
    return null;
  } finally {
    clearTimeout(relogio);
  }
}
