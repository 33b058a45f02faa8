/*
 * Runs the watcher as a real process beside a shell command that ignores SIGINT, then checks what
 * it writes and which signal ends the recorder.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { esperar } from '../../../../testes/esperar.ts';

test('when the owner is gone, the watcher writes the quit line and kills a recorder that heeds nothing', async (t) => {
  // An ignored signal stays ignored across `exec`, so `sleep` is deaf too. The echo tells that the
  // trap is set.
  const surdo = spawn('sh', ['-c', 'trap "" INT; echo; exec sleep 600']);
  t.after(() => surdo.kill('SIGKILL'));
  const fim = once(surdo, 'exit');
  await esperar('the recorder to start', once(surdo.stdout, 'data'));
  const programa = fileURLToPath(new URL('vigia.js', import.meta.url));
  const vigia = spawn(process.execPath, [programa, JSON.stringify({ pid: surdo.pid })]);
  vigia.stdin.end();
  assert.equal(await esperar('the watcher to end', text(vigia.stdout)), 'q\n');
  assert.deepEqual(await esperar('the recorder to end', fim), [null, 'SIGKILL']);
});
