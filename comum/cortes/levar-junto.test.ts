/*
 * Checks that an edit of one track takes along what belongs to its clips on the others: linked
 * sounds, captions, narrations, pictures and titles. Most tests build a small project with
 * `normalizar`, change clips in place inside `levandoJunto` or `mudarDuracoes`, and compare where
 * the rest stands. Several make more than one edit on the same tracks, because a place that is
 * lost in one edit shows only when the next one takes it back. The last test calls `esperarVez` on
 * a shot and a voice that are already pasted.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { arredondar } from '../numeros.ts';
import { type Clipe, criarNormalizador, normalizarTexto } from '../projeto.ts';
import { levandoJunto } from './levar-junto.ts';
import { esperarVez } from './revezar-vozes.ts';
import { mudarDuracoes } from './seguintes.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

/** What an edit changes in the first clip of the track, and in the second. */
type Mudanca = [primeiro: Partial<Clipe>, segundo?: Partial<Clipe>];

/**
 * Goes by position, so an empty object leaves the first clip alone when only the second is to
 * change. It moves nothing else: what follows is up to the function inside which it runs.
 */
function mudar(clipes: readonly Clipe[], mudanca: Mudanca): void {
  for (const [i, campos] of mudanca.entries()) Object.assign(clipes[i]!, campos);
}

/** "2-5@1 g" plays seconds 2 to 5 of the file from second 1 on, in group g. */
function clipeDe(escrito: string) {
  const [tempos = '', grupo] = escrito.split(' ');
  // Without "@" the start is 0, so "0-10" plays from the beginning of the timeline.
  const [entrada = 0, saida = 0, inicio = 0] = tempos.split(/[-@]/).map(Number);
  // The file is longer than any part played here, so an edge can be pulled out as well as in.
  // Films and sounds share one path unless a test replaces it, which makes them picture and sound
  // of the same recording.
  return { caminho: 'fala.mp4', _duracaoArquivo: 20, entrada, saida, inicio, ...(grupo && { grupo }) };
}

test('what is linked to a clip keeps to the part that it plays with', () => {
  // `editada` is the index of the track that is changed, 0 for the films and 1 for the sounds.
  // `depois` lists both tracks in that order.
  type Caso = [filmes: string, sons: string, editada: 0 | 1, mudanca: Mudanca, depois: string[]];
  // In the last two cases the first film is slowed to half and lasts 8 seconds instead of 4. The
  // sound from 4 to 8, which has no film over it, must then start at 8 and still take 4 seconds,
  // so the next film and its sound start at 12.
  const casos: Caso[] = [
    // A sound under three films loses its start, or its end.
    ['0-3@0 g, 3-6@3 g, 6-12@6 g', '0-12@0 g', 1, [{ entrada: 4 }], ['4-6@0, 6-12@2', '4-12@0']],
    ['0-3@0 g, 3-6@3 g, 6-12@6 g', '0-12@0 g', 1, [{ saida: 5 }], ['0-3@0, 3-5@3', '0-5@0']],
    // Of two films that share a group, only the second is heard with the sound.
    [
      '0-0.3@0 g, 1-3@0.3 g',
      '1-3@0.3 g',
      0,
      [{ saida: 0.2 }, { inicio: 0.2 }],
      ['0-0.2@0, 1-3@0.2', '1-3@0.2'],
    ],
    // The blade leaves the second half of a sound linked to nothing, or to no film.
    ['0-8@0 g', '0-3@0 g, 3-6@3, 6-8@6 h', 0, [{ inicio: 5 }], ['0-8@5', '0-3@5, 3-6@8, 6-8@11']],
    ['0-8@0 g', '0-3@0 g, 3-8@3', 1, [{}, { saida: 6 }], ['0-3@0, 3-6@3', '0-3@0, 3-6@3']],
    // Between the films lies one that is linked to nothing.
    [
      '0-3@0 g, 0-2@3, 3-6@5 h',
      '0-3@0 g, 3-6@5 h',
      1,
      [{ saida: 2 }, { inicio: 4 }],
      ['0-2@0, 0-2@2, 3-6@4', '0-2@0, 3-6@4'],
    ],
    // At the start of the timeline, a sound that began a moment before its film loses that moment.
    ['2-6@1 g', '1.96-6@0.96 g', 0, [{ inicio: 0 }], ['2-6@0', '2-6@0']],
    // What is said over black, in a sound of its own or not, is neither slowed down nor talked over.
    ...['0-12@0 g', '0-4@0 g, 4-8@4, 8-12@8 h'].map(
      (sons): Caso => [
        '0-4@0 g, 8-12@8 h',
        sons,
        0,
        [{ velocidade: 0.5 }, { inicio: 12 }],
        ['0-4@0, 8-12@12', '0-4@0, 4-8@8, 8-12@12'],
      ],
    ),
  ];
  for (const [filmes, sons, editada, mudanca, depois] of casos) {
    const { trilhas } = normalizar({
      trilhas: [
        { clipes: filmes.split(', ').map((filme) => ({ ...clipeDe(filme), mudo: true })) },
        { tipo: 'audio', clipes: sons.split(', ').map(clipeDe) },
      ],
    });
    const trilha = trilhas[editada]!;
    // The edit is handed over as a function, so that everything still stands in its old place when
    // `levandoJunto` is called.
    levandoJunto({ trilhas }, trilha, () => mudar(trilha.clipes, mudanca));
    // Speed is not written out: a film at half speed still reads 0-4@0, and its new length shows
    // only in where the others start.
    const escritos = trilhas.map(({ clipes }) =>
      clipes.map(({ entrada, saida, inicio }) => `${entrada}-${saida}@${inicio}`).join(', '),
    );
    assert.deepEqual(escritos, depois, `${filmes} / ${sons}`);
  }
});

test('a caption stays with the clip that says it, also while another one overlaps it', () => {
  // The steps of a case are edits made one after another on the same tracks, and only the result
  // of the last is compared. GOIABA is said in the first clip and INGÁ in the second, so their
  // caption has to divide when the clips come apart: with the second clip at 20 instead of 6, INGÁ
  // goes from 7 to 21.
  const casos: [caso: string, passos: Mudanca[], depois: string[]][] = [
    [
      'a transition is put and removed',
      [5.5, 6].map((inicio) => [{}, { inicio }]),
      ['DAMASCO FIGO 3-5', 'GOIABA INGÁ 5-8'],
    ],
    [
      'the first clip is slowed down, and only then the next one makes room',
      [[{ velocidade: 0.5 }], [{}, { inicio: 12 }]],
      ['DAMASCO FIGO 6-10', 'GOIABA 10-12', 'INGÁ 13-14'],
    ],
    [
      'the clips come apart after a transition',
      [5.7, 20].map((inicio) => [{}, { inicio }]),
      ['DAMASCO FIGO 3-5', 'GOIABA 5-6', 'INGÁ 21-22'],
    ],
    [
      'the clips come apart under a caption',
      [[{}, { inicio: 20 }]],
      ['DAMASCO FIGO 3-5', 'GOIABA 5-6', 'INGÁ 21-22'],
    ],
  ];
  // Words are given in seconds of the film, but kept relative to the start of their caption, and
  // each lasts one second: INGÁ at 7, in a caption from 5, is kept as 2 to 3.
  const legenda = (inicio: number, fim: number, ...palavras: [texto: string, de: number][]) =>
    normalizarTexto({
      texto: palavras.map(([texto]) => texto).join(' '),
      inicio,
      fim,
      _ouvidaEm: 'fala.mp4',
      palavras: palavras.map(([texto, de]) => ({ texto, de: de - inicio, ate: de - inicio + 1 })),
    });
  for (const [caso, passos, depois] of casos) {
    const { trilhas } = normalizar({
      trilhas: [
        { clipes: ['0-6@0', '6-12@6'].map(clipeDe) },
        {
          tipo: 'texto',
          textos: [legenda(3, 5, ['DAMASCO', 3], ['FIGO', 4]), legenda(5, 8, ['GOIABA', 5], ['INGÁ', 7])],
        },
      ],
    });
    const [trilha, textos] = [trilhas[0]!, trilhas[1]!];
    for (const mudanca of passos) levandoJunto({ trilhas }, trilha, () => mudar(trilha.clipes, mudanca));
    assert.deepEqual(
      textos.textos.map(({ texto, inicio, fim }) => `${texto} ${inicio}-${fim}`),
      depois,
      caso,
    );
  }
});

test('a still that a file gives thirty years moves like any other', () => {
  const { trilhas } = normalizar({
    trilhas: [
      { clipes: [{ caminho: 'foto.png', congelar: 1e9 }] },
      { tipo: 'texto', textos: [{ texto: 'oi', inicio: 1, fim: 3 }] },
    ],
  });
  const [trilha, textos] = [trilhas[0]!, trilhas[1]!];
  levandoJunto({ trilhas }, trilha, () => {
    trilha.clipes[0]!.inicio = 2;
  });
  // The title stood 1 second after the start of the photo, and does so again now that the photo
  // starts at 2.
  assert.equal(textos.textos[0]!.inicio, 3);
});

test('a narration in pieces, with an effect between or over them, is as it was when a speed is taken back', () => {
  // At double speed the first shot lasts 3 seconds, so the second starts at 3 instead of 6. In the
  // first case the effect goes from 8 to 5 with it, while the last piece starts at 7.5, where the
  // piece before it ends. In the third case the pieces touch at 4; if they were then taken for
  // one, the second would come back at 6 instead of 7.
  const casos: [pedacos: string[], sino: number, maisRapido: string][] = [
    [['0-4@1', '5-8@5', '8-11@9'], 8, '0-4@0.5, 5-8@4.5, 0-1@5, 8-11@7.5'],
    // The effect is heard over the narration, as over a song.
    [['0-4@1', '4-8@5'], 7, '0-4@0.5, 0-1@4, 4-8@4.5'],
    // Two pieces touch only as long as the film is faster.
    [['0-2@4', '3-7@7'], 11, '0-2@2, 3-7@4, 0-1@8'],
  ];
  for (const [pedacos, sino, maisRapido] of casos) {
    const { trilhas } = normalizar({
      trilhas: [
        { clipes: ['0-6@0', '6-12@6'].map(clipeDe) },
        {
          tipo: 'audio',
          clipes: [
            ...pedacos.map((pedaco) => ({ ...clipeDe(pedaco), caminho: 'voz.mp3' })),
            { ...clipeDe(`0-1@${sino}`), caminho: 'sino.mp3' },
          ],
        },
      ],
    });
    const [filme, sons] = trilhas;
    const escritos = () =>
      sons!.clipes.map(({ entrada, saida, inicio }) => `${entrada}-${saida}@${inicio}`).join(', ');
    const correr = (velocidade: number) =>
      mudarDuracoes({ trilhas }, { trilha: filme!, clipes: filme!.clipes.slice(0, 1) }, (clipe) => {
        clipe.velocidade = velocidade;
      });
    // Speed 1 changes no length, but it is an edit like the others, so `antes` is what the tracks
    // hold after one.
    correr(1);
    const antes = escritos();
    correr(2);
    assert.equal(escritos(), maisRapido);
    correr(1);
    assert.equal(escritos(), antes);
  }
});

test('a sound that begins before its picture does so again once the picture leaves the start of the film', () => {
  const { trilhas } = normalizar({
    trilhas: [
      { clipes: [clipeDe('0-12@0')] },
      { clipes: [{ ...clipeDe('1-3@2 g'), caminho: 'mar.mp4', mudo: true }] },
      { tipo: 'audio', clipes: [{ ...clipeDe('0.7-3@1.7 g'), caminho: 'mar.mp4' }] },
    ],
  });
  const trilha = trilhas[0]!;
  // The sound begins 0.3 seconds before its picture. With the film cut to start at second 2, the
  // picture stands at 0 and the sound loses all of that; at 1.9 the picture stands at 0.1, and the
  // sound has 0.1 back.
  const casos: [entrada: number, som: string][] = [
    [2, '1-3@0'],
    [1.9, '0.9-3@0'],
    [0, '0.7-3@1.7'],
  ];
  for (const [comeco, depois] of casos) {
    mudarDuracoes({ trilhas }, { trilha, clipes: trilha.clipes }, (clipe) => {
      clipe.entrada = comeco;
    });
    const { entrada, saida, inicio } = trilhas[2]!.clipes[0]!;
    assert.equal(`${arredondar(entrada, 3)}-${saida}@${inicio}`, depois);
  }
});

test('a picture that a trim brings under a transition is back over its moment once the trim is taken back', () => {
  const fade = { transicao: 'fade', transicaoDuracao: 0.4 };
  const { trilhas } = normalizar({
    trilhas: [
      { clipes: [{ ...clipeDe('0-6@0'), ...fade }, clipeDe('6-12@5.6')] },
      { clipes: [{ ...clipeDe('0-2@1.2'), caminho: 'mar.mp4' }] },
    ],
  });
  const [filme, porCima] = trilhas;
  const [a, b] = filme!.clipes;
  // At 1.4 the second shot starts at 1, so the picture at 1.2 lies under the transition. If it
  // were given to the second shot there, 0.2 seconds after its start, it would come back at 5.8.
  for (const saida of [1.4, 6])
    levandoJunto({ trilhas }, filme!, () => {
      Object.assign(a!, { saida });
      Object.assign(b!, { inicio: saida - 0.4 });
    });
  assert.equal(porCima!.clipes[0]!.inicio, 1.2);
});

test('a film over a photo is still the film when a trim has left less of it than of the photo', () => {
  const { trilhas } = normalizar({
    trilhas: [
      { clipes: [{ caminho: 'fundo.png', congelar: 6 }] },
      { clipes: [clipeDe('0-6@0')] },
      { clipes: [{ ...clipeDe('0-1@4'), caminho: 'mar.mp4' }] },
    ],
  });
  const [, filme, porCima] = trilhas;
  // At 4.7 the film keeps 1.3 seconds, and no longer plays second 4, over which the picture lies.
  // That moment has to be remembered for the picture to return to 4.
  for (const entrada of [4.7, 0])
    mudarDuracoes({ trilhas }, { trilha: filme!, clipes: filme!.clipes }, (clipe) => {
      clipe.entrada = entrada;
    });
  assert.equal(porCima!.clipes[0]!.inicio, 4);
});

test('a title that the end of a shorter film has pushed forward comes back when the film is pulled back', () => {
  const projeto = normalizar({
    trilhas: [
      { clipes: [clipeDe('0-10')] },
      { tipo: 'texto', textos: [{ texto: 'Obrigado', inicio: 6, fim: 9 }] },
    ],
  });
  // The default runs only if there is no second track. It fails the test, and spares `textos` a
  // check for undefined.
  const [filme, { textos } = assert.fail()] = projeto.trilhas;
  const aparar = (saida: number): number[] => {
    levandoJunto(projeto, filme!, () => mudar(filme!.clipes, [{ saida }]));
    return textos.flatMap(({ inicio, fim }) => [inicio, fim]);
  };
  // The trims follow one another on the same project. At 6.5 only half a second of the title would
  // be left from 6 on, so it moves forward to 4.5; at 7.3 it is back at 6, and at 10 it has its
  // full length again.
  assert.deepEqual(
    [8, 6.5, 7.3, 10].map((saida) => aparar(saida)),
    [
      [6, 8],
      [4.5, 6.5],
      [6, 7.3],
      [6, 9],
    ],
  );
});

test('the last two titles of a film that ends earlier keep their order, and share what is left of it', () => {
  const textos = [
    { texto: 'Um', inicio: 4, fim: 6.5 },
    { texto: 'Dois', inicio: 6.5, fim: 10 },
  ];
  const projeto = normalizar({ trilhas: [{ clipes: [clipeDe('0-10')] }, { tipo: 'texto', textos }] });
  const [filme, titulos] = projeto.trilhas;
  levandoJunto(projeto, filme!, () => mudar(filme!.clipes, [{ saida: 7 }]));
  // From 4 to the new end at 7 there are 3 seconds, 1.5 for each title. If Um kept its end at 6.5,
  // Dois would have only half a second.
  assert.deepEqual(
    titulos!.textos.flatMap(({ inicio, fim }) => [inicio, fim]),
    [4, 5.5, 5.5, 7],
  );
});

test('a voice that is pasted with its shot waits for the last one, but not where the shot hides another', () => {
  for (const [inicio, espera] of [
    [6, 6.5],
    [3, 3],
    [0, 0],
  ] as const) {
    // The voice of the second shot goes on until 6.5, half a second longer than the shot. One
    // pasted at 6 has to wait for that, while at 3 or 0 the pasted shot lies over another, and its
    // voice stays with it.
    const { trilhas } = normalizar({
      trilhas: [
        { clipes: ['0-3@0', '0-3@3', `0-3@${inicio}`].map((plano) => ({ ...clipeDe(plano), mudo: true })) },
        {
          tipo: 'audio',
          clipes: ['0-3@0', '0-3.5@3', `0-3@${inicio}`].map((voz, i) => ({
            ...clipeDe(voz),
            caminho: `voz${i}.m4a`,
          })),
        },
      ],
    });
    const [filme, vozes] = trilhas;
    // At 3 and at 0 two shots share a start, and the pasted one is the later of them in the track.
    const plano = filme!.clipes.findLast((clipe) => clipe.inicio === inicio)!;
    const voz = vozes!.clipes.find(({ caminho }) => caminho === 'voz2.m4a')!;
    esperarVez({ trilhas }, [
      { trilha: filme!, clipe: plano },
      { trilha: vozes!, clipe: voz },
    ]);
    assert.equal(voz.inicio, espera);
  }
});
