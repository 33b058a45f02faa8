/*
 * Runs the real ffmpeg and ffprobe through each way in that `ff.ts` gives, and checks that they
 * agree on translation, failures and refused inputs. Faults are staged from outside: a shell
 * script named ffmpeg is put first in PATH, a named pipe stands for a file that hangs, and a
 * device that is full for a disk without room. PATH and the probe's time limit belong to the whole
 * process, so a test that changes them has to put them back before the next one runs.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste, video } from '../../../testes/midia.ts';
import { exigirPrograma, FalhaDePrograma } from '../sistema/processo.ts';
import { exigirAudio, temAudio } from './cabecalho.ts';
import {
  exec,
  fimDe,
  probe,
  probeSpawn,
  rodar,
  SondaInterrompida,
  spawn,
  spawnEmGrupo,
  timeoutDoProbe,
} from './ff.ts';

/**
 * One second at the source's default rate is 25 frames, enough for `atadenoise`, which never ends
 * on fewer than four. At 2x2 in yuv444p the first four bytes of a frame are its whole luma plane.
 */
const CINZA = ['-v', 'error', '-f', 'lavfi', '-i', 'color=c=gray:s=2x2:d=1,format=yuv444p'];
const UM_QUADRO = ['-frames:v', '1', '-f', 'rawvideo', '-'];
const DURACAO = { campos: 'format=duration', como: 'valores' } as const;

test('on a build without eq and hqdn3d every way in translates the filters, and nothing else', async () => {
  // The installed ffmpeg, made to forget these two and to refuse them.
  const pasta = join(pastaDeTeste(), 'lgpl');
  await mkdir(pasta);
  const caminhoReal = process.env.PATH;
  // The script sets PATH back first, or its own call to ffmpeg would find the script again. It
  // refuses `eq=` only after a comma, as it stands in the filter chain, so the title that holds
  // the same text gets through.
  const script = `#!/bin/sh
    PATH='${caminhoReal}'
    case "$*" in
      *-filters) ffmpeg "$@" | grep -vE ' (eq|hqdn3d) ' ;;
      *,eq=*|*hqdn3d=*) echo 'No such filter' >&2; exit 1 ;;
      *) exec ffmpeg "$@" ;;
    esac`;
  await writeFile(join(pasta, 'ffmpeg'), script, { mode: 0o755 });
  process.env.PATH = pasta + delimiter + caminhoReal;
  const clarear = ['-vf', 'hqdn3d=1.5:1.2:4.0:3.5,eq=brightness=0.12'];
  const titulo = ['-metadata', 'title=eq=brightness=0.12'];
  try {
    const bytes = await exec([...CINZA, ...clarear, ...UM_QUADRO], { encoding: 'buffer' });
    // Gray is 126 in limited range, and eq adds 27 to it.
    assert.deepEqual([...bytes.subarray(0, 4)], [153, 153, 153, 153]);
    const rodado = await rodar([...CINZA, ...clarear, ...UM_QUADRO], { encoding: 'buffer' });
    // Its output is ignored, so the exit code is the proof: an untranslated chain would end with
    // 1.
    const filho = await spawn([...CINZA, ...clarear, ...UM_QUADRO], { stdio: 'ignore' });
    assert.deepEqual(rodado.stdout, bytes);
    assert.deepEqual(await esperar('ffmpeg to end', once(filho, 'close')), [0, null]);
    const metadados = await exec([...CINZA, ...titulo, '-frames:v', '1', '-f', 'ffmetadata', '-']);
    assert.match(metadados, /title=eq\\=brightness\\=0.12/);
  } finally {
    process.env.PATH = caminhoReal;
  }
});

test('a failing run throws from exec and probe, and is a record from rodar and probeSpawn', async () => {
  const ausente = join(pastaDeTeste(), 'ausente.mp4');
  const falha = (erro: unknown): boolean =>
    erro instanceof FalhaDePrograma && Boolean(erro.status) && erro.stderr.includes('No such file');
  await assert.rejects(exec(['-i', ausente]), falha);
  await assert.rejects(probe(ausente, DURACAO), falha);
  for (const fim of [await rodar(['-i', ausente]), await probeSpawn(ausente, DURACAO)]) {
    assert.ok(fim.status);
    assert.match(fim.stderr, /No such file/);
  }
});

test('a child that can’t start ends like any other, and the engine goes on', async () => {
  const filho = await spawn(['-version'], { cwd: join(pastaDeTeste(), 'sem-pasta') });
  // `once` would not do here: it rejects when the child emits 'error', which Node does when the
  // folder to start in is missing. With no listener at all for that event, Node would throw and
  // end the process.
  const status = await esperar('the child to end', new Promise((resolver) => filho.on('close', resolver)));
  assert.notEqual(status, 0);
});

test('a probe takes no file name for an option or an address', async () => {
  // The expected message holds the full path under the current folder, which shows that the name
  // was taken as a file and not read as an option or a protocol.
  for (const nome of ['-version', 'concat:ausente.mp4'])
    assert.ok(
      (await probeSpawn(nome, DURACAO)).stderr.includes(`${join(process.cwd(), nome)}: No such file`),
      nome,
    );
});

test('a file that points at other files is unreadable, whichever way it comes in', async () => {
  const pasta = pastaDeTeste();
  const filme = await video({ segundos: 0.2 });
  const copia = ['-v', 'error', '-i', filme, '-map', '0:v', '-c', 'copy'];
  await exec([...copia, join(pasta, 'alheio.ts')]);
  await exec([...copia, '-f', 'dash', join(pasta, 'dash.mp4')]);
  const hls = '#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nalheio.ts\n#EXT-X-ENDLIST\n';
  await writeFile(join(pasta, 'hls.mp4'), hls);
  await writeFile(join(pasta, 'concat.png'), 'ffconcat version 1.0\nfile alheio.ts\n');
  const nada = ['-f', 'null', '-'];
  // Each name ends like a film or a picture while the content is a playlist or manifest, so the
  // extension alone can't tell them apart.
  for (const nome of ['hls.mp4', 'dash.mp4', 'concat.png']) {
    const lista = join(pasta, nome);
    assert.ok((await probeSpawn(lista, DURACAO)).status, nome);
    // The format named for an earlier input says nothing about this one.
    assert.ok((await rodar([...CINZA, '-i', lista, ...nada])).status, nome);
  }
  const lista = ['-i', join(pasta, 'concat.png'), ...nada];
  for (const iniciar of [spawn, spawnEmGrupo]) {
    // 'close' gives the exit code first; a child killed by a signal would give null and fail the
    // check below.
    const [codigo] = await esperar('ffmpeg to end', once(await iniciar(lista, { stdio: 'ignore' }), 'close'));
    assert.ok(codigo);
  }
  // A list that the caller declares as one is the caller's own.
  await exec(['-f', 'concat', ...lista]);
});

test('a probe that hangs is killed at the ceiling', async () => {
  // Opening a named pipe that nobody writes to blocks, so the probe can't finish by itself.
  const cano = join(pastaDeTeste(), 'cano.mp4');
  await exigirPrograma('mkfifo', [cano]);
  process.env.QB_PROBE_TIMEOUT_MS = '300';
  await assert.rejects(probe(cano, DURACAO), { code: 'ETIMEDOUT', signal: 'SIGKILL' });
  // Its film may well have sound.
  await assert.rejects(temAudio(cano), SondaInterrompida);
  // Values that are not positive whole numbers fall back to 15 seconds. The variable is changed
  // between calls, so it has to be read at each call.
  for (const semSentido of ['', '0', '-5', '1.5', 'já']) {
    process.env.QB_PROBE_TIMEOUT_MS = semSentido;
    assert.equal(timeoutDoProbe(), 15_000);
  }
  delete process.env.QB_PROBE_TIMEOUT_MS;
});

test('sound is asked for before any work, in the caller’s words', async () => {
  const falado = await video({ segundos: 0.2 });
  const mudo = await video({ segundos: 0.2, tom: 0 });
  const texto = join(pastaDeTeste(), 'texto.mp4');
  await writeFile(texto, 'isto não é um vídeo');
  // A file that can't be read as a film counts as one without sound, unlike the interrupted probe
  // above, which throws.
  assert.deepEqual(await Promise.all([falado, mudo, texto].map(temAudio)), [true, false, false]);
  await exigirAudio(falado);
  await assert.rejects(exigirAudio(mudo, 'a transcrição ouve a fala'), {
    message: `este arquivo não tem faixa de áudio — a transcrição ouve a fala: ${mudo}`,
  });
  await assert.rejects(exigirAudio(mudo), { message: /— esta função precisa do som: / });
  await assert.rejects(exigirAudio('/nada/aqui.mp4'), { message: 'o arquivo não existe: /nada/aqui.mp4' });
});

test('a run whose last bytes found the disk full has failed', async (t) => {
  if (!existsSync('/dev/full')) return t.skip('this system has no device that is always full');
  // The 25 frames of 12 bytes make 300 bytes. Without flushing after each packet they can wait in
  // the buffer, so the write error may show up only as the output is closed.
  const args = [...CINZA, '-flush_packets', '0', '-f', 'rawvideo', '-y', '/dev/full'];
  assert.notEqual((await rodar(args)).status, 0);
  await assert.rejects(exec(args), FalhaDePrograma);
});

test('a source that was not read to its end fails the run, unless it was broken off before', async (t) => {
  const pasta = join(pastaDeTeste(), 'leitura');
  await mkdir(pasta);
  // The colon and the space are part of the test: a message such as "path: Input/output error"
  // can't be split at its first colon to get the name.
  const fonte = join(pasta, 'fala: 1.wv');
  await exec(['-v', 'error', '-f', 'lavfi', '-i', 'sine=d=2', fonte]);
  // The gray source is input 0 and the sound is input 1, which is the number that the `in#1`
  // message below carries.
  const args = ['-v', 'error', ...CINZA.slice(2), '-i', fonte, '-f', 'null', '-'];
  const { PATH } = process.env;
  t.after(() => Object.assign(process.env, { PATH }));
  // What FFmpeg 5.1 and 7.1 say, with status 0, when the disk fails for a moment.
  const falhas: [durante: string, motivo: RegExp][] = [
    [`echo '${fonte}: Input/output error' >&2`, /^a leitura de "fala: 1\.wv" foi interrompida: /],
    [
      "echo '[in#1/wv @ 0x5555562ba000] Error during demuxing: Stale file handle' >&2",
      /^a leitura de "fala: 1\.wv" foi interrompida: /,
    ],
    [`printf x >>'${fonte}'`, /^"fala: 1\.wv" mudou, ou sumiu, enquanto era lido\. /],
  ];
  for (const [durante, motivo] of falhas)
    for (const rodarAte of [
      async () => (await rodar(args)).error?.message ?? '',
      async () => (await fimDe(await spawnEmGrupo(args, { stdio: ['ignore', 'ignore', 'pipe'] }))).queixa,
    ]) {
      const vez = join(pasta, 'vez');
      await writeFile(vez, '');
      // `rm` succeeds once, so the first call plays the fault and ends with status 0, while later
      // calls find the mark gone and become the real ffmpeg. The mark is therefore written anew
      // for each round.
      const script = `#!/bin/sh\nPATH='${PATH}'\nrm '${vez}' 2>/dev/null || exec ffmpeg "$@"\n${durante}\n`;
      await writeFile(join(pasta, 'ffmpeg'), script, { mode: 0o755 });
      process.env.PATH = pasta + delimiter + PATH;
      assert.match(await rodarAte(), motivo);
      process.env.PATH = PATH;
    }

  const bytes = await readFile(fonte);
  // Cut to 60% before the run starts, the file stays the same while it is read. The complaint
  // still reaches stderr, but the status has to remain 0. The bytes that the last fault appended
  // fall away with the cut.
  await writeFile(fonte, bytes.subarray(0, bytes.length * 0.6));
  const { status, stderr } = await rodar(args);
  // The first is what FFmpeg 5.1 and 7.1 say, the second what 9.0 says.
  const queixa = /Input\/output error|Invalid data found/;
  assert.deepEqual([status, queixa.test(stderr)], [0, true], stderr);
});
