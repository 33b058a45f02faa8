import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe, TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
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
    ['rua', []],
    ['nova', null],
  ]),
  comSom: new Map(
    Object.entries({
      ...{
        fala: [
          [0.9, 2.6],
          [5.9, 7.6],
        ],
        câmera: [
          [1, 2.7],
          [6, 7.7],
        ],
        narração: [[2.9, 5.6]],
        canção: [[0, 9]],
      },
      ...{
        rua: [
          [1, 1.2],
          [4, 4.5],
        ],
        nova: [[2, 3]],
      },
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
    ['another microphone is cut along', [filmes(fala), som({ caminho: 'câmera' })], `${PAUSAS} + câmera`],
    [
      'the better microphone on a track of its own',
      [filmes({ caminho: 'câmera' }), som(fala)],
      'câmera 1-2.7 6-7.7 + fala',
    ],
    [
      'a separated sound',
      [filmes({ ...fala, mudo: true }), som({ ...fala, entrada: 1, inicio: 1 })],
      'fala 1-2.6 5.9-7.6',
    ],
  ];
  for (const [caso, trilhas, esperado] of casos) {
    const filme = trilhas.map(
      (trilha): Trilha => ({
        ...{ ...TRILHA_PADRAO, ...trilha },
        clipes: trilha.clipes.map((clipe) => normalizarClipe({ saida: 9, _duracaoArquivo: 9, ...clipe })),
      }),
    );
    const cortes = cortesDoFilme({ trilhas: filme }, SABIDO).map(({ clipe, trechos, juntos }) =>
      [
        clipe.caminho,
        ...trechos.map(({ inicio, fim }) => `${inicio}-${fim}`),
        ...juntos.map((um) => `+ ${um}`),
      ].join(' '),
    );
    assert.equal(cortes.join(', '), esperado, caso);
  }
});
