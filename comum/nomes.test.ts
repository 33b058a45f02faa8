import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nomeDeProjeto } from './nomes.ts';

test('a project keeps the letters of its name in any script, and fits on any disk', () => {
  const casos: [nome: string, noDisco: string][] = [
    ['Vídeo Ação', 'Vídeo-Ação'],
    ['Vi\u0301deo', 'Vídeo'],
    ['料理の動画', '料理の動画'],
    ['हिन्दी वीडियो', 'हिन्दी-वीडियो'],
    ['❤️ praia / 2.0_b-c', 'praia-2.0_b-c'],
    ['../x', 'x'],
    ['..\\CON:x', 'CON-x'],
    // Names of devices on Windows, whatever follows the dot.
    ['Con', '_Con'],
    ['aux.aula', '_aux.aula'],
    ['auxílio', 'auxílio'],
    ['///', 'sem-nome'],
    ['', 'sem-nome'],
    ['a'.repeat(200), 'a'.repeat(120)],
    ['語'.repeat(80), '語'.repeat(73)],
    // Outside the first 65,536 letters each takes two units, and half of one is no letter.
    [`a${'𠮷'.repeat(60)}`, `a${'𠮷'.repeat(54)}`],
    [`${'a'.repeat(119)}𠮷`, 'a'.repeat(119)],
  ];
  for (const [nome, noDisco] of casos) assert.equal(nomeDeProjeto(nome), noDisco, nome);
});
