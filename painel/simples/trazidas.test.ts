/*
 * Checks which sounds laid under a film are found as songs or noise, and whose words still count
 * as speech. The first two tests run tables of cases, each building a small film from loose
 * objects that `normalizarClipe` completes, and pass the case name to the assertion so that a
 * failure tells which one broke. Films are paired with `SABIDO`, what is known of the files by
 * path, which the second test extends with waveforms; the third brings its own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Timbre } from '../../comum/onda.ts';
import { normalizarClipe, TRILHA_PADRAO, type Trecho, type Trilha } from '../../comum/projeto.ts';
import { dizer } from '../../testes/palavras.ts';
import { faladas, musicasTrazidas, ruidosECancoesCurtas } from './trazidas.ts';

/**
 * An empty list is a file that was heard and holds no words; null is one that nobody has heard.
 * `sala` is 25 dB below `fala`, past the 20 dB allowed, while `canção` has no volume and so counts
 * as loud.
 */
const SABIDO = {
  falas: new Map([
    ['fala', dizer('bom dia gente hoje tem bolo', 1)],
    ['narração', dizer('esta é a minha rua', 3)],
    ['tema', []],
    ['sala', []],
    ['canção', []],
    ['nova', null],
  ]),
  volumes: new Map([
    ['fala', -20],
    ['sala', -45],
    ['tema', -14],
  ]),
};

/**
 * The level is the same throughout, so these waveforms differ in nothing but `timbre`.
 */
const onda = (timbre: Timbre) => ({ duracao: 60, niveis: new Uint8Array(3 * 60 * 200).fill(90), timbre });

test('a long sound that somebody speaks over is music, unless it speaks itself or is the sound of a room', () => {
  type Pista = Partial<Omit<Trilha, 'clipes'>> & { clipes: object[] };
  // The flat `envelope` has to count as untouched, or no song on such a track would be found.
  // `campos` comes last and may override the 60 seconds.
  const som = (caminho: string, campos: object = {}, trilha: Partial<Pista> = {}): Pista => ({
    id: caminho,
    tipo: 'audio',
    envelope: '0.00:1.000',
    ...trilha,
    clipes: [{ caminho, saida: 60, ...campos }],
  });
  const filme = (campos: object = {}): Pista => ({
    id: 'v',
    clipes: [{ caminho: 'fala', saida: 30, ...campos }],
  });
  const comFrases = som('canção');
  comFrases.clipes.push(
    { caminho: 'fala', inicio: 1, saida: 4 },
    { caminho: 'narração', inicio: 6, saida: 9 },
  );
  // Two pieces of one file, 12 and 18 seconds, are added up to 30 before the length is judged.
  // Both have to come back, hence the path twice in the expected text.
  const dividida = som('canção', { saida: 12 });
  dividida.clipes.push({ caminho: 'canção', inicio: 12, entrada: 12, saida: 30 });
  // In a 12 second film a sound needs only 0.75 × 12 = 9 seconds, so one of 10 passes. The length
  // of its file then decides: 180 seconds make it music, 10 make it a bell.
  const casos: [string, Pista[], string][] = [
    ['a tune', [filme(), som('tema')], 'tema'],
    ['a song', [filme(), som('canção')], 'canção'],
    ['a song under a narration', [filme({ mudo: true }), som('narração'), som('canção')], 'canção'],
    ['two songs', [filme(), som('canção'), som('tema')], 'canção tema'],
    ['two songs, and nobody speaks', [filme({ mudo: true }), som('canção'), som('tema')], ''],
    ['a narration', [filme(), som('narração')], ''],
    ['a room', [filme(), som('sala')], ''],
    ['nobody has heard it', [filme(), som('nova')], ''],
    ['an effect', [filme(), som('tema', { saida: 19 })], ''],
    ['behind the talk', [filme(), som('tema', { inicio: 30 })], ''],
    [
      'the sound of a picture',
      [filme(), { id: 'w', clipes: [{ caminho: 'canção', mudo: true }] }, som('canção')],
      '',
    ],
    ['sentences on its track', [filme({ mudo: true }), comFrases], 'canção'],
    ['cut to a short film', [filme({ saida: 12 }), som('tema', { saida: 10, _duracaoArquivo: 180 })], 'tema'],
    ['an effect of a long file', [filme(), som('tema', { saida: 5, _duracaoArquivo: 180 })], ''],
    ['a bell in a short film', [filme({ saida: 12 }), som('tema', { saida: 10, _duracaoArquivo: 10 })], ''],
    ['divided', [filme(), dividida], 'canção canção'],
    ['turned down', [filme(), som('tema', { volume: 0.5 })], ''],
    ['on a track that was turned down', [filme(), som('tema', {}, { volume: 0.5 })], ''],
    ['under a volume line', [filme(), som('tema', {}, { envelope: '0:1,5:0.2' })], ''],
  ];
  for (const [caso, pistas, esperado] of casos) {
    const trilhas = pistas.map((pista): Trilha => {
      const clipes = pista.clipes.map((clipe) => normalizarClipe({ saida: 60, ...clipe }));
      return { ...TRILHA_PADRAO, ...pista, clipes };
    });
    const achadas = musicasTrazidas({ trilhas }, SABIDO).map(({ clipe }) => clipe.caminho);
    assert.equal(achadas.join(' '), esperado, caso);
  }
});

test('a short song gives way to a talk, and to no remark; a jingle, an effect or a spoken spot does not', () => {
  // The file is exactly as long as what plays of it, so three seconds heard five times remain a
  // short effect, although they add up to 15.
  const inteiro = (inicio: number, saida: number) => ({ inicio, saida, _duracaoArquivo: saida });
  const [comeco, resto] = [inteiro(0, 12), { ...inteiro(6, 12), entrada: 6 }];
  const sabido = {
    ...SABIDO,
    falas: new Map([
      ...SABIDO.falas,
      ['fala', dizer('bom dia gente hoje tem bolo de milho', 1)],
      ['comercial', dizer('só hoje na loja', 1)],
    ]),
    ondas: new Map([
      ['tema', null],
      ['comercial', onda('música')],
    ]),
  };
  // Each says a second of words, and is silent for four.
  const notas = [0, 5, 10].map((inicio) => ({ inicio, entrada: 4, saida: 9 }));
  // Before the cut, 3 seconds of words over 15 of song are 0.2, below the 0.3 that makes a talk.
  // With 1.2 seconds kept of each clip, they are 3 of 3.6.
  const semSilencio = [{ inicio: 4, fim: 5.2 }];
  // `abaixo` counts pieces, not songs: the divided one gives 2. Where the talk starts at 10, it
  // covers at most 2 of the song's 12 seconds, too little for a talk.
  const casos: [caso: string, sons: object[], falas: object[], abaixo: number, ficam?: Trecho[]][] = [
    ['a song of a reel', [inteiro(0, 15)], [{ saida: 60 }], 1],
    ['divided', [{ ...comeco, saida: 6 }, resto], [{ saida: 60 }], 2],
    ['through most of a short film', [inteiro(0, 8)], [{ saida: 10 }], 1],
    ['rings on under the first words', [inteiro(0, 12)], [{ inicio: 10, saida: 50 }], 0],
    ['a few remarks', [inteiro(0, 15)], notas, 0],
    ['remarks without their pauses', [inteiro(0, 15)], notas, 1, semSilencio],
    ['a narration', [inteiro(0, 15), { caminho: 'narração', saida: 9 }], [{ entrada: 9, saida: 24 }], 1],
    ['longer than the film', [inteiro(0, 15)], [{ entrada: 3, saida: 8 }], 1],
    ['turned up again', [{ ...inteiro(0, 15), _posta: { volume: 0.1, voz: '' } }], [{ saida: 60 }], 0],
    ['a spoken spot', [{ ...inteiro(0, 15), caminho: 'comercial' }], [{ saida: 60 }], 0],
    ['an effect', [inteiro(0, 9)], [{ saida: 30 }], 0],
    ['an effect, again and again', [0, 3, 6, 9, 12].map((t) => inteiro(t, 3)), [{ saida: 30 }], 0],
  ];
  for (const [caso, sons, falas, abaixo, trechos] of casos) {
    const filme = {
      ...TRILHA_PADRAO,
      clipes: falas.map((um) => normalizarClipe({ caminho: 'fala', ...um })),
    };
    const clipes = sons.map((som) => normalizarClipe({ caminho: 'tema', ...som }));
    const trilhas: Trilha[] = [filme, { ...TRILHA_PADRAO, tipo: 'audio', clipes }];
    const cortes = trechos ? filme.clipes.map((clipe) => ({ trilha: filme, clipe, trechos })) : [];
    // It stays when the film's music comes.
    assert.equal(musicasTrazidas({ trilhas }, sabido).length, 0, caso);
    assert.equal(ruidosECancoesCurtas({ trilhas }, sabido, () => cortes).length, abaixo, caso);
  }
});

test('sung words and noise that nobody has heard are nobody’s voice', () => {
  // Both files say the same words, so that only the waveform can tell the voice from the song.
  const dita = dizer('lá vem o sol', 1);
  const sabido = {
    falas: new Map([
      ['narração', dita],
      ['canção', dita],
      ['chuva', null],
      ['nova', null],
    ]),
    ondas: new Map([
      ['narração', onda('voz')],
      ['canção', onda('música')],
      ['chuva', onda('ruído')],
      ['nova', onda('voz')],
    ]),
  };
  const trilhas = [...sabido.falas.keys()].map(
    (caminho): Trilha => ({
      ...TRILHA_PADRAO,
      tipo: 'audio',
      clipes: [normalizarClipe({ caminho, saida: 60 })],
    }),
  );
  const falas = faladas({ trilhas }, sabido);
  // The order holds because setting a key that a Map already has keeps its place. `nova` stays
  // null, which gives undefined here, unlike the 0 of a file whose words were emptied.
  assert.deepEqual(
    [...falas].map(([, palavras]) => palavras?.length),
    [4, 0, 0, undefined],
  );
});
