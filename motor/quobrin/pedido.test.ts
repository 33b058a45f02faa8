/*
 * Runs `validarProjeto` on small records and compares the sentences that it gives back. Each
 * record goes through `normalizar` first, as the checks expect, and is also handed over raw. The
 * cases go from requests that must pass, through one with something wrong in nearly every field,
 * to those that depend on the machine or on real files. Most sentences are compared whole, so
 * wording, order and the lists of options are part of what is held fixed.
 */
import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { REDES } from '../../comum/formatos.ts';
import { midia, pastaDeTeste } from '../../testes/midia.ts';
import { normalizar } from '../lib/filme/projeto.ts';
import { validarProjeto } from './pedido.ts';

/**
 * Written out here instead of being read from the tables: an id added, renamed or moved there
 * makes the comparison of sentences fail until this list follows.
 */
const FORMATOS = '9:16, 16:9, 1:1, 4:5, 2:3, 21:9, 2.39:1';
const PERFIS =
  'h264, h265, prores_proxy, prores_lt, prores_422, prores_hq, prores_4444, prores_xq, dnxhr_hq, vp9, av1, gif, ' +
  'prores, prores422, prores4444, hevc, h.265, avc, h.264, dnxhr';
const DESTINOS =
  'maxima, instagram, tiktok, shorts, youtube, facebook, threads, linkedin, pinterest, x, whatsapp, kwai, snapchat';
const FILTROS = 'nenhum, quente, frio, cinema, tealorange, vivido, pastel, vintage, pb';
const LOGS = 'nenhum, slog3, vlog, logc3, clog3, dlog, celular, hlg, pq, bruto';
const MOVIMENTOS = 'nenhum, aproximar, afastar, panDireita, panEsquerda, panCima, panBaixo';
const MODELOS =
  'foto (realesrgan-x4plus) · video (realesr-animevideov3-x2) · anime (realesrgan-x4plus-anime)';
const FORA = 'passe o caminho completo de um .cube/.3dl/.png (Hald) ou um id da lista de LUTs';

/**
 * `campos` goes in twice because the frame rate is judged from the raw record; from the normalised
 * one alone, a wrong rate would already have become 30.
 */
const conferir = (campos: object, ondeFlag = false): Promise<string[]> =>
  validarProjeto(normalizar(campos), campos, ondeFlag);
/**
 * Clips are checked on whatever track they lie, so a single audio track is enough to reach the
 * checks of look, movement and colour table.
 */
const comClipes = (...clipes: object[]): object => ({ trilhas: [{ tipo: 'audio', clipes }] });

test('what a render knows passes, the automatic and neutral choices too', async () => {
  const neutro = { filtro: 'nenhum', log: 'bruto', movimento: 'nenhum', cor: {} };
  // Some of these pass by a rule of their own. "30" is read as a number, a null rate falls back to
  // the project's, " H.264 " is resolved as a nickname despite its spaces and capitals, and
  // `bruto` is allowed in addition to the log profiles.
  for (const campos of [
    {},
    { codec: '', destino: '', fps: '30', ...comClipes({}, neutro) },
    { codec: ' H.264 ', destino: 'maxima', encaixe: 'seguir', resolucao: '8k', formato: '2.39:1' },
    { fps: null },
  ])
    assert.deepEqual(await conferir(campos), []);
});

test('every network asks for a shape and a destination that exist', async () => {
  for (const { formato, destino } of REDES) assert.deepEqual(await conferir({ formato, destino }), []);
});

test('every problem is told at once, as a field or as a flag, and the same sentence only once', async () => {
  // `constructor` is a name that every plain object inherits, so a look-up with `in` would let it
  // through. "4K" fails for its capital alone. The third clip repeats the filter of the first and
  // must add no sentence.
  const pedido = {
    formato: '',
    resolucao: '4K',
    encaixe: 'esticar',
    codec: 'mpeg2',
    destino: 'orkut',
    fps: 29.97,
    neural: '../x',
    marca: { arquivo: '/nada/logo.png' },
    ...comClipes(
      { filtro: 'constructor', cor: { lut: 'nada.cube' } },
      { filtro: 'sépia', log: 'logz', movimento: 'giro' },
      { filtro: 'constructor' },
    ),
  };
  // The order is that of the checks: the fields of the project first, then clip by clip, and
  // within a clip filter, log, movement and colour table. Eight sentences for the project and five
  // for the clips.
  assert.deepEqual(await conferir(pedido), [
    `projeto.formato="" não existe — opções: ${FORMATOS}`,
    'projeto.resolucao=4K não existe — opções: 1080p, 2k, 4k, 8k',
    'projeto.encaixe=esticar não existe — opções: cortar, desfoque, barras, seguir',
    `projeto.codec=mpeg2 não existe — opções: ${PERFIS}`,
    `projeto.destino=orkut não existe — opções: ${DESTINOS}`,
    'projeto.fps=29.97 não existe — opções: 24, 25, 30, 50, 60',
    `projeto.neural: modelo neural "../x" não existe — opções: ${MODELOS}`,
    "projeto.marca.arquivo: a marca d'água não existe: /nada/logo.png",
    `projeto.clipe.filtro=constructor não existe — opções: ${FILTROS}`,
    `projeto.clipe.cor.lut: LUT não encontrada: nada.cube — ${FORA}`,
    `projeto.clipe.filtro=sépia não existe — opções: ${FILTROS}`,
    `projeto.clipe.log=logz não existe — opções: ${LOGS}`,
    `projeto.clipe.movimento=giro não existe — opções: ${MOVIMENTOS}`,
  ]);
  // What stands before the first "=" or ":" is the name, so `--codec=mpeg2 não…` gives `--codec`
  // and `--neural: modelo…` gives `--neural`.
  const nomes = (await conferir(pedido, true)).map((frase) => /^[^=:]+/.exec(frase)?.[0]);
  assert.deepEqual(nomes, [
    ...['--formato', '--resolucao', '--encaixe', '--codec', '--destino', '--fps', '--neural', '--marca'],
    ...['--filtro', '--lut', '--filtro', '--log', '--movimento'],
  ]);
});

// Where a model is installed there is no sentence and the inner loop has nothing to check, so this
// passes on machines with and without the models.
test('a known neural model that this machine lacks is not called unknown', async () => {
  for (const neural of ['foto', 'video', 'anime'])
    for (const frase of await conferir({ neural }))
      assert.match(frase, /^projeto\.neural: o .* (?:não está instalado|não está neste computador) — /);
});

test('a colour table that FFmpeg could not use is refused before any work', async () => {
  // A Hald CLUT is a square picture, which 64×32 can't be.
  const foto = await midia('foto.png', ['-f', 'lavfi', '-i', 'color=s=64x32', '-frames:v', '1']);
  const vazia = join(pastaDeTeste(), 'vazia.cube');
  await writeFile(vazia, '');
  const problemas = await conferir(comClipes({ cor: { lut: foto } }, { cor: { lut: vazia } }));
  // The first 40 characters tell the file and its fault; the rest of the sentence may change
  // freely. Clips are checked at the same time, but their problems keep the order of the clips.
  assert.deepEqual(
    problemas.map((frase) => frase.slice(0, 40)),
    ['0-foto.png (64×32) não é uma Hald CLUT: ', 'a LUT "vazia.cube" está vazia (0 byte út'],
  );
});
