/*
 * Takes the digest of all source places, writes a file into `ferramentas/bin` and expects the
 * second digest to equal the first.
 */
import assert from 'node:assert/strict';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { raiz } from '../motor/lib/sistema/plataforma.ts';

test('a program that is fetched after a build does not make that build outdated', async () => {
  const { digital, FONTES } = await import(pathToFileURL(join(raiz(), 'ferramentas/digital.mjs')).href);
  const programas = join(raiz(), 'ferramentas/bin');
  // The process id keeps runs that overlap from writing and removing each other's file.
  const buscado = join(programas, `buscado-${process.pid}`);
  const antes = digital(FONTES);
  mkdirSync(programas, { recursive: true });
  writeFileSync(buscado, 'programa');
  try {
    assert.equal(digital(FONTES), antes);
  } finally {
    rmSync(buscado);
  }
});
