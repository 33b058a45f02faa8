/*
 * Takes the cover routes through a running engine: the refusals, the suggested titles, the frames,
 * drawing a cover and saving one. The sounds and videos are made once, before the engine starts,
 * and the tests share them along with that one engine. What the routes leave on disk is checked as
 * closely as their answers, in the person's folder, the temporary one and that of the renders. The
 * tests that count files therefore need the folders that the others don't touch.
 */
import assert from 'node:assert/strict';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { after, before, test } from 'node:test';
import { registros } from '../../comum/registro.ts';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { midia, pastaDeTeste, video } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { dizer } from '../../testes/palavras.ts';
import { perguntarA } from '../../testes/perguntar.ts';
import { deixarOuvido, somDeFala } from '../../testes/whisper.ts';
import { pastaRenders } from '../lib/sistema/pastas.ts';

const PASTA = join(homedir(), 'Downloads');
const naPasta = (nome: string): string => join(PASTA, nome);
const [FALA, SILENCIO] = [naPasta('fala.wav'), naPasta('silencio.wav')];
const [MUDO, RUIM, FALTA] = [naPasta('mudo.mp4'), naPasta('ruim.mp4'), naPasta('falta.mp4')];
/**
 * Sixteen words in three sentences, of 5, 6 and 5. Later tests pick words by their place: 4 ends
 * the first sentence and 11 begins the last.
 */
const PALAVRAS = dizer(
  'Qual é o segredo disso? Então, eu fiz três vídeos ontem. Ninguém conta essa parte toda.',
  0.5,
);

let motor: Motor;
/**
 * Takes a function, not the engine itself, which is only assigned in `before`.
 */
const { pedir, acabar } = perguntarA(() => motor);

before(async () => {
  mkdirSync(PASTA, { recursive: true });
  // Two seconds long, which is why second 2.1 is refused below.
  copyFileSync(await video({ tom: 0, segundos: 2, fps: 5 }), MUDO);
  copyFileSync(await somDeFala(12, [0.5, 8.5]), FALA);
  copyFileSync(await somDeFala(1), SILENCIO);
  writeFileSync(RUIM, 'lixo');
  // A link inside the permitted folder that leads out of it: a path through it must be refused by
  // where it ends, not by how it begins.
  symlinkSync(pastaDeTeste(), naPasta('atalho'));
  // The first sound is left with known words and the silent one with none, so the titles below can
  // be compared word for word.
  await deixarOuvido(FALA, PALAVRAS);
  await deixarOuvido(SILENCIO, []);
  motor = await subirMotor();
});
after(() => motor.parar());

test('each refusal has its status and its sentence, and writes nothing', async () => {
  // Both the person's folder and the temporary entries with `capa` in their name, since a refused
  // request might leave its working folder behind.
  const escritos = () => [readdirSync(PASTA), readdirSync(tmpdir()).filter((nome) => nome.includes('capa'))];
  const antes = escritos();
  const FORA = /não está numa pasta que o Quobrin abriu/;
  const casos: [rota: string, corpo: object | undefined, status: number, erro: RegExp][] = [
    ['', {}, 400, /^vídeo não encontrado$/],
    ['', { video: '/etc/x.mp4' }, 403, FORA],
    ['', { video: MUDO, pasta: naPasta('atalho/nova') }, 403, FORA],
    ['', { video: MUDO, pasta: `${PASTA}/../nova` }, 403, FORA],
    ['', { video: RUIM }, 500, /^não consegui ler o vídeo "ruim\.mp4"/],
    ['', { video: FALA }, 500, /^não consegui extrair nenhum quadro deste vídeo$/],
    ['/quadros', {}, 403, FORA],
    ['/quadros', { video: FALTA, gancho: 1 }, 404, /^o vídeo não existe$/],
    ['/quadros', { video: MUDO, gancho: { de: 2, ate: 2 } }, 400, /^gancho precisa de/],
    ['/quadros', { video: MUDO, trechos: [{ inicio: 2, fim: 1 }] }, 400, /^trechos precisa de/],
    ['/titulos', { video: FALTA }, 404, /^o vídeo não existe$/],
    ['/titulos', { video: MUDO }, 400, /não tem faixa de áudio — o título sugerido sai da FALA/],
    ['/titulos', { video: FALA, idioma: 'xx' }, 400, /^idioma "xx" não existe/],
    ['/quadro?f=/etc/x.mp4&t=0', undefined, 403, FORA],
    [`/quadro?f=${MUDO}`, undefined, 400, /não é válido/],
    [`/quadro?f=${MUDO}&t=2.1`, undefined, 400, /^o segundo 2\.1 passa do fim do vídeo \(2\.0 s\)$/],
    [`/quadro?f=${RUIM}&t=0`, undefined, 500, /está corrompido/],
    ['/salvar', { formato: 'x' }, 400, /^formato "x" não existe — as opções são youtube, short/],
    ['/salvar', { formato: 'feed', png: 'data:image/png;base64,a b' }, 400, /PNG em data URL/],
    [
      '/salvar',
      { formato: 'feed', png: `data:image/png;base64,${'A'.repeat(200)}` },
      400,
      /não é um PNG válido/,
    ],
  ];
  // The sentence is compared before the status, and is also the message of the second comparison,
  // so that a wrong status shows what the engine said.
  for (const [rota, corpo, status, erro] of casos) {
    const [recebido, resposta] = await pedir(`/api/capa${rota}`, corpo);
    assert.match(String(resposta.erro), erro);
    assert.equal(recebido, status, String(resposta.erro));
  }
  assert.deepEqual(escritos(), antes);
});

test('the studio gets three titles with their hook, its frames, and a picture of each', async () => {
  const { titulos, gancho, aviso, palavras } = await acabar('/api/capa/titulos', { video: FALA });
  assert.deepEqual(
    registros(titulos).map(({ tipo, texto }) => `${tipo}: ${texto}`),
    [
      'pergunta: Qual é o segredo disso?',
      'numero: eu fiz três vídeos ontem',
      'frase-forte: Ninguém conta essa parte toda',
    ],
  );
  // All 16 words were counted, and there is no warning. The silent sound is no error either: it
  // ends well, with a warning.
  assert.deepEqual([aviso, palavras], [null, 16]);
  // Of the question's 10 points, 4 are for lying within the hook.
  assert.equal(registros(titulos)[0]?.pontos, 10);
  assert.match(String((await acabar('/api/capa/titulos', { video: SILENCIO })).aviso), /^não achei fala/);

  // The hook found in the speech goes straight into the search for frames, as the two answers are
  // meant to fit together. The video has no face in it, which is reported and doesn't keep the
  // frame from being given.
  const { quadros, semRosto } = await acabar('/api/capa/quadros', { video: MUDO, quantos: 1, gancho });
  assert.deepEqual([registros(quadros).length, semRosto], [1, true]);
  // As an image element asks: without the page's mark.
  const { status, headers } = await fetch(`http://127.0.0.1:${motor.porta}/api/capa/quadro?f=${MUDO}&t=1`);
  assert.deepEqual(
    [status, headers.get('content-type'), headers.get('cache-control')],
    [200, 'image/jpeg', 'max-age=60'],
  );
});

test('a film that plays part of a video gets its titles and frames from that part', async () => {
  // The first sentence and the last one, without those between.
  const trechos = [
    { inicio: 0, fim: PALAVRAS[4]!.ate },
    { inicio: PALAVRAS[11]!.de, fim: 9 },
  ];
  // The title with the number came from the sentence in the middle, which these parts leave out,
  // so two of the three remain.
  const { titulos } = await acabar('/api/capa/titulos', { video: FALA, trechos });
  assert.deepEqual(
    registros(titulos).map(({ texto }) => texto),
    ['Qual é o segredo disso?', 'Ninguém conta essa parte toda'],
  );
  // The hook covers the whole video but the film only its last half second, so the narrower range
  // must win. Ten frames are more than may be found there, so the test asks for at least one and
  // checks the place of each.
  const pedido = { video: MUDO, quantos: 10, gancho: { de: 0, ate: 2 }, trechos: [{ inicio: 1.5, fim: 2 }] };
  const { quadros } = await acabar('/api/capa/quadros', pedido);
  const segundos = registros(quadros).map(({ segundo }) => Number(segundo));
  assert.ok(segundos.length && segundos.every((t) => t >= 1.5 && t < 2), String(segundos));
});

test('a search for frames that is cancelled leaves none of them', async () => {
  const emUso = () => readdirSync(tmpdir()).some((nome) => nome.startsWith('quobrin-capa-q-'));
  // `pedir` returns as soon as the task has its id, while the search still runs; `acabar` would
  // wait for its end and leave nothing to cancel.
  const [, { id }] = await pedir('/api/capa/quadros', { video: MUDO, quantos: 10 });
  // The folder has to be seen first: without this wait, its absence would also be true before the
  // search had begun.
  await esperar('the folder of the frames', emUso, PRAZO_LONGO);
  await pedir('/api/cancelar', { id });
  await esperar('the folder of the frames to go', () => !emUso());
});

test('the engine draws into a new folder, and keeps its frames where it chooses itself', async () => {
  const [pasta, dirTrabalho] = [naPasta('novas/capas'), naPasta('quadros')];
  const [status] = await pedir('/api/capa', {
    video: MUDO,
    titulo: '50% já',
    quantas: 1,
    pasta,
    dirTrabalho,
  });
  // Both levels of the new folder were made, and the cover is named after the video. The working
  // folder in the request is ignored: it was never in the way of anything, and it doesn't exist
  // afterwards.
  assert.deepEqual([status, readdirSync(pasta), existsSync(dirTrabalho)], [200, ['mudo-capa-1.png'], false]);
});

test('a saved cover replaces another only when asked, also when saves meet', async () => {
  const bytes = readFileSync(
    await midia('capa.png', ['-f', 'lavfi', '-i', 'color=s=1280x720', '-frames:v', '1']),
  );
  const corpo = { formato: 'youtube', png: `data:image/png;base64,${bytes.toString('base64')}` };
  const salvar = async (mais: object) => (await pedir('/api/capa/salvar', { ...corpo, ...mais }))[1];
  // The same picture that suits one format is refused for another by its size. Nothing of it is
  // stored, or the listing below would show a fifth file.
  assert.match(String((await salvar({ formato: 'short' })).erro), /tem 1280×720 .* pede 1080×1920/);

  // Four saves at once. A name of mere signs leaves nothing to use and falls back to the plain
  // one, so three of them compete for `capa-youtube.png` and get it, `-2` and `-3`. The fourth
  // loses its slash, its space and its extension.
  await Promise.all([{}, { nome: '?!' }, {}, { nome: '/Minha capa.png' }].map(salvar));
  // Replaces the first file instead of becoming `-4`, so there are still four below.
  const { arquivo, formato, tamanho } = await salvar({ sobrescrever: true });
  assert.deepEqual(
    [basename(String(arquivo)), formato, tamanho],
    ['capa-youtube.png', 'YouTube', bytes.length],
  );
  const pasta = join(pastaRenders(), 'capas');
  const nomes = readdirSync(pasta).sort();
  assert.deepEqual(nomes, [
    'Minha-capa-youtube.png',
    'capa-youtube-2.png',
    'capa-youtube-3.png',
    'capa-youtube.png',
  ]);
  // Every file is whole: none was cut short or mixed with another by the saves that met.
  assert.ok(nomes.every((nome) => bytes.equals(readFileSync(join(pasta, nome)))));
});
