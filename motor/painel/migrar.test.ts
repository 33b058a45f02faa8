/*
 * Works in throwaway folders: the migration first runs with nothing to copy, then twice over old
 * data that the new folder partly has already.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../testes/midia.ts';
import { migrarDados } from './migrar.ts';

test('data of an older version come along once, and replace nothing', async () => {
  const antiga = join(pastaDeTeste(), 'ENTREGAS');
  const nova = join(pastaDeTeste(), 'dados', 'quobrin');
  // No old item exists yet, so `copiar` returns for each name before it creates a folder.
  await migrarDados(antiga, nova);

  mkdirSync(join(antiga, 'projetos', 'a'), { recursive: true });
  writeFileSync(join(antiga, 'projetos', 'a', 'um.qbrn.json'), 'um');
  // `outro.json` is not in `ITENS` and must stay behind. The open mode 0o644 shows that 0o600 on
  // the copied config comes from the migration.
  for (const nome of ['config.json', 'aprendizado.json', 'outro.json'])
    writeFileSync(join(antiga, nome), 'antigo', { mode: 0o644 });
  mkdirSync(nova, { recursive: true });
  writeFileSync(join(nova, 'aprendizado.json'), 'novo');

  for (let vez = 0; vez < 2; vez++) {
    await migrarDados(antiga, nova);
    assert.deepEqual(readdirSync(nova).sort(), ['aprendizado.json', 'config.json', 'projetos']);
    assert.equal(readFileSync(join(nova, 'aprendizado.json'), 'utf8'), 'novo');
    assert.equal(readFileSync(join(nova, 'projetos', 'a', 'um.qbrn.json'), 'utf8'), 'um');
    assert.equal(statSync(join(nova, 'config.json')).mode & 0o777, 0o600);
    // By the second pass the new config exists, so this change must not reach it.
    writeFileSync(join(antiga, 'config.json'), 'mudou');
  }
  assert.equal(readFileSync(join(nova, 'config.json'), 'utf8'), 'antigo');
});
