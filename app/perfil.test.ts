/*
 * Runs `perfilDaJanela` twice on a temporary data folder: once with old drafts to move, and once
 * when the profile already exists.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../testes/midia.ts';
import { perfilDaJanela } from './perfil.ts';

test("the window's profile is no folder of the person's, and takes the drafts along that lay there once", () => {
  const dados = pastaDeTeste();
  const escrever = (...partes: string[]): void => {
    mkdirSync(dirname(join(dados, ...partes)), { recursive: true });
    // The content is the name of the top folder, so a later read tells where a file came from.
    writeFileSync(join(dados, ...partes), partes[0]!);
  };
  for (const nome of ['config.json', 'Local Storage/rascunho', 'IndexedDB/copias']) escrever('quobrin', nome);

  const perfil = perfilDaJanela(dados);
  // Compared in lower case, as a disk that ignores case would do.
  assert.notEqual(perfil.toLowerCase(), join(dados, 'quobrin').toLowerCase());
  assert.deepEqual(readdirSync(join(dados, 'quobrin')), ['config.json']);
  assert.equal(readFileSync(join(perfil, 'Local Storage/rascunho'), 'utf8'), 'quobrin');

  // An older Quobrin ran once more, and left a draft of its own.
  escrever('quobrin', 'IndexedDB/copias');
  // The second call finds the profile made and moves nothing, so this newer draft must survive.
  escrever('Quobrin Janela', 'IndexedDB/copias');
  assert.equal(perfilDaJanela(dados), perfil);
  assert.equal(readFileSync(join(perfil, 'IndexedDB/copias'), 'utf8'), 'Quobrin Janela');
});
