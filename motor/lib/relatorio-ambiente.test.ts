/*
 * Runs the report program as a child process and checks the file it writes, its printed text and
 * its exit code, then tests the anonymizer and the probe runner directly. The first test makes one
 * folder in the home serve as both temporary folder and target, so that whatever a run leaves
 * behind shows up there. It needs a home that doesn't have this folder yet, since `mkdir` would
 * otherwise reject. Several checks pick probes by their position in the list, so they depend on
 * its order and length.
 */
import assert from 'node:assert/strict';
import { mkdir, readdir, readFile } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { disponivel } from './programas/neural.ts';
import { anonimizar } from './relatorio-ambiente/anonimo.ts';
import { provar } from './relatorio-ambiente/provar.ts';
import { gravar, type Relatorio } from './relatorio-ambiente.ts';
import { bin, caminhoParaFiltro } from './sistema/plataforma.ts';
import { rodarPrograma } from './sistema/processo.ts';

test('the report names every program, hides the home, and its exit code tells of a failed probe', async () => {
  const pasta = join(homedir(), 'relatórios');
  await mkdir(pasta);
  const programa = fileURLToPath(new URL('relatorio-ambiente.js', import.meta.url));
  // With the temporary folder in the home, as on Windows.
  const env = { ...process.env, TMPDIR: pasta, TEMP: pasta, INIT_CWD: homedir() };
  // The relative path leads to `pasta` because `INIT_CWD` is the home, against which the program
  // resolves it.
  const { status, stdout } = await rodarPrograma(process.execPath, [programa, '--pasta=relatórios'], { env });

  // The probes' own folder is gone; the one in which texts are measured is the engine's.
  const nomes = (await readdir(pasta)).filter((nome) => nome !== 'quobrin-texto');
  // A second entry would put a comma into the joined text, which the pattern doesn't allow, so
  // this also proves that nothing else was left.
  assert.match(nomes.join(), /^quobrin-relatorio-\w+-\d{4}-\d\d-\d\d\.json$/);
  const texto = await readFile(join(pasta, nomes[0]!), 'utf8');
  assert.ok(!texto.includes(homedir()));
  const relatorio: Relatorio = JSON.parse(texto);
  const { binarios, provas, resumo } = relatorio;
  assert.ok(Array.isArray(binarios));
  assert.equal(
    binarios.map(({ nome }) => nome).join(' '),
    'ffmpeg ffprobe whisper-cli realesrgan-ncnn-vulkan rosto quobrin-captura python3',
  );
  assert.match(binarios[0]?.versao ?? '', /^ffmpeg version/);

  // These six apply on every system. Comparing the failed ones with an empty list prints their
  // details when the check breaks.
  assert.deepEqual(
    provas.slice(0, 6).filter(({ ok }) => !ok),
    [],
  );
  assert.match(provas[4]!.detalhe, /^escape: .*%PERFIL%.*quobrin rel ação /);
  // One of the models that the installer brings is enough.
  if (disponivel()) assert.match(provas[7]!.detalhe, /^modelo realesr/);
  if (!isAbsolute(bin('whisper-cli'))) assert.ok(resumo.falhas.includes('whisper-cli responde'));
  // Fourteen probes in all, of which three apply on Windows only.
  if (process.platform !== 'win32') assert.deepEqual([resumo.provas, resumo.naoSeAplicam], [11, 3]);
  assert.equal(status, resumo.falhas.length ? 1 : 0);
  assert.match(stdout, /^QUOBRIN \d.*\n {2}OK {2}gerar um vídeo .*\n\nRelatório gravado em: /s);

  // The folder `nenhuma` was never made, so the same file name must turn up in the temporary
  // folder of this process instead.
  assert.equal(await gravar(relatorio, join(pasta, 'nenhuma')), join(tmpdir(), nomes[0]!));
});

test('home, user and host are replaced in this order, unless they are too short', () => {
  // Replacing the user first would turn the path into `/home/%USUARIO%`, and the home would no
  // longer be found. In the second case both names have three letters, under the minimum of four,
  // so only the home goes.
  const texto = '/home/maria/a maria@note-ana /home/maria';
  const casos: [usuario: string, maquina: string, anonimo: string][] = [
    ['maria', 'note-ana', '%PERFIL%/a %USUARIO%@%MAQUINA% %PERFIL%'],
    ['mar', 'ana', '%PERFIL%/a maria@note-ana %PERFIL%'],
  ];
  for (const [usuario, maquina, anonimo] of casos)
    assert.equal(anonimizar(texto, { casa: '/home/maria', usuario, maquina }), anonimo);

  const joao = { casa: String.raw`C:\Users\João d'Água (1)`, usuario: "João d'Água", maquina: 'PC' };
  const caminho = String.raw`${joao.casa}\a.cube`;
  // ffmpeg quotes a filter as it was given, or with one layer of its escapes taken off.
  for (const escrito of [caminho, caminhoParaFiltro(caminho), String.raw`C\:/Users/João d\'Água (1)/a.cube`])
    assert.match(anonimizar(escrito, joao), /^%PERFIL%[\\/]a\.cube$/);
});

test('a probe that throws fails, and its message is made anonymous before it is cut', async () => {
  // 292 letters and the 8 of `%PERFIL%` make the 300 that `provar` keeps, so the `/a` falls off.
  // The prefix isn't counted.
  const inicio = 'x'.repeat(292);
  const fazer = () => Promise.reject(new Error(`${inicio}${homedir()}/a`));
  const { ok, detalhe } = await provar({ nome: 'a', fazer }, '');
  assert.deepEqual([ok, detalhe], [false, `exceção: ${inicio}%PERFIL%`]);
});
