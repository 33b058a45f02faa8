// Of a hearing that the person's terms have guided, only these are taken. With them in mind whisper writes other words anew
// too, and may pass over whole sentences that it heard well before.

import { trechosMudados } from '../../../../comum/alinhar.ts';
import type { PalavraFalada } from '../../../../comum/api.ts';
import { limitar } from '../../../../comum/numeros.ts';
import { textoDe } from '../../../../comum/palavras.ts';
import { alinharFalas } from '../alinhar.ts';
import { semelhanca } from '../fonetica.ts';
import { ehFuncao } from '../palavras.ts';

type Palavras = readonly PalavraFalada[];

/** From here on, words are the term, or it misheard once more. */
const O_TERMO = 0.8;
/** Below, something else was said there. */
const MESMA_COISA = 0.45;
/** Seconds on either side of a term, in which both hearings agree on some word. */
const EM_VOLTA = 4;

/** The words that were heard first, with those of the guided hearing wherever it has one of the terms. */
export function comNomes(primeira: Palavras, guiada: Palavras, termos: readonly string[]): PalavraFalada[] {
  const palavras = [...primeira];
  for (const { termo, nome } of ondeEstao(termos, guiada)) {
    const perto = ({ de, ate }: PalavraFalada): boolean =>
      ate > nome[0]!.de - EM_VOLTA && de < nome.at(-1)!.ate + EM_VOLTA;
    const { saem: mudadas, entram } = trocaPor(nome, palavras.filter(perto), guiada.filter(perto));
    const saem = semArtigo(mudadas, nome, termo);
    if (!saem.length) continue;
    const ouvidasBem = nome.filter((palavra) => !entram.includes(palavra)).length;
    const nota = parecidas(palavras, saem, termo, ouvidasBem);
    if (nota >= semelhanca(textoDe(nome), termo)) continue;
    // Told of a colleague too, whisper may hear them where the person says their own name.
    const ehOutro = termos.some(
      (outro) => parecidas(palavras, saem, outro) > nota && parecidas(guiada, nome, outro) < O_TERMO,
    );
    if (ehOutro) continue;
    const i = palavras.indexOf(saem[0]!);
    const livre = { de: palavras[i - 1]?.ate ?? 0, ate: palavras[i + saem.length]?.de ?? Infinity };
    const noLugar = (t: number): number => limitar(t, livre.de, livre.ate);
    const novas = entram.map((palavra) => ({
      ...palavra,
      de: noLugar(palavra.de),
      ate: noLugar(palavra.ate),
    }));
    palavras.splice(i, saem.length, ...novas);
  }
  return palavras;
}

function ondeEstao(termos: readonly string[], palavras: Palavras): { termo: string; nome: Palavras }[] {
  return palavras.flatMap((_, i) => {
    const grupos = termos.map((termo) => ({
      termo,
      nome: palavras.slice(i, i + termo.split(/\s+/).length),
    }));
    return grupos.find(({ termo, nome }) => semelhanca(textoDe(nome), termo, O_TERMO) > 0) ?? [];
  });
}

/**
 * How much these words sound like the term, together with those beside them where it has more, or where so many of its own
 * were heard rightly: "it char" is a part of "it char Goñi". Articles don't count.
 */
function parecidas(palavras: Palavras, estas: Palavras, termo: string, ouvidasBem = 0): number {
  const ditas = estas.filter(({ texto }) => !ehFuncao(texto));
  if (!ditas.length) return 0;
  const [de, ate] = [palavras.indexOf(ditas[0]!), palavras.indexOf(ditas.at(-1)!) + 1];
  const faltam = Math.max(ouvidasBem, termo.split(/\s+/).length - (ate - de));
  const notas = Array.from({ length: faltam + 1 }, (_, antes) =>
    semelhanca(textoDe(palavras.slice(Math.max(0, de - antes), ate + faltam - antes)), termo),
  );
  return Math.max(...notas);
}

/** What gives way to the term, and what takes that place; nothing where both hearings agree or hear something else. */
function trocaPor(nome: Palavras, antes: Palavras, depois: Palavras): { saem: Palavras; entram: Palavras } {
  const passos = alinharFalas(
    antes.map(({ texto }) => texto),
    depois.map(({ texto }) => texto),
  );
  const quantas = (de: number, ate: number, fora: 'tirada' | 'posta'): number =>
    passos.slice(de, ate).filter(({ tipo }) => tipo !== fora).length;
  for (const { de, ate } of trechosMudados(passos)) {
    const [i, j] = [quantas(0, de, 'posta'), quantas(0, de, 'tirada')];
    const novas = depois.slice(j, j + quantas(de, ate, 'tirada'));
    // Of "Itziar Goñi", only "Itziar" may have been misheard.
    const doNome = nome.filter((palavra) => novas.includes(palavra));
    const lugar = novas.indexOf(doNome[0]!);
    if (lugar < 0) continue;
    const mudadas = antes.slice(i, i + quantas(de, ate, 'posta'));
    // The article may have been heard as a part of the name: "acá o uni" is "a Kauane".
    const artigo = depois
      .slice(j, j + lugar)
      .slice(-1)
      .filter(({ texto }) => ehFuncao(texto));
    const [sem, com] = [doNome, [...artigo, ...doNome]].map((entram) => ({
      entram,
      ...maisParecidas(mudadas, entram),
    }));
    const melhor = com!.nota > sem!.nota ? com! : sem!;
    if (melhor.nota >= MESMA_COISA) return melhor;
  }
  return { saem: [], entram: [] };
}

/** The part of these words that sounds most like the others. */
function maisParecidas(palavras: Palavras, outras: Palavras): { saem: Palavras; nota: number } {
  const partes = palavras.flatMap((_, de) =>
    palavras.slice(de).map((_, n) => palavras.slice(de, de + n + 1)),
  );
  return partes
    .map((saem) => ({ saem, nota: semelhanca(textoDe(saem), textoDe(outras)) }))
    .reduce((melhor, parte) => (parte.nota > melhor.nota ? parte : melhor), {
      saem: [] as Palavras,
      nota: 0,
    });
}

/** An article that was heard rightly stays where the guided hearing took it for a part of the name: "Avercel". */
function semArtigo(saem: Palavras, nome: Palavras, termo: string): Palavras {
  const [artigo, ...resto] = saem;
  if (!artigo || !resto.length || !ehFuncao(artigo.texto)) return saem;
  const [com, sem] = [`${artigo.texto} ${termo}`, termo].map((forma) => semelhanca(textoDe(nome), forma));
  return com! > sem! ? resto : saem;
}
