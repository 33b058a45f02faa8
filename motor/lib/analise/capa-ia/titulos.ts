// Suggests titles out of the phrases of a video. A title never holds a word, a number or a promise that was
// not said.

import type { GanchoDeCapa, TituloSugerido } from '../../../../comum/api.ts';
import { BRANCOS, palavrasDe, textoDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { intervalo, temPontoFinal } from '../palavras.ts';
import { encurtar, norm, paraNoMeio } from './encurtar.ts';

export type Frase = { texto: string; de: number; ate: number };

export type OpcoesDeTitulo = {
  gancho?: GanchoDeCapa | null;
  /** Words of a title. */
  limite?: number;
};

/** The three tables are matched against texts as `norm` gives them. */
const PERGUNTA = /^(?:como|por que|qual|quem|onde|voce sabe|sera que)\b/;
const NUMEROS_POR_EXTENSO =
  /\b(?:dois|duas|tres|quatro|cinco|seis|sete|oito|nove|dez|vinte|trinta|cem|cento|mil|milhao|milhoes|metade|dobro)\b/;
const GATILHOS =
  /\b(?:segredo|erro|nunca|ninguem|verdade|truque|cuidado|pare|atencao|descobri|simples|rapido|gratis|melhor|pior|perigo|proibido|ultimo|primeiro)\b/;

/** Seconds of silence that end a phrase. */
const PAUSA = 0.6;
/** Seconds by which a phrase may pass either end of the hook. */
const FOLGA_DO_GANCHO = 0.3;

/** At most three: one of each type before any type repeats. One that stops inside its phrase comes behind all others. */
export function sugerirTitulos(
  palavras: readonly PalavraCronometrada[],
  opcoes: OpcoesDeTitulo = {},
): TituloSugerido[] {
  const frases = frasesDe(palavras);
  const total = frases.at(-1)?.ate || 1;
  const solto = ({ texto, frase }: TituloSugerido): number => Number(paraNoMeio(texto, frase));
  const sugestoes = frases
    .flatMap((frase) => sugestaoDe(frase, total, opcoes) ?? [])
    .sort((a, b) => solto(a) - solto(b) || b.pontos - a.pontos || a.de - b.de);
  const escolhidas: TituloSugerido[] = [];
  for (const repetirTipo of [false, true])
    for (const sugestao of sugestoes) {
      const repete = ({ tipo, texto }: TituloSugerido): boolean =>
        (!repetirTipo && tipo === sugestao.tipo) || norm(texto) === norm(sugestao.texto);
      if (escolhidas.length < 3 && !escolhidas.some(repete)) escolhidas.push(sugestao);
    }
  return escolhidas;
}

export function tituloSoComPalavrasDitas(titulo: string, palavras: readonly PalavraCronometrada[]): boolean {
  const ditas = new Set(palavras.flatMap(({ texto }) => dobradas(texto)));
  return dobradas(titulo).every((palavra) => ditas.has(palavra));
}

export function frasesDe(palavras: readonly PalavraCronometrada[]): Frase[] {
  const frases: Frase[] = [];
  let primeira = 0;
  for (const [i, palavra] of palavras.entries()) {
    const { ate } = palavra;
    const proxima = palavras[i + 1];
    if (proxima && intervalo(ate, proxima.de) < PAUSA && !temPontoFinal(palavra)) continue;
    const ditas = palavras.slice(primeira, i + 1);
    frases.push({ texto: textoDe(ditas).trim().replace(BRANCOS, ' '), de: ditas[0]!.de, ate });
    primeira = i + 1;
  }
  return frases;
}

function sugestaoDe(
  { texto: frase, de, ate }: Frase,
  total: number,
  { gancho, limite }: OpcoesDeTitulo,
): TituloSugerido | null {
  const texto = encurtar(frase, limite);
  const quantas = dobradas(frase).length;
  if (quantas < 4 || dobradas(texto).length < 3) return null;
  const dobrada = norm(frase);
  const pergunta = /[?？]$/.test(frase) || PERGUNTA.test(dobrada);
  const numero = /\d/.test(frase) || NUMEROS_POR_EXTENSO.test(dobrada);
  const noGancho = !!gancho && de >= gancho.de - FOLGA_DO_GANCHO && ate <= gancho.ate + FOLGA_DO_GANCHO;
  const criterios: [cumpre: boolean, pontos: number, tipo?: TituloSugerido['tipo']][] = [
    [pergunta, 3, 'pergunta'],
    [numero, 3, 'numero'],
    [noGancho, 4, 'gancho'],
    [GATILHOS.test(dobrada), 2],
    [!gancho && de <= total / 3, 1],
    [quantas >= 5 && quantas <= 16, 1],
  ];
  const cumpridos = criterios.filter(([cumpre]) => cumpre);
  const pontos = cumpridos.reduce((soma, [, valor]) => soma + valor, 0);
  return { texto, tipo: cumpridos[0]?.[2] ?? 'frase-forte', de, ate, frase, pontos };
}

const dobradas = (texto: string): string[] =>
  palavrasDe(texto).flatMap((palavra) => norm(palavra).match(/\S+/g) ?? []);
