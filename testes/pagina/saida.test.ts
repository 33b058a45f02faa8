// The output tab and the quick screen: what their controls store, and the films that come of them.

import assert from 'node:assert/strict';
import { copyFile, mkdir, readFile, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { PedidoRender } from '../../comum/api.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { textosSobrepostos } from '../../motor/lib/letras/lugares.ts';
import { probe, rodar } from '../../motor/lib/programas/ff.ts';
import { pastaRenders } from '../../motor/lib/sistema/pastas.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { botao, digitar } from './inspetor.ts';
import { abrirPagina, nosVideos, passos, porProjeto } from './pagina.ts';
import { arquivoDe, comUmClipe, esperarTexto, gravarDeFora } from './projetos.ts';

/**
 * Controls are found by role and accessible name inside #inspetor. `exact` matters, since without
 * it a name would also match longer labels that contain it.
 */
const escolha = (pagina: Page, name: string) =>
  pagina.locator('#inspetor').getByRole('combobox', { name, exact: true });
const entrada = (pagina: Page, name: string) =>
  pagina.locator('#inspetor').getByRole('textbox', { name, exact: true });
/**
 * The project goes through JSON, so the caller holds a snapshot that later edits in the page don't
 * touch. Keys whose value is undefined drop out as well, which the strict deepEqual of the tests
 * would otherwise count as a difference.
 */
const projetoDe = (pagina: Page): Promise<Projeto> =>
  pagina.evaluate(() => JSON.parse(JSON.stringify(window.APP.projeto)));

async function abrir(t: TestContext, endereco = 'modo=estudio'): Promise<Page> {
  // The browser logs the question whether a file lies in a folder that was opened, when the answer is no.
  const errosEsperados = /status of 403 .*\/api\/existe/;
  const pagina = await abrirPagina(t, { endereco, altura: 1400, errosEsperados });
  pagina.setDefaultTimeout(PRAZO_LONGO);
  // No window opens on the machine of whoever runs the tests.
  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  return pagina;
}

/**
 * The project is put in place before the tab is clicked, so the controls that the test then reads
 * belong to it.
 */
async function abrirSaida(t: TestContext, projeto: object): Promise<Page> {
  const pagina = await abrir(t);
  await porProjeto(pagina, projeto);
  await pagina.click('#abas-dir [data-aba="saida"]');
  return pagina;
}

/** The render requests from now on, which the engine never gets. */
async function reterPedidos(pagina: Page): Promise<PedidoRender[]> {
  const pedidos: PedidoRender[] = [];
  await pagina.route('**/api/render', (rota) => {
    pedidos.push(rota.request().postDataJSON());
    // No film is made: the reply carries an error, and its word 'retido' turns up in #aviso, where
    // later tests wait for it.
    return rota.fulfill({ json: { erro: 'retido' } });
  });
  return pedidos;
}

// Each case uses one control, compares the whole project with the state before plus the expected
// fields, then undoes once. Comparing everything also catches a control that changes a field it
// has no business with.
test('each control of the output tab stores its setting as one undo step', async (t) => {
  const pagina = await abrirSaida(
    t,
    await comUmClipe('aula', {
      formato: '2:3',
      rede: 'pinterest',
      destino: 'tiktok',
      audio: { normalizar: -15 },
    }),
  );
  // Every case returns to this snapshot through its undo, so the cases don't build on one another
  // and can be added or reordered freely.
  const antes = await projetoDe(pagina);
  // The expected fields are spread over `antes` one level deep, so a case that names `audio` or
  // `marca` replaces the whole object and has to bring its other settings along.
  const { audio, marca } = antes;
  // What the network makes of the film, not what the project would ask for without it.
  assert.equal(await escolha(pagina, 'Volume').inputValue(), '-13');
  // Choosing a codec or a loudness by hand drops the network and writes out the codecs. In the
  // codec case `normalizar` also goes from the stored -15 to -13, the value that the control was
  // showing under 'tiktok', so the loudness stays what the person saw.
  const semRede = { destino: null, codec: 'h264', codecAudio: 'aac320' };
  // This returns a function, so nothing is selected while the table is built; the loop below runs
  // it when its turn comes.
  const escolher = (rotulo: string, valor: string) => () => escolha(pagina, rotulo).selectOption(valor);
  const casos: [acao: () => Promise<unknown>, passo: string, esperado: Partial<Projeto>][] = [
    [escolher('Destino', 'maxima'), 'destino', { destino: null }],
    [escolher('Formato', '1:1'), 'formato', { formato: '1:1', rede: null, _formatoEscolhido: true }],
    [escolher('Resolução', '2k'), 'resolucao', { resolucao: '2k' }],
    [escolher('Quadros', '25'), 'fps', { fps: 25 }],
    [
      escolher('Codec', 'prores_422'),
      'codec',
      { ...semRede, codec: 'prores_422', audio: { ...audio, normalizar: -13 } },
    ],
    [escolher('Volume', '-16'), 'normalizar', { ...semRede, audio: { ...audio, normalizar: -16 } }],
    [escolher('Volume', ''), 'normalizar', { ...semRede, audio: { ...audio, normalizar: null } }],
    [escolher('Voz manda', 'v1'), 'ducking', { audio: { ...audio, ducking: true, duckingTrilha: 'v1' } }],
    [escolher('Posição', 'centro'), 'marca', { marca: { ...marca, posicao: 'centro' } }],
    [() => digitar(pagina, 'FECHA', '1.5'), 'legenda', { fechaEmPreto: 1.5 }],
    [() => digitar(pagina, 'TAMANHO', '0.3'), 'legenda', { marca: { ...marca, tamanho: 0.3 } }],
  ];
  for (const [acao, passo, esperado] of casos) {
    await acao();
    assert.deepEqual(await projetoDe(pagina), { ...antes, ...esperado });
    // A single undo has to bring everything back. Choosing a volume changes `destino`, both codecs
    // and `audio` at once, so if that were stored as two steps the comparison with `antes` would
    // fail.
    await pagina.evaluate(() => window.desfazer());
    assert.equal(await pagina.textContent('#aviso'), `desfeito: ${passo}`);
    assert.deepEqual(await projetoDe(pagina), antes);
  }

  // Name and folder are no edits: they make no step, and undoing an earlier one leaves them.
  await escolha(pagina, 'Quadros').selectOption('60');
  await escolha(pagina, 'Pasta').selectOption({ label: 'Downloads' });
  await entrada(pagina, 'Nome').press('End');
  // Typed behind 'aula', this gives 'aula "2" $&'. Quotes are special in HTML attributes and `$&`
  // in the replacement text of String.replace, so a name that passed through either unprotected
  // would come back changed.
  await pagina.keyboard.type(' "2" $&');
  assert.deepEqual(await passos(pagina), ['fps']);
  await pagina.evaluate(() => window.desfazer());
  // The undo takes the frame rate back from 60, while the name, typed after that step, stays.
  assert.deepEqual(await projetoDe(pagina), { ...antes, nome: 'aula "2" $&' });
  assert.equal(await escolha(pagina, 'Pasta').inputValue(), join(homedir(), 'Downloads'));
});

// The clip is black and the watermark white and centred, so the middle of the finished picture
// tells whether the mark was drawn.
test('codec, watermark, loudness and folder of the tab are in the film, beside an earlier one', async (t) => {
  const caminho = await nosVideos(video({ segundos: 2, imagem: 'color=c=black' }), 'fontes/preto.mp4');
  // The library offers this folder but hasn't opened it.
  const selo = join(homedir(), 'Pictures/selo.png');
  await mkdir(dirname(selo), { recursive: true });
  await copyFile(
    await midia('selo.png', ['-f', 'lavfi', '-i', 'color=c=white:s=32x32', '-frames:v', '1']),
    selo,
  );
  const pagina = await abrirSaida(t, {
    nome: 'aula',
    formato: '1:1',
    resolucao: '1080p',
    fps: 24,
    encaixe: 'cortar',
    nitidez: 0,
    trilhas: [{ clipes: [{ caminho, saida: 1 }] }],
  });
  const pasta = join(homedir(), 'Desktop');
  await escolha(pagina, 'Pasta').selectOption(pasta);
  // A film of this name is already there. ProRes goes into a .mov, so the export has to step aside
  // to 'aula (2).mov' and leave these bytes alone.
  await writeFile(join(pasta, 'aula.mov'), 'anterior');
  await escolha(pagina, 'Codec').selectOption('prores_proxy');
  await escolha(pagina, 'Volume').selectOption('-14');
  await escolha(pagina, 'Posição').selectOption('centro');
  // The path has a space on either side, and the image still has to load from it.
  await entrada(pagina, 'Arquivo').fill(` ${selo} `);
  // The image loads on its own time, so the export waits for it. Until there is one the expression
  // gives undefined, which isn't 32, the width of the picture made above, and the wait goes on.
  await pagina.waitForFunction(() => window.EFEITOS.marcaImg?.naturalWidth === 32);
  await botao(pagina, 'Exportar').last().click();

  // The loudness is measured, so it may miss the target of -14 a little: -13.6 and -14.3 both
  // match, -12.9 and -15.0 don't.
  await esperarTexto(pagina, '#estado', /conferido · -1[34]\.\d LUFS .* aula \(2\)\.mov$/);
  const filme = join(pasta, 'aula (2).mov');
  assert.equal(await readFile(join(pasta, 'aula.mov'), 'utf8'), 'anterior');
  assert.equal(
    (await probe(filme, { campos: 'stream=codec_name', faixas: 'v', como: 'valores' })).trim(),
    'prores',
  );
  // Without a position, crop takes the middle of the picture, here a square of 16 pixels inside
  // the mark. blackframe normally reports only frames that are nearly all black; the amount 0
  // makes it report this one too. Its report comes on stderr, and the picture itself is thrown
  // away by the null output.
  const { stderr } = await rodar([
    '-i',
    filme,
    '-vf',
    'crop=16:16,blackframe=0',
    '-frames:v',
    '1',
    '-f',
    'null',
    '-',
  ]);
  // No pixel in the middle is black, so the white mark covers that whole square.
  assert.match(stderr, /pblack:0 /);
});

test('only the confirmation may replace a film, and only the one that it warned of', async (t) => {
  const pagina = await abrirSaida(t, await comUmClipe('curso', { codec: 'prores_proxy' }));
  const pedidos = await reterPedidos(pagina);
  // Opens the confirmation, notes the file name and whether the warning shows, then confirms. What
  // it returns was read before the click, so it is what the person would have agreed to.
  const confirmar = async (): Promise<unknown[]> => {
    await pagina.click('#topo-exportar');
    await pagina.locator('.exp-linhas').waitFor();
    // isVisible answers at once and doesn't wait, so the wait for the rows above has to come
    // first; otherwise false could just mean that the dialog wasn't there yet.
    const visto = [
      await pagina.locator('.exp-linhas dd').first().innerText(),
      await pagina.isVisible('.exp-aviso'),
    ];
    // The wait for the reply starts together with the click. Started after it, a quick reply could
    // be missed and the test would hang.
    await Promise.all([pagina.waitForResponse('**/api/render'), pagina.click('.dlg-pe .acento')]);
    return visto;
  };
  await mkdir(pastaRenders(), { recursive: true });
  // The same name with another ending. The codec of this project gives a .mov, so this file is in
  // nobody's way and brings no warning.
  await writeFile(join(pastaRenders(), 'curso.mp4'), '');
  assert.deepEqual(await confirmar(), ['curso.mov', false]);
  const anterior = join(pastaRenders(), 'curso.mov');
  // Now the film's own file exists: the dialog warns, and the request names exactly this path in
  // `substituir`.
  await writeFile(anterior, '');
  assert.deepEqual(await confirmar(), ['curso.mov', true]);
  // This button starts the export without the confirmation. The old film is still there, but
  // nobody was warned of it, so `substituir` has to be empty.
  await Promise.all([pagina.waitForResponse('**/api/render'), botao(pagina, 'Todos os formatos').click()]);
  assert.deepEqual(
    pedidos.map(({ substituir, formatos }) => [substituir, formatos]),
    [
      [[], undefined],
      [[anterior], undefined],
      [[], ['9:16', '1:1', '4:5', '16:9']],
    ],
  );
});

/** The quick screen with two files of a second chosen. The caption task runs until the test gives it an end. */
async function abrirRapido(t: TestContext, endereco = '') {
  const arquivos = [await nosVideos(video(), 'um.mp4'), await nosVideos(video(), 'dois.mp4')];
  const pagina = await abrir(t, `modo=estudio${endereco}`);
  // The test and the route share this object. The route reads `tarefa` afresh for each question
  // about the task, so assigning another value to `legenda.tarefa` is what ends it.
  const legenda = { pedidos: [] as unknown[], tarefa: { estado: 'rodando', log: '' } as object };
  await pagina.route('**/api/legenda', (rota) => {
    legenda.pedidos.push(rota.request().postDataJSON());
    return rota.fulfill({ json: { id: 'fala' } });
  });
  await pagina.route('**/api/tarefa?id=fala', (rota) => rota.fulfill({ json: legenda.tarefa }));
  await pagina.click('#modos [data-modo="rapido"]');
  assert.equal(await pagina.isEnabled('#r-exportar'), false);
  // The takes are clicked one by one, and this order is the one that the tests expect of the clips
  // and the caption requests.
  for (const arquivo of arquivos) await pagina.click(`#r-grade [data-id="${arquivo}"]`);
  return { pagina, arquivos, legenda };
}

test('one click makes a captioned vertical film, and leaves the saved project as it was', async (t) => {
  const saida = { formato: '1:1', resolucao: '1080p', codec: 'h264', fps: 24 };
  // The saved project differs from the marked recipe in its shape and has a network. If either
  // leaked into the quick film, the size or the loudness checked below would be wrong.
  await gravarDeFora('salvo', { ...saida, destino: 'youtube' });
  const salvo = await readFile(arquivoDe('salvo'), 'utf8');
  const { pagina, arquivos, legenda } = await abrirRapido(t, '&projeto=salvo');
  // As it opens, with the recipe that is marked.
  // At its usual size it would reach down into the captions.
  const gancho = 'Olhe isto antes de gravar '.repeat(6).trim();
  // Title and name are typed with spaces around them; the text in the film and the file
  // 'curto.mp4' are expected without them.
  await pagina.fill('#r-gancho', ` ${gancho} `);
  await pagina.fill('#r-nome', ' curto ');
  // Either button exports the film of this screen.
  await pagina.click('#topo-exportar');
  await esperar('the captions to be asked for', () => legenda.pedidos.length > 0);
  assert.equal(await pagina.isEnabled('#r-exportar'), false);
  // The wait is set up before the caption task ends and awaited after it. The other way round, the
  // request could be gone before anybody listened.
  const pedido = pagina.waitForRequest('**/api/render');
  // Both takes get their answer from this one task, so 'bom' is expected twice, once for each
  // file.
  legenda.tarefa = { estado: 'pronto', textos: [{ texto: 'bom', inicio: 0.26, fim: 0.66 }] };
  const projeto: Projeto = (await pedido).postDataJSON().projeto;
  const { trilhas, audio, destino } = projeto;
  await pagina.locator('#r-exportar:enabled').waitFor();

  // There is one request for each take, in the order chosen, and each names all the takes of the
  // film in `filme`.
  const comum = { filme: arquivos, idioma: 'auto', modo: 'dinamica', palavras: 1, modelo: 'auto' };
  assert.deepEqual(
    legenda.pedidos,
    arquivos.map((caminho) => ({ caminho, ...comum })),
  );
  assert.deepEqual(
    trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho)),
    arquivos,
  );
  assert.deepEqual(
    trilhas.flatMap(({ textos }) => textos.map(({ texto, posicao }) => `${texto}: ${posicao}`)),
    [`${gancho}: topo`, 'bom: centro', 'bom: centro'],
  );
  // The title is 155 characters long, so it has to be fitted to leave room for the captions. The
  // engine's own check, run on the project that was sent, has to find no two texts in each other's
  // way.
  assert.equal(await textosSobrepostos(projeto), null);
  // YouTube plays at -14.
  assert.deepEqual([audio.normalizar, destino], [-13, null]);
  // Making the film is one undo step, and the captions of each take are another.
  assert.deepEqual(await passos(pagina), ['receita', 'legenda automática', 'legenda automática']);
  await esperarTexto(pagina, '#estado', 'Pronto ·');
  const imagem = await probe(join(pastaRenders(), 'curto.mp4'), {
    campos: 'stream=width,height',
    faixas: 'v',
    como: 'valores',
  });
  assert.equal(imagem.trim(), '1080,1920');
  // The quick film belongs to no file yet, so it has nothing to write over; the saved project must
  // still be the same text to the letter.
  assert.equal(await pagina.evaluate(() => window.APP.arquivoProjeto), '');
  assert.equal(await readFile(arquivoDe('salvo'), 'utf8'), salvo);
});

test('the quick export follows failed captions, but not into another project', async (t) => {
  const { pagina, legenda } = await abrirRapido(t);
  const pedidos = await reterPedidos(pagina);
  await pagina.selectOption('#r-legenda', 'bloco');
  await pagina.click('#r-exportar');
  await esperar('the captions to be asked for', () => legenda.pedidos.length > 0);
  // Another project takes the screen while the export is waiting for its captions. When the task
  // then ends, the export has to stop instead of sending this one.
  await porProjeto(pagina, {
    trilhas: [{ tipo: 'texto', textos: [{ texto: 'antiga', inicio: 0, fim: 1 }] }],
  });
  legenda.tarefa = { estado: 'falhou', log: 'sem modelo' };
  await esperarTexto(pagina, '#aviso', 'nada foi exportado');

  // The task still fails, but this time nobody changes the project, so the film goes out without
  // captions. It holds the two takes and an empty text track, and 'antiga' is gone.
  await pagina.click('#r-exportar');
  await esperarTexto(pagina, '#aviso', 'retido');
  const { trilhas } = await projetoDe(pagina);
  assert.deepEqual(
    trilhas.map(({ tipo, clipes, textos }) => [tipo, clipes.length, textos.length]),
    [
      ['video', 2, 0],
      ['texto', 0, 0],
    ],
  );
  // The first click never got as far as a render request.
  assert.equal(pedidos.length, 1);
});

test('captions that fail for one take are told, and come with the next export; deleted ones stay away', async (t) => {
  const { pagina, arquivos, legenda } = await abrirRapido(t);
  legenda.tarefa = { estado: 'pronto', textos: [{ texto: 'bom', inicio: 0.3, fim: 0.6 }] };
  // Playwright asks the newest matching route first, and `times: 1` uses this one up. So the
  // request for um.mp4 fails and the next ones reach the route of abrirRapido again.
  await pagina.route('**/api/legenda', (rota) => rota.fulfill({ json: { erro: 'sem memória' } }), {
    times: 1,
  });
  const saidas: unknown[] = [];
  await pagina.route('**/api/render', async (rota) => {
    // Each export notes which files its captions were heard in, and what the toast said at that
    // moment.
    const { trilhas }: Projeto = rota.request().postDataJSON().projeto;
    const ouvidas = trilhas.flatMap(({ textos }) => textos.map(({ _ouvidaEm }) => _ouvidaEm));
    saidas.push([ouvidas, await pagina.textContent('#aviso')]);
    return rota.fulfill({ json: { erro: 'retido' } });
  });
  for (const vez of [1, 2, 3]) {
    // Before the third export the person deletes the captions in an ordinary edit. They must not
    // be asked for again.
    if (vez === 3)
      await pagina.evaluate(() =>
        window.mudar('apagar', () => {
          for (const trilha of window.APP.projeto.trilhas) trilha.textos = [];
        }),
      );
    await pagina.click('#r-exportar:enabled');
    await esperar('the film', () => saidas.length === vez);
    // The next round starts from this toast. The third one relies on it: nothing new is captioned
    // there, so 'retido' is still showing when its request goes out.
    await esperarTexto(pagina, '#aviso', 'retido');
  }
  // First only the second take has its caption and the toast names the one that failed. Then the
  // missing one is added, one card, and both are there. After the deletion there are none.
  assert.deepEqual(saidas, [
    [[arquivos[1]], 'falhou: Legenda automática · um.mp4×'],
    [arquivos, '1 cartelas de legenda'],
    [[], 'retido×'],
  ]);
});

test('the quick screen exports the film that it has made as that one stands now, and a new film begins anew', async (t) => {
  const { pagina, arquivos } = await abrirRapido(t);
  const pedidos = await reterPedidos(pagina);
  // Exports with the given button and sums up the project that was sent, as in 'praia · 9:16 ·
  // grão 0 · Praia do Rosa'. It waits until the button is enabled again, so the next export can't
  // run into this one.
  const exportar = async (botao = pagina.locator('#r-exportar')): Promise<string> => {
    await Promise.all([pagina.waitForResponse('**/api/render'), botao.click()]);
    await pagina.locator('#r-exportar:enabled').waitFor();
    const { nome, formato, grao, trilhas } = pedidos.at(-1)!.projeto as Projeto;
    const titulos = trilhas.flatMap(({ textos }) => textos.map(({ texto }) => texto));
    return [nome, formato, `grão ${grao}`, titulos.join(' e ')].join(' · ');
  };
  // Stands for corrections made by hand. The grain is the marker in what follows: 0.5 means that
  // the film was kept with its corrections, 0 that it was made anew from the recipe.
  const corrigir = (texto: string) =>
    pagina.evaluate((certo) => {
      window.mudar('texto', () => {
        window.APP.projeto.trilhas.flatMap(({ textos }) => textos)[0]!.texto = certo;
        window.APP.projeto.grao = 0.5;
      });
    }, texto);
  // The page gets a copy, so it can't recognise the film by the identity of the object.
  const reabrir = () =>
    pagina.evaluate(() =>
      window.trocarProjeto(JSON.parse(JSON.stringify(window.APP.projeto)), { motivo: 'abrir' }),
    );
  const campos = () =>
    pagina.evaluate(() => [
      window.APP.escolhidos.length,
      ...['gancho', 'nome', 'formato'].map(
        (um) => document.querySelector<HTMLInputElement>(`#r-${um}`)!.value,
      ),
    ]);
  // Without captions no task has to be waited for, and the titles are the only texts in the film.
  await pagina.selectOption('#r-legenda', '');
  await pagina.fill('#r-gancho', 'Praia do Rosa');
  await pagina.fill('#r-nome', 'praia');
  assert.equal(await exportar(), 'praia · 9:16 · grão 0 · Praia do Rosa');

  await corrigir('Praia da Rosa');
  assert.equal(await exportar(), 'praia · 9:16 · grão 0.5 · Praia da Rosa');
  await pagina.selectOption('#r-formato', '1:1');
  assert.equal(await exportar(), 'praia · 1:1 · grão 0.5 · Praia da Rosa');
  // Also after the film was opened again.
  await reabrir();
  // The field brings back what was typed there, 'Praia do Rosa', and not the corrected title that
  // the film shows. That difference alone must not cause a new film.
  assert.deepEqual(await campos(), [2, 'Praia do Rosa', 'praia', '1:1']);
  assert.equal(await exportar(), 'praia · 1:1 · grão 0.5 · Praia da Rosa');

  // Its title was written anew: another one needs another film, which would have none of the corrections.
  await pagina.fill('#r-gancho', 'Rosa');
  // The new title can't go into the film without losing a correction, so this click sends nothing
  // and asks first. The accented button exports the film as it is, and the old title stays.
  await pagina.click('#r-exportar');
  assert.equal(await exportar(pagina.locator('#dialogo .acento')), 'praia · 1:1 · grão 0.5 · Praia da Rosa');
  await pagina.fill('#r-gancho', 'Rosa');
  await pagina.click('#r-exportar');
  // A locator looks for its element when it is used, so this one can be made once and serve again
  // for the later dialogs.
  const refazer = pagina.getByRole('button', { name: 'Fazer um novo' });
  assert.equal(await exportar(refazer), 'praia · 1:1 · grão 0 · Rosa');
  // So does a take that was recorded anew over the same file.
  await copyFile(await video({ segundos: 3 }), arquivos[0]!);
  // The fields and the path are the same as before; only the contents of the file changed. The out
  // point of 3 seconds, checked below, shows that the new take was measured again.
  assert.equal(await exportar(), 'praia · 1:1 · grão 0 · Rosa');
  const [tomada] = (pedidos.at(-1)!.projeto as Projeto).trilhas.flatMap(({ clipes }) => clipes);
  assert.equal(tomada!.saida, 3);

  // A title that nobody has written anew takes another price, wherever it stands, and the corrections stay.
  await pagina.evaluate(() =>
    window.mudar('colar', () => {
      const { textos } = window.APP.projeto.trilhas.find(({ tipo }) => tipo === 'texto')!;
      // A second copy of the title, as if pasted further on. Both have to take the new text, so
      // every result below shows the price twice.
      textos.push({ ...textos[0]!, inicio: 2.8, fim: 3.8 });
      window.APP.projeto.grao = 0.5;
    }),
  );
  for (const preco of ['R$ 250', 'R$ 280', 'R$ 300']) {
    // The last price comes after reopening, so the film's link to its title has to outlive that
    // too.
    if (preco === 'R$ 300') await reabrir();
    await pagina.fill('#r-gancho', preco);
    assert.equal(await exportar(), `praia · 1:1 · grão 0.5 · ${preco} e ${preco}`);
  }
  // What can't be changed in the film still needs another one, and so does a price that a voice reads out.
  for (const gancho of ['', 'R$ 320']) {
    // An empty title comes first. The loop then marks the texts as narrated, and that is why 'R$
    // 320' needs another film although the earlier prices didn't.
    await pagina.fill('#r-gancho', gancho);
    await pagina.click('#r-exportar');
    await refazer.waitFor();
    // Leaves the question unanswered, so nothing is exported and the film stays as it is for the
    // next round.
    await pagina.keyboard.press('Escape');
    await pagina.evaluate(() => {
      // Set without window.mudar, so it is no undo step, and the undo after the loop still meets
      // the last change of price.
      for (const { textos } of window.APP.projeto.trilhas) for (const um of textos) um._narrada = 'voz';
    });
  }
  await pagina.evaluate(() => window.desfazer());
  // The fields follow the undo: the title goes back from 'R$ 300' to 'R$ 280', and the refused 'R$
  // 320' doesn't stay in it.
  assert.deepEqual(await campos(), [2, 'R$ 280', 'praia', '1:1']);

  // A look at a recipe is no edit of the film that is open.
  await porProjeto(pagina, { formato: '16:9', trilhas: [{ clipes: [{ caminho: arquivos[0], saida: 1 }] }] });
  await pagina.click('#r-receitas [data-id=cinema]');
  assert.equal((await projetoDe(pagina)).formato, '16:9');

  await pagina.evaluate(() => window.QINICIO.abrir('novo'));
  await pagina.getByRole('radio', { name: 'YouTube' }).click();
  await pagina.fill('#ini-nome', 'Bolo');
  await pagina.press('#ini-nome', 'Enter');
  await pagina.click('#modos [data-modo="rapido"]');
  // Nothing of the earlier film is left. The format comes from the network chosen at the start;
  // the name field is empty, yet the film is still exported as 'Bolo'.
  assert.deepEqual(await campos(), [0, '', '', '16:9']);
  await pagina.selectOption('#r-legenda', '');
  await pagina.click(`#r-grade [data-id="${arquivos[1]}"]`);
  assert.equal(await exportar(), 'Bolo · 16:9 · grão 0 · ');
  assert.equal(pedidos.at(-1)!.destino, 'youtube');
  // Made anew for its title, it is the same film.
  await pagina.fill('#r-gancho', 'Bolo de fubá');
  // A title was added to a film that had none, so it is made anew. The name and the network have
  // to come along, though neither is in the fields.
  assert.equal(await exportar(), 'Bolo · 16:9 · grão 0 · Bolo de fubá');
  assert.equal(pedidos.at(-1)!.destino, 'youtube');
});
