/*
 * Runs the generated macOS script for real on an app in a temporary home, with the system's own
 * programs replaced through `fingirMac`, whose `chamadas` lists the calls. `instalar` returns
 * while the script still waits for the app to end, so the tests follow its progress through the
 * log before they look at the folder. The Windows script is only compared as text.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { describe, type TestContext, test } from 'node:test';
import { esperar } from '../../../../testes/esperar.ts';
import { fingirMac } from '../../../../testes/programas-do-mac.ts';
import { bundleAtual, instalar } from './instalar.ts';
import { roteiroWin } from './roteiros.ts';

/**
 * The quote, the `$(x)` and the blank would each break a shell command that doesn't quote its
 * paths properly; the bundle's path below has a quote and a blank as well.
 */
const instalador = join(tmpdir(), "d'$(x) novo.dmg");
writeFileSync(instalador, 'novo');

/** An installed app that runs, in a home of its own. */
function appInstalado(t: TestContext) {
  // The log is looked for under HOME, so a fresh one keeps the runs apart.
  const casa = mkdtempSync(join(tmpdir(), 'casa-'));
  Object.assign(process.env, { HOME: casa, ELECTRON_RUN_AS_NODE: '1' });
  const bundle = join(casa, "Apps d'Ana/Quobrin.app");
  mkdirSync(bundle, { recursive: true });
  writeFileSync(join(bundle, 'programa'), 'antigo');
  // With its input left open, `cat` runs until it is killed, and so plays the app whose end the
  // script waits for.
  const processo = spawn('cat');
  t.after(() => processo.kill());
  const log = join(casa, 'Library/Logs/Quobrin-atualizacao.log');
  return {
    bundle,
    sair: () => processo.kill(),
    atualizar: () => instalar(instalador, { plataforma: 'darwin', bundle, pidPrincipal: processo.pid! }),
    noLog: (texto: RegExp) =>
      esperar(`${texto} in the log`, () => existsSync(log) && texto.test(readFileSync(log, 'utf8'))),
    // Lists the folder around the bundle too, so that a forgotten ".novo" copy would show.
    conteudo: () => [readdirSync(dirname(bundle)), readFileSync(join(bundle, 'programa'), 'utf8')],
  };
}

describe('the macOS script', { skip: process.platform === 'win32' }, () => {
  test('swaps the bundle once, and only after the app has ended', async (t) => {
    const { chamadas } = fingirMac();
    const app = appInstalado(t);
    await app.atualizar();
    await app.noLog(/atualizando/);
    // The person cancels the close question, and later installs again.
    await app.atualizar();
    await app.noLog(/atualizando.*atualizando/s);
    // Two scripts are waiting now, and neither may touch anything while the app lives.
    assert.deepEqual([chamadas(), app.conteudo()], [[], [['Quobrin.app'], 'antigo']]);

    app.sair();
    // Once the app ends, one script finds itself replaced and gives up; the other does the swap.
    // That is why each program appears only once in the calls.
    await app.noLog(/substituído/);
    await app.noLog(/trocado.*reaberto/s);
    assert.deepEqual(app.conteudo(), [['Quobrin.app'], 'novo']);
    const montagem = join(tmpdir(), `qb-atualizar-${process.pid}`);
    // The new bundle is copied beside the old one first, so the old one stays whole until the copy
    // is complete.
    assert.deepEqual(chamadas(), [
      `hdiutil|attach|${instalador}|-nobrowse|-readonly|-noverify|-mountpoint|${montagem}`,
      `ditto|${montagem}/Quobrin.app|${app.bundle}.novo`,
      `hdiutil|detach|${montagem}|-force|-quiet`,
      `open|${app.bundle}`,
    ]);
    assert.equal(existsSync(montagem), false);
  });

  test('leaves the old bundle when the copy fails half way', async (t) => {
    // Creates the target and then fails, as a copy that breaks off would. The half-made folder
    // must be gone afterwards and the old app opened again.
    fingirMac({ ditto: 'mkdir "$2"; exit 1' });
    const app = appInstalado(t);
    app.sair();
    await app.atualizar();
    await app.noLog(/FALHOU a troca.*reaberto/s);
    assert.deepEqual(app.conteudo(), [['Quobrin.app'], 'antigo']);
  });
});

test('the Windows script survives accents and percent signs in its paths', () => {
  const troca = {
    instalador: 'C:\\João\\100%\\novo.exe',
    exe: 'C:\\%Q%\\Quobrin.exe',
    pidPrincipal: 42,
    reabrir: true,
  };
  const linhas = roteiroWin(troca).split('\r\n');
  // The code page has to be UTF-8 before any line with an accent is read.
  assert.equal(linhas[0], '@chcp 65001 >nul');
  // The blanks around the number keep 42 from matching 142 or 420.
  assert.ok(linhas.includes('tasklist /FI "PID eq 42" /NH | find " 42 " >nul || goto troca'));
  // In a batch file "%%" stands for one percent sign; a single pair around Q would be read as a
  // variable.
  assert.deepEqual(linhas.slice(-4), [
    ':troca',
    '"C:\\João\\100%%\\novo.exe" /S',
    'start "" "C:\\%%Q%%\\Quobrin.exe"',
    '',
  ]);
  // Without a usable process number there is nothing to wait for, so the script goes without that
  // step.
  assert.doesNotMatch(roteiroWin({ ...troca, pidPrincipal: Number.NaN, reabrir: false }), /tasklist|start/);
});

test('an installation that cannot work is refused with the way out', async () => {
  await assert.rejects(instalar(`${instalador}.sumiu`), /não está mais no disco/);
  await assert.rejects(instalar(instalador, { plataforma: 'linux' }), /ainda não existe para este sistema/);
  await assert.rejects(instalar(instalador, { plataforma: 'darwin' }), /só funciona no aplicativo instalado/);
  await assert.rejects(
    instalar(instalador, { plataforma: 'darwin', bundle: '/nao/existe/Quobrin.app' }),
    /não tenho permissão para atualizar em \/nao\/existe —/,
  );
});

// "/x.apple" only begins like a bundle's ending and must not count, and the helper's own bundle
// lies inside the one to be swapped.
test('the bundle is the outermost one around the executable', () => {
  assert.equal(
    bundleAtual('/x.apple/Q.app/Contents/Frameworks/Helper.app/Contents/MacOS/h'),
    '/x.apple/Q.app',
  );
});
