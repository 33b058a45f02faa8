// The record-video dialog, with the engine's simulated camera. The page's clock is fake, so that a countdown
// takes no time.

import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { after, afterEach, test } from 'node:test';
import { ipsLocais } from '../../motor/lib/gravacao/celular/enderecos.ts';
import { doCelular, type Link } from '../celular.ts';
import { esperar } from '../esperar.ts';
import { montarBancada, pararRelogio, semTardios } from './bancada.ts';

/**
 * With at least one address found, the expression is false and the test runs. With none it is the
 * text, which node:test takes as a reason to skip.
 */
const COM_REDE = { skip: ipsLocais().length === 0 && 'this machine is on no network' };

const { motor, abrir, desmontar } = await montarBancada({
  QUOBRIN_VIDEO_SIMULADO: '1',
  QB_PRIMEIRO_QUADRO_MS: '60000',
});
after(desmontar);

const ler = async (rota: string) => JSON.parse(await (await motor.pedir(`/api/${rota}`)).text());
/**
 * waitFor waits until the element is visible with the text in it, and fails after Playwright's
 * timeout. It doesn't move the page's clock, so whatever depends on a timer has to go through
 * correrAte.
 */
const diz = (onde: string, hasText: string | RegExp) => pagina.locator(onde, { hasText }).waitFor();
/**
 * evaluate hands over a serialised copy, so a list kept in a test is a snapshot that later edits
 * in the page don't touch.
 */
const clipes = () => pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes);
/**
 * The result is dropped with void so that evaluate has nothing to send back from the page.
 */
const abrirGravador = (): Promise<void> =>
  pagina.evaluate(async () => void (await window.dialogoGravarVideo()));

// One page serves all tests.
const { pagina, erros } = await abrir({
  largura: 1024,
  altura: 700,
  antes: (nova) => nova.emulateMedia({ reducedMotion: 'reduce' }),
});
// A take's thumbnails and preview copy would cost more than recording it.
await pagina.route('**/api/thumb*', (rota) => rota.fulfill({ status: 204 }));
await pagina.route('**/api/proxy-aquecer', (rota) => rota.fulfill({ json: { erro: 'sem prévias' } }));
await pararRelogio(pagina);
afterEach(() => {
  // splice(0) empties the shared list while reading it, so an error counts against the test in
  // which it came and not once more against the next.
  assert.deepEqual(semTardios(erros.splice(0), /404.*\/estado\?id=/), []);
});

/** Runs the page's clock until the element says so. */
function correrAte(onde: string, hasText: string | RegExp): Promise<unknown> {
  // Every try moves the page's clock on by 700 ms before it looks, so timers that rearm themselves
  // come round again and again while little real time passes.
  return esperar(`${onde} to say ${hasText}`, async () => {
    await pagina.clock.runFor(700);
    return pagina.locator(onde, { hasText }).isVisible();
  });
}

/** Opens the dialog on the simulated camera, and runs the countdown to its end. */
async function comecar(abrir = abrirGravador): Promise<void> {
  await abrir();
  await pagina.click('#grav-modo [data-modo=camera]');
  await pagina.click('#grav-comecar');
  // The 3 has to be on screen before the clock runs. Otherwise the 3000 ms could pass before the
  // countdown's timers exist, and it would never end.
  await diz('#grav-contagem', '3');
  await pagina.clock.runFor(3000);
}

async function gravar(abrir = abrirGravador): Promise<void> {
  await comecar(abrir);
  // comecar returns as soon as the countdown is over, when the engine may not have answered yet.
  // The stop button is the sign that a take is really running.
  await pagina.locator('#grav-parar').waitFor();
}

/** Opens the dialog's link as a phone would. */
async function conectar(): Promise<Link> {
  await diz('#grav-link', 'https://');
  // Port 8443 and path /c/abc give porta 8443 and token abc. URL leaves port empty for the default
  // port of https, which would become 0 here, so the link must name its port.
  const { port, pathname } = new URL(await pagina.innerText('#grav-link'));
  const link = { porta: Number(port), token: pathname.slice('/c/'.length) };
  await doCelular(link);
  // The dialog may need its clock to move before it notices the phone, so diz alone could wait in
  // vain.
  await correrAte('#grav-celular', 'Celular conectado');
  return link;
}

test('a camera take is kept by Escape, by its stop button and by a dialog that replaces it', async () => {
  await gravar();
  // The lookahead refuses any text that begins with 00:00, so at least one second is on the
  // counter before Escape is pressed.
  await correrAte('#grav-tempo', /^(?!00:00)/);
  await pagina.keyboard.press('Escape');
  await diz('#aviso', /Gravação de 00:\d\d guardada na timeline/);

  await gravar();
  await pagina.click('#grav-parar');
  await diz('#grav-resumo', /na timeline · \d+×\d+ · \d+ fps$/);
  const [primeiro, segundo] = await clipes();
  assert.ok(existsSync(primeiro!.caminho));
  // The second take begins where the first ends, rounded to milliseconds: an end at 1.23456 puts
  // the next start at 1.235.
  assert.deepEqual([primeiro!.inicio, segundo!.inicio], [0, Number(primeiro!.saida!.toFixed(3))]);
  assert.equal(await pagina.evaluate(() => window.APP.selecao?.indice), 1);

  await gravar();
  await pagina.evaluate(() => void window.abrirDialogo('Outro', ''));
  await esperar('the third take', async () => (await clipes()).length === 3);
});

test('a recording from the home screen begins a film once it is kept, and leaves the open one as it is', async () => {
  const doInicio = async (): Promise<void> => {
    // Escape first closes a dialog that an earlier step has left open, such as the finished
    // recorder, which would lie over the logo.
    await pagina.keyboard.press('Escape');
    await pagina.click('#topo-logo');
    await pagina.press('.ini-lado [data-id=gravar]', 'Enter');
    await pagina.locator('#grav-comecar').waitFor();
  };
  const abertura = () => pagina.evaluate(() => window.APP.abertura);
  const gravarDali = async (): Promise<number> => {
    await gravar(doInicio);
    await pagina.click('#grav-parar');
    await diz('#grav-resumo', 'na timeline');
    return abertura();
  };
  // abertura serves as a counter of opened films: a kept recording raises it by one, and the
  // discarded one in between must not.
  const antes = await gravarDali();
  await gravar(doInicio);
  // The first click only asks for confirmation, the second one discards.
  await pagina.click('#grav-descartar');
  await pagina.click('#grav-descartar');
  await diz('#aviso', 'gravação descartada');
  assert.equal(await abertura(), antes);
  assert.equal(await gravarDali(), antes + 1);
  // The film holds a single clip at 0, although an earlier recording was kept too: that one
  // belongs to the film before.
  assert.deepEqual(
    (await clipes()).map(({ inicio }) => inicio),
    [0],
  );
});

test('a camera offers only its own frame rates', async () => {
  const quadros = () => pagina.locator('#grav-quadros option').allInnerTexts();
  const rota = '**/gravacao-video/quadros?fonte=simulada*';
  await pagina.route(rota, (pedido) => pedido.fulfill({ json: { quadros: [25, 50] } }));
  await abrirGravador();
  await pagina.click('#grav-modo [data-modo=camera]');
  await esperar("the camera's frame rates", async () => (await quadros()).join() === '25,50');
  // The screen's own list has to be back at once, without a trace of the 25 and 50 that the camera
  // gave.
  await pagina.click('#grav-modo [data-modo=tela]');
  assert.deepEqual(await quadros(), ['30', '60', '24']);
  await pagina.unroute(rota);
});

test('a take is deleted by a confirmed discard, or when its start is answered after the close', async () => {
  const antes = await clipes();
  // This must be called before the click that causes the request, as Promise.all does below.
  // waitForResponse doesn't see an answer that has already come.
  const cancelamento = async () => (await pagina.waitForResponse('**/gravacao-video/cancelar')).json();
  await comecar();
  await pagina.click('#grav-descartar');
  await diz('#grav-descartar', 'Apagar esta gravação?');
  // Four seconds without a second click take the question back, so the next click asks anew and
  // only the one after it deletes.
  await pagina.clock.runFor(4000);
  await diz('#grav-descartar', 'Descartar');
  await pagina.click('#grav-descartar');
  const [descarte] = await Promise.all([cancelamento(), pagina.click('#grav-descartar')]);
  await diz('#aviso', 'gravação descartada');

  await pagina.route(
    '**/gravacao-video/iniciar',
    async (rota) => {
      // The start request is held while Escape closes the dialog, and goes to the engine
      // afterwards. The engine then starts a take that no dialog is waiting for, and the page has
      // to cancel it. With times set to 1, later starts pass untouched.
      await pagina.keyboard.press('Escape');
      await rota.continue();
    },
    { times: 1 },
  );
  // comecar and not gravar, because the stop button that gravar waits for doesn't come in a closed
  // dialog.
  const [tardio] = await Promise.all([cancelamento(), comecar()]);
  assert.deepEqual([descarte, tardio, await clipes()], [{ ok: true }, { ok: true }, antes]);
});

test('a phone session lives only while the dialog shows its link', COM_REDE, async () => {
  // This asks the engine and not the page, since a dialog that looks closed proves nothing about
  // the port.
  const portaFechada = () =>
    esperar("the phone's port to close", async () => !(await ler('celular/diagnostico')).aberto);
  await abrirGravador();
  await pagina.route(
    '**/celular/iniciar',
    async (rota) => {
      // The mode changes while the request for a link is still held, so the session begins when
      // nobody wants it any more and must be cancelled.
      await pagina.click('#grav-modo [data-modo=tela]');
      await rota.continue();
    },
    { times: 1 },
  );
  await Promise.all([
    pagina.waitForResponse('**/celular/cancelar'),
    pagina.click('#grav-modo [data-modo=celular]'),
  ]);
  await portaFechada();

  await pagina.click('#grav-modo [data-modo=celular]');
  await diz('#grav-link', 'https://');
  assert.equal(await pagina.isDisabled('#grav-comecar'), true);
  // As in the desktop shell, which denies the page every permission.
  await pagina.evaluate(() => {
    // With writeText refused, the page has to copy by way of a selection. The copy listener
    // records what is selected at that moment, to be compared with the link.
    navigator.clipboard.writeText = () => Promise.reject(new Error('denied'));
    addEventListener('copy', () => (document.body.dataset.copiado = `${getSelection()}`));
  });
  await pagina.click('#grav-copiar');
  await diz('#aviso', 'endereço copiado');
  assert.equal(await pagina.getAttribute('body', 'data-copiado'), await pagina.innerText('#grav-link'));
  await conectar();
  assert.equal(await pagina.isDisabled('#grav-comecar'), false);
  await pagina.keyboard.press('Escape');
  await portaFechada();
});

test(
  'a phone that sends nothing is told of, and its failed take brings the choice back',
  COM_REDE,
  async () => {
    const antes = await clipes();
    await abrirGravador();
    await pagina.click('#grav-modo [data-modo=celular]');
    const link = await conectar();
    await pagina.click('#grav-comecar');
    await pagina.clock.runFor(3000);
    await correrAte('.dlg-erro', 'acorde a tela do celular');
    // One byte is enough to take the warning away, because it shows that the phone is sending. It
    // is no video, though, so the take fails once the phone says that it has finished.
    await doCelular(link, '/chunk?n=0', 'x');
    await esperar('the warning to go', async () => {
      await pagina.clock.runFor(700);
      // isHidden is true as well for an element that is gone from the page.
      return pagina.locator('.dlg-erro').isHidden();
    });
    await pagina.click('#grav-parar');
    await doCelular(link, '/fim', '');
    await diz('.dlg-erro', 'o celular não enviou vídeo');
    await pagina.click('#grav-modo [data-modo=camera]');
    assert.deepEqual([await pagina.isEnabled('#grav-comecar'), await clipes()], [true, antes]);
  },
);

test('a page that leaves stops its take, of which the next one tells', async () => {
  const [inicio] = await Promise.all([pagina.waitForResponse('**/gravacao-video/iniciar'), gravar()]);
  // The body of the answer is read before the page leaves, as the browser may drop it on
  // navigation.
  const { id, arquivo } = await inicio.json();
  await pagina.goto('about:blank');
  // The page is gone, so the engine itself is asked. A duration above 0 stands for a take that was
  // closed properly.
  await esperar(
    'the take to be closed',
    async () => (await ler(`gravacao-video/estado?id=${id}`)).duracao > 0,
  );
  assert.ok(existsSync(arquivo));
  await pagina.goBack();
  await pagina.locator('#aviso', { hasText: `está na biblioteca; o arquivo é ${arquivo}` }).waitFor();
});
