import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { darSinal, temSinal } from './sinal.ts';

test('a process is known by its pipe, and not by its number alone', async (t) => {
  // Other systems than Windows take the pipe's name for that of a file.
  const aqui = process.cwd();
  process.chdir(pastaDeTeste());
  t.after(() => process.chdir(aqui));
  const eu = { pid: process.pid, inicio: 1234 };
  assert.equal(await darSinal(eu), true);
  assert.deepEqual(
    [await temSinal(eu), await temSinal(eu), await temSinal({ ...eu, inicio: 99 })],
    [true, true, false],
  );
});
