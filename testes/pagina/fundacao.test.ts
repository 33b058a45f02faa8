/*
 * Checks what the rest of the page stands on: the start screen, requests to the engine, the status
 * line and toasts, followed tasks, translation and dialogs. Each test opens a page of its own and
 * mostly calls the functions the page puts on `window`, then reads the result from the DOM. Where
 * an answer must fail, come late or follow a script, a route stands between page and engine, and
 * it has to be in place before the call that asks. Tests about timers stop the page's clock and
 * move it by hand.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Route } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { video } from '../midia.ts';
import { abrirPagina, nosVideos, pararRelogio, porProjeto } from './pagina.ts';

test('the first start opens the simple mode, the address wins, and an unknown screen is the studio', async (t) => {
  const casos = [
    ['', 'simples'],
    ['modo=texto', 'texto'],
    ['modo=outro', 'estudio'],
  ] as const;
  // A new page for each address, so that none inherits the screen of the one before. The mark of a
  // visit is set in all three cases, also when the address chose the screen.
  for (const [endereco, modo] of casos) {
    const pagina = await abrirPagina(t, { endereco });
    assert.deepEqual(await pagina.evaluate(() => [window.APP.modo, localStorage.getItem('qb-visto')]), [
      modo,
      '1',
    ]);
  }
});

test('a first start shows a desk that works, and logs no error before anything was imported', async (t) => {
  await nosVideos(video(), 'praia.mp4');
  const pagina = await abrirPagina(t, { endereco: '' });
  await pagina.click('#im-entrada [title="praia.mp4"]');
  await pagina.locator('#t-total', { hasNotText: '00:00.00' }).waitFor();
  await pagina.click('#modos [data-modo=estudio]');
  // Listening starts before the click that causes the request, since the answer could otherwise
  // arrive unnoticed.
  const listada = pagina.waitForResponse('**/api/listar?*entrada*');
  await pagina.click('#seg-midia [data-v=projeto]');
  assert.equal((await listada).status(), 200);
});

test('only addresses of the engine get the request mark, and the options stay as they were', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /403/ });
  const resultado = await pagina.evaluate(async () => {
    const opcoes = { headers: { 'x-quobrin': '' } };
    const alvos = ['/api/pastas', `${location.origin}/api/pastas`, new Request('/api/pastas')];
    // The same address as a path, in full and as a `Request`: only the first is let through. All
    // three calls share one options object, which is returned so that a mark written into it would
    // show.
    const respostas = await Promise.all(alvos.map((alvo) => fetch(alvo, opcoes)));
    return [respostas.map(({ status }) => status), opcoes];
  });
  assert.deepEqual(resultado, [[200, 403, 403], { headers: { 'x-quobrin': '' } }]);
});

test('a lost engine is told once, and a write of the settings that failed blocks no other', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /ERR_FAILED/ });
  // Two failures for three writes: the first is told, the second stays silent after the toast was
  // dismissed, and the third has to get through although two before it failed.
  await pagina.route('**/api/config', (rota) => rota.abort(), { times: 2 });
  // The page asks here whether the engine is back, and would then take its toast away.
  await pagina.route('**/api/ocupado', (rota) => rota.abort());
  // Turns a rejection into `false`, as it would otherwise end the test inside `evaluate`.
  const gravar = () =>
    pagina.evaluate(() =>
      window.salvarConfig({ idioma: 'pt' }).then(
        () => true,
        () => false,
      ),
    );
  assert.equal(await gravar(), false);
  assert.equal(await pagina.textContent('#estado'), 'sem conexão com o motor');
  await pagina.click('#aviso.erro button');
  assert.deepEqual([await gravar(), await gravar()], [false, true]);
  assert.equal(await pagina.isVisible('#aviso'), false);
});

test('a hint leaves by itself once it can be read, and its timer takes no error along', async (t) => {
  const pagina = await abrirPagina(t);
  await pararRelogio(pagina);
  // Shows the toasts one right after the other, then lets 2.7 s pass. A hint followed by an error
  // must leave the error standing; an error followed by a hint is replaced, and the hint then
  // goes.
  const depoisDe = async (...tipos: ('' | 'erro')[]) => {
    await pagina.evaluate((lista) => {
      for (const tipo of lista) window.aviso('olá', tipo);
    }, tipos);
    await pagina.clock.runFor(2700);
    return pagina.isVisible('#aviso');
  };
  assert.deepEqual([await depoisDe('', 'erro'), await depoisDe('erro', '')], [true, false]);

  // A hundred letters.
  await pagina.evaluate(() => window.aviso('sobrou menos da metade de vídeo.mp4, '.repeat(3).slice(0, 100)));
  // The times add up: the long hint is still there at 5.9 s and gone at 6.1 s, while the short one
  // above had left by 2.7 s.
  for (const [ms, aVista] of [
    [5900, true],
    [200, false],
  ] as const) {
    await pagina.clock.runFor(ms);
    assert.equal(await pagina.isVisible('#aviso'), aVista);
  }
});

test('a task is followed to its end, through a few lost answers but not through five', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /ERR_FAILED|40[04]/ });
  const quatro = [null, null, null, null];
  // In a script `null` is a lost request and an object is an answer. The first case loses eight
  // but never five in a row, so an answer has to start the count again; the second loses five and
  // gives up.
  const casos = [
    [[...quatro, { estado: 'rodando' }, ...quatro, { estado: 'pronto' }], 'pronto'],
    [[...quatro, null], 'perdida'],
    [[{ estado: 'erro' }], 'falhou'],
    // The real engine, which knows no such task.
    [[], 'perdida'],
  ] as const;
  for (const [roteiro, fim] of casos) {
    // A copy, because the route takes the answers off the front.
    const respostas = [...roteiro];
    await pagina.route('**/api/tarefa?*', (rota) => {
      const json = respostas.shift();
      // `null` and `undefined` differ here: the first breaks the request off, the second means the
      // script is used up and lets the engine answer.
      return json ? rota.fulfill({ json }) : json === null ? rota.abort() : rota.continue();
    });
    assert.equal(
      (
        await esperar(
          `the task to end as ${fim}`,
          pagina.evaluate(() => window.seguirTarefa('x', { intervalo: 1 })),
        )
      ).fim,
      fim,
    );
    // Nothing may be left over, or the page stopped asking too early.
    assert.deepEqual(respostas, []);
  }
  assert.equal(await pagina.evaluate(() => window.iniciarTarefa('/api/render', { projeto: {} })), null);
  assert.equal(await pagina.textContent('#estado.erro'), 'sem clipes');
});

test('markup is translated from its Portuguese, however often the language changes', async (t) => {
  const pagina = await abrirPagina(t);
  const lidos = await pagina.evaluate(() => {
    const { DIC, definirIdioma } = window.QI18N;
    DIC.en = { 'Bom dia': 'Good morning', pronto: 'ready' };
    DIC.es = { 'Bom dia': 'Buenos días', Só: 'Solo' };
    const caixa = document.body.appendChild(document.createElement('p'));
    caixa.innerHTML = '<i title="Bom dia">Só</i> Bom\n dia <b title="⇧⌘Z"></b>';
    // The languages change on the same nodes, one after the other. Spanish can only be found if
    // the lookup starts from the Portuguese and not from the English now on screen. An unknown
    // language falls back to Portuguese, and the line break inside "Bom dia" doesn't hinder the
    // match.
    return ['en', 'es', 'xx'].map((idioma) => {
      definirIdioma(idioma);
      window.aplicarIdiomaNaTela();
      const estado = document.querySelector('#estado')?.textContent;
      return [document.documentElement.lang, caixa.textContent, caixa.querySelector('i')?.title, estado];
    });
  });
  assert.deepEqual(lidos, [
    ['en', 'Só Good morning ', 'Good morning', 'ready'],
    ['es', 'Só Buenos días ', 'Buenos días', 'pronto'],
    ['pt', 'Só Bom dia ', 'Bom dia', 'pronto'],
  ]);
  assert.equal(await pagina.getAttribute('body > p b', 'title'), 'Ctrl+Shift+Z');
});

test('what a task has said stays on the status line when a folder arrives or the language changes', async (t) => {
  const pagina = await abrirPagina(t);
  await pagina.evaluate(async () => {
    window.QI18N.DIC.en = { pronto: 'ready' };
    window.estado('pronto');
    window.QI18N.traduzirTela();
    // Not awaited yet: the task writes its status while the folder is being read, and the folder's
    // arrival must not write over it.
    const lendo = window.abrirPasta(window.APP.dir);
    window.estado('exportando', 'ok');
    await lendo;
    window.QI18N.definirIdioma('en');
    window.aplicarIdiomaNaTela();
  });
  assert.equal(await pagina.textContent('#estado.ok'), 'exportando');
});

test('a dialog that comes late leaves alone the one that was opened meanwhile', async (t) => {
  const pagina = await abrirPagina(t);
  const caminho = await nosVideos(video(), 'praia.mp4');
  await porProjeto(pagina, { trilhas: [{ clipes: [{ caminho, saida: 1 }] }] });
  const executar = (funcao: string) =>
    pagina.evaluate(async (id) => {
      await window.FUNCOES.find((uma) => uma.id === id)!.executar();
    }, funcao);
  const casos = [
    ['renderizar', '**/api/saida-prevista'],
    ['gravar_video', '**/api/gravacao-video/fontes'],
    ['vocabulario', '**/api/aprendizado'],
    ['tema_video', '**/api/config'],
    ['recibo_rede', '**/api/rede?*'],
    ['video_ia', '**/api/veo/estado?*'],
  ] as const;
  for (const [funcao, endereco] of casos) {
    // The route itself is the promise's value, so the request stays open until the test lets it go
    // on.
    const perguntado = new Promise<Route>((chegou) => {
      void pagina.route(endereco, chegou, { times: 1 });
    });
    // Can't be awaited here, as the function hangs on the request that is still held back.
    const feito = executar(funcao);
    const rota = await esperar(`the question of "${funcao}"`, perguntado);
    await pagina.evaluate(() => window.dialogoProjeto());
    await pagina.fill('#prj-nome', 'meu filme');
    await rota.continue();
    await esperar(`the end of "${funcao}"`, feito);
    // The typed name proves that the late dialog neither replaced this one nor drew it afresh.
    assert.equal(await pagina.inputValue('#prj-nome'), 'meu filme', funcao);
    await pagina.keyboard.press('Escape');
  }
});

test('a dialog keeps the focus inside, gives it back, and asks twice before harm', async (t) => {
  const pagina = await abrirPagina(t);
  await pararRelogio(pagina);
  const foco = () => pagina.evaluate(() => document.activeElement?.id || document.activeElement?.textContent);
  await pagina.focus('#m-config');
  await pagina.evaluate(() => {
    // The fields that can't take the focus stand around the one that can, so focus has to skip the
    // hidden and the disabled ones.
    const corpo = '<input type="hidden"><input disabled><input id="campo"><button hidden></button>';
    // The first press only changes the label to the question; the dialog closes when a second
    // press confirms it.
    const acao = (_: HTMLElement, botao: HTMLElement) =>
      window.confirmarNoLugar(botao, 'Certeza?') && window.fecharDialogo();
    window.abrirDialogo('Projeto', corpo, [{ rotulo: 'Apagar', acao }]);
  });
  const focos = [await foco()];
  for (const tecla of ['Shift+Tab', 'Tab', 'Tab', 'Enter']) {
    await pagina.keyboard.press(tecla);
    focos.push(await foco());
  }
  // Long enough for the question to lapse. Shift does nothing by itself and just reads the label,
  // which is "Apagar" again, so two more presses of Enter are needed to close.
  await pagina.clock.runFor(4600);
  for (const tecla of ['Shift', 'Enter', 'Enter']) {
    await pagina.keyboard.press(tecla);
    focos.push(await foco());
  }
  assert.deepEqual(focos, [
    'campo',
    'Fechar',
    'campo',
    'Apagar',
    'Certeza?',
    'Apagar',
    'Certeza?',
    'm-config',
  ]);
});
