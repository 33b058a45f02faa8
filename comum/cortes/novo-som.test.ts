/*
 * Checks how a new sound finds its place among those a project has already. Projects are written
 * as plain records and run through the normalizer, so a case spells out just the fields that
 * matter to it. The first two tests let `tomarLugar` change such a project in place and then read
 * what is left on its tracks; the last one asks `trilhaDoSom` and `recebeVoz` about one shared set
 * of tracks. The cases stand in tables, and the name of a row is the message when it fails.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, criarNormalizador, normalizarClipe } from '../projeto.ts';
import { recebeVoz, tomarLugar, trilhaDoSom } from './novo-som.ts';

/**
 * The function passed in hands its prefix back unchanged, so what is made with it is the same in
 * each run.
 */
const { normalizar } = criarNormalizador((prefixo) => prefixo);
type Registro = { [campo: string]: unknown };

/**
 * The file is as long as `saida`, so no material is left behind the clip's end. `campos` comes
 * last and wins: with `entrada: 1` and a `saida` of 3 the clip lasts two seconds.
 */
const som = (caminho: string, inicio: number, saida: number, campos: Registro = {}): Registro => ({
  caminho,
  inicio,
  saida,
  _duracaoArquivo: saida,
  ...campos,
});
const trilha = (clipes: Registro[], campos: Registro = {}): Registro => ({
  tipo: 'audio',
  clipes,
  ...campos,
});
/**
 * The volume differs from the usual 1 on purpose: a result such as "nova 2 0.5" shows that the new
 * sentence took over the volume of the old one as well as its place.
 */
const dita = { _feito: 'narrado', _narra: 'dez reais', volume: 0.5, _id: 'c1' };
const musica = { _feito: 'composto' };

test('a sentence or a song that is made again takes the place of the first, and of nothing else', () => {
  // Texts stand from 2 to 5 unless a record says otherwise. The card added at 9 says the old words
  // too, and as "corrected" shows, it does not keep a sentence at 2 from being replaced.
  const cartelas = (...textos: (string | Registro)[]): Registro => ({
    tipo: 'texto',
    textos: [
      ...textos.map((texto) => ({ inicio: 2, fim: 5, ...(typeof texto === 'string' ? { texto } : texto) })),
      { texto: 'dez reais', inicio: 9, fim: 12 },
    ],
  });
  // Tied by `_narrada` to the `_id` of `dita`, not by time: that is how the sentence moved to 7.5
  // is still found from a card at 2.
  const lida = { texto: 'doze reais', _narrada: 'c1' };
  const frase = som('nova', 2, 3, { _feito: 'narrado', _narra: 'doze reais' });
  const cancao = som('nova', 0, 30, musica);
  // `ficam` lists what the audio tracks hold afterwards, as path, start and volume. In "divided",
  // the pieces at 2 and at 5 have different ids but come from one recording, so both give way to a
  // single "nova 2 0.5".
  const casos: [caso: string, novo: Registro, trilhas: Registro[], ficam: string][] = [
    [
      'corrected',
      frase,
      [cartelas('doze reais'), trilha([som('a', 2, 4, dita), som('b', 7, 2, dita)])],
      'nova 2 0.5, b 7 0.5',
    ],
    ['moved by hand', frase, [cartelas(lida), trilha([som('a', 7.5, 4, dita)])], 'nova 7.5 0.5'],
    ['moved a little', frase, [trilha([som('a', 2.4, 3, dita)])], 'nova 2.4 0.5'],
    ['the next sentence', frase, [cartelas('doze reais'), trilha([som('a', 4, 3, dita)])], 'a 4 0.5'],
    [
      'divided, with a pause between',
      frase,
      [cartelas(lida), trilha([som('a', 2, 1, dita), som('a', 5, 3, { ...dita, entrada: 1, _id: 'c2' })])],
      'nova 2 0.5',
    ],
    ['for the next picture, and longer than this one', frase, [trilha([som('a', 0, 5, dita)])], 'a 0 0.5'],
    ['behind a short one', frase, [trilha([som('a', 1.5, 0.6, dita)])], 'a 1.5 0.5'],
    [
      'in two pieces',
      frase,
      [cartelas('doze reais'), trilha([som('a', 2, 1, dita), som('a', 3, 4, { ...dita, entrada: 1 })])],
      'nova 2 0.5',
    ],
    [
      'another card still says it',
      frase,
      [cartelas('doze reais', 'dez  reais'), trilha([som('a', 2, 4, dita)])],
      'a 2 0.5',
    ],
    [
      'corrected before its card is',
      frase,
      [cartelas('dez reais'), trilha([som('a', 2, 4, dita)])],
      'nova 2 0.5',
    ],
    [
      'its title was moved on, and still says it',
      som('nova', 2, 4, { _feito: 'narrado', _narra: 'dez reais' }),
      [cartelas({ texto: 'dez reais', _narrada: 'outra' }), trilha([som('a', 0, 4, dita)])],
      'nova 2 0.5',
    ],
    [
      'another title still says it over there',
      som('nova', 2, 4, { _feito: 'narrado', _narra: 'dez reais' }),
      [
        cartelas({ texto: 'dez reais', _narrada: 'outra' }, { texto: 'dez reais', inicio: 0, fim: 2 }),
        trilha([som('a', 0, 4, dita)]),
      ],
      'a 0 0.5',
    ],
    [
      'the same words once more',
      som('nova', 2, 4, { _feito: 'narrado', _narra: 'dez reais' }),
      [trilha([som('a', 0, 4, dita)])],
      'a 0 0.5',
    ],
    ['recorded', frase, [cartelas('doze reais'), trilha([som('a', 2, 4, { _feito: 'gravado' })])], 'a 2 1'],
    ['muted', frase, [cartelas('doze reais'), trilha([som('a', 2, 4, { ...dita, mudo: true })])], 'a 2 0.5'],
    ['another version of a song', cancao, [trilha([som('a', 0.5, 20, musica)])], 'nova 0.5 1'],
    [
      "in the place of the recipe's",
      cancao,
      [trilha([som('a', 0, 12, { _simplesMusica: true, volume: 0.25 })])],
      'nova 0 0.25',
    ],
    ['a song that was moved', cancao, [trilha([som('a', 12, 30, musica)])], 'nova 12 1'],
    ['for the next chapter', som('nova', 8, 30, musica), [trilha([som('a', 0, 30, musica)])], 'a 0 1'],
    ['a song for another time', cancao, [trilha([som('a', 25, 20, musica)])], 'a 25 1'],
    ['a short one in a long one', som('nova', 8, 4, musica), [trilha([som('a', 0, 12, musica)])], 'a 0 1'],
    ['a song from elsewhere', cancao, [trilha([som('a', 0, 30)])], 'a 0 1'],
  ];
  for (const [caso, novo, trilhas, ficam] of casos) {
    const projeto = normalizar({ trilhas: [{ clipes: [som('filme', 0, 12)] }, ...trilhas] });
    const clipe = normalizarClipe(novo);
    // Rows without a tied card pass undefined here, and the old sound must then be found by other
    // means.
    const cartela = projeto.trilhas.flatMap(({ textos }) => textos).find(({ _narrada }) => _narrada);
    // A start of 0 stands for a sound that was given no moment. So the song at 12 is replaced
    // where it lies, while a new one meant for 8 leaves the song at 0 alone.
    const onde = tomarLugar(projeto, clipe, { cartela, semMomento: clipe.inicio === 0 });
    const sons = projeto.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'audio' ? clipes : []));
    const escritos = sons.map(({ caminho, inicio, volume }) => `${caminho} ${inicio} ${volume}`);
    // The answer must agree with the tracks: something is returned just where "nova" came in.
    assert.deepEqual([escritos.join(', '), Boolean(onde)], [ficam, ficam.includes('nova')], caso);
  }
});

test('a sentence in other words takes the captions of the first along, unless that is heard elsewhere, too', () => {
  // The first word is the recording in which the caption was heard, the second its text. They
  // stand at 2, 3 and 4, one second each.
  const legendas = ['a DEZ', 'a REAIS.', 'b DEZ'].map((escrita, i) => {
    const [_ouvidaEm, texto] = escrita.split(' ');
    return { texto, inicio: 2 + i, fim: 3 + i, _ouvidaEm };
  });
  const todas = ['DEZ', 'REAIS.', 'DEZ'];
  // Only other words drop the captions of "a", and the one heard in "b" stays. In the last row "a"
  // sounds again at 20, so its captions are still needed.
  const casos: [narra: string, outro: Registro[], ficam: string[]][] = [
    ['doze reais', [], ['DEZ']],
    ['dez reais', [], todas],
    ['doze reais', [trilha([som('a', 20, 4)])], todas],
  ];
  for (const [_narra, outras, ficam] of casos) {
    const trilhas = [trilha([som('a', 2, 4, dita)]), { tipo: 'texto', textos: legendas }, ...outras];
    const projeto = normalizar({ trilhas });
    const nova = normalizarClipe(som('nova', 2, 3, { _feito: 'narrado', _narra }));
    // Compared strictly: where the captions stay, the answer must be false and not merely absent.
    assert.equal(tomarLugar(projeto, nova)?.semLegendas, ficam.length === 1);
    assert.deepEqual(
      projeto.trilhas[1]!.textos.map(({ texto }) => texto),
      ficam,
    );
  }
});

test('a new sound goes to the first track on which it is heard as it is', () => {
  const { trilhas } = normalizar({
    trilhas: [
      { clipes: [som('filme', 0, 60, { mudo: true })] },
      trilha([som('canção', 0, 40)], { volume: 0.2 }),
      trilha([som('filme', 0, 60)]),
      trilha([], { mudo: true }),
      trilha([], { volume: 0.3, nome: 'Música' }),
      trilha([som('frase', 0, 5), som('take', 8, 30, { _feito: 'gravado' })]),
      trilha([]),
    ],
  });
  // Gives the track's index, or -1 where no track is found, since `indexOf` does not find
  // undefined.
  const em = (inicio: number, dura: number, campos: Partial<Clipe> = {}, como = {}): number =>
    trilhas.indexOf(trilhaDoSom({ trilhas }, { inicio, fim: inicio + dura, ...campos }, como)!);
  // Track 5 is taken from 0 to 5 and from 8 to 38. A sentence from 5 to 7 only touches its
  // neighbour and fits there; one from 3 to 5 overlaps and goes on to the empty track 6.
  const casos: [caso: string, onde: number, trilha: number][] = [
    ['a sentence beside others', em(5, 2), 5],
    ['over another one', em(3, 2), 6],
    ['over another one, on its picture', em(3, 2, {}, { solto: true }), 5],
    ['a song over a sentence, on a picture', em(3, 30, {}, { solto: true }), 6],
    ['over a take', em(10, 2), 6],
    ['a take over a take', em(10, 2, { _feito: 'gravado' }), 5],
    ['an effect', em(6, 0.5), 5],
    ['a song behind another one', em(40, 30), 1],
    ['a song over another one', em(20, 30), 6],
    ["the film's music", em(40, 30, { _simplesMusica: true }), 6],
    ['on a track that was turned down for such sounds', em(5, 30, {}, { nome: 'Música' }), 4],
    ['on no such track', em(5, 2, {}, { nome: 'Narração' }), -1],
  ];
  for (const [caso, onde, esperada] of casos) assert.equal(onde, esperada, caso);
  // Somebody has dropped sentences on a song's track: they stay together.
  const misto = normalizar({ trilhas: [trilha([som('canção', 0, 40), som('frase', 3, 5)])] });
  // From 9 to 12 it overlaps the song, which ends at 40, but not the sentence, which ends at 8.
  // With `solto` it joins them; without, there is no track for it.
  const frase = { inicio: 9, fim: 12 };
  assert.equal(trilhaDoSom(misto, frase, { solto: true }), misto.trilhas[0]);
  assert.equal(trilhaDoSom(misto, frase), undefined);
  const recebe = (n: number, inicio: number): boolean =>
    recebeVoz({ trilhas }, trilhas[n]!, { inicio, fim: inicio + 2 });
  // Track 1 refuses while its song plays and accepts at 45, after its end. Tracks 3 and 4 refuse
  // though they are empty. Track 5 accepts at 10, over a take, where `trilhaDoSom` would go on to
  // track 6.
  assert.deepEqual(
    [recebe(1, 5), recebe(1, 45), recebe(3, 5), recebe(4, 5), recebe(5, 10)],
    [false, true, false, false, true],
  );
});
