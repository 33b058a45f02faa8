/*
 * Runs `levarDeixadas` on small made-up projects and compares where the captions stand afterwards
 * with where the words are heard in the changed film. Each project has clips that already play the
 * changed film, while the captions still stand as they did when it was whole. The call rewrites
 * the tracks in place, so the tests read the results from the same objects that they passed in.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dizer } from '../../testes/palavras.ts';
import { normalizarClipe, normalizarTexto, TRILHA_PADRAO, type Trilha } from '../projeto.ts';
import { levarDeixadas } from './deixadas.ts';

/**
 * A word's index is also the second of the file at which it is said; `dita` uses one number for
 * both.
 */
const PALAVRAS = dizer('um dois três quatro cinco seis sete oito', 0, 1);
const FALAS = new Map([['voz', PALAVRAS]]);

/**
 * A clip's own fields come last and win over those of the file, so `{}` plays all eight seconds.
 */
function trilha(tipo: Trilha['tipo'], clipes: object[], textos: object[] = []): Trilha {
  const doArquivo = { caminho: 'voz', _duracaoArquivo: 8 };
  return {
    ...TRILHA_PADRAO,
    tipo,
    clipes: clipes.map((clipe) => normalizarClipe({ ...doArquivo, ...clipe })),
    textos: textos.map(normalizarTexto),
  };
}

/** The caption of the word that is said at this second of the file, where it was when the whole file was played. */
const dita = (aos: number, campos: object = {}) => {
  const { texto } = PALAVRAS[aos]!;
  // `de` and `ate` count from the card's start, not from that of the film.
  const palavras = [{ texto, de: 0, ate: 1, ouvida: texto }];
  return { texto, inicio: aos, fim: aos + 1, palavras, _ouvidaEm: 'voz', _ouvidaAos: aos, ...campos };
};
const TODAS = PALAVRAS.map((_, i) => dita(i));
/**
 * Moved by hand from 5 to 5.3. `_afastada` keeps the distance, which has to outlast a move of the
 * film: when that begins at 2, the caption belongs at 5 + 2 + 0.3 = 7.3.
 */
const EM_OUTRO_LUGAR = { inicio: 5.3, fim: 6.3, _afastada: 0.3 };

test('captions go to where their words are said since the studio has changed the film without them', () => {
  // "quatro cinco seis" was deleted.
  const cortado = [{ saida: 3 }, { inicio: 3, entrada: 6, saida: 8 }];
  const linha = (texto: string, inicio: number, fim: number) => ({ texto, inicio, fim, origem: 'srt' });
  // Second 5.5 is the middle of 3 to 8. In the case that uses this it plays at 2.5, but the line
  // has to begin at 1, with "quatro", the first of its captions that is left.
  const _traduz = { arquivo: 'voz', inicio: 3, fim: 8, aos: 5.5, em: 2.5, dura: 5 };
  // One expected string for each track, in order. After `cortado`, "sete" goes from 6 to 3, as the
  // second clip plays second 6 there. With 0.6 trimmed off, "um" is gone although its last 0.4
  // seconds still play.
  const casos: [caso: string, trilhas: Trilha[], esperadas: string[]][] = [
    ['a deleted sentence', [trilha('video', cortado, TODAS)], ['0 um, 1 dois, 2 três, 3 sete, 4 oito']],
    [
      'with a subtitle file that translates them',
      [
        trilha('video', cortado, TODAS),
        trilha(
          'texto',
          [],
          [
            linha('First second third', 0, 3),
            linha('Fourth fifth sixth', 3, 6),
            linha('Seventh eighth', 6, 8),
          ],
        ),
      ],
      ['0 um, 1 dois, 2 três, 3 sete, 4 oito', '0 First second third, 3 Seventh eighth'],
    ],
    [
      'with a second set, and cards that somebody has typed',
      [
        trilha('video', cortado, TODAS),
        trilha('texto', [], [...TODAS, { texto: 'Título', inicio: 6.5, fim: 7.5 }]),
      ],
      ['0 um, 1 dois, 2 três, 3 sete, 4 oito', '0 um, 1 dois, 2 três, 3 sete, 4 oito, 6.5 Título'],
    ],
    [
      'a line over its own captions, of which a word was deleted',
      [
        trilha(
          'video',
          [{ saida: 1 }, { inicio: 1, entrada: 3, saida: 4 }, { inicio: 2, entrada: 5 }],
          TODAS,
        ),
        trilha('texto', [], [{ ...linha('Fourth to eighth', 3, 8), _traduz }]),
      ],
      ['0 um, 1 quatro, 2 seis, 3 sete, 4 oito', '1 Fourth to eighth'],
    ],
    [
      'some tenths of a second that were trimmed off',
      [trilha('video', [{ entrada: 0.6 }], TODAS)],
      ['0.4 dois, 1.4 três, 2.4 quatro, 3.4 cinco, 4.4 seis, 5.4 sete, 6.4 oito'],
    ],
    [
      'another speed',
      [trilha('video', [{ velocidade: 2 }], TODAS)],
      ['0 um, 0.5 dois, 1 três, 1.5 quatro, 2 cinco, 2.5 seis, 3 sete, 3.5 oito'],
    ],
    [
      'one that somebody has moved a little, and no film',
      [trilha('video', [{}], TODAS.toSpliced(5, 1, dita(5, EM_OUTRO_LUGAR)))],
      ['0 um, 1 dois, 2 três, 3 quatro, 4 cinco, 5.3 seis, 6 sete, 7 oito'],
    ],
    [
      'one that somebody has moved a little, and a film that begins later',
      [trilha('video', [{ inicio: 2 }], TODAS.toSpliced(5, 1, dita(5, EM_OUTRO_LUGAR)))],
      ['2 um, 3 dois, 4 três, 5 quatro, 6 cinco, 7.3 seis, 8 sete, 9 oito'],
    ],
    [
      'a talk that is silent now',
      [trilha('video', [{ entrada: 1, mudo: true }], TODAS.slice(0, 3))],
      ['0 dois, 1 três'],
    ],
  ];
  for (const [caso, trilhas, esperadas] of casos) {
    levarDeixadas({ trilhas }, FALAS);
    // Only starts and texts are compared here; the next test looks at ends too. Numbers are
    // printed as they are, so an unrounded remainder would fail.
    const escritas = trilhas.map(({ textos }) =>
      textos.map(({ inicio, texto }) => `${inicio} ${texto}`).join(', '),
    );
    assert.deepEqual(escritas, esperadas, caso);
  }
});

test('captions follow one another as before across a cut, and short words stay in order', () => {
  // Seconds of the file. "e" lasts only 0.08, and "um" comes twice, so the text alone can't tell
  // which one a caption shows.
  const palavras = [
    { texto: 'dois', de: 1.2, ate: 1.6 },
    { texto: 'e', de: 1.6, ate: 1.68 },
    { texto: 'um', de: 1.68, ate: 1.8 },
    { texto: 'três', de: 1.8, ate: 2.9 },
    { texto: 'quatro', de: 5.07, ate: 5.5 },
    { texto: 'um', de: 5.5, ate: 6 },
  ];
  // `fim` is given apart from the words because a caption may outlast its last one: "três" is said
  // until 2.9 but shown until 3.07.
  const legenda = (inicio: number, fim: number, ...ditas: typeof palavras) => ({
    texto: ditas.map(({ texto }) => texto).join(' '),
    inicio,
    fim,
    palavras: ditas.map(({ texto, de, ate }) => ({ texto, de: de - ditas[0]!.de, ate: ate - ditas[0]!.de })),
    _ouvidaEm: 'voz',
    _ouvidaAos: ditas[0]!.de,
  });
  // Film times from before the trim. The cut took out seconds 3 to 5, so "quatro", said at 5.07,
  // stood at 3.07.
  const feitas = [
    legenda(1.2, 1.6, ...palavras.slice(0, 1)),
    legenda(1.6, 1.8, ...palavras.slice(1, 3)),
    legenda(1.8, 3.07, ...palavras.slice(3, 4)),
    legenda(3.07, 3.5, ...palavras.slice(4, 5)),
    legenda(3.5, 4, ...palavras.slice(5)),
  ];
  // The first second was trimmed off. The pause between "três" and "quatro" had been cut out before.
  const video = trilha(
    'video',
    [
      { entrada: 1, saida: 3 },
      { inicio: 2, entrada: 5, saida: 6 },
    ],
    feitas,
  );
  // All of them move one second earlier. "três" must still last until "quatro" at 2.07, though the
  // first clip ends at 2: a gap that small is closed again by `seguirSe`.
  levarDeixadas({ trilhas: [video] }, new Map([['voz', palavras]]));
  assert.deepEqual(
    video.textos.map(({ inicio, fim, texto }) => `${inicio}-${fim} ${texto}`),
    ['0.2-0.6 dois', '0.6-0.8 e um', '0.8-2.07 três', '2.07-2.5 quatro', '2.5-3 um'],
  );
});
