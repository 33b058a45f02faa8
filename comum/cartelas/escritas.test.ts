/*
 * Builds a small film whose captions are known word by word, edits or deletes some as a person
 * would, and checks what captions made anew then read. The edits go through anotarEscrita and
 * apagarCartela, which note them in the film's _escritas; refazerLegendas turns that list and the
 * heard words into new captions and a new list. Most checks run more than once on the same film,
 * because the list that comes back has to give the same text again. Translations, capitals and
 * films without such a list have tests of their own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Cartela, normalizarClipe, normalizarTexto, type Projeto, TRILHA_PADRAO } from '../projeto.ts';
import { anotarEscrita, apagarCartela } from './escritas.ts';
import { noutraLingua } from './lingua.ts';
import { refazerLegendas } from './refazer.ts';
import { corrigirPalavras } from './texto.ts';

type Filme = Pick<Projeto, 'trilhas' | '_escritas'>;

/**
 * One word a second, so a word's index is also the second of the file at which it begins: "Talita"
 * is said from 5 to 6.
 */
const FALA = ['Oi', 'gente', 'aqui', 'é', 'a', 'Talita', 'da', 'loja'];
const palavras = FALA.map((texto, i) => ({ texto, de: i, ate: i + 1 }));

/** A word a second, on captions of two. In a film of several clips, each plays all of the file. */
function filmeDe(quantos = 1, maiusculas = false): Filme {
  const clipes = Array.from({ length: quantos }, (_, i) =>
    normalizarClipe({ caminho: 'a.mp4', inicio: i * FALA.length, saida: FALA.length }),
  );
  return {
    trilhas: [
      { ...TRILHA_PADRAO, clipes, textos: clipes.flatMap(({ inicio }) => legendas(inicio, maiusculas)) },
    ],
  };
}

function legendas(desde = 0, maiusculas = false): Cartela[] {
  return [0, 2, 4, 6].map((i) => {
    const ditas = FALA.slice(i, i + 2);
    const texto = ditas.join(' ');
    // The card's start is on the clock of the film, _ouvidaAos on that of the file, and the words
    // count from the card's start. In a second clip, "a Talita" stands at 12, is heard at 4, and
    // its words run from 0 to 2.
    return normalizarTexto({
      texto: maiusculas ? texto.toUpperCase() : texto,
      inicio: desde + i,
      fim: desde + i + 2,
      _ouvidaEm: 'a.mp4',
      _ouvidaAos: i,
      palavras: ditas.map((dita, j) => ({ texto: dita, ouvida: dita, de: j, ate: j + 1 })),
    });
  });
}

function escrever(filme: Filme, i: number, texto: string): void {
  const cartela = filme.trilhas[0]!.textos[i]!;
  // The card is changed in place below, so what it read has to be copied first: anotarEscrita
  // compares the two.
  const antes = { ...cartela };
  Object.assign(cartela, { texto, palavras: corrigirPalavras(cartela, texto) });
  anotarEscrita(filme, antes, cartela);
}

function apagar(filme: Filme, ...quais: number[]): void {
  const [trilha] = filme.trilhas;
  // All cards are looked up before the first one goes. Each deletion gives the track a shorter
  // list, in which the later indices would mean other cards.
  for (const cartela of quais.map((i) => trilha!.textos[i]!)) apagarCartela(filme, trilha!, cartela);
}

/** What new captions of the first clip read. */
function refeitas(filme: Filme, ouvidas = palavras): string {
  const clipes = filme.trilhas[0]!.clipes.slice(0, 1);
  const { novas, escritas } = refazerLegendas(filme, {
    clipes,
    palavras: ouvidas,
    mantidas: ouvidas.map(() => 1),
  });
  // Only the list is kept, and the old captions stay in the film. A second call therefore shows
  // whether the returned list still says the same.
  filme._escritas = escritas;
  return novas.map(({ texto }) => texto).join(' ');
}

type Edicao = (filme: Filme) => unknown;
const escreve =
  (i: number, texto: string): Edicao =>
  (filme) =>
    escrever(filme, i, texto);
const apaga =
  (...quais: number[]): Edicao =>
  (filme) =>
    apagar(filme, ...quais);

test('captions that are made anew read what somebody has written, and not what somebody deleted', () => {
  const tudo = FALA.join(' ');
  // Adds the same four captions again as cards 4 to 7. Deleting card 5 leaves card 1, which still
  // reads "aqui é", so those words don't count as deleted.
  const outraVez: Edicao = ({ trilhas }) => trilhas[0]!.textos.push(...legendas());
  // The captions stay where they are while the clip moves. Card 1 still stands at 2-4, but the
  // film now plays those seconds of the file at 5-7, so deleting it tells nothing about "aqui é".
  const moverOFilme: Edicao = ({ trilhas }) => Object.assign(trilhas[0]!.clipes[0]!, { inicio: 3 });
  // Edits name a card by its index at that moment. With two clips, card 6 is "a Talita" in the
  // second one; the correction is noted by the seconds of the file, so it shows in the first clip
  // too.
  const casos: [caso: string, edicoes: Edicao[], lido: string, clipes?: number][] = [
    [
      'a word for another, and two for one',
      [escreve(2, 'a Thalita'), escreve(3, 'da minha loja')],
      'Oi gente aqui é a Thalita da minha loja',
    ],
    ['a word typed, and taken out again', [escreve(1, 'e aqui é'), escreve(1, 'aqui é')], tudo],
    ['a caption deleted', [apaga(1)], 'Oi gente a Talita da loja'],
    ['emptied', [escreve(1, '')], 'Oi gente a Talita da loja'],
    [
      'emptied, and typed later',
      [escreve(1, ''), escreve(1, 'ali está')],
      'Oi gente ali está a Talita da loja',
    ],
    ['all deleted: somebody wants new ones', [apaga(0, 1, 2, 3)], tudo],
    ['one of a second set deleted', [outraVez, apaga(5)], tudo],
    ['one deleted from which the film has moved away', [moverOFilme, apaga(1)], tudo],
    [
      'corrected where the file is played again',
      [escreve(6, 'a Thalita')],
      'Oi gente aqui é a Thalita da loja',
      2,
    ],
  ];
  for (const [caso, edicoes, lido, clipes] of casos) {
    const filme = filmeDe(clipes);
    for (const editar of edicoes) editar(filme);
    for (const vez of ['once', 'twice']) assert.equal(refeitas(filme), lido, `${caso}, ${vez}`);
  }
});

test('what was typed before a word is written once, however many words stand on a card by now', () => {
  const filme = filmeDe();
  const [trilha] = filme.trilhas;
  escrever(filme, 1, 'e aqui é');
  for (const vez of ['once', 'twice', 'three times']) {
    const fala = { clipes: trilha!.clipes, palavras, mantidas: palavras.map(() => 1) };
    const { novas, escritas } = refazerLegendas(filme, fala);
    assert.equal(novas.map(({ texto }) => texto).join(' '), 'Oi gente e aqui é a Talita da loja', vez);
    // Unlike refeitas, this puts the new captions into the film. The next round meets the typed
    // "e" both on a card and in the list, and still has to write it once.
    trilha!.textos = novas.map((nova) => normalizarTexto({ ...nova, _ouvidaEm: 'a.mp4' }));
    filme._escritas = escritas;
  }
});

test('words in another language than the captions of their file are known', () => {
  const { trilhas } = filmeDe();
  const ditas = (texto: string) => texto.split(' ').map((palavra) => ({ texto: palavra }));
  assert.equal(noutraLingua(trilhas, 'a.mp4', ditas('Olá gente aqui está Thalita da loja')), false);
  assert.equal(noutraLingua(trilhas, 'a.mp4', ditas('Hello people this is Talita from the shop')), true);
  // No caption belongs to this file, so there is nothing from which the words could differ.
  assert.equal(noutraLingua(trilhas, 'b.mp4', ditas('Hello people this is Talita from the shop')), false);
});

test('what was typed in capitals is written as other words are', () => {
  // Each is typed over "A TALITA". The capitals on the card don't tell how a word is written
  // elsewhere, so the outcome differs by word: GPT keeps them, KM loses them, and names keep the
  // first.
  const casos = {
    'A GPT': 'a GPT',
    'A SÃO PAULO': 'a São Paulo',
    'A KM': 'a km',
    'A DR. ANA': 'a Dr. Ana',
    'UMA TALITA': 'uma Talita',
  };
  for (const [escrito, lido] of Object.entries(casos)) {
    const filme = filmeDe(1, true);
    escrever(filme, 2, escrito);
    assert.equal(refeitas(filme), `Oi gente aqui é ${lido} da loja`);
  }
});

test('a film of an earlier version keeps what was deleted and corrected there', () => {
  const filme = filmeDe();
  const [trilha] = filme.trilhas;
  const [, antes, , depois] = trilha!.textos;
  // It noted deletions on the word beside them, and not always what was heard.
  antes!.palavras![1]!.calou = true;
  // These words lack what was heard, so only a comparison with the heard "loja" can tell that
  // "lojinha" was written by somebody.
  Object.assign(depois!, {
    texto: 'da lojinha',
    palavras: [
      { texto: 'da', de: 0, ate: 1 },
      { texto: 'lojinha', de: 1, ate: 2 },
    ],
  });
  // Taken out without apagarCartela, so that _escritas stays unset. The mark on "é" is the only
  // trace, and the gap from 4 to 6 beside it is within the 3 s that such a mark may cover.
  trilha!.textos = trilha!.textos.filter((_, i) => i !== 2);
  // Nobody wrote the "Oi" on the first card, so a new reading may replace it.
  const melhor = palavras.with(0, { ...palavras[0]!, texto: 'Olá' });
  for (const vez of ['once', 'twice']) {
    assert.equal(refeitas(filme, melhor), 'Olá gente aqui é da lojinha', vez);
    // The mark and "lojinha" are gone from the film now, so the second round can know them only
    // from the list. One heard caption has to remain: with none left, lembradas would drop the
    // deletions.
    trilha!.textos = legendas().slice(0, 1);
  }
});

test('what somebody writes or deletes in a translation corrects nothing of what is said', () => {
  const filme = filmeDe();
  const ingles = 'Hello people this is Talita from the shop'.split(' ');
  const textos = legendas().map((cartela, i) => {
    const ditas = ingles.slice(2 * i, 2 * i + 2);
    const palavras = ditas.map((texto, j) => ({ texto, ouvida: texto, de: j, ate: j + 1 }));
    // The shifted start keeps these cards apart from those of the first track. anotarEscrita finds
    // a card's track by file, start and end, and takes the first that matches.
    return { ...cartela, texto: ditas.join(' '), inicio: cartela.inicio + 0.01, palavras };
  });
  const segunda = { ...TRILHA_PADRAO, id: 't2', clipes: [], textos };
  filme.trilhas.push(segunda);
  const antes = { ...textos[3]! };
  Object.assign(textos[3]!, { texto: 'the store', palavras: corrigirPalavras(antes, 'the store') });
  anotarEscrita(filme, antes, textos[3]);
  apagarCartela(filme, segunda, textos[0]!);
  assert.equal(filme._escritas, undefined);
});
