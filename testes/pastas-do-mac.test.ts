// The running engine among the folders of a Mac.

import assert from 'node:assert/strict';
import { mkdir, open } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';
import { esperar } from './esperar.ts';
import { pastaDeTeste } from './midia.ts';
import { subirMotor } from './motor.ts';

test('a folder that is not released is told as such; a disk that does not answer holds neither the engine nor its end', {
  skip: process.platform === 'win32' && 'Windows has no such pipes',
}, async (t) => {
  // A named pipe plays the disk: opening it for reading blocks until somebody opens it for
  // writing.
  const cano = join(pastaDeTeste(), 'rede');
  await exigirPrograma('mkfifo', [cano]);
  const motor = await subirMotor({
    QUOBRIN_DISCO_MUDO: cano,
    NODE_OPTIONS: `--import=${new URL('pastas-do-mac.js', import.meta.url).href}`,
  });
  t.after(() => motor.processo.kill('SIGKILL'));
  const temRede = async (rota: string): Promise<boolean> =>
    (await (await motor.pedir(rota)).text()).includes('/Volumes/Rede');
  // Nobody has opened the pipe for writing yet, so both routes must answer without the disk
  // instead of waiting for it.
  assert.deepEqual([await temRede('/api/pastas'), await temRede('/api/pastas-saida')], [false, false]);

  const casa = `/api/listar?dir=${encodeURIComponent(homedir())}`;
  assert.equal((await motor.pedir(casa)).status, 200);
  const documentos = join(homedir(), 'Documents');
  // Not recursive, so it rejects if the folder already exists: the test needs a home without one.
  await mkdir(documentos);
  const negada = await motor.pedir(`/api/listar?dir=${encodeURIComponent(documentos)}`);
  assert.match(await negada.text(), /^{"erro":"o sistema não deixa .* Ajustes do Sistema › /);

  // This opening completes only when a reader has come, which proves that the disk was asked.
  // While it stays open the disk answers; closing it further down makes the disk mute again.
  const escrita = await esperar('the disk to be asked', open(cano, 'w'));
  await esperar('the disk to be offered', () => temRede('/api/pastas'));
  await esperar('the disk to be offered for films', () => temRede('/api/pastas-saida'));

  // It is lost while a film with clips from there is open.
  const projeto = { trilhas: [{ tipo: 'video', clipes: [{ caminho: '/Volumes/Rede/0.mp4', saida: 1 }] }] };
  await motor.pedir('/api/projeto', { nome: 'da-rede', projeto });
  await escrita.close();
  const doDisco = Array.from({ length: 8 }, (_, i) => `/api/existe?f=/Volumes/Rede/${i}.mp4`);
  // Nine requests at once, more than the four threads that Node's pool has by default. If the
  // engine itself opened the disk, listing the home folder would get no thread.
  const semResposta = [...doDisco, '/api/listar?dir=/Volumes/Rede'].map((rota) => motor.pedir(rota));
  // The requests may fail when the engine stops. Settling them from the start keeps such a failure
  // from ending the test as an unhandled rejection.
  const perdidas = Promise.allSettled(semResposta);
  assert.equal(await temRede('/api/pastas-saida'), false);
  assert.equal((await motor.pedir(casa)).status, 200);
  assert.match(await (await motor.pedir('/api/projetos')).text(), /"da-rede"/);
  await motor.parar();
  await perdidas;
});
