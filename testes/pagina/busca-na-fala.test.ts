/*
 * Searches for a spoken phrase from the library's search box and puts the hit on the timeline. The
 * first test runs the whole way: a made-up transcription is cached, the page has the engine index
 * it, and the click lays down the trimmed passage. The second answers the search itself, to show
 * an error and a hit without timings. Both then read clips and undo steps from the page.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { transcrever } from '../../motor/lib/fala/transcricao.ts';
import { video } from '../midia.ts';
import { type Dito, fingirModelo, fingirWhisper, somDeFala } from '../whisper.ts';
import { abrirPagina, nosVideos, passos, porProjeto } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

/**
 * Each word with its start and end in milliseconds. `girassol` ends in the word that is searched
 * for and must not be the hit.
 */
const DITOS: Dito[] = [
  [' girassol', 0, 900],
  [' ao', 1000, 1400],
  [' sol', 1500, 1900],
];

/**
 * Filling the box only filters the files; it is Enter that searches the speech.
 */
async function buscar(pagina: Page, texto: string): Promise<void> {
  await pagina.fill('#e-busca', texto);
  await pagina.press('#e-busca', 'Enter');
}

/**
 * Start on the timeline, then the in and out points in the file, in seconds, over all tracks.
 */
const cortes = (pagina: Page) =>
  pagina.evaluate(() =>
    window.APP.projeto.trilhas.flatMap(({ clipes }) => clipes.map((c) => [c.inicio, c.entrada, c.saida])),
  );

test('a phrase is found once the archive is indexed, and a click lays it down trimmed', async (t) => {
  // The tag in the name shows whether names are put on the page as text.
  const caminho = await nosVideos(somDeFala(4, [0, 2]), 'falas/<i>aula.wav');
  // The stand-in serves this process only; the engine's index reads the transcription from the cache.
  fingirModelo();
  fingirWhisper({ segmentos: [DITOS] });
  await transcrever(caminho);
  const pagina = await abrirPagina(t);
  await porProjeto(pagina, { trilhas: [{ tipo: 'audio', clipes: [{ caminho, inicio: 5, saida: 3 }] }] });

  await buscar(pagina, ' Sol ');
  await esperarTexto(pagina, '.fala-busca', /1 arquivo\(s\) das suas pastas ainda fora do acervo/);
  await pagina.click('.fala-busca .botao');
  assert.equal(await pagina.textContent('.achado .nome'), '<i>aula.wav · 00:01.50');
  assert.equal(await pagina.innerHTML('.achado .det'), '…girassol ao <b>sol</b>…');
  await pagina.evaluate(() => window.QTL.cursor(5));
  await pagina.click('.achado');
  await esperarTexto(pagina, '#aviso', 'trecho na linha do tempo · <i>aula.wav 00:01.50');
  // The word lasts from 1.5 to 1.9 and is given room on both sides: 1.5 − 0.4 = 1.1 and 1.9 + 0.6
  // = 2.5.
  assert.deepEqual(await cortes(pagina), [
    [5, 0, 3],
    [5, 1.1, 2.5],
  ]);
  assert.deepEqual(await passos(pagina), ['adicionar', 'usar trecho da fala']);
  await pagina.evaluate(() => window.desfazer());
  // Adding and trimming are two steps, so one undo leaves the whole file, 0 to 4.
  assert.deepEqual((await cortes(pagina))[1], [5, 0, 4]);

  await pagina.fill('#e-busca', 'sol');
  assert.equal(await pagina.textContent('.fala-busca'), '⏎ Enter busca esse trecho na FALA do acervo');
  await buscar(pagina, 'trovoada');
  await esperarTexto(pagina, '.fala-busca', 'nada com essa fala no acervo indexado');
});

test('a refusal shows its sentence, and a hit without timings adds the file whole', async (t) => {
  const arquivo = await nosVideos(video({ segundos: 2 }), 'outros/filme.mp4');
  const semTempo = { tempo: null, fim: null, semTempo: true, aviso: 'reindexe o acervo' };
  const achados = [{ arquivo, nome: 'filme.mp4', frase: 'oi', contexto: 'oi', ...semTempo }];
  const pagina = await abrirPagina(t);
  // Only the search for `oi` finds something; any other gets the error.
  await pagina.route('**/api/acervo/buscar?*', (rota) =>
    rota.fulfill({ json: rota.request().url().endsWith('=oi') ? { achados } : { erro: 'índice ilegível' } }),
  );
  await pagina.route('**/api/acervo', (rota) => rota.fulfill({ json: { pendentes: 0 } }));
  await buscar(pagina, 'tchau');
  await esperarTexto(pagina, '.fala-busca', /^índice ilegível$/);

  await buscar(pagina, 'oi');
  assert.equal(await pagina.textContent('.achado .nome'), 'filme.mp4 · reindexe o acervo');
  assert.equal(await pagina.textContent('.fala-busca .botao'), 'Indexar o acervo');
  await pagina.click('.achado');
  await esperarTexto(pagina, '#aviso', /→|detectado/);
  assert.deepEqual(await cortes(pagina), [[0, 0, 2]]);
  // With no times there is nothing to trim, and the second step is missing.
  assert.deepEqual(await passos(pagina), ['adicionar']);
});
