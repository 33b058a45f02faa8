/*
 * Checks tables as finished text, reading lines back by grid position, so that curve, matrix,
 * display step and number writing are tested together. `lutDoPerfil` returns a path, and the later
 * tests look at that path and the file behind it to see when a table is made, shared or not made
 * at all.
 */
import assert from 'node:assert/strict';
import { readdir, readFile, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename } from 'node:path';
import { test } from 'node:test';
import { lutDoPerfil, PERFIS } from './log.ts';

// The data line of the grid point (r, g, b) of a 33-point table, after five lines of header.
const linhaDe = (tabela: string, r: number, g: number, b: number) =>
  tabela.split('\n')[5 + r + g * 33 + b * 33 * 33];

test('each profile turns its neutral and its coloured codes into the right Rec.709 values', async () => {
  const esperado: Record<string, [string, string]> = {
    slog3: ['0.641020 0.641020 0.641020', '0.988657 0.611397 0.428664'],
    vlog: ['0.614863 0.614863 0.614863', '0.980955 0.575743 0.332530'],
    logc3: ['0.715135 0.715135 0.715135', '1.000000 0.737403 0.453254'],
    clog3: ['0.803387 0.803387 0.803387', '1.000000 0.811137 0.579195'],
    dlog: ['0.677806 0.677806 0.677806', '1.000000 0.673112 0.420035'],
    celular: ['0.511810 0.511782 0.511755', '0.661449 0.499898 0.400509'],
    hlg: ['0.489495 0.489469 0.489442', '0.616061 0.484775 0.416675'],
    pq: ['0.671672 0.671638 0.671603', '0.982029 0.635327 0.441502'],
  };
  assert.deepEqual(Object.keys(PERFIS), ['nenhum', ...Object.keys(esperado)]);
  for (const [perfil, [neutro, colorido]] of Object.entries(esperado)) {
    const tabela = await readFile((await lutDoPerfil(perfil))!, 'utf8');
    // Point 16 of 0 to 32 is code value 0.5 on all three channels. The last digits differ for the
    // bt2020 profiles because the rows of that matrix add up to 1.0001, 1 and 0.9999.
    assert.equal(linhaDe(tabela, 16, 16, 16), neutro, perfil);
    assert.equal(linhaDe(tabela, 18, 16, 14), colorido, perfil);
    assert.equal(linhaDe(tabela, 0, 0, 0), '0.000000 0.000000 0.000000', perfil);
    // The phone curve tops out at 0.9 of linear light, which the Rec.709 curve turns into about
    // 0.949.
    const branco = perfil === 'celular' ? '0.949157 0.949110 0.949063' : '1.000000 1.000000 1.000000';
    assert.ok(tabela.endsWith(`\n${branco}\n`), perfil);
  }
});

test('a table is made once for its exposure, even when many clips ask at the same moment', async () => {
  // All three round to 1.00, and that text both names the file and sets the gain, so the content
  // cannot depend on who asked first.
  const pedidos = await Promise.all([1, '1', 1.001].map((exposicao) => lutDoPerfil('slog3', { exposicao })));
  const [arquivo] = pedidos;
  assert.deepEqual(pedidos, [arquivo, arquivo, arquivo]);
  assert.equal(basename(arquivo!), 'qb-log-slog3-33-1.00.cube');
  const antes = await stat(arquivo!);
  assert.equal(await lutDoPerfil('slog3', { exposicao: 1 }), arquivo);
  assert.equal((await stat(arquivo!)).ino, antes.ino);

  const clara = await readFile(arquivo!, 'utf8');
  assert.equal(clara.split('\n')[0], 'TITLE "Quobrin Sony S-Log3 / S-Gamut3.Cine -> Rec.709"');
  // One stop doubles the light: 0.4153 becomes 0.8305, and the signal rises from 0.641 to 0.912.
  assert.match(linhaDe(clara, 16, 16, 16)!, /^0\.911897 /);
  const escura = await lutDoPerfil('slog3', { exposicao: -1 });
  assert.equal(basename(escura!), 'qb-log-slog3-33--1.00.cube');
  assert.match(linhaDe(await readFile(escura!, 'utf8'), 16, 16, 16)!, /^0\.442726 /);
});

test('footage that needs no conversion, or an exposure that is no number, writes nothing', async () => {
  const antes = await readdir(tmpdir());
  // `constructor` is a property that plain objects inherit; the lookup takes own keys only.
  for (const id of ['nenhum', 'bruto', 'constructor', '']) assert.equal(await lutDoPerfil(id), null);
  await assert.rejects(lutDoPerfil('slog3', { exposicao: '../../x' }), /logExposicao="..\/..\/x"/);
  await assert.rejects(lutDoPerfil('slog3', { exposicao: Number.NaN }), /logExposicao/);
  assert.deepEqual(await readdir(tmpdir()), antes);
});
