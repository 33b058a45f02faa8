/*
 * Walks the code for folders, disks and permissions through Windows, macOS and Linux on one
 * machine, by handing it made-up Maquina records. These build on one another by spreading, so a
 * change to WINDOWS reaches MAC and LINUX unless they replace the field. Where files must really
 * be written, the record starts from MAQUINA and points into a test folder. The disk code
 * remembers open questions and silent disks for the whole process, so the tests share that memory.
 */
import assert from 'node:assert/strict';
import { chmodSync, existsSync, mkdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import { pastaDeTeste } from '../../../../testes/midia.ts';
import { discoResponde, discos } from './discos.ts';
import { MAQUINA, type Maquina, pacoteDe } from './maquina.ts';
import { pastaDados, pastasDeMidia, pastaVideos, recursosDe } from './pastas.ts';
import { endurecerDados } from './permissoes.ts';

/**
 * MAC and LINUX inherit this set together with existe, which is why a Mac path stands among those
 * of Windows.
 */
const CAMINHOS = new Set(['C:\\Users\\ana\\Videos', 'C:\\Users\\ana\\Desktop', 'E:\\', '/Users/ana/Movies']);

/** Folders that can be listed, where all others can't. */
function respondem(...listaveis: string[]): Maquina['espreitar'] {
  // Every folder is answered for before the promise settles. One left out would count as overdue,
  // and discos would skip it in later tests.
  return async (pastas, aoResponder) => {
    for (const [i, pasta] of pastas.entries()) aoResponder(i, listaveis.includes(pasta));
  };
}

/**
 * Spreading reads the getters of MAQUINA once and leaves plain values. The real listar and tocar
 * stay in place, so a test that must not touch this machine's disks replaces them.
 */
const WINDOWS: Maquina = {
  ...MAQUINA,
  sistema: 'win32',
  env: { APPDATA: 'C:\\Users\\ana\\AppData\\Roaming' },
  casa: 'C:\\Users\\ana',
  raiz: 'C:\\Quobrin',
  existe: (caminho) => CAMINHOS.has(caminho),
  espreitar: respondem('C:\\', 'E:\\'),
};
const MAC: Maquina = { ...WINDOWS, sistema: 'darwin', env: {}, casa: '/Users/ana', raiz: '/Quobrin' };
const LINUX: Maquina = { ...MAC, sistema: 'linux', casa: '/home/ana' };

test('the data folder is where each system keeps such things', () => {
  // Without APPDATA the home folder takes over, and an empty XDG_CONFIG_HOME counts as none.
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
  assert.equal(pastaVideos({ ...MAQUINA, sistema: 'linux', casa }), `${casa}/Quobrin`);
  assert.ok(existsSync(join(casa, 'Quobrin')));

  // No folder can be created below a plain file, so only the home path itself is left to return.
  const arquivo = join(casa, 'arquivo');
  writeFileSync(arquivo, '');
  assert.equal(pastaVideos({ ...MAQUINA, sistema: 'linux', casa: arquivo }), arquivo);
});

test('media are offered from existing folders and from disks that can be read', async () => {
  // C can be read too, but is no external disk.
  assert.deepEqual(await discos(WINDOWS), [{ nome: 'Disco E:', caminho: 'E:\\' }]);
  assert.deepEqual(await pastasDeMidia(WINDOWS), [
    'C:\\Users\\ana\\Videos',
    'C:\\Users\\ana\\Desktop',
    'E:\\',
  ]);
  // A failed listing counts as no disks, and discos returns before it asks any.
  assert.deepEqual(await discos({ ...LINUX, listar: () => Promise.reject(new Error('no /media')) }), []);
});

test('the disk that a Mac runs from is no external disk', async () => {
  // The first and third can be listed, but drop out for the dot in front and for being a link. The
  // last passes both filters and fails only when asked.
  const volumes: [nome: string, atalho: boolean][] = [
    ['.timemachine', false],
    ['Cartão', false],
    ['Macintosh HD', true],
    ['trancado', false],
  ];
  const mac: Maquina = {
    ...MAC,
    listar: async () => volumes.map(([name, atalho]) => ({ name, isSymbolicLink: () => atalho })),
    espreitar: respondem('/Volumes/.timemachine', '/Volumes/Cartão', '/Volumes/Macintosh HD'),
  };
  assert.deepEqual(await discos(mac), [{ nome: 'Cartão', caminho: '/Volumes/Cartão' }]);
});

test('a silent disk is asked once, and given up in time until it answers', async (t) => {
  // Both are needed: the time left is worked out from Date and then waited for with setTimeout.
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] });
  let acordar: ((nada: unknown) => void) | undefined;
  let toques = 0;
  const tocar = (disco: string): Promise<unknown> => {
    assert.equal(disco, '/Volumes/Rede');
    toques++;
    return new Promise((resolver) => {
      acordar = resolver;
    });
  };
  const maquina = { ...MAC, tocar };
  const responde = (nome: string): Promise<boolean> => discoResponde(nome, { maquina });
  // Three paths on one disk share a single question. Their timers are set during these calls, at
  // time 0, for the default 15,000 ms.
  const antes = ['/Volumes/Rede/a.mp4', '/Volumes/Rede/b/c.mp4', '/Volumes/Rede'].map(responde);
  t.mock.timers.tick(1000);
  // Whoever waits less has waited long enough, for the first file there as for the hundredth.
  assert.equal(await discoResponde('/Volumes/Rede/a.mp4', { espera: 1000, maquina }), false);
  t.mock.timers.tick(14_000);
  assert.deepEqual(await Promise.all(antes), [false, false, false]);
  // The question is still open and its time is up, so the disk isn't touched again. The second
  // path lies on no external disk and needs no question.
  assert.deepEqual(
    [await responde('/Volumes/Rede/a.mp4'), await responde('/Users/ana/a.mp4')],
    [false, true],
  );
  assert.equal(toques, 1);

  // The answer removes the question from the map, but in a promise callback; the real setImmediate
  // lets that run first.
  acordar?.(null);
  await setImmediate();
  // With the old question gone this touches the disk anew, and acordar now belongs to that second
  // touch. Answering it also leaves no open question behind.
  const depois = responde('/Volumes/Rede/a.mp4');
  acordar?.(null);
  assert.equal(await depois, true);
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
    // The package holds only luts, so fontes must come from raiz instead.
    existe: (caminho) => caminho.endsWith('Resources/recursos/luts'),
  };
  assert.equal(recursosDe(maquina, 'luts'), '/Apps/Quobrin.app/Contents/Resources/recursos/luts');
  assert.equal(recursosDe(maquina, 'fontes'), '/Quobrin/recursos/fontes');
});

test('hardening closes the data folder and its private files to others, once', () => {
  const maquina: Maquina = { ...MAQUINA, sistema: 'linux', env: { XDG_CONFIG_HOME: pastaDeTeste() } };
  const dir = join(pastaDeTeste(), 'quobrin');
  // The mask drops the file type, which stat puts into the same number.
  const modo = (nome: string): number => statSync(join(dir, nome)).mode & 0o777;
  mkdirSync(dir);
  // The mode given at creation is cut by the umask; chmod sets it exactly, so there is surely
  // something to correct.
  chmodSync(dir, 0o755);
  for (const nome of ['acervo.json', 'config.json', 'outro.json']) {
    writeFileSync(join(dir, nome), '{}');
    chmodSync(join(dir, nome), 0o644);
  }

  // The order counts here: the folder first, then config.json before acervo.json, although they
  // were written the other way round. The file outro.json isn't among the private ones and keeps
  // 644.
  assert.deepEqual(endurecerDados(maquina), {
    dir,
    corrigidos: ['.', 'config.json', 'acervo.json'],
    aplicavel: true,
  });
  assert.deepEqual(['', 'config.json', 'acervo.json', 'outro.json'].map(modo), [0o700, 0o600, 0o600, 0o644]);
  assert.deepEqual(endurecerDados(maquina).corrigidos, []);
  assert.equal(endurecerDados(WINDOWS).aplicavel, false);
});
