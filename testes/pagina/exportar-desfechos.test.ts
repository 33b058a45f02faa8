// What the desk says when an export is refused, fails, loses its engine or runs beside another one.

import assert from 'node:assert/strict';
import { cp, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { before, type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { abrirPagina, bancada, nosVideos, porProjeto, quadros } from './pagina.ts';
import { mostrar } from './previa-parada.ts';

/**
 * Shared by the tests below as the source of their clips, so none of them may overwrite it; the
 * test that exchanges a file works on a copy.
 */
let filme: string;

before(async () => {
  await bancada();
  filme = await nosVideos(video({ segundos: 2 }), 'filme.mp4');
});

/**
 * A path's position is also its start in seconds, and a clip lasts one second, so the clips lie
 * end to end. Without paths the track stays empty.
 */
function projetoCom(...caminhos: string[]): object {
  const clipes = caminhos.map((caminho, inicio) => ({ caminho, inicio, entrada: 0, saida: 1 }));
  return { nome: 'filme', resolucao: '1080p', codec: 'h264', trilhas: [{ tipo: 'video', clipes }] };
}

/**
 * Reads the four values in one call, so they belong to the same moment. `barra` and `cancela` are
 * null while their elements are hidden; otherwise they hold the bar's percentage and the id of the
 * export that the button would cancel.
 */
function mesa(pagina: Page) {
  return pagina.evaluate(() => ({
    estado: document.querySelector('#estado')?.textContent,
    barra: document.querySelector('#pe-barra:not([hidden])')?.ariaValueNow ?? null,
    cancela: document.querySelector('#pe-cancelar:not([hidden])') && window.APP.renderEmAndamento,
    livre: document.querySelector('#topo-exportar:enabled') !== null,
  }));
}

/** The test plays the engine's tasks: each request takes the next of `respostas`; a task it hasn't set is unknown. */
async function comTarefas(t: TestContext, respostas: object[], errosEsperados?: RegExp) {
  // The option is left out altogether when the test expects no errors.
  const pagina = await abrirPagina(t, { ...(errosEsperados && { errosEsperados }) });
  const tarefas = new Map<string | null, object>();
  const pedidos: Record<string, unknown>[] = [];
  // Requests are recorded before they are answered, so `pedidos.length` also counts the refused
  // ones. `respostas` is used up from the front and needs an entry for each export that the test
  // sends.
  await pagina.route('**/api/render', (rota) => {
    pedidos.push(rota.request().postDataJSON());
    return rota.fulfill({ json: respostas.shift() });
  });
  // Looked up afresh at each poll, so a test moves a task on by changing the map. Ids that aren't
  // in it go through to the real engine, which the tests for lost and unverified exports depend
  // on.
  await pagina.route('**/api/tarefa?*', (rota) => {
    const json = tarefas.get(new URL(rota.request().url()).searchParams.get('id'));
    return json ? rota.fulfill({ json }) : rota.continue();
  });
  await porProjeto(pagina, projetoCom(filme, filme));
  return { pagina, tarefas, pedidos };
}

test('missing media stop an export before it begins; a failed one is explained', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /404.*sumido\.mp4/ });
  await pagina.click('#topo-exportar');
  assert.equal(await pagina.textContent('#aviso'), 'Sem clipes');

  // The name holds a tag to show that the dialog writes it as text. The path is in two clips but
  // must be counted and listed once.
  const sumido = join(dirname(filme), '<b>sumido.mp4');
  await porProjeto(pagina, projetoCom(filme, sumido, sumido));
  await pagina.evaluate(() => window.exportar());
  assert.match(await pagina.innerText('.dlg-corpo p'), /^O projeto aponta para 1 arquivo/);
  assert.equal(await pagina.textContent('.exp-ausentes'), `✕ ${sumido}`);
  await pagina.keyboard.press('Escape');

  // Into the folder of its own clip, and under its name.
  await porProjeto(pagina, projetoCom(filme));
  await pagina.evaluate((pasta) => {
    window.APP.pastaSaida = pasta;
  }, dirname(filme));
  await pagina.click('#topo-exportar');
  assert.match(await pagina.innerText('.exp-aviso'), /ele vai ser substituído/);
  await pagina.check('#exp-cartela');
  // Listening starts before the click, otherwise the request could be gone before anyone waits for
  // it.
  const [guardado] = await Promise.all([
    pagina.waitForRequest('**/api/config'),
    pagina.locator('.dlg-pe .acento').click(),
  ]);
  assert.deepEqual(guardado.postDataJSON(), { cartelaFinal: true });
  // The details must be there but folded; the selector doesn't match an opened block.
  assert.match((await pagina.textContent('.exp-detalhes:not([open]) pre')) ?? '', /Nada foi gerado/);
  assert.match(await pagina.innerText('.dlg-corpo p'), /^O nome do vídeo final é o mesmo/);
  assert.deepEqual(await mesa(pagina), {
    estado: 'o render falhou',
    barra: null,
    cancela: null,
    livre: true,
  });
});

test('a refusal and the end of an older export leave the newest one its bar and its way out', async (t) => {
  const recusa = { erro: 'ocupado' };
  // Answers in the order of the calls: the export in three formats is refused, the second becomes
  // 'a', the third is refused while 'a' runs, and the fourth becomes 'b'.
  const respostas = [recusa, { id: 'a' }, recusa, { id: 'b' }];
  const { pagina, tarefas, pedidos } = await comTarefas(t, respostas, /404.*tarefa/);
  const barraEm = (porcento: number) => pagina.locator(`#pe-barra[aria-valuenow="${porcento}"]`).waitFor();
  await pagina.evaluate(() => {
    window.APP.config = {};
    window.APP.projeto.destino = 'tiktok';
    return window.exportar(['9:16', '1:1', '4:5']);
  });
  // The project is taken out so that the rest can be compared whole, which also catches a field
  // that shouldn't be there.
  const { projeto: _, ...pedido } = pedidos[0]!;
  const formatos = ['9:16', '1:1', '4:5'];
  assert.deepEqual(pedido, {
    formatos,
    destino: 'tiktok',
    duracaoAlvo: 6,
    cartelaFinal: false,
    substituir: [],
  });
  assert.deepEqual(await mesa(pagina), {
    estado: 'o render falhou',
    barra: null,
    cancela: null,
    livre: true,
  });

  // Both tasks are set before their exports start, as an id missing from the map would be asked of
  // the real engine. The different percentages tell whose progress the bar shows.
  tarefas.set('a', { estado: 'rodando', progresso: 40 }).set('b', { estado: 'rodando', progresso: 10 });
  // Not awaited: the promise settles when the export has been followed to its end, and 'a' has to
  // keep running through the next steps.
  const antiga = pagina.evaluate(() => {
    window.APP.projeto.destino = null;
    return window.exportar();
  });
  await barraEm(40);
  // A project without a destination is sent as 'maxima'.
  assert.equal(pedidos[1]!.destino, 'maxima');
  assert.equal((await mesa(pagina)).livre, false);
  // Neither what else was done meanwhile nor a refusal takes the line from the export.
  await pagina.evaluate(() => window.abrirPasta(window.APP.dir));
  await pagina.evaluate(() => window.exportar());
  // The refusal makes the export button usable again although 'a' is still running, while the bar
  // and the cancel button stay with 'a'.
  assert.deepEqual(await mesa(pagina), { estado: 'Renderizando…', barra: '40', cancela: 'a', livre: true });

  const nova = pagina.evaluate(() => window.exportar());
  await barraEm(10);
  // Ending 'a' must write its outcome on the line without clearing the bar, which has belonged to
  // 'b' since the step above.
  tarefas.set('a', { estado: 'cancelado' });
  await esperar('the older export to be followed to its end', antiga);
  assert.deepEqual(await mesa(pagina), {
    estado: 'render cancelado',
    barra: '10',
    cancela: 'b',
    livre: false,
  });
  // The line speaks of the older export, the button of the newer one.
  assert.match(await pagina.innerText('#pe'), /^render cancelado\s+exportação\s+Cancelar\s/);

  // As after a restart of the engine.
  tarefas.clear();
  // With the map empty, the next poll for 'b' reaches the real engine, which doesn't know the
  // task. That is the 404 this test declares as expected, and the page reports it as a lost
  // connection.
  await esperar('the newer export to be followed to its end', nova);
  assert.match(await pagina.innerText('#aviso'), /^perdi a conexão com o motor durante a exportação/);
  assert.deepEqual(await mesa(pagina), {
    estado: 'o render falhou',
    barra: null,
    cancela: null,
    livre: true,
  });
});

test('the reveal follows the last export, at every size of the window, until it is hidden or that export ends', async (t) => {
  const { pagina, tarefas } = await comTarefas(
    t,
    ['a', 'b', 'c', 'd', 'e'].map((id) => ({ id })),
  );
  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  // Its verdict would open a dialog over the buttons that are pressed below.
  await pagina.route('**/api/conferir', (rota) => rota.fulfill({ json: { id: 'c' } }));
  await mostrar(pagina, 0.5);
  const lida = (porcento: string) => pagina.locator('#rev-pct', { hasText: porcento }).waitFor();
  // Takes what is really drawn, from computed styles and measured boxes, so the check covers the
  // stylesheet as well as the script.
  const vista = () =>
    pagina.evaluate(() => {
      const quadro = document.querySelector('.rev-quadro')!.getBoundingClientRect();
      const traco = document.querySelector<SVGRectElement>('.rev-traco')!;
      const { filter, backgroundImage } = getComputedStyle(document.querySelector('.rev-foto')!);
      return {
        etapa: document.querySelector('#rev-etapa')?.textContent,
        filter,
        comFoto: backgroundImage.startsWith('url("data:image/jpeg'),
        falta: Number.parseFloat(getComputedStyle(traco).strokeDashoffset),
        // Half a stroke inside the frame, on each side.
        borda: [quadro.width - traco.getBBox().width, quadro.height - traco.getBBox().height],
        proporcao: (quadro.width / quadro.height).toFixed(2),
      };
    });
  // The styles are compared as exact values, which a transition still under way would leave
  // somewhere in between.
  await pagina.emulateMedia({ reducedMotion: 'reduce' });

  tarefas.set('a', { estado: 'rodando', progresso: 20 }).set('b', { estado: 'rodando', progresso: 69 });
  const antiga = pagina.evaluate(() => window.exportar());
  await lida('20%');
  // Changed while 'a' runs, so the ratio of 2.39 expected below shows that the frame follows the
  // project as it is for the newer export.
  await pagina.evaluate(() => Object.assign(window.APP.projeto, { formato: '2.39:1' }).formato);
  const nova = pagina.evaluate(() => window.exportar());
  await lida('69%');
  // At 69 % the missing share is 1 - 0.69 = 0.31, seen both in the stroke's offset and in the
  // greyness. The brightness agrees with 1 - 0.4 × 0.31 = 0.876.
  const aos69 = {
    etapa: 'Processando…',
    filter: 'grayscale(0.31) brightness(0.876)',
    comFoto: true,
    falta: 0.31,
    borda: [5, 5],
    proporcao: '2.39',
  };
  assert.deepEqual(await vista(), aos69);
  await pagina.setViewportSize({ width: 940, height: 800 });
  assert.deepEqual(await vista(), aos69);
  // The stage's name changes between 69 and 70, and values outside 0 to 100 are held at the ends:
  // -5 reads as 0 % and 140 as 100 %.
  for (const [dito, porcento, etapa] of [
    [70, '70%', 'Finalizando…'],
    [-5, '0%', 'Processando…'],
    [140, '100%', 'Finalizando…'],
  ] as const) {
    // Read at once: the export that runs may report its own progress right after.
    const mostrado = await pagina.evaluate((pct) => {
      window.QREVELA.progresso(pct);
      return [...document.querySelectorAll('#rev-pct, #rev-etapa')].map(({ textContent }) => textContent);
    }, dito);
    assert.deepEqual(mostrado, [porcento, etapa]);
  }

  // The older export ends first, and the reveal must stay because it now belongs to 'b'. When 'b'
  // fails, it gives way to the dialog with the explanation.
  tarefas.set('a', { estado: 'cancelado' });
  await esperar('the older export to end', antiga);
  assert.equal(await pagina.isVisible('#revela'), true);
  tarefas.set('b', { estado: 'falhou', log: 'x' });
  await esperar('the newer export to end', nova);
  assert.deepEqual([await pagina.isVisible('#revela'), await pagina.isVisible('#dialogo')], [false, true]);
  await pagina.keyboard.press('Escape');

  tarefas.set('c', { estado: 'rodando', progresso: 30 });
  const ultima = pagina.evaluate(() => window.exportar());
  await lida('30%');
  // From the top bar the keyboard goes on to what is in sight.
  await pagina.focus('#m-config');
  await pagina.keyboard.press('Tab');
  assert.equal(await pagina.textContent(':focus'), 'Editar enquanto exporta');
  await pagina.keyboard.press('Escape');
  assert.equal(await pagina.isVisible('#revela'), false);
  // Escape puts away the reveal and not the export: 'c' can still be cancelled from the foot of
  // the page.
  assert.equal((await mesa(pagina)).cancela, 'c');
  // The check after the export is answered with the id 'c' too, so this one entry serves both. It
  // carries no verdict.
  tarefas.set('c', { estado: 'pronto', saida: filme, segundos: '1', tamanho: 1 });
  await Promise.all([pagina.waitForRequest('**/api/revelar?*'), ultima]);
  assert.equal(await pagina.isVisible('#revela'), false);

  // It hides nothing that the person has asked for, be it before or after.
  for (const id of ['d', 'e']) tarefas.set(id, { estado: 'rodando', progresso: 10 });
  // `void` keeps the call from waiting for the export, which here never ends: 'd' and 'e' stay at
  // 10 %.
  await pagina.evaluate(() => void window.exportar());
  await lida('10%');
  await pagina.click('[data-modo="texto"]');
  assert.equal(await pagina.isVisible('#revela'), false);
  await pagina.click('#topo-logo');
  // An invisible reveal means something only once the export is under way, so the first answer
  // about 'e' is awaited before looking.
  await Promise.all([
    pagina.waitForResponse('**/api/tarefa?id=e'),
    pagina.evaluate(() => void window.exportar()),
  ]);
  assert.equal(await pagina.isVisible('#revela'), false);
});

test('a film is delivered with a word about the clip whose file was exchanged for a shorter one', async (t) => {
  // The timeline asks for pictures that the new file no longer has.
  const pagina = await abrirPagina(t, { errosEsperados: /404.*thumb-em/ });
  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  // A two-second copy that the clip uses to its end. The file put in its place lasts 0.5 s, which
  // leaves the clip 1.5 s without a source.
  const trocado = await nosVideos(filme, 'trocado.mp4');
  const clipes = [{ caminho: trocado, entrada: 0, saida: 2 }];
  const exemplo = await video({ segundos: 0.5 });
  // Its waveform is still asked of the first file.
  await Promise.all([
    pagina.waitForResponse('**/api/envelope?*trocado.mp4*'),
    porProjeto(pagina, { ...projetoCom(), trilhas: [{ tipo: 'video', clipes }] }),
  ]);
  // Same name, new content: the project still points to this path and knows nothing of the
  // exchange. The export that follows runs on the real engine.
  await nosVideos(exemplo, 'trocado.mp4');
  await pagina.evaluate(() => window.exportar());
  assert.match((await pagina.textContent('#estado')) ?? '', /^Pronto/);
  assert.match(
    await pagina.innerText('#aviso.erro'),
    /^"trocado\.mp4" acaba em 0\.5 s, e o clipe vai até 2\.0 s/,
  );
});

test('a file that can not be measured is delivered without another word', async (t) => {
  const { pagina, tarefas } = await comTarefas(t, [{ id: 'a' }]);
  // Not beside the clip, where the library of the next test would ask for its picture.
  const saida = await nosVideos(filme, 'entregas/ilegivel.mov');
  // Emptied, the file still exists at the path that the task reports, but holds nothing to
  // measure.
  await writeFile(saida, '');
  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  // 3,145,728 bytes are 3 × 1024 × 1024, shown below as 3.0 MB.
  tarefas.set('a', { estado: 'pronto', saida, segundos: '2.5', tamanho: 3_145_728 });
  // The check isn't played by the test: its id begins with 'cf' and is answered by the real
  // engine. Waiting for its verdict makes sure that the silence checked below comes after it.
  await Promise.all([
    pagina.waitForResponse(
      async (r) => r.url().includes('id=cf') && (await r.text()).includes('NÃO VERIFICADO'),
    ),
    pagina.evaluate(() => window.exportar()),
  ]);
  await pagina.locator('#pe-barra').waitFor({ state: 'hidden' });
  const estado = `Pronto · 2.5s · 3.0 MB · ${saida}`;
  assert.deepEqual(await mesa(pagina), { estado, barra: null, cancela: null, livre: true });
  assert.equal(await pagina.isVisible('#veu'), false);
});

test('a double click opens the dialog, starts one export and touches nothing under it', async (t) => {
  const { pagina, tarefas, pedidos } = await comTarefas(t, [{ id: 'a' }]);
  tarefas.set('a', { estado: 'rodando', progresso: 40 });
  await pagina.dblclick('#topo-exportar');
  await pagina.locator('.exp-linhas').waitFor();
  // However long a busy machine takes between the two clicks.
  await pagina.clock.install({ time: 0 });
  // The page's clock stands still at one hour, so both clicks of a pair happen at the same page
  // time.
  await pagina.clock.pauseAt(3_600_000);
  await pagina.dblclick('.dlg-pe .acento');
  await pagina.locator('#pe-cancelar').waitFor();
  // The first click removes the button, so the second may land on the timeline beneath it; a
  // focused canvas would give that away.
  await pagina.getByRole('button', { name: 'Editar enquanto exporta' }).dblclick();
  assert.deepEqual([pedidos.length, await pagina.locator('#tl-canvas:focus').count()], [1, 0]);
});

test('what ends meanwhile waits until the open dialog is closed', async (t) => {
  const { pagina, tarefas } = await comTarefas(t, [{ id: 'a' }, { id: 'b' }]);
  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  await pagina.route('**/api/conferir', (rota) => rota.fulfill({ json: { id: 'c' } }));
  // The empty log is what brings up 'sem detalhe' in the queue of dialogs below.
  tarefas.set('a', { estado: 'falhou', log: '' });
  tarefas.set('b', { estado: 'pronto', saida: filme, segundos: '1', tamanho: 1 });
  // A measured peak of -0.5 lies above the target of -1, so the verdict has something to tell.
  const pico = { id: 'picoReal', medida: { dBTP: -0.5 }, alvo: -1 };
  tarefas.set('c', { estado: 'pronto', veredito: 'AJUSTAR', itens: [pico] });
  await pagina.click('#topo-exportar');
  await pagina.locator('.exp-linhas').waitFor();
  // Called directly, since the open dialog covers the page's own buttons. This export fails and
  // the next one succeeds, both with that dialog still open.
  await pagina.evaluate(() => window.exportar());
  await Promise.all([pagina.waitForResponse('**/api/tarefa?id=c'), pagina.evaluate(() => window.exportar())]);
  await quadros(pagina);
  // The order is part of the check: first the dialog that was open, then the failure, then the
  // verdict. Closing one must bring up the next, and after the third nothing may be left.
  for (const texto of ['Cartela final', 'sem detalhe', 'pico de -0.5 dBTP, acima do teto de -1 dBTP']) {
    await pagina.locator('.dlg-corpo', { hasText: texto }).waitFor();
    await pagina.keyboard.press('Escape');
  }
  assert.equal(await pagina.isVisible('#veu'), false);
});

test('an export waits for "Fazer tudo", can be given up meanwhile, and goes out without what has failed', async (t) => {
  const { pagina, tarefas, pedidos } = await comTarefas(t, [{ id: 'a' }]);
  await pagina.route('**/api/transcricao', (rota) => rota.fulfill({ json: { id: 'fala' } }));
  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  // At 40 % the transcription never finishes by itself, so "Fazer tudo" stays pending until the
  // test changes this entry.
  tarefas.set('fala', { estado: 'rodando', progresso: 40 });
  tarefas.set('a', { estado: 'pronto', saida: filme, segundos: '1', tamanho: 1 });
  await pagina.click('[data-modo=simples]');
  await pagina.click('#im-lateral [data-id=tudo]');
  const exportar = (): Promise<void> => pagina.evaluate(() => window.exportar());
  const espera = pagina.locator('#pe-exportacao:visible', {
    hasText: 'a exportação espera por "Fazer tudo"',
  });

  // Given up while it still waits, the call has to settle and leave the desk as after a cancelled
  // render.
  const desistida = exportar();
  await espera.waitFor();
  await pagina.click('#pe-cancelar');
  await desistida;
  assert.deepEqual(await mesa(pagina), {
    estado: 'render cancelado',
    barra: null,
    cancela: null,
    livre: true,
  });

  const feita = exportar();
  await espera.waitFor();
  // Nothing has been sent so far, neither by the export that was given up nor by the one now
  // waiting. The single prepared answer is therefore still there for it.
  assert.equal(pedidos.length, 0);
  // A failed step releases the export instead of stopping it: one request goes out, and the notice
  // says what didn't work.
  tarefas.set('fala', { estado: 'falhou', log: 'sem modelo' });
  await feita;
  assert.equal(pedidos.length, 1);
  assert.match((await pagina.textContent('#aviso')) ?? '', /^"Fazer tudo" não deu certo/);
});

test('an export waits for a song that was chosen while a sound is heard that may be one', async (t) => {
  // A refusal is enough here, because the test looks at what was sent and not at a film.
  const { pagina, tarefas, pedidos } = await comTarefas(t, [{ erro: 'agora não' }]);
  const [longa, nova] = await Promise.all(
    [300, 500].map((hz) =>
      nosVideos(midia(`${hz}.wav`, ['-f', 'lavfi', '-i', `sine=${hz}:d=4`]), `${hz}.wav`),
    ),
  );
  // The sound already on the timeline is the 300 Hz tone. Its clip declares a file of 25 s,
  // although the tone itself lasts 4 s.
  await porProjeto(pagina, {
    trilhas: [
      { tipo: 'video', clipes: [{ caminho: filme, saida: 2 }] },
      { tipo: 'audio', clipes: [{ caminho: longa, saida: 4, _duracaoArquivo: 25 }] },
    ],
  });
  await pagina.route('**/api/transcricao', (rota) => rota.fulfill({ json: { id: 'fala' } }));
  tarefas.set('fala', { estado: 'rodando', progresso: 40 });
  await pagina.click('[data-modo=simples]');
  // Not awaited, because the step waits for the transcription, which is still at 40 %.
  await pagina.evaluate((caminho) => void window.SIMPLES.passoMusica(caminho), nova!);
  const exportado = pagina.evaluate(() => window.exportar());
  await pagina.locator('#pe-exportacao:visible', { hasText: 'a exportação espera por "Música"' }).waitFor();
  tarefas.set('fala', { estado: 'pronto', palavras: [{ texto: 'oi', de: 1, ate: 2 }], idioma: 'pt' });
  await exportado;
  // The 500 Hz file can be in the request only if the project was read after the song had been put
  // in; read at the moment of the call, it would still lack it.
  assert.match(JSON.stringify(pedidos), /500\.wav/);
});

test('clips whose files the engine does not give out are not taken for gone', async (t) => {
  // The engine's 403 for these files is expected, and the page must not treat it like the 404 of a
  // missing one.
  const { pagina, pedidos } = await comTarefas(t, [{ erro: 'ocupado' }], /403/);
  const esquecido = join(homedir(), 'Viagem', 'filme.mp4');
  // The home folder is never opened whole, but the library offers what lies in it.
  const naCasa = join(homedir(), 'solto.mp4');
  for (const caminho of [esquecido, naCasa]) await cp(filme, caminho);
  await porProjeto(pagina, projetoCom(esquecido, naCasa));
  await pagina.evaluate(() => window.exportar());
  // The request went out and no dialog came up, so neither file was counted as missing.
  assert.deepEqual([pedidos.length, await pagina.isVisible('#veu')], [1, false]);

  const sumido = join(homedir(), 'sumido.mp4');
  // One file that exists beside one that doesn't: the list must name the second alone, so a
  // refused file doesn't hide a missing one.
  await porProjeto(pagina, projetoCom(naCasa, sumido));
  await pagina.evaluate(() => window.exportar());
  assert.equal(await pagina.textContent('.exp-ausentes'), `✕ ${sumido}`);
});
