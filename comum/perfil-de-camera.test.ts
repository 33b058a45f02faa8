/*
 * Checks that the stored choice and a file's colour tags together settle on one profile, by
 * running tables of cases through the four functions.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { detectarPerfil, gravarPerfil, lerPerfil, perfilDaImagem } from './perfil-de-camera.ts';

test('the colour tags of a file tell its profile', () => {
  const casos: [string | undefined, string | undefined, string | null][] = [
    ['arib-std-b67', 'bt2020', 'hlg'],
    ['ARIB-STD-B67', undefined, 'hlg'],
    ['smpte2084', 'bt2020', 'pq'],
    ['unknown', 'BT2020', 'celular'],
    [undefined, 'bt2020', 'celular'],
    ['bt709', 'bt2020', null],
    [undefined, undefined, null],
  ];
  // An absent tag becomes an empty text here, which detectarPerfil reads just like a missing one.
  for (const [transfer = '', primaries = '', perfil] of casos)
    assert.equal(detectarPerfil({ transfer, primaries }), perfil, `${transfer} ${primaries}`);
});

test('a chosen profile holds against the colour tags, and so does the choice of none', () => {
  const hlg = { transfer: 'arib-std-b67', primaries: 'bt2020' };
  const casos: [gravado: string, naLista: string, daImagem: string | null][] = [
    ['nenhum', 'nenhum', 'hlg'],
    ['', 'nenhum', 'hlg'],
    [gravarPerfil('nenhum'), 'nenhum', null],
    [gravarPerfil('slog3'), 'slog3', 'slog3'],
  ];
  // The tags say hlg. Rows that store no choice fall through to them, while the stored "bruto"
  // gives null.
  for (const [log, naLista, daImagem] of casos)
    assert.deepEqual([lerPerfil(log), perfilDaImagem(log, hlg)], [naLista, daImagem], log);
});
