// How well each function of the editor fits a phrase that is none of the known commands.

import type { IdDeFuncao, PalavrasDaFuncao } from '../../app/funcoes/palavras.ts';
import { GENERICOS } from '../vocabularios.ts';
import type { Frase } from './frase.ts';
import { frasesDe, palavrasDe, sem, tem, tira } from './texto.ts';

/** A function's words in the language of the page. The synonyms hold the Portuguese ones as well. */
export type FuncaoFalada = { id: IdDeFuncao; nome: string; nomePt: string; sinonimos: string; grupo: string };

/** `cobertura` is the share of the phrase that the function accounts for. */
export type Candidata = { id: IdDeFuncao; nota: number; cobertura: number };

type Pontos = { pontos: number; cobertura: number };

/** A function's words, normalised. */
type Alvo = { nome: string; nomePt: string; sinonimos: string[]; todosOsSinonimos: string; grupo: string };

export function funcoesFaladas(
  funcoes: readonly PalavrasDaFuncao[],
  traduzir: (texto: string) => string,
): FuncaoFalada[] {
  return funcoes.map(({ id, nome, sinonimos, grupo }) => ({
    id,
    nome: traduzir(nome),
    nomePt: nome,
    sinonimos: `${traduzir(sinonimos)}, ${sinonimos}`,
    grupo: traduzir(grupo),
  }));
}

/** The best first, and equal ones in the order of the table. */
export function buscar({ texto, voc }: Frase, funcoes: readonly FuncaoFalada[]): Candidata[] {
  const pedido = tira(texto, voc.listas.encher, voc);
  if (!pedido) return [];
  return funcoes
    .map((funcao) => {
      const alvo = alvoDe(funcao);
      const { pontos, cobertura } = voc.cjk
        ? pontuarPorCaracteres(alvo, pedido)
        : pontuar(alvo, pedido, texto);
      return { id: funcao.id, nota: pontos * (0.5 + cobertura / 2), cobertura };
    })
    .filter(({ nota }) => nota > 0)
    .sort((a, b) => b.nota - a.nota);
}

function alvoDe({ nome, nomePt, sinonimos, grupo }: FuncaoFalada): Alvo {
  return {
    nome: sem(nome),
    nomePt: sem(nomePt),
    sinonimos: frasesDe(sinonimos),
    todosOsSinonimos: sem(sinonimos),
    grupo: sem(grupo),
  };
}

function pontuarPorCaracteres({ nome, sinonimos }: Alvo, pedido: string): Pontos {
  const nomes = [nome, ...sinonimos].filter((um) => um.length >= 2);
  const inteiros = nomes.filter((um) => pedido.includes(um));
  if (inteiros.length > 0) return { pontos: 10 + Math.max(...inteiros.map((um) => um.length)), cobertura: 1 };
  const ditos = paresDe(pedido);
  const semelhanca = Math.max(0, ...nomes.map((um) => coeficienteDeDice(paresDe(um), ditos)));
  return { pontos: 10 * semelhanca, cobertura: semelhanca };
}

function paresDe(texto: string): Set<string> {
  const junto = texto.replaceAll(' ', '');
  return new Set(Array.from({ length: junto.length - 1 }, (_, i) => junto.slice(i, i + 2)));
}

function coeficienteDeDice(a: ReadonlySet<string>, b: ReadonlySet<string>): number {
  const comuns = [...a].filter((par) => b.has(par)).length;
  return comuns && (2 * comuns) / (a.size + b.size);
}

/** `pedido` is the phrase without its fillers, which a name said whole may need: "tirar o fundo". */
function pontuar(alvo: Alvo, pedido: string, texto: string): Pontos {
  const ditoInteiro = (frase: string) => frase.includes(' ') && tem(texto, [frase], { cjk: false });
  let pontos = 8 * alvo.sinonimos.filter(ditoInteiro).length;
  if (ditoInteiro(alvo.nome)) pontos += 10 + alvo.nome.length / 4;

  const termos = palavrasDe(pedido);
  let achados = 0;
  for (const termo of termos) {
    const doTermo = pontosDoTermo(alvo, termo);
    if (doTermo > 0) achados++;
    pontos += GENERICOS.has(termo) ? doTermo / 2 : doTermo;
  }
  return { pontos, cobertura: achados / termos.length };
}

function pontosDoTermo({ nome, nomePt, sinonimos, todosOsSinonimos, grupo }: Alvo, termo: string): number {
  if (termo.length < 2) return 0;
  // A short term inside a word is an accident: "dia" in "mídia".
  const longo = termo.length >= 4;
  // Without its ending, "normaliza" finds "normalizar".
  const raiz = termo.slice(0, Math.max(4, termo.length - 2));
  const temOTermo = (frase: string) => tem(frase, [termo], { cjk: false });
  const temARaiz = (frase: string) => ` ${frase}`.includes(` ${raiz}`);

  if (temOTermo(nome) || (longo && nome.startsWith(termo))) return 6;
  if (termo.length >= 5 && temARaiz(nome)) return 5;
  if (longo && (nome.includes(termo) || nomePt.includes(termo))) return 4;
  if (sinonimos.some(temOTermo)) return 4;
  if (sinonimos.some((frase) => frase.startsWith(termo) || (longo && temARaiz(frase)))) return 3;
  if (longo && todosOsSinonimos.includes(termo)) return 2;
  return grupo.includes(termo) ? 1 : 0;
}
