/*
 * Checks how the abilities of ffmpeg are found out: first the parsers on fixed text, then the
 * installed program, then a shell script that plays ffmpeg and logs its calls. The tests share the
 * module's remembered answer, the script and the log, so their order matters. The refusal test
 * needs a process in which nobody has called sondar(), and the later tests rely on the version
 * that an earlier one installed. Calling recarregar() plays the start of a new process, because
 * verdicts are then read from the proof file again.
 */
import assert from 'node:assert/strict';
import { appendFile, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { before, beforeEach, test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { MAQUINA, pastaDados } from '../sistema/plataforma.ts';
import {
  encoderFunciona,
  encoderUtil,
  lerEncoders,
  lerFiltros,
  lerLicenca,
  recarregar,
  resumo,
  sondar,
  temEncoder,
  temFiltro,
} from './capacidades.ts';

/**
 * The legend lines are here to be skipped. They have no "->" column, which the parser demands
 * after the name.
 */
const LISTA_DE_FILTROS = `Filters:
  T.. = Timeline support
  A = Audio input/output
  | = Source or sink filter
 ... abench            A->A       Benchmark part of a filtergraph.
 TSC eq                V->V       Adjust brightness, contrast, gamma, and saturation.
 ..C drawtext          V->V       Draw text on top of video frames using libfreetype library.
 .|. color             |->V       Provide an uniformly colored input.
 TS. xfade             VV->V      Cross fade one video with another video.
`;
/**
 * The legend's "V..... = Video" fits the flag columns exactly, so only the ban on "=" in a name
 * keeps it out.
 */
const LISTA_DE_ENCODERS = `Encoders:
 V..... = Video
 .F.... = Frame-level multithreading
 ------
 V....D libopenh264          OpenH264 H.264 (codec h264)
 V....D h264_nvenc           NVIDIA NVENC H.264 encoder (codec h264)
 V..... h264_vaapi           H.264/AVC (VAAPI) (codec h264)
 VFS..D hevc_videotoolbox    VideoToolbox H.265 (codec hevc)
 A..X.. vorbis               Vorbis
`;

test('filter lists with three and with two flag columns name the same filters', () => {
  const nomes = ['abench', 'eq', 'drawtext', 'color', 'xfade'];
  assert.deepEqual([...lerFiltros(LISTA_DE_FILTROS)], nomes);
  // Drops the third flag, so " TSC eq" becomes " TS eq". Legend lines begin with two spaces and
  // stay as they are. The CRLF endings show that a carriage return at the end of a line does no
  // harm.
  const recente = LISTA_DE_FILTROS.replace(/^ ([TSC.|]{2})[TSC.|] /gm, ' $1 ').replaceAll('\n', '\r\n');
  assert.deepEqual([...lerFiltros(recente)], nomes);
});

test('an encoder list gives its encoders and nothing of its legend', () => {
  assert.deepEqual(
    [...lerEncoders(LISTA_DE_ENCODERS)],
    ['libopenh264', 'h264_nvenc', 'h264_vaapi', 'hevc_videotoolbox', 'vorbis'],
  );
});

test('the strictest licence among the build options is the build’s', () => {
  // The order of the checks decides: "gpl" is looked for before "version3", and "nonfree" before
  // both.
  assert.equal(lerLicenca('--enable-gpl --enable-version3'), 'gpl');
  assert.equal(lerLicenca('--enable-gpl --enable-nonfree'), 'nonfree');
  assert.equal(lerLicenca('--enable-version3 --enable-shared'), 'lgplv3');
  assert.equal(lerLicenca('--enable-shared'), 'lgpl');
});

test('look-ups before anyone asked the program are refused, not answered with "no"', () => {
  assert.throws(() => temFiltro('scale'), /sondar/);
});

test('the installed ffmpeg lists what every build has', async () => {
  // Strict equality on objects: both calls must give the very same answer, not two equal ones.
  assert.equal(await sondar(), await sondar());
  assert.ok(temFiltro('scale') && temEncoder('aac'));
  // "constructor" would be found if the names were kept as keys of a plain object, and "=" if a
  // legend line were read as an entry.
  assert.ok(!temFiltro('constructor') && !temFiltro('=') && !temEncoder('='));
});

// From here on ffmpeg is a script that notes how it is called. Its NVIDIA encoder ends with an
// error, its VAAPI encoder crashes, the one of macOS works, though not for the smallest frames.
const comandos = join(pastaDeTeste(), 'comandos');
const chamadas = join(pastaDeTeste(), 'chamadas');
/** While there is such a file, the script is killed over its next list of encoders. */
const tropeco = join(pastaDeTeste(), 'tropeco');

async function instalar(pasta: string, versao: string): Promise<void> {
  // The order of the branches matters. The rm succeeds only while the file exists, so the kill
  // strikes once and the next question is answered. A trial ends in "-" and therefore passes the
  // list branches. The last pattern fits widths of two digits only: 640x360 gets past it and the
  // script ends with 0.
  const script = `#!/bin/sh
    echo "$*" >> '${chamadas}'
    case "$*" in *-encoders) rm '${tropeco}' 2>/dev/null && kill -KILL $$ ;; esac
    case "$*" in
      *-version) echo 'ffmpeg version ${versao} Copyright' ;;
      *-filters) cat >&2 <<'FIM'\n${LISTA_DE_FILTROS}\nFIM
      ;;
      *-encoders) cat >&2 <<'FIM'\n${LISTA_DE_ENCODERS}\nFIM
      ;;
      *h264_nvenc*) exit 1 ;;
      *h264_vaapi*) kill -ABRT $$ ;;
      *:s=[0-9][0-9]x*_videotoolbox*)
        echo '[hevc_videotoolbox] Error: cannot create compression session: -12902' >&2
        exit 187 ;;
    esac`;
  await mkdir(pasta, { recursive: true });
  await writeFile(join(pasta, 'ffmpeg'), script, { mode: 0o755 });
}

/** The encoders tried since the last question. */
async function tentados(): Promise<string[]> {
  // Reading also empties the log. Questions for lists carry no -c:v and drop out, so only trials
  // of encoders remain.
  const linhas = (await readFile(chamadas, 'utf8')).split('\n');
  await writeFile(chamadas, '');
  return linhas.flatMap((linha) => /-c:v (\S+)/.exec(linha)?.[1] ?? []);
}

const arquivoDeProvas = join(pastaDados(), 'encoders-provados.json');
const provasGravadas = async (): Promise<unknown> => JSON.parse(await readFile(arquivoDeProvas, 'utf8'));

before(() => {
  // Where a copy shipped with the app would lie.
  Object.defineProperty(MAQUINA, 'raiz', { value: pastaDeTeste() });
  // The folder holds no ffmpeg until instalar() is first called, so the tests before that still
  // reach the installed program.
  process.env.PATH = comandos + delimiter + process.env.PATH;
});

// Verdicts of an earlier test must not answer for this one. Appending nothing creates the log,
// which tentados() could not read otherwise.
beforeEach(async () => {
  await rm(arquivoDeProvas, { force: true });
  await appendFile(chamadas, '');
});

test('a build that writes its lists to standard error is read like any other', async () => {
  await instalar(comandos, '2.8');
  await recarregar();
  assert.deepEqual(await resumo(), {
    versao: '2.8',
    licenca: 'lgpl',
    embarcado: false,
    caminho: 'ffmpeg',
    drawtext: true,
    filtros: 5,
    encoders: 5,
  });
});

test('a program that was killed over a question has answered nothing: what is known stays, and it is asked again', async () => {
  await instalar(comandos, '6.0');
  await writeFile(tropeco, '');
  // The first half needs the 2.8 answer of the test before. The killed question leaves it in
  // place, although the script already calls itself 6.0.
  assert.deepEqual([(await recarregar()).versao, temEncoder('libopenh264')], ['2.8', true]);
  assert.deepEqual([(await sondar()).versao, temEncoder('libopenh264')], ['6.0', true]);
  assert.equal(await sondar(), await sondar());
});

test('a hardware encoder is tried once per machine, a software encoder never', async () => {
  await instalar(comandos, '7.1');
  await recarregar();
  await tentados();
  // Both calls are under way together and must share one trial, which the log confirms further
  // down.
  const juntos = await Promise.all([encoderFunciona('h264_nvenc'), encoderFunciona('h264_nvenc')]);
  assert.deepEqual(juntos, [false, false]);
  // h264_qsv is not listed, h264_nvenc has just failed, and libopenh264 is software and accepted
  // untried. The search ends there, so hevc_videotoolbox is not started yet.
  assert.equal(
    await encoderUtil('h264_qsv', 'h264_nvenc', 'libopenh264', 'hevc_videotoolbox'),
    'libopenh264',
  );
  assert.equal(await encoderFunciona('hevc_videotoolbox'), true);
  assert.equal(await encoderUtil('h264_amf', 'h264_nvenc'), null);
  assert.deepEqual(await tentados(), ['h264_nvenc', 'hevc_videotoolbox']);

  // What the next process does.
  await recarregar();
  assert.equal(await encoderFunciona('h264_nvenc'), false);
  assert.equal(await encoderFunciona('hevc_videotoolbox'), true);
  assert.deepEqual(await tentados(), []);
});

test('the verdict of a crash is not kept for the next process', async () => {
  await recarregar();
  assert.equal(await encoderFunciona('h264_vaapi'), false);
  // Answered from the trial that this process remembers. A run ended by a signal has no exit
  // status, so nothing went into the proof file and the reload below leads to a second trial.
  assert.equal(await encoderFunciona('h264_vaapi'), false);
  assert.deepEqual(await tentados(), ['h264_vaapi']);
  await recarregar();
  assert.equal(await encoderFunciona('h264_vaapi'), false);
  assert.deepEqual(await tentados(), ['h264_vaapi']);
});

test('verdicts about another version or a smaller frame, and a broken proof file, count for nothing', async () => {
  await mkdir(pastaDados(), { recursive: true });
  // Both verdicts say true while the script fails for h264_nvenc, so a wrongly accepted file would
  // show at once.
  const velhas = { versao: '6.0', caminho: 'ffmpeg', mapa: { h264_nvenc: true, h264_vaapi: true } };
  for (const conteudo of [
    JSON.stringify({ ...velhas, quadro: '640x360' }),
    JSON.stringify({ ...velhas, versao: '7.1' }),
    '{"versao":"7.1","cami',
    'null',
    '{"versao":"7.1","caminho":"ffmpeg","mapa":7}',
  ]) {
    await writeFile(arquivoDeProvas, conteudo);
    await recarregar();
    assert.equal(await encoderFunciona('h264_nvenc'), false, conteudo);
    // The file is written anew from the fresh verdict alone: the old entry for h264_vaapi must not
    // be carried over.
    assert.deepEqual(await provasGravadas(), {
      versao: '7.1',
      caminho: 'ffmpeg',
      quadro: '640x360',
      mapa: { h264_nvenc: false },
    });
  }
});

// The script in the search path still answers 7.1, so 9.0 can come only from the folder under the
// root that was redirected at the start.
test('a copy shipped with the app comes first and is named by its full path', async () => {
  const pasta = join(pastaDeTeste(), 'ferramentas', 'bin', `${process.platform}-${process.arch}`);
  await instalar(pasta, '9.0');
  const { versao, embarcado, caminho } = await recarregar();
  assert.deepEqual(
    { versao, embarcado, caminho },
    { versao: '9.0', embarcado: true, caminho: join(pasta, 'ffmpeg') },
  );
});
