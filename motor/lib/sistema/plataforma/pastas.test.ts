import assert from 'node:assert/strict';
import { chmodSync, existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../../testes/midia.ts';
import { MAQUINA, type Maquina, pacoteDe } from './maquina.ts';
import { discos, pastaDados, pastasDeMidia, pastaVideos, recursosDe } from './pastas.ts';
import { endurecerDados } from './permissoes.ts';

const CAMINHOS = new Set(['C:\\Users\\ana\\Videos', 'C:\\Users\\ana\\Desktop', 'E:\\', '/Users/ana/Movies']);

const WINDOWS: Maquina = {
  ...MAQUINA,
  sistema: 'win32',
  env: { APPDATA: 'C:\\Users\\ana\\AppData\\Roaming' },
  casa: 'C:\\Users\\ana',
  raiz: 'C:\\Quobrin',
  existe: (caminho) => CAMINHOS.has(caminho),
  listar: (pasta) => {
    if (pasta !== 'C:\\' && pasta !== 'E:\\') throw new Error('not ready');
    return [];
  },
};
const MAC: Maquina = { ...WINDOWS, sistema: 'darwin', env: {}, casa: '/Users/ana', raiz: '/Quobrin' };
const LINUX: Maquina = { ...MAC, sistema: 'linux', casa: '/home/ana' };

test('the data folder is where each system keeps such things', () => {
  const casos: [Maquina, string][] = [
    [WINDOWS, 'C:\\Users\\ana\\AppData\\Roaming\\Quobrin'],
    [{ ...WINDOWS, env: {} }, 'C:\\Users\\ana\\Quobrin'],
    [MAC, '/Users/ana/Library/Application Support/Quobrin'],
    [LINUX, '/home/ana/.config/quobrin'],
    [{ ...LINUX, env: { XDG_CONFIG_HOME: '' } }, '/home/ana/.config/quobrin'],
    [{ ...LINUX, env: { XDG_CONFIG_HOME: '/dados' } }, '/dados/quobrin'],
  ];
  for (const [maquina, esperada] of casos) assert.equal(pastaDados(maquina), esperada);
});

test("videos go to the system's folder, else to one of our own, and to the home folder only as a last resort", () => {
  assert.equal(pastaVideos(WINDOWS), 'C:\\Users\\ana\\Videos');
  assert.equal(pastaVideos(MAC), '/Users/ana/Movies');

  const casa = join(pastaDeTeste(), 'casa');
  assert.equal(pastaVideos({ ...MAQUINA, sistema: 'linux', casa }), join(casa, 'Quobrin'));
  assert.ok(existsSync(join(casa, 'Quobrin')));

  const arquivo = join(casa, 'arquivo');
  writeFileSync(arquivo, '');
  assert.equal(pastaVideos({ ...MAQUINA, sistema: 'linux', casa: arquivo }), arquivo);
});

test('media are offered from existing folders and from disks that can be read', () => {
  // C can be read too, but is no external disk.
  assert.deepEqual(discos(WINDOWS), [{ nome: 'Disco E:', caminho: 'E:\\' }]);
  assert.deepEqual(pastasDeMidia(WINDOWS), ['C:\\Users\\ana\\Videos', 'C:\\Users\\ana\\Desktop', 'E:\\']);

  const listar = (pasta: string): string[] => {
    if (pasta === '/Volumes') return ['Cartão', 'trancado'];
    if (pasta === '/Volumes/Cartão') return [];
    throw new Error('no entry');
  };
  assert.deepEqual(discos({ ...MAC, listar }), [{ nome: 'Cartão', caminho: '/Volumes/Cartão' }]);
  assert.deepEqual(discos({ ...LINUX, listar }), []);
});

test('an installed package gives its resources as real files outside the archive', () => {
  const pacote = pacoteDe(
    '/Apps/Quobrin.app/Contents/Resources/app.asar/dist/motor/lib/sistema/plataforma/maquina.js',
  );
  assert.equal(pacote, '/Apps/Quobrin.app/Contents/Resources');
  assert.equal(pacoteDe('/home/ana/quobrin/dist/motor/lib/sistema/plataforma/maquina.js'), null);

  const maquina: Maquina = {
    ...MAC,
    pacote,
    existe: (caminho) => caminho.endsWith('Resources/recursos/luts'),
  };
  assert.equal(recursosDe(maquina, 'luts'), '/Apps/Quobrin.app/Contents/Resources/recursos/luts');
  assert.equal(recursosDe(maquina, 'fontes'), '/Quobrin/recursos/fontes');
});

test('hardening closes the data folder and its private files to others, once', () => {
  const maquina: Maquina = { ...MAQUINA, sistema: 'linux', env: { XDG_CONFIG_HOME: pastaDeTeste() } };
  const dir = join(pastaDeTeste(), 'quobrin');
  const modo = (nome: string): number => statSync(join(dir, nome)).mode & 0o777;
  mkdirSync(dir);
  chmodSync(dir, 0o755);
  for (const nome of ['acervo.json', 'config.json', 'outro.json']) {
    writeFileSync(join(dir, nome), '{}');
    chmodSync(join(dir, nome), 0o644);
  }

  assert.deepEqual(endurecerDados(maquina), {
    dir,
    corrigidos: ['.', 'config.json', 'acervo.json'],
    aplicavel: true,
  });
  assert.deepEqual(['', 'config.json', 'acervo.json', 'outro.json'].map(modo), [0o700, 0o600, 0o600, 0o644]);
  assert.deepEqual(endurecerDados(maquina).corrigidos, []);
  assert.equal(endurecerDados(WINDOWS).aplicavel, false);
});
