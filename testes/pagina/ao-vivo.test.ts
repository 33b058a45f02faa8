/*
 * Sets an open editor page against other writers of the same project file: plain writes from
 * outside, agent tools, a newer version and a disk that goes away. A test usually writes the file,
 * opens it in the page, changes one or both sides, and then compares what the page holds, what the
 * disk holds, the undo steps and the drafts. The start of the clip stands for the person's edit
 * and the grain for the outside one, so a pair of numbers tells whose version won. The page
 * notices changes by looking at the file at intervals, so the tests wait for a number of looks
 * before they claim that nothing happened.
 */
import assert from 'node:assert/strict';
import { readFile, rename, rm, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import type { Locator, Page } from 'playwright-core';
import { ajustarClipe } from '../../mcp/ferramentas/clipes.ts';
import { legendar } from '../../mcp/ferramentas/legendas.ts';
import { chamar, clipesSalvos, salvo } from '../agente.ts';
import { esperar } from '../esperar.ts';
import { pastaDeTeste } from '../midia.ts';
import { type Dito, fingirModelo, fingirWhisper } from '../whisper.ts';
import { abrirPagina, passos, quadros } from './pagina.ts';
import {
  arquivoDe,
  comUmClipe,
  esperarTexto,
  gravarDeFora,
  mover,
  naPagina,
  noDisco,
  nosRascunhos,
  olhadas,
  semAutosave,
} from './projetos.ts';

async function abrirSalvo(
  t: TestContext,
  nome: string,
  opcoes: Parameters<typeof abrirPagina>[1] = {},
): Promise<Page> {
  // The file must exist before the page opens it by name.
  await gravarDeFora(nome);
  return abrirPagina(t, { endereco: `projeto=${nome}`, ...opcoes });
}

/** A hidden page doesn't follow its file: the change is found only by the check before a write. */
function esconder(pagina: Page): Promise<unknown> {
  // The script runs before the page's own. The property sits on `document` itself and covers the
  // inherited one; being configurable, it can be deleted later, which makes the page visible
  // again.
  return pagina.addInitScript(
    () => void Object.defineProperty(document, 'hidden', { value: true, configurable: true }),
  );
}

test('an outside change comes in as one step, and an own save never comes back as one', async (t) => {
  const pagina = await abrirSalvo(t, 'limpo');
  // Sets a needle and a zoom that differ from those of a fresh load, so that a reload in disguise
  // would show.
  await pagina.evaluate(() => {
    window.QTL.cursor(0.5);
    window.QTL.enquadrar(0.6, 0.8);
  });
  // Agents name the film and its file apart.
  await gravarDeFora('limpo', { nome: 'bem limpo', grao: 1 });
  await esperar('the change from outside to reach the page', async () => (await naPagina(pagina)).grao === 1);
  await quadros(pagina);
  // The person stays where they were, and as near as they had gone.
  const vista = await pagina.evaluate(() => [window.QTL.cursor(), window.QTL.escala()]);
  // The label says `salvo` and not `salvo automaticamente`: taking in a change must not make the
  // page write it back.
  assert.deepEqual([vista, await pagina.textContent('#salvo')], [[0.5, 600], 'salvo']);

  // Takes the outside change back, so the grain returns to 0 and the next save has to carry that
  // to the disk.
  await pagina.keyboard.press('Control+z');
  // The engine writes another name and another number than the page holds.
  await pagina.evaluate(() =>
    window.mudar('nome', () => Object.assign(window.APP.projeto, { nome: 'bem limpo', fps: 31 })),
  );
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  // Two looks give the page time to mistake its own save for an outside change. Its step would
  // then stand beside `nome`.
  await olhadas(pagina, 2);
  assert.deepEqual([await noDisco('limpo'), await passos(pagina)], [{ inicio: 0, grao: 0 }, ['nome']]);
});

test('a second outside change shows on a disk that gives it the time of the first', async (t) => {
  const pagina = await abrirSalvo(t, 'cartao');
  // Ahead of the clock, so that the moment doesn't pass on a slow machine.
  const hora = Math.ceil(Date.now() / 1000) + 600;
  for (const grao of [1, 2]) {
    // The file is prepared under another name and gets its time there. The rename then puts it in
    // place in one go, time included, so the page can't meet it half written or with another time.
    const outro = await gravarDeFora('cartao-novo', { nome: 'cartao', grao });
    await utimes(outro, hora, hora);
    await rename(outro, arquivoDe('cartao'));
    // Both rounds carry the same time, so for grain 2 the page needs something besides the time to
    // see the change.
    await esperar(`grain ${grao} to reach the page`, async () => (await naPagina(pagina)).grao === grao);
  }
});

test('against unsaved edits the autosave holds, and saving keeps the other side in a file of its own', async (t) => {
  const pagina = await abrirSalvo(t, 'disputa', { antes: esconder });
  // The hidden page misses this write. It comes to light when the move below makes the autosave
  // check the file.
  await gravarDeFora('disputa', { grao: 1 });
  await mover(pagina, 3);
  await esperarTexto(pagina, '#aviso.erro', 'o projeto mudou fora do editor');
  await pagina.click('#aviso button');

  // From here on the page follows its file again, and the next outside write reaches it through
  // the regular looks.
  await pagina.evaluate(() => Reflect.deleteProperty(document, 'hidden'));
  await gravarDeFora('disputa', { grao: 2 });
  await mover(pagina, 4);
  await olhadas(pagina, 5);
  // The person has already answered the notice, so a further change must not raise it again. The
  // autosave still holds: the disk keeps the outside version and the move to 4 lives in a draft.
  assert.equal(await pagina.isVisible('#aviso'), false);
  assert.deepEqual([await noDisco('disputa'), await nosRascunhos(pagina)], [{ inicio: 0, grao: 2 }, [4]]);

  // An explicit save settles the dispute. The page's version takes the file, and the outside one
  // moves to `disputa-de-fora`.
  await pagina.keyboard.press('Control+s');
  await esperarTexto(pagina, '#aviso', 'ficou guardada em "disputa-de-fora"');
  assert.deepEqual(await noDisco('disputa'), { inicio: 4, grao: 0 });
  assert.deepEqual(await noDisco('disputa-de-fora'), { inicio: 0, grao: 2 });
  await mover(pagina, 5);
  // With the dispute over, the autosave writes again without being asked.
  await esperar("the page's version to reach the disk", async () => (await noDisco('disputa')).inicio === 5);
});

test("an agent's edits are joined with what the person hasn't saved yet, and one save holds both", async (t) => {
  const pagina = await abrirSalvo(t, 'com-agente', { antes: esconder });
  const projeto = arquivoDe('com-agente');
  // The move has to be still unsaved when the agent writes; an autosave in between would leave
  // nothing to join.
  await semAutosave(pagina);
  await mover(pagina, 3);
  await chamar(ajustarClipe, { projeto, clipe: 0, volume: 0.5 });
  // Lifts the block on the page's writes, so that the save below gets through.
  await pagina.unrouteAll();
  await pagina.keyboard.press('Control+s');
  // The pattern is anchored at both ends, so a notice that also told of a copy kept aside would
  // fail.
  await esperarTexto(pagina, '#aviso', /^Salvar: com-agente$/);
  // The default is evaluated only if there is no clip, and then it fails the test at once.
  const [{ inicio, volume } = assert.fail()] = await clipesSalvos(projeto);
  assert.deepEqual([inicio, volume], [3, 0.5]);
});

test('a caption that an agent moves stays open to whoever is writing in it, also after a blank', async (t) => {
  // The words follow one another in quarters of a second: 0 to 0.25, 0.25 to 0.5 and 0.5 to 0.75.
  const palavras = ['alugamos', 'um', 'galpão'].map((texto, i) => ({ texto, de: i / 4, ate: (i + 1) / 4 }));
  const legenda = { texto: 'ALUGAMOS UM GALPÃO', inicio: 0.2, fim: 0.95, palavras };
  await gravarDeFora('a-quatro-maos', {
    trilhas: [
      ...Object(await comUmClipe()).trilhas,
      { id: 't1', tipo: 'texto', textos: [{ ...legenda, _ouvidaEm: 'filme.mp4' }] },
    ],
  });
  const pagina = await abrirPagina(t, { endereco: 'projeto=a-quatro-maos' });
  const projeto = arquivoDe('a-quatro-maos');
  const campo = pagina.locator('#inspetor textarea');
  await pagina.evaluate(() => {
    window.selecionar({ trilha: 't1', tipo: 'texto', indice: 0 });
    window.pintarInspetor();
  });
  await campo.press('ControlOrMeta+a');
  // The blank at the end is the point. If the agent's change repainted the field with trimmed
  // text, the next word would stick to this one.
  await pagina.keyboard.type('LARGUEI ');
  // The agent works on the file, so the first half of the sentence must be there before it starts.
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  await chamar(ajustarClipe, { projeto, clipe: 0, velocidade: 0.5 });
  // At half speed everything in the clip comes twice as late, so the caption moves from 0.2 to
  // 0.4.
  await esperar('the move to reach the page', () =>
    pagina.evaluate(() => window.APP.projeto.trilhas[1]!.textos[0]!.inicio === 0.4),
  );
  // Typed without touching the field again: the letters arrive only if focus and caret outlasted
  // the change.
  await pagina.keyboard.type('O ESCRITÓRIO.');
  assert.equal(await campo.inputValue(), 'LARGUEI O ESCRITÓRIO.');
});

test('captions that an agent makes anew wait for whoever is writing in one, and then say what they wrote', async (t) => {
  fingirModelo();
  // Each word lasts 300 ms and begins with a space.
  fingirWhisper({
    segmentos: [['alugamos', 'um', 'galpão'].map((texto, i): Dito => [` ${texto}`, i * 300, (i + 1) * 300])],
  });
  // The field keeps its focus, as it does when a person changes windows; only the document says
  // that it has lost it.
  const emOutraJanela = (campo: Locator) =>
    campo.evaluate(() => void Object.defineProperty(document, 'hasFocus', { value: () => false }));
  const reabrir = (campo: Locator) =>
    campo.evaluate(() => window.abrirProjeto(window.APP.arquivoProjeto ?? ''));
  // Who hasn't left the field writes on at the same word: outside, a letter would be a shortcut. What one case has
  // corrected is in the vocabulary from then on, so each writes another verb.
  const sair: [como: string, verbo: string, deixar: (campo: Locator) => Promise<unknown>, segue: string][] = [
    ['a click elsewhere', 'largamos', (campo) => campo.blur(), ''],
    ['a save', 'vendemos', (campo) => campo.press('ControlOrMeta+s'), ' caro'],
    ['a look at another window', 'trocamos', emOutraJanela, 'zinho'],
    ['opening a project', 'fechamos', reabrir, ''],
  ];
  for (const [como, verbo, deixar, segue] of sair) {
    const projeto = await gravarDeFora('legendado');
    // Three words to a caption give one caption. The later call with one word each replaces it by
    // three.
    await chamar(legendar, { projeto, palavras: 3 });
    const pagina = await abrirPagina(t, { endereco: 'projeto=legendado' });
    const dizem = () =>
      pagina.evaluate(() =>
        window.APP.projeto.trilhas.flatMap(({ textos }) => textos.map(({ texto }) => texto)),
      );
    // Keeps the typed text off the disk, so the agent makes its captions without knowing the
    // correction.
    await semAutosave(pagina);
    const campo = pagina.locator('#inspetor textarea');
    await pagina.evaluate(() => {
      const trilha = window.APP.projeto.trilhas.find(({ textos }) => textos.length)!;
      window.selecionar({ trilha: trilha.id, tipo: 'texto', indice: 0 });
      window.pintarInspetor();
    });
    await campo.press('ControlOrMeta+a');
    await pagina.keyboard.type(`${verbo} um `);
    // The wait is set up before the agent writes, or a quick answer could slip by. It ends once
    // the page has fetched the new content.
    await Promise.all([pagina.waitForResponse(/api\/projeto\?/), chamar(legendar, { projeto, palavras: 1 })]);
    await quadros(pagina);
    // The new captions have arrived but must wait: this word still goes into the old one.
    await pagina.keyboard.type('galpão');
    assert.equal(await campo.inputValue(), `${verbo} um galpão`, como);

    await pagina.unrouteAll();
    await deixar(campo);
    // The corrected verb has to survive in the new captions, in their capitals and one word to
    // each.
    const novas = [verbo.toUpperCase(), 'UM', 'GALPÃO'];
    await esperar(
      `the new captions to reach the page after ${como}`,
      async () => (await dizem()).length === 3,
    );
    assert.deepEqual(await dizem(), novas);
    await pagina.keyboard.type(segue);
    // The caret stood after the last word, so what is typed next belongs to the third caption, as
    // in `GALPÃO caro`.
    novas[2] += segue;
    await pagina.evaluate(
      () => document.activeElement instanceof HTMLElement && document.activeElement.blur(),
    );
    // Page and file must agree in the end: the agent's captions with the person's words in them.
    await esperar('both to reach the file', async () =>
      isDeepStrictEqual(
        (await salvo(projeto)).trilhas.flatMap(({ textos }) => textos.map(({ texto }) => texto)),
        novas,
      ),
    );
    const feitos = await passos(pagina);
    // Reopening reads the project anew with its own history, so there the change is no step. In
    // the other cases it must be one.
    assert.equal(feitos.includes('mudança de fora'), deixar !== reabrir, como);
    // What was written after it is more than one step where a slow machine pauses between two letters.
    const depois = deixar === reabrir ? [] : feitos.slice(feitos.lastIndexOf('mudança de fora'));
    // Undoes everything from the outside change on, that change included, which brings back the
    // single caption just as it was typed.
    for (const _ of depois) await pagina.keyboard.press('ControlOrMeta+z');
    assert.deepEqual(await dizem(), deixar === reabrir ? novas : [`${verbo} um galpão`]);
  }
});

test('edits that are undone let in the change that they held back, and the next one is saved over it', async (t) => {
  const pagina = await abrirSalvo(t, 'desistencia', { antes: esconder });
  await gravarDeFora('desistencia', { grao: 1 });
  await mover(pagina, 3);
  await esperarTexto(pagina, '#aviso.erro', 'o projeto mudou fora do editor');
  await pagina.evaluate(() => Reflect.deleteProperty(document, 'hidden'));
  // Being visible is not enough to let the change in while the edit stands; it needs the undo
  // below.
  await olhadas(pagina, 2);
  await pagina.keyboard.press('Control+z');
  await esperar('the held change to reach the page', async () => (await naPagina(pagina)).grao === 1);
  await mover(pagina, 4);
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  // Both numbers survive: the outside grain came in first, and the new move was saved on top of
  // it.
  assert.deepEqual(await noDisco('desistencia'), { inicio: 4, grao: 1 });
});

test('reopening shows the other side, and the edits that were held outlast the next save', async (t) => {
  const pagina = await abrirSalvo(t, 'reaberto', { antes: esconder });
  await gravarDeFora('reaberto', { grao: 1 });
  await mover(pagina, 3);
  await pagina.evaluate((arquivo) => window.abrirProjeto(arquivo), arquivoDe('reaberto'));
  // Opening takes what is on the disk, so the held move to 3 is gone from the page, though not
  // from the drafts.
  assert.deepEqual(await naPagina(pagina), { inicio: 0, grao: 1 });
  await mover(pagina, 4);
  await pagina.evaluate(() => window.salvarProjeto());
  // The save writes the new move over the outside version and must not clear the older draft.
  assert.deepEqual([await noDisco('reaberto'), await nosRascunhos(pagina)], [{ inicio: 4, grao: 1 }, [3]]);
});

test('a change waits for the hand to let go, and its answer never lands in another project', async (t) => {
  const pagina = await abrirSalvo(t, 'seguro');
  await pagina.hover('#tl-canvas');
  // The button stays down over the timeline, as in the middle of a drag. Taking in a change now
  // would pull the project from under the hand.
  await pagina.mouse.down();
  await gravarDeFora('seguro', { grao: 1 });
  await olhadas(pagina, 3);
  assert.equal((await naPagina(pagina)).grao, 0);
  await pagina.mouse.up();
  await esperar('the change from outside to reach the page', async () => (await naPagina(pagina)).grao === 1);
  assert.deepEqual(await passos(pagina), ['mudança de fora']);

  await olhadas(pagina, 1);
  const outro = await gravarDeFora('outro');
  // Holds back the request for the content of `seguro` until the page has another project open, so
  // the answer comes too late.
  await pagina.route(/projeto\?.*seguro/, async (rota) => {
    await pagina.evaluate((arquivo) => window.abrirProjeto(arquivo), outro);
    await rota.continue();
  });
  // A look at `outro` proves that the page follows the new project by then. Both start together,
  // so that look can't be missed.
  await Promise.all([pagina.waitForResponse(/versao\?.*outro/), gravarDeFora('seguro', { grao: 2 })]);
  await olhadas(pagina, 2);
  assert.deepEqual([await naPagina(pagina), await passos(pagina)], [{ inicio: 0, grao: 0 }, []]);
});

test('edits made while the disk of a project was away reach its file when the disk is back', async (t) => {
  const pagina = await abrirSalvo(t, 'na-rede', { errosEsperados: /404.*versao/ });
  await olhadas(pagina, 1);
  const noServidor = join(pastaDeTeste(), 'na-rede.json');
  // Moving the file away plays the lost disk. The page's looks then get the 404 that the test
  // allows for.
  await rename(arquivoDe('na-rede'), noServidor);
  await olhadas(pagina, 2);
  await mover(pagina, 3);
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  // By the second, the page has read its own write: a look asks for the time first, then for the content.
  await olhadas(pagina, 2);
  // Brings back the content from before the edit. The page has to write its move again instead of
  // taking the old state for an outside change, so `mover` stays the only step.
  await rename(noServidor, arquivoDe('na-rede'));
  await esperar('the edit to reach the file', async () => (await noDisco('na-rede')).inicio === 3);
  assert.deepEqual([(await naPagina(pagina)).inicio, await passos(pagina)], [3, ['mover']]);
});

test('a file that a newer version wrote meanwhile is never written over', async (t) => {
  const pagina = await abrirSalvo(t, 'novo', { errosEsperados: /404.*api\/projeto/ });
  await writeFile(arquivoDe('novo'), '{"versao": 99}');
  await mover(pagina, 3);
  // Gives the autosave ample time to go wrong before the explicit save tries as well.
  await olhadas(pagina, 6);
  await pagina.evaluate(() => window.salvarProjeto());
  assert.equal(await readFile(arquivoDe('novo'), 'utf8'), '{"versao": 99}');
  // The person's work isn't lost: it goes to a file with a number after its name.
  assert.equal((await noDisco('novo-2')).inicio, 3);
});

test("a write between the page's check and its own is never written over", async (t) => {
  const pagina = await abrirSalvo(t, 'mirado', { errosEsperados: /409|404.*\/api\/projeto/ });
  // Strikes in the narrowest gap: the page has already sent its write when the file changes, and
  // only then does the request go on. The pattern has no query, so reads with one pass by, and
  // `times: 1` lets later writes through.
  const mirar = (grao: number) =>
    pagina.route('**/api/projeto', (rota) => gravarDeFora('mirado', { grao }).then(() => rota.continue()), {
      times: 1,
    });
  await mirar(1);
  await mover(pagina, 3);
  await esperarTexto(pagina, '#aviso.erro', 'o projeto mudou fora do editor');
  // The autosave gives way: the outside version stays on the disk and the move goes to a draft.
  assert.deepEqual([await noDisco('mirado'), await nosRascunhos(pagina)], [{ inicio: 0, grao: 1 }, [3]]);

  // The explicit save meets yet another change on its way, so two outside versions need keeping,
  // each under a name of its own.
  await mirar(2);
  await pagina.evaluate(() => window.salvarProjeto());
  assert.deepEqual(await Promise.all(['mirado', 'mirado-de-fora', 'mirado-de-fora-2'].map(noDisco)), [
    { inicio: 3, grao: 0 },
    { inicio: 0, grao: 1 },
    { inicio: 0, grao: 2 },
  ]);

  // A file that was deleted is no change to keep.
  await rm(arquivoDe('mirado'));
  await mover(pagina, 4);
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  assert.equal((await noDisco('mirado')).inicio, 4);
});
