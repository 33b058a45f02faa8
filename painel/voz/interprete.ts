// Turns a transcribed phrase into one thing that the editor can do, a question, or nothing. It is pure: it never
// touches the page or the project.

import type { FuncaoFalada } from './interprete/classificar.ts';
import { PASSOS, type Pedido, type Resposta } from './interprete/passos.ts';
import { sem } from './interprete/texto.ts';
import { IDIOMAS, vocabulario, vocabularioDe } from './interprete/vocabulario.ts';

export { funcoesFaladas } from './interprete/classificar.ts';
export type { Acao, Chamada, ValoresDaVoz } from './interprete/passos.ts';
export { vocabulario };

/** `texto` is the phrase as it was heard. */
export type Intencao = Pedido & { texto: string };

type Leitura = string | null | undefined;

const PESO = { funcao: 3, acao: 3, opcoes: 1, nada: 0 };
const PESO_DA_RESPOSTA = { esperada: 4, solta: 1 };

export const QVOZ = { interpretar, decidir, vocabulario, IDIOMAS, _sem: sem };

/** An unknown language is read as English. */
export function interpretar(
  leitura: Leitura,
  idioma: string,
  funcoes: readonly FuncaoFalada[] = [],
): Intencao {
  const texto = leitura?.trim() ?? '';
  const frase = { texto: sem(texto), voc: vocabularioDe(idioma) };
  for (const passo of PASSOS) {
    const pedido = passo(frase, funcoes);
    if (pedido) return { texto, ...pedido };
  }
  return { texto, tipo: 'nada' };
}

/** Of several readings of one recording, the one that makes most sense; the earliest among equals. */
export function decidir(
  leituras: readonly Leitura[],
  idioma: string,
  funcoes: readonly FuncaoFalada[] = [],
  respostaEsperada = false,
): Intencao {
  const [melhor] = leituras
    .filter((leitura) => leitura?.trim())
    .map((leitura) => interpretar(leitura, idioma, funcoes))
    .sort((a, b) => pesar(b, respostaEsperada) - pesar(a, respostaEsperada));
  return melhor ?? { texto: '', tipo: 'nada' };
}

/** Whether it means something only while a question is open. */
export function ehResposta(pedido: Pedido): pedido is Resposta {
  return pedido.tipo === 'acao' && ['sim', 'nao', 'escolha'].includes(pedido.acao);
}

function pesar(pedido: Pedido, respostaEsperada: boolean): number {
  if (ehResposta(pedido)) return PESO_DA_RESPOSTA[respostaEsperada ? 'esperada' : 'solta'];
  const cancela = pedido.tipo === 'acao' && pedido.acao === 'cancelar';
  return cancela && respostaEsperada ? PESO_DA_RESPOSTA.esperada : PESO[pedido.tipo];
}
