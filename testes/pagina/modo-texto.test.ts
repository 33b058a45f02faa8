// Editing by the transcript, with real pointer and keyboard input, from the first word to the exported film.

import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { duracaoNaTimeline } from '../../comum/projeto.ts';
import { transcrever } from '../../motor/lib/fala/transcricao.ts';
import { probe } from '../../motor/lib/programas/ff.ts';
import { PRAZO_LONGO } from '../esperar.ts';
import { foto, midia, video } from '../midia.ts';
import { dizer } from '../palavras.ts';
import { type Dito, deixarOuvido, fingirModelo, fingirWhisper, somDeFala } from '../whisper.ts';
import { abrirPagina, nosVideos, porProjeto } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

/**
 * Start and end are milliseconds of the file. The words follow one another without a gap from 200
 * to 2700, so striking one takes out just its own span: 0.4 s for "tipo,", 0.6 s for "quer" and
 * "dizer" together. The tags in the fourth word are there to be shown as plain text.
 */
const DITOS: Dito[] = [
  [' Bom', 200, 500],
  [' dia,', 500, 800],
  [' tipo,', 800, 1200],
  [' <b>hoje</b>', 1200, 1600],
  [' quer', 1600, 1900],
  [' dizer', 1900, 2200],
  [' amanhã', 2200, 2700],
];

/**
 * The same words in the form the page gets from the engine, trimmed and in seconds: [' tipo,',
 * 800, 1200] becomes "tipo," from 0.8 to 1.2.
 */
const PALAVRAS = DITOS.map(([texto, de, ate]) => ({ texto: texto.trim(), de: de / 1000, ate: ate / 1000 }));

const amostra = (nome: string) =>
  nosVideos(video({ segundos: 3, largura: 160, altura: 90, imagem: 'color=c=teal' }), nome);
const palavra = (pagina: Page, i: number) => pagina.locator(`.palavra[data-i="${i}"]`);
/**
 * Reads what is on the page at that moment, without waiting, so the step before it must already
 * have taken effect.
 */
const riscadas = (pagina: Page) => pagina.locator('.palavra.riscada').allTextContents();
/**
 * Four figures in this order: the length now, what would be left, what would go, and the number of
 * clips after the cut.
 */
const conta = (pagina: Page) => pagina.locator('.conta-corte dd').allTextContents();
/**
 * Yields a copy carried over from the browser. Changing it here leaves the project alone, so edits
 * have to run inside `pagina.evaluate`.
 */
const clipes = (pagina: Page) => pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes);

test('a talk is transcribed, struck, cut and exported, and one undo brings it back', async (t) => {
  const [caminho, moldura, pagina] = await Promise.all([
    amostra('aula.mp4'),
    amostra('moldura.mp4'),
    abrirPagina(t, { endereco: 'modo=texto' }),
  ]);
  pagina.setDefaultTimeout(PRAZO_LONGO);
  // Answered here, so that the request made by "Mostrar na pasta" never reaches the engine. The
  // test only needs its address, which holds the path of the film.
  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  await pagina.getByRole('button', { name: 'Escolher um vídeo' }).waitFor();
  await porProjeto(pagina, {
    formato: '1:1',
    resolucao: '1080p',
    codec: 'h264',
    fps: 24,
    trilhas: [
      { id: 'v', clipes: [{ caminho, saida: 3 }] },
      // What lies over all of the film ends with it.
      { id: 'v2', clipes: [{ caminho: moldura, congelar: 3 }] },
    ],
  });
  await esperarTexto(pagina, '#tx-fala', 'ainda não foi transcrito');
  await pagina.click('#tx-restaurar');
  await esperarTexto(pagina, '#aviso', 'transcreva primeiro');
  // Without a speech model, and without a word of commands and paths.
  await pagina.click('#tx-transcrever');
  await esperarTexto(pagina, '#aviso.erro', /^Para legendar, baixe a "Legenda rápida" em Configurações/);

  // The speech is heard here, by the stand-in; the engine finds it among the kept readings.
  const modelo = fingirModelo();
  // The reading is made in the test's own process and kept. With the model deleted afterwards, the
  // page can get its seven words only from what was kept, which "(do cache)" confirms.
  fingirWhisper({ segmentos: [DITOS] });
  await transcrever(caminho);
  rmSync(modelo);
  await pagina.click('#tx-transcrever');
  await esperarTexto(pagina, '#estado', '7 palavras (do cache) · 90% de confiança');
  // Had the word been inserted as markup, its text would be just "hoje".
  assert.equal(await palavra(pagina, 3).textContent(), '<b>hoje</b>');

  // Neither the search field nor the selected clip gets the Delete that follows a drag over words.
  await pagina.evaluate(() => window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 }));
  // The search runs across the space between words: "quer di" is one find, yet it marks both words
  // it touches. Filling the field also leaves the focus in it, which sets up the Delete below.
  await pagina.fill('#tx-busca', 'quer di');
  await esperarTexto(pagina, '#tx-achados', '1');
  assert.deepEqual(await pagina.locator('.achada').allTextContents(), ['quer', 'dizer']);
  // Dragged backwards, from "dizer" to "<b>hoje</b>". The playhead goes to the word where the drag
  // began, at 1.9 s, and Delete strikes all three. The double click then takes "<b>hoje</b>" back,
  // and the hesitations button adds "tipo,".
  await palavra(pagina, 5).dragTo(palavra(pagina, 3));
  assert.equal(await pagina.evaluate(() => window.QTL.cursor()), 1.9);
  await pagina.keyboard.press('Delete');
  await palavra(pagina, 3).dblclick();
  await pagina.click('#tx-hesitacoes');
  assert.deepEqual(await riscadas(pagina), ['tipo,', 'quer', 'dizer']);
  // Struck are 0.8 to 1.2 and 1.6 to 2.2, together 1.0 s. That leaves 0 to 0.8, 1.2 to 1.6 and 2.2
  // to 3: three pieces of 2.0 s.
  assert.equal(await pagina.innerText('#tx-resumo'), '4/7 palavras · 3 trechos · 2.0s de 3.0s');
  assert.deepEqual(await conta(pagina), ['3.0s', '2.0s', '1.0s', '3 clipes']);

  // Whoever exports now has them in the film, but for what is trimmed off.
  const avisos = async (exportar = pagina.locator('#topo-exportar')) => {
    await exportar.click();
    await pagina.locator('.exp-linhas').waitFor();
    return pagina.locator('.exp-aviso', { hasText: 'palavras riscadas' });
  };
  const frase =
    '⚠ as palavras riscadas continuam no filme, por {s} s — para tirá-las: Texto ▸ Aplicar ao corte';
  // All of the struck 1.0 s is still in the clip. Once the clip is trimmed to end at 1.5, "quer"
  // and "dizer" lie beyond it and only the 0.4 s of "tipo," counts.
  await (await avisos()).getByText(frase.replace('{s}', '1,0'), { exact: true }).waitFor();
  await pagina.evaluate(() => {
    window.fecharDialogo();
    window.mudar('aparar', () => {
      window.APP.projeto.trilhas[0]!.clipes[0]!.saida = 1.5;
    });
  });
  // The tab's button, which otherwise exports at once, asks as well.
  await pagina.click('#modos [data-modo=estudio]');
  await pagina.click('#abas-dir [data-aba=saida]');
  const daAba = pagina.locator('#inspetor').getByRole('button', { name: 'Exportar', exact: true });
  await (await avisos(daAba.last())).getByText(frase.replace('{s}', '0,4'), { exact: true }).waitFor();
  // Undoes the trim, so that the cut below works on the whole three seconds again.
  await pagina.evaluate(() => {
    window.fecharDialogo();
    window.desfazer();
  });
  await pagina.click('#modos [data-modo=texto]');

  await pagina.click('#tx-aplicar');
  // The transcript still holds what the film has lost.
  await esperarTexto(pagina, '#tx-resumo', '4/4 palavras · 3 trechos · 2.0s de 2.0s');
  const fora = (): Promise<string[]> => pagina.locator('.palavra.fora').allTextContents();
  assert.deepEqual(await fora(), ['tipo,', 'quer', 'dizer']);
  // What was moved to another track is no loss.
  await pagina.evaluate(() => {
    // `splice` takes the last piece off the first track while the new track is being built, so the
    // piece is moved and not doubled. The words it plays must not join the lost ones.
    window.mudar('mover', () => {
      const { trilhas } = window.APP.projeto;
      const [primeira] = trilhas;
      trilhas.push({ ...primeira!, id: 'acima', clipes: primeira!.clipes.splice(-1) });
    });
  });
  assert.deepEqual(await fora(), ['tipo,', 'quer', 'dizer']);
  // With the piece back on its track, the film is the three pieces in a row, which the length
  // checked below relies on.
  await pagina.evaluate(() => window.desfazer());
  assert.equal(await (await avisos()).count(), 0);
  // The dialog is still open from the call to `avisos` just above.
  await pagina.locator('.dlg-pe').getByText('Renderizar').click();
  // The status line names the film only until its check has ended, which may open a dialog over the button.
  const [mostrado] = await Promise.all([
    pagina.waitForRequest('**/api/revelar?*'),
    pagina.getByText('Mostrar na pasta').dispatchEvent('click'),
  ]);
  const filme = new URL(mostrado.url()).searchParams.get('f')!;
  const duracao = await probe(filme, { campos: 'format=duration', como: 'valores' });
  // 0.06 s allows for little more than one frame, which lasts about 0.042 s at 24 fps.
  assert.ok(Math.abs(Number(duracao) - 2) < 0.06, duracao);

  // A single undo has to bring back both the uncut clip and its strikes.
  await pagina.evaluate(() => {
    window.fecharDialogo();
    window.desfazer();
  });
  assert.deepEqual(
    (await clipes(pagina)).map(({ entrada, saida }) => [entrada, saida]),
    [[0, 3]],
  );
  assert.deepEqual(await riscadas(pagina), ['tipo,', 'quer', 'dizer']);
});

test('a ramped clip is captioned and cut without gap or overlap, unless its track is locked', async (t) => {
  const [caminho, pagina] = await Promise.all([
    amostra('rampa.mp4'),
    abrirPagina(t, { endereco: 'modo=texto' }),
  ]);
  await pagina.route('**/api/transcricao?*', (rota) =>
    rota.fulfill({ json: { palavras: PALAVRAS, idioma: 'pt' } }),
  );
  // Twice as fast for the file's first second, then half as fast: 4.5 s in all.
  const rampa = {
    caminho,
    saida: 3,
    envelopeVelocidade: '0:2,1:2,1.001:0.5',
    textoCortado: [1, 1, 0, 1, 0, 0, 1],
  };
  // The same file again, played at normal speed up to its first second, so "tipo," (0.8 to 1.2) is
  // broken off by the clip's end.
  const seguinte = { caminho, inicio: 4.5, saida: 1 };
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', trancada: true, clipes: [rampa, seguinte] },
      { id: 'a', tipo: 'audio', clipes: [seguinte] },
    ],
  });
  // On a locked track neither the cut nor a strike by double click may leave a step in the
  // history.
  await pagina.click('#tx-aplicar');
  await esperarTexto(pagina, '#aviso', 'trilha trancada');
  await palavra(pagina, 0).dblclick();
  assert.equal(await pagina.evaluate(() => window.APP.desfazer.length), 0);

  // Set directly and not through `mudar`, so unlocking adds no step to undo.
  await pagina.evaluate(() => {
    window.APP.projeto.trilhas[0]!.trancada = false;
  });
  await pagina.click('#tx-legenda');
  await esperarTexto(pagina, '#aviso', 'legendas criadas a partir da fala');
  const cartelas = () =>
    pagina.evaluate(() =>
      window.APP.projeto.trilhas.flatMap(({ textos }) =>
        textos.map(({ texto, inicio, fim }) => [texto, inicio, fim]),
      ),
    );
  // File time passes through the ramp: "Bom" at 0.2 is heard at 0.1, and "amanhã" at 2.2 is heard
  // at 0.5 + 1.2 × 2 = 2.9. Each caption stays until the next begins, so the second lasts up to
  // 4.5 + 0.2 = 4.7, where the following clip says "Bom". The struck words are left out.
  const esperadas = [
    ['Bom dia, <b>hoje</b>', 0.1, 2.9],
    ['amanhã', 2.9, 4.7],
    ['Bom dia,', 4.7, 5.3],
  ];
  assert.deepEqual(await cartelas(), esperadas);

  // Made again, they replace the first ones, in one step.
  await pagina.evaluate(() =>
    window.mudar('corrigir', () => {
      const [primeira] = window.APP.projeto.trilhas.flatMap(({ textos }) => textos);
      Object.assign(primeira!, {
        texto: 'BOM',
        inicio: 0.1,
        fim: 0.4,
        palavras: primeira!.palavras!.slice(0, 1),
      });
    }),
  );
  const antes = await cartelas();
  await pagina.click('#tx-legenda');
  // The notice may still be there from the first time, so the history is watched instead:
  // "corrigir" is on top until the new captions have been made.
  await pagina.waitForFunction(() => window.APP.desfazer.at(-1)?.rotulo === 'legenda da fala');
  assert.deepEqual(await cartelas(), esperadas);
  await pagina.evaluate(() => window.desfazer());
  assert.deepEqual(await cartelas(), antes);

  // From the ramped clip go 0.4 to 0.9 and 1.7 to 2.9, from the next one its last 0.2 s, where
  // "tipo," begins: 0.5 + 1.2 + 0.2 = 1.9.
  assert.deepEqual(await conta(pagina), ['5.5s', '3.6s', '1.9s', '4 clipes']);
  await pagina.click('#tx-aplicar');
  const depois = await clipes(pagina);
  // The ramped clip leaves pieces of 0.4, 0.8 and 1.6 s, each starting where the one before ends;
  // the next clip follows at 2.8.
  const inicios = [0, 0.4, 1.2, 2.8];
  assert.equal(depois.length, inicios.length);
  for (const [i, clipe] of depois.entries()) {
    assert.ok(Math.abs(clipe.inicio - inicios[i]!) < 0.005, `clip ${i} starts at ${clipe.inicio}`);
    const fim = clipe.inicio + duracaoNaTimeline(clipe);
    // The last clip has no successor and is compared with its own end.
    assert.ok(Math.abs((depois[i + 1]?.inicio ?? fim) - fim) < 0.005, `clip ${i} ends at ${fim}`);
  }
  // The clip on the audio track started together with the second clip, at 4.5, and must move with
  // it to stay in step.
  assert.equal(
    await pagina.evaluate(() => window.APP.projeto.trilhas[1]!.clipes[0]!.inicio),
    depois[3]!.inicio,
  );
});

test('strikes go from every piece of a talk and every take at once, and outlast a new transcription', async (t) => {
  const [caminho, outra, pagina] = await Promise.all([
    amostra('em pedaços.mp4'),
    amostra('outra tomada.mp4'),
    abrirPagina(t, { endereco: 'modo=texto' }),
  ]);
  // Since the words were struck, the vocabulary has made one word of two.
  const antes = PALAVRAS.flatMap((dita, i) => (i === 3 ? [dita, { ...dita, de: dita.ate }] : [dita]));
  // A request with `quantas=8` gets the older reading of eight words, in which the eight flags of
  // the other take still fit: the last three stand for "quer", "dizer" and "amanhã". Any other
  // request gets the seven words.
  await pagina.route('**/api/transcricao?*', (rota) =>
    rota.fulfill({ json: { palavras: rota.request().url().includes('quantas=8') ? antes : PALAVRAS } }),
  );
  const [primeiro, segundo] = [
    { caminho, saida: 1 },
    { caminho, inicio: 1, entrada: 1.2, saida: 3 },
  ];
  // Earlier versions kept a flag for each word.
  const tomada = { caminho: outra, inicio: 2.8, saida: 3, textoCortado: [1, 1, 1, 1, 1, 0, 0, 0] };
  await porProjeto(pagina, { trilhas: [{ id: 'v', clipes: [primeiro, segundo, tomada] }] });
  const riscadasPorClipe = () => pagina.locator('#tx-clipes .riscadas').allTextContents();
  await esperarTexto(pagina, '#tx-clipes', '3 riscadas');

  // The chosen clip doesn't play these words: the second one does, and what neither plays is nearest to the cut.
  const agulhaEm = async (i: number): Promise<number> => {
    await palavra(pagina, i).click();
    return pagina.evaluate(() => window.QTL.cursor());
  };
  // "quer" starts at 1.6 in the file. The second clip plays from 1.2 and lies at 1, so the
  // playhead goes to 1 + 0.4 = 1.4.
  assert.deepEqual([await agulhaEm(1), await agulhaEm(4)], [0.5, 1.4]);
  await palavra(pagina, 4).dblclick();
  await palavra(pagina, 1).dblclick();
  assert.deepEqual(await riscadasPorClipe(), [' · 1 riscadas', ' · 1 riscadas', ' · 3 riscadas']);

  // Every word comes 0.2 s later than before. By overlap alone, the old span of "dia,", 0.5 to
  // 0.8, would fit the new "Bom" (0.4 to 0.7) better than the new "dia,", yet the strike must stay
  // on "dia,".
  const depois = PALAVRAS.map((dita) => ({ ...dita, de: dita.de + 0.2, ate: dita.ate + 0.2 }));
  await pagina.route('**/api/transcricao', (rota) => rota.fulfill({ json: { id: 'fala' } }));
  await pagina.route('**/api/tarefa?id=fala', (rota) =>
    rota.fulfill({ json: { estado: 'pronto', palavras: depois, confianca: { media: null }, trocas: [] } }),
  );
  await pagina.click('#tx-transcrever');
  await esperarTexto(pagina, '#estado', '7 palavras');
  assert.deepEqual(await riscadas(pagina), ['dia,', 'quer']);

  // The first two clips are cut by the new times, "dia," at 0.7 to 1 and "quer" at 1.8 to 2.1. The
  // other take keeps its own reading and ends at 1.6, where its struck words begin; the rest after
  // the last word goes too.
  await pagina.click('#tx-aplicar');
  assert.deepEqual(
    (await clipes(pagina)).map(({ inicio, entrada, saida }) => [inicio, entrada, saida]),
    [
      [0, 0, 0.7],
      [0.7, 1.2, 1.8],
      [1.3, 2.1, 3],
      [2.2, 0, 1.6],
    ],
  );
  await pagina.evaluate(() => window.desfazer());
  assert.equal((await clipes(pagina)).length, 3);
});

test('a failed transcription is told, and a late one goes to its file, far down a long list of clips', async (t) => {
  const [primeiro, ultimo, pagina] = await Promise.all([
    amostra('primeiro.mp4'),
    amostra('ultimo.mp4'),
    abrirPagina(t, { endereco: 'modo=texto' }),
  ]);
  await pagina.route('**/api/transcricao?*', (rota) => rota.fulfill({ json: { vazio: true } }));
  const emFila = Array.from({ length: 150 }, (_, i) => ({
    caminho: i < 149 ? primeiro : ultimo,
    inicio: i,
    saida: 1,
  }));
  await porProjeto(pagina, { trilhas: [{ id: 'v', clipes: emFila }] });
  // The route reads this variable at each request, so assigning it anew changes what the page
  // hears the next time it asks about the task.
  let tarefa: object;
  await pagina.route('**/api/transcricao', (rota) => rota.fulfill({ json: { id: 'fala' } }));
  await pagina.route('**/api/tarefa?id=fala', (rota) => rota.fulfill({ json: tarefa }));
  const danificado = 'o arquivo do modelo "base" (/m.bin) existe mas não carrega — apague-o: rm "/m.bin"';
  // An ordinary log is shown as it is, while the one about a damaged model is turned into a
  // message of the page's own.
  for (const [log, dito] of [
    ['sem memória', 'sem memória'],
    [danificado, 'O modelo de fala não carrega'],
  ]) {
    tarefa = { estado: 'falhou', log };
    await pagina.click('#tx-transcrever');
    await esperarTexto(pagina, '#estado.erro', dito!);
  }
  tarefa = { estado: 'pronto', palavras: [], confianca: { media: null }, trocas: [] };
  await pagina.click('#tx-transcrever');
  await esperarTexto(pagina, '#tx-fala', 'Não ouvi fala neste clipe');
  assert.equal(await pagina.textContent('#tx-resumo'), '');

  // The task has to be still running while the other clip is chosen. Only once that choice shows
  // does it finish, so the words arrive with a different file open.
  tarefa = { estado: 'rodando', log: '' };
  await pagina.click('#tx-transcrever');
  await pagina.locator('.tx-lote').last().scrollIntoViewIfNeeded();
  await pagina.locator('#tx-clipes .item', { hasText: 'ultimo.mp4' }).click();
  await esperarTexto(pagina, '#tx-clipes .sel', 'ultimo.mp4');
  tarefa = { estado: 'pronto', palavras: PALAVRAS, confianca: { media: null }, trocas: [] };
  // The status reports the result, but the open clip stays without a transcript; the words turn up
  // under the first file.
  await esperarTexto(pagina, '#estado', '7 palavras');
  await esperarTexto(pagina, '#tx-fala', 'ainda não foi transcrito');
  await pagina.locator('#tx-clipes .item').first().click();
  await esperarTexto(pagina, '#tx-fala', 'Bom dia');
});

test('of two people with a microphone each, one is captioned without what the other says', async (t) => {
  const [ana, rui] = await Promise.all([
    nosVideos(somDeFala(7, [0.5, 1.5], [2.5, 3.5, 0.1], [4.5, 5.5]), 'ana.wav'),
    nosVideos(somDeFala(7, [0.5, 1.5, 0.1], [2.5, 3.5], [4.5, 5.5, 0.1]), 'rui.wav'),
  ]);
  // Sentences start at 0.5, 2.5 and 4.5, matching the spans of sound above and the clips below.
  const ouvir = (...falas: string[]) => falas.flatMap((fala, i) => dizer(fala, 0.5 + 2 * i));
  // For the same moment the two recordings hold different words, such as "tem leis." and "cem
  // reais.", so looking for equal text wouldn't reveal the repeated speech.
  await deixarOuvido(ana, ouvir('e quanto', 'tem leis.', 'que caro'));
  await deixarOuvido(rui, ouvir('em canto', 'cem reais.', 'ah claro'));
  const pagina = await abrirPagina(t, { endereco: 'modo=texto' });
  const trilhas = [ana, rui].map((caminho, i) => ({
    id: `a${i}`,
    tipo: 'audio',
    // The pauses were cut out.
    clipes: [0.5, 2.5, 4.5].map((entrada, n) => ({
      caminho,
      inicio: n,
      entrada,
      saida: entrada + 1,
      grupo: `g${n}`,
    })),
  }));
  await porProjeto(pagina, { trilhas });
  await pagina.click('#tx-legenda');
  await esperarTexto(pagina, '#aviso', 'legendas criadas a partir da fala');
  const cartelas = await pagina.evaluate(() =>
    window.APP.projeto.trilhas.flatMap(({ textos }) => textos.map(({ texto }) => texto)),
  );
  // The middle sentence belongs to the other microphone and is left out.
  assert.deepEqual(cartelas, ['e quanto', 'que caro']);
});

test('of a song and the sentence under it, the sentence is opened', async (t) => {
  const sons = [midia('canção.wav', ['-f', 'lavfi', '-i', 'sine=d=25']), somDeFala(7, [0.5, 6])];
  const [flor, cancao, frase] = await Promise.all([
    nosVideos(foto(), 'flor.png'),
    nosVideos(sons[0]!, 'canção.wav'),
    nosVideos(sons[1]!, 'frase.wav'),
  ]);
  const pagina = await abrirPagina(t, { endereco: 'modo=texto' });
  await porProjeto(pagina, {
    trilhas: [
      { clipes: [{ caminho: flor, congelar: 25 }] },
      { tipo: 'audio', clipes: [{ caminho: cancao, saida: 25 }] },
      { tipo: 'audio', clipes: [{ caminho: frase, saida: 7 }] },
    ],
  });
  // Neither the first place on the timeline nor the greater length decides: the photo comes first
  // and the song lasts 25 s against 7.
  await esperarTexto(pagina, '#tx-clipes .sel', 'frase.wav');
});
