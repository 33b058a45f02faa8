/*
 * Builds a package folder on disk and checks which paths are accepted as files of a package.
 */
import assert from 'node:assert/strict';
import { mkdirSync, realpathSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaReferencias } from '../../sistema/pastas.ts';
import { arquivoDePacote } from './pacotes.ts';

test('only a file that really lies in a package counts as one of its files', async () => {
  const pacote = join(pastaReferencias(), 'um');
  mkdirSync(join(pacote, 'pasta'), { recursive: true });
  for (const nome of ['receita.json', '../solto.json', '../../fora.json'])
    writeFileSync(join(pacote, nome), '');
  symlinkSync(join(pacote, '../../fora.json'), join(pacote, 'elo.json'));

  assert.equal(await arquivoDePacote(`${pacote}/receita.json`), realpathSync(`${pacote}/receita.json`));
  // The first two lie above the package, the link resolves to the outer file, a folder is no file,
  // and the last two make `realpath` fail.
  for (const nome of ['../solto.json', '../../fora.json', 'elo.json', 'pasta', 'nada.json', 'a\0b'])
    assert.equal(await arquivoDePacote(`${pacote}/${nome}`), null, nome);
});
