/*
 * Works in the system's own temporary folder, with the lists that renders write there. One test
 * kills a child process to leave a list behind, one forges a list, and the others run two `Lixo`
 * side by side in this process, where they share one list file. A list left over from one test
 * would upset the next, since `listas` counts whatever lies in that folder.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { esteProcesso } from './dono.ts';
import { existe } from './existe.ts';
import { filmeDoParcial, novoLixo, varrerRestos } from './lixo.ts';

const listas = async (): Promise<string[]> =>
  (await readdir(tmpdir())).filter((nome) => nome.startsWith('quobrin-lixo-'));

test('what a killed render left is removed by the next one, and nothing else', async () => {
  const alheio = join(pastaDeTeste(), 'filme.mp4');
  const parcial = join(pastaDeTeste(), 'filme.parcial.mp4');
  // Both go on the child's list, but outside the temporary folder only a name with `.parcial`
  // before its extension may be deleted.
  await Promise.all([alheio, parcial].map((arquivo) => writeFile(arquivo, 'x')));
  // It lists and makes a folder of frames, as a render does, and is gone before it can clean up.
  const programa = `
    import { mkdirSync, writeFileSync } from 'node:fs';
    import { novoLixo } from '${new URL('./lixo.js', import.meta.url)}';
    const lixo = novoLixo();
    const pasta = await lixo.temporario('qb-neural');
    mkdirSync(pasta);
    writeFileSync(pasta + '/000001.png', 'x');
    for (const caminho of ${JSON.stringify([alheio, parcial, join(tmpdir(), 'qb-x/../fora')])})
      await lixo.registrar(caminho);
    console.log(pasta);
    setInterval(() => {}, 1000);`;
  const filho = spawn(process.execPath, ['--input-type=module', '-e', programa]);
  // The child prints only after its last `registrar` has resolved, so by now its list on disk is
  // complete.
  const [saida] = await esperar('the child to name its folder', once(filho.stdout, 'data'));
  const pasta = String(saida).trim();

  await varrerRestos();
  assert.ok(await existe(join(pasta, '000001.png')), 'a render that still runs keeps its frames');

  filho.kill('SIGKILL');
  // Before the child has ended, the sweep could still take it for a running render and spare its
  // files.
  await esperar('the child to end', once(filho, 'exit'));
  await varrerRestos();
  const ficaram = await Promise.all([pasta, parcial, alheio].map(existe));
  assert.deepEqual(ficaram, [false, false, true]);
  assert.deepEqual(await listas(), []);
});

test('a list whose process number now belongs to another program is that of a dead render', async () => {
  const resto = join(tmpdir(), 'qb-rev-0-1.mov');
  await writeFile(resto, 'x');
  const { pid, inicio } = await esteProcesso();
  // The number is this process's own and alive, but a start 60 s off exceeds the 5 s that `vive`
  // tolerates, so the list counts as a dead render's.
  const lista = { pid, inicio: Number(inicio) - 60_000, caminhos: [resto] };
  await writeFile(join(tmpdir(), `quobrin-lixo-${pid}.json`), JSON.stringify(lista));
  await varrerRestos();
  assert.deepEqual([await existe(resto), await listas()], [false, []]);
});

test('renders side by side in one process keep their files apart', async () => {
  const [um, outro] = [novoLixo(), novoLixo()];
  // Both ask for the same name. The paths already listed are shared, so the second one gets `-2`
  // before its extension.
  const arquivos = await Promise.all([um, outro].map((lixo) => lixo.temporario('qb-rev-0', '.mov')));
  await Promise.all(arquivos.map((arquivo) => mkdir(arquivo)));
  await um.esvaziar();
  assert.deepEqual(await Promise.all(arquivos.map(existe)), [false, true]);
  // The shared list stays on disk as long as one of the two still has a path on it.
  assert.equal((await listas()).length, 1);
  await outro.esvaziar();
  assert.deepEqual([await existe(arquivos[1]!), await listas()], [false, []]);
});

test('a film is written beside its target, into a file that nobody has', async () => {
  const lixos = [novoLixo(), novoLixo()];
  const filme = join(pastaDeTeste(), 'aula 1.2.mp4');
  const parciais = await Promise.all(lixos.map((lixo) => lixo.parcialDe(filme)));
  // Three calls give two paths: the third repeats what the first `Lixo` got for this film.
  assert.equal(new Set([...parciais, await lixos[0]!.parcialDe(filme)]).size, 2);
  // Only the last extension moves: `aula 1.2.mp4` becomes something like `aula
  // 1.2.0a1b2c3d.parcial.mp4`, and the way back must leave the `.2` alone.
  assert.deepEqual(parciais.map(filmeDoParcial), [filme, filme]);
  assert.deepEqual(await Promise.all(parciais.map(existe)), [true, true]);
  for (const lixo of lixos) await lixo.esvaziar();
  assert.deepEqual(await Promise.all(parciais.map(existe)), [false, false]);
});
