// From an empty desk to finished files, through the real render and the real check.

import assert from 'node:assert/strict';
import { readdir, readFile, stat, truncate } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import type { Page } from 'playwright-core';
import { probe, rodar } from '../../motor/lib/programas/ff.ts';
import { pastaRenders } from '../../motor/lib/sistema/pastas.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { somDeFala } from '../whisper.ts';
import { arrastar } from './mao.ts';
import { abrirPagina, nosVideos, porProjeto } from './pagina.ts';

/** A steady drum. */
const ACORDE = "aevalsrc='0.1*(sin(2*PI*220*t)+sin(2*PI*277*t)+sin(2*PI*330*t))':s=8000:d=12";

/**
 * Both button helpers stay inside one row of buttons, so the same word elsewhere on the page can't
 * make the click ambiguous.
 */
const noDialogo = (pagina: Page, botao: string) => pagina.locator('.dlg-pe').getByText(botao).click();
const naRevelacao = (pagina: Page, botao: string) => pagina.locator('.rev-botoes').getByText(botao).click();

/**
 * Reads the dialog's values before pressing the button. The wait comes first because
 * `allTextContents` doesn't wait and would answer an empty list. It returns once the button is
 * pressed, not when the film is done, so a caller can cancel or wait for a status. The first value
 * is the file name.
 */
async function renderizar(pagina: Page): Promise<string[]> {
  await pagina.click('#topo-exportar');
  await pagina.locator('.exp-linhas').waitFor();
  const linhas = await pagina.locator('.exp-linhas dd').allTextContents();
  await noDialogo(pagina, 'Renderizar');
  return linhas;
}

/**
 * The filter makes `innerText` wait until the status line holds the text, so this is also how the
 * tests wait for a render. Callers pick the parts by position.
 */
async function estadoCom(pagina: Page, texto: string): Promise<string[]> {
  return (await pagina.locator('#estado', { hasText: texto }).innerText()).split(' · ');
}

/** What ffprobe and ffmpeg themselves say of a file. */
async function medir(arquivo: string) {
  const [imagem, { stderr }] = await Promise.all([
    probe(arquivo, { campos: 'stream=width,height,nb_frames', faixas: 'v', como: 'valores' }),
    rodar(['-i', arquivo, '-vn', '-af', 'ebur128=peak=true', '-f', 'null', '-']),
  ]);
  // The loudness filter logs running values on stderr before its summary, so only the last match
  // speaks for the whole file. Without a match this is undefined.
  const ultimo = (linha: RegExp) => [...stderr.matchAll(linha)].at(-1)?.[1];
  return { imagem: imagem.trim(), lufs: ultimo(/I: +(\S+) LUFS/g), pico: ultimo(/Peak: +(\S+) dBFS/g) };
}

test('import, cut, export; another format, cancelled and exported again', async (t) => {
  const pagina = await abrirPagina(t);
  // `estadoCom` waits with the page's default timeout, and what it waits for includes whole
  // renders.
  pagina.setDefaultTimeout(PRAZO_LONGO);
  const revelados: unknown[] = [];
  // No window opens on the machine of whoever runs the tests.
  await pagina.route('**/api/revelar?*', (rota) => {
    revelados.push(new URL(rota.request().url()).searchParams.get('f'));
    return rota.fulfill({ json: { ok: true } });
  });
  // The wait for the file chooser has to start before the click, or the event could pass unheard.
  const [seletor] = await Promise.all([pagina.waitForEvent('filechooser'), pagina.click('#e-importar')]);
  await seletor.setFiles(await video({ segundos: 2, imagem: 'color=c=teal' }));
  await estadoCom(pagina, 'importado');
  // Cuts the film of 2 s at the playhead, picks the piece under 1.5 s and deletes it. The 00:01.00
  // in the dialog shows that one second is left.
  await pagina.keyboard.press('Shift+ArrowRight');
  await pagina.keyboard.press('s');
  await arrastar(pagina, [1.5, await pagina.evaluate(() => window.QTL.topoDe(0) + 40)]);
  await pagina.keyboard.press('Delete');

  const [nome = '', ...linhas] = await renderizar(pagina);
  assert.match(nome, /^quobrin-\w+\.mp4$/);
  assert.deepEqual(linhas, [
    'Entregas do Quobrin',
    '9:16 · 1080P · 30 fps · h264',
    'Máxima qualidade',
    '00:01.00',
  ]);
  const primeiro = join(pastaRenders(), nome);
  assert.equal((await estadoCom(pagina, 'Pronto ·')).at(-1), primeiro);
  const achado = await pagina.locator('.conf-item').innerText();
  const vertical = await medir(primeiro);
  assert.equal(vertical.imagem, '1080,1920,30');
  // The finding has to quote the gap that ffmpeg's own measure gives: a film at -17.2 LUFS would
  // be 3.2 LU below -14.
  const falta = (-14 - Number(vertical.lufs)).toFixed(1);
  assert.ok(achado.includes(`${vertical.lufs} LUFS, ${falta} LU abaixo do alvo de -14 LUFS`), achado);
  assert.ok(achado.includes(`O que mudar: Em "${nome.slice(0, -4)}", escolha`), achado);
  await noDialogo(pagina, 'Fechar');
  assert.equal(await pagina.innerText('#rev-pct'), 'Pronto');
  assert.match(await pagina.innerText('#rev-etapa'), /^[\d.]+s · \d+\.\d MB · quobrin-\w+\.mp4$/);
  // A finished export opens no folder while its window is still up; the button does.
  assert.deepEqual(revelados, []);
  await naRevelacao(pagina, 'Mostrar na pasta');
  await naRevelacao(pagina, 'Voltar à edição');
  // Kept to prove at the end that neither the cancelled render nor the second export touched this
  // film.
  const entregue = await readFile(primeiro);

  await pagina.click('#topo-formato');
  await pagina.click('[data-escolha="1:1"]');
  // The destination sets the level, and that is what the film is checked against.
  await pagina.evaluate(() =>
    window.mudar('destino', () => {
      // A level that must lose: the second film is expected at -13.0 LUFS, so a render that
      // followed this value would fail the comparison.
      window.APP.projeto.audio.normalizar = -16;
      window.APP.projeto.destino = 'tiktok';
    }),
  );
  await renderizar(pagina);
  await naRevelacao(pagina, 'Cancelar');
  await estadoCom(pagina, 'render cancelado');
  // `count` doesn't wait, so the status has to report the cancelling first. After that no sign of
  // the export may be in view.
  assert.equal(
    await pagina
      .locator('#pe-exportacao:visible, #pe-barra:visible, #pe-cancelar:visible, #revela:visible')
      .count(),
    0,
  );

  const [outro = ''] = await renderizar(pagina);
  // Leaves the window while the render runs. Nobody presses the folder button this time, yet the
  // second path is expected among the revealed ones.
  await naRevelacao(pagina, 'Editar enquanto exporta');
  const [, , , lufs, pico = ''] = await estadoCom(pagina, 'conferido');
  const segundo = join(pastaRenders(), outro);
  const quadrado = await medir(segundo);
  assert.deepEqual(
    [quadrado.imagem, `${quadrado.lufs} LUFS`, lufs],
    ['1080,1080,30', '-13.0 LUFS', '-13.0 LUFS'],
  );
  // Both peaks are rounded, so they may differ by a tenth. The bound is a little above 0.1 because
  // the difference of two such decimals isn't exact.
  assert.ok(Math.abs(Number.parseFloat(pico) - Number(quadrado.pico)) < 0.11, `${pico} ${quadrado.pico}`);
  assert.deepEqual([revelados, await pagina.isVisible('#revela')], [[primeiro, segundo], false]);
  // Two names and no third: the cancelled render leaves nothing in the folder.
  assert.deepEqual((await readdir(pastaRenders())).sort(), [nome, outro]);
  assert.ok(entregue.equals(await readFile(primeiro)));
});

test('an export that lost its second half is not approved', async (t) => {
  const pagina = await abrirPagina(t);
  pagina.setDefaultTimeout(PRAZO_LONGO);
  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  // The request for the check is held until the file is cut to half its bytes, so the engine can
  // only see the damaged film.
  await pagina.route('**/api/conferir', async (rota) => {
    const { arquivo } = rota.request().postDataJSON();
    await truncate(arquivo, (await stat(arquivo)).size >> 1);
    await rota.continue();
  });
  const [seletor] = await Promise.all([pagina.waitForEvent('filechooser'), pagina.click('#e-importar')]);
  await seletor.setFiles(await video({ imagem: 'color=c=teal' }));
  await estadoCom(pagina, 'importado');
  await renderizar(pagina);
  const achado = await pagina.locator('.conf-item', { hasText: 'Duração' }).innerText();
  assert.match(achado, /o arquivo está incompleto: tem 0\.\d s de 1\.0 s/);
  assert.match(achado, /O que mudar: Confira se há espaço no disco/);
});

test('the dialog tells how long the film is, and that a narration goes on behind it', async (t) => {
  const pagina = await abrirPagina(t);
  const [filme, voz] = [
    await nosVideos(video({ segundos: 2 }), 'filme.mp4'),
    await nosVideos(somDeFala(12, [0, 2], [3, 5], [6, 8], [9, 11]), 'voz.wav'),
  ];
  // It goes on for longer than the voice, as music may.
  const cancao = await nosVideos(midia('canção.wav', ['-f', 'lavfi', '-i', ACORDE]), 'canção.wav');
  // Replaces the project, opens the dialog and compares its last value and its warnings as one
  // list, so a warning too many fails as well. Escape closes the dialog for the next call.
  const dialogo = async (textos: object[], esperado: string[]) => {
    await porProjeto(pagina, {
      trilhas: [
        { clipes: [{ caminho: filme, saida: 2 }] },
        { tipo: 'audio', clipes: [{ caminho: voz, saida: 10.5 }] },
        { tipo: 'audio', clipes: [{ caminho: cancao, saida: 12 }] },
        { tipo: 'texto', textos },
      ],
    });
    await pagina.click('#topo-exportar');
    const linhas = pagina.locator('.exp-linhas dd:last-child, .exp-aviso');
    let ditas: string[] = [];
    // Polls because the dialog may still be filling in. `ditas` lives outside the callback so that
    // a timeout can tell what was last read.
    await esperar(
      () => `the dialog to say "${esperado.join('", "')}", not "${ditas.join('", "')}"`,
      async () => {
        ditas = await linhas.allTextContents();
        return isDeepStrictEqual(ditas, esperado);
      },
    );
    await pagina.keyboard.press('Escape');
  };
  // The picture ends at 2 s and the voice at 10.5 s, which leaves 8.5 s. The music runs to 12 s
  // and gets no warning.
  await dialogo([], ['00:02.00', '⚠ a voz continua 8,5 s depois da última imagem e fica de fora']);
  // The text ends at 5 s and stretches the film: 5 - 2 = 3 s of black, and 10.5 - 5 = 5.5 s of
  // voice left out.
  await dialogo(
    [{ texto: 'ALÔ', inicio: 1, fim: 5 }],
    [
      '00:05.00',
      '⚠ depois da última imagem, o filme segue 3,0 s em preto',
      '⚠ a voz continua 5,5 s depois da última imagem e fica de fora',
    ],
  );
});
