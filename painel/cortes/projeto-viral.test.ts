/*
 * Runs `projetosDosCortes` on hand-made cuts and films and checks the short projects it returns:
 * their names, their clips and the words written over them. Three clocks meet here. Cuts and heard
 * words count seconds of the source file, clips and captions of the open film count seconds of
 * that film, and the result counts from the start of the short. The open film comes in as a
 * `mesa`, with its captions given separately in `legendas`; these, not the text track, decide what
 * is written. Most of the expected values are one clock converted into another.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CorteViral, PalavraFalada } from '../../comum/api.ts';
import { comModelo } from '../../comum/cartelas.ts';
import {
  type Cartela,
  type Clipe,
  type Escrita,
  normalizarClipe,
  normalizarTexto,
  PROJETO_PADRAO,
  type Projeto,
  TRILHA_PADRAO,
  type Trilha,
} from '../../comum/projeto.ts';
import { projetosDosCortes } from './projeto-viral.ts';

/**
 * Two seconds of the file, from 10 to 12. The first word ends exactly where the cut begins and
 * must not be written. The others start at 0.25, 1 and 1.85 of the short.
 */
const CORTE = {
  de: 10,
  ate: 12,
  dur: 2,
  pontos: 50,
  motivos: [],
  texto: '',
  palavras: [
    { texto: 'antes', de: 9.5, ate: 10 },
    { texto: 'olá', de: 10.25, ate: 10.75 },
    { texto: 'é', de: 11, ate: 11.1 },
    { texto: 'já', de: 11.85, ate: 11.95 },
  ],
};

test('the projects are named after the open one, else after the file, in plain letters', () => {
  // Punctuation is dropped and spaces are kept; of a path, the folder and the last extension go
  // first. A name with nothing left after that gives 'cortes', not the file's name. The last case
  // shows the limit of 40 characters.
  const casos: [projeto: string, arquivo: string, base: string][] = [
    ['Aula: ação/1', 'a.mp4', 'Aula ação1'],
    ['', '/v/live (2) v1.0.mp4', 'live 2 v10'],
    ['名称未設定', 'a.mp4', '名称未設定'],
    ['?!', 'a.mp4', 'cortes'],
    ['x'.repeat(50), 'a.mp4', 'x'.repeat(40)],
  ];
  for (const [nome, arquivo, base] of casos) {
    const projetos = projetosDosCortes([CORTE, CORTE], arquivo, 'tiktok', {
      projeto: { ...PROJETO_PADRAO, nome },
      legendas: [],
    });
    // The second of two equal cuts is checked, since the number counts from 1 and has to tell them
    // apart.
    assert.equal(projetos[1]?.nome, `${base}-corte-2`);
  }
});

test('the words of a cut follow one another in capitals, in the chosen look, until the picture ends', () => {
  const fala = normalizarClipe({ caminho: 'a.mp4', saida: 30, _duracaoArquivo: 30 });
  const projeto = { ...PROJETO_PADRAO, fps: 25, trilhas: [{ ...TRILHA_PADRAO, clipes: [fala] }] };
  const mesa = { projeto, legendas: [], estiloLegenda: 'pop', fonteLegenda: 'Anton' };
  const { trilhas, fps, destino } = projetosDosCortes([CORTE], 'a.mp4', 'tiktok', mesa)[0]!;
  const { entrada, saida } = trilhas[0]!.clipes[0]!;
  assert.deepEqual([fps, destino, entrada, saida], [25, 'tiktok', 10, 12]);
  // As they are when the saved project is read again.
  const cartelas = trilhas[1]!.textos.map(normalizarTexto);
  // A caption lasts until the next word begins: 'OLÁ' is said until 0.75 but stands until 1. The
  // last one has no follower and stands until the cut ends at 2, though the word is over at 1.95.
  assert.deepEqual(
    cartelas.map((c) => [c.texto, c.inicio, c.fim, c.palavras?.length, c.animacao, c.fonte, c._ouvidaEm]),
    [
      ['OLÁ', 0.25, 1, 1, 'pop', 'Anton', 'a.mp4'],
      ['É', 1, 1.85, 1, 'pop', 'Anton', 'a.mp4'],
      ['JÁ', 1.85, 2, 1, 'pop', 'Anton', 'a.mp4'],
    ],
  );

  // A film that was opened again has a look of its own, which nobody has chosen since, also where it is that of phrases.
  const legendada = (modelo: string, texto: string): Cartela =>
    comModelo(normalizarTexto({ texto, fim: 1, _ouvidaEm: 'a.mp4', deslocaY: 0.1 }), modelo);
  // No style is given in these calls, so the look has to come from the film's own caption. Its
  // vertical shift is not taken along: the short has 0 where the caption was made with 0.1.
  const animacoes = [legendada('karaoke', 'ANTES'), legendada('legenda', 'Antes de tudo, bom dia.')].map(
    (uma) => {
      const [curto] = projetosDosCortes([CORTE], 'a.mp4', '', { projeto, legendas: [uma] });
      return curto!.trilhas[1]!.textos.map(({ animacao, deslocaY }) => [animacao, deslocaY])[0];
    },
  );
  assert.deepEqual(animacoes, [
    ['karaoke', 0],
    ['nenhuma', 0],
  ]);
});

test('a cut is written as the captions of the open film write it', () => {
  // Times of words inside a caption count from the caption's start. The first begins at 10.25 in
  // the file, so 'já' at 11.85 lies at 1.6.
  const palavras = CORTE.palavras
    .slice(1)
    .map(({ texto, de, ate }) => ({ texto, de: de - 10.25, ate: ate - 10.25 }));
  // The film plays the file from second 10 on. Somebody has corrected the first word and deleted the second.
  const [certa, , ultima] = palavras;
  const legenda = normalizarTexto({
    texto: 'ALÔ JÁ',
    inicio: 5.25,
    fim: 6.9,
    _ouvidaEm: 'a.mp4',
    palavras: [{ ...certa, texto: 'ALÔ' }, ultima],
  });
  // Trims in the studio have left captions here that say the end of the file before, and what this one played earlier.
  const deixadas = [
    { texto: 'OUTRA', _ouvidaEm: 'b.mp4', _ouvidaAos: 10.25 },
    { texto: 'ANTES', _ouvidaEm: 'a.mp4', _ouvidaAos: 9.5 },
  ].map((uma) =>
    normalizarTexto({ ...uma, inicio: 5.25, fim: 6, palavras: [{ ...certa, texto: uma.texto }] }),
  );
  // The film plays second 10 of a.mp4 at its own second 5, so the word from 10.25 belongs to the
  // caption at 5.25. The leftovers stand at that same place, yet name another file or an earlier
  // second.
  const clipes = [
    normalizarClipe({ caminho: 'b.mp4', inicio: 0, entrada: 5, saida: 10 }),
    normalizarClipe({ caminho: 'a.mp4', inicio: 5, entrada: 10, saida: 12 }),
  ];
  const trilhas: Trilha[] = [
    { ...TRILHA_PADRAO, tipo: 'video', clipes },
    { ...TRILHA_PADRAO, tipo: 'texto', textos: [legenda] },
  ];
  const projeto: Projeto = { ...PROJETO_PADRAO, trilhas };
  const escrito = (legendas: Cartela[], corte: CorteViral = CORTE): string => {
    const [curto] = projetosDosCortes([corte], 'a.mp4', '', { projeto, legendas });
    return curto!.trilhas[1]!.textos.map(({ texto }) => texto).join(' ');
  };
  // With the real caption, the correction and the deletion both carry over. With the leftovers
  // alone, nothing is known about these words and they are written as heard.
  assert.deepEqual([escrito([...deixadas, legenda]), escrito(deixadas)], ['ALÔ JÁ', 'OLÁ É JÁ']);
  // The captions of the whole sentence were deleted, and others are left.
  projeto._escritas = { 'a.mp4': [{ inicio: 10.2, fim: 12 }] };
  // `_escritas` keeps which seconds of a file were once captioned. The three words begin between
  // 10.2 and 12, so a missing caption there means that somebody deleted it, not that it was never
  // made.
  assert.equal(escrito([]), '');
  delete projeto._escritas;
  // Since then, other writings were taught for both words. Only the second stands in the caption as it was heard.
  const ensinado = { ola: 'Olá!', ja: 'Jah.' };
  const [antes, ola, e, ja] = CORTE.palavras;
  const depois = [antes!, { ...ola!, texto: ensinado.ola, ouvida: 'olá' }, e!];
  const corte = { ...CORTE, palavras: [...depois, { ...ja!, texto: ensinado.ja, ouvida: 'Já.' }] };
  // 'ALÔ' differs from the heard 'olá', so it is a person's correction and outranks the taught
  // spelling. 'JÁ' equals the heard 'Já.' apart from case and punctuation, so it takes the new
  // 'Jah.', in capitals. The word between them stays deleted.
  assert.equal(escrito([legenda], corte), 'ALÔ JAH.');
});

// Two captions of three words each still stand at 0 and 3, as before the trim. The film now plays
// 10–11 and then 13–16, so the second and third words are gone and the fourth is said at 1, not at
// 3. The `aos` of a word holds its seconds in the file, which lets it be placed by the clips
// instead of by its caption.
test('words that the studio has cut out of a caption are not written, and those behind them are where they are said', () => {
  const palavras = ['um', 'dois', 'três', 'quatro', 'cinco', 'seis'].map((texto, i) => ({
    texto,
    de: 10 + i,
    ate: 10.8 + i,
  }));
  const legendas = [0, 3].map((i) =>
    normalizarTexto({
      texto: 'três palavras',
      inicio: i,
      fim: i + 3,
      _ouvidaEm: 'a.mp4',
      _ouvidaAos: 10 + i,
      palavras: palavras
        .slice(i, i + 3)
        .map(({ texto, de, ate }, j) => ({ texto, de: j, ate: j + 0.8, aos: [de, ate] })),
    }),
  );
  const clipes = [
    normalizarClipe({ caminho: 'a.mp4', inicio: 0, entrada: 10, saida: 11 }),
    normalizarClipe({ caminho: 'a.mp4', inicio: 1, entrada: 13, saida: 16 }),
  ];
  const trilhas: Trilha[] = [
    { ...TRILHA_PADRAO, tipo: 'video', clipes },
    { ...TRILHA_PADRAO, tipo: 'texto', textos: legendas },
  ];
  const corte = { ...CORTE, ate: 16, palavras };
  const mesa = { projeto: { ...PROJETO_PADRAO, trilhas }, legendas };
  const [curto] = projetosDosCortes([corte], 'a.mp4', '', mesa);
  assert.deepEqual(
    curto!.trilhas[1]!.textos.map(({ texto, inicio }) => [texto, inicio]),
    [
      ['UM', 0],
      ['QUATRO', 1],
      ['CINCO', 2],
      ['SEIS', 3],
    ],
  );
  // The captions handed in belong to the open film and must not be moved by making a short.
  assert.deepEqual(
    legendas.map(({ inicio }) => inicio),
    [0, 3],
  );
});

test('a short of a muted camera is written as its microphone was captioned, and stays linked to it', () => {
  // Both clips stand at 3 in the film. The camera starts there at its second 8 and the microphone
  // at its second 6, so camera second 10 is film second 5 and microphone second 8.
  const doSom = (caminho: string, entrada: number, campos: object) =>
    normalizarClipe({ caminho, inicio: 3, entrada, saida: entrada + 4, _duracaoArquivo: 30, ...campos });
  // The microphone began two seconds after the camera. A trim in the studio has left its captions one second late, and
  // somebody has deleted the second of three.
  const legendas = [
    { texto: 'ALÔ', inicio: 6.25, fim: 7 },
    { texto: 'JÁ', inicio: 7.85, fim: 8 },
  ].map((legenda) =>
    normalizarTexto({
      ...legenda,
      _ouvidaEm: 'mic.wav',
      _ouvidaAos: legenda.inicio + 2,
      palavras: [{ texto: legenda.texto, de: 0, ate: 0.1 }],
    }),
  );
  const trilhas: Trilha[] = [
    { ...TRILHA_PADRAO, tipo: 'video', clipes: [doSom('a.mp4', 8, { mudo: true })] },
    { ...TRILHA_PADRAO, tipo: 'audio', clipes: [doSom('mic.wav', 6, {})] },
    { ...TRILHA_PADRAO, tipo: 'texto', textos: legendas },
  ];
  const comSom = new Map([
    ['a.mp4', [{ inicio: 8, fim: 12 }]],
    ['mic.wav', [{ inicio: 6, fim: 10 }]],
  ]);
  const mesa = { projeto: { ...PROJETO_PADRAO, trilhas }, legendas, comSom };
  const curto = projetosDosCortes([CORTE], 'a.mp4', '', mesa)[0]!;
  // The caption at 6.25 names microphone second 8.25, which is camera second 10.25 and so 0.25 in
  // the short. Placed by the film it would come at 1.25. No text stands at 1, where the camera's
  // words have the deleted one.
  assert.deepEqual(
    curto.trilhas[1]!.textos.map(({ texto, inicio }) => [texto, inicio]),
    [
      ['ALÔ', 0.25],
      ['JÁ', 1.85],
    ],
  );
  const [camera, microfone] = curto.trilhas.flatMap(({ clipes }) => clipes);
  assert.equal(microfone?.caminho, 'mic.wav');
  // Two clips without a group would also compare equal, so the camera must have one before the two
  // are compared.
  assert.ok(camera?.grupo && camera.grupo === microfone.grupo);
});

test('a short says what its microphone hears, and nothing that was cut from the film', () => {
  // The microphone began two seconds after the camera. Second 11 of the camera was cut out.
  const pedacos = (caminho: string, depois: number, campos: object) =>
    [
      { inicio: 0, entrada: 10, saida: 10.8 },
      { inicio: 0.8, entrada: 11.8, saida: 12 },
    ].map(({ inicio, entrada, saida }) =>
      normalizarClipe({
        caminho,
        inicio,
        _duracaoArquivo: 30,
        ...campos,
        entrada: entrada - depois,
        saida: saida - depois,
      }),
    );
  // These captions carry no `_ouvidaAos`, so their place in the film has to tell what they
  // caption. Film second 0.25 is microphone second 8.25, and 0.85 is 9.85, behind the gap.
  const legendas = [
    { texto: 'ALÔ', inicio: 0.25, fim: 0.8 },
    { texto: 'JÁ', inicio: 0.85, fim: 1 },
  ].map((legenda) =>
    normalizarTexto({
      ...legenda,
      _ouvidaEm: 'mic.wav',
      palavras: [{ texto: legenda.texto, de: 0, ate: 0.1 }],
    }),
  );
  const trilhas: Trilha[] = [
    { ...TRILHA_PADRAO, tipo: 'video', clipes: pedacos('a.mp4', 0, { mudo: true }) },
    { ...TRILHA_PADRAO, tipo: 'audio', clipes: pedacos('mic.wav', 2, {}) },
    { ...TRILHA_PADRAO, tipo: 'texto', textos: legendas },
  ];
  const comSom = new Map([
    ['a.mp4', [{ inicio: 8, fim: 12 }]],
    ['mic.wav', [{ inicio: 6, fim: 10 }]],
  ]);
  const ola = { texto: 'olá', de: 8.25, ate: 8.75 };
  // Only the microphone hears the first; the second was cut out.
  const sim = { texto: 'sim', de: 8.02, ate: 8.2 };
  const nao = { texto: 'não', de: 9.2, ate: 9.5 };
  const ja = { texto: 'já', de: 9.85, ate: 9.95 };
  // Without words the microphone's entry is null, and the text is drawn from the cut's own words,
  // heard in the camera's file. `apagadas` lists the microphone seconds that were captioned once.
  const escrito = (palavras?: PalavraFalada[], apagadas: Escrita[] = []): string => {
    const projeto: Projeto = { ...PROJETO_PADRAO, trilhas, _escritas: { 'mic.wav': apagadas } };
    const mesa = { projeto, legendas, comSom, falas: new Map([['mic.wav', palavras ?? null]]) };
    const [curto] = projetosDosCortes([CORTE], 'a.mp4', '', mesa);
    return curto!.trilhas[1]!.textos.map(({ texto }) => texto).join(' ');
  };
  assert.equal(escrito(), 'ALÔ JÁ', 'nobody has heard the microphone yet');
  // 'sim' has no caption and no record of one, so it counts as new and is written. 'não' at 9.2
  // falls between the pieces that end at 8.8 and resume at 9.8, so it stays out.
  assert.equal(escrito([sim, ola, nao, ja]), 'SIM ALÔ JÁ');
  assert.equal(
    escrito([sim, ola, nao, ja], [{ inicio: 8.02, fim: 8.2 }]),
    'ALÔ JÁ',
    'somebody has deleted it',
  );
});

test('a short is the piece of the film that says it: nothing that was cut out comes back, and nothing is lost', () => {
  const clipe = (caminho: string, inicio: number, [entrada, saida]: [number, number], campos: object = {}) =>
    normalizarClipe({ caminho, inicio, entrada, saida, _duracaoArquivo: 60, ...campos });
  const look = { filtro: 'pb', girar: 90 };
  // The pieces below use film seconds for their place and file seconds for their range. File
  // seconds 12 to 14 are played twice, at 0 and at 8, so a short has to choose between the two
  // places.
  const trilha = (tipo: Trilha['tipo'], ...clipes: Clipe[]): Trilha => ({ ...TRILHA_PADRAO, tipo, clipes });
  // The film opens with a sentence that is said again. Seconds 14 to 16 and 18 to 19 were cut out of the talk, and
  // the one from 20 on was muted.
  const falas = [
    clipe('fala', 0, [12, 14]),
    clipe('praia', 2, [0, 5], { transicao: 'fade', transicaoDuracao: 1 }),
    clipe('fala', 6, [10, 14], look),
    clipe('fala', 10, [16, 18], { ...look, velocidade: 2 }),
    clipe('fala', 11, [19, 20]),
    clipe('fala', 12, [20, 21], { mudo: true }),
    clipe('fala', 13, [21, 30]),
  ];
  // The expected text names a track, then its clips as file, start in the short, and range in the
  // file. Tracks without clips are left out, so a cut that lies wholly in a removed stretch gives
  // an empty string.
  const casos: [trilhas: Trilha[], de: number, ate: number, curto: string][] = [
    [[trilha('video', ...falas)], 10, 21, 'v1 fala 0:10-14 fala 4:16-18 fala 5:19-20 fala 6:20-21'],
    [[trilha('video', ...falas)], 14.5, 15.5, ''],
    // A picture over the film, its frame, and another that begins over the last word. The song stays behind.
    [
      [
        trilha('video', ...falas),
        trilha('video', clipe('mar', 8, [0, 1]), clipe('sol', 12.9, [0, 4])),
        trilha('video', clipe('moldura.png', 0, [0, 60], { congelar: 22 })),
        trilha('audio', clipe('canção', 0, [0, 22])),
      ],
      11,
      21,
      'v1 fala 0:11-14 fala 3:16-18 fala 4:19-20 fala 5:20-21, v2 mar 1:0-1, v3 moldura.png 0:0-60',
    ],
    // Sentences go along, though they have no captions.
    [
      [
        trilha('video', ...falas),
        trilha('audio', clipe('narrada', 2, [0, 30], { _feito: 'narrado' })),
        trilha('audio', clipe('trazida', 7, [0, 3], { _duracaoArquivo: 3 })),
      ],
      11,
      14,
      'v1 fala 0:11-14, a1 narrada 0:5-8, a2 trazida 0:0-3',
    ],
    // Another picture is seen while the separated sound goes on.
    [
      [
        trilha('video', clipe('fala', 0, [0, 5], { mudo: true }), clipe('mar', 5, [0, 10])),
        trilha('audio', clipe('fala', 0, [0, 15])),
      ],
      3,
      9,
      'v1 fala 0:3-5 mar 2:0-4, a1 fala 0:3-9',
    ],
    // That sound was left longer than the film.
    [
      [trilha('video', clipe('fala', 0, [0, 5], { mudo: true })), trilha('audio', clipe('fala', 0, [0, 15]))],
      3,
      9,
      'v1 fala 0:3-5, a1 fala 0:3-5',
    ],
  ];
  for (const [trilhas, de, ate, esperado] of casos) {
    const projeto: Projeto = {
      ...PROJETO_PADRAO,
      trilhas,
      marca: { ...PROJETO_PADRAO.marca, arquivo: 'logo.png' },
    };
    // Taken before the call and compared after it, so that any change made to the open film's own
    // objects shows up.
    const antes = JSON.stringify(projeto);
    // One list serves all the cases. It has words in kept, removed, sped-up and muted stretches;
    // those at 14.6 and 18.2 lie where the film has gaps.
    const palavras = [10, 12, 14.6, 16.6, 18.2, 19.5, 20.2].map((t) => ({
      texto: `d${t}`,
      de: t,
      ate: t + 0.5,
    }));
    const corte = { ...CORTE, de, ate, palavras };
    const curto = projetosDosCortes([corte], 'fala', '', { projeto, legendas: [] })[0]!;
    const escrita = curto.trilhas.flatMap(({ id, clipes }) =>
      clipes.length
        ? [id, ...clipes.map((um) => `${um.caminho} ${um.inicio}:${um.entrada}-${um.saida}`)].join(' ')
        : [],
    );
    assert.equal(escrita.join(', '), esperado);
    assert.equal(curto.marca.arquivo, 'logo.png');
    assert.equal(JSON.stringify(projeto), antes, 'the film stays as it is');
    if (de !== 10) continue;
    // The look and the speed belong to single pieces: the first two keep theirs, and the two after
    // them stay plain.
    assert.deepEqual(
      curto.trilhas[0]!.clipes.map(({ filtro, girar, velocidade }) => `${filtro} ${girar} ${velocidade}`),
      ['pb 90 1', 'pb 90 2', 'nenhum 0 1', 'nenhum 0 1'],
    );
    // The second piece starts at 4 and runs at double speed, so the word at 16.6 comes 0.3 later,
    // not 0.6. The one at 20.2 lies in the muted piece: its picture is kept, but the word is not
    // written.
    assert.deepEqual(
      curto.trilhas[1]!.textos.map(({ texto, inicio }) => [texto, inicio]),
      [
        ['D10', 0],
        ['D12', 2],
        ['D16.6', 4.3],
        ['D19.5', 5.5],
      ],
    );
  }
});
