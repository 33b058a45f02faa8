// Whether a stretch opens with something that holds a viewer.

import { chave } from '../../../../comum/a-traduzir.ts';
import { semAcento } from '../../../../comum/acentos.ts';

/** In lower case, without accents: Portuguese, English and Spanish. */
export const GATILHOS: readonly string[] = [
  ...['como', 'por que', 'porque', 'segredo', 'erro', 'nunca', 'sempre', 'ninguem', 'todo mundo', 'gratis'],
  ...['dinheiro', 'truque', 'dica', 'cuidado', 'atencao', 'pare', 'olha isso', 'voce sabia'],
  ...['ninguem te conta', 'mais importante'],
  ...['how', 'why', 'secret', 'mistake', 'never', 'always', 'nobody', 'everyone', 'free', 'money', 'trick'],
  ...['tip', 'stop', 'did you know', 'most important'],
  ...['como', 'por que', 'secreto', 'error', 'nunca', 'siempre', 'nadie', 'gratis', 'dinero', 'truco'],
  ...['consejo', 'cuidado', 'mira esto', 'sabias que'],
];

const NUMERO = /\d|meia duzia|noventa|cem|mil/;

/** The reason why these first words hold a viewer, or null. Parts of words count too: "dicas", "milhões". */
export function ganchoEm(abertura: string): string | null {
  const texto = semAcento(abertura);
  if (NUMERO.test(texto)) return chave('abre com número');
  return GATILHOS.some((gatilho) => texto.includes(gatilho)) ? chave('abre com palavra-gatilho') : null;
}
