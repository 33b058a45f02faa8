// The page in the desktop app's window: the menu's commands, and a project that the system hands over.

import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { enderecoDaMesa } from '../../app/pedido.ts';
import { clicarNaTimeline, porEdicao } from './cromo.ts';
import { abrirPagina, bancada, pronta } from './pagina.ts';

/**
 * The script goes in before the page's own code runs, so the page finds the bridge at its start.
 * The handler passed to aoComando is kept as window.doMenu, and the tests send a menu command by
 * calling that.
 */
const PONTE = 'window.QBAPP = { noAplicativo: true, aoComando(atender) { window.doMenu = atender; } }';

test("the menu's commands edit like the keys, and a text field keeps its own undo", async (t) => {
  const pagina = await abrirPagina(t, { antes: (nova) => nova.addInitScript(PONTE) });
  assert.equal(await pagina.locator('html.no-app').count(), 1);
  await pagina.click('[data-id="editor"]');
  await porEdicao(pagina);
  await pagina.click('#t-ajustar');
  await clicarNaTimeline(pagina, 0, 0.5);
  await pagina.evaluate(() => window.QTL.cursor(0.5));
  const clipesDepoisDe = async (comando: string): Promise<number> => {
    // The count is read in a second call, after the command has run.
    await pagina.evaluate(`doMenu('${comando}')`);
    return pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes.length);
  };
  // The order matters, as each command works on what the one before left: from two clips, duplicar
  // makes 3, excluir 2, cortar 3, desfazer takes the cut back to 2 and refazer restores 3. A
  // command named outro changes nothing.
  const passos = { duplicar: 3, excluir: 2, cortar: 3, desfazer: 2, refazer: 3, outro: 3 };
  for (const [comando, clipes] of Object.entries(passos))
    assert.equal(await clipesDepoisDe(comando), clipes, comando);

  // With the focus in the field, desfazer and refazer act on the typed letter, and duplicar
  // touches neither text nor clips, so the count stays at 3 throughout.
  await pagina.locator('#e-busca').pressSequentially('a');
  for (const [comando, texto] of Object.entries({ desfazer: '', refazer: 'a', duplicar: 'a' }))
    assert.deepEqual(
      [await clipesDepoisDe(comando), await pagina.inputValue('#e-busca')],
      [3, texto],
      comando,
    );

  // The blur takes the focus out of any text field, so that only the open dialog can be what holds
  // the undo back.
  await pagina.evaluate('dialogoProjeto(); document.activeElement.blur()');
  assert.equal(await clipesDepoisDe('desfazer'), 3, 'behind a dialog');
  await pagina.evaluate("doMenu('novo')");
  await pagina.locator('#ini-criar').waitFor();
  await pagina.evaluate('document.activeElement.blur()');
  assert.equal(await clipesDepoisDe('desfazer'), 3, 'behind the home screen');
});

test('a project handed to the running window opens, and the unsaved edit stays as a draft', async (t) => {
  const pagina = await abrirPagina(t);
  assert.equal(await pagina.locator('html.no-app').count(), 0);
  const { motor, origem } = await bancada();
  // The space and the # test the encoding: a bare # in an address would cut the path off there.
  const abrir = join(homedir(), 'de fora #1.qbrn.json');
  await writeFile(abrir, JSON.stringify({ versao: 2, nome: 'de fora', trilhas: [] }));
  motor.processo.send({ abrir });
  await porEdicao(pagina);
  await pagina.evaluate(() => window.dialogoProjeto());

  await pagina.goto(enderecoDaMesa(origem, abrir));
  await pagina.waitForFunction((arquivo) => window.APP.arquivoProjeto === arquivo, abrir);
  assert.equal(await pagina.isHidden('#veu'), true);
  // The draft holds the two clips of the edit, while the file opened over it has no tracks. With
  // no draft, JSON.parse('') throws and the test fails.
  const rascunho = await pagina.evaluate(() => localStorage.getItem('quobrin.rascunho:sem-nome'));
  assert.equal(JSON.parse(rascunho ?? '').projeto.trilhas[0].clipes.length, 2);
});

test('a reloaded window comes back to the project that was open, and offers what its file lacks', async (t) => {
  const pagina = await abrirPagina(t, { antes: (nova) => nova.addInitScript(PONTE) });
  const recarregar = async (): Promise<unknown[]> => {
    await pagina.reload();
    await pronta(pagina);
    return [await pagina.evaluate(() => window.APP.projeto.nome), await pagina.isVisible('#veu')];
  };
  await porEdicao(pagina);
  await pagina.evaluate(() => Object.assign(window.APP.projeto, { nome: 'aula' }).nome);
  await pagina.evaluate("doMenu('salvar')");
  // Reloading before the mark is cleared could outrun the save.
  await pagina.waitForSelector('#salvo:not(.sujo)');
  assert.deepEqual(await recarregar(), ['aula', false]);

  // The autosave never gets through.
  await pagina.route('**/api/projeto', () => {});
  // The file keeps two clips and the page now has three, which is the difference offered after the
  // reload.
  await pagina.evaluate("doMenu('duplicar')");
  assert.deepEqual(await recarregar(), ['aula', true]);
  await pagina.getByRole('button', { name: 'Recuperar', exact: true }).click();
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]!.clipes.length === 3);
});

test('the network seal is struck out while the receipt counts an attempt to go out', async (t) => {
  let total = 1;
  const pagina = await abrirPagina(t, {
    async antes(nova) {
      // The clock must be replaced before the page sets its timers, or the jump of 30 seconds
      // below would not reach them.
      await nova.clock.install();
      await nova.route('**/api/rede', (rota) => rota.fulfill({ json: { total } }));
    },
    esperar: false,
  });
  await pagina.waitForSelector('#selo-rede.teve');
  total = 0;
  await pagina.clock.fastForward(30_000);
  await pagina.waitForSelector('#selo-rede:not(.teve)');
});
