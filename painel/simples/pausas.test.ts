/*
 * Checks what stays of a clip once its pauses are cut, and which clips are cut along with it.
 * Words, sounds and waveforms are made up by hand and given to `cortesDoFilme`, which answers in
 * seconds of the file, not of the film. The first table varies the tracks over one shared set of
 * sounds and has no waveforms, so no sound is dropped as noise there. The second keeps a single
 * clip and varies what is known of its sounds.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PalavraFalada } from '../../comum/api.ts';
import { criarGravadosJuntos } from '../../comum/clipes.ts';
import type { Colunas } from '../../comum/onda.ts';
import { normalizarClipe, TRILHA_PADRAO, type Trecho, type Trilha } from '../../comum/projeto.ts';
import { dizer } from '../../testes/palavras.ts';
import { cortesDoFilme } from './pausas.ts';

/** Each file lasts nine seconds. */
const SABIDO = {
  falas: new Map([
    ['fala', [...dizer('bom dia gente', 1), ...dizer('hoje tem bolo', 6)]],
    [
      'câmera',
      [...dizer('bom dia gente', 1.1), ...dizer('hoje tem bolo', 6.1)].map((dita) => ({
        ...dita,
        nivel: -40,
      })),
    ],
    ['narração', dizer('esta é a minha rua', 3)],
    [
      'canção',
      dizer('lá vem o sol e lá vai o mar e o rio também', 0).map((dita) => ({ ...dita, nivel: -35 })),
    ],
    ['câmera B', []],
    ['rua', []],
    ['nova', null],
  ]),
  comSom: new Map(
    Object.entries({
      fala: [
        [0.9, 2.6],
        [5.9, 7.6],
      ],
      câmera: [
        [1, 2.7],
        [6, 7.7],
      ],
      'câmera B': [
        [1, 2.6],
        [6, 7.6],
      ],
      narração: [[2.9, 5.6]],
      canção: [[0, 9]],
      rua: [
        [1, 1.2],
        [4, 4.5],
      ],
      nova: [[2, 3]],
    }).map(([arquivo, trechos]) => [
      arquivo,
      trechos.map(([inicio, fim]) => ({ inicio: inicio!, fim: fim! })),
    ]),
  ),
};

test('pauses go where nobody speaks, and only out of clips that say something', () => {
  const filmes = (...clipes: object[]) => ({ tipo: 'video' as const, clipes });
  const som = (clipe: object) => ({ tipo: 'audio' as const, clipes: [clipe] });
  const fala = { caminho: 'fala' };
  const PAUSAS = 'fala 0.9-2.6 5.9-7.6';
  // Expected cuts are written as the file, what stays of it, then `+` and each file cut along; an
  // empty text means no cut. `rua` was heard and holds no word, while `nova` is null, never heard,
  // and so goes by its sound. Under the narration all stays from its clip's start to its last
  // word: 0-5.5, though it speaks only from 3.
  const casos: [string, (Omit<Partial<Trilha>, 'clipes'> & { clipes: object[] })[], string][] = [
    ['shots under a narration', [filmes({ caminho: 'rua' }), som({ caminho: 'narração' })], ''],
    [
      'a file that nobody has heard, by its sound',
      [filmes({ caminho: 'nova' }, { ...fala, inicio: 9 })],
      `nova 2-3, ${PAUSAS}`,
    ],
    ['a muted clip', [filmes({ ...fala, mudo: true })], ''],
    ['a locked track', [{ ...filmes(fala), trancada: true }], ''],
    ['a song that plays on', [filmes(fala), som({ caminho: 'canção' })], PAUSAS],
    [
      'somebody else who speaks in the pause',
      [filmes(fala), som({ caminho: 'narração' })],
      'fala 0-5.5 5.9-7.6',
    ],
    [
      'another microphone is cut along, and keeps what it still hears',
      [filmes(fala), som({ caminho: 'câmera' })],
      'fala 0.9-2.7 5.9-7.7 + câmera',
    ],
    [
      'the better microphone on a track of its own',
      [filmes({ caminho: 'câmera' }), som(fala)],
      'câmera 0.9-2.7 5.9-7.7 + fala',
    ],
    [
      'a muted camera beside it, and another one',
      [filmes({ caminho: 'câmera', mudo: true }), filmes({ caminho: 'câmera B', mudo: true }), som(fala)],
      'câmera 0.9-2.7 5.9-7.7 + câmera B + fala',
    ],
    [
      'a camera too far away for any word, beside the microphone',
      [filmes({ caminho: 'câmera B' }), som(fala)],
      'câmera B 0.9-2.6 5.9-7.6 + fala',
    ],
    [
      'muted shots under a narration',
      [filmes({ caminho: 'rua', mudo: true }), som({ caminho: 'narração' })],
      '',
    ],
    [
      'a separated sound',
      [filmes({ ...fala, mudo: true }), som({ ...fala, entrada: 1, inicio: 1 })],
      'fala 1-2.6 5.9-7.6',
    ],
  ];
  for (const [caso, trilhas, esperado] of casos) {
    // What a row sets wins over these defaults: with `entrada: 1` the separated sound keeps 1-2.6,
    // not 0.9-2.6.
    const filme = trilhas.map(
      (trilha): Trilha => ({
        ...TRILHA_PADRAO,
        ...trilha,
        clipes: trilha.clipes.map((clipe) => normalizarClipe({ saida: 9, _duracaoArquivo: 9, ...clipe })),
      }),
    );
    // A cut names only the clip that leads it, so the others are worked out again from the same
    // sounds.
    const gravadosCom = criarGravadosJuntos({ trilhas: filme }, SABIDO.comSom);
    const cortes = cortesDoFilme({ trilhas: filme }, SABIDO).map(({ trilha, clipe, trechos }) =>
      [
        clipe.caminho,
        ...trechos.map(({ inicio, fim }) => `${inicio}-${fim}`),
        ...gravadosCom({ trilha, clipe }).map((um) => `+ ${um.clipe.caminho}`),
      ].join(' '),
    );
    assert.equal(cortes.join(', '), esperado, caso);
  }
});

test('of the short sounds in a pause, only noise goes', () => {
  // Only `buzina` lasts half a second or more, so it stays although its peak is the lowest of the
  // four.
  const [palavra, ruido, palma, buzina] = [
    { inicio: 0, fim: 0.4 },
    { inicio: 2, fim: 2.3 },
    { inicio: 4, fim: 4.3 },
    { inicio: 6, fim: 6.6 },
  ];
  const trechos = [palavra, ruido, palma, buzina];
  // One peak for each second. The words lie in the first, at 100, so noise is what stays under 100
  // × 0.18 = 18: `ruido` at 15 goes, `palma` at 25 stays.
  const picos = [100, 0, 15, 0, 25, 0, 10, 0, 0];
  const onda = {
    duracao: 9,
    niveis: Uint8Array.from(picos.flatMap((pico) => [0, pico, 0])),
    timbre: 'voz' as const,
  };
  const falas = dizer('bom dia a quem mora aqui e a quem vem', 0, 0.04);
  const clipes = [normalizarClipe({ caminho: 'rua', saida: 9, _duracaoArquivo: 9 })];
  // In the last row the added word overlaps `ruido`, which is enough to keep it. The limit doesn't
  // move: of eleven sorted peaks, index floor(11 × 0.1) = 1 is still 100.
  const casos: [string, PalavraFalada[] | null, Colunas | null, Trecho[]][] = [
    ['heard, with its waveform', falas, onda, [palavra, palma, buzina]],
    ['without a waveform', falas, null, trechos],
    ['that nobody has heard', null, onda, trechos],
    ['in which a word was heard', [...falas, { texto: 'é', de: 2.2, ate: 2.4 }], onda, trechos],
  ];
  for (const [caso, palavras, ouvida, ficam] of casos) {
    const sabido = {
      falas: new Map([['rua', palavras]]),
      comSom: new Map([['rua', trechos]]),
      ondas: new Map([['rua', ouvida]]),
    };
    // Without a cut `corte` is undefined, and the comparison below fails under the name of its
    // case.
    const [corte] = cortesDoFilme({ trilhas: [{ ...TRILHA_PADRAO, tipo: 'video', clipes }] }, sabido);
    assert.deepEqual(corte?.trechos, ficam, caso);
  }
});
