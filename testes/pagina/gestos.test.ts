/*
 * Drives the editor's timeline in a browser page with mouse, wheel and keys, then compares what
 * the project holds with the expected spans. Each test opens a page with abrir, which loads a
 * project through por; gestures then take points as a second and a height, so their numbers hold
 * for the 50 px a second that por sets. The outcome is read back from the page: spans with
 * desenho, the whole project with texto, the undo steps with passos. The encoded film in filme is
 * shared by the tests, while the selection, the project and the undo steps build up within one
 * test, so the order of its gestures matters.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { digitar } from './inspetor.ts';
import { apontar, arrastar, assentar, comTecla, type Lugar, segurar, soltar } from './mao.ts';
import { abrirPagina, nosVideos, passos, porProjeto, quadros } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

/** Heights on the canvas: the ruler, and the middle of each track. */
const [REGUA, V, A, TX] = [12, 52, 120, 175];
/**
 * The first two are rows inside the video track, where fade handles and keyframes are gripped.
 * DIVISA is the border under that track, and ABAIXO lies below the last track, where a drop makes
 * a new one.
 */
const [FILEIRA_DE_FADES, FILEIRA_DE_CHAVES, DIVISA, ABAIXO] = [32, 58, 94, 210];
const TRANCADA = 'trilha trancada — clique no cadeado para destrancar';

/**
 * Holds the promise and not the path, so that the film is encoded once and later calls await the
 * same work.
 */
let filme: Promise<string> | undefined;

/**
 * A clip or caption needs just the fields that matter to its test, as por fills in the rest of a
 * clip. A track that is left out is still made, but empty.
 */
type Trilhas = { v?: object[]; a?: object[]; textos?: object[]; trancada?: 'v' | 'a' };

/** At 50 px a second, with the tracks low enough to be all in view. A clip is seconds 2 to 4 of a file of 6, unless it says otherwise. */
async function abrir(t: TestContext, trilhas: Trilhas): Promise<Page> {
  const pagina = await abrirPagina(t);
  await por(pagina, trilhas);
  await pagina.evaluate(() => window.QTL.zoomVertical(0.7));
  return pagina;
}

async function por(pagina: Page, { v = [], a = [], textos = [], trancada }: Trilhas): Promise<void> {
  filme ??= nosVideos(video({ segundos: 6, largura: 90, altura: 160 }), 'filme.mp4');
  // With 2 s of file left on either side of seconds 2 to 4, a trim can lengthen a clip as well as
  // shorten it.
  const base = { caminho: await filme, entrada: 2, saida: 4, _duracaoArquivo: 6 };
  // The clip is spread after the base, so its own fields win: { entrada: 0, saida: 6 } gives a
  // clip of 6 s from the same file.
  const trilha = (id: string, tipo: string, clipes: object[]) => ({
    id,
    tipo,
    nome: id.toUpperCase(),
    trancada: trancada === id,
    clipes: clipes.map((clipe) => ({ ...base, ...clipe })),
  });
  // The order is fixed at video, audio, text. Expected spans are listed in that order, and tests
  // index trilhas[0] and trilhas[1] by it; a track made by a drop comes after them.
  const trilhas = [trilha('v', 'video', v), trilha('a', 'audio', a), { ...trilha('t', 'texto', []), textos }];
  await porProjeto(pagina, { versao: 2, trilhas });
  // Set after the project is loaded, since every press in the tests is computed for this scale:
  // 0.1 s is 5 px, near enough to an edge to grip it for a trim.
  await pagina.evaluate(() => window.QTL.escala(50));
}

/** Each track as the spans of its items: "0–2 2–4.5". */
function desenho(pagina: Page): Promise<string[]> {
  // Items come in the order of the project's arrays and are not sorted here, so an expected string
  // also checks that order. Going through Number drops float noise and trailing zeros: 17.50
  // becomes 17.5.
  return pagina.evaluate(() => {
    const trecho = (de: number, ate: number) => `${Number(de.toFixed(2))}–${Number(ate.toFixed(2))}`;
    return window.APP.projeto.trilhas.map(({ clipes, textos }) =>
      [
        ...clipes.map((clipe) => trecho(clipe.inicio, clipe.inicio + window.QTL.duracaoClipe(clipe))),
        ...textos.map(({ inicio, fim }) => trecho(inicio, fim)),
      ].join(' '),
    );
  });
}

/**
 * Comparing the whole project as text catches a change in any field that JSON keeps, also one that
 * the spans do not show.
 */
const texto = (pagina: Page) => pagina.evaluate(() => JSON.stringify(window.APP.projeto));
const clipe = (pagina: Page, i: number) =>
  pagina.evaluate((indice) => window.APP.projeto.trilhas[0]!.clipes[indice]!, i);
const aviso = (pagina: Page) => pagina.locator('#aviso').textContent();

/** "v1 [v0 v1]": the main selection and the multiple one, which editor and timeline must agree on. */
async function selecao(pagina: Page): Promise<string> {
  // An index is a place in its track at this moment: when a drop reorders the clips, the same clip
  // gets another name. No main selection reads as "-".
  const [doEditor, daTimeline] = await pagina.evaluate(() =>
    [window.APP, window.QTL.estado].map(({ selecao: uma, selecaoMultipla }) => {
      const nome = (lugar: typeof uma) => (lugar ? lugar.trilha + lugar.indice : '-');
      return `${nome(uma)} [${selecaoMultipla.map(nome).join(' ')}]`;
    }),
  );
  assert.equal(doEditor, daTimeline);
  return doEditor!;
}

test('ten clips are cut into shape with the mouse, and undone gesture by gesture', async (t) => {
  const chaves = [{ t: 1, escala: 2 }];
  const v = Array.from({ length: 10 }, (_, i) => ({ inicio: 2 * i, chaves: i === 3 ? chaves : null }));
  const pagina = await abrir(t, { v, textos: [{ texto: 'oi', inicio: 1, fim: 3 }] });
  const estados: string[] = [];
  // Stores the project as it was before the gesture, then demands exactly as many undo steps as
  // there are stored states. A gesture that left two steps, or none, fails at once, and the states
  // serve the undo loop at the end.
  const gesto = async (acao: () => Promise<unknown>, ...trilhas: string[]) => {
    estados.push(await texto(pagina));
    await acao();
    assert.equal((await passos(pagina)).length, estados.length);
    if (trilhas.length) assert.deepEqual((await desenho(pagina)).slice(0, trilhas.length), trilhas);
  };

  // A press at 1.9 grips the end of the first clip, at 2. Pulling it back by 1 s leaves 0–1, and
  // all nine clips behind it close the gap by moving 1 s to the left.
  await gesto(() => arrastar(pagina, [1.9, V], [0.9, V]), '0–1 1–3 3–5 5–7 7–9 9–11 11–13 13–15 15–17 17–19');
  // The start of the second clip is pulled 1 s to the left, yet the clip still begins at 1: it
  // gains a second of file at its head, becomes 1–4, and pushes the later ones to the right.
  await gesto(
    () => arrastar(pagina, [1.1, V], [0.1, V]),
    '0–1 1–4 4–6 6–8 8–10 10–12 12–14 14–16 16–18 18–20',
  );
  // The blade cuts 10–12 at 11, and the arrow must be back before the next gesture, or that press
  // would cut too.
  await gesto(async () => {
    await pagina.evaluate(() => window.QTL.ferramenta('lamina'));
    await arrastar(pagina, [11, V]);
    await pagina.evaluate(() => window.QTL.ferramenta('seta'));
  }, '0–1 1–4 4–6 6–8 8–10 10–11 11–12 12–14 14–16 16–18 18–20');
  // The last clip moves from 18–20 to 17.5–19.5 and so covers the last 0.5 s of 16–18. That
  // overlap becomes the transition, and it is the earlier clip, index 9, that carries it.
  await gesto(
    () => arrastar(pagina, [19, V], [18.5, V]),
    '0–1 1–4 4–6 6–8 8–10 10–11 11–12 12–14 14–16 16–18 17.5–19.5',
  );
  const { transicao, transicaoDuracao } = await clipe(pagina, 9);
  assert.deepEqual([transicao, transicaoDuracao], ['fade', 0.5]);

  // The handle is pulled far beyond the end of the clip 4–6, but the fade stops at 1.8 s, short of
  // the clip's 2 s. Picture and sound get the same value.
  await gesto(() => arrastar(pagina, [4.1, FILEIRA_DE_FADES], [9, V]));
  const { fadeEntrada, fadeAudioEntrada } = await clipe(pagina, 2);
  assert.deepEqual([fadeEntrada, fadeAudioEntrada], [1.8, 1.8]);

  // The key at t 1 of the clip 6–8 is drawn at second 7. Dragging it to 12 would make t 6, so it
  // is held at the clip's length, t 2, and the fields it lacked are filled in.
  await gesto(() => arrastar(pagina, [7, FILEIRA_DE_CHAVES], [12, A]));
  const levada = { t: 2, escala: 2, x: 0, y: 0, rotacao: 0, opacidade: 1, _momento: 'marcado' };
  assert.deepEqual((await clipe(pagina, 3)).chaves, [levada]);
  // The key now stands at 6 + 2 = 8. The double click is built from raw mouse calls because the
  // second press must carry a click count of 2. With its last key gone the clip holds null, not an
  // empty list.
  await gesto(async () => {
    await apontar(pagina, [8, FILEIRA_DE_CHAVES]);
    await pagina.mouse.down();
    await pagina.mouse.up();
    await pagina.mouse.down({ clickCount: 2 });
    await pagina.mouse.up({ clickCount: 2 });
    await assentar(pagina);
  });
  assert.equal((await clipe(pagina, 3)).chaves, null);

  // The caption 1–3 is moved by 3.1 s, which would put it at 4.1, but it settles on the cut at 4.
  // The next press, at 5.9, therefore grips its end at 6 and pulls it to 7.
  await gesto(() => arrastar(pagina, [2, TX], [5.1, TX]));
  await gesto(() => arrastar(pagina, [5.9, TX], [6.9, TX]));
  // Gripped 1 s after its start and dropped at 3.1, the clip begins at 2.1 on a fourth track. Its
  // old neighbour, index 9, overlaps nothing now, so its transition must fall back to a plain cut.
  await gesto(
    () => arrastar(pagina, [18.5, V], [3.1, ABAIXO]),
    '0–1 1–4 4–6 6–8 8–10 10–11 11–12 12–14 14–16 16–18',
    '',
    '4–7',
    '2.1–4.1',
  );
  assert.equal((await clipe(pagina, 9)).transicao, 'corte');
  assert.equal((await passos(pagina)).at(-1), 'mover entre trilhas');
  // The border moves by 21 px, from 91 to 112. At the vertical zoom of 0.7 that is 30 units of
  // track height, which brings it to 130.
  await gesto(() => arrastar(pagina, [5, DIVISA - 3], [5, DIVISA + 18]));
  assert.equal(await pagina.evaluate(() => window.APP.projeto.trilhas[0]!.altura), 130);

  // Undo gives back the newest state first, hence the reversed list. Each step must restore the
  // exact text stored before its gesture, and none may be left over.
  for (const estado of estados.reverse()) {
    await pagina.evaluate(() => window.desfazer());
    assert.equal(await texto(pagina), estado);
  }
  assert.deepEqual(await passos(pagina), []);
});

// Both clips run from 0 to 2. Only the picture is trimmed, yet the clip marked _simplesMusica must
// end at 1 with it, or the film would stay 2 s long.
test('music that ends with the film follows a trim, and so does the length that the player shows', async (t) => {
  const pagina = await abrir(t, { v: [{}], a: [{ _simplesMusica: true }] });
  await arrastar(pagina, [1.9, V], [0.9, V]);
  assert.deepEqual(await desenho(pagina), ['0–1', '0–1', '']);
  assert.equal(await pagina.textContent('#t-total'), '/ 00:01.00');
});

test('linked clips move and trim together, and all return from a drop that is refused', async (t) => {
  // The linked sound plays 6 s of file at double speed, so it covers 1–4 while its picture covers
  // 2–4. The unequal spans show whether a gesture moves partners by the same distance.
  const pagina = await abrir(t, {
    v: [{ inicio: 2, grupo: 'g' }, { inicio: 6 }],
    a: [{ inicio: 1, grupo: 'g', velocidade: 2, entrada: 0, saida: 6 }, { inicio: 10 }],
  });
  await arrastar(pagina, [3, V], [0, V], [8, TX]);
  assert.deepEqual(await desenho(pagina), ['2–4 6–8', '1–4 10–12', '']);
  assert.equal(await aviso(pagina), 'T não recebe video');
  assert.deepEqual(await passos(pagina), []);

  // The end goes back to 2 and then out to 3.4, and what counts is the net 0.5 s. The label gives
  // the new length, the change, and the two clips that are trimmed; after the release both tracks
  // close up by 0.5 s.
  await segurar(pagina, [3.9, V], [2, V], [3.4, V]);
  assert.equal(await pagina.evaluate(() => window.QTL.estado.rotuloAparo?.texto), '1,50s (−0,50) ·2');
  await soltar(pagina);
  assert.deepEqual(await desenho(pagina), ['2–3.5 5.5–7.5', '1–3.5 9.5–11.5', '']);

  // The hand moves 2.5 s to the left, but the linked sound starts at 1 and cannot go below 0. The
  // whole group therefore moves by 1 s, which leaves the picture at 1 and not at 0.
  await arrastar(pagina, [3, V], [0.5, V]);
  assert.deepEqual(await desenho(pagina), ['1–2.5 5.5–7.5', '0–2.5 9.5–11.5', '']);
  // Moving by 14 s carries the pair past the second clips, so each track is put in order again.
  // The selection has to follow its clip from index 0 to index 1.
  await arrastar(pagina, [1.5, V], [15.5, V]);
  assert.deepEqual(await desenho(pagina), ['5.5–7.5 15–16.5', '9.5–11.5 14–16.5', '']);
  assert.equal(await selecao(pagina), 'v1 []');

  const pares = [0, 2].map((inicio) => ({ inicio, grupo: `g${inicio}` }));
  await por(pagina, { v: pares, a: pares });
  // A list of one point is a plain click. The click and the Control click select both pairs, so
  // the drag moves all four clips by 4 s, and the trim that follows takes 0.5 s off each of them.
  await arrastar(pagina, [1, V]);
  await comTecla(pagina, 'Control', () => arrastar(pagina, [3, V]));
  await arrastar(pagina, [3, V], [7, V]);
  assert.deepEqual(await desenho(pagina), ['4–6 6–8', '4–6 6–8', '']);
  await arrastar(pagina, [7.9, V], [7.4, V]);
  assert.deepEqual(await desenho(pagina), ['4–5.5 5.5–7', '4–5.5 5.5–7', '']);
});

test('captions go along with the take that says them, and a title with the whole film', async (t) => {
  // The list of words is what tells a spoken caption from a title: such a caption follows the clip
  // beneath it, while the title here has none.
  const dita = (inicio: number) => ({
    texto: 'oi',
    inicio,
    fim: inicio + 1,
    palavras: [{ texto: 'oi', de: 0, ate: 1 }],
  });
  const par = { inicio: 2, grupo: 'g' };
  const textos = [dita(0.5), dita(2.5), { texto: 'Título', inicio: 5, fim: 8 }];
  const pagina = await abrir(t, { v: [{ inicio: 0 }, { ...par, mudo: true }], a: [par], textos });
  const antes = await texto(pagina);
  const desfazer = async () => {
    await pagina.evaluate(() => window.desfazer());
    assert.equal(await texto(pagina), antes);
  };

  // A drop that is refused, and an edit that ends the drag. On the way, the take's own caption is no magnet to it.
  await segurar(pagina, [3, V], [11, V], [11.6, V]);
  // While the clip is held the captions keep their old order, with 11.1–12.1 before 5–8; they are
  // sorted once it is dropped.
  assert.deepEqual(await desenho(pagina), ['0–2 10.6–12.6', '10.6–12.6', '0.5–1.5 11.1–12.1 5–8']);
  await apontar(pagina, [11, TX]);
  await soltar(pagina);
  assert.equal(await texto(pagina), antes);
  // The undo comes while the button is still down. It must restore the project and end the drag,
  // so that the later release writes nothing.
  await segurar(pagina, [3, V], [11, V]);
  await desfazer();
  await soltar(pagina);

  await arrastar(pagina, [3, V], [11, V]);
  assert.deepEqual(await desenho(pagina), ['0–2 10–12', '10–12', '0.5–1.5 5–8 10.5–11.5']);
  await desfazer();
  await arrastar(pagina, [3, V], [11, ABAIXO]);
  assert.equal((await desenho(pagina))[2], '0.5–1.5 5–8 10.5–11.5');
  await desfazer();
  // With every clip selected the drag by 6 s moves the film as a whole, so the title goes along
  // too, from 5–8 to 11–14.
  await arrastar(pagina, [1, V]);
  await comTecla(pagina, 'Control', () => arrastar(pagina, [3, V]));
  await arrastar(pagina, [3, V], [9, V]);
  assert.equal((await desenho(pagina))[2], '6.5–7.5 8.5–9.5 11–14');
  await desfazer();

  // Typing a start moves the caption just as a drag does, by 12 s. The clip keeps index 0 though
  // it now lies behind the other one, while the captions are sorted.
  await arrastar(pagina, [1, V]);
  await digitar(pagina, 'Início', '12');
  assert.deepEqual(await desenho(pagina), ['12–14 2–4', '2–4', '2.5–3.5 5–8 12.5–13.5']);
});

test('in Simple mode a trim takes all captions along, and in the studio it says what does', async (t) => {
  const dita = (inicio: number) => ({
    texto: 'oi',
    inicio,
    fim: inicio + 1,
    palavras: [{ texto: 'oi', de: 0, ate: 1 }],
  });
  const textos = [dita(0.8), dita(2.5), { texto: 'Título', inicio: 3, fim: 4 }];
  const pagina = await abrir(t, {
    v: [{ inicio: 0 }, { inicio: 2, grupo: 'g', mudo: true }],
    a: [{ inicio: 2, grupo: 'g' }],
    textos,
  });
  const antes = await texto(pagina);
  // Written straight into the project and not through window.mudar, so the undo at the end of each
  // round is meant for the trim alone.
  const calar = (mudo: boolean) =>
    pagina.evaluate((calada) => Object.assign(window.APP.projeto.trilhas[1]!, { mudo: calada }), mudo);
  // A voice that stays behind is worse than a caption, and is told instead.
  for (const [mudo, ficaram] of [
    [true, 'as legendas não acompanharam — "Tirar trecho" leva tudo junto'],
    [
      false,
      'as vozes e as suas imagens se separaram — desfaça: "Tirar trecho" tira tudo junto, e "Mudo" cala uma tosse',
    ],
  ] as const) {
    await calar(mudo);
    // The trim takes 0.5 s off the head of the first clip, and the second picture moves up to 1.5.
    // Its linked sound stays at 2–4 and the captions stay too; which of the two is told depends on
    // whether the sound track is muted.
    await arrastar(pagina, [0.1, V], [0.6, V]);
    assert.deepEqual(await desenho(pagina), ['0–1.5 1.5–3.5', '2–4', '0.8–1.8 2.5–3.5 3–4']);
    await esperarTexto(pagina, '#aviso', ficaram);
    await pagina.evaluate(() => window.desfazer());
  }

  await pagina.click('#modos [data-modo="simples"]');
  await assentar(pagina);
  // The presses below are reckoned at 50 px a second, so the scale is set again once the mode has
  // changed.
  await pagina.evaluate(() => window.QTL.escala(50));
  await arrastar(pagina, [0.1, V], [0.6, V]);
  // Here everything behind the cut moves by the same 0.5 s: the sound to 1.5–3.5, the spoken
  // captions and the title alike.
  assert.deepEqual(await desenho(pagina), ['0–1.5 1.5–3.5', '1.5–3.5', '0.3–1.3 2–3 2.5–3.5']);
  await pagina.evaluate(() => window.desfazer());
  assert.equal(await texto(pagina), antes);
});

test('a clip that the film hides is told of, and so is one that hides another one of its track', async (t) => {
  const pagina = await abrir(t, { v: [{ inicio: 0, entrada: 0, saida: 6 }, { inicio: 8 }] });
  const desfazer = () => pagina.evaluate(() => window.desfazer());
  const [ESCONDIDO, ESCONDE] = [
    /outro clipe o esconde — numa trilha abaixo/,
    /esconde outro clipe desta trilha/,
  ];
  const soltarEm = (segundo: number, trilha: number) =>
    pagina.evaluate(
      ([t, i]) => {
        const alvo = window.APP.projeto.trilhas[i]!;
        window.adicionarNaTimeline(window.APP.projeto.trilhas[0]!.clipes[0]!.caminho, alvo, t);
      },
      [segundo, trilha] as const,
    );
  // The long clip covers 0–6 and the short one 8–10. A file added at 6 runs to 12 and covers the
  // short one, whereas a drag to 6.5 puts that at 5.5–7.5, half a second over the long one, which
  // is a transition. Both notices contain "esconde", so the null cases rule out either.
  const casos: [nome: string, acao: () => Promise<unknown>, noticia: RegExp | null][] = [
    ['dragged into a longer one', () => arrastar(pagina, [9, V], [3, V]), ESCONDIDO],
    ['dropped at the very start of another one', () => soltarEm(0, 0), ESCONDE],
    ['dropped before another one', () => soltarEm(6, 0), ESCONDE],
    ['dragged to where a transition shows both', () => arrastar(pagina, [9, V], [6.5, V]), null],
    [
      'pasted over another one',
      async () => {
        await arrastar(pagina, [3, V]);
        await pagina.evaluate(() => window.QTL.cursor(6));
        await pagina.keyboard.press('Control+c');
        await pagina.keyboard.press('Control+v');
      },
      ESCONDE,
    ],
    ['dragged below, over the film', () => arrastar(pagina, [9, V], [3, ABAIXO]), null],
  ];
  for (const [nome, acao, noticia] of casos) {
    await acao();
    const dito = (await aviso(pagina)) ?? '';
    if (noticia) assert.match(dito, noticia, nome);
    else assert.doesNotMatch(dito, /esconde/, nome);
    await desfazer();
  }

  // First the long clip goes to a new track below, without moving in time. A lower track is drawn
  // over an upper one, so the short clip, dragged to 2–4 on its own track, is hidden from there.
  await arrastar(pagina, [3, V], [3, ABAIXO]);
  await arrastar(pagina, [9, V], [3, V]);
  assert.match((await aviso(pagina)) ?? '', ESCONDIDO);
});

test('a dropped sound lies beside its like, and is told of where it meets another one of its track', async (t) => {
  const deSegundos = (n: number) =>
    nosVideos(midia(`som-${n}.wav`, ['-f', 'lavfi', '-i', `sine=d=${n}`]), `som-${n}.wav`);
  const [curto, frase, cancao] = await Promise.all([2, 3, 30].map(deSegundos));
  const a = [{ caminho: frase, inicio: 0, entrada: 0, saida: 3, _duracaoArquivo: 3 }];
  const pagina = await abrir(t, { v: [{ inicio: 0, entrada: 0, saida: 6 }], a });
  // Both files must have a duration in the library before they are dropped. The sentence of 3 s is
  // not waited for, as its clip already states its length.
  const medidos = (sons: (string | undefined)[]) =>
    sons.every((som) =>
      window.APP.itens.some((item) => item.caminho === som && 'duracao' in item && item.duracao),
    );
  await pagina.waitForFunction(medidos, [curto, cancao], { timeout: PRAZO_LONGO });
  // The track is where the sound is dropped, onde is the index where it must end up, and junto
  // says whether the overlap is told. Dropped on the picture, the short sound joins the sentence
  // on track 1, while the song gets a new track, index 3; dropped on track 1 itself, the song
  // stays there.
  const casos: [nome: string, trilha: number, caminho: string, onde: number, junto: boolean][] = [
    ['a sentence on its picture', 0, curto!, 1, true],
    ['a song on a picture', 0, cancao!, 3, false],
    ['a song on the track of a sentence', 1, cancao!, 1, true],
  ];
  for (const [nome, trilha, caminho, onde, junto] of casos) {
    const ficou = await pagina.evaluate(
      ([i, arquivo]) => {
        const { trilhas } = window.APP.projeto;
        const clipe = window.adicionarNaTimeline(arquivo, trilhas[i], 1);
        return trilhas.findIndex(({ clipes }) => clipes.includes(clipe));
      },
      [trilha, caminho] as const,
    );
    assert.equal(ficou, onde, nome);
    assert.equal(/toca junto com outro som/.test((await aviso(pagina)) ?? ''), junto, nome);
    await pagina.evaluate(() => window.desfazer());
  }
});

test('the needle stays on a film that gets shorter', async (t) => {
  const pagina = await abrir(t, { v: [{ inicio: 0, entrada: 0, saida: 6 }, { inicio: 8 }] });
  await pagina.evaluate(() => window.QTL.cursor(9.5));
  await arrastar(pagina, [9.9, V], [8.9, V]);
  const agulha = () => pagina.evaluate(() => window.QTL.cursor());
  // The film now ends at 9, and the needle is put 0.05 s before that, where there is still a
  // picture. Undoing the trim also brings it back to 9.5.
  assert.equal(await agulha(), 8.95);
  await pagina.evaluate(() => window.desfazer());
  assert.equal(await agulha(), 9.5);
});

test('what the blade has cut loose stays where it is, and half of a film takes only its own sound along', async (t) => {
  // The whole clip covers 0–4, and a and b are its two halves as the blade leaves them, with b out
  // of the group. In these cases a whole partner is split when a linked half moves or is trimmed:
  // drag a from 1 to 7 and the sound 0–4 becomes 2–4, loose, and 6–8, linked.
  const [inteiro, a, b, outro] = [
    { inicio: 0, saida: 6, grupo: 'g' },
    { inicio: 0, grupo: 'g' },
    { inicio: 2, entrada: 4, saida: 6 },
    { inicio: 6, grupo: 'h' },
  ];
  const depoisDe = { ...b, grupo: 'g' };
  /** With the groups: "g-" is a linked clip and a loose one. */
  const casos: [v: object[], a: object[], arrasto: [Lugar, Lugar], depois: string[]][] = [
    [
      [a, b],
      [inteiro],
      [
        [1, V],
        [7, V],
      ],
      ['2–4 6–8 -g', '2–4 6–8 -g'],
    ],
    [
      [a, b],
      [inteiro],
      [
        [3, V],
        [9, V],
      ],
      ['0–2 8–10 g-', '0–4 g'],
    ],
    [
      [a, b],
      [inteiro],
      [
        [1.9, V],
        [1.4, V],
      ],
      ['0–1.5 1.5–3.5 g-', '0–1.5 1.5–3.5 g-'],
    ],
    [
      [{ ...a, grupo: null }, depoisDe],
      [inteiro],
      [
        [2.1, V],
        [2.6, V],
      ],
      ['0–2 2–3.5 -g', '0–2 2–3.5 -g'],
    ],
    [
      [inteiro],
      [a, b],
      [
        [1.9, A],
        [0.9, A],
      ],
      ['0–4 g', '0–1 1–3 g-'],
    ],
    [
      [inteiro],
      [a, b],
      [
        [3.9, V],
        [2.9, V],
      ],
      ['0–3 g', '0–2 2–4 g-'],
    ],
    [
      [inteiro, outro],
      [a, b, outro],
      [
        [7, V],
        [10, V],
      ],
      ['0–4 9–11 gh', '0–2 2–4 9–11 g-h'],
    ],
  ];
  const pagina = await abrir(t, {});
  const cena = async () => {
    const grupos = await pagina.evaluate(() =>
      window.APP.projeto.trilhas.map(({ clipes }) => clipes.map(({ grupo }) => grupo ?? '-').join('')),
    );
    return (await desenho(pagina)).slice(0, 2).map((trechos, i) => `${trechos} ${grupos[i]}`);
  };
  for (const [v, sons, [de, ate], depois] of casos) {
    await por(pagina, { v: v.map((filme) => ({ ...filme, mudo: true })), a: sons });
    const antes = await texto(pagina);
    // A click, a way there and back, and a drop that is refused.
    await arrastar(pagina, de);
    await arrastar(pagina, de, ate, de);
    // Moves are pressed on whole seconds and trims on fractions such as 1.9, so this picks the
    // moves; only those can be dropped on another track. Any split made on the way has to be
    // undone without a trace.
    if (de[0] % 1 === 0) await arrastar(pagina, de, [ate[0], TX]);
    assert.equal(await texto(pagina), antes);
    assert.deepEqual(await passos(pagina), []);
    await arrastar(pagina, de, ate);
    assert.deepEqual(await cena(), depois);
    await pagina.evaluate(() => window.desfazer());
    assert.equal(await texto(pagina), antes);
  }
});

test('clicks and the band select, and a locked track refuses every edit', async (t) => {
  const v = [0, 3, 6].map((inicio) => ({ inicio, grupo: inicio ? null : 'g' }));
  const pagina = await abrir(t, { v, a: [{ inicio: 0, grupo: 'g' }], trancada: 'a' });
  // Each case starts from the selection that the one before it left. A Control click on v0 drops
  // it and makes v2 the main one; the Shift click then fills the range from v2 back to v0. The
  // band from 5.5 to 1 misses the clip at 6, but does take the locked one.
  const casos: [() => Promise<unknown>, string][] = [
    [() => arrastar(pagina, [1, V]), 'v0 []'],
    [() => arrastar(pagina, [1, A], [5, A]), 'v0 []'],
    [() => comTecla(pagina, 'Control', () => arrastar(pagina, [7, V])), 'v0 [v0 v2]'],
    [() => comTecla(pagina, 'Control', () => arrastar(pagina, [1, V])), 'v2 [v2]'],
    [() => comTecla(pagina, 'Shift', () => arrastar(pagina, [1, V])), 'v2 [v0 v1 v2]'],
    [() => arrastar(pagina, [4, V]), 'v1 []'],
    [() => arrastar(pagina, [5.5, A], [1, V]), '- [v0 v1 a0]'],
  ];
  for (const [acao, esperada] of casos) {
    await acao();
    assert.equal(await selecao(pagina), esperada);
  }
  assert.equal(await aviso(pagina), TRANCADA);
  assert.deepEqual(await passos(pagina), []);

  // The two selected pictures move by 10 s, and the locked sound stays at 0–2 although it is
  // selected as well. The selection then names the pictures by their new indices, v1 and v2.
  await arrastar(pagina, [1, V], [11, V]);
  assert.deepEqual(await desenho(pagina), ['6–8 10–12 13–15', '0–2', '']);
  assert.equal(await selecao(pagina), 'v1 [v1 v2 a0]');

  const antes = await texto(pagina);
  await arrastar(pagina, [7, V], [3, A]);
  await pagina.evaluate(() => window.QTL.ferramenta('lamina'));
  await arrastar(pagina, [1, A]);
  assert.equal(await texto(pagina), antes);
});

test('a drag ends when the project changes under it, or the window loses the focus', async (t) => {
  const pagina = await abrir(t, { v: [{ inicio: 0 }, { inicio: 2 }] });
  // The trim label is gone as soon as the drag has ended, so it is checked before the hand goes
  // on. The move to 3 and the release that follow must then change nothing.
  const interromper = async (mudanca: () => unknown) => {
    await segurar(pagina, [1.9, V], [1.4, V]);
    await pagina.evaluate(mudanca);
    assert.equal(await pagina.evaluate(() => window.QTL.estado.rotuloAparo), null);
    await apontar(pagina, [3, V]);
    await soltar(pagina);
    return (await desenho(pagina))[0];
  };
  assert.equal(await interromper(() => window.desfazer()), '0–2 2–4');
  assert.deepEqual(await passos(pagina), []);
  // The second clip closes up when a trim is finished, not while it is held. A redo leaves the
  // gap, 0–1.5 and 2–4, whereas the loss of focus finishes the trim and gives 1.5–3.5.
  assert.equal(await interromper(() => window.refazer()), '0–1.5 2–4');
  await pagina.evaluate(() => window.desfazer());
  assert.equal(await interromper(() => window.dispatchEvent(new Event('blur'))), '0–1.5 1.5–3.5');
  await pagina.evaluate(() => window.desfazer());
  const remover = () => window.mudar('remover', () => window.APP.projeto.trilhas[0]!.clipes.shift());
  assert.equal(await interromper(remover), '2–4');
});

test('a drag goes on when the engine answers what was asked for before it', async (t) => {
  const pagina = await abrir(t, { v: [{ inicio: 0 }, { inicio: 2 }] });
  // The route is handed to the promise and left unanswered, so the test decides when the engine's
  // reply arrives.
  const perguntado = new Promise<Route>((chegou) => {
    void pagina.route('**/api/sondar*', chegou, { times: 1 });
  });
  await arrastar(pagina, [3, V]);
  // The void keeps evaluate from waiting for the function, which cannot finish before the held
  // request is answered below.
  await pagina.evaluate(() => void window.FUNCOES.find(({ id }) => id === 'separar_audio')!.executar());
  const rota = await esperar('the question for the sound', perguntado);
  await segurar(pagina, [1.9, V], [1.4, V]);
  await Promise.all([pagina.waitForResponse('**/api/sondar*'), rota.fulfill({ json: { canais: 2 } })]);
  await quadros(pagina);
  await apontar(pagina, [0.9, V]);
  await soltar(pagina);
  // Two steps are due, the separated sound and the trim. That sound belongs to the second clip,
  // 2–4, and must follow it to 1–3, though it appeared in the middle of the drag.
  await pagina.waitForFunction(() => window.APP.desfazer.length === 2);
  assert.deepEqual((await desenho(pagina)).slice(0, 2), ['0–1 1–3', '1–3']);
});

test('a file is measured before its first trim, also when the hand is quicker than the engine', async (t) => {
  const pagina = await abrir(t, {});
  const caminho = await nosVideos(video({ segundos: 3, largura: 90, altura: 160 }), 'longe/curto.mp4');
  let responder = () => {};
  const liberada = new Promise<void>((liberar) => {
    responder = liberar;
  });
  // Every question about a file waits on the same promise, so the whole first drag is over before
  // any length is known. Once released, later questions pass straight through.
  await pagina.route('**/api/sondar*', (rota) => liberada.then(() => rota.continue()));
  const clipes = [0, 2].map((inicio) => ({ caminho, inicio, saida: 2 }));
  // Loaded without por, whose base would already give the clip a _duracaoArquivo and leave nothing
  // to measure.
  await porProjeto(pagina, { versao: 2, trilhas: [{ id: 'v', tipo: 'video', clipes }] });
  await pagina.evaluate(() => window.QTL.escala(50));

  await arrastar(pagina, [1.9, V], [9, V]);
  responder();
  await pagina.waitForFunction(() => window.APP.desfazer.length === 1);
  // The hand went to 9, but the file has 3 s, so the first clip ends at 3. The second clip needs
  // no wait, since its file is measured by now.
  assert.equal((await desenho(pagina))[0], '0–3 3–5');
  await arrastar(pagina, [4.9, V], [12, V]);
  assert.equal((await desenho(pagina))[0], '0–3 3–6');
});

test('needle, wheel, hand and overview strip move the view and leave no step', async (t) => {
  const pagina = await abrir(t, { v: [{ inicio: 4 }, { inicio: 98 }] });
  const ler = (campo: 'cursor' | 'escala' | 'deslocamento' | 'zoomV') =>
    pagina.evaluate((nome) => Number(window.QTL.estado[nome].toFixed(2)), campo);
  const rodar = (tecla: string, dy: number) =>
    comTecla(pagina, tecla, () => pagina.mouse.wheel(0, dy).then(() => assentar(pagina)));

  // A press on the ruler keeps leading the needle even when the hand slips down onto a track. The
  // click at 6.1 on an empty stretch, by contrast, settles on the clip's end at 6.
  await arrastar(pagina, [2, REGUA], [2.1, V]);
  assert.equal(await ler('cursor'), 2.1);
  await arrastar(pagina, [6.1, A]);
  assert.equal(await ler('cursor'), 6);

  await comTecla(pagina, 'Alt', () => arrastar(pagina, [5, V], [4, V]));
  assert.deepEqual([await ler('deslocamento'), await selecao(pagina)], [1, '- []']);
  await apontar(pagina, [12.4, V]);
  await rodar('Control', -100);
  // The zoom keeps the second under the pointer in place. 12.4 lies 11.4 × 50 = 570 px from the
  // left; at 57 px a second that is 10 s, so the view must begin at 2.4.
  assert.deepEqual([await ler('escala'), await ler('deslocamento')], [57, 2.4]);
  // A wheel turn of 114 px at 57 px a second moves the view by 2 s, from 2.4 to 4.4.
  await rodar('Shift', 114);
  await rodar('Alt', 100);
  assert.deepEqual([await ler('deslocamento'), await ler('zoomV')], [4.4, 0.63]);

  const { x, y, width, height } = (await pagina.locator('#tl-canvas').boundingBox())!;
  // The strip lies along the bottom of the canvas. The hand leaves it to the right and upwards,
  // and the view still stops with the film's end, second 100, in its middle.
  await pagina.mouse.move(x + 100, y + height - 8);
  await pagina.mouse.down();
  await pagina.mouse.move(x + width + 20, y);
  await soltar(pagina);
  assert.equal(await pagina.evaluate((meio) => Math.round(window.QTL.seg(meio)), width / 2), 100);
  assert.deepEqual(await passos(pagina), []);
});

test('the pointer tells what a press would do, and the menu what it was asked over', async (t) => {
  const pagina = await abrir(t, {
    v: [{ inicio: 1, _silencios: [{ inicio: 2.5, fim: 3.35 }] }],
    textos: [{ texto: 'Uma frase longa demais para a sua caixa', inicio: 1, fim: 2 }],
  });
  const casos: [segundos: number, y: number, forma: string, dica: string][] = [
    [2, V, 'grab', 'pausa · 0,85 s'],
    [2.9, V, 'ew-resize', ''],
    [2.9, FILEIRA_DE_FADES, 'col-resize', ''],
    [5, DIVISA, 'ns-resize', ''],
    [1.5, TX, 'grab', 'Uma frase longa demais para a sua caixa'],
  ];
  for (const [segundos, y, ...esperado] of casos) {
    await apontar(pagina, [segundos, y]);
    const canvas = pagina.locator('#tl-canvas');
    assert.deepEqual(await canvas.evaluate((tela: HTMLElement) => [tela.style.cursor, tela.title]), esperado);
  }

  await pagina.evaluate(() => {
    // Replaces the handler that would open the menu with one that writes down its arguments. The
    // pointer still rests on the caption from the last case.
    window.QTL.estado.aoMenu = ({ trilha, tipo, indice, tempo }) =>
      window.aviso(`${trilha?.id} ${tipo} ${indice} ${tempo.toFixed(1)}`);
  });
  await pagina.mouse.down({ button: 'right' });
  await pagina.mouse.up({ button: 'right' });
  assert.deepEqual([await aviso(pagina), await selecao(pagina)], ['t texto 0 1.5', '- []']);
});
