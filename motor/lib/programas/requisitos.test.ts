/*
 * Checks the report on the programs that the app needs: what counts as essential, and which advice
 * each system gets. Most tests take the real rows of `REQUISITOS` with their answers replaced, and
 * a made-up machine, so that the result doesn't hang on what is installed here. The one about
 * Pillow asks the ffmpeg found on the search path and then puts a script in its place.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { delimiter, isAbsolute, join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { bin, comoTerNeural, MAQUINA, type Maquina } from '../sistema/plataforma.ts';
import { recarregar } from './capacidades.ts';
import { conferir, escrever, REQUISITOS, type Requisito } from './requisitos.ts';

const LINUX: Maquina = { ...MAQUINA, sistema: 'linux', pacote: null };

/** The real rows, as they answer where only the named programs are missing. */
function sem(...ids: string[]): Requisito[] {
  // Only `teste` is replaced: names, purposes and advice stay the real ones, so the texts expected
  // below change with the table.
  return REQUISITOS.map((requisito) => ({ ...requisito, teste: async () => !ids.includes(requisito.id) }));
}

test('the report names what is missing, what for and how to get it', async () => {
  const tudo = await conferir(sem(), LINUX);
  assert.equal(tudo.ok, true);
  assert.equal(escrever(tudo), 'Tudo pronto.');

  // Two are missing, but FFprobe alone makes `ok` false: without whisper.cpp, which is as optional
  // as the upscaler, it stays true further down.
  const semFfprobe = await conferir(sem('ffprobe', 'neural'), LINUX);
  assert.equal(semFfprobe.ok, false);
  assert.equal(
    escrever(semFfprobe),
    `Falta algo essencial para o QUOBRIN funcionar:

🔴 FFprobe — ler duração, resolução e codec dos arquivos
   instale com:  sudo apt-get install ffmpeg
⚠️  Real-ESRGAN — ampliar vídeo de IA com rede neural
   instale com:  ./ferramentas/instalar-neural.sh`,
  );

  const semWhisper = await conferir(sem('whisper'), { ...LINUX, sistema: 'darwin' });
  assert.equal(semWhisper.ok, true);
  assert.equal(
    escrever(semWhisper),
    `O QUOBRIN funciona, mas alguns recursos ficam de fora:

⚠️  whisper.cpp — transcrever a fala para legenda automática e edição por texto
   instale com:  brew install whisper-cpp`,
  );
});

test('whisper.cpp is told to be on its way, and on Windows where to put it', async (t) => {
  const [falta] = sem('whisper').filter(({ id }) => id === 'whisper');
  // With `aCaminho` answering true, the row tells to try again later instead of how to install it.
  const aCaminho = await conferir([{ ...falta!, aCaminho: async () => true }], LINUX);
  assert.match(escrever(aCaminho), /\n {3}já está sendo instalado — tente de novo em alguns minutos$/);

  // Elsewhere than on Windows, its path is the name of one folder.
  const antes = process.cwd();
  t.after(() => process.chdir(antes));
  // `conferir` creates the folder that it names, and `raiz` is relative here: this way it comes to
  // lie in a test folder.
  process.chdir(pastaDeTeste());
  const windows: Maquina = { ...LINUX, sistema: 'win32', arco: 'x64', raiz: 'quobrin' };
  const { faltando } = await conferir([falta!], windows);
  const pasta = 'quobrin\\ferramentas\\bin\\win32-x64';
  assert.ok(faltando[0]?.como.endsWith(`ponha o whisper-cli.exe, com as DLLs dele, em ${pasta}`));
  assert.ok(existsSync(pasta));
});

test('Pillow is essential exactly when the present ffmpeg draws no text', async (t) => {
  if (isAbsolute(bin('ffmpeg'))) return t.skip('a shipped ffmpeg comes before the search path');
  // Holds where the ffmpeg of the search path can draw text; Pillow is then only a warning.
  assert.equal((await conferir(sem('python'))).ok, true);

  // The script answers any arguments with a version and a list whose one filter is `scale`, so
  // text drawing is missing from it.
  const pasta = join(pastaDeTeste(), 'programas');
  mkdirSync(pasta);
  writeFileSync(join(pasta, 'ffmpeg'), '#!/bin/sh\necho ffmpeg version 7; echo " .. scale V->V x"', {
    mode: 0o755,
  });
  process.env.PATH = pasta + delimiter + process.env.PATH;
  // What was learnt about the former ffmpeg has to be asked anew after the search path has
  // changed.
  await recarregar();
  const { ok, faltando } = await conferir(sem('python'));
  assert.equal(ok, false);
  assert.deepEqual(
    faltando.map(({ id, essencial }) => ({ id, essencial })),
    [{ id: 'python', essencial: true }],
  );
});

// The same missing upscaler gets two answers: without `pacote` the script to run, with it the
// advice to reinstall.
test('an installed package never names a script that it does not bring', () => {
  assert.equal(comoTerNeural(LINUX), 'em desenvolvimento, rode: ./ferramentas/instalar-neural.sh');
  assert.equal(
    comoTerNeural({ ...LINUX, pacote: '/opt/quobrin/resources' }),
    'o binário do upscale (Real-ESRGAN) vem dentro do aplicativo e não foi encontrado: reinstale o QUOBRIN pelo instalador oficial.',
  );
});
