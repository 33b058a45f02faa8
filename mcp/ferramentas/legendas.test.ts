/*
 * Runs the captioning and SRT tools on small project files and checks what they answer and what
 * they leave in the saved file. Speech recognition is faked: `fingirWhisper` sets the words to be
 * heard, and `somDeFala` makes the sound files that the clips point to. A test usually builds a
 * project, calls a tool once or more, and reads the cards back through `cartelasDe` or `tempos`.
 * The last two tests call `fingirWhisper` again with replies of their own, so tests that count on
 * "antes", "1984" and "2001" stand before them.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { dividirClipeEm } from '../../comum/clipes.ts';
import { type Cartela, type Clipe, normalizarTexto, type Projeto } from '../../comum/projeto.ts';
import { arquivoCom, chamar, clipeDe, recusa, salvo } from '../../testes/agente.ts';
import { video } from '../../testes/midia.ts';
import { type Dito, fingirModelo, fingirWhisper, somDeFala } from '../../testes/whisper.ts';
import { exportarSrt, importarSrt, legendar } from './legendas.ts';

fingirModelo();
// Each word is its text, start and end, in milliseconds of the sound file: `4000, 5000` comes back
// as `aos: [4, 5]` in a card. The two segments are separate phrases, which is why "antes" never
// shares a card with "1984".
fingirWhisper({
  segmentos: [
    [[' antes', 500, 1000]],
    [
      [' 1984', 4000, 5000],
      [' 2001', 5000, 6000],
    ],
  ],
});

/**
 * The promise is shared and each test awaits it, so all of them point to one file. It lasts 6 s,
 * and its two stretches of sound cover the faked words at 0.5 to 1 s and 4 to 6 s.
 */
const fala = somDeFala(6, [0.5, 1], [2.5, 6]);
/**
 * Cards come out track by track, and within a track in their stored order, so the expected lists
 * below check that order too.
 */
const cartelasDe = async (arquivo: string) => (await salvo(arquivo)).trilhas.flatMap(({ textos }) => textos);
const tempos = async (arquivo: string) =>
  (await cartelasDe(arquivo)).map(({ texto, inicio, fim }) => [texto, inicio, fim]);

test('captions go through the cut and the speed, and a second call replaces only its own', async () => {
  // The clip starts at 4 s, takes the file from second 2 and plays it at double speed. "1984" at
  // file second 4 therefore lands at 4 + (4 - 2) / 2 = 5, and "2001" ends at 4 + (6 - 2) / 2 = 6.
  // "antes" lies before the cut and must not appear.
  const clipe = clipeDe(4, 6, { caminho: await fala, entrada: 2, velocidade: 2 });
  // Neither card belongs to the clip that is captioned: one has no origin at all, the other names
  // clip `c1`, which this project doesn't have. Both must outlive each call.
  const alheias = [
    { texto: 'à mão', inicio: 0, fim: 1 },
    { texto: 'de outro', inicio: 1, fim: 2, origem: 'legenda', clipe: 'c1' },
  ];
  const projeto = await arquivoCom([{}, { tipo: 'audio', clipes: [clipe] }, { textos: alheias }]);

  const primeira = await chamar(legendar, { projeto, palavras: 2, sfx: 'pulo', corAtiva: '#FF0000' });
  assert.ok('transcricao' in primeira);
  const { modelo, doCache, duracaoDoArquivo, vezesTempoReal } = primeira.transcricao;
  assert.deepEqual([primeira.idioma, modelo, doCache, duracaoDoArquivo], ['pt', 'base', false, 6]);
  assert.ok(vezesTempoReal);
  // The clip was built without an `id`; captioning it has to give it one, because the new card
  // refers to its clip by that name.
  const id = (await salvo(projeto)).trilhas[1]!.clipes[0]!.id;
  assert.match(String(id), /^c[0-9a-z]{8}$/);
  const nova = (await cartelasDe(projeto))[2]!;
  // Spreading `nova` into the expected value limits the comparison to the fields listed after it,
  // so other fields of the card may change without failing here. Inside `palavras`, `de` and `ate`
  // count from the start of the card in project time, while `aos` holds seconds of the sound file.
  assert.deepEqual(nova, {
    ...nova,
    texto: '1984 2001',
    inicio: 5,
    fim: 6,
    origem: 'legenda',
    clipe: id,
    ritmo: 'rajada',
    animacao: 'karaoke',
    estilo: 'contorno',
    sfx: 'pulo',
    corAtiva: '#FF0000',
    tamanho: 1,
    palavras: [
      { texto: '1984', de: 0, ate: 0.5, ouvida: '1984', aos: [4, 5] },
      { texto: '2001', de: 0.5, ate: 1, ouvida: '2001', aos: [5, 6] },
    ],
  });

  // The words of one model don't pass for those of another.
  assert.match(await recusa(legendar, { projeto, modelo: 'medium' }), /^O modelo de transcrição "medium" /);
  // The refused call must not have taken away the cards that were there: two foreign ones and its
  // own.
  assert.equal((await cartelasDe(projeto)).length, 3);
  const segunda = await chamar(legendar, { projeto, estilo: 'surgir' });
  assert.ok('transcricao' in segunda);
  // The second call reads the stored transcript of the first, so there is no transcription speed
  // to report and `vezesTempoReal` is undefined. The model isn't named either and is still `base`.
  const { cartelas, substituidas, transcricao: lida } = segunda;
  assert.deepEqual(
    [cartelas, substituidas, lida.modelo, lida.doCache, lida.vezesTempoReal],
    [1, 1, 'base', true, undefined],
  );
  assert.deepEqual(await tempos(projeto), [
    ['à mão', 0, 1],
    ['de outro', 1, 2],
    ['1984 2001', 5, 6],
  ]);
});

// The three clips show file seconds 4 to 5, 5 to 6 and 2 to 3. The phrase "1984 2001" is thus cut
// exactly between its words, and the third clip lies in the pause.
test('a phrase that spans a cut leaves each clip its own words, and a silent clip none', async () => {
  const caminho = await fala;
  const clipes = [
    clipeDe(0, 6, { caminho, entrada: 4, saida: 5 }),
    clipeDe(1, 6, { caminho, entrada: 5 }),
    clipeDe(2, 6, { caminho, entrada: 2, saida: 3 }),
  ];
  for (const estilo of ['surgir', 'karaoke']) {
    const projeto = await arquivoCom([{ clipes }]);
    // Clips are captioned one call at a time, by index. The call for the third must add no card
    // and leave those of its neighbours alone.
    for (const clipe of clipes.keys()) await chamar(legendar, { projeto, clipe, estilo });
    assert.deepEqual(
      (await cartelasDe(projeto)).map(({ texto }) => texto.toLowerCase()),
      ['1984', '2001'],
      estilo,
    );
  }
});

// The lock on the track with the clips is no obstacle, since captions are written to a text track;
// only a lock on the track that holds the cards counts.
test('locked captions are neither replaced nor dressed, and new ones of other clips go beside them', async () => {
  const caminho = await fala;
  const projeto = await arquivoCom([
    { trancada: true, clipes: [clipeDe(0, 6, { caminho }), clipeDe(6, 6, { caminho })] },
    { nome: 'Prontas', textos: [] },
  ]);
  await chamar(legendar, { projeto, clipe: 0 });
  // `pronto` is both the project that is written back with its lock and the record of how the
  // locked cards must still look at the end.
  const pronto = await salvo(projeto);
  pronto.trilhas[1]!.trancada = true;
  await writeFile(projeto, JSON.stringify(pronto));
  // The first request would replace the cards of clip 0, the second only recolour them. Both have
  // to be refused, with the track's name in the message.
  for (const args of [{ clipe: 0, refazer: true }, { cor: '#FF0000' }])
    assert.match(await recusa(legendar, { projeto, ...args }), /^a trilha "Prontas" está trancada/);
  // Clip 1 has no captions yet, so nothing locked needs to change. As "Prontas" can't take the new
  // cards, they go to a third track made for them.
  await chamar(legendar, { projeto, clipe: 1 });
  const [, trancada, nova] = (await salvo(projeto)).trilhas;
  assert.deepEqual(trancada!.textos, pronto.trilhas[1]!.textos);
  assert.deepEqual([nova!.tipo, nova!.textos.length > 0], ['texto', true]);
});

// The clips lie end to end, with a soundless one among them and one from a second file. The
// expected times follow from each clip's place and cut, for example 5.3 + 0.5 = 5.8 for the second
// "antes".
test('one call captions all clips of the track in which somebody speaks, each from its own file', async () => {
  const caminho = await fala;
  const outra = await somDeFala(6, [0.5, 1.2]);
  // "1984" runs from 4 to 5 s in the file, so the first clip, which stops at 4.3, holds its
  // beginning and the fourth, which starts at 4.6, its end. It must be written once, in the
  // fourth, where 6.3 + (6 - 4.6) = 7.7 is the end of both card and clip.
  const clipes = [
    clipeDe(0, 6, { caminho, saida: 4.3 }),
    { ...clipeDe(4.3, 6, { caminho: await video({ tom: 0 }), saida: 1 }), _canais: 0 },
    clipeDe(5.3, 6, { caminho: outra, saida: 1 }),
    // "1984" reaches into the pause before it.
    clipeDe(6.3, 6, { caminho, entrada: 4.6 }),
    // A copy says its words once more.
    clipeDe(7.7, 6, { caminho, entrada: 5, saida: 6 }),
  ];
  const projeto = await arquivoCom([{ clipes }]);
  // Only the last clip is captioned here, so the warning counts the other three with speech. The
  // soundless clip isn't counted.
  const { aviso } = await chamar(legendar, { projeto, clipe: 4 });
  assert.match(String(aviso), /3 clipe\(s\) da trilha ainda não têm legenda — chame legendar sem clipe /);
  // The first pass replaces the single card of the call above, the second the four of the first
  // pass. Equal times after both show that repeating the call adds nothing and shifts nothing.
  for (const substituidas of [1, 4]) {
    const resposta = await chamar(legendar, { projeto, estilo: 'surgir', palavras: 3 });
    assert.ok('transcricao' in resposta);
    assert.equal(resposta.substituidas, substituidas);
    assert.doesNotMatch(String(resposta.aviso), /ainda não têm/);
    // The first "antes" is heard for half a second but stands for a whole one. The second has the
    // same wish, but its clip ends at 6.3, so it keeps 0.5 s.
    assert.deepEqual(await tempos(projeto), [
      ['antes', 0.5, 1.5],
      ['antes', 5.8, 6.3],
      ['1984 2001', 6.3, 7.7],
      ['2001', 7.7, 8.7],
    ]);
  }
  // A colour alone makes no card, hence 0, yet it reaches the cards of all the clips.
  const { cartelas } = await chamar(legendar, { projeto, cor: '#FFFF00' });
  assert.equal(cartelas, 0);
  assert.ok((await cartelasDe(projeto)).every(({ cor }) => cor === '#FFFF00'));
});

// The split falls at second 5, between "1984" and "2001", after the whole clip has already been
// captioned.
test('each half of a clip that was split in the editor is captioned for itself', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 6, { caminho: await fala })] }]);
  await chamar(legendar, { projeto });
  const dividido = await salvo(projeto);
  const [{ clipes } = assert.fail()] = dividido.trilhas;
  // `dividirClipeEm` returns the second half, which has to be added to the track here.
  clipes.push(dividirClipeEm(clipes[0]!, 5));
  await writeFile(projeto, JSON.stringify(dividido));
  // The second half goes first, and the full list is expected after each call. After the first
  // one, the words of the half that wasn't asked for must therefore still be there, and after the
  // second nothing may be doubled.
  for (const clipe of [1, 0]) {
    await chamar(legendar, { projeto, clipe });
    assert.deepEqual(await tempos(projeto), [
      ['ANTES', 0.5, 1.5],
      ['1984', 4, 5],
      ['2001', 5, 6],
    ]);
  }
});

// The card from the file runs from 4 to 6 s and the clips meet at 5 s, so one word of it falls to
// each clip.
test('of a caption from a file that stands over two clips, the one that is not captioned anew keeps its words', async () => {
  const caminho = await fala;
  const clipes = [clipeDe(0, 6, { caminho, saida: 5 }), clipeDe(5, 6, { caminho, entrada: 5 })];
  const textos = [{ texto: '1984 2001', inicio: 4, fim: 6, origem: 'srt' }];
  // Captioning clip 0 brings "ANTES" and "1984", and the old card shrinks to "2001" from 5 to 6 s.
  // Captioning clip 1 leaves "1984" from 4 to 5 s of it, and "ANTES" is absent because clip 0 was
  // never captioned.
  const casos = [
    [
      0,
      [
        ['ANTES', 0.5, 1.5],
        ['1984', 4, 5],
        ['2001', 5, 6],
      ],
    ],
    [
      1,
      [
        ['1984', 4, 5],
        ['2001', 5, 6],
      ],
    ],
  ] as const;
  for (const [clipe, esperadas] of casos) {
    const projeto = await arquivoCom([{ clipes }, { textos }]);
    await chamar(legendar, { projeto, clipe });
    assert.deepEqual(await tempos(projeto), esperadas);
  }
});

test('a clip that is divided while it is heard is captioned whole, and no copy of it', async () => {
  // An agent's cut names the second half anew, and the editor's not; a clip without captions has no name.
  const nomes: [antes: Partial<Clipe>, segundo: Partial<Clipe>][] = [
    [{ id: 'c1' }, { id: 'c2' }],
    [{ id: 'c1' }, { id: 'c1' }],
    [{}, {}],
  ];
  for (const [nome, doSegundo] of nomes) {
    // The track also holds an uncut copy of the clip at 9 s, from the same file. It must get no
    // cards, even in the case where no clip has an `id` to tell them apart.
    const clipe = clipeDe(0, 6, { caminho: await fala });
    const projeto = await arquivoCom([
      {
        clipes: [
          { ...clipe, ...nome },
          { ...clipe, inicio: 9 },
        ],
      },
    ]);
    // The hook may run at each reading of the project, but the clip must be divided only once.
    let inteiro = true;
    // Plays the editor that saves while the tool is at work. It uses the synchronous file
    // functions because it returns nothing to wait for: the divided clip has to be on disk when
    // the hook returns.
    const aoLerProjeto = (): void => {
      if (!inteiro) return;
      inteiro = false;
      const dividido: Projeto = JSON.parse(readFileSync(projeto, 'utf8'));
      const [{ clipes } = assert.fail()] = dividido.trilhas;
      clipes.push({ ...dividirClipeEm(clipes[0]!, 5), ...doSegundo });
      writeFileSync(projeto, JSON.stringify(dividido));
    };
    // The call names clip 0 alone, yet the half from 5 s on, which now stands at the end of the
    // list, must be captioned as well: "2001" at 5 to 6 s comes from it.
    const { cartelas } = await chamar(legendar, { projeto, clipe: 0 }, { aoLerProjeto });
    assert.equal(cartelas, 3);
    assert.deepEqual(await tempos(projeto), [
      ['ANTES', 0.5, 1.5],
      ['1984', 4, 5],
      ['2001', 5, 6],
    ]);
  }
});

test('captions that the editor made from the same speech stay, and the answer tells of them', async () => {
  const caminho = await fala;
  // These cards name the sound file in `_ouvidaEm` but carry no `origem`, which sets them apart
  // from those the tool writes. Two start within the clip, which ends at 6 s; the third starts at
  // 7 s, and the warning speaks of two.
  const textos = [0, 4, 7].map((inicio) => ({ texto: 'bom', inicio, fim: inicio + 1, _ouvidaEm: caminho }));
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 6, { caminho })] }, { textos }]);
  // The first call finds no cards of its own, so `substituidas` is missing; the second replaces
  // the two that the first made.
  for (const substituidas of [undefined, 2]) {
    const resposta = await chamar(legendar, { projeto });
    assert.ok('transcricao' in resposta);
    assert.equal(resposta.substituidas, substituidas);
    assert.match(String(resposta.aviso), /^2 cartela\(s\) de legenda feitas no editor continuam/);
  }
  // Three cards of the editor plus the two of the last call: nothing piled up and nothing was
  // lost.
  assert.equal((await cartelasDe(projeto)).length, 5);
});

test('captions that are made anew keep what the person has corrected and how they look, also those of the editor', async () => {
  const caminho = await fala;
  // Builds a card as the editor stores it, each word lasting `dura` seconds and timed from the
  // start of the card. `_ouvidaAos` can equal `inicio` because the clip starts at 0 and is not
  // cut, so project and file seconds agree.
  const legenda = (inicio: number, dura: number, ...textos: string[]) => ({
    texto: textos.join(' '),
    inicio,
    fim: inicio + dura * textos.length,
    _ouvidaEm: caminho,
    _ouvidaAos: inicio,
    palavras: textos.map((texto, i) => ({ texto, de: dura * i, ate: dura * (i + 1) })),
  });
  const visual = { posicao: 'baixo', cor: '#FFFF00', fonte: 'f', deslocaY: -0.1 };
  // Most of them look so.
  const vestidas = [legenda(4, 1, '1984'), legenda(5, 1, '2001')].map((uma) => ({ ...uma, ...visual }));
  // "ANTIS" stands where "antes" is heard and plays the person's correction. It has no look of its
  // own, while the other two share one, so the new cards are expected to take the look of the
  // majority.
  const textos = [legenda(0.5, 0.5, 'ANTIS'), ...vestidas];
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 6, { caminho })] }, { textos }]);
  // With one word a card there are three cards. With two there are still two, because "ANTIS" is a
  // phrase by itself. The corrected word has to survive both ways of grouping.
  for (const palavras of [1, 2]) {
    assert.equal((await chamar(legendar, { projeto, palavras })).cartelas, palavras === 1 ? 3 : 2);
    const escritas = (await cartelasDe(projeto)).map(({ texto }) => texto);
    assert.deepEqual(escritas, palavras === 1 ? ['ANTIS', '1984', '2001'] : ['ANTIS', '1984 2001']);
    // Only the look and the animation are compared, since the spread fills in the rest from the
    // card itself.
    for (const cartela of await cartelasDe(projeto))
      assert.deepEqual(cartela, { ...cartela, ...visual, animacao: 'karaoke' });
  }
  // The old shift of -0.1 belonged to the position `baixo`; when a call names a new position, the
  // shift goes back to 0 instead of being carried along.
  await chamar(legendar, { projeto, palavras: 2, posicao: 'topo' });
  const [{ posicao, deslocaY } = assert.fail()] = await cartelasDe(projeto);
  assert.deepEqual([posicao, deslocaY], ['topo', 0]);
});

test('captions made anew hold as few words as before, and a word that stands alone has one colour', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 6, { caminho: await fala })] }]);
  // The rows are successive calls on one project, so their order matters: each relies on what the
  // row before has left. The colours are `cor` and `corAtiva`. With one word a card, the active
  // colour follows the text colour; with two it returns to `#C6FF00`. Once a call has named
  // `corAtiva` itself, as the fifth row does, it stays even when the words stand alone again.
  const casos: [pedido: object, escritas: string[], cores: [string, string]][] = [
    [{ palavras: 1, cor: '#FFFF00' }, ['ANTES', '1984', '2001'], ['#FFFF00', '#FFFF00']],
    [{}, ['ANTES', '1984', '2001'], ['#FFFF00', '#FFFF00']],
    [{ cor: '#00FFFF' }, ['ANTES', '1984', '2001'], ['#00FFFF', '#00FFFF']],
    [{ palavras: 2 }, ['ANTES', '1984 2001'], ['#00FFFF', '#C6FF00']],
    [{ cor: '#FFFFFF', corAtiva: '#FF0000' }, ['ANTES', '1984 2001'], ['#FFFFFF', '#FF0000']],
    [{ palavras: 1 }, ['ANTES', '1984', '2001'], ['#FFFFFF', '#FF0000']],
  ];
  for (const [pedido, escritas, cores] of casos) {
    await chamar(legendar, { projeto, ...pedido });
    const cartelas = await cartelasDe(projeto);
    assert.deepEqual(
      cartelas.map(({ texto, cor, corAtiva }) => [texto, cor, corAtiva]),
      escritas.map((texto) => [texto, ...cores]),
    );
    // Drawn as a whole, as the editor's first captions are, they stay in capitals.
    const aberto = await salvo(projeto);
    // The change is made in the saved file between two calls, so the next row has to cope with
    // cards that no longer carry the animation the tool gave them.
    for (const cartela of aberto.trilhas.flatMap(({ textos }) => textos)) cartela.animacao = 'surgir';
    await writeFile(projeto, JSON.stringify(aberto));
  }
});

test('a call that names a look alone changes no word, and brings none to clips without captions beside others', async () => {
  const caminho = await fala;
  // The first clip holds only "antes". The second starts the file at second 3, so "1984 2001"
  // would stand at 3 to 5 s, but it has no caption yet.
  const clipes = [clipeDe(0, 6, { caminho, saida: 2 }), clipeDe(2, 6, { caminho, entrada: 3 })];
  const palavras = [{ texto: 'ANTIS', de: 0, ate: 1 }];
  // A caption made in the editor: it names the sound file and holds a corrected word. `titulo` has
  // no such link to speech and must never take on a look meant for captions.
  const corrigida = { texto: 'ANTIS', inicio: 0.5, fim: 1.5, palavras, animacao: 'pop', _ouvidaEm: caminho };
  const titulo = { texto: 'Receita', inicio: 0, fim: 1, posicao: 'topo' };
  const projeto = await arquivoCom([{ clipes }, { textos: [corrigida, titulo] }]);
  const vistas = async (): Promise<unknown[]> =>
    (await cartelasDe(projeto)).map(({ texto, cor, tamanho, animacao }) => [texto, cor, tamanho, animacao]);

  // Without a clip in the request, the colour goes to the existing caption and the second clip is
  // merely mentioned in the warning.
  const amarela = await chamar(legendar, { projeto, cor: '#FFFF00' });
  assert.equal(amarela.cartelas, 0);
  assert.match(String(amarela.aviso), / 1 clipe\(s\) da trilha ainda não têm legenda/);
  // Naming a clip that has no caption does make one. It gets the colour asked for and takes the
  // rest, here the animation `pop`, from the caption beside it.
  assert.equal((await chamar(legendar, { projeto, clipe: 1, cor: '#00FFFF' })).cartelas, 1);
  assert.deepEqual(await vistas(), [
    ['Receita', '#FFFFFF', 1, 'surgir'],
    ['ANTIS', '#FFFF00', 1, 'pop'],
    ['1984 2001', '#00FFFF', 1, 'pop'],
  ]);
  // Both captions get the new size and style, and each keeps its own colour from before. The
  // warning lists what was applied.
  const { cartelas, aviso } = await chamar(legendar, { projeto, tamanho: 1.2, estilo: 'onda' });
  assert.equal(cartelas, 0);
  assert.match(String(aviso), /^2 legenda\(s\) .* receberam: estilo, tamanho/);
  assert.deepEqual((await vistas()).slice(1), [
    ['ANTIS', '#FFFF00', 1.2, 'onda'],
    ['1984 2001', '#00FFFF', 1.2, 'onda'],
  ]);
});

test('a look without track or clip is for the captions of all tracks, and sentences without any are told of', async () => {
  // The first sound has no stretch of speech, the second only the one at 0.5 to 1 s, the third
  // both. So the first track is silent, Ana says "antes" and Rui all three words.
  const [chiado, frase, outra] = [await somDeFala(3), await somDeFala(6, [0.5, 1]), await fala];
  const projeto = await arquivoCom([
    { clipes: [clipeDe(0, 3, { caminho: chiado })] },
    { tipo: 'audio', nome: 'Ana', clipes: [clipeDe(0, 6, { caminho: frase })] },
    { tipo: 'audio', nome: 'Rui', clipes: [clipeDe(6, 6, { caminho: outra })] },
    { textos: [{ texto: 'years', inicio: 11, fim: 12, origem: 'srt' }] },
  ]);
  const cores = async () => (await cartelasDe(projeto)).map(({ texto, cor }) => [texto, cor]);
  await chamar(legendar, { projeto, cor: '#FF0000' });
  assert.deepEqual(await cores(), [['years', '#FF0000']], 'captions from a file, where there are no others');

  // With no track named, the one looked at has no speech. The call is refused, but the message
  // names the tracks that have some and no captions yet.
  assert.match(await recusa(legendar, { projeto }), /^não ouvi fala em .* outras trilhas .*: "Ana", "Rui" —/);
  // Once Ana has captions, only Rui is left in the warning, and after Rui's call it is gone.
  const { aviso } = await chamar(legendar, { projeto, trilha: 'Ana', palavras: 1 });
  assert.match(String(aviso), /outras trilhas .*: "Rui" —/);
  const segunda = await chamar(legendar, { projeto, trilha: 'Rui' });
  assert.doesNotMatch(String(segunda.aviso), /outras trilhas/);
  // The same kind of request coloured "years" at first, when it was the only caption. Now that
  // there are captions from speech, the card from the file keeps its red.
  await chamar(legendar, { projeto, cor: '#FFFF00' });
  assert.deepEqual(await cores(), [
    ['ANTES', '#FFFF00'],
    ['ANTES', '#FFFF00'],
    ['1984', '#FFFF00'],
    ['years', '#FF0000'],
    ['2001', '#FFFF00'],
  ]);
});

test('a look is for the microphone that is named, and a word that stands alone takes the colour of the text', async () => {
  // Three cards of one word and one second each, tied to a microphone by `_ouvidaEm`. `campos`
  // comes last, so it can override what stands before it.
  const ditas = (_ouvidaEm: string, inicio: number, campos: Partial<Cartela> = {}) =>
    [0, 1, 2].map((i) => ({
      texto: 'sim',
      inicio: inicio + i,
      fim: inicio + i + 1,
      palavras: [{ texto: 'sim', de: 0, ate: 1 }],
      origem: 'legenda',
      animacao: 'karaoke',
      corAtiva: '#C6FF00',
      _ouvidaEm,
      ...campos,
    }));
  // The path is just the person's name, and no sound is made for it: a call that only changes the
  // look has to manage without hearing anything.
  const microfone = (nome: string) => ({
    tipo: 'audio' as const,
    nome,
    clipes: [clipeDe(0, 9, { caminho: nome, grupo: 'g' })],
  });
  const projeto = await arquivoCom([
    { clipes: [clipeDe(0, 9, { mudo: true, grupo: 'g' })] },
    ...['ana', 'rui'].map(microfone),
    { textos: [...ditas('ana', 0), ...ditas('rui', 5, { ritmo: 'rajada' })] },
  ]);
  const cores = async () => {
    const todas = (await cartelasDe(projeto)).map(({ _ouvidaEm, cor, corAtiva }) => [
      _ouvidaEm,
      cor,
      corAtiva,
    ]);
    // With three cards for each person, index 0 is the first of Ana's and index 5 the last of
    // Rui's.
    return [todas[0], todas[5]];
  };
  // Both get the text colour, but the active colour differs: Rui's cards carry the rhythm
  // `rajada`, and their lone words take the text colour, while Ana's keep `#C6FF00`.
  await chamar(legendar, { projeto, cor: '#FFFF00' });
  const ana = ['ana', '#FFFF00', '#C6FF00'];
  assert.deepEqual(await cores(), [ana, ['rui', '#FFFF00', '#FFFF00']]);
  // Both microphones are in group `g` with the muted shot, and still the named track alone is
  // recoloured.
  await chamar(legendar, { projeto, trilha: 'rui', cor: '#FF0000' });
  assert.deepEqual(await cores(), [ana, ['rui', '#FF0000', '#FF0000']]);
  // This one shows the words of a card one after another.
  await chamar(legendar, { projeto, trilha: 'ana', estilo: 'impacto', cor: '#00FFFF' });
  assert.deepEqual((await cores())[0], ['ana', '#00FFFF', '#00FFFF']);
  // Going back to `karaoke` restores the active colour `#C6FF00`, although `impacto` had set it to
  // that of the text, and leaves the text colour as it was.
  await chamar(legendar, { projeto, trilha: 'ana', estilo: 'karaoke' });
  assert.deepEqual((await cores())[0], ['ana', '#00FFFF', '#C6FF00']);
});

test('a muted shot before or over the talk is no speech', async () => {
  const [caminho, mudo] = [await fala, { caminho: await somDeFala(1), mudo: true }];
  // The muted shot comes before the talk on the same track in the first project, and on a track of
  // its own above the talk in the second.
  const projetos = [
    [{ clipes: [clipeDe(0, 1, mudo), clipeDe(1, 6, { caminho })] }, {}],
    [{ clipes: [clipeDe(0, 1, mudo)] }, { tipo: 'audio' as const, clipes: [clipeDe(1, 6, { caminho })] }],
  ];
  for (const trilhas of projetos) {
    const projeto = await arquivoCom(trilhas);
    // Neither track nor clip is named, so the tool itself has to pass over the muted sound and
    // find the one with the talk.
    await chamar(legendar, { projeto });
    assert.ok((await cartelasDe(projeto)).every(({ _ouvidaEm }) => _ouvidaEm === caminho));
  }
});

test('a card that the speed made too short gets time to be read, but none after its clip', async () => {
  // The clip lasts 2.5 / 4 = 0.625 s, and "antes" shrinks to 0.125 to 0.25 s of it.
  const projeto = await arquivoCom([
    { clipes: [clipeDe(0, 6, { caminho: await fala, saida: 2.5, velocidade: 4 })] },
  ]);
  const { aviso } = await chamar(legendar, { projeto, estilo: 'nenhuma' });
  // The card is lengthened and still counted as outside the reading limits, because the end of the
  // clip leaves too little room.
  assert.match(String(aviso), /^legibilidade: 1 estendida\(s\).*1 cartela\(s\) seguem fora da régua/);
  const [cartela] = await cartelasDe(projeto);
  // More than 0.5 shows that the card was lengthened beyond 0.25 s; 0.63 is the clip's end of
  // 0.625 s with a little room for rounding.
  assert.ok(cartela!.fim > 0.5 && cartela!.fim <= 0.63, `it ends at ${cartela!.fim}`);
});

test('without sound or speech the project stays as it was', async () => {
  const clipes = [
    clipeDe(0, 1, { caminho: await somDeFala(1), id: 'c1' }),
    clipeDe(1, 1, { caminho: await video({ tom: 0 }) }),
  ];
  // The first clip already has a caption, so a call that hears nothing has something to lose.
  const projeto = await arquivoCom([
    { clipes },
    { textos: [{ texto: 'oi', origem: 'legenda', clipe: 'c1' }] },
  ]);
  const antes = await readFile(projeto, 'utf8');
  const frase = await recusa(legendar, { projeto, idioma: 'pt' });
  assert.match(frase, /^não ouvi fala em ".*fala\.wav" \(idioma pt\)/);
  // With `semFala` the same finding comes as an ordinary answer: no cards, and the text of the
  // refusal as its warning.
  assert.deepEqual(await chamar(legendar, { projeto, idioma: 'pt', semFala: true }), {
    projeto,
    cartelas: 0,
    idioma: 'pt',
    aviso: frase,
    semFala: true,
  });
  assert.match(await recusa(legendar, { projeto, clipe: 1 }), /não tem trilha de áudio/);
  // Comparing the raw text shows that neither the two refusals nor the answered call changed
  // anything in the file.
  assert.equal(await readFile(projeto, 'utf8'), antes);
});

test('the cards of all text tracks leave in time order, beside the project or where asked', async () => {
  // "um" is on a later track but starts earlier, so it must come first. The card with only a space
  // is left out, and therefore `quantas` is 2 and `ate` is 3.5, not 6.
  const projeto = await arquivoCom([
    {},
    { textos: [{ texto: 'dois', inicio: 2, fim: 3.5 }] },
    {
      textos: [
        { texto: 'um', inicio: 0.25, fim: 1 },
        { texto: ' ', inicio: 5, fim: 6 },
      ],
    },
  ]);
  const arquivo = join(dirname(projeto), 'filme.srt');
  assert.deepEqual(await chamar(exportarSrt, { projeto }), { arquivo, quantas: 2, ate: 3.5 });
  assert.equal(
    await readFile(arquivo, 'utf8'),
    '1\n00:00:00,250 --> 00:00:01,000\num\n\n2\n00:00:02,000 --> 00:00:03,500\ndois\n',
  );
  // The folder `nova` isn't created here, so the tool has to make it. The ending also counts in
  // capitals, and `t2` limits the export to the track with "um".
  const outro = join(dirname(projeto), 'nova', 'UM.SRT');
  assert.equal((await chamar(exportarSrt, { projeto, arquivo: outro, trilha: 't2' })).quantas, 1);
});

test('an SRT comes in with its own times, and replaces the cards of its earlier import', async () => {
  const projeto = await arquivoCom([{}, { textos: [{ texto: 'à mão', inicio: 9, fim: 10 }] }]);
  const arquivo = join(dirname(projeto), 'a.srt');
  // The blocks have no counters, and the last has no time line either. The first two overlap
  // between 3 and 4 s.
  await writeFile(
    arquivo,
    '00:00:02,000 --> 00:00:04,000\ncedo\n\n00:00:03,000 --> 00:00:07,000\nmeio\n\n' +
      '00:00:08,000 --> 00:00:08,400\nbreve\n\nsem tempo\n',
  );
  await chamar(importarSrt, { projeto, arquivo });
  // The shift is given as text. Moved by 5 s, "cedo" would end at -1 and is dropped, "meio" would
  // run from -2 to 2 and is clipped to start at 0, and "breve" lands at 3 to 3.4. The three cards
  // of the first import are replaced by these two.
  const { cartelas, substituidas, ignorados, aviso } = await chamar(importarSrt, {
    projeto,
    arquivo,
    deslocar: '-5',
  });
  assert.deepEqual([cartelas, substituidas], [2, 3]);
  assert.deepEqual(ignorados, [
    { bloco: 'sem tempo', motivo: 'sem linha de tempo (-->)' },
    { bloco: 'cedo', motivo: 'ficou antes do tempo zero depois de deslocar' },
  ]);
  // "breve" lasts 0.4 s, less than the 1 s minimum, but keeps its time: an import warns where
  // captioning would lengthen the card.
  assert.match(
    String(aviso),
    /^1 cartela\(s\) do SRT passam da régua de leitura \(20 cps, 1–7 s, 2 linhas\)/,
  );
  assert.deepEqual(await tempos(projeto), [
    ['meio', 0, 2],
    ['breve', 3, 3.4],
    ['à mão', 9, 10],
  ]);
  const [{ posicao, tamanho, animacao } = assert.fail()] = await cartelasDe(projeto);
  assert.deepEqual([posicao, tamanho, animacao], ['baixo', 0.62, 'nenhuma']);
  // The last block ends at 8.4 s, so a shift of 9 s leaves none.
  assert.match(await recusa(importarSrt, { projeto, arquivo, deslocar: -9 }), /nenhuma legenda sobrou/);
});

test('a line mended in an exported SRT is mended in the project, and nothing is added', async () => {
  const textos = ['um', 'dois', 'três'].map((texto, inicio) => ({ texto, inicio, fim: inicio + 1 }));
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 6)] }, { textos }]);
  const { arquivo } = await chamar(exportarSrt, { projeto });
  const escrito = await readFile(String(arquivo), 'utf8');
  await writeFile(String(arquivo), escrito.replace('dois', 'duas'));
  // The file is the project's own export, so the import compares it with the cards that are there:
  // one is corrected in place, and `cartelas` is 0 because none is new.
  const { cartelas, corrigidas } = await chamar(importarSrt, { projeto, arquivo });
  assert.deepEqual([cartelas, corrigidas], [0, 1]);
  assert.deepEqual(await tempos(projeto), [
    ['um', 0, 1],
    ['duas', 1, 2],
    ['três', 2, 3],
  ]);
});

test("a line mended in an exported SRT finds its card after the person's own edits, which stay", async () => {
  // "SOU O OSVALDO" occurs twice, at 1 and 4 s, so the text alone can't tell which card a changed
  // line belongs to.
  const frases =
    'BOM DIA|SOU O OSVALDO|NA PICINA|O OSVALDO NADA|SOU O OSVALDO|ATÉ MAIS|TODO DIA|DE GRAÇA'.split('|');
  const textos = frases.map((texto, i) => ({
    texto,
    inicio: i,
    fim: i + 1,
    origem: 'legenda',
    _ouvidaEm: '/a.mp4',
    _ouvidaAos: i,
  }));
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 8)] }, { textos }]);
  const { arquivo } = await chamar(exportarSrt, { projeto });
  // Plays someone who edits the exported file and imports it again. Here `replaceAll` changes each
  // occurrence, in contrast to the test after this one.
  const noArquivo = async (de: string, para: string) => {
    await writeFile(String(arquivo), (await readFile(String(arquivo), 'utf8')).replaceAll(de, para));
    return chamar(importarSrt, { projeto, arquivo });
  };
  // Plays the person at work in the editor: it reads the saved project, changes the cards of the
  // text track and writes it back.
  const naPagina = async (mudar: (textos: Cartela[]) => Cartela[]) => {
    const aberto = await salvo(projeto);
    aberto.trilhas[1]!.textos = mudar(aberto.trilhas[1]!.textos);
    await writeFile(projeto, JSON.stringify(aberto));
  };
  const corrigidas = new Map([
    ['NA PICINA', 'NA PISCINA'],
    ['O OSVALDO NADA', 'O OSVALDO NADOU'],
  ]);
  // The person removes the first two captions with their two seconds and corrects two others.
  // `_ouvidaAos` isn't moved, so it still tells where each card was heard although `inicio` is now
  // 2 s less.
  await naPagina(([, , ...resto]) =>
    resto.map((cartela) => ({
      ...cartela,
      texto: corrigidas.get(cartela.texto) ?? cartela.texto,
      inicio: cartela.inicio - 2,
      fim: cartela.fim - 2,
    })),
  );
  // Three lines of the file change. The first "SOU O OSWALDO" has lost its card, and "O OSWALDO
  // NADA" meets a card that the person has rewritten, so both are reported as left out. The second
  // "SOU O OSWALDO" reaches its card. "NA PICINA" didn't change in the file, so the person's "NA
  // PISCINA" stays.
  const { aviso } = await noArquivo('OSVALDO', 'OSWALDO');
  assert.match(String(aviso), /\. 2 legenda\(s\) ficaram de fora, .*: "SOU O OSWALDO", "O OSWALDO NADA" —/);
  await naPagina((cartelas) => cartelas.with(3, { ...cartelas[3]!, texto: 'ATÉ JÁ' }));
  // A second round on the same file: the line must now be compared with its state at the last
  // import, not with the first export.
  await noArquivo('SOU O OSWALDO', 'SOU OSWALDO');
  assert.deepEqual(await tempos(projeto), [
    ['NA PISCINA', 0, 1],
    ['O OSVALDO NADOU', 1, 2],
    ['SOU OSWALDO', 2, 3],
    ['ATÉ JÁ', 3, 4],
    ['TODO DIA', 4, 5],
    ['DE GRAÇA', 5, 6],
  ]);

  // With no caption left to match, the file is taken as a fresh import and all 8 of its lines
  // return.
  await naPagina(() => []);
  assert.equal((await chamar(importarSrt, { projeto, arquivo })).cartelas, 8, 'deleted captions come back');
});

test('lines joined or deleted in an exported SRT are so in the project, which the person has cut and captioned since', async () => {
  const textos = 'BOM DIA|SOU O|OSVALDO|É|ATÉ MAIS|TODO DIA|DE GRAÇA|TCHAU'.split('|').map((texto, i) => ({
    texto,
    inicio: i,
    fim: i + 1,
    origem: 'legenda',
    _ouvidaEm: '/a.mp4',
    _ouvidaAos: i,
  }));
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 8)] }, { textos }]);
  const arquivo = String((await chamar(exportarSrt, { projeto })).arquivo);
  const naPagina = await salvo(projeto);
  // The first card is gone, the rest move forward by 1 s, and a second "É" is added that was heard
  // at 8 s. The export doesn't know this one, so nothing done to the file may touch it.
  naPagina.trilhas[1]!.textos = [...textos.slice(1), { ...textos[3]!, inicio: 8, fim: 9, _ouvidaAos: 8 }].map(
    (cartela) => normalizarTexto({ ...cartela, inicio: cartela.inicio - 1, fim: cartela.fim - 1 }),
  );
  await writeFile(projeto, JSON.stringify(naPagina));
  // Changes the first occurrence only. The check before it matters because `replace` leaves the
  // text as it is when nothing matches, and the import would then prove nothing.
  const noArquivo = async (de: string, para: string) => {
    const escrito = await readFile(arquivo, 'utf8');
    assert.ok(escrito.includes(de));
    await writeFile(arquivo, escrito.replace(de, para));
    return String((await chamar(importarSrt, { projeto, arquivo })).aviso);
  };
  const lidas = async () => (await tempos(projeto)).map(([texto, inicio]) => `${inicio} ${texto}`).join('|');

  // Blocks 2 and 3 become one that ends where block 3 did, at 3 s in the file, which is 2 s in the
  // shortened project.
  const emUma = '3,000\nSOU O OSVALDO\n';
  const juntadas = await noArquivo('2,000\nSOU O\n\n3\n00:00:02,000 --> 00:00:03,000\nOSVALDO\n', emUma);
  assert.match(juntadas, /1 cartela\(s\) se juntaram à anterior, como no arquivo$/);
  assert.equal(await lidas(), '0 SOU O OSVALDO|2 É|3 ATÉ MAIS|4 TODO DIA|5 DE GRAÇA|6 TCHAU|7 É');
  // A colon instead of the comma spoils the time line of block 4. The caption must stay, since its
  // text is still in the file.
  await noArquivo('04,000\nÉ\n', '04:000\nÉ\n');
  assert.match(await lidas(), /\|2 É\|/, 'a block that nobody can read is not deleted');
  // Now the whole block goes, including the spoiled time line. Only the "É" at 2 s disappears; the
  // one at 7 s, added since the export, remains.
  const apagadas = await noArquivo('4\n00:00:03,000 --> 00:00:04:000\nÉ\n\n', '');
  assert.match(apagadas, /1 cartela\(s\) que o arquivo já não tem foram apagadas$/);
  assert.equal(await lidas(), '0 SOU O OSVALDO|3 ATÉ MAIS|4 TODO DIA|5 DE GRAÇA|6 TCHAU|7 É');
});

test('captions in a second language go to the empty track, and stay there when they are imported anew', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 6)] }, { textos: [] }, { textos: [] }]);
  // The file name is what distinguishes the imports: each call writes the file anew, with one
  // block at the same time, so the languages overlap completely.
  const importar = async (nome: string, texto: string) => {
    const arquivo = join(dirname(projeto), nome);
    await writeFile(arquivo, `00:00:01,000 --> 00:00:03,000\n${texto}\n`);
    await chamar(importarSrt, { projeto, arquivo });
  };
  await importar('pt.srt', 'olá');
  await importar('en.srt', 'hello');
  // The second `pt.srt` replaces "olá" on its own track and at the bottom, and "hello" keeps its
  // track and its place at the top.
  await importar('pt.srt', 'oi');
  const { trilhas } = await salvo(projeto);
  assert.deepEqual(
    trilhas.slice(1).map(({ textos }) => textos.map(({ texto, posicao }) => [texto, posicao])),
    [[['oi', 'baixo']], [['hello', 'topo']]],
  );
});

test('captions that are made anew stay beside the title on their track, and out of those in a second language', async () => {
  const titulo = { texto: 'Receita', inicio: 0, fim: 6, posicao: 'topo' };
  const clipes = [clipeDe(0, 6, { caminho: await fala })];
  // One track holds a title that stands for the whole 6 s, the other is empty. The order of the
  // calls decides who goes where: the captions of the speech come first and join the title, and
  // the import then takes the empty track.
  const projeto = await arquivoCom([{ clipes }, { textos: [titulo] }, { textos: [] }]);
  const arquivo = join(dirname(projeto), 'en.srt');
  await writeFile(arquivo, '00:00:00,500 --> 00:00:01,500\nbefore\n\n00:00:04,000 --> 00:00:06,000\nyears\n');
  await chamar(legendar, { projeto });
  await chamar(importarSrt, { projeto, arquivo });
  // The cards are regrouped into one word each, which means replacing them. "before" and "years"
  // stand at the same times as the spoken words, so time alone must not decide what is replaced.
  await chamar(legendar, { projeto, idioma: 'pt', palavras: 1 });
  const { trilhas } = await salvo(projeto);
  assert.deepEqual(
    trilhas.slice(1).map(({ textos }) => textos.map(({ texto }) => texto)),
    [
      ['Receita', 'ANTES', '1984', '2001'],
      ['before', 'years'],
    ],
  );
});

test('a translation that came first keeps its place and its times beside the captions of the speech', async () => {
  // The translation overlaps "1984 2001", which runs from 4 to 6 s, and already has the place at
  // the bottom. The new captions therefore go to the top, and the end at 5.9 s isn't adjusted to
  // theirs.
  const textos = [{ texto: 'years', inicio: 3.8, fim: 5.9, origem: 'srt', posicao: 'baixo', tamanho: 0.62 }];
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 6, { caminho: await fala })] }, { textos }]);
  await chamar(legendar, { projeto });
  assert.deepEqual(
    (await cartelasDe(projeto)).map(({ texto, posicao, fim }) => [texto, posicao, fim]),
    [
      ['antes', 'topo', 1.5],
      ['years', 'baixo', 5.9],
      ['1984 2001', 'topo', 6],
    ],
  );
});

test('the answer tells by how much captions must move that count from a full hour', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 6)] }]);
  const arquivo = join(dirname(projeto), 'tv.srt');
  // The caption counts from hour ten, while the video lasts 6 s. Taking off 10 x 3600 = 36000 s
  // brings 36002.5 to 2.5.
  await writeFile(arquivo, '10:00:02,500 --> 10:00:04,000\noi\n');
  const { aviso } = await chamar(importarSrt, { projeto, arquivo });
  // The suggested shift is taken from the end of the warning and passed back as it stands, so the
  // advice itself is put to the test. If the pattern doesn't match, `deslocar` is undefined and
  // the next call repeats the warning, which fails the check.
  const [, deslocar] = /depois do fim do vídeo .* deslocar:(-\d+)$/.exec(aviso ?? '') ?? [];
  assert.equal((await chamar(importarSrt, { projeto, arquivo, deslocar })).aviso, undefined);
  assert.deepEqual(await tempos(projeto), [['oi', 2.5, 4]]);
});

test('what the SRT tools refuse', async () => {
  const projeto = await arquivoCom([{}]);
  // The project has one track, without text, so `t0` is refused for its type and the last case
  // finds nothing to export. The `.mp4` cases are turned away for their ending, and only `.srt`
  // gets as far as the question whether the file exists.
  const casos = [
    [exportarSrt, { arquivo: '/v/a.mp4' }, /^arquivo precisa terminar em \.srt \(recebi a\.mp4\)/],
    [importarSrt, { arquivo: '/v/a.mp4' }, /^arquivo precisa terminar em \.srt/],
    [importarSrt, { arquivo: '/v/a.srt' }, /^o arquivo não existe: /],
    [exportarSrt, { trilha: 't0' }, /^a trilha "t0" não é de texto\.$/],
    [exportarSrt, {}, /nenhuma cartela de texto para exportar/],
  ] as const;
  for (const [qual, args, frase] of casos) assert.match(await recusa(qual, { projeto, ...args }), frase);
});

test('a take whose language was only guessed is captioned in that of the takes after it', async () => {
  // Two files of different length, so that each take has a sound of its own and the transcript of
  // one can't serve for the other.
  const guardadas = [await somDeFala(7, [0, 6.5]), await somDeFala(8, [0, 7.5])];
  const chute = { idioma: 'la', certeza: 0.3, segmentos: [[[' salve', 0, 6000] as Dito]] };
  const certa = { idioma: 'es', certeza: 0.98, segmentos: [[[' gente', 0, 7000] as Dito]] };
  // While nothing is known of the others, the guess is heard in the interface's language too.
  fingirWhisper(chute, chute, certa, { segmentos: [[[' hola', 0, 6000]]] });
  const clipes = guardadas.map((caminho, i) => clipeDe(7 * i, 7, { caminho }));
  const projeto = await arquivoCom([{ clipes }]);
  await chamar(legendar, { projeto });
  assert.deepEqual(
    (await cartelasDe(projeto)).map(({ texto }) => texto),
    ['HOLA', 'GENTE'],
  );
});

test('of two people with a microphone each, everybody gets the captions of what they say', async () => {
  // Turns phrases into faked words: phrase `i` starts at 1 s + 3 s for each one before it, and
  // each word lasts half a second. "faz quanto?" is thus heard at 1 to 2 s, and the second phrase
  // starts at 4 s.
  const ouvir = (...ditos: string[]) => ({
    segmentos: ditos.map((dito, i): Dito[] =>
      dito
        .split(' ')
        .map((palavra, n) => [` ${palavra}`, 1000 + i * 3000 + n * 500, 1500 + i * 3000 + n * 500]),
    ),
  });
  // Each microphone hears both people, but gets the words of the distant one wrong: "mês doido"
  // stands for "Mês e pouco.", and "traz canto" for "faz quanto?".
  fingirWhisper(ouvir('faz quanto?', 'mês doido'), ouvir('traz canto', 'Mês e pouco.'));
  // The third number makes a stretch faint. The first microphone is faint at 4 to 5 s and the
  // second at 1 to 2 s, exactly where their misheard phrases lie.
  const caminhos = [await somDeFala(6, [1, 2], [4, 5, 0.1]), await somDeFala(6, [1, 2, 0.1], [4, 5])];
  const projeto = await arquivoCom([
    { clipes: [clipeDe(0, 6, { mudo: true, grupo: 'g' })] },
    ...caminhos.map((caminho) => ({
      tipo: 'audio' as const,
      clipes: [clipeDe(0, 6, { caminho, grupo: 'g' })],
    })),
  ]);
  const legendas = [];
  const escritas: Cartela[][] = [];
  // The first track is captioned again at the end, to show that its misheard phrase doesn't return
  // once the other microphone has been heard.
  for (const trilha of ['t1', 't2', 't1']) {
    await chamar(legendar, { projeto, trilha });
    escritas.push(await cartelasDe(projeto));
    legendas.push(escritas.at(-1)!.map(({ texto }) => texto));
  }
  // The first time, nobody has heard the other one yet.
  assert.deepEqual(legendas, [
    ['FAZ QUANTO?', 'MÊS DOIDO'],
    ['FAZ QUANTO?', 'MÊS E POUCO.'],
    ['FAZ QUANTO?', 'MÊS E POUCO.'],
  ]);

  // What the editor has made of the faint recording gives way, too.
  const aberto = await salvo(projeto);
  // Puts back the cards of the first call, with "MÊS DOIDO" among them, and drops `origem` so that
  // they pass for cards of the editor.
  aberto.trilhas.at(-1)!.textos = escritas[0]!.map(({ origem, ...cartela }) => cartela);
  await writeFile(projeto, JSON.stringify(aberto));
  await chamar(legendar, { projeto, trilha: 't2' });
  assert.deepEqual(
    (await cartelasDe(projeto)).map(({ texto }) => texto),
    ['FAZ QUANTO?', 'MÊS E POUCO.'],
  );
});
