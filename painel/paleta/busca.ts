// Which functions the palette lists for what was typed. A query is matched in the language of the page and in
// Portuguese at once, without regard to case or accents.

import { semAcento } from '../../comum/acentos.ts';
import type { IdDeFuncao, PalavrasDaFuncao } from '../app/funcoes/palavras.ts';

type Traduzir = (texto: string) => string;

export const SUGESTOES_DA_PALETA: readonly IdDeFuncao[] = [
  'cortar_pausas',
  'legendar',
  'galeria_transicoes',
  'galeria_looks',
  'cortes_virais',
  'velocidade',
  'renderizar',
  'desfazer',
];

const MAXIMO_DE_ITENS = 12;

/** Japanese and Chinese translations separate their phrases with commas of their own. */
const ENTRE_SINONIMOS = /[,、，|]/;

/** The best matches first, and equal ones in the order of the table; the suggestions for an empty query. */
export function buscarFuncoes<Linha extends PalavrasDaFuncao>(
  consulta: string,
  funcoes: readonly Linha[],
  traduzir: Traduzir,
): Linha[] {
  const termos = comparavel(consulta).split(/\s+/).filter(Boolean);
  if (termos.length === 0) return SUGESTOES_DA_PALETA.flatMap((id) => funcoes.filter((uma) => uma.id === id));
  return funcoes
    .map((funcao) => ({ funcao, pontos: pontuarFuncao(funcao, termos, traduzir) }))
    .filter(({ pontos }) => pontos > 0)
    .sort((a, b) => b.pontos - a.pontos)
    .slice(0, MAXIMO_DE_ITENS)
    .map(({ funcao }) => funcao);
}

/** The sum of the points of the terms, which are folded already; 0 unless every term hits. */
export function pontuarFuncao(
  funcao: PalavrasDaFuncao,
  termos: readonly string[],
  traduzir: Traduzir,
): number {
  const nome = comparavel(traduzir(funcao.nome));
  const nomePt = comparavel(funcao.nome);
  const sinonimos = comparavel(`${traduzir(funcao.sinonimos)} | ${funcao.sinonimos}`);
  const frases = sinonimos.split(ENTRE_SINONIMOS).map((frase) => frase.trim());
  const grupo = comparavel(traduzir(funcao.grupo));

  const pontos = termos.map((termo): number => {
    if (nome.startsWith(termo) || nome.includes(` ${termo}`)) return 6;
    if (nome.includes(termo) || nomePt.includes(termo)) return 4;
    if (frases.some((frase) => frase.startsWith(termo))) return 3;
    if (sinonimos.includes(termo)) return 2;
    return grupo.includes(termo) ? 1 : 0;
  });
  return pontos.includes(0) ? 0 : pontos.reduce((soma, parcela) => soma + parcela, 0);
}

/** The keyboard types a straight apostrophe where the texts of some languages have a curly one. */
function comparavel(texto: string): string {
  return semAcento(texto).replaceAll('’', "'");
}
