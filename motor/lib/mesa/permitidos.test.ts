/*
 * Checks which paths caminhoPermitido lets through, using real files, links and pipes on disk, and
 * the pure rules of motivoContra with made-up paths. Each way of opening a file has its test: the
 * folders open from the start, the settings and speech index, projects and drafts, and browsing.
 * What projects name and which folders were browsed stays in module memory from one test to the
 * next, so each test works in a fresh folder. Within a test the order of steps matters, since a
 * path is often refused first and then opened.
 */
import assert from 'node:assert/strict';
import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, win32 } from 'node:path';
import { beforeEach, mock, test } from 'node:test';
import { ARQUIVO_DE_PROJETO } from '../../../comum/nomes.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { arquivoConfig, pastaProjetos, pastaRenders } from '../sistema/pastas.ts';
import { pastaDados } from '../sistema/plataforma.ts';
import { exigirPrograma } from '../sistema/processo.ts';
import { motivoContra } from './permitidos/navegadas.ts';
import {
  caminhoPermitido,
  dirsNavegados,
  LEGENDA_TXT,
  registrarNavegada,
  registrarProjeto,
} from './permitidos.ts';
import { anotarProjetoDeFora } from './projetos-de-fora.ts';
import { guardarRascunho } from './rascunhos.ts';

const CASA = homedir();
const HORA = 3_600_000;

/** A folder outside all that is open from the start. */
let fora: string;
/**
 * Numbers the folders, so that nothing an earlier test opened covers the files of a later one.
 */
let contador = 0;
beforeEach(() => {
  contador += 1;
  fora = join(pastaDeTeste(), `fora-${contador}`);
  mkdirSync(fora);
});

/**
 * Makes an empty file along with the folders above it; one that already exists is emptied.
 */
function criar(...partes: string[]): string {
  const arquivo = join(...partes);
  mkdirSync(join(arquivo, '..'), { recursive: true });
  writeFileSync(arquivo, '');
  return arquivo;
}

test('a file passes where it really lies, and only as what it is', async () => {
  const entregas = pastaRenders();
  const filme = criar(entregas, 'filme.mp4');
  const alheio = criar(fora, 'alheio.mp4');
  const segredo = criar(entregas, 'segredo.json');
  symlinkSync(alheio, join(entregas, 'atalho.mp4'));
  symlinkSync(segredo, join(entregas, 'disfarce.mp4'));
  // A link outside that leads back in: volta/filme.mp4 passes because its real path lies among the
  // deliveries.
  symlinkSync(entregas, join(fora, 'volta'));
  // Each refusal looks through the saved projects, and would wait for ever at a pipe among them.
  mkdirSync(pastaProjetos(), { recursive: true });
  // The first pipe must be refused although its name and folder are right. The second must be
  // skipped by the scan, which checks for a regular file before it reads.
  await exigirPrograma('mkfifo', [join(entregas, 'cano.mp4'), join(pastaProjetos(), 'cano.qbrn.json')]);
  // Without a tipo the media pattern applies, so fala.srt fails while fala.SRT passes with
  // LEGENDA_TXT, which ignores case. For a missing file, a missing folder is tolerated for media
  // alone: x.mp4 passes there and x.srt doesn't.
  const casos: [caminho: unknown, passa: boolean, tipo?: RegExp][] = [
    [filme, true],
    [criar(entregas, '...e foi assim.mp4'), true],
    [join(entregas, 'cano.mp4'), false],
    [join(fora, 'volta', 'filme.mp4'), true],
    [join(entregas, 'não há.mp4'), true],
    [join(entregas, 'nem a pasta', 'x.mp4'), true],
    [join(entregas, 'nem a pasta', 'x.srt'), false, LEGENDA_TXT],
    [`${entregas}/nem a pasta/../../../../../../../..${alheio}`, false],
    [alheio, false],
    [join(fora, 'não há.mp4'), false],
    [join(entregas, 'atalho.mp4'), false],
    [join(entregas, 'disfarce.mp4'), false],
    [`${entregas}/../../../../../../..${alheio}`, false],
    [segredo, false],
    [join(entregas, 'fala.srt'), false],
    [join(entregas, 'fala.SRT'), true, LEGENDA_TXT],
    [`${filme}\0.mp4`, false],
    ['filme.mp4', false],
    ['', false],
    [undefined, false],
    // The videos folder may fall back to the home, and a disk may be listed as a media folder.
    [criar(CASA, 'solto.mp4'), false],
  ];
  for (const [caminho, passa, tipo] of casos)
    assert.equal(await caminhoPermitido(caminho, tipo), passa, String(caminho));
});

test('settings and the speech index open folders at once, but never a whole disk or home', async () => {
  const filme = criar(fora, 'a', 'filme.mp4');
  const ouvido = criar(fora, 'b', 'ouvido.mov');
  // Each call replaces the whole file, so an earlier choice no longer counts.
  const escolher = (config: unknown) => writeFileSync(arquivoConfig(), JSON.stringify(config));
  mkdirSync(pastaDados(), { recursive: true });

  // The 7 is no folder, and must not spoil the valid entry beside it.
  escolher({ pastasMidia: [join(fora, 'a'), 7] });
  assert.equal(await caminhoPermitido(filme), true);
  escolher({ pastaSaida: join(fora, 'a') });
  assert.equal(await caminhoPermitido(filme), true);
  // If the root counted, every absolute path would pass. The relative 'a' must not open anything
  // either.
  escolher({ pastasMidia: ['/', CASA], pastaSaida: 'a' });
  assert.equal(await caminhoPermitido(filme), false);
  assert.equal(await caminhoPermitido(criar(CASA, 'solto.mp4')), false);
  rmSync(arquivoConfig());

  const indice = join(pastaDados(), 'acervo.json');
  assert.equal(await caminhoPermitido(ouvido), false);
  writeFileSync(indice, JSON.stringify({ itens: { [ouvido]: {} } }));
  // This file was never created: the index opens the folder of the file it lists, and a missing
  // neighbour passes as if it were there.
  assert.equal(await caminhoPermitido(join(fora, 'b', 'vizinho.mov')), true);
  // An index cut off halfway opens nothing, and what it had opened is closed again.
  writeFileSync(indice, '{"itens":');
  assert.equal(await caminhoPermitido(ouvido), false);
  rmSync(indice);
});

test('a project opens the files that it names, wherever they lie', async () => {
  const filme = criar(fora, 'filme.mp4');
  const vizinho = criar(fora, 'vizinho.mp4');
  const fundo = criar(fora, 'fundo.mp4');
  const salvar = (nome: string, conteudo: unknown) =>
    writeFileSync(criar(pastaProjetos(), nome), JSON.stringify(conteudo));
  assert.equal(await caminhoPermitido(filme), false);
  // An empty project can't be parsed; the scan must go on to the others.
  criar(pastaProjetos(), 'quebrado.qbrn.json');
  // Without the .qbrn.json ending this isn't a project, so the neighbour stays refused below.
  salvar('outro.json', { clipe: vizinho });
  salvar('um.qbrn.json', { trilhas: [{ clipes: [{ caminho: filme }] }] });
  // The page asks for many files of a project at once, and all of them wait for the same reading.
  assert.deepEqual(
    await Promise.all(Array.from({ length: 9 }, () => caminhoPermitido(filme))),
    Array(9).fill(true),
  );
  assert.equal(await caminhoPermitido(vizinho), false);
  // The project inside a draft is text within JSON, so the scan has to parse twice to reach the
  // path.
  const rascunho = {
    autor: 'a',
    chave: 'c',
    quando: 1,
    desde: 1,
    texto: JSON.stringify({ caminho: vizinho }),
  };
  await guardarRascunho(rascunho);
  assert.equal(await caminhoPermitido(vizinho), true);

  const outro = criar(fora, 'outro.mp4');
  const deFora = criar(fora, 'de-fora.qbrn.json');
  writeFileSync(deFora, JSON.stringify({ caminho: outro }));
  assert.equal(await caminhoPermitido(deFora, ARQUIVO_DE_PROJETO), false);
  // Opened once, it stays open for the next engine too.
  await anotarProjetoDeFora(deFora);
  // The first question sets off the scan that learns of the project and of the media it names; by
  // the second, both are known.
  assert.deepEqual(
    [await caminhoPermitido(deFora, ARQUIVO_DE_PROJETO), await caminhoPermitido(outro)],
    [true, true],
  );

  // Wraps the value in that many arrays. The search stops at containers 12 levels down but still
  // looks at a string there: with 12 wraps the path is found, with 13 the innermost array is not
  // opened.
  const aninhar = (valor: unknown, vezes: number): unknown => (vezes ? aninhar([valor], vezes - 1) : valor);
  registrarProjeto(aninhar(fundo, 13));
  assert.equal(await caminhoPermitido(fundo), false);
  registrarProjeto(aninhar(fundo, 12));
  assert.equal(await caminhoPermitido(fundo), true);
});

test('a browsed folder stays open while its files are used, and makes room for newer ones', async () => {
  // Only Date is faked, so file access goes on as usual while hours pass at once.
  mock.timers.enable({ apis: ['Date'], now: 1e12 });
  const filme = criar(fora, 'usada', 'filme.mp4');
  const parada = criar(fora, 'parada', 'filme.mp4');
  for (const pasta of ['usada', 'parada'])
    assert.deepEqual(await registrarNavegada(join(fora, pasta)), { liberada: true, motivo: '' });

  // Both folders would expire at hour 6. Using the film at hour 5 moves its folder to hour 11, so
  // at hour 7 only the unused one is closed.
  mock.timers.tick(5 * HORA);
  assert.equal(await caminhoPermitido(filme), true);
  mock.timers.tick(2 * HORA);
  assert.equal(await caminhoPermitido(parada), false);
  assert.equal(await caminhoPermitido(filme), true);

  // Use renews the expiry but not the place in the queue. The film's folder plus 63 new ones fill
  // the 64 places; the last registration makes 65 and drops the oldest, which is the film's.
  for (let i = 0; i < 64; i++) {
    assert.equal(await caminhoPermitido(filme), true);
    mkdirSync(join(fora, `${i}`));
    await registrarNavegada(join(fora, `${i}`));
  }
  assert.equal(await caminhoPermitido(filme), false);
  assert.equal(dirsNavegados().length, 64);
  mock.timers.reset();
});

test('browsing never opens a whole disk, the home, hidden folders or those of the system', async () => {
  // On a disk that is away.
  const longe = join(fora, 'nada', 'filme.mp4');
  assert.equal(await caminhoPermitido(longe), false);
  await registrarNavegada(dirname(longe));
  assert.equal(await caminhoPermitido(longe), true);
  const pessoal = 'pasta pessoal inteira (escolha uma subpasta)';
  // Judged with /Users/ana as the home. Inside it only hidden folders are refused, so its Library
  // passes; hidden folders elsewhere aren't checked. /tmp has a single part and counts as a root,
  // and /librarys shows that system names must match a whole part.
  const unix: [pasta: string, motivo: string][] = [
    ['/', 'raiz do disco'],
    ['/tmp', 'raiz do disco'],
    ['/Users/ana', pessoal],
    ['/Users/ana/Library', ''],
    ['/Users/ana/.ssh/chaves', 'pasta oculta'],
    ['/Users/bia/.ssh', ''],
    ['/private/etc/ssl', 'pasta do sistema'],
    ['/Library/Fonts', 'pasta do sistema'],
    ['/librarys/x', ''],
  ];
  for (const [pasta, motivo] of unix) assert.equal(motivoContra(pasta, '/Users/ana'), motivo, pasta);
  // A folder that contains the home is refused like the home itself.
  assert.equal(motivoContra('/a/b', '/a/b/c'), pessoal);
  // The drive letter counts as a part, so D:\Videos has two and passes. A network share has two
  // parts as well, but is refused because it equals its own root.
  const windows: [pasta: string, motivo: string][] = [
    ['D:\\', 'raiz do disco'],
    ['D:\\Videos', ''],
    ['C:\\Users', pessoal],
    ['C:\\Program Files (x86)\\X', 'pasta do sistema'],
    ['\\\\servidor\\partilha\\', 'raiz do disco'],
    ['\\\\servidor\\partilha\\filmes', ''],
  ];
  // Passing win32 applies the Windows path rules whatever system runs the test.
  for (const [pasta, motivo] of windows)
    assert.equal(motivoContra(pasta, 'C:\\Users\\ana', win32), motivo, pasta);
});
