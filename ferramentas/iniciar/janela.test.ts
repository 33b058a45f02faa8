/*
 * Runs `abrirJanela` and `baixarPrograma` on throwaway trees in which a few lines of script serve
 * as Electron's `install.js`. Node really runs that script, and what it leaves in `dist` and
 * `path.txt` decides the result. System and Node version go in as arguments, so one machine can
 * act out several.
 */
import assert from 'node:assert/strict';
import { mkdir, mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { MAQUINA } from '../../motor/lib/sistema/plataforma.ts';
import { baixarPrograma } from './hospedeiro.ts';
import { abrirJanela, type FimDaJanela } from './janela.ts';

/** A tree whose Electron package has this installer. */
async function arvoreCom(instalador: string): Promise<{ raiz: string; pacote: string }> {
  const raiz = await mkdtemp(join(tmpdir(), 'raiz-'));
  const pacote = join(raiz, 'node_modules', 'electron');
  await mkdir(join(pacote, 'dist'), { recursive: true });
  await writeFile(join(pacote, 'install.js'), instalador);
  return { raiz, pacote };
}

/**
 * `path.txt` holds a name relative to `dist`, as `programaDaJanela` expects. `programa` lands
 * between single quotes in the generated script, so it must contain none.
 */
function queInstala(programa: string): string {
  return `const { writeFileSync } = require('node:fs');
    writeFileSync(__dirname + '/dist/janela', '#!/bin/sh\\n${programa}', { mode: 0o755 });
    writeFileSync(__dirname + '/path.txt', 'janela');`;
}

test('the window opens where its program can be had and runs; otherwise the reason is told', async (t) => {
  t.mock.method(console, 'log', () => {});
  const env = { DISPLAY: ':0', ELECTRON_RUN_AS_NODE: '1' };
  const casos: [instalador: string, env: NodeJS.ProcessEnv, FimDaJanela][] = [
    ['', {}, { motivo: 'não há tela gráfica' }],
    ['process.exit(1)', env, { motivo: 'não consegui baixar o Electron' }],
    [queInstala('exit 127'), env, { motivo: 'o Electron não abriu (código 127)' }],
    [queInstala('echo "$2$ELECTRON_RUN_AS_NODE" > "$1/visto"'), env, { codigo: 0 }],
  ];
  for (const [instalador, env, fim] of casos) {
    const { raiz } = await arvoreCom(instalador);
    assert.deepEqual(
      await abrirJanela(['a.qbrn.json'], () => {}, { ...MAQUINA, sistema: 'linux', env, raiz }, '22.12.0'),
      fim,
    );
    // `$1` is the tree and `$2` the project, since the program gets `[raiz, ...args]`. Had the
    // switch in `env` come through, the file would read `a.qbrn.json1`.
    if ('codigo' in fim) assert.equal(await readFile(join(raiz, 'visto'), 'utf8'), 'a.qbrn.json\n');
  }
});

test('a Node that is too old for the installer is named as the reason', async (t) => {
  t.mock.method(console, 'log', () => {});
  const { raiz } = await arvoreCom('process.exit(1)');
  const abrir = (node: string) => abrirJanela([], () => {}, { ...MAQUINA, sistema: 'darwin', raiz }, node);
  for (const node of ['20.18.3', '21.7.3', '22.11.0'])
    assert.deepEqual(await abrir(node), {
      motivo: `para baixar o Electron é preciso o Node 20.19, ou 22.12 ou mais novo; este é o ${node}`,
    });
  // These get as far as the installer, whose exit 1 gives the other reason.
  for (const node of ['20.19.0', '23.0.0'])
    assert.deepEqual(await abrir(node), { motivo: 'não consegui baixar o Electron' });
});

test('a download may be silent for half a minute', async (t) => {
  // Given no replacement, the mock records the call and still sets the real timer.
  const vigia = t.mock.method(globalThis, 'setInterval');
  await baixarPrograma((await arvoreCom('')).pacote);
  assert.equal(vigia.mock.calls[0]?.arguments[1], 30_000);
});

test('a download that stands still is given up', async () => {
  // Stays alive but writes nothing: the first check, after 200 ms, finds the same 0 bytes as at
  // the start and aborts.
  const { pacote } = await arvoreCom('setInterval(() => {}, 1000)');
  assert.equal(await baixarPrograma(pacote, 200), null);
});
