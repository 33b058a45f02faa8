// The words whose loss would change what was said. No cut is proposed over one of them.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { PalavraProtegida } from '../../../../comum/api.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { abreFrase, norm } from './frases.ts';

/** By reason, as `norm` writes them. "um" and "uma" are articles too, and would block almost every phrase. */
export const PROTEGIDAS: Readonly<Record<string, readonly string[]>> = {
  [chave('negação')]: ['nao', 'nunca', 'jamais', 'nem', 'sem', 'nenhum', 'nenhuma', 'ninguem', 'nada'],
  [chave('condição')]: ['se', 'caso', 'quando', 'exceto', 'menos', 'somente', 'apenas', 'so'],
  [chave('número')]: [
    ...['dois', 'duas', 'tres', 'quatro', 'cinco', 'seis', 'sete', 'oito', 'nove', 'dez'],
    ...['cem', 'mil', 'milhao', 'meio', 'metade'],
  ],
  [chave('preço')]: [
    'reais',
    'real',
    'dolares',
    'dolar',
    'euros',
    'gratis',
    'desconto',
    'cento',
    'preco',
    'valor',
  ],
  [chave('prazo')]: [
    ...['hoje', 'amanha', 'ontem', 'dia', 'dias', 'hora', 'horas', 'semana', 'semanas'],
    ...['mes', 'meses', 'ano', 'anos', 'ate', 'prazo'],
  ],
};

const MOTIVO_DA_PALAVRA = new Map(
  Object.entries(PROTEGIDAS).flatMap(([motivo, palavras]) => palavras.map((palavra) => [palavra, motivo])),
);

/** The protected words whose middle lies from `de` to `ate`. */
export function protecaoEm(
  palavras: readonly PalavraCronometrada[],
  de: number,
  ate: number,
): PalavraProtegida[] {
  const protegidas: PalavraProtegida[] = [];
  for (const [i, dita] of palavras.entries()) {
    const meio = (dita.de + dita.ate) / 2;
    if (meio < de || meio > ate) continue;
    const palavra = dita.texto.trim();
    const motivo = motivoDeProtecao(palavra, abreFrase(dita, palavras[i - 1]));
    if (motivo) protegidas.push({ palavra, motivo });
  }
  return protegidas;
}

function motivoDeProtecao(palavra: string, abre: boolean): string | null {
  const comparada = norm(palavra);
  if (/[\d$%]/.test(comparada)) return chave('número ou preço');
  // At the start of a phrase every word has a capital.
  const nome = !abre && /^\p{Lu}/u.test(palavra) && comparada.length > 1;
  return MOTIVO_DA_PALAVRA.get(comparada) ?? (nome ? chave('nome próprio') : null);
}
