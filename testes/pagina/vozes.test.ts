// Narration, music and voice clones from the page, with stand-ins for the programs that make them.

import assert from 'node:assert/strict';
import { after, type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { vivosCom } from '../nativos.ts';
import { fingirMotorDeAudio, fingirVozesDoSistema } from '../vozes.ts';
import { montarBancada, porProjeto } from './bancada.ts';

/**
 * On Windows this is the reason text, which skips the test and is reported with it; elsewhere the
 * expression is false and the test runs.
 */
const COM_SCRIPTS = { skip: process.platform === 'win32' && 'the stand-ins are shell scripts' };

const neural = fingirMotorDeAudio();
const sistema = fingirVozesDoSistema();
const { motor, abrir, desmontar } = await montarBancada({ ...sistema.env, QUOBRIN_AUDIO_SIMULADO: '1' });
after(desmontar);

const ler = async (rota: string) => JSON.parse(await (await motor.pedir(`/api/${rota}`)).text());
/**
 * Waiting is the check here: it resolves once an element with that text is visible and rejects at
 * the timeout. A string matches as a substring in any letter case, so exact wording needs a
 * regular expression.
 */
const diz = (pagina: Page, onde: string, hasText: string | RegExp) =>
  pagina.locator(onde, { hasText }).waitFor();
/**
 * One row for each audio track: its name, then a "start+out" pair per clip. A clip at 2 s whose
 * `saida` is 1 reads '2+1', and a track without clips is just its name.
 */
const sons = (pagina: Page) =>
  pagina.evaluate(() =>
    window.APP.projeto.trilhas
      .filter(({ tipo }) => tipo === 'audio')
      .map(({ nome, clipes }) => [nome, ...clipes.map(({ inicio, saida }) => `${inicio}+${saida}`)]),
  );

/** The audio tab, and the panel of a card that starts at 2 s. */
async function comCartela(t: TestContext, antes?: (pagina: Page) => Promise<unknown>): Promise<Page> {
  const { pagina, erros } = await abrir(antes && { antes });
  // The errors are read only once the context has closed, so one raised at any point of the test
  // still fails it.
  t.after(async () => {
    await pagina.context().close();
    assert.deepEqual(erros, []);
  });
  const textos = [{ texto: ' Bom\n dia ', inicio: 2, fim: 5 }];
  await porProjeto(pagina, { trilhas: [{ id: 't', tipo: 'texto', textos }] });
  // 3 s lies inside the card, which runs from 2 to 5. A narration that lands at 2 therefore took
  // the card's start and not the cursor.
  await pagina.evaluate(() => window.QTL.cursor(3));
  await pagina.click('#abas-esq [data-aba=audio]');
  await pagina.click('#ca-narrar');
  await pagina.locator('.narrar select:enabled').waitFor();
  return pagina;
}

test(
  "a card's text is heard and narrated at its place, and never into another project",
  COM_SCRIPTS,
  async (t) => {
    // Planted before the page's own scripts run: a voice that doesn't exist, at double speed. The
    // page must replace both values, not just the voice.
    const pagina = await comCartela(t, (nova) =>
      nova.addInitScript(() => localStorage.setItem('qb-narrar', '{"voz":"sumiu","velocidade":2}')),
    );
    const guardada = await pagina.evaluate(() => localStorage.getItem('qb-narrar'));
    assert.equal(guardada, '{"voz":"neural:ana-clara","velocidade":1}');

    // One entry for each coming run, in order: the first fails, the second hangs until `soltar`,
    // the third just works. Of the two lines of the failure, the message shows the last.
    neural.encenar({ stderr: 'carregando\nsem memória\n', status: 1 }, { presa: true }, {});
    await pagina.click('.narrar-por');
    await diz(pagina, '.narrar-estado.erro', 'recusou (sem memória)');
    await pagina.click('.narrar-por');
    await diz(pagina, '.narrar-estado', 'gerando com voz neural…');
    // Redrawing the panel must not forget the running task; a button enabled again would let a
    // second narration start beside it.
    await pagina.evaluate(() => window.pintarInspetor());
    assert.ok(await pagina.isDisabled('.narrar-por'));
    // Index 1 is the second run, after the failed one. The card's line break and spare spaces must
    // have become single spaces by then.
    await esperar('the voice program to start', () => neural.chamadas()[1]?.args.includes('Bom dia'));
    neural.soltar();
    await diz(pagina, '.narrar-estado', /^narração de 1\.0 s na timeline · -1\d(\.\d+)? LUFS/);
    assert.deepEqual(await sons(pagina), [['Áudio 1', '2+1']]);
    // Corrected, it is not heard beside the first.
    await pagina.fill('#cartela-texto', 'Boa tarde');
    await pagina.click('.narrar-por');
    // The tracks read '2+1' before and after the correction, so they can't tell when the new
    // narration has landed. The second 'adicionar' on the undo stack can.
    await pagina.waitForFunction(
      () => window.APP.desfazer.filter(({ rotulo }) => rotulo === 'adicionar').length === 2,
    );
    assert.deepEqual(await sons(pagina), [['Áudio 1', '2+1']]);
    // Both narrations are undone, and the track made for them goes too, hence an empty list
    // instead of a row with only a name.
    await pagina.evaluate(() => {
      while (window.APP.desfazer.length) window.desfazer();
    });
    assert.deepEqual(await sons(pagina), []);

    // A preview that never ends by itself can only be stopped by its button.
    await pagina.evaluate(() => {
      HTMLAudioElement.prototype.play = async () => {};
    });
    await pagina.selectOption('.narrar select', { label: 'Luciana' });
    await pagina.click('.narrar-ouvir');
    await diz(pagina, '.narrar-estado', 'prévia de 1.0 s · Luciana');
    await pagina.click('.narrar-ouvir:text("Parar")');
    await diz(pagina, '.narrar-ouvir', 'Ouvir prévia');

    sistema.encenar({ presa: true });
    await pagina.click('.narrar-por');
    await esperar('the system to start speaking', () => sistema.chamadas().length);
    // The project changes while the voice is still held, so the sound can only arrive afterwards.
    // The notice must then name the file, since no clip shows it.
    await porProjeto(pagina, {});
    sistema.soltar();
    await diz(pagina, '#aviso', /outro projeto.*\.wav/);
    // Flattened, the first entry can only be a track's name. Whatever follows it would be a clip
    // or a second track, and neither may be there.
    assert.deepEqual((await sons(pagina)).flat().slice(1), []);
  },
);

test('music is made, heard and placed, and closing its dialog ends its program', COM_SCRIPTS, async (t) => {
  const pagina = await comCartela(t);
  neural.encenar({ stderr: 'modelo corrompido\n', status: 1 }, { segundos: 2 }, { presa: true });
  await pagina.click('#ca-trilha');
  await pagina.fill('#tri-descricao', 'samba');
  await pagina.getByRole('radio', { name: 'Lo-fi' }).click();
  await pagina.click('#tri-criar');
  await diz(pagina, '.dlg-estado.erro', 'recusou (modelo corrompido)');
  const { args } = neural.chamadas()[0]!;
  // The chosen style opens the first argument, and its 13 characters are what gets compared. With
  // the tempo left blank, no `--bpm` may be passed at all.
  assert.deepEqual([args[0]?.slice(0, 13), args[2], args.includes('--bpm')], ['lo-fi hip hop', '10', false]);

  await pagina.fill('#tri-bpm', '120');
  await pagina.click('#tri-criar');
  await diz(pagina, '#tri-info', /^2\.0 s · 120 BPM · -1\d(\.\d+)? LUFS · seed 4242$/);
  // The handle keeps hold of the element itself, so it can still be asked whether it is paused
  // after placing the music, even if it has left the page.
  const ouvir = await pagina.evaluateHandle(() => document.querySelector<HTMLAudioElement>('#tri-ouvir')!);
  await ouvir.evaluate((audio) => audio.play());
  await pagina.click('#tri-por');
  assert.ok(await ouvir.evaluate((audio) => audio.paused));
  assert.deepEqual(await sons(pagina), [['Música', '0+2']]);
  // A single undo takes away the clip and leaves its empty track, which the next step then locks.
  await pagina.evaluate(() => window.desfazer());
  assert.deepEqual(await sons(pagina), [['Música']]);

  // With that track locked the music gets a new one, and stays off the track of the narration.
  await pagina.evaluate(() => {
    const { APP, QAUDIO } = window;
    const som = { arquivo: APP.itens[0]!.caminho, duracao: 2 };
    APP.projeto.trilhas.at(-1)!.trancada = true;
    QAUDIO.porNaTrilha(som, 'Narração', 1);
    QAUDIO.porNaTrilha(som, 'Música', 0);
  });
  assert.deepEqual(await sons(pagina), [['Música'], ['Narração', '1+2'], ['Música', '0+2']]);

  await pagina.click('#f-trilha');
  await pagina.click('#menu-trilha [data-id=musical]');
  await pagina.click('#tri-criar');
  await esperar('the music program to start', () => neural.chamadas()[2]);
  // The third run is held and nobody releases it, so both waits below can pass only if closing the
  // dialog ends the task and its processes.
  await pagina.keyboard.press('Escape');
  await esperar('the task to end', async () => (await ler('ocupado')).rodando === 0);
  await esperar('the music program to end', async () => !(await vivosCom(neural.raiz)).length);
});

test('a sample is read aloud, cloned with consent and offered as a voice', COM_SCRIPTS, async (t) => {
  const pagina = await comCartela(t);
  neural.encenar();
  const gravar = async (): Promise<string> => {
    // Listening starts before the click, or a quick answer could pass unnoticed and leave the test
    // waiting.
    const resposta = pagina.waitForResponse('**/api/gravacao/iniciar');
    await pagina.click('#clo-gravar');
    return (await (await resposta).json()).id;
  };

  // The dialog closes while the start is on its way, and then during a take.
  for (const antesDaResposta of [true, false]) {
    await pagina.click('.narrar-clonar');
    // In the first round Escape is pressed while the request is held back, so the dialog is
    // already gone when the take gets its id. The route serves one request and leaves the second
    // round alone.
    if (antesDaResposta)
      await pagina.route(
        '**/api/gravacao/iniciar',
        (rota) => pagina.keyboard.press('Escape').then(() => rota.continue()),
        { times: 1 },
      );
    const cancelada = pagina.waitForResponse('**/api/gravacao/cancelar');
    const id = await gravar();
    if (!antesDaResposta) {
      await diz(pagina, '#clo-gravar', 'Parar');
      await pagina.keyboard.press('Escape');
    }
    // The id must be that of the take just started; cancelling some other take would leave this
    // one recording.
    assert.deepEqual(await (await cancelada).json(), { ok: true, id });
  }

  await pagina.click('.narrar-clonar');
  await pagina.fill('#clo-dono', 'Rita Souza');
  await pagina.check('#clo-declara');
  await diz(pagina, '#clo-amostra', 'importe ou grave');
  // Name and consent are both given here, so only the absent sample keeps the button disabled.
  // Further down the sample is there and consent is withdrawn, with the same result.
  assert.ok(await pagina.isDisabled('#clo-clonar'));
  const id = await gravar();
  await esperar('some sound', async () => (await ler(`gravacao/estado?id=${id}`)).gravadoS > 0.5);
  // The take is real and only its length is overstated, which spares waiting for the ten seconds of a sample.
  await pagina.route('**/api/gravacao/parar', async (rota) => {
    const take = await (await motor.pedir('/api/gravacao/parar', rota.request().postDataJSON())).text();
    await rota.fulfill({ json: { ...JSON.parse(take), duracao: 12 } });
  });
  // The recording stops by itself once the page's clock says that 30 s have passed.
  await pagina.evaluate(() => {
    const agora = Date.now;
    Date.now = () => agora() + 30_000;
  });
  await diz(pagina, '#clo-amostra', /^Gravada agora · 12 s$/);
  await pagina.uncheck('#clo-declara');
  assert.ok(await pagina.isDisabled('#clo-clonar'));
  await pagina.check('#clo-declara');
  await pagina.click('#clo-clonar');
  // Escape follows at once, without waiting for the clone. It must still be finished, offered and
  // selected in the panel behind the dialog.
  await pagina.keyboard.press('Escape');
  await pagina.waitForFunction(
    () => document.querySelector('.narrar option:checked')?.textContent === 'Rita Souza (clone) · sua voz',
  );

  // Each click toggles the recording bar. A name expects it open on that track and an empty string
  // expects it closed, so ('Áudio 1', '') is one opening and one closing.
  const armar = async (...nomes: string[]): Promise<void> => {
    for (const nome of nomes) {
      await pagina.click('#ca-gravar');
      await pagina.locator('#rec-barra').waitFor({ state: nome ? 'visible' : 'hidden' });
      if (nome) await diz(pagina, '#rec-trilha', nome);
    }
  };
  let lidas = 0;
  pagina.on('request', (pedido) => {
    if (pedido.url().endsWith('/api/audio/entradas')) lidas++;
  });
  await armar('Áudio 1', '');
  // A voice would be silent there. And a microphone may have been plugged in meanwhile.
  await pagina.evaluate(() => {
    window.mudar('mudo', () => {
      window.APP.projeto.trilhas.find(({ tipo }) => tipo === 'audio')!.mudo = true;
    });
  });
  await armar('Áudio 2', '');
  // Two openings, two readings of the inputs: a list kept from the first would give 1.
  assert.equal(lidas, 2);
  assert.deepEqual(
    (await sons(pagina)).map(([nome]) => nome),
    ['Áudio 1', 'Áudio 2'],
  );

  // The engine outlives the page, and must not record on. A route would hold back the page's last request.
  await pagina.unrouteAll();
  await pagina.click('#ca-clonar');
  const abandonada = await gravar();
  // The button says "Parar" only when the page knows of the take; leaving earlier would test a
  // start still on its way.
  await diz(pagina, '#clo-gravar', 'Parar');
  await pagina.goto('about:blank');
  await esperar(
    'the abandoned take to be cancelled',
    async () => (await motor.pedir(`/api/gravacao/estado?id=${abandonada}`)).status === 404,
  );
});
