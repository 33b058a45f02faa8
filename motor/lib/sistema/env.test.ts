/*
 * Feeds `carregar` one `.env` text with a case per line and compares the whole resulting
 * environment, so a line that should have been skipped fails the test just as a wrong value does.
 */
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { carregar } from './env.ts';

test('the file fills what the environment leaves unset or empty', () => {
  // `DUAS=` sets an empty string, which still counts as unset, so `segunda` fills it and
  // `terceira` comes too late. Lower-case names and `export` don't match the pattern.
  const linhas = [
    '# comentário',
    'QB_PROBE_TIMEOUT_MS=9000',
    'JA_TEM=do arquivo',
    'VAZIA=do arquivo',
    '  COM_BRANCOS  =  valor  ',
    'ASPAS=\'um "dois" três\'',
    'SO_UMA="aberta',
    'WINDOWS=valor\r',
    'CERQUILHA=valor # também é valor',
    'DUAS=',
    'DUAS=segunda',
    'DUAS=terceira',
    'minuscula=não',
    'export EXPORTADA=não',
  ];
  writeFileSync(join(pastaDeTeste(), '.env'), linhas.join('\n'));
  const env: NodeJS.ProcessEnv = { JA_TEM: 'do sistema', VAZIA: '' };
  assert.equal(carregar(pastaDeTeste(), env), true);
  assert.deepEqual(env, {
    QB_PROBE_TIMEOUT_MS: '9000',
    JA_TEM: 'do sistema',
    VAZIA: 'do arquivo',
    COM_BRANCOS: 'valor  ',
    ASPAS: 'um "dois" três',
    SO_UMA: 'aberta',
    WINDOWS: 'valor',
    CERQUILHA: 'valor # também é valor',
    DUAS: 'segunda',
  });
  assert.equal(carregar(join(pastaDeTeste(), 'sem'), env), false);
});
