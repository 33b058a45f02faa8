import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, type TestContext, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { fingirMac } from '../testes/programas-do-mac.ts';
import assinarBinarios from './assinar-binarios.ts';

const saida = mkdtempSync(join(tmpdir(), 'pacote-'));
/**
 * The folder name must agree with the default `nome` below, from which the hook builds the
 * bundle's path.
 */
const ferramentas = join(saida, 'Quobrin.app/Contents/Resources/ferramentas');

/** Runs the hook, and gives what it printed. */
async function empacotar(t: TestContext, env: object, sistema = 'darwin', nome = 'Quobrin'): Promise<string> {
  // Both variables are reset before `env` is laid over them, so an identity from the developer's
  // shell or an earlier test doesn't decide the outcome.
  Object.assign(process.env, { CSC_NAME: '', APPLE_SIGNING_IDENTITY: '' }, env);
  // If the hook rejects, the restore below is skipped, and the test context undoes the mock when
  // the test ends.
  const log = t.mock.method(console, 'log', () => {});
  const packager = { appInfo: { productFilename: nome } };
  await assinarBinarios({ electronPlatformName: sistema, appOutDir: saida, packager });
  log.mock.restore();
  return log.mock.calls.map((chamada) => chamada.arguments[0]).join('\n');
}

describe('the signing hook', { skip: process.platform === 'win32' }, () => {
  mkdirSync(join(ferramentas, 'lib'), { recursive: true });
  // One file for each way to be chosen: `ggml.dylib` by its extension, `rosto` by its name without
  // an execute bit, and `outro` by its mode, since 0o641 & 0o111 is 1. `modelo.param` meets none
  // of them.
  const modos = { 'lib/ggml.dylib': 0o644, 'modelo.param': 0o644, outro: 0o641, rosto: 0o644 };
  for (const [nome, mode] of Object.entries(modos)) writeFileSync(join(ferramentas, nome), '', { mode });
  // The link bears a listed name, yet must not be signed; its target is signed once, as `outro`.
  symlinkSync('outro', join(ferramentas, 'ffmpeg'));

  test('signs every program and library, and then verifies each', async (t) => {
    const { chamadas } = fingirMac();
    const impresso = await empacotar(t, { APPLE_SIGNING_IDENTITY: 'Dev (X1)' });
    const direitos = fileURLToPath(new URL('direitos.plist', import.meta.url));
    const alvos = ['lib/ggml.dylib', 'outro', 'rosto'].map((nome) => join(ferramentas, nome));
    // The order is compared too: the last signature comes before the first verification.
    assert.deepEqual(chamadas(), [
      ...alvos.map(
        (alvo) =>
          `codesign|--force|--sign|Dev (X1)|--options|runtime|--timestamp|--entitlements|${direitos}|${alvo}`,
      ),
      ...alvos.map((alvo) => `codesign|--verify|--strict|${alvo}`),
    ]);
    assert.match(impresso, /assinando 3 binários embarcados com "Dev \(X1\)"\n {2}✓ 3 binários/);
    assert.match(readFileSync(direitos, 'utf8'), /allow-jit/);
  });

  test('lets the build go on when it has nothing to sign, or nothing to sign with', async (t) => {
    const { chamadas } = fingirMac();
    assert.equal(await empacotar(t, { CSC_NAME: 'Dev' }, 'win32'), '');
    assert.match(await empacotar(t, {}), /^\n.*sem Developer ID.*\n.*Gatekeeper.*\n.*CSC_NAME.*\n$/);
    // No `Vazio.app` exists, so the missing folder counts as one without programs.
    assert.match(await empacotar(t, { CSC_NAME: 'Dev' }, 'darwin', 'Vazio'), /nenhum binário embarcado/);
    assert.deepEqual(chamadas(), []);
  });

  test('fails at the first run of codesign that fails', async (t) => {
    const { chamadas } = fingirMac({ codesign: '[ "$1" != --verify ]' });
    await assert.rejects(empacotar(t, { CSC_NAME: 'Dev' }), /--verify .*ggml\.dylib falhou \(código 1\)/);
    assert.equal(chamadas().length, 4);
  });
});
