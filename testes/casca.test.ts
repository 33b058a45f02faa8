// The desktop shell with the real engine as its child.

import assert from 'node:assert/strict';
import { once } from 'node:events';
import { mkdir, stat, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { consultar, iniciarMotor } from '../app/filhos.ts';
import { ensaiar } from '../app/hospedeiro-de-teste.ts';
import { esperar } from './esperar.ts';
import { subirMotor } from './motor.ts';

/**
 * The first test hands a real engine to a rehearsed shell, finds the engine's address in the
 * shell's record of what it did, and then asks the engine itself over HTTP which project files may
 * be read. The next two call `consultar` without starting an engine. The last starts one alone and
 * compares the names of the fields in its answers.
 */
const DA_PAGINA = { headers: { 'X-Quobrin': '1' } };

test('a project handed over passes, its folder only where browsing would open it; a quit ends the engine', async (t) => {
  // Port 0 lets the system choose a free one, which is why the address has to be looked up below.
  const motor = iniciarMotor({ QUOBRIN_PORTA: '0' });
  t.after(() => motor.kill());
  const cena = ensaiar({ iniciarMotor: () => motor });
  await esperar('the shell to start', cena.app().pronto());
  const endereco = /http:\/\/[\d.:]+/.exec(
    cena.feitos.find((feito) => feito.startsWith('carregar')) ?? '',
  )?.[0];
  const ler = async (arquivo: string): Promise<number> =>
    (await fetch(`${endereco}/api/projeto?${new URLSearchParams({ arquivo })}`, DA_PAGINA)).status;
  // `abrirArquivo` is not awaited, so the permission is polled for until it shows.
  const lerQuandoPassar = (arquivo: string) =>
    esperar(`${arquivo} to be allowed`, async () => (await ler(arquivo)) === 200);

  // Only the first file of the pair is handed over; the second tells whether its folder came
  // along. The 403 beforehand proves that the handover is what opens the first.
  const projetosEm = async (pasta: string): Promise<[string, string]> => {
    const par: [string, string] = [
      join(homedir(), pasta, 'a.qbrn.json'),
      join(homedir(), pasta, 'b.qbrn.json'),
    ];
    await mkdir(dirname(par[0]), { recursive: true });
    for (const arquivo of par) await writeFile(arquivo, '{"versao":2,"trilhas":[]}');
    assert.equal(await ler(par[0]), 403);
    cena.app().abrirArquivo(par[0]);
    await lerQuandoPassar(par[0]);
    return par;
  };
  const [[, naCasa], [, naOculta]] = [await projetosEm(''), await projetosEm('.oculta')];
  await lerQuandoPassar((await projetosEm('trabalho'))[1]);
  // In the home folder itself and in a hidden one, b stays refused although a, beside it, already
  // passes. In `trabalho` b passes too.
  assert.deepEqual([await ler(naCasa), await ler(naOculta)], [403, 403]);

  // Listening starts before the quit, or an engine that ended quickly would be missed.
  const fim = once(motor, 'exit');
  cena.sair();
  await esperar('the engine to end', fim);
  assert.deepEqual((await cena.ate(/^fim/)).slice(-2), ['fechada', 'fim']);
});

test("the engine's code answers the shell without an engine, and tells a failure as one", async () => {
  const [{ ok }, luts] = await Promise.all([consultar('ambiente', null), consultar('recurso', ['luts'])]);
  assert.equal(ok, true);
  assert.match(luts, /recursos.luts$/);
  // `JSON.parse` gives `any`, which lets a number past the type checker, so the call fails only
  // when it runs.
  await assert.rejects(consultar('recurso', JSON.parse('[1]')), /must be of type string/);
});

test('every folder that the help menu opens is there, and so is the icon of the Dock', async () => {
  const pastas = [
    consultar('fontes', null),
    ...['luts', 'licencas'].map((nome) => consultar('recurso', [nome])),
  ];
  for (const pasta of await Promise.all(pastas)) assert.ok((await stat(pasta)).isDirectory(), pasta);
  assert.ok((await stat(await consultar('recurso', ['marca', 'quobrin-1024.png']))).isFile());
});

test('the engine tells its environment and its receipt, and asks the system only when told to', async (t) => {
  const motor = await subirMotor();
  t.after(motor.parar);
  const campos = async (rota: string): Promise<string[]> =>
    Object.keys(await (await motor.pedir(rota)).json());
  assert.deepEqual(await campos('/api/ambiente'), ['ok', 'faltando', 'tudo']);
  // An empty `verificar` counts as not asking: the answer ends at `total`, and only with 1 does
  // `verificacao` come last.
  assert.equal((await campos('/api/rede?verificar=')).at(-1), 'total');
  assert.equal((await campos('/api/rede?verificar=1')).at(-1), 'verificacao');
});
