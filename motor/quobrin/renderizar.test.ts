/*
 * Follows a film from its request to its place on the disk. The first tests read requests with
 * `lerPedido` and look at the codec, width, loudness and frame rate chosen, or at the refusal. The
 * next ones name the output and put a finished file there, even when the name is taken or the disk
 * refuses it. The last ones build the FFmpeg command and run one that can't advance. Tests that
 * write use a folder of their own, so that they can state exactly what is left in it.
 */
import assert from 'node:assert/strict';
import fs, { copyFile, link, mkdir, mkdtemp, readdir, readFile, writeFile } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { basename, dirname, join } from 'node:path';
import { test } from 'node:test';
import { foto, pastaDeTeste, video } from '../../testes/midia.ts';
import { caminhoDeSaida, colocarFilme } from '../lib/filme/destino.ts';
import { novoLixo, varrerRestos } from '../lib/sistema/lixo.ts';
import { EH_WIN } from '../lib/sistema/plataforma.ts';
import { exigirPrograma } from '../lib/sistema/processo.ts';
import { codificar, comando, type Filme } from './renderizar/codificar.ts';
import { lerPedido, type PedidoDeSaida } from './renderizar/encomenda.ts';
import { renderizar } from './renderizar.ts';

/**
 * `mkdtemp` adds random characters to the prefix, so two calls never share a folder.
 */
const novaPasta = (): Promise<string> => mkdtemp(join(pastaDeTeste(), 'saida-'));

test('the form of the file follows from size, codec and destination', async () => {
  const youtube = { codec: 'prores', destino: 'youtube', audio: { normalizar: -20 } };
  // Expected are profile, width and loudness. An automatic codec gives H.265 at 4k, and at 7680
  // wide even an explicit H.264 gives way to it. The destination in the project overrides its
  // ProRes and its −20. One in the options comes before that: `maxima` leaves both as they were,
  // and a loudness given beside it beats the destination's own.
  const casos: [projeto: object, opcoes: PedidoDeSaida, esperado: unknown[]][] = [
    [{ codec: '', resolucao: '4k' }, {}, ['h265', 2160, null]],
    [{ codec: '', resolucao: '2k', formato: '2:3' }, {}, ['h264', 1440, null]],
    [{ codec: 'h264', resolucao: '8k', formato: '16:9' }, {}, ['h265', 7680, null]],
    [youtube, {}, ['h264', 1080, -14]],
    [youtube, { destino: 'maxima' }, ['prores_hq', 1080, -20]],
    [youtube, { destino: 'tiktok', normalizar: -16 }, ['h264', 1080, -16]],
  ];
  for (const [projeto, opcoes, esperado] of casos) {
    // The loudness is read from the project that `lerPedido` returns, since that is where the
    // destination's choice lands.
    const { perfil, L, projeto: copia } = await lerPedido(projeto, opcoes, () => {});
    assert.deepEqual([perfil, L, copia.audio.normalizar], esperado);
  }
});

test('only a GIF is held to the fifty frames a second that players keep up with', async () => {
  const avisos: string[] = [];
  const taxaDe = async (codec: string): Promise<number> =>
    (await lerPedido({ codec, fps: 60 }, {}, (linha) => avisos.push(linha))).projeto.fps;
  // Both rates are asked for before the warnings are compared, so the single line also proves that
  // H.264 at 60 gives none.
  assert.deepEqual([await taxaDe('gif'), await taxaDe('h264')], [50, 60]);
  assert.deepEqual(avisos, ['  ⚠️  um GIF não toca a 60 quadros por segundo — este sai com 50']);
});

test('what only this render asks for is checked like the project', async () => {
  // The range in the second sentence is written with the typographic minus sign, the value before
  // it with a plain hyphen; a pattern typed with hyphens throughout would not match.
  const casos: [projeto: object, opcoes: PedidoDeSaida, sentenca: RegExp][] = [
    [{}, { destino: 'orkut' }, /^destino "orkut" não existe — opções: maxima, instagram, /],
    [{}, { normalizar: -3 }, /^normalizar=-3 fora da faixa física \(−30 a −6 LUFS\)\. Nada foi gerado\.$/],
    [{ audio: { normalizar: 'alto' } }, {}, /^audio.normalizar="alto" não é um número/],
    [
      { fundoTransparente: true, codec: 'h264' },
      {},
      /^fundo transparente exige um perfil com canal alfa \(prores_4444 ou prores_xq\), e o pedido é h264 — /,
    ],
  ];
  for (const [projeto, opcoes, message] of casos)
    await assert.rejects(
      lerPedido(projeto, opcoes, () => {}),
      { message },
    );
});

test('a value of the wrong kind is refused by its name', async () => {
  const caminho = await video({ largura: 64, altura: 48 });
  const saida = join(await novaPasta(), 'filme.mp4');
  // Neither String() nor Number() can read this record.
  const objeto = { toString: 1 };
  // A film of one real clip, so that nothing but the colour can be refused.
  const comCor = (cor: object) => ({ trilhas: [{ clipes: [{ caminho, cor }] }] });
  const casos: [campos: object, sentenca: RegExp][] = [
    [{ marca: { arquivo: await foto(), margem: 'larga' } }, /marca\.margem="larga" não é um número/],
    [comCor({ lut: objeto }), /cor\.lut=\{"toString":1\} não é um texto/],
    [comCor({ sombras: { r: objeto } }), /cor\.sombras\.r=\{"toString":1\} não é um número/],
    [
      { trilhas: [{ clipes: [{ caminho }] }, { tipo: 'texto', textos: [{ texto: { a: 1 } }] }] },
      /cartela\.texto=\{"a":1\} não é um texto/,
    ],
  ];
  // `comCor({})` supplies a good clip for the case that has only a `marca`; a case with `trilhas`
  // of its own replaces it whole.
  for (const [campos, message] of casos)
    await assert.rejects(renderizar({ ...comCor({}), ...campos }, { saida, aviso: () => {} }), { message });
});

test('the extension tells what is in the file, and a film in a folder gets a name', () => {
  // An extension that contradicts the content is exchanged, but the ".2" of "aula 1.2" belongs to
  // the name and stays. A final slash means a folder, where the film is called "quobrin" plus the
  // suffix.
  assert.equal(caminhoDeSaida('/v/aula.mp4', 'mov'), '/v/aula.mov');
  assert.equal(caminhoDeSaida('/v/aula 1.2', 'mp4'), '/v/aula 1.2.mp4');
  assert.equal(caminhoDeSaida('/v/aula/', 'mp4', '-1x1'), '/v/aula/quobrin-1x1.mp4');
  // Windows would write both films into something that is no file of this name.
  assert.equal(caminhoDeSaida('/v/aux.mp4', 'mp4', '', true), '/v/_aux.mp4');
  // The last argument switches on the naming rules of Windows on any system, which is how they can
  // be tested elsewhere; a colon becomes "_".
  assert.equal(caminhoDeSaida('/v/aula: o fim', 'mp4', '', true), '/v/aula_ o fim.mp4');
});

test('a film never replaces a file that it is made of, whatever its name', async () => {
  const pasta = await novaPasta();
  const [clipe, outroNome] = [join(pasta, 'clipe.mp4'), join(pasta, 'filme.mp4')];
  await copyFile(await video({ largura: 64, altura: 48 }), clipe);
  // A hard link gives one file two names, so comparing paths would not find out that the film is
  // about to overwrite its own clip.
  await link(clipe, outroNome);
  const projeto = { formato: '1:1', codec: 'h264', trilhas: [{ clipes: [{ caminho: clipe }] }] };
  const message =
    `a saída "${outroNome}" é o mesmo arquivo do clipe de entrada "${clipe}". ` +
    'Escolha outro nome para o vídeo final. Nada foi gerado.';
  // Asked for is "filme.mov", but H.264 goes into an MP4, so the name becomes that of the link.
  // The check therefore has to look at the corrected name, not at the typed one.
  await assert.rejects(renderizar(projeto, { saida: join(pasta, 'filme.mov'), aviso: () => {} }), {
    message,
  });
});

test('a finished film is kept under a free name when its place can not be taken', async () => {
  const pasta = await novaPasta();
  const [pronto, saida] = [join(pasta, 'filme.parcial.mp4'), join(pasta, 'filme.mp4')];
  // Folders occupy both the wanted name and the first alternative, and a file can't be renamed
  // over a folder; the count has to go on to "(3)".
  await Promise.all([writeFile(pronto, 'o filme'), mkdir(saida), mkdir(join(pasta, 'filme (2).mp4'))]);
  const lugar = await colocarFilme(pronto, saida);
  assert.deepEqual([basename(lugar), await readFile(lugar, 'utf8')], ['filme (3).mp4', 'o filme']);
});

test('a finished film that can have no name stays where it is, and its render tells where', async (t) => {
  const saida = join(await novaPasta(), 'filme.mp4');
  // Another program keeps the new file open, on a disk without links.
  const recusar = (metodo: 'rename' | 'link') => {
    // Kept before the method is replaced: calls that aim outside the output folder still go to the
    // real one, and looking it up later would find the mock calling itself.
    const original = fs[metodo];
    t.mock.method(fs, metodo, (de: string, para: string) =>
      para.startsWith(dirname(saida))
        ? Promise.reject(Object.assign(new Error('open'), { code: 'EBUSY' }))
        : original(de, para),
    );
  };
  recusar('rename');
  recusar('link');
  // The real clock has to be held before the mock takes its name, or the mock would call itself
  // without end.
  const agora = performance.now.bind(performance);
  // Time seems to pass twenty times as fast, so a wait of 10 s measured by this clock is over
  // after half a second.
  t.mock.method(performance, 'now', () => 20 * agora());
  // Modules that import `rename` or `link` by name hold their own binding; this call carries the
  // mocked methods over to it. Without it they would go on using the real ones.
  syncBuiltinESMExports();
  // First the methods, then the bindings: in the other order the named imports would keep the
  // mocks for the tests that follow.
  t.after(() => {
    t.mock.restoreAll();
    syncBuiltinESMExports();
  });
  const projeto = {
    codec: 'h264',
    trilhas: [{ clipes: [{ caminho: await video({ largura: 64, altura: 48 }) }] }],
  };
  // The render must resolve although the film never got its name: the work is done, and only its
  // place differs.
  const filme = await renderizar(projeto, { saida, aviso: () => {} });
  // Sweeping leftovers must spare this file, although its name still looks like that of an
  // unfinished one. The folder is read after the sweep to prove it.
  await varrerRestos();
  assert.deepEqual(await readdir(dirname(saida)), [basename(filme.saida)]);
  assert.match(filme.saida, /filme\.[0-9a-f]{8}\.parcial\.mp4$/);
  const valores = { pasta: dirname(saida), arquivo: basename(filme.saida) };
  // Exactly one reservation, with folder and file name apart, so that a message can tell where the
  // film lies.
  assert.deepEqual(
    filme.ressalvas.map((ressalva) => ressalva.valores),
    [valores],
  );
});

/**
 * The least that `comando` needs. It only builds arguments, so the paths need not exist; the test
 * that really encodes replaces the input and the output.
 */
const FILME: Filme = {
  entradas: ['-i', '/v/a.mp4'],
  partes: ['[0:v]null[v]'],
  rotuloVideo: 'v',
  rotuloAudio: null,
  video: ['-c:v', 'libx264'],
  audio: [],
  duracao: 2,
  saida: '/v/filme.mp4',
};

test('the larger the graph, the fewer threads for each of its filters', () => {
  // Pairs on both sides of each limit: up to 60 parts get 4 threads, up to 150 get 2, and from 151
  // on there is 1. The parts are empty because only their number counts here.
  const linhas = [60, 61, 150, 151].map((n) => {
    const args = comando({ ...FILME, partes: Array(n).fill('') }, [], '/t/andamento.txt');
    return args[args.indexOf('-filter_complex_threads') + 1];
  });
  assert.deepEqual(linhas, ['4', '2', '2', '1']);
});

test('a run that gets nowhere is ended, with its graph kept', async (t) => {
  if (EH_WIN) return t.skip('Windows has no mkfifo');
  const pasta = await novaPasta();
  // Nobody ever writes into it.
  const fila = join(pasta, 'fila.mp4');
  // Opening a named pipe for reading blocks until someone opens it for writing, so FFmpeg starts
  // and then never advances.
  await exigirPrograma('mkfifo', [fila]);
  const lixo = novoLixo();
  const filme = { ...FILME, entradas: ['-i', fila], saida: join(pasta, 'filme.mp4') };
  // The failure is caught as a value, since the clean-up has to run before it is examined; the
  // `instanceof` below fails if the run should succeed.
  const erro = await codificar(filme, { lixo, contexto: '', timeout: 200 }).catch((falha: Error) => falha);
  // Emptied before the copy is read: the saved graph has to outlive the temporary files of its
  // run, or the message would point to nothing.
  await lixo.esvaziar();
  assert.ok(erro instanceof Error);
  // Three lines are expected: what failed, where the graph was saved, and the cause.
  const [titulo, copia = '', causa] = erro.message.split('\n');
  assert.deepEqual([titulo, causa], ['ffmpeg falhou (ETIMEDOUT).', 'parou de avançar']);
  assert.equal(await readFile(copia.replace('Filtro salvo em ', ''), 'utf8'), '[0:v]null[v]');
  // Just the pipe remains, so the ended run has left no partial film beside it.
  assert.deepEqual(await readdir(pasta), [basename(fila)]);
});
