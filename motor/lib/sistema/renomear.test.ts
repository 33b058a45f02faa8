/*
 * Checks what becomes of refused renames by putting mocks in place of functions of
 * node:fs/promises, with a clock that can jump ahead at each try. The mocks reach named imports
 * only through syncBuiltinESMExports, which therefore runs once they are set and again once they
 * are removed.
 */
import assert from 'node:assert/strict';
import fs from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { codigoDoErro } from '../../../comum/erros.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { renomear } from './renomear.ts';
import { tomarNome } from './tomar-nome.ts';

const falhar = (code: string) => () => Promise.reject(Object.assign(new Error(code), { code }));

/** Counts the tries. Of them the first `vezes` are refused, and each takes as long as `segundos`. */
function recusar(t: TestContext, code: string, vezes: number, segundos = 0): () => number {
  const { rename } = fs;
  // The count rises only when a call has ended, so with `vezes` at 3 the calls that see 0, 1 and 2
  // are refused and the fourth reaches the real rename.
  const { mock } = t.mock.method(fs, 'rename', (...nomes: Parameters<typeof rename>) =>
    mock.callCount() < vezes ? falhar(code)() : rename(...nomes),
  );
  const agora = performance.now.bind(performance);
  // The real clock is bound beforehand, or this would call itself. With `segundos` at 2, three
  // tries put it 6 seconds ahead.
  t.mock.method(performance, 'now', () => agora() + mock.callCount() * segundos * 1000);
  syncBuiltinESMExports();
  t.after(() => {
    t.mock.restoreAll();
    syncBuiltinESMExports();
  });
  return () => mock.callCount();
}

test('a file that another program has open gets its name once that lets go, also where none stood', async (t) => {
  const [de, para] = [join(pastaDeTeste(), 'novo.parcial.mp4'), join(pastaDeTeste(), 'novo.mp4')];
  await fs.writeFile(de, 'x');
  const tentativas = recusar(t, 'EBUSY', 3, 2);
  assert.equal(await renomear(de, para), true);
  assert.deepEqual([tentativas(), await fs.readFile(para, 'utf8')], [4, 'x']);
});

test('nobody waits for what will not pass, nor for ever', async (t) => {
  const pasta = join(pastaDeTeste(), 'pasta');
  await fs.mkdir(pasta);
  const de = join(pastaDeTeste(), 'a');
  const protegido = join(pastaDeTeste(), 'protegido');
  await fs.writeFile(protegido, '', { mode: 0o444 });
  const casos = [
    { code: 'ENOENT', para: join(pasta, 'b'), esperadas: 1 },
    { code: 'EPERM', para: pasta, esperadas: 1 },
    { code: 'EPERM', para: protegido, esperadas: 1 },
    { code: 'EACCES', para: join(pasta, 'b'), somenteLeitura: true, esperadas: 1 },
    // Each try takes two seconds.
    { code: 'EACCES', para: join(pasta, 'b'), esperadas: 5 },
  ];
  for (const { code, para, somenteLeitura, esperadas } of casos)
    await t.test(`${code} ${esperadas}`, async (t) => {
      // Set before `recusar`, whose sync publishes both mocks. With access refused too, the EACCES
      // that is otherwise tried five times is given up after one.
      if (somenteLeitura) t.mock.method(fs, 'access', falhar('EACCES'));
      const tentativas = recusar(t, code, 99, 2);
      assert.equal(await renomear(de, para).catch(codigoDoErro), code);
      assert.equal(tentativas(), esperadas);
    });
});

test('on a disk without links, a name that another program has filled meanwhile is taken', async (t) => {
  const [de, para] = [join(pastaDeTeste(), 'nosso'), join(pastaDeTeste(), 'disputado')];
  await fs.writeFile(de, 'ours');
  t.mock.method(fs, 'link', falhar('EPERM'));
  // Another program takes the name just as ours is refused: its file is fully written before the
  // rejection, and must survive.
  t.mock.method(fs, 'rename', async () => {
    await fs.writeFile(para, 'theirs');
    return falhar('EPERM')();
  });
  syncBuiltinESMExports();
  t.after(() => {
    t.mock.restoreAll();
    syncBuiltinESMExports();
  });
  assert.equal(await tomarNome(de, para), false);
  assert.equal(await fs.readFile(para, 'utf8'), 'theirs');
});
