// The cover studio with the real engine, on a talk. Only its words are made up.

import assert from 'node:assert/strict';
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { after, afterEach, before, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { FORMATOS, type FormatoDeCapa } from '../../comum/capa.ts';
import { ids } from '../../comum/registro.ts';
import { pastaRenders } from '../../motor/lib/sistema/pastas.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { dizer } from '../palavras.ts';
import { deixarOuvido, somDeFala } from '../whisper.ts';
import { type Bancada, montarBancada, nosVideos, porProjeto, quadros } from './bancada.ts';
import { esperarTexto } from './projetos.ts';

/**
 * The first sentence is the title that the first test expects in the field, so a new wording here
 * needs the same change there.
 */
const PALAVRAS = dizer(
  'Qual é o segredo disso? Então, eu fiz três vídeos ontem. Ninguém conta essa parte toda.',
  0.5,
);

/**
 * One page serves all the tests here, and they run in order on what the one before has left: the
 * title "Meu título", an open dialog, the chosen format. A test moved or run alone would start
 * from another state.
 */
let bancada: Bancada;
let pagina: Page;
let erros: string[];
let fala: string;
let outro: string;

before(async () => {
  const som = await somDeFala(10, [0.5, 8.5]);
  const imagem = await video({ segundos: 10, largura: 320, altura: 180, fps: 5, tom: 0 });
  fala = await nosVideos(midia('fala.mp4', ['-i', imagem, '-i', som, '-c:v', 'copy']), 'fala.mp4');
  outro = await nosVideos(video({ segundos: 2, fps: 5, tom: 0, imagem: 'smptebars' }), 'outro.mp4');
  // The speech is heard here, once; the engine finds it among the kept readings.
  await deixarOuvido(fala, PALAVRAS);

  bancada = await montarBancada();
  ({ pagina, erros } = await bancada.abrir());
  pagina.setDefaultTimeout(PRAZO_LONGO);
  // No window opens on the machine of whoever runs the tests.
  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  // The second clip starts at 10 on the timeline and 0.5 into its file. The playhead at 10.25
  // therefore stands on second 0.75 of that file, which the first test counts on.
  const clipes = [
    { caminho: fala, inicio: 0, saida: 10 },
    { caminho: outro, inicio: 10, entrada: 0.5, saida: 2 },
  ];
  await porProjeto(pagina, { nome: 'Aula 1.5', trilhas: [{ id: 'v', clipes }] });
});
after(() => bancada.desmontar());
// Taking the errors out with splice keeps the same array, which goes on collecting, and stops one
// test's error from failing the next test too. A test that expects an error has to take it out
// itself before it ends.
afterEach(() => assert.deepEqual(erros.splice(0), []));

/** The person's videos folder decides where it lies, and is made by the bench. */
const capas = () => join(pastaRenders(), 'capas');
const apertar = (name: string) => pagina.locator('#dialogo').getByRole('button', { name }).click();
const valor = (campo: string) => pagina.inputValue(`#capa-${campo}`);
/**
 * What the studio holds, as plain values that can leave the page. The film of the picture is read
 * from the "f" parameter of its address; without a picture the address "a:" stands in, a valid one
 * without parameters, which gives null.
 */
const estado = () =>
  pagina.evaluate(() => {
    const { video, t, titulo, img } = window.QCAPA.atual!;
    return { video, t, titulo, imagem: new URL(img?.src ?? 'a:').searchParams.get('f') };
  });
const comImagem = () => pagina.waitForFunction(() => window.QCAPA.atual?.img);

/** Holds the next request that has these words in its address or body, until it is let go or answered. */
async function reter(trecho: string): Promise<(resposta?: object) => Promise<void>> {
  let retida: Route | undefined;
  // Playwright asks the newest route first, and fallback hands a request on to the older ones, so
  // the answer for "revelar" set up before the tests still works.
  await pagina.route('**/api/**', (rota) => {
    const pedido = rota.request();
    // One request is held for each call. Once that has happened, or when the words don't match,
    // the route lets requests pass, so it can stay in place for the tests that follow.
    if (retida || !`${pedido.url()}${pedido.postData() ?? ''}`.includes(trecho)) return rota.fallback();
    retida = rota;
  });
  // The returned function first waits until the request has come, so a test may call it early.
  // With an answer the engine is never asked; without one the request goes on to it.
  return async (resposta) => {
    await esperar(`a request of ${trecho}`, () => retida !== undefined);
    await (resposta ? retida?.fulfill({ json: resposta }) : retida?.continue());
  };
}

test('it opens with a frame and a title of the film, and keeps what the person chooses meanwhile', async () => {
  await pagina.click('#abas-dir [data-aba=saida]');
  const soltarGancho = await reter('"gancho"');
  // The wait for the answer starts together with the click, since an answer that came before the
  // wait began would be missed. Its body is used again below as the frames of the hook.
  const [busca] = await Promise.all([
    pagina.waitForResponse('**/api/capa/quadros'),
    pagina.click('text=Criar capas…'),
  ]);
  await comImagem();
  await pagina.waitForFunction(() => window.QCAPA.atual?.titulo);
  assert.deepEqual([await valor('titulo'), (await estado()).imagem], ['Qual é o segredo disso?', fala]);
  // The film is upright, and so is its cover.
  assert.equal(await pagina.evaluate(() => window.QCAPA.atual?.formato), 'short');
  await pagina.locator('#dialogo[data-conferencia=APROVADA]').waitFor();
  await pagina.locator('#capa-quadros .sel').waitFor();

  // The frames of the hook come while one is being pressed, and its picture after them.
  const apertado = pagina.locator('#capa-quadros button').nth(2);
  // This has to be in place before the press, because choosing the frame is what asks for the
  // large picture.
  const soltarImagem = await reter('w=1920');
  const antes = await apertado.elementHandle();
  const oferecidos = await pagina.evaluateHandle(() => window.QCAPA.atual!.quadros);
  await apertado.hover();
  await pagina.mouse.down();
  // The same frames once more, so that the pressed one is among them.
  await soltarGancho(await busca.json());
  // The new list has the same content as the old one, so only the identity of the array tells that
  // it has arrived.
  await pagina.waitForFunction((antigos) => window.QCAPA.atual?.quadros !== antigos, oferecidos);
  await quadros(pagina);
  await pagina.mouse.up();
  // The old button has to leave the page in the end, and the next line finds its successor: the
  // third button, selected and still with the focus, although the list was rebuilt around the
  // press.
  await pagina.waitForFunction((botao) => !botao?.isConnected, antes);
  await pagina.locator('#capa-quadros button:nth-child(3):focus[aria-selected=true]').waitFor();
  await soltarImagem();
  const terceiro = await pagina.evaluate(() => window.QCAPA.atual!.quadros[2]!.segundo);
  await pagina.waitForFunction((t) => window.QCAPA.atual?.t === t, terceiro);

  // Again, with the engine's answers held back until a title is typed and the playhead's frame is taken.
  await pagina.keyboard.press('Escape');
  await pagina.evaluate(() => window.QTL.cursor(10.25));
  const soltar = await reter('/api/capa/quadros');
  // With void the page's promise is not handed back. Otherwise evaluate would wait for it while
  // the request is still held.
  await pagina.evaluate(() => void window.dialogoCapa());
  await pagina.fill('#capa-titulo', 'Meu título');
  await apertar('Usar o quadro da agulha');
  await comImagem();
  await soltar();
  // Frames and suggestions are both waited for, so that the checks below run after the late
  // answers had their chance to overwrite the person's choices.
  await pagina.locator('#capa-quadros button').first().waitFor();
  await pagina.locator('#capa-sugestoes button').first().waitFor();
  assert.deepEqual(await estado(), { video: outro, t: 0.75, titulo: 'Meu título', imagem: outro });
  assert.deepEqual([await valor('titulo'), await valor('clipe')], ['Meu título', outro]);
  assert.equal(await pagina.locator('#capa-quadros .sel').count(), 0);
});

test('a pressed frame is the one that shows, of its own film and before any that comes late', async () => {
  const quadros = pagina.locator('#capa-quadros button');
  // The best ones were loaded before, and would come out of the browser's cache.
  const [ultimo, penultimo] = await pagina.evaluate(() =>
    window.QCAPA.atual!.quadros.map(({ segundo }) => segundo).reverse(),
  );
  const tardio = `/api/capa/quadro?f=${encodeURIComponent(fala)}&t=${ultimo}&w=1920`;
  const soltar = await reter(tardio);
  // The last frame is pressed first and its picture is held; the one before it is pressed next and
  // arrives at once. When the held picture comes after all, it must not replace the newer choice.
  await quadros.last().click();
  await quadros.nth(-2).click();
  await pagina.waitForFunction((t) => window.QCAPA.atual?.t === t, penultimo);
  await soltar();
  // The same picture once more: it is there when the studio has heard of the first.
  await pagina.evaluate((src) => Object.assign(new Image(), { src }).decode(), tardio);
  assert.deepEqual(await estado(), { video: fala, t: penultimo, titulo: 'Meu título', imagem: fala });
  assert.equal(await quadros.nth(-2).getAttribute('aria-selected'), 'true');
  assert.equal(await valor('clipe'), fala);
});

test('each saved file has the size of its format, and holds what the preview shows', async () => {
  await pagina.fill('#capa-apoio', 'uma linha menor');
  await pagina.selectOption('#capa-estilo', 'faixa');
  await pagina.selectOption('#capa-posicao', 'rodape');
  await pagina.fill('#capa-zoom', '1.5');
  const caixa = (await pagina.locator('#capa-tela').boundingBox())!;
  await pagina.mouse.move(caixa.x + 50, caixa.y + 50);
  await pagina.mouse.down();
  // The drag is a quarter of the canvas as it is shown, so the expected number doesn't depend on
  // the size of the window. Moving the hand to the right makes dx negative.
  await pagina.mouse.move(caixa.x + 50 + caixa.width / 4, caixa.y + 50);
  await pagina.mouse.up();
  assert.equal(await pagina.evaluate(() => window.QCAPA.atual!.dx), -0.5);

  await conferirOsCinco();
});

/**
 * Saves the current cover in the five formats and compares each file with its preview. It leaves
 * the last format of the list chosen, and a later test finds that one in its file names.
 */
async function conferirOsCinco(): Promise<void> {
  await apertar('Salvar nos 5 formatos');
  await esperarTexto(pagina, '#capa-saida', '5 capas salvas em capas');
  await esperarTexto(pagina, '#aviso', '5 capas salvas');
  for (const formato of ids(FORMATOS)) {
    const arquivo = await readFile(join(capas(), `Aula-1.5-${formato}.png`));
    const { largura, altura } = FORMATOS[formato];
    // A PNG starts with eight bytes of signature, then four of length and four of type for its
    // first chunk. Width and height follow at bytes 16 and 20, as big-endian numbers of 32 bits.
    assert.deepEqual([arquivo.readUInt32BE(16), arquivo.readUInt32BE(20)], [largura, altura], formato);
    assert.ok(arquivo.equals(await previaDe(formato)), `${formato} differs from its preview`);
  }
}

/** The preview as a PNG. Equal pixels make equal files. */
async function previaDe(formato: FormatoDeCapa): Promise<Buffer> {
  await pagina.click(`#capa-formato [data-id=${formato}]`);
  const { largura, altura } = FORMATOS[formato];
  // The click alone doesn't say that the canvas was redrawn. Its size is the sign that the new
  // format has arrived.
  await pagina.waitForFunction((tamanho) => {
    const tela = document.querySelector<HTMLCanvasElement>('#capa-tela');
    return `${tela?.width} ${tela?.height}` === tamanho;
  }, `${largura} ${altura}`);
  // Without an argument toDataURL gives a PNG; the bytes are what follows the comma, in base64.
  const url = await pagina.evaluate(() =>
    document.querySelector<HTMLCanvasElement>('#capa-tela')!.toDataURL(),
  );
  return Buffer.from(url.slice(url.indexOf(',') + 1), 'base64');
}

test('a saved frame stays when the search still brings others', async () => {
  await pagina.keyboard.press('Escape');
  const soltarGancho = await reter('"gancho"');
  // A frame that was saved before this request would spare it.
  const segundaBusca = pagina.waitForRequest((pedido) => `${pedido.postData()}`.includes('"gancho"'));
  await pagina.evaluate(() => void window.dialogoCapa());
  await Promise.all([segundaBusca, comImagem()]);
  const antes = await pagina.locator('#capa-quadros button').first().elementHandle();
  await apertar('Salvar PNG');
  await esperarTexto(pagina, '#capa-saida', 'Salvo: capas/');
  // These frames come from the other film, so the saved one is not among them and nothing in the
  // new list may be marked.
  const outros = await bancada.motor.pedir('/api/capa/quadros', { video: outro, quantos: 2 });
  await soltarGancho((await outros.json()) as object);
  await pagina.waitForFunction((botao) => !botao?.isConnected, antes);
  // A frame that is to come is marked at once.
  assert.equal(await pagina.locator('#capa-quadros .sel').count(), 0);
});

test('a cover that is saved before its frame is found waits for the frame', async () => {
  await pagina.keyboard.press('Escape');
  const soltar = await reter('/api/capa/quadros');
  await pagina.evaluate(() => void window.dialogoCapa());
  await apertar('Salvar PNG');
  await esperarTexto(pagina, '#capa-saida', 'Escolhendo o melhor quadro…');
  // The wait is set up before the search is let go, or the save could be sent before anybody
  // listens. Once it is sent, the picture must be there.
  const salva = pagina.waitForRequest('**/api/capa/salvar');
  await soltar();
  await salva;
  assert.ok((await estado()).imagem);
  await esperarTexto(pagina, '#capa-saida', 'Salvo: capas/');
});

test("without a place of the person's choice, each format is saved with the title where its preview has it", async () => {
  // The files of an earlier test have the same names. Without this, a save that wrote nothing
  // could still find files to compare.
  await rm(capas(), { recursive: true });
  await pagina.fill('#capa-titulo', 'Meu título');
  await pagina.click('#capa-formato [data-id=youtube]');
  await conferirOsCinco();
  // Going through the formats and saving them must not count as the person choosing a place for
  // the title.
  assert.equal(await pagina.evaluate(() => window.QCAPA.atual!.posicaoManual), false);
});

test('variations take the suggested titles, and leave alone what is typed while they are saved', async () => {
  // The name is 80 letters: nine of "Aula 1.5 " and 71 of "x". The letter of the variation counts,
  // too: nine, 69 of "x" and two of "-A" make 80 again, so the name is cut and not the letter that
  // tells the files apart.
  await rm(capas(), { recursive: true });
  // The engine cuts names at 80 letters.
  await pagina.evaluate((nome) => Object.assign(window.APP.projeto, { nome }), `Aula 1.5 ${'x'.repeat(71)}`);
  await pagina.locator('#capa-sugestoes button').nth(1).waitFor();
  const soltar = await reter('/api/capa/salvar');
  await apertar('Salvar variações A/B/C');
  // This second save is pressed while the first is still held. Only the three variations are in
  // the folder at the end, so it must add no file.
  await apertar('Salvar nos 5 formatos');
  await pagina.fill('#capa-titulo', 'Outro título');
  await soltar();
  await esperarTexto(pagina, '#capa-saida', '3 variações salvas (A/B/C) em capas');
  assert.deepEqual([(await estado()).titulo, await valor('titulo')], ['Outro título', 'Outro título']);
  const arquivos = (await readdir(capas())).sort();
  assert.deepEqual(
    arquivos,
    ['A', 'B', 'C'].map((letra) => `Aula-1.5-${'x'.repeat(69)}-${letra}-podcast.png`),
  );
  const [a, b] = await Promise.all(arquivos.map((nome) => readFile(join(capas(), nome))));
  assert.ok(!a!.equals(b!));
});

test('a talk without a sentence for a title is not called silent', async () => {
  await pagina.keyboard.press('Escape');
  const soltar = await reter('/api/tarefa?id=ct');
  await pagina.evaluate(() => void window.dialogoCapa());
  // The task is answered as finished, with no titles and no notice. The message must then speak of
  // titles, not of a film without speech.
  await soltar({ estado: 'pronto', titulos: [], gancho: null, aviso: null });
  await esperarTexto(pagina, '#capa-sugestoes', 'Não consegui sugerir títulos agora — escreva o seu.');
});

test('a frame is turned and graded as the film shows it', async () => {
  await pagina.keyboard.press('Escape');
  await pagina.evaluate(() => {
    window.mudar('look', () => {
      Object.assign(window.APP.projeto.trilhas[0]!.clipes[0]!, { girar: 90, filtro: 'pb' });
    });
    void window.dialogoCapa();
  });
  await comImagem();
  // The picture is shrunk to 8 by 8 points and red is compared with blue in each. Pixels come as
  // four numbers, so i % 4 === 0 picks red, and i + 2 is its blue.
  const [deitada, cores] = await pagina.evaluate(() => {
    const { img } = window.QCAPA.atual!;
    const tinta = new OffscreenCanvas(8, 8).getContext('2d')!;
    tinta.drawImage(img!, 0, 0, 8, 8);
    const { data } = tinta.getImageData(0, 0, 8, 8);
    const diferencas = [...data].map((nivel, i) => (i % 4 === 0 ? Math.abs(nivel - data[i + 2]!) : 0));
    return [img!.naturalWidth > img!.naturalHeight, Math.max(...diferencas)];
  });
  // The file is 320 by 180, so after a quarter turn its frame must no longer be wider than high.
  assert.equal(deitada, false);
  assert.ok(cores < 4, `red and blue are ${cores} levels apart`);
});

test('a refused save says why', async () => {
  // A plain file now lies where the folder of covers should be, so the engine can't make that
  // folder. The parent folder has to exist for the file to be written.
  await rm(capas(), { recursive: true });
  await mkdir(pastaRenders(), { recursive: true });
  await writeFile(capas(), '');
  await apertar('Salvar PNG');
  await esperarTexto(pagina, '#capa-saida.erro', 'não consegui criar a pasta de capas');
  await esperarTexto(pagina, '#aviso.erro', 'não consegui criar a pasta de capas');
  // The failed request also shows up among the page's errors. It is checked and taken out here, or
  // the check after each test would fail on it.
  assert.match(String(erros.splice(0)), /500.*api\/capa\/salvar/);
});
