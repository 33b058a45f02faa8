// Finds where a phrase was said, in whatever spelling the recogniser gave it: words are compared by sound.

import { basename } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { AchadoNaFala } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { carregar } from '../aprendizado.ts';
import { type Som, semelhancaDeSons, somDe } from '../fonetica.ts';
import { doCache } from '../transcricao.ts';
import { lerIndice, type Ouvido, ouvido } from './indice.ts';

export type OpcoesDeBusca = {
  /** How much each word must sound like the one asked for, from 0 to 1. */
  limiar?: number | undefined;
  limite?: number | undefined;
};

/** The best first. */
export async function buscar(
  frase: string,
  { limiar = 0.82, limite = 60 }: OpcoesDeBusca = {},
): Promise<AchadoNaFala[]> {
  const termo = sonsDe(frase);
  const achados: AchadoNaFala[] = [];
  if (termo.length === 0) return achados;
  const primeiras = [termo[0]!, ...comoFoiOuvida(termo[0]!, limiar)];
  for (const [arquivo, item] of lerIndice()) {
    const fala = ouvido(item);
    // Others are served between two files: an archive may hold a million words.
    await setImmediate();
    // Cheap, before the transcription is opened.
    if (!fala || !primeiras.some((palavra) => sonaNoTexto(fala.texto, palavra, limiar))) continue;
    achados.push(...acharFrase(arquivo, await palavrasDe(arquivo, fala), termo, limiar));
  }
  return achados.sort(melhorAntes).slice(0, limite);
}

type Palavra = { texto: string; som: Som; tempo?: { de: number; ate: number } };

/** The words that can be heard at all. */
function sonsDe(texto: string): Som[] {
  return texto
    .split(/\s+/)
    .map(somDe)
    .filter(({ normal }) => normal);
}

/** The archive keeps what was heard, which the person's corrections change only where a text is opened. */
function comoFoiOuvida(palavra: Som, limiar: number): Som[] {
  const { lexico, correcoes } = carregar();
  const ensinadas = [
    ...[...lexico].flatMap(([termo, { variantes }]) =>
      [...variantes.keys()].map((ouvido) => [termo, ouvido]),
    ),
    ...[...correcoes.values()].map(({ correto, ouvido }) => [correto, ouvido]),
  ];
  return ensinadas.flatMap(([termo = '', ouvido = '']) =>
    sonsDe(termo).some((som) => semelhancaDeSons(som, palavra, limiar) >= limiar)
      ? sonsDe(ouvido).slice(0, 1)
      : [],
  );
}

function sonaNoTexto(texto: string, palavra: Som, limiar: number): boolean {
  if (texto.toLowerCase().includes(palavra.normal)) return true;
  const sons = sonsDe(texto);
  const sona = (som: Som): boolean => semelhancaDeSons(som, palavra, limiar) >= limiar;
  return sons.some((som, i) => {
    if (sona(som)) return true;
    // A name that the person has taught may have been heard as two words. They keep its first sound and its
    // length, which spares most comparisons.
    const anterior = sons[i - 1];
    if (!anterior || anterior.chave[0] !== palavra.chave[0]) return false;
    const sobra = anterior.chave.length + som.chave.length - palavra.chave.length;
    return Math.abs(sobra) <= 1 && sona(somDe(`${anterior.normal} ${som.normal}`));
  });
}

/** A mark that stands alone isn't heard, and stays with its word. */
const ENTRE_DITAS = /(?<=[\p{L}\p{N}]\S*)\s+(?=\S*[\p{L}\p{N}])/u;

/** With their times and the person's corrections, as long as the transcription is kept. */
async function palavrasDe(arquivo: string, fala: Ouvido): Promise<Palavra[]> {
  // A newer version may have noted a model that this one doesn't know.
  const lida = await doCache(arquivo, fala).catch(() => null);
  if (!lida?.palavras.length) return sonsDe(fala.texto).map((som) => ({ texto: som.normal, som }));
  // A taught name such as "São Paulo" is heard as one word.
  return lida.palavras.flatMap(({ texto, de, ate }) =>
    texto.split(ENTRE_DITAS).map((parte) => ({ texto: parte, som: somDe(parte), tempo: { de, ate } })),
  );
}

function acharFrase(
  arquivo: string,
  palavras: readonly Palavra[],
  termo: readonly Som[],
  limiar: number,
): AchadoNaFala[] {
  const achados: AchadoNaFala[] = [];
  for (let i = 0; i + termo.length <= palavras.length; ) {
    const nota = notaDe(palavras, i, termo, limiar);
    if (nota > 0) achados.push(achadoEm(arquivo, palavras, i, i + termo.length, nota));
    // No word is part of two places.
    i += nota > 0 ? termo.length : 1;
  }
  return achados;
}

/** 0 when one of the words sounds like another. */
function notaDe(palavras: readonly Palavra[], de: number, termo: readonly Som[], limiar: number): number {
  let soma = 0;
  for (const [k, som] of termo.entries()) {
    const nota = semelhancaDeSons(palavras[de + k]!.som, som, limiar);
    if (nota < limiar) return 0;
    soma += nota;
  }
  return soma / termo.length;
}

const EM_VOLTA = 7;

function achadoEm(
  arquivo: string,
  palavras: readonly Palavra[],
  de: number,
  ate: number,
  nota: number,
): AchadoNaFala {
  const texto = (a: number, b: number): string =>
    palavras
      .slice(Math.max(0, a), b)
      .map((palavra) => palavra.texto)
      .join(' ');
  const primeira = palavras[de]!.tempo;
  const ultima = palavras[ate - 1]!.tempo;
  return {
    arquivo,
    nome: basename(arquivo),
    ...(primeira && ultima
      ? { tempo: arredondar(primeira.de, 2), fim: arredondar(ultima.ate, 2) }
      : { tempo: null, fim: null, semTempo: true, aviso: SEM_TEMPO }),
    frase: texto(de, ate),
    contexto: texto(de - EM_VOLTA, ate + EM_VOLTA),
    nota: arredondar(nota, 3),
    exato: nota > 0.999,
  };
}

const SEM_TEMPO = chave(
  'a transcrição deste arquivo sumiu do cache — reindexe o acervo para recuperar o segundo',
);

const { compare } = new Intl.Collator('pt-BR');

function melhorAntes(a: AchadoNaFala, b: AchadoNaFala): number {
  return (
    b.nota - a.nota ||
    Number(a.tempo === null) - Number(b.tempo === null) ||
    compare(a.arquivo, b.arquivo) ||
    (a.tempo ?? 0) - (b.tempo ?? 0)
  );
}
