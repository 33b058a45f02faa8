import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { video } from '../midia.ts';
import { abrirPagina, nosVideos, porProjeto } from './pagina.ts';

/** A picture linked to its sound, a second picture after a gap, a locked track and a card. */
async function abrirMontagem(t: TestContext): Promise<Page> {
  const pagina = await abrirPagina(t);
  const caminho = await nosVideos(video({ segundos: 5 }), 'filme.mp4');
  const clipe = (inicio: number, saida: number, grupo?: string) => ({ caminho, inicio, saida, grupo });
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v1', clipes: [clipe(0, 4, 'g'), clipe(5, 2)] },
      { id: 'a1', tipo: 'audio', clipes: [clipe(0, 4, 'g')] },
      { id: 'v2', trancada: true, clipes: [clipe(1, 4)] },
      { id: 't1', tipo: 'texto', textos: [{ texto: 'oi', inicio: 4, fim: 6 }] },
    ],
  });
  return pagina;
}

/** The starts on each track; linked clips carry one letter. */
function desenho(pagina: Page): Promise<string> {
  return pagina.evaluate(() => {
    const { trilhas } = window.APP.projeto;
    const grupos = [...new Set(trilhas.flatMap(({ clipes }) => clipes.flatMap(({ grupo }) => grupo ?? [])))];
    const lugares = trilhas.map(({ clipes, textos }) =>
      [...clipes, ...textos].map(
        ({ inicio, grupo }) => `${inicio}${'abc'[grupos.indexOf(String(grupo))] ?? ''}`,
      ),
    );
    return lugares.map((lista) => lista.join(' ')).join(' | ');
  });
}

const INICIAL = '0a 5 | 0a | 1 | 4';
const TRANCADA = 'trilha trancada — clique no cadeado para destrancar';
const ESCONDE = 'esconde outro clipe desta trilha — Ctrl+Z desfaz';

type Caso = { teclas: string; em?: string; agulha?: number; fica?: string; aviso?: string; passos?: number };

const CASOS: Caso[] = [
  { teclas: 's', agulha: 2, fica: '0a 2b 5 | 0a 2b | 1 | 4' },
  { teclas: 's', agulha: 3.96, aviso: 'a agulha não está em cima de nenhum clipe' },
  { teclas: 'Control+d', em: 'v1', fica: '0a 4 5 | 0a | 1 | 4', aviso: ESCONDE, passos: 1 },
  { teclas: 'Control+d', em: 't1', fica: '0a 5 | 0a | 1 | 4 6' },
  { teclas: 'Control+d', em: 'v2', aviso: TRANCADA },
  { teclas: 'Delete Delete', em: 'v1', fica: '1 | 0a | 1 | 4' },
  { teclas: 'Delete', em: 't1', fica: '0a 5 | 0a | 1 | ' },
  { teclas: 'Delete', em: 'v2', aviso: TRANCADA },
  { teclas: 'Control+a Delete', fica: ' |  | 1 | 4' },
  { teclas: 'Control+a Escape Delete', em: 'v1', passos: 0 },
  { teclas: 'Control+c', em: 't1', aviso: 'nada selecionado' },
  { teclas: 'Control+a Control+c Control+v', agulha: 10, fica: '0a 5 10b 11 15 | 0a 10b | 1 | 4' },
  { teclas: 'Control+x Control+v', em: 'v1', agulha: 10, fica: '1 10a | 0b | 1 | 4', passos: 2 },
];

test('each command does its edit as one step, or says why not', async (t) => {
  const pagina = await abrirMontagem(t);
  for (const { teclas, em = '', agulha = 0, fica = INICIAL, aviso, passos = aviso ? 0 : 1 } of CASOS) {
    await pagina.evaluate(
      ([trilha, tempo]) => {
        window.selecionar(trilha ? { trilha, tipo: trilha === 't1' ? 'texto' : 'clipe', indice: 0 } : null);
        window.QTL.cursor(tempo);
      },
      [em, agulha] as const,
    );
    for (const tecla of teclas.split(' ')) await pagina.keyboard.press(tecla);
    assert.equal(await desenho(pagina), fica, teclas);
    if (aviso) assert.equal(await pagina.textContent('#aviso'), aviso);
    assert.equal(await pagina.evaluate(() => window.APP.desfazer.length), passos, teclas);
    for (let i = 0; i < passos; i++) await pagina.keyboard.press('Control+z');
    assert.equal(await desenho(pagina), INICIAL);
  }
});

test('in Simple mode a take leaves with all that was there for it alone, and comes back with it', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  const [fala, mar, musica] = await Promise.all([
    nosVideos(video({ segundos: 12 }), 'fala.mp4'),
    nosVideos(video({ segundos: 2 }), 'mar.mp4'),
    nosVideos(video({ segundos: 12 }), 'musica.mp4'),
  ]);
  const tomada = (inicio: number) => ({ caminho: fala, inicio, entrada: inicio, saida: inicio + 4 });
  const dita = (texto: string, inicio: number) => ({
    texto,
    inicio,
    fim: inicio + 1,
    _ouvidaEm: fala,
    _ouvidaAos: inicio,
  });
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v1', clipes: [0, 4, 8].map(tomada) },
      { id: 'v2', clipes: [5, 9].map((inicio) => ({ caminho: mar, inicio, saida: 2 })) },
      { id: 'a1', tipo: 'audio', clipes: [{ caminho: musica, inicio: 0, saida: 12 }] },
      { id: 't1', tipo: 'texto', textos: [dita('UM', 1), dita('DOIS', 5), dita('TRÊS', 9)] },
    ],
  });
  const inicial = '0 4 8 | 5 9 | 0 | 1 5 9';
  const casos: [trilha: string, teclas: string, fica: string][] = [
    ['v1', 'Delete', '0 4 | 5 | 0 | 1 5'],
    ['v1', 'Control+x', '0 4 | 5 | 0 | 1 5'],
    ['v1', 'Control+x Control+v', '0 4 8 | 5 9 | 0 | 1 5 9'],
    ['v2', 'Delete', '0 4 8 | 5 | 0 | 1 5 9'],
    ['a1', 'Delete', '0 4 8 | 5 9 |  | 1 5 9'],
  ];
  for (const [trilha, teclas, fica] of casos) {
    await pagina.evaluate((id) => {
      window.selecionar({ trilha: id, tipo: 'clipe', indice: id === 'a1' ? 0 : 1 });
      window.QTL.cursor(8);
    }, trilha);
    for (const tecla of teclas.split(' ')) await pagina.keyboard.press(tecla);
    assert.equal(await desenho(pagina), fica, `${teclas} on ${trilha}`);
    for (const _ of teclas.split(' ')) await pagina.keyboard.press('Control+z');
    assert.equal(await desenho(pagina), inicial);
  }
});

test('the clipboard outlives its project, makes the track that it lacks, and overlaps become crossfades', async (t) => {
  const pagina = await abrirMontagem(t);
  await pagina.evaluate(() => window.selecionar({ trilha: 'a1', tipo: 'clipe', indice: 0 }));
  await pagina.keyboard.press('Control+c');
  await pagina.evaluate(() => window.novoProjeto());
  for (const agulha of [0, 3.5]) {
    await pagina.evaluate((tempo) => window.QTL.cursor(tempo), agulha);
    await pagina.keyboard.press('Control+v');
    assert.ok(
      await pagina.evaluate(() => window.QTL.px(4) < document.querySelector('#tl-canvas')!.clientWidth),
    );
  }
  assert.equal(await desenho(pagina), ' |  | 0a 3.5b');
  const primeiro = await pagina.evaluate(() => {
    const { tipo, clipes } = window.APP.projeto.trilhas[2]!;
    return [tipo, clipes[0]?.transicao, clipes[0]?.transicaoDuracao];
  });
  assert.deepEqual(primeiro, ['audio', 'fade', 0.5]);

  // A copy stands beside other clips, and the dissolve into the old neighbour stays behind.
  for (const teclas of [['Control+c', 'Control+v'], ['Control+d']]) {
    await pagina.evaluate(() => {
      window.selecionar({ trilha: window.APP.projeto.trilhas[2]!.id, tipo: 'clipe', indice: 0 });
      window.QTL.cursor(20);
    });
    for (const tecla of teclas) await pagina.keyboard.press(tecla);
  }
  const transicoes = await pagina.evaluate(() =>
    window.APP.projeto.trilhas[2]!.clipes.map(({ inicio, transicao }) => `${inicio} ${transicao}`),
  );
  assert.deepEqual(transicoes, ['0 fade', '4 corte', '3.5 corte', '20 corte']);

  // Copied with the neighbour, a clip keeps the transition that was chosen between the two.
  await pagina.evaluate(() => {
    const { id, clipes } = window.APP.projeto.trilhas[2]!;
    clipes[0]!.transicao = 'zoom';
    const juntos = [0, 2].map((indice) => ({ trilha: id, tipo: 'clipe' as const, indice }));
    window.selecionar(null, juntos);
    window.QTL.cursor(40);
  });
  for (const tecla of ['Control+c', 'Control+v']) await pagina.keyboard.press(tecla);
  const colados = await pagina.evaluate(() =>
    window.APP.projeto.trilhas[2]!.clipes.slice(-2).map(({ inicio, transicao }) => `${inicio} ${transicao}`),
  );
  assert.deepEqual(colados, ['40 zoom', '43.5 corte']);
});
