// Which models the key can use. To ask costs nothing, and shows at once whether the key works.

import type { ModeloVeo } from '../../../../comum/api.ts';
import { escrito, type Registro, registros } from '../../../../comum/registro.ts';
import { FalhaVeo } from './falha.ts';
import { NOMES, precoPorSegundo } from './precos.ts';
import { perguntar } from './servico.ts';

/**
 * Bounds the loop in `listarModelos` even if each answer carries another page token: ten requests
 * at the most, each asking for 200 models.
 */
const MAXIMO_DE_PAGINAS = 10;

/** The cheapest first; those without a known price last. */
export async function listarModelos(chave: string | null): Promise<ModeloVeo[]> {
  const ids: string[] = [];
  let pagina = '';
  for (let lidas = 0; lidas < MAXIMO_DE_PAGINAS; lidas++) {
    const resposta = await perguntar(exigirChave(chave), `models?pageSize=200${pagina}`);
    ids.push(...registros(resposta.models).filter(geraVideo).map(idDe));
    const proxima = escrito(resposta.nextPageToken);
    if (!proxima) break;
    pagina = `&pageToken=${encodeURIComponent(proxima)}`;
  }
  // Two models without a price give Infinity − Infinity, which is NaN and falsy, so they fall to
  // the order of their ids just as equal prices do.
  return ids
    .map((id) => ({ id, nome: NOMES[id] ?? id, porSegundo: precoPorSegundo(id) }))
    .sort(
      (a, b) =>
        (a.porSegundo ?? Number.POSITIVE_INFINITY) - (b.porSegundo ?? Number.POSITIVE_INFINITY) ||
        (a.id < b.id ? -1 : 1),
    );
}

/**
 * Relies on the order that `listarModelos` gives: the first with a price is the cheapest. When
 * none has a price the first model is taken, and an empty list gives null.
 */
export function maisBarato(modelos: readonly ModeloVeo[]): ModeloVeo | null {
  return modelos.find(({ porSegundo }) => porSegundo !== null) ?? modelos[0] ?? null;
}

export function exigirChave(chave: string | null): string {
  if (chave) return chave;
  throw new FalhaVeo('sem_chave', 'falta a chave Gemini — cole em Configurações ▸ Modelos de IA');
}

function idDe({ name }: Registro): string {
  return escrito(name).replace(/^models\//, '');
}

/**
 * A model that lists no methods passes by its name alone; one that lists them must have
 * `predictLongRunning` among them.
 */
function geraVideo(modelo: Registro): boolean {
  const { supportedGenerationMethods: metodos } = modelo;
  return (
    idDe(modelo).startsWith('veo-') && (!Array.isArray(metodos) || metodos.includes('predictLongRunning'))
  );
}
