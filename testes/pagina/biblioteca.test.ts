// The media library in a real browser: folders, the project's files, the quick screen's grid.

import assert from 'node:assert/strict';
import { rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { before, test } from 'node:test';
import type { Page } from 'playwright-core';
import { PRAZO_LONGO } from '../esperar.ts';
import { foto, som, video } from '../midia.ts';
import { abrirPagina, bancada, nosVideos, porProjeto, quadros } from './pagina.ts';

/**
 * Both are filled in before the first test: the path of the two-second film, and the folder
 * `Serra`, which lies beside that film.
 */
let praia: string;
let serra: string;

// These files are shared by the tests below, which count and order the cards exactly. A test that
// adds a file of its own to `Serra` therefore removes it again at its end.
before(async () => {
  [praia] = await Promise.all([
    nosVideos(video({ segundos: 2, largura: 480, altura: 270 }), 'Praia.mp4'),
    nosVideos(som(), 'voz.wav'),
    nosVideos(foto(), 'capa.png'),
  ]);
  serra = dirname(await nosVideos(video({ tom: 0 }), "Serra/d'o & cume.mp4"));
});

/**
 * Reads what is there at that moment, without waiting, so the cards must have come before it is
 * called.
 */
const nomes = (pagina: Page, grade = '#lista-esq') => pagina.locator(`${grade} .nome`).allTextContents();
/**
 * `hasText` finds a part of the card's text in either case, so `cume` is enough for "d'o &
 * cume.mp4". The part must fit one card only, since a click or key press on several is refused.
 */
const cartao = (pagina: Page, nome: string) => pagina.locator('#lista-esq .item', { hasText: nome });

/**
 * The card is awaited first because `every` is true of an empty list, and the wait would end
 * before the folder had come. An item counts as measured once the key `sondando` is gone, whatever
 * its value was.
 */
async function comPastaMedida(pagina: Page): Promise<Page> {
  await cartao(pagina, 'Praia').waitFor();
  const medida = () => window.APP.itens.every((item) => !('sondando' in item));
  await pagina.waitForFunction(medida, null, { timeout: PRAZO_LONGO });
  return pagina;
}

test('cards of a folder put a video, a sound and a photo on the timeline, each as one step', async (t) => {
  const pagina = await comPastaMedida(await abrirPagina(t));
  assert.deepEqual(await nomes(pagina), ['Serra', 'capa.png', 'Praia.mp4', 'voz.wav']);
  assert.deepEqual(await pagina.locator('#lista-esq .det').allTextContents(), [
    '320×320',
    '480×270 · mono',
    'áudio · mono',
  ]);
  assert.equal(await cartao(pagina, 'Praia').getAttribute('aria-label'), 'Praia.mp4 · 00:02.00');

  await cartao(pagina, 'Praia').dblclick();
  assert.equal(await pagina.textContent('#aviso'), '480×270 detectado — projeto ajustado para 16:9');
  assert.equal(await pagina.inputValue('#r-formato'), '16:9');
  // The double click has left the focus on the film's card, so Tab goes on to the next one,
  // `voz.wav`, and Space presses it.
  await pagina.keyboard.press('Tab');
  await pagina.keyboard.press('Space');
  assert.equal(await pagina.textContent('#aviso'), 'voz.wav → Áudio 1');
  await cartao(pagina, 'capa').press('Enter');

  const resumo = () =>
    pagina.evaluate(() => ({
      formato: window.APP.projeto.formato,
      trilhas: window.APP.projeto.trilhas.map(({ nome, clipes }) => [
        nome,
        ...clipes.map((clipe) => [clipe.inicio, window.QTL.duracaoClipe(clipe)]),
      ]),
    }));
  // Each pair is start and length in seconds. The film fills 0 to 2, once in spite of the double
  // click, so the photo starts at 2 and gets a length of 4. The sound starts at 0 on a track of
  // its own.
  assert.deepEqual(await resumo(), {
    formato: '16:9',
    trilhas: [['Vídeo 1', [0, 2], [2, 4]], ['Texto'], ['Áudio 1', [0, 1]]],
  });
  // One undo for each card brings back even the old format and takes away the audio track, so both
  // belong to the step of the clip that caused them.
  for (let i = 0; i < 3; i++) await pagina.click('#t-desfazer');
  assert.deepEqual(await resumo(), { formato: '9:16', trilhas: [['Vídeo 1'], ['Texto']] });
});

test('folders are walked and searched, and neither a refusal nor a late answer takes their cards', async (t) => {
  // The folder that doesn't exist is answered with a 404, which the browser logs as an error.
  const pagina = await comPastaMedida(await abrirPagina(t, { errosEsperados: /404.*api\/listar/ }));
  // Spaces around the search and the case of its letters don't count.
  await pagina.fill('#e-busca', ' pRAI ');
  assert.deepEqual(await nomes(pagina), ['Praia.mp4']);
  await pagina.fill('#e-busca', 'nada');
  assert.equal(await pagina.textContent('#lista-esq h3'), 'Nenhum vídeo nesta pasta');
  await pagina.fill('#e-busca', '');

  await cartao(pagina, 'Serra').press('Enter');
  await cartao(pagina, 'cume').locator('.tempo').waitFor();
  // The card that was pressed went away with its folder, and the focus must land on a card of the
  // new one, or the keyboard would lose its place.
  assert.equal(await pagina.textContent(':focus .nome'), "d'o & cume.mp4");
  await pagina.evaluate((dir) => window.abrirPasta(dir), join(serra, 'sumida'));
  assert.equal(await pagina.textContent('#aviso'), 'pasta não existe×');
  // The refused folder has changed neither the choice of folder nor what "up" starts from in the
  // next line.
  assert.equal(await pagina.inputValue('#e-pastas'), serra);
  await pagina.click('#e-subir');
  await comPastaMedida(pagina);

  // Makes the answer for `Serra` a late one: while its request is held, the page is sent to the
  // parent folder, and only then does the request go on. The parent's own path has no `Serra` in
  // it, so its request isn't caught here.
  await pagina.route(/listar.*Serra/, async (rota) => {
    await pagina.evaluate((dir) => window.abrirPasta(dir), dirname(serra));
    await rota.continue();
  });
  await pagina.evaluate((dir) => window.abrirPasta(dir), serra);
  // Four cards are the parent's: a folder, a photo, a film and a sound. The late answer would have
  // put the single film of `Serra` in their place.
  assert.equal((await nomes(pagina)).length, 4);
});

test('a card that is clicked before its folder is measured still arrives whole', async (t) => {
  const pagina = await abrirPagina(t, {
    antes: (nova) =>
      nova.route(/listar/, (rota) => {
        // The item says that it is still being measured and has neither length nor size, and this
        // answer stays the same until the routes are removed.
        const itens = [{ tipo: 'video', nome: 'Praia.mp4', caminho: praia, sondando: true }];
        return rota.fulfill({ json: { dir: dirname(praia), itens, pendentes: 1 } });
      }),
  });
  await cartao(pagina, 'Praia').click();
  // The card knew no length, so the 2 must have been measured for the click itself.
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]?.clipes[0]?.saida === 2);

  // The card is made anew with its length, and the press that began on the old one is still a click.
  await cartao(pagina, 'Praia').hover();
  await pagina.mouse.down();
  // From here the engine itself answers the listing, with the length, so the card is replaced
  // while the button is down.
  await pagina.unrouteAll();
  await comPastaMedida(pagina);
  await quadros(pagina);
  await pagina.mouse.up();
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]?.clipes.length === 2);
  await cartao(pagina, 'Praia').locator('.tempo').waitFor();
  // The focus is found again by the file's name, since the element that had it is gone.
  assert.equal(await pagina.textContent(':focus .nome'), 'Praia.mp4');
});

test('cards come in the order of the clicks, also where a later one is measured first', async (t) => {
  let medir = (): void => {};
  // The function given to a promise runs at once, so `medir` is the real one before anything can
  // call it. The empty one above only gives it a value until then.
  const medida = new Promise<void>((seguir) => {
    medir = seguir;
  });
  const dir = dirname(praia);
  const itens = [
    { nome: 'Praia.mp4', sondando: true },
    { nome: 'capa.png', largura: 320, altura: 320, duracao: 0 },
    { nome: 'voz.wav', soAudio: true, duracao: 1 },
  ].map((item) => ({ ...item, tipo: 'video', caminho: join(dir, item.nome) }));
  const pagina = await abrirPagina(t, {
    async antes(nova) {
      await nova.route(/listar/, (rota) => rota.fulfill({ json: { dir, itens, pendentes: 0 } }));
      // Only the film's measuring is held back. The photo and the sound come with their lengths in
      // the listing and could be placed straight away.
      await nova.route(/sondar.*Praia/, (rota) => medida.then(() => rota.continue()));
    },
  });
  for (const nome of ['voz', 'voz', 'Praia', 'capa']) await cartao(pagina, nome).click();
  // Gives a photo that didn't wait its turn the time to land at 0, where the check below would
  // find it.
  await quadros(pagina);
  medir();
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]?.clipes.length === 2);
  const { clipes, formato } = await pagina.evaluate(() => ({
    clipes: window.APP.projeto.trilhas[0]!.clipes.map(({ caminho, inicio }) => [caminho, inicio]),
    formato: window.APP.projeto.formato,
  }));
  // The film was clicked before the photo and lasts 2 seconds, so it starts at 0 and the photo at
  // 2. The sounds don't show here because they go to another track.
  assert.deepEqual(clipes, [
    [praia, 0],
    [join(dir, 'capa.png'), 2],
  ]);
  assert.equal(formato, '16:9');
  assert.equal(await pagina.textContent('#estado'), 'pronto');
});

test('what a slow disk has kept back is asked for again a minute later, and not at each look', async (t) => {
  const pagina = await comPastaMedida(await abrirPagina(t));
  const pedidos: string[] = [];
  const itens = [{ tipo: 'video', nome: 'Praia.mp4', caminho: praia, sondando: true }];
  // The first request of each kind gets a made-up answer, later ones go on to the engine, and all
  // are noted in `pedidos`. The listing names a film as unmeasured but with nothing pending, which
  // is how one that was kept back looks.
  for (const [rota, json] of [
    ['listar', { dir: dirname(praia), itens, pendentes: 0 }],
    ['sondar', { erro: 'não consegui ler' }],
  ] as const)
    await pagina.route(`**/api/${rota}?*${rota === 'listar' ? 'parcial=1' : ''}`, (pedido) => {
      // Must be asked before the push, or no request would ever count as the first.
      const primeiro = !pedidos.includes(rota);
      pedidos.push(rota);
      return primeiro ? pedido.fulfill({ json }) : pedido.fallback();
    });
  await pagina.clock.install();
  await pagina.evaluate((dir) => window.abrirPasta(dir), dirname(praia));
  const clipes = [{ caminho: join(serra, "d'o & cume.mp4"), saida: 1 }];
  await porProjeto(pagina, { trilhas: [{ tipo: 'video', clipes }] });
  // The frames after the card give a request that the look itself sets off time to be noted.
  const olhar = async (vista: 'pastas' | 'projeto', nome: string) => {
    await pagina.click(`#seg-midia [data-v=${vista}]`);
    await cartao(pagina, nome).waitFor();
    await quadros(pagina);
  };
  // Two looks at each view with ten seconds skipped in all, well within the minute, must add no
  // request.
  for (let vez = 0; vez < 2; vez++) {
    await olhar('projeto', 'cume');
    await olhar('pastas', 'Praia');
    await pagina.clock.fastForward(5000);
  }
  // Sorted because the order in which the two kinds were asked for doesn't matter.
  assert.deepEqual(pedidos.toSorted(), ['listar', 'sondar']);
  await pagina.clock.fastForward(60_000);
  await cartao(pagina, 'Praia').locator('.tempo').waitFor();
  // The open folder has been asked for again by itself. The project's file is looked at once more,
  // and then it too has its length.
  await olhar('projeto', 'cume');
  await cartao(pagina, 'cume').locator('.tempo').waitFor();
  assert.deepEqual(pedidos.toSorted(), ['listar', 'listar', 'sondar', 'sondar']);
});

test('a file that was replaced under its own name comes in with its new length', async (t) => {
  await nosVideos(video({ segundos: 2 }), 'Serra/troca.mp4');
  // Later tests expect `Serra` to hold one film.
  t.after(() => rm(join(serra, 'troca.mp4')));
  const pagina = await abrirPagina(t);
  await pagina.evaluate((dir) => window.abrirPasta(dir), serra);
  await cartao(pagina, 'troca').getByText('00:02.00').waitFor();
  await nosVideos(video({ segundos: 1 }), 'Serra/troca.mp4');
  await cartao(pagina, 'troca').click();
  // The card still said 2 seconds when it was clicked, so the length must come from the file as it
  // is now.
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]?.clipes[0]?.saida === 1);
  await pagina.evaluate(() => window.desfazer());
  assert.equal(await pagina.evaluate(() => window.APP.projeto.trilhas[0]?.clipes.length), 0);
});

test('a film that was exported again shows its new picture in library and film strip, and can be as long as it is', async (t) => {
  const exportar = (segundos: number, altura: number) =>
    nosVideos(video({ segundos, largura: 64, altura }), 'Serra/abertura.mp4');
  const caminho = await exportar(1, 64);
  t.after(() => rm(caminho));
  const pagina = await abrirPagina(t);
  // `naturalHeight` is the height of the loaded picture, not of its place on the page. The
  // thumbnail of a 64×64 film is 200 high, and at the same width that of a 64×128 one is 400.
  const pintada = (altura: number) =>
    pagina.waitForFunction((esperada) => {
      const foto = document.querySelector<HTMLImageElement>('#lista-esq [data-caminho$="abertura.mp4"] img');
      return foto?.naturalHeight === esperada;
    }, altura);
  await pagina.evaluate((dir) => window.abrirPasta(dir), serra);
  await cartao(pagina, 'abertura').getByText('00:01.00').waitFor();
  await cartao(pagina, 'abertura').click();
  await pintada(200);

  // As scripts and recordings leave it: the clip ends with its file.
  await pagina.evaluate(() => Object.assign(window.APP.projeto.trilhas[0]!.clipes[0]!, { saida: null }));
  await exportar(2, 128);
  // The wait is set up before the event that causes the request, which could otherwise be over
  // before anyone listened.
  const tira = pagina.waitForRequest(/thumb-em\?.*abertura.*&v=/);
  // Stands for the person coming back to the window after the export.
  await pagina.evaluate(() => window.dispatchEvent(new Event('focus')));
  await Promise.all([pintada(400), tira]);
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]?.clipes[0]?._duracaoArquivo === 2);
  // The end was left open while the file lasted 1 second. It is now fixed at 1, so the edit keeps
  // its length although the file has grown to 2.
  assert.equal(await pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes[0]!.saida), 1);
});

test('the project view lists files by use, and says which are gone or unreadable', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /40\d|500/ });
  await pagina.click('#seg-midia [data-v=projeto]');
  await pagina.getByText('Nada no projeto ainda.').waitFor();
  assert.equal(await pagina.isVisible('#e-pastas'), false);

  const [cume, sumido, quebrado] = ["d'o & cume.mp4", 'sumido.mp4', 'quebrado.mp4'].map((nome) =>
    join(serra, nome),
  );
  // Its thumbnail outlives it.
  await nosVideos(video(), 'Serra/sumido.mp4');
  await (await bancada()).motor.pedir(`/api/thumb?f=${encodeURIComponent(sumido!)}`);
  await rm(sumido!);
  await writeFile(quebrado!, 'isto não é um filme');
  t.after(() => rm(quebrado!));
  // The clips start at 1, 2, 3 and 4 and last a second each, the good film twice.
  const clipes = [sumido, quebrado, cume, cume].map((caminho, i) => ({ caminho, inicio: 1 + i, saida: 1 }));
  await porProjeto(pagina, { trilhas: [{ tipo: 'video', clipes }] });
  await cartao(pagina, 'sumido')
    .and(pagina.locator('.falta'))
    .getByText('⚠ arquivo não encontrado')
    .waitFor();
  await cartao(pagina, 'quebrado').getByText('sem miniatura').waitFor();
  await cartao(pagina, 'cume').getByText('00:01.00').waitFor();
  await cartao(pagina, 'cume').getByText('na timeline ×2').waitFor();
  // The film with two uses comes first. The other two have one each and follow by name, although
  // `sumido.mp4` is earlier on the timeline.
  assert.deepEqual(await nomes(pagina), ["d'o & cume.mp4", 'quebrado.mp4', 'sumido.mp4']);
  // A file that is gone can still be added, and its count goes from 1 to 2.
  await cartao(pagina, 'sumido').click();
  await cartao(pagina, 'sumido').getByText('na timeline ×2').waitFor();

  await pagina.fill('#e-busca', 'nada');
  assert.equal(await pagina.textContent('#lista-esq'), '⏎ Enter busca esse trecho na FALA do acervo');
});

test('the quick screen numbers the chosen files in the order of choosing', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=rapido' });
  const escolher = (nome: string) => pagina.locator('#r-grade .cartao', { hasText: nome }).press('Enter');
  await pagina.getByText('3 nesta pasta').waitFor();
  for (const nome of ['voz', 'capa', 'Praia', 'capa']) await escolher(nome);
  // The second press on `capa` takes it out and the numbers close up: the film was third and is
  // now 2. The texts come in the order of the grid, not of choosing.
  assert.deepEqual(await pagina.locator('#r-grade .sel').allTextContents(), ['2Praia.mp4', '1voz.wav']);
  assert.deepEqual(await pagina.locator('#r-conta, #r-exportar, #r-motivo').allTextContents(), [
    '2 vídeos escolhidos',
    'Exportar 2',
    '',
  ]);

  // In another folder they are still seen, and can be taken out. A double click takes out one.
  await escolher('Serra');
  await pagina.locator('#r-grade', { hasText: 'cume' }).waitFor();
  const cartoes = pagina.locator('#r-grade .cartao');
  assert.deepEqual(await cartoes.allTextContents(), ['1voz.wav', '2Praia.mp4', "d'o & cume.mp4"]);
  // The first click removes the sound, and the film's card moves under the pointer. The second
  // click must not take that out as well.
  await cartoes.first().dblclick();
  assert.deepEqual(await cartoes.allTextContents(), ['1Praia.mp4', "d'o & cume.mp4"]);
});

test('the editor opens without a list of folders', async (t) => {
  const pagina = await abrirPagina(t, {
    // The answer can't be parsed, yet the page must still become ready, which `abrirPagina` waits
    // for.
    antes: (nova) => nova.route('**/api/pastas', (rota) => rota.fulfill({ body: 'não é JSON' })),
  });
  assert.equal(await pagina.locator('#e-pastas option').count(), 0);
  assert.equal(await pagina.textContent('#lista-esq h3'), 'Nenhum vídeo nesta pasta');
});
