// The words whose loss would change what was said. No cut is proposed over one of them.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { PalavraProtegida } from '../../../../comum/api.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { abreFrase, norm } from './frases.ts';
import { LISTAS, MOTIVOS } from './idiomas.ts';

/** The protected words whose middle lies from `de` to `ate`. */
export function protecaoEm(
  palavras: readonly PalavraCronometrada[],
  de: number,
  ate: number,
  idioma = 'pt',
): PalavraProtegida[] {
  const motivos = motivosDe(idioma);
  const protegidas: PalavraProtegida[] = [];
  for (const [i, dita] of palavras.entries()) {
    const meio = (dita.de + dita.ate) / 2;
    if (meio < de || meio > ate) continue;
    const palavra = dita.texto.trim();
    const motivo = motivoDeProtecao(
      palavra,
      motivos,
      LISTAS[idioma]?.semNome,
      abreFrase(dita, palavras[i - 1]),
    );
    if (motivo) protegidas.push({ palavra, motivo });
  }
  return protegidas;
}

/** By word, as `norm` writes it. */
function motivosDe(idioma: string): ReadonlyMap<string, string> {
  const lista = LISTAS[idioma];
  if (!lista) return new Map();
  const ids = Object.keys(MOTIVOS) as (keyof typeof MOTIVOS)[];
  return new Map(ids.flatMap((id) => lista[id].split(' ').map((palavra) => [norm(palavra), MOTIVOS[id]])));
}

function motivoDeProtecao(
  palavra: string,
  motivos: ReadonlyMap<string, string>,
  semNome: RegExp | undefined,
  abre: boolean,
): string | null {
  const comparada = norm(palavra);
  if (/[\d$%]/.test(comparada)) return chave('número ou preço');
  // At the start of a phrase every word has a capital.
  const nome = semNome && !abre && /^\p{Lu}/u.test(palavra) && comparada.length > 1 && !semNome.test(palavra);
  return motivos.get(comparada) ?? (nome ? chave('nome próprio') : null);
}
