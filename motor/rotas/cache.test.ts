/*
 * Fills both cache folders with files named as the program names them and with others that only
 * look alike, then has a running engine measure and empty them. The files are there before the
 * engine starts. The settings are tried in between, and the refused ones must leave the chosen
 * folder in force, as the measurement after them shows. At the end the folders are listed, so that
 * a file too many or too few shows by name.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../testes/midia.ts';
import { subirMotor } from '../../testes/motor.ts';
import { pastaDados } from '../lib/sistema/plataforma.ts';

test('emptying a cache deletes what the program made there, and nothing of the person', async () => {
  const proxies = join(pastaDeTeste(), 'minha pasta');
  const transcricoes = join(pastaDados(), 'transcricoes');
  const alheio = join(pastaDeTeste(), 'alheio.json');
  writeFileSync(alheio, 'alheio');
  const chave = '0123456789'.repeat(4);
  // A folder with the name of a cached file is neither counted nor deleted, in either cache.
  for (const pasta of [proxies, transcricoes]) mkdirSync(join(pasta, `${chave}.m4a`), { recursive: true });
  const criar = (pasta: string, nomes: readonly string[]) => {
    for (const nome of nomes) writeFileSync(join(pasta, nome), 'xx');
  };
  // An unfinished file that carries the id of a running process, here the test's own, must
  // survive. The one with 999999999 belongs to none and goes.
  const fazendo = `${chave}.${process.pid}-0.parcial.mp4`;
  const daPessoa = ['férias.mp4', `${chave}.mov`, `${chave}a.mp4`, `x${chave}.mp4`, fazendo];
  criar(proxies, [...daPessoa, `${chave}.mp4`, `${chave}.999999999-0.parcial.mp4`]);
  criar(transcricoes, ['um.json', '_hashes.json']);
  // The link leads to a file of six bytes outside the cache. It counts with that size, but
  // emptying takes the link alone, so `alheio.json` is still there at the end.
  symlinkSync(alheio, join(transcricoes, 'atalho.json'));

  const motor = await subirMotor();
  try {
    const pedir = async (caminho: string, corpo?: unknown) =>
      JSON.parse(await (await motor.pedir(caminho, corpo)).text());
    const padrao = await pedir('/api/cache-info');
    assert.deepEqual([padrao.limiteMB, padrao.aceleracaoHardware, padrao.proxies.arquivos], [2048, true, 0]);
    // An empty setting and a folder that doesn't exist yet are both accepted.
    for (const boa of ['', join(proxies, 'ainda', 'não existe')])
      assert.equal((await pedir('/api/config', { pastaCache: boa })).pastaCache, boa);
    await pedir('/api/config', { pastaCache: proxies, limiteCacheMB: 500, aceleracaoHardware: false });
    for (const [pastaCache, erro] of [
      ['~/prévias', /caminho completo/],
      [alheio, /não consigo gravar/],
      [join(alheio, 'dentro'), /não consigo gravar/],
    ] as const)
      assert.match((await pedir('/api/config', { pastaCache })).erro, erro);
    // With the disk of the chosen folder away, the temporary folder serves.
    renameSync(proxies, `${proxies} fora`);
    // A plain file takes the folder's name, so that the engine can't just create the folder again.
    writeFileSync(proxies, '');
    assert.equal((await pedir('/api/cache-info')).proxies.pasta, padrao.proxies.pasta);
    rmSync(proxies);
    renameSync(`${proxies} fora`, proxies);
    // Seven files of two bytes make 14. The readings are two files of two bytes and the link's
    // six, 10 in all.
    assert.deepEqual(await pedir('/api/cache-info'), {
      proxies: { pasta: proxies, arquivos: 7, bytes: 14 },
      transcricao: { pasta: transcricoes, arquivos: 3, bytes: 10 },
      limiteMB: 500,
      aceleracaoHardware: false,
    });

    // Without a target the proxies are emptied: the finished file and the abandoned one go, and
    // the five others stay.
    assert.deepEqual(await pedir('/api/cache-limpar', {}), { apagados: 2 });
    assert.deepEqual(readdirSync(proxies).sort(), [...daPessoa, `${chave}.m4a`].sort());
    assert.deepEqual(await pedir('/api/cache-limpar', { alvo: 'transcricao' }), { apagados: 3 });
    assert.deepEqual(readdirSync(transcricoes), [`${chave}.m4a`]);
    assert.deepEqual(readdirSync(pastaDeTeste()).sort(), ['alheio.json', 'minha pasta']);
  } finally {
    await motor.parar();
  }
});
