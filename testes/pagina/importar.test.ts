// Files come in by the button, and by real drags onto the window and the timeline.

import assert from 'node:assert/strict';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { before, test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { foto, midia, pastaDeTeste, som, video } from '../midia.ts';
import { abrirPagina, nosVideos, porProjeto } from './pagina.ts';
import { esperarTexto, gravarDeFora, noDisco, nosRascunhos, olhadas } from './projetos.ts';

/**
 * These paths are filled once in `before` and shared by the tests, which read the files but never
 * change them. The start times asserted further down follow from their lengths: `voz` lasts 1 s,
 * `nota` and `recado` 9, `acorde` 12, `musica` 20 and the other voices 24. Changing a length means
 * recalculating those numbers.
 */
let filme: string;
let voz: string;
let capa: string;
let musica: string;
let nota: string;
let pergunta: string;
let resposta: string;
let parte: string;
let recado: string;
let acorde: string;

/**
 * The expression stands in single quotes because ffmpeg would otherwise take a comma, as in
 * `lt(mod(t,4),2)`, for the end of the filter.
 */
const criarSom = (nome: string, onda: string, segundos: number) =>
  nosVideos(midia(nome, ['-f', 'lavfi', '-i', `aevalsrc='${onda}':s=8000:d=${segundos}`]), nome);

/** A voice, whose pitch glides, and that is heard while `quando` holds. */
const fala = (nome: string, quando: string, segundos = 24) =>
  criarSom(
    nome,
    `st(0,754*t-37*cos(5*t));0.3*(sin(ld(0))+sin(2*ld(0))/2+sin(3*ld(0))/3+sin(4*ld(0))/4)*${quando}`,
    segundos,
  );

before(async () => {
  // The results are assigned by position, so the names on the left and the calls in the list must
  // keep the same order. `pergunta` sounds in the first two seconds of every four and `resposta`
  // in the last two, so they take turns like two speakers. `parte` and `recado` pause for the last
  // 0.3 s of every second and differ in length alone.
  [filme, voz, capa, musica, nota, pergunta, resposta, parte, recado, acorde] = await Promise.all([
    nosVideos(video(), 'filme.mp4'),
    nosVideos(som(), 'voz.wav'),
    nosVideos(foto(), 'capa.png'),
    nosVideos(midia('musica.wav', ['-f', 'lavfi', '-i', 'sine=r=8000:d=20']), 'musica.wav'),
    nosVideos(midia('nota.wav', ['-f', 'lavfi', '-i', 'sine=r=8000:d=9']), 'nota.wav'),
    fala('pergunta.wav', 'lt(mod(t,4),2)'),
    fala('resposta.wav', 'gt(mod(t,4),2)'),
    fala('parte.wav', 'lt(mod(t,1),0.7)'),
    fala('recado.wav', 'lt(mod(t,1),0.7)', 9),
    criarSom('acorde.wav', '0.1*(sin(1382*t)+sin(1741*t)+sin(2073*t))', 12),
  ]);
});

/** By track: its name, then "file@start" of each clip. */
function montagem(pagina: Page): Promise<string[]> {
  // The mapping runs inside the page, so plain strings are what comes back. A track without clips
  // yields just its name, which is why 'Texto' stands alone in the expected lists.
  return pagina.evaluate(() =>
    window.APP.projeto.trilhas.map(({ nome, clipes }) =>
      [nome, ...clipes.map(({ caminho, inicio }) => `${caminho.split(/[/\\]/).at(-1)}@${inicio}`)].join(' '),
    ),
  );
}

/** A drag as the system hands it to the browser. */
async function arrastoDeFora(pagina: Page, { files = [], texto }: { files?: string[]; texto?: string }) {
  // Drag events are sent through the DevTools protocol, since Playwright's mouse cannot carry
  // files from outside the page. This ties the helper to Chromium.
  const sessao = await pagina.context().newCDPSession(pagina);
  const items = texto ? [{ mimeType: 'text/plain', data: texto }] : [];
  const dizer = (type: 'dragEnter' | 'dragOver' | 'drop', ponto: { x: number; y: number }) =>
    sessao.send('Input.dispatchDragEvent', { type, ...ponto, data: { items, files, dragOperationsMask: 1 } });
  // Hovering and dropping are separate so that a test can look at the page, or change it, between
  // the two.
  return {
    async passar(ponto: { x: number; y: number }) {
      await dizer('dragEnter', ponto);
      await dizer('dragOver', ponto);
    },
    largar: (ponto: { x: number; y: number }) => dizer('drop', ponto),
    // It reaches the other two steps through `this`, so call it on the returned object and don't
    // destructure it.
    async soltar(ponto: { x: number; y: number }) {
      await this.passar(ponto);
      await this.largar(ponto);
    },
  };
}

/**
 * Turns a second and a row index into window coordinates, 20 pixels below the top of that row. The
 * result holds for the current zoom and layout, so ask for it after `QTL.escala` and just before
 * use.
 */
function naTimeline(pagina: Page, segundo: number, linha: number): Promise<{ x: number; y: number }> {
  return pagina.evaluate(
    ([t, i]) => {
      const { left, top } = document.getElementById('tl-canvas')!.getBoundingClientRect();
      return { x: Math.round(left + window.QTL.px(t)), y: top + window.QTL.topoDe(i) + 20 };
    },
    [segundo, linha] as const,
  );
}

/** The browser clears its memory while the chooser is open. Playwright's own chooser would keep the input. */
async function escolherNoBotao(pagina: Page, files: string[], botao = '#e-importar'): Promise<void> {
  const sessao = await pagina.context().newCDPSession(pagina);
  await sessao.send('Page.enable');
  await sessao.send('Page.setInterceptFileChooserDialog', { enabled: true });
  // The listener is in place before the click; registered afterwards, it could miss the event and
  // wait until `esperar` gives up.
  const aberto = new Promise<{ backendNodeId?: number }>((abrir) =>
    sessao.once('Page.fileChooserOpened', abrir),
  );
  await pagina.click(botao);
  const { backendNodeId } = await esperar('the file chooser', aberto);
  // Collecting now, with the chooser open, shows whether the page still holds on to its input. One
  // that nothing refers to could vanish here, and the files would never arrive.
  await sessao.send('HeapProfiler.collectGarbage');
  await sessao.send('DOM.setFileInputFiles', { files, backendNodeId: backendNodeId! });
  await sessao.detach();
}

/**
 * The match is on part of the text, and a text that is already on show satisfies it at once.
 */
const esperarEstado = (pagina: Page, texto: string) =>
  pagina.locator('#estado', { hasText: texto }).waitFor();

test('the button imports in order; a refused file stops no other, and has the last word', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /4\d\d.*importar/ });
  // A file of zero bytes is the one to be refused. It is second of four, so the two after it prove
  // that the import goes on.
  const vazio = join(pastaDeTeste(), 'vazio.mp4');
  await writeFile(vazio, '');
  // The film is encoded again with the HLG transfer curve marked on it, which the clip's `log`
  // must later report as 'hlg'.
  const hlg = await nosVideos(
    midia('hlg.mp4', ['-i', filme, '-pix_fmt', 'yuv420p', '-color_trc', 'arib-std-b67']),
    'hlg.mp4',
  );
  await escolherNoBotao(pagina, [capa, vazio, voz, hlg]);
  await esperarEstado(pagina, '3 arquivo(s) importado(s)');
  // The photo takes 4 s, so the film after it starts at 4. The refused file leaves no gap, and the
  // sound starts at 0 on its own track.
  assert.deepEqual(await montagem(pagina), ['Vídeo 1 capa.png@0 hlg.mp4@4', 'Texto', 'Áudio 1 voz.wav@0']);
  // The view has grown with the film: its end lies within the canvas.
  const fim = await pagina.evaluate(() => window.QTL.px(window.QTL.duracaoTotal()));
  assert.ok(fim <= (await pagina.locator('#tl-canvas').evaluate((canvas) => canvas.clientWidth)));
  assert.match((await pagina.textContent('#aviso.erro')) ?? '', /^O arquivo "vazio.mp4" está vazio/);
  // `desfazer` holds three entries after three files came in.
  assert.deepEqual(
    await pagina.evaluate(() => [window.APP.projeto.trilhas[0]?.clipes[1]?.log, window.APP.desfazer.length]),
    ['hlg', 3],
  );

  await pagina.click('#seg-midia [data-v=projeto]');
  await pagina.locator('.item', { hasText: 'voz.wav' }).getByText('na timeline').waitFor();
});

test('files dropped on a track follow one another from there; elsewhere they go to the end', async (t) => {
  const pagina = await abrirPagina(t);
  const clipes = [{ caminho: filme, saida: 1 }];
  await porProjeto(pagina, {
    trilhas: [
      { tipo: 'video', nome: 'A', clipes },
      { tipo: 'video', nome: 'B' },
    ],
  });
  await pagina.evaluate(() => window.QTL.escala(50));
  const molduras = () => pagina.locator('.soltando').count();

  // The photo lands at 3 and lasts 4 s, so the film follows at 7. The sound between them goes to
  // an audio track, also at 3, and doesn't push the film on to 8.
  const naTrilha = await arrastoDeFora(pagina, { files: [capa, voz, filme] });
  await naTrilha.passar(await naTimeline(pagina, 3, 1));
  assert.equal(await molduras(), 2);
  // `soltar` hovers again before it drops. The frames counted above must be gone once the files
  // are in.
  await naTrilha.soltar(await naTimeline(pagina, 3, 1));
  await esperarEstado(pagina, '3 arquivo(s) importado(s)');
  assert.equal(await molduras(), 0);

  const aoFim = await arrastoDeFora(pagina, { files: [filme] });
  // This point is off the timeline. The film joins track A at 1, where its clip ends, although B
  // runs on much longer.
  await aoFim.soltar({ x: 700, y: 200 });
  await esperarEstado(pagina, '1 arquivo(s) importado(s)');
  assert.deepEqual(await montagem(pagina), [
    'A filme.mp4@0 filme.mp4@1',
    'B capa.png@3 filme.mp4@7',
    'Áudio 1 voz.wav@3',
  ]);
});

test('what is dropped on an empty timeline begins the film', async (t) => {
  const pagina = await abrirPagina(t);
  // The drop is aimed at 0.5 s on the 'Texto' row, yet the film must begin at 0 and on the video
  // track.
  await (await arrastoDeFora(pagina, { files: [capa, voz, filme] })).soltar(await naTimeline(pagina, 0.5, 1));
  await esperarEstado(pagina, '3 arquivo(s) importado(s)');
  assert.deepEqual(await montagem(pagina), ['Vídeo 1 capa.png@0 filme.mp4@4', 'Texto', 'Áudio 1 voz.wav@0']);
});

test('a card is dropped where it snaps; a text counts only as the path of a listed file', async (t) => {
  const pagina = await abrirPagina(t);
  await porProjeto(pagina, {
    trilhas: [{ tipo: 'video', nome: 'A', clipes: [{ caminho: filme, saida: 1 }] }],
  });
  await pagina.evaluate(() => window.QTL.escala(50));
  // The cards are narrowed to those with a `.tempo` element and the film's name.
  const cartao = pagina.locator('#lista-esq .item:has(.tempo)', { hasText: 'filme' });

  await cartao.hover();
  await pagina.mouse.down();
  // The aim is a little past the clip's end at 1 s and one row below the project's single track.
  // The clip must still snap to 1 and land on A.
  const abaixo = await naTimeline(pagina, 1.1, 1);
  // Moving in several steps gives the browser the mouse moves it needs to start a drag and report
  // it over the target.
  await pagina.mouse.move(abaixo.x, abaixo.y, { steps: 4 });
  await pagina.mouse.up();
  // The first text has the name of a listed file but another path, so it must add nothing. The
  // second is a listed path and lands at 5. Because it comes last, waiting for its notice covers
  // both.
  for (const texto of ['/etc/filme.mp4', capa])
    await (await arrastoDeFora(pagina, { texto })).soltar(await naTimeline(pagina, 5, 0));
  await esperarTexto(pagina, '#aviso', 'capa.png');
  assert.deepEqual(await montagem(pagina), ['A filme.mp4@0 filme.mp4@1 capa.png@5']);
});

test('an upload that fails says so in the language of the page, and one that ends in another project leaves it alone', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /ERR_FAILED|503/ });
  await pagina.route(/importar.*voz/, (rota) => rota.abort());
  await escolherNoBotao(pagina, [voz]);
  await esperarEstado(pagina, 'nada entrou');
  // The whole notice is compared, including the × at its end.
  assert.equal(await pagina.textContent('#aviso'), 'falhou: voz.wav×');

  const recusa = { erro: 'a leitura de "voz.wav" passou do tempo limite', codigo: 'sonda-interrompida' };
  // Playwright tries the newest matching route first, so this answer replaces the aborted request
  // above without removing that route.
  await pagina.route(/importar.*voz/, (rota) => rota.fulfill({ status: 503, json: recusa }));
  // The reply is in Portuguese, with a code beside it. With the page set to English, the notice
  // must not repeat the reply's own text.
  await pagina.evaluate(() => window.QI18N.definirIdioma('en'));
  await escolherNoBotao(pagina, [voz]);
  await pagina
    .locator('#aviso', { hasText: 'The import of "voz.wav" was interrupted. Try again.' })
    .waitFor();
  await pagina.evaluate(() => window.QI18N.definirIdioma('pt'));

  // The request is held while a new project takes the place of the open one, and is then let
  // through. The import still succeeds and is counted, but the new project's tracks must stay
  // empty.
  await pagina.route(/importar.*filme/, async (rota) => {
    await pagina.evaluate(() => window.novoProjeto());
    await rota.continue();
  });
  await escolherNoBotao(pagina, [filme]);
  await esperarEstado(pagina, '1 arquivo(s) importado(s)');
  assert.deepEqual(await montagem(pagina), ['Vídeo 1', 'Texto']);
});

test('the quick screen chooses what is brought to it for its own film, and leaves the open project alone', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=rapido' });
  await porProjeto(pagina, { trilhas: [{ nome: 'A', clipes: [{ caminho: filme, saida: 1 }] }] });
  await escolherNoBotao(pagina, [capa], '#r-importar');
  await esperarEstado(pagina, '1 arquivo(s) importado(s)');
  await (await arrastoDeFora(pagina, { files: [filme, voz] })).soltar({ x: 700, y: 300 });
  await esperarEstado(pagina, '2 arquivo(s) importado(s)');
  // The numbers show the order of choosing, which runs on from the button to the drop. The sound
  // has no picture, so it is imported but not chosen.
  assert.deepEqual(await pagina.locator('#r-grade .sel').allTextContents(), ['1capa.png', '2filme.mp4']);
  assert.match((await pagina.textContent('#aviso.erro')) ?? '', /^"voz.wav" não tem imagem/);
  // The cursor is inside the clip and the clip is selected, so the keys pressed next would have
  // something to act on. The unchanged track shows that they don't reach the project from this
  // screen.
  await pagina.evaluate(() => {
    window.QTL.cursor(0.5);
    window.selecionar({ trilha: window.APP.projeto.trilhas[0]!.id, tipo: 'clipe', indice: 0 });
  });
  for (const tecla of ['s', 'Control+d', 'Delete']) await pagina.keyboard.press(tecla);
  assert.deepEqual(await montagem(pagina), ['A filme.mp4@0']);

  // A look at a recipe chooses no shape for the film that is begun on another screen.
  await porProjeto(pagina, {});
  await pagina.click('.receita[data-id=youtube]');
  await pagina.click('#modos [data-modo=estudio]');
  await escolherNoBotao(pagina, [filme]);
  // A length of 0 counts as false, so this polls until the first clip is there.
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]!.clipes.length);
  assert.equal(await pagina.evaluate(() => window.APP.projeto.formato), '9:16');
});

test('a film dropped on the empty desk of the simple mode is a new one, and the file of the one before stays', async (t) => {
  const arquivo = await gravarDeFora('anterior');
  const guardado = await readFile(arquivo, 'utf8');
  const pagina = await abrirPagina(t, { endereco: 'modo=simples&projeto=anterior' });
  // The project is emptied through `mudar`, as an edit of the page, while the file on disk still
  // holds what was read before.
  await pagina.evaluate(() =>
    window.mudar('remover', () => {
      window.APP.projeto.trilhas[0]!.clipes = [];
    }),
  );
  // They move the title when they come.
  await pagina.locator('#im-entrada .ofertas').waitFor();
  const { x, y } = (await pagina.locator('#im-entrada h1').boundingBox())!;
  await (await arrastoDeFora(pagina, { files: [filme] })).soltar({ x, y });
  await esperarEstado(pagina, '1 arquivo(s) importado(s)');
  // An empty name shows that the film went into a new project and not into 'anterior'.
  assert.equal(await pagina.evaluate(() => window.APP.projeto.nome), '');
  // The file is compared after this, so that neither the removal nor the import may have changed
  // it by then.
  await olhadas(pagina, 5);
  assert.equal(await readFile(arquivo, 'utf8'), guardado);
});

test('files that come in by the home screen begin a film, and leave the open one as it is', async (t) => {
  await gravarDeFora('ontem');
  const pagina = await abrirPagina(t, { endereco: 'projeto=ontem' });
  const aberto = () => pagina.evaluate(() => [window.APP.arquivoProjeto, window.APP.abertura] as const);
  const noInicio = async () => {
    await pagina.click('#topo-logo');
    await pagina.locator('#inicio').waitFor();
  };
  const antes = await aberto();
  // Playwright answers a chooser that nobody fills with nothing.
  await noInicio();
  // The wait starts together with the click, so the chooser's event can't slip by. Opening it
  // without choosing must leave the open project as it was.
  await Promise.all([pagina.waitForEvent('filechooser'), pagina.click('#ini-solta')]);
  assert.deepEqual(await aberto(), antes);

  // The screen comes under the pointer just before the file is let go.
  const arrasto = await arrastoDeFora(pagina, { files: [capa, voz] });
  // The drag enters over the editor, then the home screen opens, and the drop lands there with no
  // new hover. The home screen must therefore accept a drag whose start it never saw.
  await arrasto.passar({ x: 700, y: 200 });
  await noInicio();
  await arrasto.largar({ x: 700, y: 200 });
  await pagina.locator('#inicio').waitFor({ state: 'hidden' });
  await esperarEstado(pagina, '2 arquivo(s) importado(s)');
  assert.deepEqual(await montagem(pagina), ['Vídeo 1 capa.png@0', 'Texto', 'Áudio 1 voz.wav@0']);
  // The new film has no file yet, and 'ontem' on disk is as it was.
  assert.deepEqual([(await aberto())[0], await noDisco('ontem')], ['', { inicio: 0, grao: 0 }]);
  // A reload would open it again.
  assert.doesNotMatch(pagina.url(), /ontem/);

  // Voice notes that come together are heard one after another, though the first one lies under all photos.
  await noInicio();
  // The same file given twice makes two clips. The notes last 9 s, so the second starts at 9,
  // after both photos have ended at 8.
  await escolherNoBotao(pagina, [nota, nota, capa, capa], '#ini-solta');
  await esperarEstado(pagina, '4 arquivo(s) importado(s)');
  assert.deepEqual(await montagem(pagina), [
    'Vídeo 1 capa.png@0 capa.png@4',
    'Texto',
    'Áudio 1 nota.wav@0 nota.wav@9',
  ]);
  await esperar('a draft of each', async () => String(await nosRascunhos(pagina)) === '0,0');

  // Music begins with them, be the film's pictures named before it or not.
  await noInicio();
  // The two voices of 1 s follow one another at 0 and 1, while the music gets a track of its own
  // from 0, although it was named between them.
  await escolherNoBotao(pagina, [voz, musica, voz, capa], '#ini-solta');
  await esperarEstado(pagina, '4 arquivo(s) importado(s)');
  assert.deepEqual(await montagem(pagina), [
    'Vídeo 1 capa.png@0',
    'Texto',
    'Áudio 1 voz.wav@0 voz.wav@1',
    'Áudio 2 musica.wav@0',
  ]);

  // Two microphones of one talk begin together, also before there are pictures. A narration follows, and so does what may be a song.
  await noInicio();
  // `pergunta` and `resposta` are never heard at the same moment, so they count as one talk and
  // both start at 0. The rest queues on the first track: `parte` at 24, then the songs at 48 and,
  // 20 s later, 68.
  await escolherNoBotao(pagina, [pergunta, resposta, parte, musica, musica], '#ini-solta');
  await esperarEstado(pagina, '5 arquivo(s) importado(s)');
  assert.deepEqual(await montagem(pagina), [
    'Vídeo 1',
    'Texto',
    'Áudio 1 pergunta.wav@0 parte.wav@24 musica.wav@48 musica.wav@68',
    'Áudio 2 resposta.wav@0',
  ]);

  // Over photos, a short song begins with the voice, and whoever speaks waits for who came before. A single one is the cover of a talk,
  // which two phones have recorded.
  const casos: [arquivos: string[], audio: string[]][] = [
    [
      [capa, capa, recado, acorde, parte, parte],
      ['Áudio 1 recado.wav@0', 'Áudio 2 acorde.wav@0', 'Áudio 3 parte.wav@9 parte.wav@33'],
    ],
    [
      [capa, parte, parte],
      ['Áudio 1 parte.wav@0', 'Áudio 2 parte.wav@0'],
    ],
  ];
  // In the first case `recado` ends at 9, so `parte` starts there and its repeat at 9 + 24 = 33,
  // with the 12 s chord beside them from 0. In the second, a single photo makes the same two
  // recordings start together.
  for (const [arquivos, audio] of casos) {
    await noInicio();
    await escolherNoBotao(pagina, arquivos, '#ini-solta');
    await esperarEstado(pagina, `${arquivos.length} arquivo(s) importado(s)`);
    // The first two tracks, video and text, are cut off, so only the audio tracks are compared.
    assert.deepEqual((await montagem(pagina)).slice(2), audio);
  }
});
