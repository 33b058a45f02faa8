/*
 * Checks how cues read from a file are put in sequence, and how they are matched with a film's
 * cards to mend, join or delete these. Most tests build cards and cues side by side, ask for the
 * corrections, and look either at those or at the cards after they were applied. Applying changes
 * the cards in place, so the order of the asserts matters. Files that hold a translation have to
 * give null.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe, normalizarTexto, type Projeto, TRILHA_PADRAO } from '../projeto.ts';
import { correcoesDoArquivo, corrigirCartelas, emSeguida } from './de-arquivo.ts';

const semFilme = { trilhas: [] };
const lida = (texto: string, inicio: number, fim: number, campos = {}) => ({ texto, inicio, fim, ...campos });

test('cues of one moment are one, and none is read over the next', () => {
  // The second cue begins 2 s after the first, so the first is cut at 3. The fourth begins 0.05 s
  // after the third and joins it, and the later end, 9, holds for both.
  const lidas = [lida('um', 1, 4), lida('dois', 3, 6), lida('— Vem?', 7, 8), lida('— Já!', 7.05, 9)];
  assert.deepEqual(emSeguida(lidas), [lida('um', 1, 3), lida('dois', 3, 6), lida('— Vem? — Já!', 7, 9)]);
});

test("a film's own captions, mended in a file, are mended in the film", () => {
  const legenda = (texto: string, inicio: number) =>
    normalizarTexto({
      texto,
      inicio,
      fim: inicio + 1,
      _ouvidaEm: 'fala.mp4',
      palavras: texto.split(' ').map((um, i) => ({ texto: um, de: i / 4, ate: (i + 1) / 4 })),
    });
  // Begins at the same second as `USE O COBRIN`, so the start alone can't tell which cue belongs
  // to which card.
  const titulo = normalizarTexto({ texto: 'ovos\n2 xicaras', inicio: 1, fim: 4 });
  const [ola, use, dia, ate, tchau] = ['OLÁ PESSOAL', 'USE O COBRIN', 'TODO DIA', 'ATÉ MAIS', 'TCHAU'].map(
    legenda,
  );
  const cartelas = [ola!, use!, dia!, ate!, tchau!, titulo];
  const iguais = [
    lida('OLÁ PESSOAL', 0, 1),
    lida('TODO DIA', 2, 3),
    lida('ATÉ MAIS', 3, 4),
    lida('TCHAU', 4, 5),
  ];
  const nova = lida('nova', 8, 9);
  // The title's cue comes before the caption's, and only their words keep the two from being
  // swapped. Its `linhas` bring back the line break that `texto` has lost.
  const correcoes = correcoesDoArquivo(cartelas, [
    ...iguais,
    lida('ovos 2 xícaras', 1, 4, { linhas: ['ovos', '2 xícaras'] }),
    lida('USE O QUOBRIN', 1, 2),
    nova,
  ])!;
  corrigirCartelas(correcoes, semFilme);
  assert.deepEqual([titulo.texto, use!.texto, dia!.texto], ['ovos\n2 xícaras', 'USE O QUOBRIN', 'TODO DIA']);
  // The mended word takes over the time of the one it replaces.
  assert.deepEqual(use!.palavras?.at(-1), { texto: 'QUOBRIN', de: 0.5, ate: 0.75 });
  assert.deepEqual([correcoes.textos.size, correcoes.soltas], [2, [nova]]);

  // Four of these ten cues still match a card by words. More than half must, so the file counts as
  // another one.
  const traduzidas = cartelas.map(({ inicio, fim }) => lida('hello', inicio, fim));
  assert.equal(correcoesDoArquivo(cartelas, [...iguais, ...traduzidas]), null);
});

test("most lines of a film's own file may have been mended, by a program that counts in frames", () => {
  // Cards begin 0.039 s after their cues, within the 0.05 s allowed for programs that round to
  // frames.
  const cartelas = ['USE O COBRIN HOJE', 'A LOJA DO MATEUS', 'TODO DIA'].map((texto, i) =>
    normalizarTexto({ texto, inicio: i + 0.039, fim: i + 1.039, _ouvidaEm: 'fala.mp4' }),
  );
  const noQuadro = ['USE O QUOBRIN HOJE', 'A LOJA DO MATHEUS', 'TODO DIA'].map((texto, i) =>
    lida(texto, i, i + 1),
  );
  corrigirCartelas(correcoesDoArquivo(cartelas, noQuadro)!, semFilme);
  assert.deepEqual(
    cartelas.map(({ texto }) => texto),
    noQuadro.map(({ texto }) => texto),
  );
  // Names such as `COBRIN` and `MATEUS` survive a translation, but one shared word in three or
  // four is too few for a match.
  const traduzidas = ['USA COBRIN HOY', 'LA TIENDA DE MATEUS', 'TODOS LOS DÍAS'];
  const emEspanhol = noQuadro.map((uma, i) => ({ ...uma, texto: traduzidas[i]! }));
  assert.equal(correcoesDoArquivo(cartelas, emEspanhol), null);
});

test("a caption whose line was divided in the film's own file keeps all its words", () => {
  const cartelas = ['USE O COBRIN NA LOJA', 'TODO DIA', 'ATÉ LOGO', 'TCHAU'].map((texto, i) =>
    normalizarTexto({ texto, inicio: i, fim: i + 1, _ouvidaEm: 'fala.mp4' }),
  );
  const [, ...outras] = cartelas.map(({ texto, inicio, fim }) => lida(texto, inicio, fim));
  // `USE O QUOBRIN` has only two of the card's five words, so it is paired by its start, after the
  // three unchanged cues have shown whose file this is. `NA LOJA` ends within the card and holds
  // words that the first cue lacks, so it is added to the text instead of becoming loose.
  const correcoes = correcoesDoArquivo(cartelas, [
    lida('USE O QUOBRIN', 0, 0.6),
    lida('NA LOJA', 0.6, 1),
    ...outras,
  ])!;
  assert.deepEqual([[...correcoes.textos.values()], correcoes.soltas], [['USE O QUOBRIN NA LOJA'], []]);
});

test("lines that were joined or deleted in a film's own file are so in the film", () => {
  const palavras = 'UM DOIS TRÊS QUATRO CINCO SEIS SETE OITO NOVE'.split(' ');
  const linhas = palavras.map((texto, i) => lida(texto, i, i + 1));
  const juntas = lida('DOIS TRÊS', 1, 3);
  const importar = (doArquivo: typeof linhas, tinhaTodas: boolean) => {
    const legendas = linhas.map((linha) => ({
      ...linha,
      _ouvidaEm: 'fala.mp4',
      _ouvidaAos: linha.inicio,
      palavras: [{ texto: linha.texto, de: 0, ate: 0.8, ouvida: linha.texto }],
    }));
    // The extra card has no `_ouvidaEm` and must outlast each case, even where the caption with
    // its word goes.
    const textos = [...legendas, { ...lida('três', 2, 3), posicao: 'topo' }].map(normalizarTexto);
    const clipes = [normalizarClipe({ caminho: 'fala.mp4', _duracaoArquivo: 9 })];
    const filme: Pick<Projeto, 'trilhas' | '_escritas'> = {
      trilhas: [
        { ...TRILHA_PADRAO, clipes },
        { ...TRILHA_PADRAO, tipo: 'texto', textos },
      ],
    };
    corrigirCartelas(correcoesDoArquivo(textos, doArquivo, { tinhaTodas })!, filme);
    return { textos: filme.trilhas[1]!.textos, escritas: filme._escritas?.['fala.mp4'] };
  };
  const lidas = (textos: readonly { texto: string }[]) => textos.map(({ texto }) => texto).join('|');

  const sem = (...quais: number[]) => linhas.filter((_, i) => !quais.includes(i));
  // A quarter of nine captions is 2.25: two that are missing count as deleted, three as left out
  // on purpose. In the last case neither is missing: `5` overlaps the time of `CINCO`, and `SEIS`
  // is found again by its word.
  const casos: [caso: string, arquivo: typeof linhas, tinhaTodas: boolean, ficam: string][] = [
    ['deleted', sem(4, 5), true, 'UM|DOIS|TRÊS|QUATRO|SETE|OITO|NOVE|três'],
    ['a part of them', sem(4, 5, 6), true, 'UM|DOIS|TRÊS|QUATRO|CINCO|SEIS|SETE|OITO|NOVE|três'],
    ['never written there', sem(4), false, 'UM|DOIS|TRÊS|QUATRO|CINCO|SEIS|SETE|OITO|NOVE|três'],
    [
      'at another time',
      [...sem(4, 5), lida('5', 4.2, 5), lida('SEIS', 9.2, 10)],
      true,
      'UM|DOIS|TRÊS|QUATRO|CINCO|SEIS|SETE|OITO|NOVE|três',
    ],
  ];
  for (const [caso, arquivo, tinhaTodas, ficam] of casos)
    assert.equal(lidas(importar(arquivo, tinhaTodas).textos), ficam, caso);
  // The stretch ends with the spoken word, at 4.8, and not with the card, at 5.
  assert.deepEqual(importar(sem(4), true).escritas, [{ inicio: 4, fim: 4.8 }]);

  // Joining works without `tinhaTodas`, since the words of the card that goes are still read in
  // the file. `TRÊS` was timed from its own card's start at 2, so in the card that begins at 1 it
  // stands at 1 to 1.8.
  const { textos, escritas } = importar([juntas, ...sem(1, 2)], false);
  assert.equal(lidas(textos), 'UM|DOIS TRÊS|QUATRO|CINCO|SEIS|SETE|OITO|NOVE|três');
  const ditas = [
    { texto: 'DOIS', de: 0, ate: 0.8, ouvida: 'DOIS' },
    { texto: 'TRÊS', de: 1, ate: 1.8, ouvida: 'TRÊS' },
  ];
  assert.deepEqual([textos[1]!.fim, textos[1]!.palavras, escritas], [3, ditas, []]);
});
