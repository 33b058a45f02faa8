/*
 * Checks which captions `legendasQueFaltam` would make for a film and which it would take away.
 * Each case builds tracks around the same eight spoken words and compares the texts, joined in
 * order, with the expected ones. The first test is about speech that counts as captioned already,
 * the second about captions that no longer fit what the film plays.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe, normalizarTexto, TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
import { dizer } from '../../testes/palavras.ts';
import { legendasQueFaltam } from './legendas.ts';

/**
 * One word a second, so "um" is 0 to 1 of the file and "oito" 7 to 8. The other voice has been
 * heard, but without a word in it.
 */
const FALAS = new Map([
  ['voz', dizer('um dois três quatro cinco seis sete oito', 0, 1)],
  ['outra voz', []],
]);

function trilha(tipo: Trilha['tipo'], clipes: object[], textos: object[] = []): Trilha {
  // Clips play this file unless a case names another, which is why an empty object stands for all
  // eight seconds.
  const doArquivo = { caminho: 'voz', _duracaoArquivo: 8 };
  return {
    ...TRILHA_PADRAO,
    tipo,
    clipes: clipes.map((clipe) => normalizarClipe({ ...doArquivo, ...clipe })),
    textos: textos.map(normalizarTexto),
  };
}

test('only clips without captions get new ones', () => {
  // It carries neither timed words nor its second in the file, so only its place on the timeline
  // can tell which clips it captions, and it then counts for the whole clip.
  const ouvida = (inicio: number, fim: number) => ({ texto: 'ALÔ', inicio, fim, _ouvidaEm: 'voz' });
  // On the timeline these fill 0 to 2, 2 to 4 and 4 to 6, and say "um dois", "quatro cinco" and
  // "sete oito".
  const pedacos = [{ saida: 2 }, { inicio: 2, entrada: 3, saida: 5 }, { inicio: 4, entrada: 6, saida: 8 }];
  // The clips overlap from 3 to 4. A caption from 2 to 4 touches the second only there, so it
  // counts for the first alone and the second still gets its words.
  const sobreposto = [{ saida: 4 }, { inicio: 3, entrada: 5, saida: 8 }];
  // A muted sound doesn't always give up its captions. Those of the camera stay, since the sound
  // beside it says the same, and so does "UM" of the muted microphone, because the other one says
  // that word at that moment. Only the voice note's text is said by nobody, so it makes room for
  // all eight words.
  const casos: [caso: string, trilhas: Trilha[], novas: string][] = [
    ['one caption over two of three pieces', [trilha('video', pedacos, [ouvida(1.2, 2.8)])], 'SETE OITO'],
    [
      'of an SRT',
      [trilha('video', pedacos, [{ texto: 'Alô', inicio: 4.5, fim: 5.5, origem: 'srt' }])],
      'UM DOIS QUATRO CINCO',
    ],
    [
      'over a film with its sound on another track',
      [trilha('video', [{ mudo: true, grupo: 'g' }], [ouvida(1, 2)]), trilha('audio', [{ grupo: 'g' }])],
      '',
    ],
    ['under a transition', [trilha('video', sobreposto, [ouvida(2, 4)])], 'SEIS SETE OITO'],
    [
      'of another file',
      [trilha('video', pedacos, [{ ...ouvida(0, 6), _ouvidaEm: 'outra' }])],
      'UM DOIS QUATRO CINCO SETE OITO',
    ],
    [
      'of another voice, which is heard at the same time',
      [
        trilha('video', pedacos, [{ ...ouvida(0, 6), _ouvidaEm: 'outra voz' }]),
        trilha('audio', [{ caminho: 'outra voz' }]),
      ],
      '',
    ],
    [
      'of the muted camera beside which this voice was recorded',
      [
        trilha('video', [{ caminho: 'câmera', mudo: true }], [{ ...ouvida(0, 8), _ouvidaEm: 'câmera' }]),
        trilha('audio', [{}]),
      ],
      '',
    ],
    [
      'of a voice note that was muted, in place of which another one speaks',
      [
        trilha('video', [{ caminho: 'foto' }], [{ ...ouvida(0, 8), _ouvidaEm: 'velha' }]),
        trilha('audio', [{ caminho: 'velha', mudo: true }, {}]),
      ],
      'UM DOIS TRÊS QUATRO CINCO SEIS SETE OITO',
    ],
    [
      'of one of two microphones, which is muted now',
      [
        trilha(
          'video',
          [{ caminho: 'foto' }],
          [
            {
              ...ouvida(0, 8),
              texto: 'UM',
              _ouvidaEm: 'velha',
              palavras: [{ texto: 'UM', de: 0.2, ate: 1 }],
            },
          ],
        ),
        trilha('audio', [{ caminho: 'velha', mudo: true }, {}]),
      ],
      '',
    ],
    [
      'a title',
      [trilha('video', pedacos, [{ texto: 'Título', inicio: 0, fim: 6 }])],
      'UM DOIS QUATRO CINCO SETE OITO',
    ],
  ];
  for (const [caso, trilhas, novas] of casos) {
    const cartelas = legendasQueFaltam({ trilhas }, FALAS).novas;
    assert.equal(cartelas.map(({ texto }) => texto).join(' '), novas, caso);
  }
});

test('captions that nothing takes back to their words are made anew', () => {
  // `aos` is the second of the file at which the word was heard, `inicio` its place in the film.
  // Cases set them apart to imitate captions that a cut has moved.
  const dita = (texto: string, inicio: number, aos: number) => ({
    texto,
    inicio,
    fim: inicio + 1,
    _ouvidaEm: 'voz',
    _ouvidaAos: aos,
    palavras: [{ texto, de: 0, ate: 1, ouvida: texto.toLowerCase() }],
  });
  // "quatro cinco" was deleted in the studio.
  const clipes = [{ saida: 2 }, { inicio: 2, entrada: 6, saida: 8 }];
  const antes = [dita('UM', 0, 0), dita('DOIS', 1, 1)];
  const deOutra = { ...dita('ALÔ', 2, 0), _ouvidaEm: 'outra' };
  // Times are seconds of the file, not of the film: 6 to 7 rewrites "sete", and the entry without
  // a text drops "oito".
  const escritas = [
    { inicio: 6, fim: 7, texto: 'dezessete' },
    { inicio: 7, fim: 8 },
  ];
  // In the third case the two captions claim seconds 6 and 7 of the file, where "sete oito" is
  // said, so they go and the right words come. In the last, captions reach only to second 2 of a
  // clip that now plays 4, so the words behind them are added and nothing goes.
  const casos: [caso: string, filme: Parameters<typeof legendasQueFaltam>[0], novas: string, saem: string][] =
    [
      [
        'of a take of which nothing is left',
        { trilhas: [trilha('video', clipes, [...antes, deOutra])] },
        'SETE OITO',
        'ALÔ',
      ],
      [
        'with a corrected word, and one that somebody has deleted',
        { trilhas: [trilha('video', clipes, [...antes, deOutra])], _escritas: { voz: escritas } },
        'DEZESSETE',
        'ALÔ',
      ],
      [
        'that a later cut has taken along with the film under them',
        { trilhas: [trilha('video', clipes, [...antes, dita('QUATRO', 2, 6), dita('CINCO', 3, 7)])] },
        'SETE OITO',
        'QUATRO CINCO',
      ],
      [
        'of words that the clip has played only since it was drawn out',
        { trilhas: [trilha('video', [{ saida: 4 }], [...antes])] },
        'TRÊS QUATRO',
        '',
      ],
    ];
  for (const [caso, filme, novas, saem] of casos) {
    // The captions to be replaced are the keys of `saem`, so both lists can be compared as text.
    const feitas = legendasQueFaltam(filme, FALAS);
    const textos = [feitas.novas, [...feitas.saem.keys()]].map((uns) =>
      uns.map(({ texto }) => texto).join(' '),
    );
    assert.deepEqual(textos, [novas, saem], caso);
  }
});
