// The inspector's tab "Cor" with its scopes, curves and presets, used with real pointer and keyboard input.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { COR_PADRAO } from '../../comum/cor.ts';
import { lerConfig, mudarConfig } from '../../motor/lib/sistema/config.ts';
import { esperar } from '../esperar.ts';
import { foto, midia } from '../midia.ts';
import {
  abrirAba,
  abrirClipe,
  apontarNaCurva,
  botao,
  type Caso,
  campo,
  clipe,
  conferir,
  digitar,
} from './inspetor.ts';
import { montarEdicao } from './marcados.ts';
import { abrirPagina, nosVideos, passos, porProjeto, quadros } from './pagina.ts';
import { levarAgulha, mostrar } from './previa-parada.ts';
import { comUmClipe, esperarTexto } from './projetos.ts';

const LUT = 'lut:Cinema/Prata.cube';

test('opening the tab changes nothing, and the first change stores a whole record in its undo step', async (t) => {
  // The shadows lack g and b on purpose: it shows whether a stored record is left as it is or
  // filled up.
  const parcial = { ...COR_PADRAO, saturacao: 1.4, sombras: { r: 0.2 } };
  const pagina = await abrirClipe(t, 'Cor', { cor: parcial, limparIA: 0.555 });
  assert.deepEqual((await clipe(pagina)).cor, parcial);
  assert.deepEqual(await pagina.locator('[aria-label="Modelo"] > .on').allTextContents(), ['Padrão']);
  assert.equal(await campo(pagina, 'FORÇA').count(), 0);

  // Returns the action without running it, so that conferir can start it when its turn comes.
  const numero = (rotulo: string, valor: string) => () => digitar(pagina, rotulo, valor);
  // The record expected after a change of colour: the fields of parcial, with the missing channels
  // of the shadows filled with 0.
  const cor = (campos: object) => ({
    cor: { ...parcial, sombras: { r: 0.2, g: 0, b: 0 }, ...campos },
  });
  const azulDasAltas = () => campo(pagina, 'B').last().press('ArrowUp');
  // Each row holds an action, the name of its undo step and the fields expected after it. Changes
  // outside the colour record leave parcial incomplete, while EXPOS fills it and stops the typed 9
  // at 3. The rows don't add up: the last one expects no exposure of 3.
  const casos: Caso[] = [
    [numero('Limpar', '0,2'), 'limpar IA', { limparIA: 0.2 }],
    [() => botao(pagina, 'Forte').click(), 'limpar IA', { limparIA: 0.8 }],
    [() => botao(pagina, 'Desligar').click(), 'limpar IA', { limparIA: 0 }],
    [() => pagina.getByRole('combobox', { name: 'Perfil' }).selectOption('hlg'), 'log', { log: 'hlg' }],
    [numero('STOPS', '1'), 'log', { logExposicao: 1, cor: parcial }],
    [numero('Vinheta', '0,5'), 'vinheta', { vinheta: 0.5, cor: parcial }],
    [numero('EXPOS', '9'), 'cor', cor({ exposicao: 3 })],
    [azulDasAltas, 'cor', cor({ altas: { r: 0, g: 0, b: 0.02 } })],
  ];
  await conferir(pagina, casos);

  // In one task, so that both keys belong to one burst.
  const idaEVolta = await campo(pagina, 'TINT').evaluate((numero) =>
    ['ArrowUp', 'ArrowDown'].map((key) => {
      numero.dispatchEvent(new KeyboardEvent('keydown', { key }));
      return window.APP.projeto.trilhas[0]?.clipes[0]?.cor;
    }),
  );
  // The way back ends at the partial record itself, not at a filled one with a tint of 0, so a
  // burst that cancels out leaves no trace in the clip.
  assert.deepEqual(idaEVolta, [cor({ tint: 0.02 }).cor, parcial]);
});

test('the scopes measure the picture on the stage while the playhead rests', async (t) => {
  const pagina = await abrirPagina(t, {
    // An init script runs before the page's own scripts, so the stored choice is already there
    // when the page reads it and the scopes start folded.
    antes: (nova) => nova.addInitScript(() => localStorage.setItem('qb-escopo', 'nada')),
  });
  // Red changes every 30 pixels, green every 60 and blue every 120, so the 240 pixels hold eight
  // bars with each combination of the three at full or zero.
  const barras = await filmar(
    'barras.mp4',
    "r='255*mod(floor(X/30),2)':g='255*mod(floor(X/60),2)':b='255*floor(X/120)'",
  );
  const rampa = await filmar('rampa.mp4', "r='255*X/W':g='255*X/W':b='255*X/W'");
  // The index is the start in seconds, and each clip lasts 0.9 s, which leaves a gap of 0.1 s
  // before the next. The end of the test needs such a gap.
  const clipes = [{ caminho: barras }, { caminho: rampa }, { caminho: rampa, espelhar: true }].map(
    (campos, inicio) => ({ ...campos, inicio, saida: 0.9 }),
  );
  await montarEdicao(pagina, [{ id: 'v', tipo: 'video', clipes }]);
  await abrirAba(pagina, 'Cor');
  await mostrar(pagina, 0.5);
  // A canvas that was never painted has not been given a width attribute either.
  assert.equal(
    await pagina.locator('.escopo > canvas').getAttribute('width'),
    null,
    'a folded scope was painted',
  );
  await pagina.locator('.bloco-topo', { hasText: 'Escopos' }).click();
  assert.equal(await pagina.textContent('.escopo .on'), 'Histograma');

  await botao(pagina, 'Vetorscópio').click();
  const { width, height } = (await pagina.locator('.escopo > canvas').boundingBox())!;
  const raio = height / 2 - 10;
  // biome-ignore format: a table
  const alvos = [[-0.228, 0.996], [-0.768, -0.905], [0.996, -0.091], [0.228, -0.996], [0.768, 0.905], [-0.996, 0.091]];
  // The targets are offsets from the centre in units of the radius, turned into fractions of the
  // canvas. Pure red in BT.709 has a Cb of about -0.115 and a Cr of 0.5; doubled, that is the
  // first pair. Black and white have no chroma, so eight bars give six targets.
  for (const [cb, cr] of alvos)
    await esperarTraco(pagina, true, 0.5 + (cb! * raio) / width, 0.5 + (cr! * raio) / height);

  await botao(pagina, 'Forma de onda').click();
  await mostrar(pagina, 2.5);
  // The mirrored ramp is bright on the left. Seeing that first makes sure that the diagonal below
  // comes from a new paint.
  await esperarTraco(pagina, true, 0.1, 0.9);
  await mostrar(pagina, 1.5);
  // On the ramp the level grows with x, so the trace is the diagonal: at 0.4 of the width it
  // stands at 0.4 of the height.
  for (const parte of [0.1, 0.4, 0.9]) await esperarTraco(pagina, true, parte, parte);
  await esperarTraco(pagina, false, 0.4, 0.9);

  await botao(pagina, 'Histograma').click();
  await abrirAba(pagina, 'Cor', 1);
  await esperarTraco(pagina, true, 0.9, 0.1);
  await digitar(pagina, 'EXPOS', '-2');
  await esperarTraco(pagina, false, 0.9, 0.1);
  // The dark end must still be lit. Otherwise an empty histogram would pass the check before it.
  await esperarTraco(pagina, true, 0.1, 0.1);

  await pagina.waitForFunction(() => window.APP.desfazer.length > 0);
  await quadros(pagina);
  // The paint of the gap comes within the rate limit of the one before it, and no other follows.
  await pagina.evaluate(() => {
    // The second position, 0.95, lies in the gap between the first two clips, where no picture
    // stands and the histogram has to go dark.
    for (const agulha of [1.5, 0.95]) window.reposicionar(window.QTL.cursor(agulha));
  });
  await esperarTraco(pagina, false, 0.1, 0.1);
});

test('a drag on a curve is one undo step, and the next one finds the same channel open', async (t) => {
  const pagina = await abrirClipe(t, 'Cor', { cor: { curvaM: '0/0.1 1/1' } });
  const curvas = async () => {
    const { cor } = await clipe(pagina);
    // The pointer lands on whole pixels, so the stored values are a little off; one decimal is
    // enough to compare them.
    return [cor?.curvaM, cor?.curvaR].map((curva) => curva?.replace(/0\.\d+/g, (n) => Number(n).toFixed(1)));
  };
  await pagina.getByRole('tab', { name: 'R', exact: true }).click();
  await apontarNaCurva(pagina, 0.5, 0.7);
  await pagina.mouse.down();
  // The point exists from the press on, before any move, and it goes to the open channel only:
  // curvaM is unchanged.
  assert.deepEqual(await curvas(), ['0/0.1 1/1', '0/0 0.5/0.7 1/1']);
  // This position lies above the plot. The point must survive the way out and follow the pointer
  // back in.
  await apontarNaCurva(pagina, 0.3, 1.1);
  await apontarNaCurva(pagina, 0.3, 0.6);
  await pagina.mouse.up();
  // The undo step is not there at once after the release, so it is waited for before the steps are
  // counted.
  await pagina.waitForFunction(() => window.APP.desfazer.length > 0);
  assert.deepEqual(await passos(pagina), ['curvas']);
  assert.deepEqual(await curvas(), ['0/0.1 1/1', '0/0 0.3/0.6 1/1']);

  await apontarNaCurva(pagina, 0.3, 0.6);
  // A double click built by hand: the second press carries a count of 2. On an existing point it
  // removes that point, and a curve with nothing left but its straight ends is stored as an empty
  // string.
  for (const clickCount of [1, 2]) {
    await pagina.mouse.down({ clickCount });
    await pagina.mouse.up({ clickCount });
  }
  assert.deepEqual(await curvas(), ['0/0.1 1/1', '']);
  await pagina.getByRole('tab', { name: 'RGB', exact: true }).click();
  await botao(pagina, 'Reta').click();
  assert.deepEqual(await curvas(), ['', '']);
});

test('colours are pasted on every unlocked clip but a logo over them, in one step, each with a copy of its own', async (t) => {
  const outras = { filtro: 'cinema', vinheta: 0.3 };
  const daCamera = { log: 'slog3', logExposicao: 1 };
  const pagina = await abrirClipe(t, 'Cor', { cor: { altas: { r: 0.3 } }, ...outras, ...daCamera });
  const logo = await nosVideos(foto(), 'logo.png');
  await pagina.evaluate((caminho) => {
    // The new first track is locked, so the clips from before are now in trilhas[1]. The logo gets
    // a track of its own at the end, beginning at second 1 like a picture laid over the film.
    window.mudar('trancar', () => {
      const { trilhas } = window.APP.projeto;
      trilhas.unshift({
        ...trilhas[0]!,
        id: 't',
        trancada: true,
        clipes: [{ ...trilhas[0]!.clipes[1]!, _id: 'preso' }],
      });
      const daLogo = { caminho, _id: 'logo', inicio: 1, saida: 1 };
      trilhas.push({
        ...trilhas[1]!,
        id: 'l',
        clipes: [{ ...trilhas[1]!.clipes[1]!, ...daLogo }],
      });
    });
  }, logo);
  // The order is that of the tracks: the locked clip, the two clips of the film, the logo.
  const altas = () =>
    pagina.evaluate(() =>
      window.APP.projeto.trilhas.flatMap(({ clipes }) => clipes.map((c) => c.cor?.altas.r)),
    );
  await botao(pagina, 'Colar em todos').click();
  await esperarTexto(pagina, '#aviso', 'copie uma cor primeiro');
  await botao(pagina, 'Copiar cor').click();
  await botao(pagina, 'Colar em todos').click();
  await esperarTexto(pagina, '#aviso', 'menos nos de trilhas trancadas');
  // The paste that was tried before anything had been copied has left no step.
  assert.deepEqual(await passos(pagina), ['trancar', 'colar cor']);
  // The source is changed after the paste. If the clips shared one altas object, the second would
  // show 1 here as well, instead of 0.3.
  await pagina.evaluate(() => Object.assign(window.APP.projeto.trilhas[1]!.clipes[0]!.cor!.altas, { r: 1 }));
  assert.deepEqual(await altas(), [undefined, 1, 0.3, undefined]);
  const colado = await pagina.evaluate(() => window.APP.projeto.trilhas[1]!.clipes[1]!);
  // The profile tells what this clip's own camera has recorded.
  assert.deepEqual(colado, { ...colado, ...outras, log: 'nenhum', logExposicao: 0 });

  await abrirAba(pagina, 'Cor');
  await apontarNaCurva(pagina, 0.5, 0.7);
  await pagina.mouse.down();
  await pagina.mouse.up();
  await esperarTexto(pagina, '#aviso', 'trilha trancada');
  // A press on the curve of a locked clip gives the notice and leaves the clip without a colour
  // record.
  assert.equal((await clipe(pagina)).cor, null);
});

test('presets are saved, applied and deleted, and a refused write changes nothing', async (t) => {
  // The 7 is not a preset. It must neither break the list nor be lost when the presets are written
  // again. The name with tags shows whether names are treated as text.
  await mudarConfig({
    predefinicoesCor: [{ nome: 'noite', cor: {} }, 7, { nome: '<b>dia</b>', cor: { gama: 2, lut: LUT } }],
  });
  const pagina = await abrirClipe(t, 'Cor', { cor: { tint: 0.5 }, filtro: 'cinema', vinheta: 0.3 });
  const lista = pagina.getByRole('combobox', { name: 'Predefinições de cor' });
  const outras = { filtro: 'cinema', vinheta: 0.3 };
  const noite = { nome: 'noite', cor: { ...COR_PADRAO, tint: 0.5 }, ...outras };

  await botao(pagina, 'Salvar predefinição…').click();
  await pagina.keyboard.insertText(' noite ');
  await pagina.keyboard.press('Enter');
  await esperarTexto(pagina, '#aviso', 'noite ✓');
  // The name was saved without its spaces and has replaced the old "noite" instead of standing
  // there twice. The entry 7 is not offered.
  assert.deepEqual(await lista.locator('option').allTextContents(), [
    'Predefinições…',
    '<b>dia</b>',
    'noite',
  ]);

  // One of an earlier version: it only holds the colour record, whose LUT takes the place of the ready look.
  await lista.selectOption('<b>dia</b>');
  const { cor, filtro, vinheta } = await clipe(pagina);
  assert.deepEqual([cor, filtro, vinheta], [{ ...COR_PADRAO, gama: 2, lut: LUT }, 'nenhum', 0.3]);
  await lista.selectOption('<b>dia</b>');
  // The list goes back to its heading after each choice; otherwise picking the same preset again
  // would not be a change and nothing would happen.
  assert.equal(await lista.inputValue(), '');

  await botao(pagina, 'apagar a predefinição escolhida').click();
  // Only the first write is answered with an error, the second goes through to the server.
  await pagina.route('**/api/config', (rota) => rota.fulfill({ json: { erro: 'disco cheio' } }), {
    times: 1,
  });
  // The dialog stays open after the failed write, so the same button can be clicked again. The
  // preset to delete is still known although the list shows its heading.
  for (const resposta of ['não consegui gravar a configuração', '<b>dia</b> — apagada']) {
    await pagina.locator('#dialogo .acento').click();
    await esperarTexto(pagina, '#aviso', resposta);
  }
  assert.deepEqual(lerConfig().predefinicoesCor, [7, noite]);
  // Choosing the same preset twice has left a single step, and neither saving nor deleting a
  // preset has added one.
  assert.deepEqual(await passos(pagina), ['predefinição de cor']);
  await lista.selectOption('noite');
  const vestido = await clipe(pagina);
  assert.deepEqual(vestido, { ...vestido, ...outras, cor: noite.cor });
});

test('while the stops change, one table is asked for at a time, and the newest next', async (t) => {
  const pagina = await abrirPagina(t);
  // The requests are caught and left open, so the test decides when each one ends.
  const pedidos: Route[] = [];
  await pagina.route('**/api/log-lut?*', (rota) => void pedidos.push(rota));
  await porProjeto(pagina, await comUmClipe());
  await levarAgulha(pagina, 0);
  await pagina.evaluate(() => {
    for (const logExposicao of [1, 2, 3])
      window.mudar('log', () =>
        Object.assign(window.APP.projeto.trilhas[0]!.clipes[0]!, { log: 'slog3', logExposicao }),
      );
  });
  // Request 1.00 is still open when the stops go to 2 and 3. The value 2 is overtaken before its
  // turn, so the next request is for 3.00.
  for (const [i, pontos] of ['1.00', '3.00'].entries()) {
    await esperar('the request for a table', () => pedidos[i]);
    // A table with 2 points a side has 2 × 2 × 2 = 8 entries, each with three channels of four
    // bytes.
    await pedidos[i]!.fulfill({ headers: { 'X-Grade': '2' }, body: Buffer.alloc(8 * 3 * 4) });
    await pagina.waitForFunction((chave) => window.EFEITOS.lutTecCarregada === chave, `slog3|${pontos}`);
  }
  assert.equal(pedidos.length, 2);
});

/** A second of a picture given as the channels of FFmpeg's `geq`. */
function filmar(nome: string, canais: string): Promise<string> {
  // The expressions work on gbrp, so they set red, green and blue directly. Their quotes have to
  // be part of canais, because a bare comma would end the filter.
  const imagem = `color=s=240x136:d=1,format=gbrp,geq=${canais},scale=out_color_matrix=bt709,format=yuv420p`;
  const cor = ['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709'];
  return nosVideos(midia(nome, ['-f', 'lavfi', '-i', imagem, '-crf', '4', ...cor]), nome);
}

/** Until the scope is lit, or dark, within two pixels of a place given as fractions from its bottom left. */
async function esperarTraco(pagina: Page, aceso: boolean, x: number, y: number): Promise<void> {
  const ler = ([x, y]: readonly [number, number]): boolean => {
    const tela = document.querySelector<HTMLCanvasElement>('.escopo > canvas')!;
    // The canvas counts rows from the top, hence 1 - y. Starting two pixels before the place, a
    // square of five reaches two pixels to each side.
    const { data } = tela.getContext('2d')!.getImageData(x * tela.width - 2, (1 - y) * tela.height - 2, 5, 5);
    // Only the green byte of each pixel is looked at. One bright pixel is enough for lit, while
    // dark needs all 25 to stay at 170 or below.
    return data.some((nivel, byte) => byte % 4 === 1 && nivel > 170);
  };
  // The scope is painted some time after the change that causes it, so the place is read again
  // until it fits.
  await esperar(
    `the scope to be ${aceso ? 'lit' : 'dark'} at ${x}, ${y}`,
    async () => (await pagina.evaluate(ler, [x, y] as const)) === aceso,
  );
}
