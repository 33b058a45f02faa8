// Which functions the palette lists for what was typed. A query is matched in the language of the page and in
// Portuguese at once, without regard to case or accents.

import { semAcento } from '../../comum/acentos.ts';
import type { IdDeFuncao, PalavrasDaFuncao } from '../app/funcoes/palavras.ts';

type Traduzir = (texto: string) => string;

const SUGESTOES_DA_PALETA: readonly IdDeFuncao[] = [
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

/** For each term: more than any of them earns by itself. */
const PONTOS_DO_NOME_INTEIRO = 7;

/** Japanese and Chinese translations separate their phrases with commas of their own. */
const ENTRE_SINONIMOS = /[,、，|]/;

/**
 * First what is called just as was typed, then the best matches, equal ones in the order of the table; the suggestions for an
 * empty query.
 */
export function buscarFuncoes<Linha extends PalavrasDaFuncao>(
  consulta: string,
  funcoes: readonly Linha[],
  traduzir: Traduzir,
): Linha[] {
  const termos = comparavel(consulta).split(/\s+/).filter(Boolean);
  if (termos.length === 0) return SUGESTOES_DA_PALETA.flatMap((id) => funcoes.filter((uma) => uma.id === id));
  // "Cor" is the colour, and only then the beginning of "Cortar pausas". That is no answer to "cortar" either.
  const chamadaAssim = ({ nome, sinonimos, rotulos = [] }: Linha): boolean =>
    frasesDe([nome, sinonimos, ...rotulos].map(traduzir)).includes(termos.join(' '));
  const achadasPor = (pontuar: typeof pontuarFuncao): Linha[] =>
    funcoes
      .map((funcao) => ({
        funcao,
        pontos: chamadaAssim(funcao)
          ? PONTOS_DO_NOME_INTEIRO * termos.length
          : pontuar(funcao, termos, traduzir),
      }))
      .filter(({ pontos }) => pontos > 0)
      .sort((a, b) => b.pontos - a.pontos)
      .slice(0, MAXIMO_DE_ITENS)
      .map(({ funcao }) => funcao);
  const achadas = achadasPor(pontuarFuncao);
  return achadas.length > 0 ? achadas : achadasPor(pontuarPelosRadicais);
}

/** The sum of the points of the terms, which are folded already; 0 unless every term hits. */
export function pontuarFuncao(
  funcao: PalavrasDaFuncao,
  termos: readonly string[],
  traduzir: Traduzir,
): number {
  const { nome, nomePt, sinonimos, grupo } = textosDe(funcao, traduzir);
  const frases = frasesDe([sinonimos]);
  return somar(termos, (termo) => {
    if (nome.startsWith(termo) || nome.includes(` ${termo}`)) return 6;
    if (nome.includes(termo) || nomePt.includes(termo)) return 4;
    if (frases.some((frase) => frase.startsWith(termo))) return 3;
    if (sinonimos.includes(termo)) return 2;
    return grupo.includes(termo) ? 1 : 0;
  });
}

/** The same by the stems of the words, for "transição" where a name says "Transições". */
function pontuarPelosRadicais(
  funcao: PalavrasDaFuncao,
  termos: readonly string[],
  traduzir: Traduzir,
): number {
  const { nome, nomePt, sinonimos, grupo } = textosDe(funcao, traduzir);
  const doNome = radicaisDe(`${nome} ${nomePt}`);
  const dosOutros = radicaisDe(`${sinonimos} ${grupo}`);
  return somar(termos, (termo) => {
    const radical = radicalDe(termo);
    if (doNome.has(radical)) return 2;
    return dosOutros.has(radical) ? 1 : 0;
  });
}

function somar(termos: readonly string[], pontosDe: (termo: string) => number): number {
  const pontos = termos.map(pontosDe);
  return pontos.includes(0) ? 0 : pontos.reduce((soma, parcela) => soma + parcela, 0);
}

function textosDe({ nome, sinonimos, rotulos = [], grupo }: PalavrasDaFuncao, traduzir: Traduzir) {
  const ditos = [sinonimos, ...rotulos].flatMap((texto) => [traduzir(texto), texto]);
  return {
    nome: comparavel(traduzir(nome)),
    nomePt: comparavel(nome),
    sinonimos: comparavel(ditos.join(' | ')),
    grupo: comparavel(traduzir(grupo)),
  };
}

function radicaisDe(texto: string): ReadonlySet<string> {
  return new Set(texto.split(/[^\p{L}\p{M}\p{N}']+/u).map(radicalDe));
}

/**
 * A folded word without its ending. In the languages of the page that have a plural, it differs from the singular only
 * in these letters: transição, transições; musica, musiche; Übergang, Übergänge.
 */
function radicalDe(palavra: string): string {
  return palavra.replace(/(?<=^.{3,})[aeiouyhlmnrsx]+$/, '');
}

function frasesDe(textos: readonly string[]): string[] {
  return textos.flatMap((texto) => comparavel(texto).split(ENTRE_SINONIMOS)).map((frase) => frase.trim());
}

/**
 * The keyboard types a straight apostrophe where the texts of some languages have a curly one, and few know which words have
 * a hyphen: voice-over, Schwarz-Weiß.
 */
function comparavel(texto: string): string {
  return semAcento(texto).replaceAll('’', "'").replaceAll('-', '');
}
