/*
 * Pins down what the shared project code makes of raw data: repaired ranges, defaults, tracks
 * built from version 1, clip lengths and the kind of each field. Most tests run a table of raw
 * values and expected results through normalizarClipe, normalizarTexto, duracaoClipe or the whole
 * normaliser. One normaliser serves them all, and its id maker draws on a shared counter, so tests
 * look at the prefix of a new id and not at its number. One test breaks a full project in one
 * place at a time; the helpers at the end find the places, write the wrong value and compare the
 * kinds.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { COR_PADRAO } from './cor.ts';
import { inteira } from './legendas.ts';
import {
  criarNormalizador,
  duracaoClipe,
  normalizarClipe,
  normalizarTexto,
  tempoParado,
  versaoFutura,
} from './projeto.ts';

let feitos = 0;
const { normalizar, novaTrilha } = criarNormalizador((prefixo) => `${prefixo}-novo${++feitos}`);

test('a clip value out of range is repaired, and 0 is kept only where it means something', () => {
  // A speed of -1 is raised to the limit 0.25, but 0 is no speed at all and takes the default 1.
  // For volume and opacity 0 is a real value and stays. An empty saida isn't null and ends up 0.1
  // after the start, while the unreadable 'fim' becomes null.
  const casos: [string, unknown, unknown][] = [
    ['velocidade', -1, 0.25],
    ['velocidade', 10, 4],
    ['velocidade', 0, 1],
    ['velocidade', '2', 2],
    ['volume', 5, 2],
    ['volume', 0, 0],
    ['volume', null, 1],
    ['volume', '', 1],
    ['volume', 'abc', 1],
    ['opacidade', 0, 0],
    ['opacidade', 'abc', 1],
    ['esticarX', 0, 1],
    ['esticarY', 0.01, 0.1],
    ['transicaoDuracao', 0, 0.4],
    ['transicaoDuracao', 0.05, 0.1],
    ['limparIA', 'x', 0],
    ['congelar', -2, 0],
    ['congelar', 900, 900],
    ['inicio', -1, 0],
    ['girar', 45, 0],
    ['girar', '90', 90],
    ['saida', null, null],
    ['saida', '', 0.1],
    ['saida', 'fim', null],
    ['vinheta', 7, 7],
    ['recorte', 'sim', null],
    ['chroma', 5, null],
  ];
  for (const [campo, valor, esperado] of casos)
    assert.equal(normalizarClipe({ [campo]: valor })[campo], esperado, `${campo}=${JSON.stringify(valor)}`);
  // An out point before the in point moves to 0.1 past it: 3 + 0.1 = 3.1.
  assert.equal(normalizarClipe({ entrada: 3, saida: 2 }).saida, 3.1);
});

test('loose colour fields of old clips move into the colour record, which wins over them', () => {
  const solta = normalizarClipe({ brilho: 0.1, temperatura: null });
  // The null temperatura says nothing, so the default stands there and only brilho differs.
  assert.deepEqual(solta.cor, { ...COR_PADRAO, brilho: 0.1 });
  assert.equal('brilho' in solta, false);

  const mista = normalizarClipe({
    contraste: 1.3,
    saturacao: 2,
    cor: { saturacao: 0.5, lutForca: 7, sombras: { r: 0.2 }, meu: 1 },
  });
  // saturacao stands in both places, and the record's 0.5 wins over the loose 2. contraste is only
  // loose, so it moves in. lutForca comes down from 7 to its limit 1, and the foreign field meu
  // stays.
  assert.deepEqual(mista.cor, {
    ...COR_PADRAO,
    contraste: 1.3,
    saturacao: 0.5,
    lutForca: 1,
    sombras: { r: 0.2 },
    meu: 1,
  });
  assert.equal(normalizarClipe({ cor: { lutForca: 0 } }).cor?.lutForca, 0);
  // Without a loose field or a record, cor stays null and isn't filled with defaults.
  assert.equal(normalizarClipe({}).cor, null);
});

test('keyframes of a saved film learn its frame, and where they stand still their ready move stays without effect', () => {
  const parada = [{ t: 0, x: 0.2 }];
  // The ready move gives way only in the first two rows, where the frame is absent or lacks its
  // encaixe and a single key sets a position. A complete frame, a second key that brings x from
  // 0.2 back to 0, or a key that sets nothing but opacity leaves 'aproximar' in force.
  const casos: [clipe: object, movimento: string][] = [
    [{ chaves: parada }, 'nenhum'],
    [{ chaves: parada, _quadroDasChaves: { proporcao: 1 } }, 'nenhum'],
    [{ chaves: parada, _quadroDasChaves: { proporcao: 1, encaixe: 'cortar' } }, 'aproximar'],
    [{ chaves: [...parada, { t: 1 }] }, 'aproximar'],
    [{ chaves: [{ t: 0, opacidade: 0.5 }] }, 'aproximar'],
  ];
  const clipes = casos.map(([clipe]) => ({ ...clipe, movimento: 'aproximar' }));
  // The film supplies what the saved keys lack: its format 1:1 gives proporcao 1, and its encaixe
  // is copied.
  const lidos = normalizar({ formato: '1:1', encaixe: 'cortar', trilhas: [{ clipes }] }).trilhas[0]!.clipes;
  assert.deepEqual(
    lidos.map(({ movimento }) => movimento),
    casos.map(([, movimento]) => movimento),
  );
  const quadro = { proporcao: 1, encaixe: 'cortar' };
  // A clip that had no frame at all is also marked presas; one that had its proporcao just gains
  // the missing encaixe.
  assert.deepEqual(lidos[0]?._quadroDasChaves, { ...quadro, presas: true });
  assert.deepEqual(lidos[1]?._quadroDasChaves, quadro);
});

test('a card always lasts long enough to be read', () => {
  // An absent end is the default 2.5. For a card that begins at 10 this lies before the start, so
  // the end becomes 10.3, the shortest that is allowed. An end of 0 or 'x' gives two seconds
  // instead, 10 + 2 = 12. With ritmo 'rajada' a card of 0.1 seconds may stand.
  const casos: [object, number][] = [
    [{}, 2.5],
    [{ inicio: 10 }, 10.3],
    [{ inicio: 10, fim: 0 }, 12],
    [{ inicio: 10, fim: 'x' }, 12],
    [{ inicio: 1, fim: 1.1 }, 1.3],
    [{ inicio: 1, fim: 1.1, ritmo: 'rajada' }, 1.1],
  ];
  for (const [bruta, fim] of casos) assert.equal(normalizarTexto(bruta).fim, fim, JSON.stringify(bruta));
});

test('word times counted from the file are told apart from those of the card, and shifted', () => {
  // The first word falls out because its text is blank, the third because it lasts no time. Of the
  // others the text is trimmed, the written '1.2' becomes a number and the foreign nota is lost.
  const cartela = (ultima: number) =>
    normalizarTexto({
      fim: 2,
      palavras: [
        { texto: ' ', de: 0, ate: 1 },
        { texto: ' oi ', de: 0.8, ate: '1.2', nota: 'x' },
        { texto: 'não', de: 1, ate: 1 },
        { texto: 'gente', de: 1.2004, ate: ultima },
      ],
    }).palavras;
  // The card ends at 2 and its last word at 2.7. So small an overrun leaves the times as they are.
  assert.deepEqual(cartela(2.7), [
    { texto: 'oi', de: 0.8, ate: 1.2 },
    { texto: 'gente', de: 1.2004, ate: 2.7 },
  ]);
  // An overrun of a full second marks them as times of the file. All move back by the first word's
  // 0.8: 3 becomes 2.2, and 1.2004 becomes 0.4 after rounding.
  assert.deepEqual(cartela(3), [
    { texto: 'oi', de: 0, ate: 0.4 },
    { texto: 'gente', de: 0.4, ate: 2.2 },
  ]);
  // Each row holds the card's end, the times of its one word and the start expected after reading.
  // In the first three rows the word begins after 0 and ends well past the card, so its start
  // moves to 0.
  const casos: [dura: number, de: number, ate: number, lida: number, campos?: object][] = [
    [2, 12.3, 14.3, 0],
    [1, 12.3, 14.3, 0],
    [1.5, 0.5, 3, 0],
    // A trim that was saved has left words on both sides, or a pause before the first; so has another card.
    [1, -1, 2, -1],
    [1.5, 0.4, 3, 0.4, { _aparada: true }],
    [1.5, 0.4, 3, 0.4, { fimOriginal: 3 }],
  ];
  // The card begins at the default 0, so its end is also its length.
  for (const [fim, de, ate, lida, campos] of casos) {
    const lido = normalizarTexto({ fim, palavras: [{ texto: 'oi', de, ate }], ...campos });
    assert.equal(lido.palavras?.[0]?.de, lida);
  }
  // An empty list, a text, null and a word that ends before it begins all come to null, so a card
  // without timed words is written in one way.
  for (const palavras of [[], 'oi', null, [{ texto: 'oi', de: 2, ate: 1 }]])
    assert.equal(normalizarTexto({ palavras }).palavras, null);
});

test('a card of an earlier version still knows what it gave up at both edges', () => {
  const palavras = [{ texto: 'oi', de: -0.2, ate: 0.3 }];
  // Each card stands from 1 to 2.5 now, and the pair is the span it had in full. An _fimCedido of
  // 2.5 matches the present end, so fimOriginal 3 still holds; 2 doesn't match, so the end stays
  // 2.5. A word at -0.2 tells of 0.2 seconds given up at the front, 1 - 0.2 = 0.8, unless _aparada
  // is set.
  const casos: [antes: object, toda: [inicio: number, fim: number]][] = [
    [{ fimOriginal: 3, _fimCedido: 2.5 }, [1, 3]],
    [{ fimOriginal: 3 }, [1, 3]],
    // Its end was set since.
    [{ fimOriginal: 3, _fimCedido: 2 }, [1, 2.5]],
    [{ palavras }, [0.8, 2.5]],
    [{ palavras, _aparada: true }, [1, 2.5]],
  ];
  for (const [antes, toda] of casos) {
    const lida = normalizarTexto({ inicio: 1, fim: 2.5, ...antes });
    // This comparison needs inteira to answer exactly two fields, inicio before fim.
    assert.deepEqual(Object.values(inteira(lida)), toda);
    // The reading uses the old field up; it doesn't stay on the card.
    assert.equal(lida._fimCedido, undefined);
  }
});

test('an empty project gets one video track, and a short one its defaults', () => {
  const { trilhas, resolucao, codec, fps } = normalizar();
  assert.deepEqual([resolucao, codec, fps, trilhas.length], ['4k', 'h265', 30, 1]);
  const [trilha] = trilhas;
  assert.deepEqual([trilha?.nome, trilha?.altura, trilha?.cor], ['Vídeo 1', 64, '#6aa9e0']);
  // Only the prefix is fixed, as the number depends on how many ids earlier tests have drawn.
  assert.match(trilha?.id ?? '', /^v-novo/);
  assert.equal(normalizar({ fps: '25' }).fps, 25);
  assert.equal(normalizar({ fps: 29.97 }).fps, 30);
});

test('tracks get names, colours and heights by their place, and their clips in time order', () => {
  const { trilhas } = normalizar({
    trilhas: [
      {
        tipo: 'video',
        volume: 0,
        altura: 30,
        clipes: [{ inicio: 5 }, { inicio: 2, n: 1 }, { inicio: 2, n: 2 }],
      },
      { tipo: 'audio', cor: '', opacidade: 'x', volume: 3 },
      { tipo: 'texto', id: 'meu', nome: 'Legendas', altura: 200 },
      { tipo: 'constructor', cor: null },
    ],
  });
  // Names count the place in the whole list, so the second track is 'Áudio 2' though it is the
  // first of its kind. An empty or null colour takes that of its place, but an absent one takes
  // the default, as the third track shows. The unknown kind 'constructor' is named and sized as
  // video, which a careless lookup in a table would miss, since every object inherits that name.
  assert.deepEqual(
    trilhas.map(({ id, nome, cor, altura, volume }) => [id.charAt(0), nome, cor, altura, volume]),
    [
      ['v', 'Vídeo 1', '#6aa9e0', 100, 0],
      ['a', 'Áudio 2', '#a98bd6', 84, 2],
      ['m', 'Legendas', '#6aa9e0', 200, 1],
      ['c', 'Vídeo 4', '#f2c94c', 100, 1],
    ],
  );
  // The two clips at 2 must keep the order in which they came, n 1 before n 2, so the sort has to
  // be stable.
  assert.deepEqual(
    trilhas[0]?.clipes.map(({ inicio, n }) => [inicio, n]),
    [
      [2, 1],
      [2, 2],
      [5, undefined],
    ],
  );
});

test('tracks that share an id are told apart, the same way at each reading', () => {
  const lidos = normalizar({ trilhas: [{ id: 'v1' }, { id: 'v1' }, { id: 'a' }, { id: 'v1' }] });
  // The second round reads the first result again: ids that are already distinct must not change,
  // or whatever refers to a track by its id would lose it.
  for (const { trilhas } of [lidos, normalizar(lidos)])
    assert.deepEqual(
      trilhas.map(({ id }) => id),
      ['v1', 'v1-2', 'a', 'v1-3'],
    );
});

test('a new track counts those of its own kind and takes the next colour', () => {
  const projeto = normalizar({ trilhas: [{}, { tipo: 'video' }, { tipo: 'audio' }] });
  const { nome, cor, altura, clipes } = novaTrilha(projeto, 'audio');
  // The name counts only the audio tracks, of which there is one, while the colour goes by the
  // place in the whole list, here the fourth.
  assert.deepEqual([nome, cor, altura, clipes], ['Áudio 2', '#f2c94c', 84, []]);
  // A track without a kind counts as video, so there are two already, and a new one without a kind
  // is video as well.
  assert.equal(novaTrilha(projeto).nome, 'Vídeo 3');
  assert.equal(novaTrilha(projeto, 'texto', 'Letreiros').nome, 'Letreiros');
  // novaTrilha only builds the track; adding it to the project is up to the caller.
  assert.equal(projeto.trilhas.length, 3);
});

test('a sequence of version 1 becomes tracks, each transition pulling the next clip earlier', () => {
  const { trilhas, ...projeto } = normalizar(
    {
      versao: 1,
      clipes: [
        { caminho: 'a.mp4', saida: 4, transicao: 'fade', transicaoDuracao: 0.5 },
        { caminho: 'b.mp4', transicao: 'corte' },
        { caminho: 'c.mp4', entrada: 1, saida: 3, velocidade: 2 },
      ],
      textos: [{ texto: 'fim', inicio: 5 }, { texto: 'começo' }],
      audio: { musica: 'm.mp3', envelope: '0:1,4:0', voz: 'v.wav', volumeVoz: 0, ducking: true },
      meu: 1,
    },
    { duracaoDe: (caminho) => (caminho === 'b.mp4' ? 3 : null) },
  );
  // Each source gets its own track, coloured by its place. Music without a written volume gets
  // 0.7, while the 0 written for the voice is kept.
  assert.deepEqual(
    trilhas.map(({ tipo, nome, cor, altura, volume, envelope }) => [
      tipo,
      nome,
      cor,
      altura,
      volume,
      envelope,
    ]),
    [
      ['video', 'Vídeo 1', '#6aa9e0', 64, 1, undefined],
      ['texto', 'Texto', '#a98bd6', 34, 1, undefined],
      ['audio', 'Música', '#66d96b', 52, 0.7, '0:1,4:0'],
      ['audio', 'Voz', '#f2c94c', 52, 0, undefined],
    ],
  );
  const [video, texto, musica, voz] = trilhas;
  // The first clip lasts 4 seconds, and its fade of 0.5 pulls the second to 3.5. That one has no
  // saida and takes the 3 seconds that duracaoDe tells; its plain cut then puts the third at 3.5 +
  // 3 = 6.5.
  assert.deepEqual(
    video?.clipes.map(({ inicio, saida }) => [inicio, saida]),
    [
      [0, 4],
      [3.5, 3],
      [6.5, 3],
    ],
  );
  // The cards keep the order of the source, although the first one begins later.
  assert.deepEqual(
    texto?.textos.map((cartela) => cartela.texto),
    ['fim', 'começo'],
  );
  assert.deepEqual([musica?.clipes[0]?.caminho, musica?.clipes[0]?.fadeAudioSaida], ['m.mp3', 1.5]);
  assert.deepEqual([voz?.clipes[0]?.caminho, voz?.clipes[0]?.fadeAudioSaida], ['v.wav', 0]);
  // The result counts as version 2. The loose lists are gone because the tracks hold them now, and
  // a foreign field survives.
  assert.deepEqual(
    [projeto.versao, projeto.meu, 'clipes' in projeto, 'textos' in projeto],
    [2, 1, false, false],
  );
  assert.equal(projeto.audio.musica, 'm.mp3');
});

test('a clip of version 1 without an end is refused by name, unless it is a still', () => {
  // No duracaoDe is given, so nothing can tell how long the clip is, and the start of the next one
  // couldn't be reckoned.
  assert.throws(() => normalizar({ clipes: [{ caminho: 'a.mp4' }] }), {
    message:
      'clipe "a.mp4" sem `saida` e sem como medir a duração — passe --cortes=entrada:saida ou grave `saida` no projeto',
  });
  const { trilhas } = normalizar({
    clipes: [{ caminho: 'a.mp4', congelar: 2 }, { caminho: 'foto.JPG' }, { caminho: 'b.mp4', saida: 1 }],
  });
  // The freeze lasts 2 seconds and the photo the 4 of SEGUNDOS_DE_FOTO, so the third clip begins
  // at 2 + 4 = 6. The ending of the photo counts in capitals, too.
  assert.deepEqual(
    trilhas[0]?.clipes.map(({ inicio }) => inicio),
    [0, 2, 6],
  );
});

test('a clip lasts as long as its cut, speed, ramp or freeze say', () => {
  // The columns are clip, measured file length and timeline seconds. A freeze ignores speed and
  // may be shorter than 0.1. An in point of 12 in a file of 10 leaves only the minimum, and an out
  // point of 30 is cut to the file: 10 - 4 = 6. A length of 0 or null is no measurement, so the
  // out point counts. A ramp held at 0.5 replaces the speed, 6 / 0.5 = 12; one that stays at 1
  // isn't active, and speed 2 gives 3.
  const casos: [object, number | undefined, number][] = [
    [{ congelar: 2, velocidade: 4 }, 10, 2],
    [{ congelar: 0.04 }, 10, 0.04],
    [{ velocidade: 2 }, 10, 5],
    [{ entrada: 12 }, 10, 0.1],
    [{ saida: 30, entrada: 4 }, 10, 6],
    [{ saida: 6, velocidade: 0 }, undefined, 6],
    [{ _duracaoArquivo: 8 }, undefined, 8],
    [{ _duracaoArquivo: null, saida: 7 }, 0, 7],
    [{}, undefined, 0.1],
    [{ envelopeVelocidade: '0:1,3:0.5' }, undefined, 0.1],
    [{ saida: 6, envelopeVelocidade: '0:0.5,6:0.5', velocidade: 2 }, undefined, 12],
    [{ saida: 6, envelopeVelocidade: '0:1,6:1', velocidade: 2 }, undefined, 3],
  ];
  for (const [clipe, arquivo, esperado] of casos)
    assert.equal(
      duracaoClipe(normalizarClipe({ caminho: 'a.mp4', ...clipe }), arquivo),
      esperado,
      JSON.stringify(clipe),
    );
});

test('a photo is a still whatever its clip says', () => {
  // Without any times a photo gets 4 seconds. A freeze goes before the out point, and without one
  // the cut counts, 7 - 1 = 6, with speed and ramp ignored.
  const casos: [object, number][] = [
    [{}, 4],
    [{ congelar: 2, saida: 9 }, 2],
    [{ entrada: 1, saida: 7, velocidade: 2, envelopeVelocidade: '0:1,6:2' }, 6],
  ];
  for (const [dados, esperado] of casos) {
    const clipe = normalizarClipe({ caminho: '/fotos/Praia.HEIC', ...dados });
    // What every probe answers for a photo.
    assert.equal(duracaoClipe(clipe, 0), esperado);
    // Both functions must agree: duracaoClipe asks tempoParado first and never reaches the file
    // length of 0.
    assert.equal(tempoParado(clipe), esperado);
  }
  // A gif may move, so it is no still, and 0 says so even where an out point is set.
  assert.equal(tempoParado(normalizarClipe({ caminho: 'gato.gif', saida: 3 })), 0);
});

test('only a higher number is a version of the future', () => {
  const casos: [unknown, number][] = [
    [3, 3],
    ['4', 4],
    [2, 0],
    ['x', 0],
    [undefined, 0],
  ];
  for (const [versao, esperada] of casos) assert.equal(versaoFutura({ versao }), esperada);
  assert.equal(versaoFutura(null), 0);
  // The higher number must survive the reading, or the film would pass for one of version 2 from
  // then on.
  assert.equal(normalizar({ versao: 3 }).versao, 3);
});

test('a record in the place of a text is no text', () => {
  // Turning this record into text throws a TypeError, since its own toString is a number and can't
  // be called.
  const hostil = JSON.parse('{"toString": 1}');
  const { trilhas } = normalizar({ trilhas: [{ tipo: hostil, clipes: [{ chroma: { cor: hostil } }] }] });
  assert.equal(trilhas[0]?.clipes[0]?.chroma?.cor, '#00FF00');
  // The clip goes in raw here, so duracaoClipe itself has to cope with a caminho that is no text.
  assert.equal(duracaoClipe({ caminho: hostil, saida: 3 }), 3);
  // The record must not turn into "[object Object]", which would pass as a word.
  assert.equal(normalizarTexto({ palavras: [{ texto: { a: 1 }, de: 0, ate: 1 }] }).palavras, null);
});

test('whatever one field holds, all fields of the project are of the kind that their type says', () => {
  const chave = { t: 0, escala: 1, x: 0, y: 0, rotacao: 0, opacidade: 1 };
  // Fields that have no default must be filled in here, or lugaresDe finds no place to break for
  // them. A new optional field belongs here, too.
  const cheio = normalizar({
    trilhas: [
      {
        id: 'v1',
        nome: 'Vídeo',
        envelope: '0:1',
        mostrarEnvelope: true,
        pan: 0.5,
        clipes: [
          {
            caminho: 'a.mp4',
            saida: 2,
            id: 'c1',
            _id: 'c1',
            grupo: 'g',
            _duracaoArquivo: 4,
            cor: {},
            recorte: {},
            chroma: {},
            audio: {},
            chaves: [chave],
            textoCortado: [1, 0],
            rosto: { chaves: [{ t: 0, x: 0.5, y: 0.5 }] },
            _crossfadeAuto: true,
            _porFechar: { encurtou: 1, fim: 2, seguinte: 3 },
            _naPausa: { entrada: { agora: 1, antes: 2 } },
          },
        ],
        textos: [
          {
            texto: 'oi',
            palavras: [{ texto: 'oi', de: 0, ate: 1 }],
            _ouvidaEm: 'a.mp4',
            _ouvidaAos: 1,
            _aparada: true,
            _cedeu: { inicio: 0, fim: 2, de: 0, ate: 3 },
            _ditas: [{ texto: 'oi', de: 0, ate: 1 }],
          },
        ],
      },
    ],
    neural: 'foto',
    destino: 'tiktok',
    rede: 'tiktok',
    historico: [],
    modelo: false,
    audio: { normalizar: -14 },
  });
  const lugares = lugaresDe(cheio);
  // Without this, a normaliser that dropped nearly everything would leave almost nothing to break,
  // and the loop would pass.
  assert.ok(lugares.length > 150);
  for (const lugar of lugares)
    for (const valor of [null, 7, 'x', [null], { toString: 1 }]) {
      const lido = normalizar(comValor(cheio, lugar, valor));
      // The empty list means that no field changed its kind; otherwise the failure shows the paths
      // of those that did.
      assert.deepEqual(outraEspecie(lido, cheio), [], `${lugar.join('.')}=${JSON.stringify(valor)}`);
    }
});

test('a value that is written as another kind counts, and one that says nothing takes the default', () => {
  const { audio, trilhas } = normalizar({
    audio: { normalizar: '-16' },
    trilhas: [{ pan: 'x', clipes: [{ chaves: [{ escala: '2' }] }], textos: [{ texto: 7 }, { texto: null }] }],
  });
  assert.equal(audio.normalizar, -16);
  // pan has no default, so an unreadable value leaves the field absent.
  assert.equal(trilhas[0]?.pan, undefined);
  assert.deepEqual(trilhas[0]?.clipes[0]?.chaves, [
    { t: 0, escala: 2, x: 0, y: 0, rotacao: 0, opacidade: 1 },
  ]);
  assert.deepEqual(
    trilhas[0]?.textos.map(({ texto }) => texto),
    ['7', ''],
  );
  // A render keeps what it refuses by its name, but a number needs no quotes there either.
  const manterEspecies = true;
  const doRender = normalizar({ nome: 9, trilhas: [{ textos: [{ texto: 2026 }] }] }, { manterEspecies });
  assert.deepEqual([doRender.nome, doRender.trilhas[0]?.textos[0]?.texto], ['9', '2026']);
});

test('entries that are no records are left out, and nothing of the source is changed or shared', () => {
  const chaves = [{ t: 0, escala: 2 }];
  // Something misplaced stands at each level: null as a track, a number as a clip, a text for the
  // cards and a list for the brand.
  const bruto = { trilhas: [null, { clipes: [7, { chaves }], textos: 'não' }], marca: [], meu: { a: [1] } };
  const antes = structuredClone(bruto);
  const projeto = normalizar(bruto);
  assert.equal(projeto.trilhas[0]?.clipes.length, 1);
  assert.equal(projeto.marca.posicao, 'inferior-direita');
  // The result is changed on purpose: had it shared the list of keys with bruto, the comparison
  // below would fail.
  projeto.trilhas[0]?.clipes[0]?.chaves?.pop();
  assert.deepEqual(bruto, antes);
  // The defaults must be new for each call. If results shared them, the logo and the clip added
  // here would turn up in the next project.
  normalizar().marca.arquivo = 'logo.png';
  normalizar().trilhas[0]?.clipes.push(normalizarClipe({}));
  assert.deepEqual([normalizar().marca.arquivo, normalizar().trilhas[0]?.clipes], ['', []]);
});

test('a key that would swap a prototype is left behind, and one that only has a name from there stays', () => {
  // JSON.parse makes "__proto__" an ordinary own key, whereas an object literal would set the
  // prototype with it.
  const projeto = normalizar(
    JSON.parse(
      '{"__proto__": {"mudo": true}, "trilhas": [{"clipes": [{"__proto__": {"id": "x"}, "valueOf": 1}]}]}',
    ),
  );
  // Object.assign writes by plain assignment, so a "__proto__" key still on the clip would swap
  // the copy's prototype and lend it the id 'x'.
  const clipe = Object.assign({}, projeto.trilhas[0]?.clipes[0]);
  assert.deepEqual([clipe.id, clipe.valueOf, Object.getPrototypeOf(clipe)], [undefined, 1, Object.prototype]);
  assert.equal(Object.hasOwn(projeto, '__proto__'), false);
});

/**
 * The steps from the root down to one value, such as trilhas, 0, nome.
 */
type Lugar = readonly (string | number)[];

/** The way to each value in a record, and to each record and list. */
function lugaresDe(valor: unknown, onde: Lugar = []): Lugar[] {
  // Object.entries walks lists as well, with their indices as texts. null has to be ruled out,
  // since its typeof is 'object' too.
  const dentro = typeof valor === 'object' && valor !== null ? Object.entries(valor) : [];
  // The root has an empty path and is left out: it has no owner in which a value could be
  // replaced.
  return [
    ...(onde.length ? [onde] : []),
    ...dentro.flatMap(([campo, um]) => lugaresDe(um, [...onde, campo])),
  ];
}

/**
 * Works on a deep copy, so the project can serve the next case. All steps but the last lead to the
 * owner, which then gets the value under the last one; an empty path would have no such step.
 */
function comValor(projeto: object, lugar: Lugar, valor: unknown): object {
  const copia = structuredClone(projeto);
  const dono = lugar.slice(0, -1).reduce<object>((dentro, campo) => Reflect.get(dentro, campo), copia);
  Reflect.set(dono, lugar.at(-1)!, valor);
  return copia;
}

/** Where `lido` holds another kind of value than `modelo`. What is absent or null there is the default. */
function outraEspecie(lido: unknown, modelo: unknown, onde = ''): string[] {
  if (lido === null || lido === undefined) return [];
  // A list and a record share the typeof 'object', so lists need a check of their own. The search
  // goes no deeper below a difference.
  if (typeof lido !== typeof modelo || Array.isArray(lido) !== Array.isArray(modelo)) return [onde];
  if (typeof modelo !== 'object' || modelo === null) return [];
  // Only the model's fields are compared, so additional ones in lido don't count. A null in the
  // model tells no kind and is skipped.
  return Object.entries(modelo).flatMap(([campo, um]) =>
    um === null ? [] : outraEspecie(Reflect.get(Object(lido), campo), um, `${onde}.${campo}`),
  );
}
