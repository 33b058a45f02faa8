/*
 * Runs the speech archive over small media files written to one folder, with the recogniser's
 * answers scripted in advance. Each test indexes that folder, then checks the run's summary, the
 * index file and what a search finds. Steps within a test build on each other: the index and the
 * kept transcriptions last from one call to the next, so moving a step changes the numbers
 * expected later. Before each test the folder, index and transcriptions are removed.
 */
import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { copyFile, mkdir, readFile, rename, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, test } from 'node:test';
import { type Registro, registro } from '../../../comum/registro.ts';
import { video } from '../../../testes/midia.ts';
import { type Dito, fingirModelo, fingirWhisper, somDeFala } from '../../../testes/whisper.ts';
import {
  type AndamentoDoAcervo,
  arquivoAcervo,
  buscar,
  estado,
  faxina,
  indexar,
  pendentes,
  varrer,
} from './acervo.ts';
import { ensinarCorrecao, salvar } from './aprendizado.ts';
import { FaltaInstalar, pastaDeLeituras, transcrever } from './transcricao.ts';

const PASTA = join(homedir(), 'bruto');
const em = (...nomes: string[]): string => join(PASTA, ...nomes);

beforeEach(async () => {
  for (const caminho of [PASTA, arquivoAcervo(), pastaDeLeituras()])
    await rm(caminho, { recursive: true, force: true });
  await mkdir(PASTA);
  fingirModelo();
});

/** What the index file holds of a file. */
async function notado(nome: string): Promise<Registro> {
  // Fails while no index has been written. A file that the index doesn't hold comes back as an
  // empty record.
  const indice = registro(JSON.parse(await readFile(arquivoAcervo(), 'utf8')));
  return registro(registro(indice.itens)[em(nome)]);
}

/** Half a second for each word. */
function dizer(frase: string): { segmentos: Dito[][] } {
  const palavras = frase.split(' ');
  // Times are in milliseconds: the third word runs from 1000 to 1500, so three words last the 1.5
  // seconds expected below.
  return { segmentos: [palavras.map((palavra, i): Dito => [` ${palavra}`, i * 500, i * 500 + 500])] };
}

/** Of different lengths, or they are the same file to the cache. */
async function gravar(nome: string, segundos: number): Promise<void> {
  await copyFile(await somDeFala(segundos, [0, segundos]), em(nome));
}

test('each file is listened to once, and noted for what it is', async () => {
  await copyFile(await video({ tom: 0 }), em('a.mp4'));
  await gravar('b.wav', 4);
  // One byte above the limit, the zeros are examined and fail to open. The next file, of exactly
  // 100 000 bytes, still counts as too small.
  await writeFile(em('c.mov'), Buffer.alloc(100_001));
  await writeFile(em('d.mp3'), Buffer.alloc(100_000));
  await copyFile(await somDeFala(5), em('e.wav'));
  const chamadas = fingirWhisper(dizer('Que vidio bom.'));
  const passos: string[] = [];
  const aoAndar = ({ arquivo, feito, total, ...passo }: AndamentoDoAcervo) =>
    passos.push(`${feito}/${total} ${arquivo.slice(-5)} ${JSON.stringify(passo)}`);
  const aviso =
    '1 arquivo(s) não abriram (corrompidos?): c.mov — veja arquivosComFalha em estado_acervo. 1 arquivo(s) com menos de 100 kB foram ignorados (sobra de exportação, não material): d.mp3';
  const resumo = { total: 4, comErro: 1, pequenos: 1, indexados: 4, aviso };
  // The small file is left out of the total. The other four split into one heard, two without
  // speech (no sound track, or nothing said) and one failure.
  assert.deepEqual(await indexar(PASTA, { aoAndar }), {
    ...resumo,
    ouvidos: 1,
    pulados: 0,
    semFala: 2,
    falhas: 1,
  });
  assert.deepEqual(passos, [
    // The first that must be heard comes before all others.
    '1/4 b.wav {"pulado":false}',
    '2/4 a.mp4 {"semAudio":true}',
    '3/4 c.mov {"falhou":true}',
    '4/4 e.wav {"pulado":false}',
    '4/4 e.wav {"semFala":true}',
  ]);
  const { size, mtimeMs } = await stat(em('b.wav'));
  // Language and model are those the transcription reports, not the "auto" and "rapido" that were
  // asked for.
  assert.deepEqual(await notado('b.wav'), {
    id: `${em('b.wav')}|${size}|${Math.round(mtimeMs)}`,
    duracao: 1.5,
    texto: 'Que vidio bom.',
    idioma: 'pt',
    modelo: 'base',
  });
  const { id, ...mudo } = await notado('e.wav');
  assert.deepEqual(mudo, { semAudio: true, semFala: true, duracao: 0 });
  const { arquivo, ...numeros } = await estado();
  const erro = 'não consegui abrir o arquivo — corrompido ou formato que o Quobrin não lê';
  // 1.5 seconds are 0.0004 hours, which round to 0.
  assert.deepEqual(numeros, {
    arquivos: 4,
    ouvidos: 1,
    semCache: 0,
    falhas: 1,
    semFala: 2,
    horas: 0,
    palavras: 3,
    arquivosComFalha: [{ arquivo: em('c.mov'), erro }],
  });

  const escrito = (await stat(arquivoAcervo())).mtimeMs;
  // The same folder given twice counts its files once. The broken file is skipped like the rest:
  // `falhas` counts this run and is 0, while `comErro` counts what the index holds and stays 1.
  assert.deepEqual(await indexar([PASTA, em('.')]), {
    ...resumo,
    ouvidos: 0,
    pulados: 4,
    semFala: 0,
    falhas: 0,
  });
  // A run that learns nothing new must not write the index.
  assert.equal((await stat(arquivoAcervo())).mtimeMs, escrito);
  assert.equal(chamadas().length, 2);
  // Another name makes another file, whose speech is known.
  await rename(em('b.wav'), em('f.wav'));
  assert.deepEqual(
    (await pendentes(PASTA)).map(({ caminho }) => caminho),
    [em('f.wav')],
  );
  await indexar(PASTA);
  // Indexing adds the new path but doesn't forget the old one; only the clean-up below does.
  assert.deepEqual([(await notado('b.wav')).texto, chamadas().length], ['Que vidio bom.', 2]);
  assert.deepEqual(await faxina(PASTA), { removidos: 1 });
  assert.deepEqual(await notado('b.wav'), {});
  // An unplugged disk takes its folder along.
  await rm(PASTA, { recursive: true });
  assert.deepEqual(await faxina(PASTA), { removidos: 0 });
});

test('only the faults of a file itself are held against it', async () => {
  await copyFile(await video({ tom: 0 }), em('a.mp4'));
  await gravar('b.wav', 4);
  await gravar('d.wav', 6);
  fingirWhisper(
    { status: 3, stderr: 'error: failed to initialize whisper context' },
    { status: 1, stderr: 'write: No space left on device' },
    { status: 1, stderr: 'x'.repeat(500) },
  );
  // With a model that doesn't load, and with none.
  const modelo = fingirModelo();
  await assert.rejects(indexar(PASTA), FaltaInstalar);
  await rm(modelo);
  await assert.rejects(indexar(PASTA), FaltaInstalar);
  // Even the silent video is still pending, though it needs no recogniser: the file to be heard
  // goes first, and its error ends the run before anything is noted.
  assert.deepEqual(await pendentes(PASTA), (await varrer(PASTA)).achados);
  assert.equal(existsSync(arquivoAcervo()), false);

  fingirModelo();
  process.env.QB_PROBE_TIMEOUT_MS = '1';
  const lento = await indexar(PASTA);
  delete process.env.QB_PROBE_TIMEOUT_MS;
  // A failure that may pass counts for the run but isn't noted, so the next run tries the file
  // again.
  assert.deepEqual([lento.falhas, lento.comErro], [2, 0]);
  const { falhas, comErro } = await indexar(PASTA);
  assert.deepEqual([falhas, comErro], [2, 1]);
  // A full disk would have failed another file too, so nothing is held against this one. The other
  // failure is kept, cut to 200 characters.
  assert.deepEqual(await notado('b.wav'), {});
  assert.equal(String((await notado('d.wav')).erro).length, 200);
});

test('words that another model heard serve the archive, unless it is to hear with a missing one', async () => {
  await copyFile(await video({ tom: 0 }), em('a.mp4'));
  await gravar('b.wav', 4);
  fingirWhisper(dizer('Que vídeo bom.'));
  await transcrever(em('b.wav'));
  await rm(fingirModelo());
  // The kept words came from another model, so asking for one by name needs that model here.
  // Without a name they are enough, and the file counts as heard.
  await assert.rejects(indexar(PASTA, { modelo: 'small' }), FaltaInstalar);
  assert.equal(existsSync(arquivoAcervo()), false);
  assert.equal((await indexar(PASTA)).ouvidos, 1);
});

test('a phrase is found by its sound, with the second at which it is said', async () => {
  await gravar('a.wav', 4);
  await gravar('b.wav', 5);
  await gravar('c.wav', 6);
  fingirWhisper(
    dizer('um dois três quatro. Que vidio'),
    dizer('bom vídeo vídeo bom constructor'),
    dizer('hoje o van telo'),
  );
  await indexar(PASTA);
  const lugares = async (frase: string, opcoes = {}) =>
    (await buscar(frase, opcoes)).map(({ nome, tempo, nota, exato }) => [nome, tempo, nota, exato]);
  // The best score comes first, then path, then time. "vidio" scores 0.96 against "vídeo", above
  // the default threshold of 0.82 but not exact.
  assert.deepEqual(await lugares('Vídeo!'), [
    ['b.wav', 0.5, 1, true],
    ['b.wav', 1, 1, true],
    ['a.wav', 2.5, 0.96, false],
  ]);
  // A threshold of 1 drops the 0.96, and the limit then keeps the earlier of the two exact places.
  assert.deepEqual(await lugares('vídeo', { limiar: 1, limite: 1 }), [['b.wav', 0.5, 1, true]]);
  // No two places share a word, and none reaches beyond the end.
  assert.deepEqual(await lugares('vídeo vídeo'), [['b.wav', 0.5, 1, true]]);
  // Both words are in the file, but a phrase needs them side by side in this order, and
  // "constructor" is the last word.
  assert.deepEqual(await lugares('constructor bom'), []);
  assert.deepEqual(await lugares(' … '), []);
  assert.deepEqual(await lugares('constructor'), [['b.wav', 1.98, 1, true]]);
  const [achado] = await buscar('quatro que');
  // A phrase may cross the end of a sentence. "quatro." is the fourth word, from 1.5 to 2 seconds,
  // and "Que" ends at 2.5.
  assert.deepEqual(achado, {
    arquivo: em('a.wav'),
    nome: 'a.wav',
    tempo: 1.5,
    fim: 2.5,
    nota: 1,
    exato: true,
    frase: 'quatro. Que',
    contexto: 'um dois três quatro. Que vidio',
  });

  // What the person teaches is found under its right name, also where it is more than one word.
  await salvar((aprendido) => ensinarCorrecao(aprendido, 'van telo', 'Vantelo Sul'));
  // The index still says "hoje o van telo" and isn't rebuilt. The taught pair adds "van" to the
  // sounds looked for there, and the correction applies once the transcription is opened.
  assert.deepEqual(await lugares('Vantelo sul'), [['c.wav', 1, 1, true]]);
  // However unlike it was heard.
  await salvar((aprendido) => ensinarCorrecao(aprendido, 'constructor', 'Rogério'));
  assert.deepEqual(await lugares('Rogério'), [['b.wav', 1.98, 1, true]]);

  // Without the transcriptions the text is still known, but not the second.
  await rm(pastaDeLeituras(), { recursive: true });
  const [semTempo] = await buscar('quatro que');
  // The words now come from the index text in normalised form, hence no accents or full stop.
  // Place and score stay the same.
  assert.deepEqual(semTempo, {
    ...achado,
    tempo: null,
    fim: null,
    semTempo: true,
    frase: 'quatro que',
    contexto: 'um dois tres quatro que vidio',
    aviso: 'a transcrição deste arquivo sumiu do cache — reindexe o acervo para recuperar o segundo',
  });
  // All three files lost their transcription, so a new run would examine them all again.
  assert.deepEqual([(await estado()).semCache, (await pendentes(PASTA)).length], [3, 3]);
});

test('folders are searched four levels deep, without what is hidden', async () => {
  const fundo = em('1', '2', '3', '4');
  await mkdir(join(fundo, '5'), { recursive: true });
  await mkdir(em('.oculta'));
  const som = Buffer.alloc(100_001);
  for (const arquivo of [
    join(fundo, 'd.MP4'),
    join(fundo, '5', 'e.mp4'),
    em('.oculta', 'x.mp4'),
    em('.y.mp4'),
  ])
    await writeFile(arquivo, som);
  await writeFile(em('foto.png'), som);
  // A link to a file is found under the link's own path; a link to a folder isn't entered.
  await symlink(join(fundo, 'd.MP4'), em('link.wav'));
  await symlink(fundo, em('pasta'));
  const achados = async (...pastas: string[]) =>
    (await varrer(pastas)).achados.map(({ caminho }) => caminho).sort();
  // Depth is counted from each folder given: "5" lies too deep from the top, but within reach from
  // "1". A file reached from both is listed once, and a folder that doesn't exist adds nothing.
  assert.deepEqual(await achados(PASTA, em('1'), em('nada')), [
    join(fundo, '5', 'e.mp4'),
    join(fundo, 'd.MP4'),
    em('link.wav'),
  ]);
  assert.deepEqual(await achados(PASTA), [join(fundo, 'd.MP4'), em('link.wav')]);
});
