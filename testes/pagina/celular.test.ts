// A browser with a fake camera plays the phone, against the real engine.

import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import type { SessaoDoCelular } from '../../comum/api.ts';
import { ipsLocais } from '../../motor/lib/gravacao/celular/enderecos.ts';
import { rodar } from '../../motor/lib/programas/ff.ts';
import { esperar, PRAZO, PRAZO_LONGO } from '../esperar.ts';
import { midia } from '../midia.ts';
import { montarBancada } from './bancada.ts';

/**
 * The value is false when there is an address, so the tests run; otherwise the text is the reason
 * given for skipping.
 */
const COM_REDE = { skip: ipsLocais().length === 0 && 'this machine is on no network' };

/**
 * The film must exist before the browser starts, since its path is one of the launch flags.
 */
const imagem = await midia('camera.y4m', ['-f', 'lavfi', '-i', 'testsrc2=s=160x90:r=15:d=1']);
const { motor, navegador, desmontar } = await montarBancada({}, [
  ...['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  `--use-file-for-fake-video-capture=${imagem}`,
]);
after(desmontar);

/**
 * The status is not looked at, so a test that cares about it calls motor.pedir itself.
 */
const pedir = async (rota: string, corpo?: object) =>
  JSON.parse(await (await motor.pedir(`/api/${rota}`, corpo)).text());

/**
 * Each call opens its own session and browser context, so going offline or moving the clock
 * touches one phone only. The locale settles the language of the texts that diz waits for, and the
 * 3 in de comes back as inicioNaLinha of the take.
 */
async function abrirCelular(locale: string) {
  const { id, porta, token }: SessaoDoCelular = await pedir('celular/iniciar', { nome: 'aula', de: 3 });
  const contexto = await navegador.newContext({
    locale,
    ignoreHTTPSErrors: true,
    viewport: { width: 390, height: 700 },
  });
  contexto.setDefaultTimeout(PRAZO);
  const pagina = await contexto.newPage();
  await pagina.goto(`https://127.0.0.1:${porta}/c/${token}`);
  // This counts the slices that the engine has received, not those that the phone has recorded.
  const pedacos = async (): Promise<number> => (await pedir(`celular/estado?id=${id}`)).pedacos;
  const diz = (texto: string) => pagina.locator('#estado', { hasText: texto }).waitFor();
  // A stream stops being active once all its tracks have ended, and a video without a stream also
  // gives false.
  const cameraAberta = () =>
    pagina
      .locator('video')
      .evaluate(({ srcObject }: HTMLVideoElement) => srcObject instanceof MediaStream && srcObject.active);
  return { id, porta, contexto, pagina, pedacos, diz, cameraAberta };
}

test(
  'a phone that loses its connection records on, and delivers the whole film when it is back',
  COM_REDE,
  async () => {
    const { id, porta, contexto, pagina, pedacos, diz, cameraAberta } = await abrirCelular('pt-BR');
    assert.equal((await pedir('rede')).redeLocal.porta, porta);
    await diz('Aguardando o computador');
    await pedir('celular/gravar', { id });
    await esperar('the first slice', pedacos);

    // Only the phone's context is cut off; pedir still reaches the engine.
    await contexto.setOffline(true);
    await esperar('the desk to tell of it', async () =>
      /parou de chegar/.test((await pedir(`celular/estado?id=${id}`)).aviso),
    );
    await pagina.locator('#sub', { hasText: 'Sem conexão' }).waitFor();
    let falhas = 0;
    pagina.on('requestfailed', (pedido) => {
      if (pedido.url().includes('chunk')) falhas++;
    });
    // From here on the page's pauses between attempts can be jumped over instead of waited out.
    await pagina.clock.install();
    const esperarPausa = () => pagina.clock.fastForward(4200);
    // Each round either finds at least nine failed requests or jumps 4.2 seconds ahead and answers
    // false, so that esperar asks again.
    await esperar(
      'more failures than refusals are allowed',
      () => falhas > 8 || esperarPausa().then(() => false),
    );
    // The count is taken while still offline, so whatever comes on top of it was delivered after
    // the return. From 2 slices, for example, it must reach 6, which one late slice could not do.
    const antes = await pedacos();
    await contexto.setOffline(false);
    await esperarPausa();
    await esperar('the slices that were held back', async () => (await pedacos()) > antes + 3);
    assert.equal((await pedir(`celular/estado?id=${id}`)).aviso, null);
    await diz('Gravando');

    // The request itself is waited for here, not a repeated question, and with the longer limit.
    const take = await esperar('the take', pedir('celular/parar', { id }), PRAZO_LONGO);
    assert.deepEqual(
      [take.estado, take.interrompida, take.temAudio, take.inicioNaLinha],
      ['pronto', false, true, 3],
    );
    assert.ok(take.duracao > 4, `${take.duracao}`);
    // The whole film is decoded and thrown away. With only errors printed, an empty stderr shows
    // that the joined slices read through without a break.
    const leitura = await rodar(['-v', 'error', '-i', take.arquivo, '-f', 'null', '-']);
    assert.deepEqual([leitura.status, leitura.stderr], [0, '']);
    await pagina.locator('#estado', { hasText: /Pode fechar|sessão acabou/ }).waitFor();
    assert.equal(await cameraAberta(), false);
    // The port may close a little after the take is ready, so this asks repeatedly.
    await esperar('the port to leave the receipt', async () => (await pedir('rede')).redeLocal === null);
    await contexto.close();
  },
);

test('a waiting phone lets go of its camera when the computer no longer answers', COM_REDE, async () => {
  const { id, contexto, pagina, diz, cameraAberta } = await abrirCelular('en');
  await pagina.clock.install();
  // Short jumps between looks move the page's timers on while leaving its requests real time to be
  // answered.
  const correrAte = (hasText: string) =>
    esperar(`the phone to say ${hasText}`, async () => {
      await pagina.clock.fastForward(400);
      return pagina.locator('#estado', { hasText }).isVisible();
    });
  await diz('Waiting for the computer');
  await contexto.setOffline(true);
  await correrAte('Lost the connection');
  assert.equal(await cameraAberta(), false);
  await contexto.setOffline(false);
  await diz('Waiting for the computer');
  // The camera that was let go at the lost connection must be open again, without a reload, once
  // the computer answers.
  assert.equal(await cameraAberta(), true);
  // The port closes with its last session.
  await pedir('celular/cancelar', { id });
  await correrAte('This session has ended');
  assert.equal(await cameraAberta(), false);
  await contexto.close();
});

test('a phone that loses its camera says so, and records nothing more after a reload', COM_REDE, async () => {
  // It keeps the server open when the other session ends.
  await pedir('celular/iniciar', {});
  // The phone asks for French, yet the texts awaited below are the English ones.
  const { id, pagina, pedacos, diz, cameraAberta } = await abrirCelular('fr');
  await pedir('celular/gravar', { id });
  await esperar('the first slice', pedacos);
  // As when a call comes in: the recorder stops by itself.
  await pagina.locator('video').evaluate(({ srcObject }: HTMLVideoElement) => {
    if (srcObject instanceof MediaStream) for (const faixa of srcObject.getTracks()) faixa.stop();
  });
  await diz('Could not open the camera');
  await pagina.reload();
  await diz('This session has ended');
  assert.equal(await cameraAberta(), false);
  // The engine still holds the session after the phone has called it ended, so the first cancel
  // finds it. The second finds nothing, and asking for its state then gives 404.
  assert.deepEqual(await pedir('celular/cancelar', { id }), { ok: true });
  assert.deepEqual(await pedir('celular/cancelar', { id }), { ok: false });
  assert.equal((await motor.pedir(`/api/celular/estado?id=${id}`)).status, 404);
});
