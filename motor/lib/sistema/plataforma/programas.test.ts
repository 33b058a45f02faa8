/*
 * Checks how outside programs are found, whether they answer and how their deaths are worded, with
 * small shell scripts standing in for the real tools. The scripts land in the folder for shipped
 * programs under a test root, where `bin` looks before the search path. Other systems are imitated
 * by copies of the machine's description with altered fields. Order matters, since finds are
 * remembered per machine object and the last killed program is kept module-wide.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../../testes/midia.ts';
import { exigirPrograma } from '../processo.ts';
import { MAQUINA, type Maquina } from './maquina.ts';
import { bin, funciona, pastasDeBinario, python, pythonComPillow, vemJunto } from './programas.ts';
import { erroDeFilho, saudeFilhos } from './saude.ts';

const raiz = pastaDeTeste();
const maquina: Maquina = { ...MAQUINA, raiz };

/**
 * The folder has to match the one `pastasDeBinario` builds from `sistema` and `arco`, and without
 * the execute bits the script could not be started.
 */
function programa(nome: string, corpo: string): string {
  const pasta = join(raiz, 'ferramentas/bin', `${process.platform}-${process.arch}`);
  mkdirSync(pasta, { recursive: true });
  writeFileSync(join(pasta, nome), `#!/bin/sh\n${corpo}\n`, { mode: 0o755 });
  return join(pasta, nome);
}

test('a shipped program wins over the search path, also when it comes while the engine runs', () => {
  // Must run before the script is written. The miss is not remembered, so the same machine object
  // finds the copy afterwards.
  assert.equal(bin('ffmpeg', maquina), 'ffmpeg');
  const embarcado = programa('ffmpeg', 'exit 0');
  assert.equal(bin('ffmpeg', maquina), embarcado);
});

test("a Mac's ffmpeg is the one that draws text, unless the search path says otherwise", () => {
  const cheio = '/usr/local/opt/ffmpeg-full/bin';
  const mac: Maquina = {
    ...maquina,
    sistema: 'darwin',
    env: { PATH: '/usr/local/bin:/usr/bin' },
    existe: (caminho) => caminho === `${cheio}/ffmpeg`,
  };
  assert.equal(bin('ffmpeg', mac), `${cheio}/ffmpeg`);
  assert.equal(vemJunto(bin('ffmpeg', mac), mac), false);
  assert.equal(bin('whisper-cli', mac), 'whisper-cli');
  // A new object, since `mac` already remembers its find. With the folder on the PATH
  // `pastasDoHomebrew` gives nothing, so the bare name comes back although the file exists.
  assert.equal(bin('ffmpeg', { ...mac, env: { PATH: `/meus:${cheio}` } }), 'ffmpeg');
});

test('Windows has its own names for programs and a Python that is no shortcut to the store', () => {
  const pacote = 'C:\\Quobrin\\resources';
  const windows: Maquina = { ...MAQUINA, sistema: 'win32', arco: 'x64', raiz: 'C:\\fonte', pacote };
  assert.deepEqual(pastasDeBinario(windows), [
    'C:\\Quobrin\\resources\\ferramentas\\bin\\win32-x64',
    'C:\\Quobrin\\resources\\ferramentas\\bin',
    'C:\\fonte\\ferramentas\\bin\\win32-x64',
    'C:\\fonte\\ferramentas\\bin',
  ]);
  assert.equal(bin('ffmpeg', windows), 'ffmpeg.exe');
  assert.equal(bin('python3', windows), 'python.exe');
  // A python3.exe exists in whichever folder is asked about, so the result also shows which one is
  // searched first.
  const comPython: Maquina = { ...windows, existe: (caminho) => caminho.endsWith('python3.exe') };
  assert.equal(bin('python3', comPython), 'C:\\Quobrin\\resources\\ferramentas\\bin\\win32-x64\\python3.exe');
});

test('a program answers when it ends with 0 or 1 in time', async () => {
  const casos: [string, string, boolean][] = [
    ['termina-0', 'exit 0', true],
    ['termina-1', 'echo "versão 1"; exit 1', true],
    ['termina-2', 'exit 2', false],
    ['trava', 'sleep 60', false],
  ];
  for (const [nome, corpo, esperado] of casos) {
    programa(nome, corpo);
    // Only the hanging one waits for the end of its time.
    assert.equal(await funciona(nome, '-version', nome === 'trava' ? 100 : 8000, maquina), esperado, nome);
  }
  assert.equal(await funciona('nao-existe', '-version', 8000, maquina), false);
});

test('text is drawn with a Python that has Pillow', async () => {
  await exigirPrograma(await python(), ['-c', 'import PIL']);
  // This script ends with 0 whatever it is asked to import, so it passes as having Pillow and is
  // taken before any other candidate.
  const proprio = programa('python3', 'exit 0');
  assert.equal(await pythonComPillow(15_000, maquina), proprio);
});

test('a program killed by the system marks the engine as degraded; one that failed says why', async () => {
  const falha = async (corpo: string, timeout = 0): Promise<Error> => {
    const erro = await exigirPrograma('/bin/sh', ['-c', corpo], { timeout }).catch(
      (motivo: unknown) => motivo,
    );
    return erroDeFilho(erro, 'realesrgan');
  };
  // Only the last 300 characters are kept: the 700 a's drop out and exactly the b's remain, once
  // the newline from echo is trimmed.
  const longo = `${'a'.repeat(700)}${'b'.repeat(300)}`;
  assert.equal((await falha(`echo ${longo} >&2; exit 3`)).message, `o realesrgan falhou: ${'b'.repeat(300)}`);
  assert.match((await falha('exit 3')).message, /exit status 3/);
  // Our own time-out says nothing about the engine.
  assert.match((await falha('echo 0.00% >&2; exec sleep 60', 100)).message, /took more than 100 ms/);
  // Has to come before the kills below, as nothing sets the record back to null.
  assert.equal(saudeFilhos().filhoMortoPorSinal, null);

  assert.equal(
    (await falha('kill -ABRT $$')).message,
    'o realesrgan foi morto pelo sistema (SIGABRT) sem nenhuma mensagem — quase sempre o motor no ar sobrou de uma sessão encerrada e perdeu a GPU; feche e abra o Quobrin',
  );
  assert.match(
    (await falha('echo vkQueueSubmit >&2; kill -SEGV $$')).message,
    /\(SIGSEGV\) · stderr: vkQueueSubmit — /,
  );
  // The SIGSEGV run has replaced the record of the SIGABRT one.
  const { nome, sinal, quando } = saudeFilhos().filhoMortoPorSinal ?? {};
  assert.deepEqual([nome, sinal], ['realesrgan', 'SIGSEGV']);
  assert.match(quando!, /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/);
});
