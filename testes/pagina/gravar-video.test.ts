// The record-video dialog, with the engine's simulated camera. The page's clock is fake, so that a countdown
// takes no time.

import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { after, type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { ipsLocais } from '../../motor/lib/gravacao/celular/enderecos.ts';
import { esperar } from '../esperar.ts';
import { montarBancada, pararRelogio } from './bancada.ts';

const COM_REDE = { skip: ipsLocais().length === 0 && 'this machine is on no network' };

const { motor, navegador, abrir, desmontar } = await montarBancada({ QUOBRIN_VIDEO_SIMULADO: '1' });
after(desmontar);

const ler = async (rota: string) => JSON.parse(await (await motor.pedir(`/api/${rota}`)).text());
const diz = (pagina: Page, onde: string, hasText: string | RegExp) =>
  pagina.locator(onde, { hasText }).waitFor();
const clipes = (pagina: Page) => pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes);
const abrirGravador = (pagina: Page) => pagina.evaluate(async () => void (await window.dialogoGravarVideo()));

async function novaPagina(t: TestContext): Promise<Page> {
  const { pagina, erros } = await abrir({
    largura: 1024,
    altura: 700,
    antes: (nova) => nova.emulateMedia({ reducedMotion: 'reduce' }),
  });
  t.after(async () => {
    await pagina.context().close();
    assert.deepEqual(erros, []);
  });
  await pararRelogio(pagina);
  return pagina;
}

/** Runs the page's clock until the element says so. */
function correrAte(pagina: Page, onde: string, hasText: string | RegExp): Promise<unknown> {
  return esperar(`${onde} to say ${hasText}`, async () => {
    await pagina.clock.runFor(700);
    return pagina.locator(onde, { hasText }).isVisible();
  });
}

/** Opens the dialog on the simulated camera, and runs the countdown to its end. */
async function comecar(pagina: Page): Promise<void> {
  await abrirGravador(pagina);
  await pagina.click('#grav-modo [data-modo=camera]');
  await pagina.click('#grav-comecar');
  await diz(pagina, '#grav-contagem', '3');
  await pagina.clock.runFor(3000);
}

async function gravarUmSegundo(pagina: Page): Promise<void> {
  await comecar(pagina);
  await correrAte(pagina, '#grav-tempo', /^(?!00:00)/);
}

test('a camera take is kept by Escape, by its stop button and by a dialog that replaces it', async (t) => {
  const pagina = await novaPagina(t);
  await gravarUmSegundo(pagina);
  await pagina.keyboard.press('Escape');
  await diz(pagina, '#aviso', /Gravação de 00:\d\d guardada na timeline/);

  await gravarUmSegundo(pagina);
  await pagina.click('#grav-parar');
  await diz(pagina, '#grav-resumo', /na timeline · \d+×\d+ · \d+ fps$/);
  const [primeiro, segundo] = await clipes(pagina);
  assert.ok(existsSync(primeiro!.caminho));
  assert.deepEqual([primeiro!.inicio, segundo!.inicio], [0, Number(primeiro!.saida!.toFixed(3))]);
  assert.equal(await pagina.evaluate(() => window.APP.selecao?.indice), 1);

  await gravarUmSegundo(pagina);
  await pagina.evaluate(() => void window.abrirDialogo('Outro', ''));
  await esperar('the third take', async () => (await clipes(pagina)).length === 3);
});

test('a take is deleted by a confirmed discard, or when its start is answered after the close', async (t) => {
  const pagina = await novaPagina(t);
  const cancelamento = async () => (await pagina.waitForResponse('**/gravacao-video/cancelar')).json();
  await comecar(pagina);
  await pagina.click('#grav-descartar');
  await diz(pagina, '#grav-descartar', 'Apagar esta gravação?');
  await pagina.clock.runFor(4000);
  await diz(pagina, '#grav-descartar', 'Descartar');
  const [descarte] = await Promise.all([cancelamento(), pagina.dblclick('#grav-descartar')]);
  await diz(pagina, '#aviso', 'gravação descartada');

  await pagina.route('**/gravacao-video/iniciar', async (rota) => {
    await pagina.keyboard.press('Escape');
    await rota.continue();
  });
  const [tardio] = await Promise.all([cancelamento(), comecar(pagina)]);
  assert.deepEqual([descarte, tardio, await clipes(pagina)], [{ ok: true }, { ok: true }, []]);
});

test('a phone session lives only while the dialog shows its link', COM_REDE, async (t) => {
  const pagina = await novaPagina(t);
  const portaFechada = () =>
    esperar("the phone's port to close", async () => !(await ler('celular/diagnostico')).aberto);
  await abrirGravador(pagina);
  await pagina.route(
    '**/celular/iniciar',
    async (rota) => {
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
  await diz(pagina, '#grav-link', 'https://');
  assert.equal(await pagina.isDisabled('#grav-comecar'), true);
  await pagina.click('#grav-copiar');
  await diz(pagina, '#aviso', 'endereço copiado');
  const link = new URL(await pagina.innerText('#grav-link'));
  link.hostname = '127.0.0.1';
  const celular = await navegador.newContext({ ignoreHTTPSErrors: true });
  t.after(() => celular.close());
  await celular.request.get(link.href);
  await correrAte(pagina, '#grav-celular', 'Celular conectado');
  assert.equal(await pagina.isDisabled('#grav-comecar'), false);
  await pagina.keyboard.press('Escape');
  await portaFechada();
});
