/*
 * Drives undo, redo and selection in a browser page and compares the page's own state with what
 * each sequence of edits should leave behind. A test opens a page, usually gives it a small
 * project, changes it through mudar, where a call is one step, or through rajada, where several
 * calls become one step later, and then reads the two stacks, the selection or the toast. The
 * project's name often serves as a marker: it costs nothing to change and tells which state is in
 * force. Pages are not shared between tests, so one test's steps can't show up in the next.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { video } from '../midia.ts';
import { soltar } from './mao.ts';
import { abrirPagina, nosVideos, porProjeto } from './pagina.ts';

async function comTresClipes(t: TestContext): Promise<Page> {
  const pagina = await abrirPagina(t);
  const caminho = await nosVideos(video(), 'a.mp4');
  // The index of map is the start time, so the three one-second clips touch: a at 0, b at 1, c at
  // 2. The name 0 given below marks the state before any edit.
  const clipes = ['a', 'b', 'c'].map((_id, inicio) => ({
    _id,
    caminho,
    inicio,
    saida: 1,
    _duracaoArquivo: 1,
  }));
  await porProjeto(pagina, { nome: '0', trilhas: [{ id: 'v1', clipes }] });
  return pagina;
}

/**
 * Both stacks are read with their newest step last, reduced to the labels.
 */
const pilhas = (pagina: Page) =>
  pagina.evaluate(() => ({
    nome: window.APP.projeto.nome,
    desfazer: window.APP.desfazer.map(({ rotulo }) => rotulo),
    refazer: window.APP.refazer.map(({ rotulo }) => rotulo),
  }));

/**
 * Label and new name are the same word, so a label on a stack tells which name that step led to.
 */
const renomear = (pagina: Page, nome: string) =>
  pagina.evaluate(
    (novo) => window.mudar(novo, () => Object.assign(window.APP.projeto, { nome: novo })),
    nome,
  );

test('sixty steps can be undone, needle and all, and an edit that changes nothing keeps what can be redone', async (t) => {
  const pagina = await comTresClipes(t);
  await pagina.evaluate(() => {
    window.QTL.cursor(0.5);
    // The history holds 60 steps, so the 61st edit pushes out the first. Undoing then ends at name
    // 1 and not at 0, and the 61st undo finds nothing, which is what the toast says.
    for (let n = 1; n <= 61; n++)
      window.mudar(`passo ${n}`, () => Object.assign(window.APP.projeto, { nome: `${n}` }));
  });
  assert.equal(await pagina.getAttribute('#t-desfazer', 'title'), 'Desfazer: passo 61 · Ctrl+Z');
  await pagina.evaluate(() => {
    window.QTL.cursor(2);
    for (let n = 1; n <= 61; n++) window.desfazer();
    // An edit without effect must neither become a step nor empty the redo stack: the 60 undone
    // steps are still there below.
    window.mudar('nada', () => {});
  });
  assert.equal(await pagina.textContent('#aviso'), 'Desfazer — nada');
  const { nome, desfazer, refazer } = await pilhas(pagina);
  assert.deepEqual([nome, desfazer.length, refazer.length], ['1', 0, 60]);
  assert.equal(
    await pagina.evaluate(() => window.QTL.cursor()),
    0.5,
    'the needle is back where the edit was made',
  );

  await pagina.evaluate(() => window.refazer());
  assert.equal(await pagina.textContent('#aviso'), 'refeito: passo 2');
  // Redo has moved passo 2 back to the undo stack. A real edit now drops the other 59 steps that
  // could be redone.
  await renomear(pagina, 'outro');
  assert.deepEqual(await pilhas(pagina), { nome: 'outro', desfazer: ['passo 2', 'outro'], refazer: [] });
});

test('an edit that fails halfway leaves nothing behind, and its caller hears of it', async (t) => {
  const pagina = await comTresClipes(t);
  // The promise is not awaited here, so that assert.rejects can receive its failure. The name is
  // changed before the throw, which makes a missing rollback visible.
  const quebrar = pagina.evaluate(() =>
    window.mudar('quebra', () => {
      window.APP.projeto.nome = 'pela metade';
      throw new Error('quebrou');
    }),
  );
  await assert.rejects(quebrar, /quebrou/);
  assert.deepEqual(await pilhas(pagina), { nome: '0', desfazer: [], refazer: [] });
  assert.equal(
    await pagina.textContent('#aviso'),
    'a ação não foi concluída — o projeto voltou ao estado anterior×',
  );
});

test('the selection stays on its clip through edits and undo, and goes with it', async (t) => {
  const pagina = await comTresClipes(t);
  const indices = await pagina.evaluate(() => {
    const { APP, mudar } = window;
    const lugar = (indice: number) => ({ trilha: 'v1', tipo: 'clipe', indice }) as const;
    // The first number is the main selection, or null, and the rest are the multiple selection.
    const ler = () => [APP.selecao?.indice ?? null, ...APP.selecaoMultipla.map(({ indice }) => indice)];
    window.selecionar(lugar(1), [lugar(0), lugar(1), lugar(2)]);
    const tirarOPrimeiro = () => mudar('tirar', () => APP.projeto.trilhas[0]!.clipes.shift());
    // State is read right after each action, inside the page, so the selection must follow within
    // the same call. Removing clip 0 shifts main clip 1 to 0 and leaves two selected. Undo shifts
    // them back to 1 and 2 without selecting the returned clip again. The fourth action removes
    // the main clip itself: null, with the last clip still selected at 0.
    return [tirarOPrimeiro, window.desfazer, tirarOPrimeiro, tirarOPrimeiro].map((acao) => {
      acao();
      return ler();
    });
  });
  assert.deepEqual(indices, [
    [0, 0, 1],
    [1, 1, 2],
    [0, 0, 1],
    [null, 0],
  ]);
});

test('undoing a copy of several clips selects those again, and redoing it the copies', async (t) => {
  const pagina = await comTresClipes(t);
  const selecionados: number[][] = [];
  // Select all, duplicate, undo, redo. The copies are appended behind the originals, hence indices
  // 3 to 5.
  for (const tecla of ['a', 'd', 'z', 'Shift+z']) {
    await pagina.keyboard.press(`Control+${tecla}`);
    selecionados.push(await pagina.evaluate(() => window.APP.selecaoMultipla.map(({ indice }) => indice)));
  }
  const [originais, copias] = [
    [0, 1, 2],
    [3, 4, 5],
  ];
  assert.deepEqual(selecionados, [originais, copias, originais, copias]);
});

test('a card that is removed does not hand the selection to a neighbour with the same words', async (t) => {
  const pagina = await abrirPagina(t);
  // Both cards say the same, so words alone can't tell them apart. After the removal the neighbour
  // sits at index 0, where the selected card was, and still must not inherit the selection.
  const textos = [0, 1].map((inicio) => ({ texto: 'Oi', inicio, fim: inicio + 1 }));
  await porProjeto(pagina, { trilhas: [{ id: 't1', tipo: 'texto', textos }] });
  const indices = await pagina.evaluate(() => {
    const { APP, mudar } = window;
    const cartelas = () => APP.projeto.trilhas[0]!.textos;
    window.selecionar({ trilha: 't1', tipo: 'texto', indice: 0 });
    const adiar = () => mudar('adiar', () => Object.assign(cartelas()[0]!, { inicio: 0.5 }));
    return [adiar, window.desfazer, () => mudar('tirar', () => cartelas().shift())].map((acao) => {
      acao();
      return APP.selecao?.indice ?? null;
    });
  });
  assert.deepEqual(indices, [0, 0, null]);
});

test('a card stays selected when a change from outside takes the one before it out and moves it', async (t) => {
  const pagina = await abrirPagina(t);
  const textos = ['Oi', 'Tchau'].map((texto, inicio) => ({ texto, inicio, fim: inicio + 1 }));
  await porProjeto(pagina, { trilhas: [{ id: 't1', tipo: 'texto', textos }] });
  const indice = await pagina.evaluate(() => {
    window.selecionar({ trilha: 't1', tipo: 'texto', indice: 1 });
    // The clone makes every object new, so the selection can't follow by identity. Index and start
    // change as well, from 1 to 0, and the words Tchau are what remains to recognise the card by.
    const projeto = structuredClone(window.APP.projeto);
    const [, segunda] = projeto.trilhas[0]!.textos;
    projeto.trilhas[0]!.textos = [{ ...segunda!, inicio: 0, fim: 1 }];
    window.trocarProjeto(projeto, { motivo: 'fora' });
    return window.APP.selecao?.indice;
  });
  assert.equal(indice, 0);
});

test('all that happens between press and release is one step, or none if it comes to nothing', async (t) => {
  const pagina = await comTresClipes(t);
  // This puts one step on the redo stack beforehand, to show that a gesture without result leaves
  // it there.
  await renomear(pagina, 'desfeito');
  await pagina.evaluate(() => window.desfazer());
  const gesto = async (...nomes: string[]) => {
    await pagina.hover('#tl-total');
    await pagina.mouse.down();
    for (const nome of nomes) await renomear(pagina, nome);
    await soltar(pagina);
    return pilhas(pagina);
  };
  // The name goes from 0 to ida and back to 0, so nothing has changed at release and no step is
  // made. In the next gesture um and dois become one step, which bears the last label.
  assert.deepEqual(await gesto('ida', '0'), { nome: '0', desfazer: [], refazer: ['desfeito'] });
  assert.deepEqual(await gesto('um', 'dois'), { nome: 'dois', desfazer: ['dois'], refazer: [] });
  await pagina.evaluate(() => window.desfazer());
  assert.equal((await pilhas(pagina)).nome, '0');
});

test('a burst is one step, waits for the hand to let go, and is there for an undo that comes early', async (t) => {
  const pagina = await comTresClipes(t);
  await pagina.clock.install();
  const mexer = async (nomes: string[], espera: number) => {
    await pagina.evaluate(
      (dados) => {
        for (const nome of dados.nomes)
          window.rajada({ rotulo: nome, grupo: 'nome', espera: dados.espera }, () =>
            Object.assign(window.APP.projeto, { nome }),
          );
      },
      { nomes, espera },
    );
    // 50 ms are more than the wait of 5 and far less than the wait of 60,000. The first burst is
    // thus held open by the mouse button alone, the second by its own wait.
    await pagina.clock.runFor(50);
  };
  await pagina.hover('#estado');
  await pagina.mouse.down();
  await mexer(['1', '2'], 5);
  assert.deepEqual((await pilhas(pagina)).desfazer, []);
  await pagina.mouse.up();
  await pagina.waitForFunction(() => window.APP.desfazer.length > 0);

  await mexer(['3', '4'], 60_000);
  // The undo has to close the waiting burst as a step first and then take it back. Without that it
  // would undo step 2 instead and lose or mix up the names 3 and 4.
  await pagina.evaluate(() => window.desfazer());
  assert.deepEqual(await pilhas(pagina), { nome: '2', desfazer: ['2'], refazer: ['4'] });
});

test('the end of a burst waits for a number that is being typed', async (t) => {
  // Without clips, whose pictures would paint the panel anew when they come.
  const pagina = await abrirPagina(t);
  await pagina.evaluate(() => {
    const aoMudar = (grao: number) =>
      window.rajada({ rotulo: 'grão', espera: 5 }, () => Object.assign(window.APP.projeto, { grao }));
    const campo = window.QB.numero({ aoMudar });
    document.getElementById('inspetor')?.replaceChildren(campo);
    // This starts a burst that could end after 5 ms, while the typing below takes 20 ms a key. If
    // it ended in between, the field might be painted anew under the typist.
    aoMudar(0.1);
    campo.click();
  });
  await pagina.keyboard.type('0,75', { delay: 20 });
  await pagina.keyboard.press('Enter');
  await pagina.waitForFunction(() => window.APP.desfazer.length > 0);
  // The comma is read as the decimal sign, and 0.1 and 0.75 end up in the same step.
  assert.deepEqual(
    await pagina.evaluate(() => [window.APP.projeto.grao, window.APP.desfazer.length]),
    [0.75, 1],
  );
});
