// A language's words in the form in which they are compared, and the prompt that names them to the recogniser.

import type { IdDeFuncao } from '../../app/funcoes/palavras.ts';
import type { Idioma } from '../../i18n/consulta.ts';
import { DIRETOS, IDIOMAS_FALA, L, type Lista, PREFIXO } from '../vocabularios.ts';
import { type Escrita, frasesDe, sem } from './texto.ts';

export type Vocabulario = Escrita & {
  listas: Record<Lista, string[]>;
  /** The longest word first. */
  num: ReadonlyMap<string, number>;
  /** In the order of the rows, the language's own phrases before the English ones. */
  diretos: { id: IdDeFuncao; frase: string }[];
  idiomasDeFala: { codigo: Idioma; nomes: string[] }[];
};

export const IDIOMAS = Object.keys(L) as Idioma[];

/** People say these in English whatever they speak. */
const TAMBEM_EM_INGLES: readonly Lista[] = ['tocar', 'pausar', 'cancelar', 'sim'];
const NO_PROMPT: readonly Lista[] = ['tocar', 'pausar', 'irPara', 'voltar', 'leg', 'vertical', 'cancelar'];

const montados = new Map<Idioma, Vocabulario>();

export function vocabularioDe(codigo: string): Vocabulario {
  const idioma = idiomaOuIngles(codigo);
  const voc = montados.get(idioma) ?? montar(idioma);
  montados.set(idioma, voc);
  return voc;
}

/** The prompt of the guided reading. The engine keeps its first 400 characters. */
export function vocabulario(codigo: string): string {
  const idioma = idiomaOuIngles(codigo);
  const celulas = [
    ...DIRETOS.map(({ frases }) => frases[idioma]),
    ...NO_PROMPT.map((lista) => L[idioma][lista]),
  ];
  return `${PREFIXO[idioma]} ${celulas.map((celula) => celula.split('|')[0]).join(', ')}.`;
}

function idiomaOuIngles(codigo: string): Idioma {
  return IDIOMAS.find((idioma) => idioma === codigo) ?? 'en';
}

function montar(idioma: Idioma): Vocabulario {
  const { num, ...celulas } = L[idioma];
  const pares = Object.entries(celulas).map(([lista, celula]) => [lista, frasesDe(celula)]);
  const listas: Vocabulario['listas'] = Object.fromEntries(pares);
  for (const lista of TAMBEM_EM_INGLES) {
    const inglesas = frasesDe(L.en[lista]).filter((frase) => frase.length > 2);
    listas[lista] = [...new Set([...listas[lista], ...inglesas])];
  }
  const numeros = Object.entries(num).map(([palavra, valor]) => [sem(palavra), valor] as const);
  return {
    cjk: ['ja', 'zh', 'ko'].includes(idioma),
    espacos: !['ja', 'zh'].includes(idioma),
    listas,
    num: new Map(numeros.sort(([a], [b]) => b.length - a.length)),
    diretos: DIRETOS.flatMap(({ id, frases }) =>
      frasesDe(`${frases[idioma]}|${frases.en}`).map((frase) => ({ id, frase })),
    ),
    idiomasDeFala: Object.entries(IDIOMAS_FALA).map(([codigo, nomes]) => ({
      codigo: idiomaOuIngles(codigo),
      nomes: frasesDe(nomes),
    })),
  };
}
