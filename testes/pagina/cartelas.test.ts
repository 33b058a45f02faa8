// Titles and captions at the desk: the card's panel, the caption list, the models, SRT files and captions made
// from speech, used with real pointer and keyboard input.

import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import type { Cartela, PalavraCronometrada } from '../../comum/projeto.ts';
import { transcrever } from '../../motor/lib/fala/transcricao.ts';
import { normalizar } from '../../motor/lib/filme/projeto.ts';
import { pastaRenders } from '../../motor/lib/sistema/pastas.ts';
import { esperar } from '../esperar.ts';
import { video } from '../midia.ts';
import { type Dito, fingirModelo, fingirWhisper } from '../whisper.ts';
import { clicarNaTimeline } from './cromo.ts';
import { apontar, soltar } from './mao.ts';
import { abrirPagina, nosVideos, passos, porProjeto } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

/**
 * Each word has its start and end in milliseconds of the file. " fora" ends at 400, before the
 * second at which the clip enters its file, so it must not become a caption.
 */
const DITOS: Dito[] = [
  [' fora', 0, 400],
  [' use', 1000, 1400],
  [' o', 1400, 1800],
  [' cobrin', 1800, 2600],
];

/**
 * The times of the words count from the start of the card, not of the film: the last one ends at
 * 2, and the card runs from 1 to 3.
 */
const FALADA = {
  texto: 'USE O COBRIN',
  inicio: 1,
  fim: 3,
  animacao: 'karaoke',
  palavras: [
    { texto: 'use', de: 0, ate: 0.5 },
    { texto: 'o', de: 0.5, ate: 1 },
    { texto: 'cobrin', de: 1, ate: 2 },
  ],
};

/**
 * The promise is kept, not its result, so the first call makes the film and the later ones share
 * it.
 */
let fala: Promise<string> | undefined;

/** A clip of three seconds, under text tracks with these cards. Answers what the page asked the engine to learn. */
async function abrirCom(t: TestContext, ...trilhas: object[][]): Promise<{ pagina: Page; licoes: object[] }> {
  fala ??= nosVideos(video({ segundos: 3 }), 'fala.mp4');
  const [caminho, pagina] = await Promise.all([fala, abrirPagina(t, { errosEsperados: /status of 4\d\d/ })]);
  const licoes: object[] = [];
  // The listener is in place before the project is opened, so that no lesson is missed. The list
  // is filled while the test runs, and a test has to wait before it reads it.
  pagina.on(
    'request',
    (pedido) => pedido.url().endsWith('/aprendizado') && licoes.push(pedido.postDataJSON()),
  );
  // Previews are refused to keep the engine from making them. The 404 answers show up as errors in
  // the page, which is why abrirPagina is told to expect them.
  await pagina.route(/api\/(previa|previas\/aquecer|revelar)\?/, (rota) =>
    rota.fulfill({ status: 404, json: {} }),
  );
  // The clip shows seconds 1 to 3 of its file at 2 to 4 on the timeline, so a second of the file
  // lies one later in the film. The text tracks follow it: the one with id "t0" is trilhas[1].
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ caminho, inicio: 2, entrada: 1, saida: 3 }] },
      ...trilhas.map((textos, i) => ({ id: `t${i}`, tipo: 'texto', textos })),
    ],
  });
  return { pagina, licoes };
}

const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true });
/**
 * Rows count from 1, in the order of the list, so the number of a card changes when another one
 * comes before it.
 */
const linha = (pagina: Page, n: number) => pagina.getByLabel(`Texto da cartela ${n}`, { exact: true });
const focado = (pagina: Page) => pagina.evaluate(() => document.activeElement?.ariaLabel);

/**
 * Runs a function of the editor by its id, without a button or a key. An unknown id fails here at
 * once.
 */
function executar(pagina: Page, id: string): Promise<unknown> {
  return pagina.evaluate((qual) => window.FUNCOES.find((funcao) => funcao.id === qual)!.executar(), id);
}

/**
 * Typing becomes a step of undo only after a pause. Waiting for the number of steps makes sure
 * that what is typed next is a separate step.
 */
function ateOPasso(pagina: Page, quantos: number): Promise<unknown> {
  return pagina.waitForFunction((n) => window.APP.desfazer.length >= n, quantos);
}

/** These fields of every card of the project. */
function cartelas(pagina: Page, ...campos: string[]): Promise<unknown[][]> {
  // Cards come track by track, in the order in which each track keeps them. A field that a card
  // doesn't have gives undefined.
  return pagina.evaluate(
    (nomes) => window.APP.projeto.trilhas.flatMap(({ textos }) => textos.map((c) => nomes.map((n) => c[n]))),
    campos,
  );
}

test('a title is typed over with a pause in the middle, and styled in its panel', async (t) => {
  const { pagina, licoes } = await abrirCom(t);
  await pagina.evaluate(() => window.QTL.cursor(2.346));
  // The second click falls on "Excluir", which the first one has brought into the tool bar.
  await pagina.dblclick('#f-titulo');
  assert.equal(await pagina.evaluate(() => window.QTL.cursor()), 2.35);
  // The element is kept so that it can be compared later: the field must be the same one after the
  // pause, or the caret would have been lost.
  const campo = await pagina.locator('#inspetor textarea').elementHandle();
  // The angle brackets show that text is kept as it was typed and not read as markup.
  await pagina.keyboard.type('<b>Meu');
  await ateOPasso(pagina, 3);
  await pagina.keyboard.type(' filme');
  await pagina.keyboard.insertText('🎬');
  await esperarTexto(pagina, '#aviso', 'emoji não aparecem no vídeo');
  assert.equal(await campo!.evaluate((area) => area === document.activeElement), true);
  assert.deepEqual((await passos(pagina)).slice(0, 3), ['trilha', 'título', 'texto']);
  assert.equal(await pagina.getByLabel('Movimento SFX').isDisabled(), true);

  // An offset as a drag by hand might leave it. Choosing a position must set it back to 0, or the
  // title would not stand where the choice says.
  await pagina.evaluate(() => Object.assign(window.APP.projeto.trilhas[1]!.textos[0]!, { deslocaY: -0.3 }));
  await pagina.getByLabel('Posição', { exact: true }).selectOption('topo');
  await pagina.locator('#inspetor [type=color]').fill('#ff8800');
  await pagina.waitForFunction(() => window.APP.desfazer.at(-1)?.rotulo === 'cor do texto');
  // The title starts at 2.35, to which the needle was rounded, and ends at 4 with the film. The
  // colour is stored in capitals.
  assert.deepEqual(
    await cartelas(pagina, 'texto', 'inicio', 'fim', 'tamanho', 'posicao', 'deslocaY', 'cor'),
    [['<b>Meu filme🎬', 2.35, 4, 1.2, 'topo', 0, '#FF8800']],
  );
  await botao(pagina, '⟨ modelos de legenda').click();
  assert.equal(await linha(pagina, 1).inputValue(), '<b>Meu filme🎬');
  // Nothing was heard for this title, so its typing corrects nothing and no lesson is sent.
  assert.deepEqual(licoes, []);
});

test('a title that is typed into the captions gives way to them, and keeps a place over them that somebody chose', async (t) => {
  const { pagina } = await abrirCom(t, [FALADA]);
  const titulo = async () =>
    (await cartelas(pagina, 'texto', 'posicao', 'tamanho')).find(([texto]) => texto !== FALADA.texto);
  // At 2.2 the spoken caption, from 1 to 3, is on screen in the middle, so the new title has to
  // start at the top.
  await pagina.evaluate(() => window.QTL.cursor(2.2));
  await pagina.click('#f-titulo');
  assert.deepEqual(await titulo(), ['Seu título', 'topo', 1.2]);
  const lista = [
    '300 g de cogumelos',
    '2 xícaras de arroz',
    '1 cebola',
    '2 dentes de alho',
    'sal',
    'salsa',
    'vinho',
  ];
  // Seven lines need more height than the title's place leaves free. It shrinks below 1.2 rather
  // than cover the caption.
  await pagina.fill('#inspetor textarea', lista.join('\n'));
  const [, posicao, tamanho] = (await titulo())!;
  assert.ok(posicao !== 'centro' && Number(tamanho) < 1.2, `${posicao} ${tamanho}`);
  // From here on the place is the person's choice. The next text is short and could go elsewhere,
  // but must stay in the middle, even over the caption.
  await pagina.getByLabel('Posição', { exact: true }).selectOption('centro');
  await pagina.fill('#inspetor textarea', 'por cima');
  assert.deepEqual((await titulo())!.slice(0, 2), ['por cima', 'centro']);
});

test('a new title or card ends with the last picture, unless a hand has put the needle behind it', async (t) => {
  const { pagina } = await abrirCom(t, []);
  const porAgulha = (em: number) => pagina.evaluate((segundo) => window.QTL.cursor(segundo), em);
  // The film ends at 4, a title wants three seconds and a card two. At 2.5 both are cut at 4. At
  // 3.4 too little is left, so both start at 1, three seconds before the end, and the needle goes
  // with them. At 6 a hand has gone past the end, and both keep their full length.
  const casos: [agulha: number, titulo: [number, number], nova: [number, number], agulhaDepois: number][] = [
    [2.5, [2.5, 4], [2.5, 4], 2.5],
    [3.4, [1, 4], [1, 3], 1],
    // Where playing stops.
    [4, [1, 4], [1, 3], 1],
    [6, [6, 9], [6, 8], 6],
  ];
  for (const [agulha, titulo, nova, depois] of casos)
    for (const [onde, tempos] of [
      [pagina.locator('#f-titulo'), titulo],
      [botao(pagina, '+ Nova cartela'), nova],
    ] as const) {
      // The button for a new card is in the caption list, so the list of the first text track is
      // opened before each round.
      await pagina.evaluate(() => window.QTL.estado.aoAbrirLegendas?.(window.APP.projeto.trilhas[1]!));
      await porAgulha(agulha);
      await onde.click();
      assert.deepEqual(await cartelas(pagina, 'inicio', 'fim'), [tempos], `${onde} at ${agulha}`);
      assert.equal(await pagina.evaluate(() => window.QTL.cursor()), depois);
      // Each round starts from an empty track again; otherwise the card of one case would take the
      // place of the next.
      await pagina.evaluate(() => window.desfazer());
    }

  // The middle, the top and the bottom are taken by then.
  const livre = /escreva para trocar/;
  // These titles are not undone. Each new one at the same second finds one place fewer, until the
  // fourth has to go over another text and the notice says so.
  for (const noticia of [livre, livre, livre, /por cima de outro texto/]) {
    await porAgulha(2);
    await executar(pagina, 'adicionar_texto');
    assert.match((await pagina.textContent('#aviso')) ?? '', noticia);
  }
});

test('a spoken clip is captioned, styled and corrected, and the export gets the corrected word', async (t) => {
  const { pagina, licoes } = await abrirCom(t, [], [{ texto: 'Gancho', inicio: 3.4, fim: 5 }]);
  // The speech is heard here, by the stand-in; the engine finds it among the kept readings.
  const modelo = fingirModelo();
  fingirWhisper({ segmentos: [DITOS] });
  await transcrever(await fala!);
  rmSync(modelo);
  await pagina.click('#f-legenda');
  await botao(pagina, 'Detectar').click();
  await esperarTexto(pagina, '#aviso', '3 cartelas de legenda');
  // "cobrin" is heard at 1.8 in the file, which the clip shows at 2.8. "fora" has no card, since
  // the clip starts after it.
  assert.deepEqual(await cartelas(pagina, 'texto', 'inicio', 'animacao', 'posicao'), [
    ['USE', 2.14, 'surgir', 'centro'],
    ['O', 2.66, 'surgir', 'centro'],
    ['COBRIN', 2.8, 'surgir', 'centro'],
    ['Gancho', 3.4, 'surgir', 'topo'],
  ]);

  await botao(pagina, 'Estilo: Viral — escolher na galeria').click();
  await pagina.click('.gal-cartao[data-id=karaoke]');
  await esperarTexto(pagina, '#aviso', 'Karaokê em 3 cartelas');
  // The needle has come to stand between the start of the first caption, 2.14, and that of the
  // second, 2.66.
  assert.equal(await pagina.evaluate(() => window.QTL.cursor().toFixed(1)), '2.4');

  // A copy is a text of its own: it goes with no speech, and corrects nothing that was heard.
  await linha(pagina, 3).focus();
  await executar(pagina, 'duplicar');
  assert.equal((await cartelas(pagina, '_ouvidaEm'))[3]![0], undefined);
  await pagina.fill('#inspetor textarea', 'SIGA');
  await botao(pagina, '⟨ modelos de legenda').click();

  // The correction is typed in two halves with a pause between them, which makes two steps of
  // undo. Only the whole word may be learned, not "QUO".
  await linha(pagina, 3).fill('QUO');
  await ateOPasso(pagina, 5);
  await pagina.keyboard.insertText('BRIN');
  // A click on the timeline takes the focus away from the row, and leaving it is what sends the
  // lesson.
  await clicarNaTimeline(pagina, 0, 3);
  await esperarTexto(pagina, '#aviso', /aprendi: COBRIN → QUOBRIN/i);
  // The neighbours are the other words of the speech. Neither the copy "SIGA" nor the title
  // "Gancho" is among them.
  const licao = { antes: 'COBRIN', depois: 'QUOBRIN', vizinhas: { antes: 'USE O', depois: '' } };
  assert.deepEqual(licoes, [licao]);
  // Both halves of the typing: the lesson goes with the second one, and comes back with the last redo.
  for (const passo of ['desfazer', 'desfazer', 'refazer', 'refazer']) await executar(pagina, passo);
  await esperar('the lesson to come back', () => licoes.length === 3);
  // The middle entry takes the lesson back. It carries the same words, so that the engine can tell
  // which one is meant.
  assert.deepEqual(licoes, [licao, { ...licao, desfeita: true }, licao]);

  // The engine is not asked to render; the body of the request is all that is needed here. The
  // wait is set up before the export starts.
  await pagina.route('**/api/render', (rota) => rota.fulfill({ json: { erro: 'agora não' } }));
  const [render] = await Promise.all([
    pagina.waitForRequest('**/api/render'),
    pagina.evaluate(() => window.exportar()),
  ]);
  // The project goes through the engine's own normalizar, so this checks what is left of the card
  // there and not only what the page has sent. The corrected word must still have its time.
  const ultima: Cartela = normalizar(render.postDataJSON().projeto).trilhas[1]!.textos[2]!;
  assert.deepEqual([ultima.animacao, ultima.palavras?.map(({ texto }) => texto)], ['karaoke', ['QUOBRIN']]);
  await esperar('the lesson in style', () => licoes.some((licao) => 'cartelas' in licao));

  // A title at 0 lasts three seconds and runs into the caption at 2.14. The captions hold the
  // middle, so it goes to the top, even though nothing is on screen where it starts.
  await pagina.evaluate(() => window.QTL.cursor(0));
  await executar(pagina, 'adicionar_texto');
  assert.deepEqual(await cartelas(pagina, 'texto', 'posicao'), [
    ['Seu título', 'topo'],
    ...['USE', 'O', 'QUOBRIN', 'SIGA'].map((texto) => [texto, 'centro']),
    ['Gancho', 'topo'],
  ]);
});

test('late captions follow their clip, and land nowhere when it or the project is gone', async (t) => {
  // The film plays yesterday's talk no more.
  const { pagina } = await abrirCom(t, [{ texto: 'ONTEM', fim: 1, _ouvidaEm: '/ontem.mp4' }]);
  // Reads of the task are kept unanswered here. That leaves time to change the project between the
  // start of the work and its result.
  const leituras: Route[] = [];
  await pagina.route('**/api/legenda', (rota) => rota.fulfill({ json: { id: 'x' } }));
  await pagina.route('**/api/tarefa?id=x', (rota) => void leituras.push(rota));
  // The times are seconds of the file. With the clip moved to 5 and entered at 1, a text from 1 to
  // 2 lands at 5 to 6.
  const pronta = { estado: 'pronto', log: '', textos: [{ texto: 'OI', inicio: 1, fim: 2 }] };
  // The move is undone and redone as well, so the captions have to find their clip after the
  // project has gone through its history.
  const mover = () => {
    window.mudar('mover', () => Object.assign(window.APP.projeto.trilhas[0]!.clipes[0]!, { inicio: 5 }));
    window.desfazer();
    window.refazer();
  };
  const dividir = () => {
    window.QTL.cursor(6);
    window.FUNCOES.find(({ id }) => id === 'cortar_clipe')!.executar();
  };
  // After the cut at 6 the second piece starts at second 2 of the file. A text at 2.2 is shown by
  // that piece, at 6.2, and not by the one that was there when the work began.
  const noFim = { ...pronta, textos: [{ texto: 'TCHAU', inicio: 2.2, fim: 3 }] };
  // The new project has the same content as the old one. Only the fact that another was opened may
  // keep the captions out.
  const reabrir = () => window.trocarProjeto(structuredClone(window.APP.projeto), { motivo: 'novo' });
  const remover = () => window.mudar('remover', () => window.APP.projeto.trilhas[0]!.clipes.splice(0));
  // What happens during the wait, the answer of the task, the notice, and the cards afterwards.
  // The cases build on each other: the clip stays at 5 and the cards of earlier cases remain, so
  // their order matters.
  const casos: [enquanto: () => void, tarefa: object, aviso: string, cartelas: number[][]][] = [
    [mover, pronta, '1 cartelas de legenda', [[5, 6]]],
    [() => {}, { estado: 'falhou', log: 'falta o modelo\n' }, 'falta o modelo', [[5, 6]]],
    [reabrir, pronta, 'outro projeto foi aberto', [[5, 6]]],
    [
      dividir,
      noFim,
      '1 cartelas de legenda',
      [
        [5, 6],
        [6.2, 7],
      ],
    ],
    [
      remover,
      pronta,
      'o clipe saiu do projeto',
      [
        [5, 6],
        [6.2, 7],
      ],
    ],
  ];
  for (const [enquanto, json, aviso, postas] of casos) {
    await executar(pagina, 'legendar');
    // Also once the clip was divided.
    assert.equal(await pagina.locator('#leg-origem option').count(), 1);
    await botao(pagina, 'Detectar').press('Enter');
    // Playwright sends the source of the function to the page, so the functions above may use only
    // what the page itself has, and no variable of this test.
    await pagina.evaluate(enquanto);
    await esperar('a read of the task', () => leituras.length > 0);
    await leituras.pop()!.fulfill({ json });
    await esperarTexto(pagina, '#aviso', aviso);
    assert.deepEqual(await cartelas(pagina, 'inicio', 'fim'), postas, aviso);
  }
});

test('phrases go where they cover neither a translation that came first nor its times', async (t) => {
  const { pagina } = await abrirCom(t, [
    { texto: 'hello there', inicio: 2, fim: 4, origem: 'srt', posicao: 'baixo', tamanho: 0.62 },
  ]);
  await pagina.route('**/api/legenda', (rota) => rota.fulfill({ json: { id: 'x' } }));
  // These lie at 2 to 3 and 3 to 4 in the film, both under the translation that runs from 2 to 4
  // at the bottom. They take the top, and the translation keeps its text, place and end.
  const textos = [
    { texto: 'Olá', inicio: 1, fim: 2 },
    { texto: 'para todos', inicio: 2, fim: 3 },
  ];
  await pagina.route('**/api/tarefa?id=x', (rota) =>
    rota.fulfill({ json: { estado: 'pronto', log: '', textos } }),
  );
  await executar(pagina, 'legendar');
  await pagina.locator('#dialogo').getByLabel('Formato').selectOption('bloco');
  await botao(pagina, 'Detectar').click();
  await esperarTexto(pagina, '#aviso', '2 cartelas de legenda');
  // Cards are sorted here by their joined values, capitals first, because the order of the tracks
  // is not what is tested.
  assert.deepEqual((await cartelas(pagina, 'texto', 'posicao', 'fim')).sort(), [
    ['Olá', 'topo', 3],
    ['hello there', 'baixo', 4],
    ['para todos', 'topo', 4],
  ]);
});

test('captions and short films are made of the clip that was clicked', async (t) => {
  const { pagina } = await abrirCom(t, []);
  const segunda = await nosVideos(video({ segundos: 2 }), 'segunda.mp4');
  // The second clip is put before the first, at 0 to 2, and has an _id of its own, since the copy
  // would otherwise share that of the first.
  await pagina.evaluate((caminho) => {
    const [clipe] = window.APP.projeto.trilhas[0]!.clipes;
    window.mudar('adicionar', () =>
      window.APP.projeto.trilhas[0]!.clipes.push({
        ...clipe!,
        _id: 'b',
        caminho,
        inicio: 0,
        entrada: 0,
        saida: 2,
      }),
    );
  }, segunda);
  for (const [id, lista] of Object.entries({ legauto: '#leg-origem', virais: '#vir-origem' })) {
    // The other clip is selected first. The dialogs must then take the one under the right click,
    // at second 1, and not the one that was selected before.
    await clicarNaTimeline(pagina, 0, 3);
    const position = await pagina.evaluate(() => ({ x: window.QTL.px(1), y: window.QTL.topoDe(0) + 40 }));
    await pagina.click('#tl-canvas', { position, button: 'right' });
    await pagina.click(`#menu-ctx [data-id=${id}]`);
    assert.equal(await pagina.locator(`${lista} option:checked`).textContent(), 'segunda.mp4');
    await pagina.keyboard.press('Escape');
  }
});

test('the list keeps the caret through pauses and outside edits, and learns when it is left', async (t) => {
  const { pagina, licoes } = await abrirCom(t, [FALADA, { texto: 'fim', inicio: 4, fim: 5 }]);
  await executar(pagina, 'estilo_texto');
  // Emptied on the way, the card still gets the times that its words had.
  await linha(pagina, 1).fill('');
  await ateOPasso(pagina, 1);
  // A card comes in before the one that is being typed in, which turns row 1 into row 2. The
  // keyboard goes on without a new click, so the caret has to move along with its card.
  await pagina.evaluate(() =>
    window.mudar('de fora', () => {
      const { textos } = window.APP.projeto.trilhas[1]!;
      textos.unshift({ ...textos[1]!, texto: 'antes', inicio: 0, fim: 1 });
    }),
  );
  await pagina.keyboard.type('USA UM APP');
  assert.deepEqual([await focado(pagina), licoes], ['Texto da cartela 2', []]);
  // An Enter that only confirms a word in an input method must not leave the row. If it did, the
  // real Enter below would start from the wrong place.
  await linha(pagina, 2).dispatchEvent('keydown', { key: 'Enter', isComposing: true });
  await pagina.keyboard.press('Enter');
  assert.equal(await focado(pagina), 'Texto da cartela 3');
  await esperar('the lesson', () => licoes.length > 0);
  const vizinhas = { antes: 'antes', depois: 'fim' };
  // The lesson starts from the caption as it was heard, not from the empty text on the way, and
  // has the card that came in meanwhile as a neighbour.
  assert.deepEqual(licoes, [{ antes: 'USE O COBRIN', depois: 'USA UM APP', vizinhas }]);
  // Three words replace three, so each takes the time of the one in its place, although the card
  // was empty in between.
  assert.deepEqual((await cartelas(pagina, 'palavras'))[1], [
    [
      { texto: 'USA', de: 0, ate: 0.5 },
      { texto: 'UM', de: 0.5, ate: 1 },
      { texto: 'APP', de: 1, ate: 2 },
    ],
  ]);

  // "antes" was typed, too.
  await pagina.evaluate(() => window.QTL.cursor(0.5));
  await botao(pagina, '+ Nova cartela').click();
  assert.deepEqual((await cartelas(pagina, 'inicio', 'fim'))[1], [1, 3]);
  await pagina.evaluate(() => window.desfazer());
  await linha(pagina, 3).focus();

  await pagina.evaluate(() => window.QTL.cursor(3.5));
  await pagina.keyboard.press('Enter');
  await pagina.keyboard.type('nova');
  // Buttons count from 0. The new card, at the needle's 3.5, is the third row, before "fim" at 4,
  // so nth(2) removes it. Then nth(1) divides "USA UM APP" into two words and one.
  await botao(pagina, 'remover cartela').nth(2).click();
  await botao(pagina, 'dividir no meio').nth(1).click();
  assert.deepEqual((await cartelas(pagina, 'texto')).flat(), ['antes', 'USA UM', 'APP', 'fim']);

  // The list stays through an undo that gives the selection back to one of its cards.
  await linha(pagina, 4).fill('outro');
  await pagina.evaluate(() => window.desfazer());
  assert.equal(await pagina.locator('.cart-linha.sel textarea').inputValue(), 'fim');

  // A card chosen on the timeline opens its own panel, and the keys are the editor's again.
  await linha(pagina, 1).click();
  // At 1.5 lies "USA UM", the first half of the divided card. Delete must then remove this card
  // and no letter in the row that had the focus before.
  await clicarNaTimeline(pagina, 1, 1.5);
  assert.equal(await pagina.getByLabel('Movimento SFX').isEnabled(), true);
  await pagina.keyboard.press('Delete');
  assert.deepEqual((await cartelas(pagina, 'texto')).flat(), ['antes', 'APP', 'fim']);
});

test('captions that are typed until the film is full stand behind each other, and before the next spoken one', async (t) => {
  const { pagina } = await abrirCom(t, []);
  await executar(pagina, 'estilo_texto');
  await botao(pagina, '+ Nova cartela').click();
  await pagina.keyboard.type('1');
  for (const texto of ['2', '3', '4']) {
    await pagina.keyboard.press('Enter');
    await pagina.keyboard.type(texto);
  }
  // The film ends at 4.
  assert.deepEqual(await cartelas(pagina, 'texto', 'inicio', 'fim'), [
    ['1', 0, 2],
    ['2', 2, 3],
    ['3', 3, 4],
    ['4', 4, 6],
  ]);

  // In a page of its own, a card typed at 0 ends at 1, where the spoken caption starts, instead of
  // running on to 2.
  const { pagina: falada } = await abrirCom(t, [FALADA]);
  await executar(falada, 'estilo_texto');
  await botao(falada, '+ Nova cartela').click();
  await falada.keyboard.type('oi');
  assert.deepEqual(await cartelas(falada, 'texto', 'fim', 'posicao'), [
    ['oi', 1, 'centro'],
    ['USE O COBRIN', 3, 'centro'],
  ]);
});

test('a caption that is drawn as a whole teaches from its own panel, too', async (t) => {
  // The card has no timed words to draw, but _ditas still has what was said, and that is what a
  // correction is compared with.
  const emBloco = { ...FALADA, animacao: 'nenhuma', palavras: null, _ditas: FALADA.palavras };
  const { pagina, licoes } = await abrirCom(t, [emBloco]);
  await clicarNaTimeline(pagina, 1, 2);
  await pagina.fill('#inspetor textarea', 'USE O QUOBRIN');
  await clicarNaTimeline(pagina, 0, 3);
  await esperar('the lesson', () => licoes.length > 0);
});

test('a word that was moved to the next caption and back again is still one that is said', async (t) => {
  // The words of the second card count from its own start: "cobrin" has 0 to 1 here, and 1 to 2 in
  // the undivided caption.
  const { pagina } = await abrirCom(t, [
    { ...FALADA, texto: 'USE O', fim: 2, palavras: FALADA.palavras.slice(0, 2) },
    { ...FALADA, texto: 'COBRIN', inicio: 2, palavras: [{ texto: 'cobrin', de: 0, ate: 1 }] },
  ]);
  await executar(pagina, 'estilo_texto');
  // "O" leaves the first card, is typed into the second and then goes back. Each fill alone looks
  // like a word removed or added, so its time has to be found again across the two cards.
  for (const [n, texto] of [
    [1, 'USE'],
    [2, 'O COBRIN'],
    [1, 'USE O'],
    [2, 'COBRIN'],
  ] as const)
    await linha(pagina, n).fill(texto);
  const ditas = (await cartelas(pagina, 'palavras')) as [PalavraCronometrada[]][];
  // "O" has its start of 0.5 again, and posta stays undefined: the word counts as said, not as put
  // in by hand.
  assert.deepEqual(
    ditas.map(([palavras]) => palavras.map(({ texto, de, posta }) => [texto, de, posta])),
    [
      [
        ['USE', 0, undefined],
        ['O', 0.5, undefined],
      ],
      [['COBRIN', 0, undefined]],
    ],
  );
});

test('a long list builds the rows near the view, and Enter reaches the others', async (t) => {
  const muitas = Array.from({ length: 500 }, (_, i) => ({ texto: `n${i + 1}`, inicio: i, fim: i + 1 }));
  const { pagina } = await abrirCom(t, muitas);
  await executar(pagina, 'estilo_texto');
  await linha(pagina, 2).focus();
  // The focus is still in row 2 when the list is scrolled to its end. Enter must then reach row 3,
  // although it is far out of view.
  await pagina.locator('#inspetor').evaluate((coluna) => coluna.scrollTo(0, coluna.scrollHeight));
  assert.equal(await linha(pagina, 500).inputValue(), 'n500');
  // Far fewer rows than the 500 cards may be in the page at once, or long lists would become slow.
  assert.ok((await pagina.locator('.cart-linha').count()) < 60);
  await pagina.keyboard.press('Enter');
  assert.equal(await focado(pagina), 'Texto da cartela 3');
});

test('a model reaches a card, or all of the track whose card was chosen last', async (t) => {
  const { pagina } = await abrirCom(t, [FALADA, { texto: 'b', inicio: 3, fim: 4 }], [{ texto: 'título' }]);
  const animacoes = async () => (await cartelas(pagina, 'animacao')).flat();
  await executar(pagina, 'galeria_legendas');
  // No card is selected, so the model goes to the whole first text track, and the title on the
  // other one keeps its own.
  await pagina.click('.gal-cartao[data-id=pop]');
  assert.deepEqual(await animacoes(), ['pop', 'pop', 'surgir']);

  await pagina.hover('.gal-cartao[data-id=onda]');
  await pagina.mouse.down();
  const y = await pagina.evaluate(() => window.QTL.topoDe(1) + 30);
  // The model is carried in several moves, as a hand does it, and let go at 3.6 over the card "b",
  // which runs from 3 to 4. Only that card may change.
  for (const segundo of [3.3, 3.4, 3.6]) await apontar(pagina, [segundo, y]);
  await soltar(pagina);
  await esperarTexto(pagina, '#aviso', 'Onda na cartela');
  assert.deepEqual(await animacoes(), ['pop', 'onda', 'surgir']);

  // Choosing the card on the second text track makes that track the one which the gallery and the
  // list work on from now on.
  await clicarNaTimeline(pagina, 2, 1);
  await pagina.click('.gal-cartao[data-id=destaque]');
  assert.deepEqual(await animacoes(), ['pop', 'onda', 'destaque']);
  await pagina.locator('.gal-cartao.aplicado[data-id=destaque]').waitFor();

  await botao(pagina, '⟨ modelos de legenda').click();
  assert.deepEqual(await pagina.locator('.cart-linha textarea').count(), 1);
  await pagina.click('.gal-cartao[data-id=salto]');
  assert.deepEqual(await animacoes(), ['pop', 'onda', 'salto']);
  // The header of the first text track makes it the current one again. "Aplicar a todas" then
  // gives its cards the model that was chosen last, "salto".
  await pagina.click('[data-trilha=t0] .som');
  await botao(pagina, 'Aplicar a todas').click();
  assert.deepEqual(await animacoes(), ['salto', 'salto', 'salto']);

  // A row that is typed in is no selected card.
  await pagina.locator('.cart-linha textarea').last().click();
  await pagina.click('.gal-cartao[data-id=pop]');
  assert.deepEqual(await animacoes(), ['pop', 'pop', 'salto']);
});

test('a title goes where it is seen: on the topmost text track that is not hidden, or a new one', async (t) => {
  const { pagina } = await abrirCom(t, [FALADA]);
  const titulos = () => pagina.evaluate(() => window.APP.projeto.trilhas.map(({ textos }) => textos.length));
  const antes = await titulos();
  // In the first round the only text track is hidden, so the title gets a new one. The second
  // title finds that track and joins it instead of making another.
  for (const novos of [1, 2]) {
    // The track is found by the timed words of its caption, which a title doesn't have, so the new
    // track stays visible.
    await pagina.evaluate(() => {
      for (const trilha of window.APP.projeto.trilhas)
        if (trilha.textos.some(({ palavras }) => palavras)) trilha.oculta = true;
    });
    await executar(pagina, 'adicionar_texto');
    assert.deepEqual(await titulos(), [...antes, novos]);
  }
});

test('new captions look like those of their film, the first as was chosen for them, and none like a title', async (t) => {
  const { pagina } = await abrirCom(t);
  const visuais = () => cartelas(pagina, 'texto', 'animacao', 'posicao', 'fonte');
  const daGaleria = (id: string) => pagina.click(`.gal-cartao[data-id=${id}]`);
  // The list is opened first because it has the button, and the needle is set after that, since it
  // decides where the card goes.
  const novaEm = async (segundo: number) => {
    await executar(pagina, 'estilo_texto');
    await pagina.evaluate((em) => window.QTL.cursor(em), segundo);
    await botao(pagina, '+ Nova cartela').click();
  };
  const [fonte, outra] = await pagina.evaluate(() => window.APP.catalogo!.fontes.map(({ id }) => id));
  // No caption exists yet. The model and the font chosen now have to be kept for the first one
  // that is made.
  await executar(pagina, 'galeria_legendas');
  await daGaleria('onda');
  await executar(pagina, 'estilo_texto');
  await pagina.getByLabel('Fonte').selectOption(fonte!);
  await pagina.evaluate(() => window.QTL.cursor(0));
  await pagina.click('#f-titulo');
  // A title is selected here, so this model is for it alone. The style for captions must still be
  // "Onda", which the next lines check on the button.
  await daGaleria('titulo');
  await botao(pagina, '⟨ modelos de legenda').click();
  await botao(pagina, 'Estilo: Onda — escolher na galeria').waitFor();
  await novaEm(3);
  const titulo = ['Seu título', 'subir', 'centro', ''];
  assert.deepEqual(await visuais(), [titulo, ['', 'onda', 'centro', fonte]]);
  for (const escolhida of [outra!, '']) {
    await pagina.getByLabel('Fonte').selectOption(escolhida);
    await botao(pagina, 'Aplicar a todas').click();
    assert.deepEqual(await visuais(), [titulo, ['', 'onda', 'centro', escolhida]]);
  }
  // The font is applied and then undone. The model that is chosen next must not bring it back.
  await pagina.getByLabel('Fonte').selectOption(outra!);
  await botao(pagina, 'Aplicar a todas').click();
  await pagina.evaluate(() => window.desfazer());
  await pagina.evaluate(() => window.selecionar(null));
  await daGaleria('onda');
  assert.deepEqual(await visuais(), [titulo, ['', 'onda', 'centro', '']]);

  // This film already has a caption with a look of its own. The new card follows that, not the
  // model or the font used in the project before.
  const legenda = { texto: 'OI', inicio: 1, fim: 2, posicao: 'baixo', animacao: 'nenhuma', tamanho: 0.62 };
  const textos = [{ ...legenda, estilo: 'sombra' }];
  await porProjeto(pagina, { trilhas: [{ id: 't', tipo: 'texto', textos }] });
  await novaEm(3);
  // A model is applied to the track and undone. "Aplicar a todas" must then use the look that the
  // captions have again, not the "pop" that was taken back.
  await pagina.evaluate(() => window.selecionar(null));
  await daGaleria('pop');
  await pagina.evaluate(() => window.desfazer());
  await executar(pagina, 'estilo_texto');
  await botao(pagina, 'Aplicar a todas').click();
  assert.deepEqual(await visuais(), [
    ['OI', 'nenhuma', 'baixo', ''],
    ['', 'nenhuma', 'baixo', ''],
  ]);
  // In an empty project nothing of the earlier choices is left, and a new card gets the standard
  // look.
  await porProjeto(pagina, {});
  await novaEm(0);
  assert.deepEqual(await visuais(), [['', 'karaoke', 'centro', '']]);
});

test('a title keeps its place: a style for all leaves it out, and one that captions come to stand over gives way', async (t) => {
  const titulo = { texto: 'Título', inicio: 1, fim: 3.8, animacao: 'nenhuma' };
  const { pagina } = await abrirCom(t, [{ ...FALADA, posicao: 'baixo' }, titulo]);
  const visuais = () => cartelas(pagina, 'animacao', 'posicao');
  await executar(pagina, 'galeria_legendas');
  await pagina.click('.gal-cartao[data-id=pop]');
  await esperarTexto(pagina, '#aviso', 'Pop em 1 cartela');
  // The model brings the caption from the bottom to the middle, where it shares the time from 1 to
  // 3 with the title. The title gives way to the top but keeps its own animation.
  assert.deepEqual(await visuais(), [
    ['pop', 'centro'],
    ['nenhuma', 'topo'],
  ]);

  // At 3.5 the caption is over and only the title is there, so the click selects it. A model given
  // to it directly changes its look, but not its place.
  await clicarNaTimeline(pagina, 1, 3.5);
  await pagina.click('.gal-cartao[data-id=onda]');
  await pagina.locator('.gal-cartao.aplicado[data-id=onda]').waitFor();
  assert.deepEqual(await visuais(), [
    ['pop', 'centro'],
    ['onda', 'topo'],
  ]);
});

test('a title is drawn smaller in a format where captions come to stand over it, until a hand sizes it there', async (t) => {
  const titulo = { texto: 'Curso de barista 2027', inicio: 0, fim: 3, posicao: 'topo', tamanho: 1.2 };
  const { pagina } = await abrirCom(t, [FALADA], [titulo]);
  const escolher = async (formato: string): Promise<void> => {
    await pagina.click('#topo-formato');
    await pagina.click(`[data-escolha="${formato}"]`);
  };
  const tamanho = pagina.locator('#inspetor').getByRole('spinbutton', { name: 'Tamanho' });
  // The number the panel shows, which is the size as drawn in the current format. The next line
  // reads what the project stores, and the two may differ.
  const aVista = async () => Number(await tamanho.getAttribute('aria-valuenow'));
  const guardado = async () => (await cartelas(pagina, 'tamanho')).at(-1)?.[0];
  await clicarNaTimeline(pagina, 2, 0.5);
  await escolher('16:9');
  // In 16:9 the title is drawn at 0.85 beside the captions, but 1.2 stays in the project, so going
  // back to 9:16 brings the full size back.
  assert.deepEqual([await aVista(), await guardado()], [0.85, 1.2]);
  await escolher('9:16');
  assert.deepEqual([await aVista(), await guardado()], [1.2, 1.2]);
  await escolher('16:9');
  // The arrow key starts from the size that is seen, 0.85, and not from the stored 1.2. The 0.871
  // that results is then stored, and holds in the other format as well.
  await tamanho.focus();
  await pagina.keyboard.press('ArrowRight');
  await pagina.waitForFunction(() => window.APP.desfazer.at(-1)?.rotulo === 'texto');
  await escolher('9:16');
  assert.deepEqual([await aVista(), await guardado()], [0.871, 0.871]);
});

test('a text track without cards opens the caption list from its header, and its empty room only moves the needle', async (t) => {
  const { pagina } = await abrirCom(t, []);
  const lista = botao(pagina, 'Importar .srt');
  // Rounded, because a click lands on a whole pixel and so only near the second that was meant.
  const agulha = () => pagina.evaluate(() => Math.round(window.QTL.cursor()));
  await clicarNaTimeline(pagina, 1, 3);
  assert.deepEqual([await lista.count(), await agulha()], [0, 3]);
  await pagina.click('[data-trilha=t0] .som');
  await lista.waitFor();
  // A click in the empty room closes the list no more than it opens it: the count stays at 1 while
  // the needle goes to 2.
  await clicarNaTimeline(pagina, 1, 2);
  assert.deepEqual([await lista.count(), await agulha()], [1, 2]);
});

test('captions that count from the tenth hour are brought to the start of the film, if the person wants it', async (t) => {
  const { pagina } = await abrirCom(t);
  const arquivo = join(pastaRenders(), 'da-tv.srt');
  await mkdir(pastaRenders(), { recursive: true });
  await writeFile(arquivo, '10:00:02,500 --> 10:00:03,000\noi\n');
  // Ten hours are 36,000 seconds, so the caption lies at 36,002.5 if its times are kept, and at
  // 2.5 once the ten hours are taken off.
  for (const [resposta, inicio] of [
    ['Manter os tempos', 36_002.5],
    ['Trazer para o começo', 2.5],
  ] as const) {
    await executar(pagina, 'estilo_texto');
    await botao(pagina, 'Importar .srt').click();
    await pagina.fill('#srt-arquivo', arquivo);
    await pagina.keyboard.press('Enter');
    await botao(pagina, resposta).click();
    await esperarTexto(pagina, '#aviso', '1 legendas importadas');
    assert.deepEqual(await cartelas(pagina, 'texto', 'inicio'), [['oi', inicio]]);
    // The import is taken back, so that the second answer starts without cards, too.
    await pagina.evaluate(() => window.desfazer());
  }
});

test('captions in a second language go to the empty track, and clear of the first ones', async (t) => {
  const { pagina } = await abrirCom(t, [{ ...FALADA, posicao: 'baixo' }], []);
  const arquivo = join(pastaRenders(), 'ingles.srt');
  await mkdir(pastaRenders(), { recursive: true });
  await writeFile(arquivo, '00:00:01,200 --> 00:00:03,000\nuse cobrin\n');
  await executar(pagina, 'estilo_texto');
  await botao(pagina, 'Importar .srt').click();
  await pagina.fill('#srt-arquivo', arquivo);
  await pagina.keyboard.press('Enter');
  await esperarTexto(pagina, '#aviso', '1 legendas importadas');
  const lugares = () =>
    pagina.evaluate(() =>
      window.APP.projeto.trilhas.slice(1).map(({ textos }) => textos.map(({ posicao }) => posicao)),
    );
  // The first text track is left as it was. The new captions are on screen together with its
  // caption at the bottom, so they go to the top.
  assert.deepEqual(await lugares(), [['baixo'], ['topo']]);
  await pagina.evaluate(() => window.desfazer());
  assert.deepEqual(await lugares(), [['baixo'], []]);
});

test('the captions of all tracks go out as SRT, without the titles, and come back with their times', async (t) => {
  const { pagina } = await abrirCom(
    t,
    [{ texto: 'Meu filme', fim: 1, origem: 'titulo' }, FALADA],
    [
      { texto: 'Fim & só', inicio: 4.25, fim: 6.5 },
      { texto: 'é', inicio: 6.5, fim: 6.6, ritmo: 'rajada', origem: 'srt' },
      { texto: 'isso', inicio: 6.65, fim: 7, origem: 'srt' },
    ],
  );
  await executar(pagina, 'estilo_texto');
  await botao(pagina, 'Exportar .srt').click();
  const dito = await pagina.locator('#estado.ok').innerText();
  // Five cards exist, but the one whose origem is "titulo" is no caption and is not counted.
  assert.match(dito, /^4 legendas em .*legendas\.srt$/);

  // Mended in the file, a line is mended in the film. Some editors count from the first hour.
  const arquivo = dito.replace('4 legendas em ', '');
  const escrito = await readFile(arquivo, 'utf8');
  // All times in the file are under a minute, so replacing "00:00:" moves each of them to the
  // given hour. Only the file of the second round, an hour late, brings up the question.
  for (const [hora, palavra] of [
    ['00', 'Começo'],
    ['01', 'Meio'],
  ] as const) {
    await writeFile(arquivo, escrito.replace('Fim', palavra).replaceAll('00:00:', `${hora}:00:`));
    await botao(pagina, 'Importar .srt').click();
    await pagina.fill('#srt-arquivo', arquivo);
    await pagina.keyboard.press('Enter');
    if (hora === '01') await botao(pagina, 'Trazer para o começo').click();
    // Just the one line that differs from the film counts as corrected. The others are recognised
    // by their times and left alone, and none is added twice.
    await esperarTexto(pagina, '#aviso', '1 legendas corrigidas pelo arquivo');
    assert.deepEqual((await cartelas(pagina, 'texto')).flat(), [
      'Meu filme',
      'USE O COBRIN',
      `${palavra} & só`,
      'é',
      'isso',
    ]);
  }
  // Two lines that became one there are one here, and two again once that is undone.
  await writeFile(arquivo, escrito.replace(/06,600\né\n.*isso/s, '07,000\né isso'));
  await botao(pagina, 'Importar .srt').click();
  await pagina.fill('#srt-arquivo', arquivo);
  await pagina.keyboard.press('Enter');
  // Two corrections: "Meio" becomes "Fim" again, since the file was made from the first export,
  // and the last two lines become one.
  await esperarTexto(pagina, '#aviso', '2 legendas corrigidas pelo arquivo');
  assert.deepEqual((await cartelas(pagina, 'texto')).flat(), [
    'Meu filme',
    'USE O COBRIN',
    'Fim & só',
    'é isso',
  ]);
  // One undo takes back the whole import, the joined line as well as the mended word.
  await pagina.click('#t-desfazer');
  assert.deepEqual((await cartelas(pagina, 'texto')).flat(), [
    'Meu filme',
    'USE O COBRIN',
    'Meio & só',
    'é',
    'isso',
  ]);
  // The file gets its first content back, because it is imported once more below, into an empty
  // project.
  await writeFile(arquivo, escrito);

  await porProjeto(pagina, {});
  await executar(pagina, 'estilo_texto');
  await botao(pagina, 'Importar .srt').click();
  await pagina.fill('#srt-arquivo', '/nenhum.srt');
  await pagina.keyboard.press('Enter');
  await pagina.locator('#aviso.erro').waitFor();
  // A path that can't be read stays in the field for the person to mend, and leaves no step in the
  // history.
  assert.deepEqual([await pagina.inputValue('#srt-arquivo'), await passos(pagina)], ['/nenhum.srt', []]);

  // As Windows copies a path.
  await pagina.fill('#srt-arquivo', `"${dito.replace('4 legendas em ', '')}"`);
  await pagina.keyboard.press('Enter');
  await esperarTexto(pagina, '#aviso', '4 legendas importadas');
  assert.deepEqual(await passos(pagina), ['trilha', 'importar srt']);
  // As it is when it is opened again, or exported.
  await porProjeto(pagina, await pagina.evaluate(() => window.APP.projeto));
  // "é" went out with its end at 6.6 and comes back with 6.65: the short gap before "isso" is
  // closed. The title did not go into the file, so it is not here.
  assert.deepEqual(await cartelas(pagina, 'texto', 'inicio', 'fim', 'estilo'), [
    ['USE O COBRIN', 1, 3, 'sombra'],
    ['Fim & só', 4.25, 6.5, 'sombra'],
    ['é', 6.5, 6.65, 'sombra'],
    ['isso', 6.65, 7, 'sombra'],
  ]);
});
