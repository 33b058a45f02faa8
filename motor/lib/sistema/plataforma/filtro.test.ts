/*
 * Tests the escaping twice: as exact text, and by letting ffmpeg open a file through it.
 */
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../../testes/midia.ts';
import { exigirPrograma } from '../processo.ts';
import { caminhoParaFiltro, valorParaFiltro } from './filtro.ts';
import { EH_WIN } from './maquina.ts';
import { bin } from './programas.ts';

test('values are escaped for both levels of the filter syntax', () => {
  // In 10:30 the first pass puts one backslash before the colon and the second doubles it. An
  // apostrophe is escaped by both passes, which makes three; comma, semicolon and brackets only by
  // the second, which makes one.
  const casos = [
    ['Kodak, 2383.cube', String.raw`Kodak\, 2383.cube`],
    ["Don't", String.raw`Don\\\'t`],
    ['a;b[1]', String.raw`a\;b\[1\]`],
    ['10:30', String.raw`10\\:30`],
    ['\\', '\\\\\\\\'],
    ['50% = "é"', '50% = "é"'],
  ] as const;
  for (const [valor, esperado] of casos) assert.equal(valorParaFiltro(valor), esperado);
  assert.equal(caminhoParaFiltro('C:\\LUTs\\a.cube'), String.raw`C\\:/LUTs/a.cube`);
});

test('ffmpeg finds a file whose name holds every special character', async () => {
  const nome = `it's 10:30, "a" [b];c=%d é.cube`;
  // Windows takes no colon and no quotation mark in a name, but has a colon in every path.
  const lut = join(pastaDeTeste(), EH_WIN ? nome.replace(/[:"]/g, '') : nome);
  // The eight corners of the colour cube, each mapped to itself, with red changing fastest as the
  // format wants.
  const pontos = [0, 1].flatMap((b) => [0, 1].flatMap((g) => [0, 1].map((r) => `${r} ${g} ${b}`)));
  writeFileSync(lut, `LUT_3D_SIZE 2\n${pontos.join('\n')}\n`);
  // The comma and the second filter after the path show that the name also ends where it should.
  await exigirPrograma(bin('ffmpeg'), [
    ...['-v', 'error', '-f', 'lavfi', '-i', 'color=s=16x16', '-frames:v', '1'],
    ...['-vf', `lut3d=file=${caminhoParaFiltro(lut)},scale=8:8`, '-f', 'null', '-'],
  ]);
});
