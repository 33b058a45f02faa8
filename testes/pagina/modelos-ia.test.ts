// Clips that are paid for, and the models that the settings download: both against services on this machine.

import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { video } from '../midia.ts';
import { parteDoModelo, publicarModelo } from '../modelos.ts';
import { CHAVE_VEO, fingirVeo, type ServicoVeo } from '../veo.ts';
import { type Bancada, montarBancada } from './bancada.ts';
import { esperarTexto } from './projetos.ts';

/**
 * One bench and one pair of services serve all the tests here, so settings and money spent carry
 * over from one to the next. The pages don't: each test opens its own and closes its context.
 */
let servico: ServicoVeo;
let publicado: Awaited<ReturnType<typeof publicarModelo>>;
let mesa: Bancada;
before(async () => {
  servico = await fingirVeo(await video());
  publicado = await publicarModelo();
  // Comes last, since it is started with the addresses and settings that the two services give in
  // their env.
  mesa = await montarBancada({ ...servico.env, ...publicado.env });
});
after(async () => {
  servico.fechar();
  publicado.fechar();
  await mesa.desmontar();
});

function executar(pagina: Page, id: 'video_ia' | 'modelos_ia'): Promise<void> {
  // The void keeps evaluate from waiting for what executar returns, so the test can go on to work
  // the dialog that it opens.
  return pagina.evaluate((qual) => void window.FUNCOES.find((funcao) => funcao.id === qual)?.executar(), id);
}

/**
 * Clips first, then undo steps. [1, 1] is a clip that one undo takes away, and [0, 0] is an
 * untouched project.
 */
const contar = (pagina: Page): Promise<number[]> =>
  pagina.evaluate(() => [
    window.APP.projeto.trilhas.flatMap(({ clipes }) => clipes).length,
    window.APP.desfazer.length,
  ]);

test('a clip at a known price lands as one undo step, and the ceiling refuses the next', async () => {
  const { pagina, erros } = await mesa.abrir();
  const custo = (texto: string) => pagina.locator('#gen-custo', { hasText: texto }).waitFor();
  const pedidosPagos = () => servico.pedidos.filter((pedido) => pedido === 'pedido com chave').length;

  await executar(pagina, 'video_ia');
  await pagina.click('#dialogo .acento');
  // The blanks around the key are deliberate input: the connection further down has to succeed in
  // spite of them.
  await pagina.fill('#veo-chave', ` ${CHAVE_VEO} `);
  // Resolves with the route itself and so holds the request until continue is called. It is set up
  // before Enter sends the check, and lets later checks through, as it works once.
  const conferindo = new Promise<Route>((chegou) => {
    void pagina.route('**/api/veo/estado?*', chegou, { times: 1 });
  });
  await pagina.keyboard.press('Enter');
  // What is typed while the key is being checked stays.
  const conferencia = await esperar('the check of the key', conferindo);
  await pagina.fill('#veo-teto', '7');
  await conferencia.continue();
  await pagina.locator('.servico', { hasText: 'Conectado' }).waitFor();
  // Typed into whatever has the focus. That the ceiling then reads 75 shows that the 7 survived
  // the answer, and the focus and the caret with it. The key's field has been emptied.
  await pagina.keyboard.type('5');
  assert.deepEqual([await pagina.inputValue('#veo-chave'), await pagina.inputValue('#veo-teto')], ['', '75']);
  await pagina.fill('#veo-teto', '-5');
  await pagina.press('#veo-teto', 'Tab');
  // A negative ceiling becomes 0 when the field is left.
  assert.equal(await pagina.inputValue('#veo-teto'), '0');
  await pagina.fill('#veo-teto', '0.3');
  // The answer to the first ceiling may still be on its way.
  const guardado = pagina.waitForResponse((resposta) =>
    /"teto":0\.3/.test(resposta.request().postData() ?? ''),
  );
  // The wait begins before the key press, and looks for 0.3 in the request's body, so that an
  // answer to an earlier value can't end it.
  await Promise.all([guardado, pagina.keyboard.press('Escape')]);

  await executar(pagina, 'video_ia');
  await pagina.fill('#gen-texto', 'uma xícara');
  await custo('Custa US$ 0,20 · hoje: US$ 0,00 de US$ 0,30');
  // Eight seconds cost more than the 0.30 allowed, which is told before anything is sent. Four
  // cost 0.20 and fit.
  await pagina.selectOption('#gen-duracao', '8');
  await custo('passa do teto');
  await pagina.selectOption('#gen-duracao', '4');
  // A double click must order one clip: the count of paid requests below stays at 1.
  await pagina.dblclick('.dlg-pe .acento');
  await esperarTexto(pagina, '#aviso', 'vídeo gerado (US$ 0,20)');
  assert.deepEqual([await contar(pagina), pedidosPagos()], [[1, 1], 1]);
  assert.ok(await pagina.isHidden('#veu'));
  // Undo takes the clip out, but the money stays spent. The next order would bring the day to 0.20
  // + 0.20 = 0.40, over the ceiling of 0.30.
  await pagina.evaluate(() => window.desfazer());
  assert.deepEqual(await contar(pagina), [0, 0]);

  await executar(pagina, 'video_ia');
  await pagina.fill('#gen-texto', 'outra xícara');
  await pagina.click('.dlg-pe .acento');
  await pagina.locator('#aviso.erro', { hasText: 'passaria do teto de US$ 0,30' }).waitFor();
  // After a refusal the button can be pressed again, and the count shows that no second paid
  // request reached the service.
  await pagina.locator('.dlg-pe .acento:enabled').waitFor();
  assert.equal(pedidosPagos(), 1);
  assert.deepEqual(erros, []);
  await pagina.context().close();
});

test('a clip that comes late closes no other dialog, and slips into no other project', async () => {
  // Set anew, because the test before leaves a ceiling of 0.30 with 0.20 of it spent. It is done
  // before the page opens.
  await mesa.motor.pedir('/api/config', { chaveGemini: CHAVE_VEO, veo: { teto: 5 } });
  const { pagina, erros } = await mesa.abrir();
  let soltar = (): void => {};
  const trocado = new Promise<void>((resolver) => {
    soltar = resolver;
  });
  // Holds each question about the task until the project has been changed. Once the promise is
  // resolved, later ones pass straight through.
  await pagina.route('**/api/tarefa?*', (rota) => trocado.then(() => rota.continue()));
  // Skips the answers that tell of progress and ends at the one that says the clip is ready. It
  // listens before anything is ordered, so that answer can't be missed.
  const pronto = pagina.waitForResponse(
    async (resposta) =>
      resposta.url().includes('/api/tarefa?') && (await resposta.json()).estado === 'pronto',
  );
  await executar(pagina, 'video_ia');
  await pagina.fill('#gen-texto', 'uma xícara');
  await pagina.click('.dlg-pe .acento');
  // The order must be under way before the project is replaced, or there would be no late clip to
  // test.
  await pagina.locator('.gen-moldura .progresso').waitFor();
  await pagina.evaluate(() => {
    window.novoProjeto();
    window.abrirDialogo('Outro', 'meia resposta');
  });
  soltar();
  await pronto;
  await pagina.locator('#dialogo', { hasText: 'meia resposta' }).waitFor();
  // The clip is ready by now, yet the new project is still empty and the other dialog still
  // stands.
  assert.deepEqual(await contar(pagina), [0, 0]);
  await pagina.keyboard.press('Escape');
  // The clip is not lost: it goes into the new project once the person asks for it, and again as
  // one undo step.
  await pagina.getByRole('button', { name: 'Pôr neste projeto' }).click();
  await esperarTexto(pagina, '#aviso', 'vídeo gerado');
  assert.deepEqual(await contar(pagina), [1, 1]);
  assert.deepEqual(erros, []);
  await pagina.context().close();
});

test('a clip that was paid for is told of after the page was loaded anew', async () => {
  await mesa.motor.pedir('/api/config', { chaveGemini: CHAVE_VEO, veo: { teto: 5 } });
  const { pagina, erros } = await mesa.abrir();
  // With these requests aborted, the page never learns how the task ended.
  await pagina.route('**/api/tarefa?*', (rota) => rota.abort());
  await executar(pagina, 'video_ia');
  await pagina.fill('#gen-texto', 'uma xícara');
  await pagina.click('.dlg-pe .acento');
  await pagina.locator('.gen-moldura .progresso').waitFor();
  // Lifted before the reload, so that the new page can ask. Errors of handlers still running are
  // ignored, as their requests may go away with the old page.
  await pagina.unrouteAll({ behavior: 'ignoreErrors' });
  await pagina.reload();
  await pagina.getByRole('button', { name: 'Pôr neste projeto' }).click();
  await esperarTexto(pagina, '#aviso', 'vídeo gerado');
  assert.deepEqual(erros, []);
  await pagina.context().close();
});

test('a download is followed again after the settings were closed, paused, resumed and deleted', async () => {
  const { pagina, erros } = await mesa.abrir();
  // Finds the model by its state as well, so waiting for it is waiting for the change to that
  // state.
  const modelo = (estado: string) => pagina.locator(`[data-id=legenda-maxima][data-estado=${estado}]`);
  // A part that is already there makes the model start as paused: 630,000,000 shows as 42%, which
  // makes the whole about 1,500,000,000.
  parteDoModelo(630_000_000);
  await executar(pagina, 'modelos_ia');
  await modelo('pausado').locator('text=42%').waitFor();
  await modelo('pausado').getByRole('button', { name: 'Retomar' }).click();
  await modelo('baixando').waitFor();

  await pagina.keyboard.press('Escape');
  await executar(pagina, 'modelos_ia');
  // The settings were closed in between, so the reopened list has to find the running download and
  // show its progress again.
  await pagina.getByRole('progressbar', { name: 'baixando Legenda máxima' }).waitFor();
  await modelo('baixando').getByRole('button', { name: 'Pausar' }).click();
  await modelo('pausado').waitFor();

  // Called with no size before resuming; from here the download is expected to run to its end and
  // be checked.
  parteDoModelo();
  await modelo('pausado').getByRole('button', { name: 'Retomar' }).click();
  await pagina.locator('#estado', { hasText: 'modelo baixado e conferido' }).waitFor();
  const apagar = modelo('pronto').getByRole('button', { name: 'apagar o modelo e liberar o espaço' });
  // Taken in turn: the first question is refused, the second accepted. A third would find the list
  // empty and be refused.
  const respostas = [false, true];
  const perguntas: string[] = [];
  // Set before the clicks, because a dialog with a listener stays open, and the page with it,
  // until it is accepted or dismissed.
  pagina.on('dialog', (pergunta) => {
    perguntas.push(pergunta.message());
    return respostas.shift() ? pergunta.accept() : pergunta.dismiss();
  });
  await apagar.click();
  // Works only if the refusal kept the model, since the button is looked for in the state
  // "pronto".
  await apagar.click();
  await pagina.locator('#estado', { hasText: '1,4 GB liberados' }).waitFor();
  await modelo('baixar').waitFor();
  // The upscaler's own models stay, where it is installed.
  await pagina.locator('.modelos .selo', { hasText: /^usando .*GB/ }).waitFor({ state: 'hidden' });
  const pergunta = 'Apagar o modelo Whisper medium (1,4 GB)? A função volta a pedir o download.';
  // Both clicks asked, with the same words, and nothing else raised a question.
  assert.deepEqual(perguntas, [pergunta, pergunta]);
  assert.deepEqual(erros, []);
  await pagina.context().close();
});
