/*
 * Lets several writers compete for one file through `gravarComTrava` and checks what ends up in
 * it. The rivals are child processes where a real death or two separate programs matter, otherwise
 * calls within this process, which the lock tells apart by their tickets alone. Mocked clocks
 * decide whether a ticket expires: a frozen `Date` keeps it valid, a jump makes it count as
 * abandoned.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { watch } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { esperar, PRAZO_LONGO } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { arquivoAprendizado } from '../fala/aprendizado.ts';
import { lerConfig } from './config.ts';
import { gravarComTrava } from './gravar.ts';

const novaPasta = (): Promise<string> => mkdtemp(join(pastaDeTeste(), 'trava-'));
/**
 * A quoted URL, ready to stand as the import specifier in a child's source.
 */
const modulo = (caminho: string): string => JSON.stringify(new URL(caminho, import.meta.url));

/** Resolved once the program has printed something. */
async function iniciar(programa: string) {
  const filho = spawn(process.execPath, ['--input-type=module', '-e', programa]);
  filho.stderr.pipe(process.stderr);
  await esperar("the child's first line", once(filho.stdout, 'data'));
  return filho;
}

test('two processes that teach terms and change settings at once keep all of both', async () => {
  const programa = (quem: string): string => `
    import { once } from 'node:events';
    import { ensinarTermo, salvar } from ${modulo('../fala/aprendizado.js')};
    import { mudarConfig } from ${modulo('./config.js')};
    console.log('pronto');
    await once(process.stdin.resume(), 'end');
    for (let n = 0; n < 20; n++) await mudarConfig({ ['${quem}' + n]: true });
    for (let n = 0; n < 100; n++) await salvar((estado) => ensinarTermo(estado, '${quem}' + n));`;
  const filhos = await Promise.all(['Termo', 'Nome'].map((quem) => iniciar(programa(quem))));
  // Both children have printed their line and wait for the end of their input, so they start
  // writing together.
  for (const filho of filhos) filho.stdin.end();
  await esperar('both to end', Promise.all(filhos.map((filho) => once(filho, 'exit'))), PRAZO_LONGO);
  const { lexico } = JSON.parse(await readFile(arquivoAprendizado(), 'utf8'));
  const ajustes = Object.keys(lerConfig()).filter((nome) => /^(?:Termo|Nome)/.test(nome));
  // 2 × 100 terms and 2 × 20 settings; an update that overwrote another's would leave fewer.
  assert.deepEqual([Object.keys(lexico).length, ajustes.length], [200, 40]);
});

test('of many that find the lock of a killed process, by any path, one writes at a time', async (t) => {
  const pasta = await novaPasta();
  await writeFile(join(pasta, 'conta'), '0');
  const morto = await iniciar(`
    import { gravarComTrava } from ${modulo('./gravar.js')};
    setInterval(() => {}, 1000);
    await gravarComTrava(${JSON.stringify(join(pasta, 'conta'))}, () => new Promise(() => console.log('minha')));`);
  morto.kill('SIGKILL');
  // Until the process is gone its number still counts as alive, and its ticket as valid.
  await esperar('the child to end', once(morto, 'exit'));
  // With the clock stopped no ticket expires: only its owner's death can free the lock.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  const somar = async (n: number): Promise<void> => {
    await symlink(pasta, `${pasta}-${n}`, 'junction');
    const conta = join(`${pasta}-${n}`, 'conta');
    // Read inside the callback: read earlier, two writers could start from the same number and the
    // sum would fall short of 6.
    await gravarComTrava(conta, async () => String(Number(await readFile(conta, 'utf8')) + 1));
  };
  await Promise.all([1, 2, 3, 4, 5, 6].map(somar));
  assert.deepEqual([await readFile(join(pasta, 'conta'), 'utf8'), await readdir(pasta)], ['6', ['conta']]);
});

test('an owner that hangs loses the lock, and can no longer write when it goes on', async (t) => {
  const pasta = await novaPasta();
  await symlink(pasta, `${pasta}-atalho`, 'junction');
  // As left by a process that was killed before it had a ticket.
  await mkdir(join(pasta, '.conta.trava'));
  const conferir = async (): Promise<void> => {
    // 11 seconds exceed the 10 of `VALIDADE`, so the first ticket counts as abandoned although its
    // process is alive.
    t.mock.timers.enable({ apis: ['Date'], now: Date.now() + 11_000 });
    await gravarComTrava(join(`${pasta}-atalho`, 'conta'), () => 'nova');
  };
  await assert.rejects(
    gravarComTrava(join(pasta, 'conta'), () => 'velha', { conferir }),
    /passou à frente/,
  );
  assert.deepEqual([await readFile(join(pasta, 'conta'), 'utf8'), await readdir(pasta)], ['nova', ['conta']]);
});

test('a process that was halted while it waited for the lock still writes', async (t) => {
  const conta = join(await novaPasta(), 'conta');
  const pasta = join(dirname(conta), '.conta.trava');
  await mkdir(pasta);
  // The number belongs to a running process, this one, so the ticket blocks until it is removed
  // below.
  const alheia = `${process.pid}-${Date.now()}-aa`;
  await writeFile(join(pasta, alheia), '');
  // The other ticket never expires, and each try lasts but a moment.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  const fichas = new Set<string>();
  const vigia = watch(pasta, (_, nome) => nome && fichas.add(nome));
  t.after(() => vigia.close());
  const escrita = gravarComTrava(conta, () => 'nova');
  // A new try makes a ticket with a new random part, so a name not seen before proves another try.
  const outraFicha = (vista = '') =>
    esperar('a try', () => [...fichas].find((nome) => nome !== alheia && nome !== vista));
  const vista = await outraFicha();
  // Bound before the mock, which would otherwise call itself.
  const agora = performance.now.bind(performance);
  // An hour passes at once, far more than the 30 seconds of `MAIOR_ESPERA`.
  t.mock.method(performance, 'now', () => agora() + 3_600_000);
  // If the write gave up, its rejection ends the test here instead of a wait for a ticket that
  // never comes.
  await Promise.race([escrita, outraFicha(vista)]);
  await rm(join(pasta, alheia));
  await escrita;
  assert.equal(await readFile(conta, 'utf8'), 'nova');
});
