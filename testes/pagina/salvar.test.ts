/*
 * Drives the editor in a browser and compares what it says about saving with what really lies on
 * the disk. A test usually writes a project from outside, opens it, moves its clip and reads the
 * file back, so the clip's `inicio` tells which edit arrived there. Saves by hand, the autosave
 * and the drafts run side by side and finish in their own time, so the tests wait for a toast, the
 * save label or the file before they compare.
 */
import assert from 'node:assert/strict';
import { mkdir, readFile, symlink, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { salvar as salvarProjeto } from '../../motor/lib/filme/projeto.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { pastaProjetos } from '../../motor/lib/sistema/pastas.ts';
import { conectar } from '../agente/programa.ts';
import { esperar } from '../esperar.ts';
import { pastaDeTeste } from '../midia.ts';
import { abrirPagina, bancada, porProjeto, quadros } from './pagina.ts';
import {
  arquivoDe,
  comUmClipe,
  esperarTexto,
  gravarDeFora,
  mover,
  noDisco,
  nosRascunhos,
  olhadas,
  semAutosave,
} from './projetos.ts';

/**
 * evaluate waits for the promise that the page returns, so this resolves when the save has ended,
 * not when it has begun.
 */
const salvar = (pagina: Page) => pagina.evaluate(() => window.salvarProjeto());

test('a second project of one name gets a number, and keeps it through undo and redo', async (t) => {
  // This name differs from the one typed later in its capitals and its hyphen, and still counts as
  // taken. The grain of 1 tells the two files apart.
  await gravarDeFora('minha-viagem', { grao: 1 });
  const pagina = await abrirPagina(t);
  await porProjeto(pagina, await comUmClipe());
  await mover(pagina, 3);
  // This step waits on the redo stack while the project gets its name.
  await mover(pagina, 5);
  await pagina.evaluate(() => window.desfazer());
  await pagina.evaluate(() => window.dialogoProjeto());
  // The line break at the end presses Enter and so confirms the dialog. The spaces around the name
  // are cut off.
  await pagina.keyboard.type(' Minha Viagem \n');
  await esperarTexto(pagina, '#aviso', 'Salvar: Minha-Viagem-2 — já havia um projeto "Minha Viagem"');
  assert.deepEqual(
    [await pagina.isVisible('#dialogo'), await pagina.textContent('#salvo')],
    [false, 'salvo'],
  );
  assert.deepEqual(await noDisco('Minha-Viagem-2'), { inicio: 3, grao: 0 });

  // The undo takes the clip back to 0 but not the name, so this save goes to the same file and
  // gets no further number.
  await pagina.keyboard.press('Control+z');
  await pagina.keyboard.press('Control+s');
  await esperarTexto(pagina, '#aviso', /^Salvar: Minha-Viagem-2$/);
  assert.deepEqual(await noDisco('Minha-Viagem-2'), { inicio: 0, grao: 0 });
  assert.deepEqual(await noDisco('minha-viagem'), { inicio: 0, grao: 1 });

  // Redoes 3 and then 5. The second step dates from before the project had its name and must not
  // bring the empty one back.
  for (let i = 0; i < 2; i++) await pagina.evaluate(() => window.refazer());
  assert.equal(await pagina.evaluate(() => window.APP.projeto.nome), 'Minha-Viagem-2');
  await salvar(pagina);
  assert.deepEqual(await noDisco('Minha-Viagem-2'), { inicio: 5, grao: 0 });
});

test('an edit that cannot be painted is saved all the same, and the person hears of the failure', async (t) => {
  await gravarDeFora('sem-pintura');
  const pagina = await abrirPagina(t, { endereco: 'projeto=sem-pintura', errosEsperados: /quebrou/ });
  await pagina.evaluate(() => {
    // Put on the two elements themselves, this hides the methods of the DOM, so painting the panel
    // or the undo button throws. The edit still has to reach the disk as 3.
    const quebrar = (): never => {
      throw new Error('quebrou');
    };
    document.querySelector('#inspetor')!.replaceChildren = quebrar;
    document.querySelector('#t-desfazer')!.setAttribute = quebrar;
  });
  await mover(pagina, 3);
  await esperarTexto(pagina, '#aviso.erro', 'algo deu errado');
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  assert.equal((await noDisco('sem-pintura')).inicio, 3);
});

test('a save that fails says so, and leaves the project unsaved and its draft in place', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /500|ERR_FAILED/ });
  await porProjeto(pagina, await comUmClipe('falha'));
  await mover(pagina, 3);
  await pagina.route('**/api/projeto', (rota) =>
    rota.fulfill({ status: 500, json: { erro: 'disco cheio' } }),
  );
  await salvar(pagina);
  await esperarTexto(pagina, '#aviso.erro', 'disco cheio');
  // The newer route wins over the one above. This time no reply comes at all, so there is no
  // message from the engine to show and the page has to find its own words.
  await pagina.route('**/api/projeto', (rota) => rota.abort());
  await salvar(pagina);
  await esperarTexto(pagina, '#aviso.erro', 'o projeto não foi salvo');
  await esperar('the draft to be kept', async () => (await nosRascunhos(pagina)).length === 1);
  assert.equal(await pagina.textContent('#salvo'), 'não salvo');
});

test('a save that is answered late marks only what it sent, and only in its own project', async (t) => {
  const pagina = await abrirPagina(t);
  // Holds the save request back, runs `meio`, and then lets it through. The request was already
  // written by then, so the engine stores the project as it was before `meio`.
  const salvarEnquanto = async (meio: () => Promise<unknown>) => {
    await pagina.route('**/api/projeto', (rota) => meio().then(() => rota.continue()), { times: 1 });
    await semAutosave(pagina);
    await salvar(pagina);
  };
  await porProjeto(pagina, await comUmClipe('lento'));
  // The request carries 0 and the clip moves to 3 while it is under way. The answer must not mark
  // the 3 as saved, so its draft stays.
  await salvarEnquanto(() => mover(pagina, 3));
  assert.deepEqual([await pagina.textContent('#salvo'), await nosRascunhos(pagina)], ['não salvo', [3]]);

  // Here the request carries 3, the clip goes on to 4, and an empty project takes its place before
  // the answer. The disk gets 3, the draft keeps 4, and the new project must not inherit the file
  // or the name.
  await salvarEnquanto(() => mover(pagina, 4).then(() => pagina.evaluate(() => window.novoProjeto())));
  assert.deepEqual([(await noDisco('lento')).inicio, await nosRascunhos(pagina)], [3, [4]]);
  assert.deepEqual(await pagina.evaluate(() => [window.APP.arquivoProjeto, window.APP.projeto.nome]), [
    '',
    '',
  ]);
});

test('a project stays one when it is opened by another way to its folder', async (t) => {
  await gravarDeFora('caminhos');
  const atalho = join(pastaDeTeste(), 'atalho');
  // The link gives one file two paths. If they were taken for two projects, the save would find
  // its own name in use and add a number.
  await symlink(pastaProjetos(), atalho);
  const pagina = await abrirPagina(t);
  await pagina.evaluate((arquivo) => window.abrirProjeto(arquivo), join(atalho, 'caminhos.qbrn.json'));
  await mover(pagina, 3);
  await salvar(pagina);
  await esperarTexto(pagina, '#aviso', /^Salvar: caminhos$/);
  assert.deepEqual(await noDisco('caminhos'), { inicio: 3, grao: 0 });
});

test('a project is saved where it was opened, whatever its file is called, and listed there', async (t) => {
  // As an agent leaves it, which goes on working on this file.
  const arquivo = join(homedir(), 'Agente', 'corte-1.qbrn.json');
  await mkdir(dirname(arquivo), { recursive: true });
  // The file is called 'corte-1' and the project 'Horta em casa', so a save that went by the name
  // would miss the file.
  await salvarProjeto(await comUmClipe('Horta em casa'), arquivo);
  const noArquivo = async () => JSON.parse(await readFile(arquivo, 'utf8')).trilhas[0].clipes[0].inicio;
  const { motor } = await bancada();
  await motor.pedir(`/api/listar?dir=${encodeURIComponent(dirname(arquivo))}`);
  const pagina = await abrirPagina(t, { endereco: `projeto=${encodeURIComponent(arquivo)}` });
  await mover(pagina, 3);
  await salvar(pagina);
  await esperarTexto(pagina, '#aviso', /^Salvar: Horta em casa$/);
  assert.deepEqual([await noArquivo(), await pagina.evaluate(() => window.APP.arquivoProjeto)], [3, arquivo]);
  await pagina.click('#topo-logo');
  await pagina.click('.ini-cartao:has-text("corte-1")');
  await esperarTexto(pagina, '#aviso', /^Abrir: Horta/);

  // Its own folder takes nothing any more.
  await semAutosave(pagina);
  // From here the save has to go elsewhere, to a file named after the project. The old one keeps 3
  // and the new one gets 5.
  await mover(pagina, 5);
  await salvar(pagina);
  await esperarTexto(pagina, '#aviso', /^Salvar: Horta/);
  assert.deepEqual([await noArquivo(), (await noDisco('Horta-em-casa')).inicio], [3, 5]);
});

test('opening writes out what waits, a template opens without a file, and a refusal changes nothing', async (t) => {
  await gravarDeFora('antes');
  const modelo = await gravarDeFora('vlog', { modelo: true, nome: 'Vlog (modelo)' });
  await writeFile(arquivoDe('futuro'), '{"versao": 99}');
  const pagina = await abrirPagina(t, { endereco: 'projeto=antes', errosEsperados: /404.*api\/projeto/ });
  const abrir = (arquivo: string) => pagina.evaluate((qual) => window.abrirProjeto(qual), arquivo);
  // The file, the number of undo steps and the selected clip together show whether a project was
  // really replaced.
  const aberto = () =>
    pagina.evaluate(() => [
      window.APP.arquivoProjeto,
      window.APP.desfazer.length,
      window.APP.selecao?.indice,
    ]);
  assert.equal(await pagina.textContent('#salvo'), 'salvo');

  await mover(pagina, 3);
  // The version is too new, so opening is refused. The open project keeps its file, its one undo
  // step and its selection.
  await abrir(arquivoDe('futuro'));
  await esperarTexto(pagina, '#aviso.erro', 'versão mais nova');
  assert.deepEqual(await aberto(), [arquivoDe('antes'), 1, 0]);

  await mover(pagina, 4);
  // Nobody saves the 4 by hand; opening the template has to write it out first. The template
  // itself comes without a file, so a later save can't land in it.
  await abrir(modelo);
  await esperar('the edit to reach the disk', async () => (await noDisco('antes')).inicio === 4);
  assert.deepEqual(await aberto(), ['', 0, 0]);
  await esperarTexto(pagina, '#topo-nome', /^Vlog \d{4}-\d\d-\d\d \d\d:\d\d$/);

  await pagina.goto(`${pagina.url()}&modo=estudio`);
  await esperarTexto(pagina, '#topo-nome', 'antes');
  await mover(pagina, 5);
  await pagina.evaluate(() => window.novoProjeto());
  await esperar(
    'the edit to be saved and its draft dropped',
    async () => (await nosRascunhos(pagina)).length === 0 && (await noDisco('antes')).inicio === 5,
  );
});

test('a new project is shown on the desk, at the zoom of an empty one', async (t) => {
  const pagina = await abrirPagina(t);
  const vazia = await pagina.evaluate(() => window.QTL.escala());
  // Each pair is the mode before and the mode expected after. The quick screen gives way to the
  // desk, while the simple mode stays.
  for (const [de, para] of [
    ['estudio', 'estudio'],
    ['rapido', 'estudio'],
    ['simples', 'simples'],
  ] as const) {
    await pagina.evaluate((modo) => window.trocarModo(modo), de);
    await quadros(pagina, 4);
    await pagina.evaluate(() => {
      // With a number this sets the zoom, without one it reads it. 500 is there to be undone by
      // the new project.
      window.QTL.escala(500);
      window.novoProjeto();
    });
    assert.equal(await pagina.evaluate(() => window.APP.modo), para);
    if (para === 'estudio') await pagina.waitForFunction((escala) => window.QTL.escala() === escala, vazia);
  }
});

test('the name in the tab "Exportar" gives a film a file of its own, and leaves the old one as it was', async (t) => {
  const segunda = await gravarDeFora('segunda');
  const pagina = await abrirPagina(t, { endereco: 'projeto=segunda' });
  await pagina.click('#abas-dir [data-aba="saida"]');
  const nome = pagina.locator('#inspetor').getByRole('textbox', { name: 'Nome', exact: true });
  // Tab leaves the field, and that is what makes the typed name count.
  const chamar = async (novo: string): Promise<unknown[]> => {
    await nome.fill(novo);
    await nome.press('Tab');
    return pagina.evaluate(() => [window.APP.projeto.nome, window.APP.arquivoProjeto]);
  };
  // Neither is a new name.
  assert.deepEqual(await chamar(' '), ['segunda', segunda]);
  // Once trimmed, this differs from the old name just in its capital. The project takes the new
  // spelling and stays in its file.
  assert.deepEqual(await chamar('Segunda '), ['Segunda', segunda]);
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  const antes = await readFile(segunda, 'utf8');

  await nome.fill('Ter');
  await olhadas(pagina, 5);
  assert.equal(await readFile(segunda, 'utf8'), antes, 'half a name is in no file');
  // Another film takes the place of this one before the field is left.
  await nome.fill('Terça');
  // The field was never left, but the name was complete, so the film that is going away still has
  // to be stored as 'Terça'.
  await pagina.evaluate(() => window.novoProjeto());
  await esperar('the film to have its file', () => existe(arquivoDe('Terça')));
  assert.equal(await readFile(segunda, 'utf8'), antes);

  await pagina.evaluate((arquivo) => window.abrirProjeto(arquivo), arquivoDe('Terça'));
  await chamar('Quarta');
  await esperarTexto(pagina, '#aviso', /^Salvar: Quarta$/);
  await mover(pagina, 3);
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  const inicios = await Promise.all(['segunda', 'Terça', 'Quarta'].map(noDisco));
  assert.deepEqual(
    inicios.map(({ inicio }) => inicio),
    [0, 0, 3],
  );

  // An edit that ends meanwhile rebuilds the panel, and the person goes on writing in its new field.
  await nome.fill('Quin');
  // The half-typed 'Quin' has to survive the rebuilt panel. The locator finds the new field by
  // itself, and 'ta' is added at its end to make 'Quinta'.
  await mover(pagina, 5);
  await nome.press('End');
  await pagina.keyboard.type('ta');
  await mover(pagina, 6);
  await nome.press('Tab');
  await esperarTexto(pagina, '#aviso', /^Salvar: Quinta /);
  assert.equal(await existe(arquivoDe('Quin')), false, 'half a name makes no film');
  assert.equal((await noDisco('Quinta')).inicio, 6);

  const agente = await conectar();
  t.after(() => agente.fechar());
  const escrever = (texto: string) =>
    agente.chamar<{ aviso?: string }>('adicionar_texto', { projeto: segunda, texto, inicio: 0, fim: 1 });
  // The agent still writes to the first file, though the film has been renamed three times since.
  // The notice has to name the last one, 'Quinta', and a reply without a notice counts as an empty
  // one.
  const avisos = [await escrever('Oi'), await escrever('Olá')].map(({ aviso = '' }) =>
    aviso.includes(`continua em ${arquivoDe('Quinta')}`),
  );
  assert.deepEqual(avisos, [true, false], 'an agent that goes on in the old file is told once');
});

test("a film made from yesterday's leaves that one as it was, under a name that the toast tells", async (t) => {
  await gravarDeFora('ontem', { grao: 1 });
  const pagina = await abrirPagina(t, { endereco: 'projeto=ontem' });
  /** At once, before the autosave. */
  const moverESalvarComo = (inicio: number, nome: string): Promise<void> =>
    pagina.evaluate(
      ([inicio, nome]) => {
        const { projeto } = window.APP;
        window.mudar('mover', () => Object.assign(projeto.trilhas[0]!.clipes[0]!, { inicio }));
        projeto.nome = nome;
        return window.salvarProjeto();
      },
      [inicio, nome] as const,
    );
  // Nothing has to be kept then.
  await moverESalvarComo(2, 'anteontem');
  // Nothing was autosaved since the project was opened, so the old file is still as it was found
  // and needs no copy.
  await esperarTexto(pagina, '#aviso', /^Salvar: anteontem$/);

  await pagina.evaluate((arquivo) => window.abrirProjeto(arquivo), arquivoDe('ontem'));
  await mover(pagina, 3);
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  // By now the autosave has put 3 into 'ontem'. Saving under a new name therefore keeps the state
  // at opening, 0, in 'ontem-antes', and the new film gets 4.
  await moverESalvarComo(4, 'hoje');
  await esperarTexto(
    pagina,
    '#aviso',
    'Salvar: hoje — "ontem" como era antes ficou guardado em "ontem-antes"',
  );
  const inicios = await Promise.all(['ontem-antes', 'ontem', 'hoje'].map(noDisco));
  assert.deepEqual(
    inicios.map(({ inicio }) => inicio),
    [0, 3, 4],
  );
});
