// The tools that cut by sound and by speech, on a talk with real pauses. Only its words are made up.

import assert from 'node:assert/strict';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { before, type TestContext, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { arredondar } from '../../comum/numeros.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { ARQUIVOS } from '../../motor/lib/analise/referencia/contrato.ts';
import { pastaReferencias } from '../../motor/lib/sistema/pastas.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { dizer } from '../palavras.ts';
import { cortadoEm, faladoEm, pacoteDe } from '../referencia.ts';
import { deixarOuvido, somDeFala } from '../whisper.ts';
import { focoEm, teclar, textos } from './cromo.ts';
import { abrirPagina, nosVideos, pararRelogio, passos, porProjeto } from './pagina.ts';
import { arquivoDe, esperarTexto, nosRascunhos } from './projetos.ts';

/**
 * The start times match the spoken stretches that before() puts into the sound. The first phrase
 * is said twice, at 0.5 s and again in full at 2.5 s, and "hum" stands alone at 5.5 s. The
 * decupage test needs both, one as a false start and one as a sound without a word.
 */
const PALAVRAS = [
  ...dizer('finalmente mostraremos', 0.5),
  ...dizer('finalmente mostraremos exatamente tudo.', 2.5),
  ...dizer('hum', 5.5),
  ...dizer('Qual é o jeito de ganhar tempo aqui?', 7),
];

/**
 * Set once by before() and shared by the tests, which cut clips of it but leave the file as it is.
 */
let fala: string;

before(async () => {
  // Twelve seconds with speech in four stretches. The silences between them are 1 s long apart
  // from the first half second, so the expected cuts below can be worked out from these numbers.
  const som = await somDeFala(12, [0.5, 1.5], [2.5, 4.5], [5.5, 6], [7, 11]);
  const imagem = await video({ segundos: 12, largura: 160, altura: 90, fps: 10, tom: 0 });
  // The picture is copied, not encoded again, as the tests need only its length and its sound. The
  // space and the brackets in the name matter to the viral test, where the projects are called
  // "fala-1-corte-1".
  fala = await nosVideos(midia('fala.mp4', ['-i', imagem, '-i', som, '-c:v', 'copy']), 'fala (1).mp4');
  await deixarOuvido(fala, PALAVRAS);
});

/** The talk up to its eighth second, selected, and one second of it right after, with a caption. */
async function abrirFala(t: TestContext, errosEsperados = /^$/): Promise<Page> {
  // The default pattern matches nothing but an empty text, so a test that provokes a failing
  // request has to pass its own.
  const pagina = await abrirPagina(t, { errosEsperados });
  // Nearly every wait is for a measurement of the whole file.
  pagina.setDefaultTimeout(PRAZO_LONGO);
  // The second clip begins at 8 s of the film but at 9 s of the file, so film time and file time
  // differ there. Its word at 8.5 s of the film is heard at 9.5 s of the file.
  const clipes = [
    { caminho: fala, inicio: 0, saida: 8 },
    { caminho: fala, inicio: 8, entrada: 9, saida: 10 },
  ];
  const textos = [{ texto: 'aqui?', inicio: 8.5, fim: 9 }];
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes },
      { id: 't', tipo: 'texto', textos },
    ],
  });
  // The selection is made from inside the page, so no test depends on where the clip is drawn.
  await pagina.evaluate(() => {
    window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 });
    window.redesenhar();
  });
  return pagina;
}

/**
 * Runs an entry of the page's function table by its id, without a button or a key. The evaluate
 * call waits for a promise that the function returns, and an unknown id throws here.
 */
function executar(pagina: Page, funcao: string): Promise<unknown> {
  return pagina.evaluate((id) => window.FUNCOES.find((uma) => uma.id === id)!.executar(), funcao);
}

/**
 * The search stays inside the dialog, as a button elsewhere on the page may carry the same words.
 * A name matches as a part of the label, whatever its case.
 */
function apertar(pagina: Page, name: string): Promise<void> {
  return pagina.locator('#dialogo').getByRole('button', { name }).click();
}

/** Start, in point and out point of each clip, to within a tenth of a second. */
function conferirTempos({ trilhas }: Projeto, esperados: number[][]): void {
  // A time close enough is replaced by the expected one, so that deepEqual can compare whole
  // lists: 0.43 against 0.4 becomes 0.4, while 0.55 stays and shows up in the failure. A clip too
  // many has no expected time, and the NaN makes its comparison false, so it keeps its own number
  // and fails too.
  const quase = (t: number, esperado = Number.NaN): number => (Math.abs(t - esperado) < 0.1 ? esperado : t);
  // The clips of all tracks go into one list, in the order of the tracks. Tests with several
  // tracks therefore expect their pieces one track after another.
  const lidos = trilhas
    .flatMap(({ clipes }) => clipes)
    .map(({ inicio, entrada, saida }, i) =>
      [inicio, entrada, saida ?? 0].map((t, k) => quase(t, esperados[i]?.[k])),
    );
  assert.deepEqual(lidos, esperados);
}

/**
 * What comes back is a copy of the project at that moment. It has to be read again after each
 * edit.
 */
function projetoDe(pagina: Page): Promise<Projeto> {
  return pagina.evaluate(() => window.APP.projeto);
}

test('pauses that are found while a caption is written take neither its field nor a key', async (t) => {
  const pagina = await abrirFala(t);
  // The request is caught and left unanswered, and the promise hands its route over. This keeps
  // the search running for as long as the test needs to begin a caption.
  const pergunta = new Promise<Route>((chegou) => {
    void pagina.route('**/api/cortes', chegou, { times: 1 });
  });
  await pagina.click('#f-corte');
  await apertar(pagina, 'Detectar');
  const rota = await esperar('the search for pauses', pergunta);
  // The person moves on to the caption while the search is still open.
  await pagina.evaluate(() => {
    window.APP.abaDir = 'texto';
    window.selecionar({ trilha: 't', tipo: 'texto', indice: 0 });
    window.redesenhar();
  });
  const campo = pagina.locator('#inspetor textarea').first();
  await campo.fill('');
  // The wait is set up before the request is let go, so an answer that comes quickly can't be
  // missed.
  const resposta = pagina.waitForResponse('**/api/cortes');
  // The dialog waits for a second without a key, which a busy machine may take between two.
  await pararRelogio(pagina);
  await rota.continue();
  await pagina.keyboard.type('o que se ');
  await (await resposta).finished();
  // A tenth of a second of page time lets short timers run but stays well below the second that
  // the dialog waits for. If the dialog came up now, it would take the focus and the rest of the
  // sentence would be lost to the field.
  await pagina.clock.runFor(100);
  await pagina.keyboard.type('diz aqui');
  assert.equal(await campo.inputValue(), 'o que se diz aqui');
  // With the clock running again the quiet second can pass, and the dialog that was held back
  // appears.
  await pagina.clock.resume();
  await apertar(pagina, 'Deixar marcado');
  // Typing may leave several steps of the same name, so they are reduced to a set. Marks that are
  // left in place add no step of their own.
  assert.deepEqual([...new Set(await passos(pagina))], ['texto']);
});

test('pauses are hatched first, and cut from the dialog or later from the context menu', async (t) => {
  const pagina = await abrirFala(t);
  // Waiting for the focus on the accented button proves that the dialog is ready, and it is what
  // makes the Enter below press that button.
  const detectar = async (): Promise<void> => {
    await pagina.click('#f-corte');
    await apertar(pagina, 'Detectar');
    await focoEm(pagina, '[aria-label="Pausas encontradas"] .acento');
  };
  // On a word of the second clip.
  const agulha = () => pagina.evaluate(() => window.QTL.cursor());
  // The same call reads the needle when it is given nothing and moves it when it is given a time.
  // At 8.5 s the needle stands exactly where the caption begins, so both must move by the same
  // amount.
  await pagina.evaluate(() => window.QTL.cursor(8.5));
  await detectar();
  // Hatching marks the clip without entering the history, so there is nothing to undo yet.
  assert.deepEqual(await passos(pagina), []);
  await teclar(pagina, 'Enter');
  await esperarTexto(pagina, '#aviso', /^2,9\d?s de silêncio fora/);
  await focoEm(pagina, '#f-corte');
  // Each piece keeps about a tenth of a second around the speech: 0.5 to 1.5 becomes 0.4 to 1.6.
  // The pieces close up, so the second starts at 1.2, where the first ends. The clip from 9 to 10
  // s stays whole and only moves, from 8 to 5.1.
  conferirTempos(await projetoDe(pagina), [
    [0, 0.4, 1.6],
    [1.2, 2.4, 4.6],
    [3.3, 5.4, 6.1],
    [4, 6.9, 8],
    [5.1, 9, 10],
  ]);
  const [, { textos: [legenda] = [] } = {}] = (await projetoDe(pagina)).trilhas;
  // About 2.9 s were cut before the caption, and 8.5 − 2.9 = 5.6, which is still the same word.
  assert.ok(Math.abs(legenda!.inicio - 5.6) < 0.1, 'the caption left its word');
  assert.ok(Math.abs((await agulha()) - legenda!.inicio) < 0.01, 'the needle left its moment');

  // The marks come back with the clip. What a trim has taken since stays out, and what it has brought in stays.
  await pagina.evaluate(() => {
    // The first undo takes the cut back and leaves the whole clip. The trim then moves the in
    // point from 0 to 5 and the out point from 8 to 11, so the clip loses measured sound at one
    // end and gains unmeasured sound at the other.
    window.desfazer();
    const [clipe] = window.APP.projeto.trilhas[0]!.clipes;
    window.mudar('aparar', () => Object.assign(clipe!, { entrada: 5, saida: 11 }));
  });
  const cortarMarcadas = async (trilha: number): Promise<void> => {
    // The point is worked out in the page at each call, because the height at which a track is
    // drawn changes when one is added above it. It lies at 3 s of the film, inside the clip that
    // is to be cut.
    const lugar = (i: number) => ({ x: window.QTL.px(3), y: window.QTL.topoDe(i) + 40 });
    await pagina.click('#tl-canvas', { position: await pagina.evaluate(lugar, trilha), button: 'right' });
    await pagina.click('#menu-ctx [data-id=cortarPausas]');
  };
  await cortarMarcadas(0);
  // Of the marked silence before 5.4 only the part from 5 on is left to cut, and the one from 6.1
  // to 6.9 goes as a whole. The stretch from 8 to 11 was not part of the clip when it was
  // measured, and it stays in the last piece.
  conferirTempos(await projetoDe(pagina), [
    [0, 5.4, 6.1],
    [0.7, 6.9, 11],
    [6.7, 9, 10],
  ]);

  // The captions are those of the film that is heard below, which stays whole.
  await pagina.evaluate(() => {
    // Back to the trimmed clip. The new track goes in at the front, so the one cut so far becomes
    // number 1 and the captions number 2. The spread copies the clip with whatever marks it
    // carries.
    window.desfazer();
    const { trilhas } = window.APP.projeto;
    const clipes = [{ ...trilhas[0]!.clipes[0]!, entrada: 0, saida: 12 }];
    window.mudar('trilha', () => trilhas.unshift({ ...trilhas[0]!, id: 'fala', clipes }));
  });
  await cortarMarcadas(1);
  const [embaixo, cortada, legendas] = (await projetoDe(pagina)).trilhas;
  // Cutting track 1 splits its first clip in two, which makes three with the second. The whole
  // film in track 0 keeps its one clip, and the caption stays at 8.5 because the film that it
  // belongs to did not move.
  assert.deepEqual(
    [embaixo?.clipes.length, cortada?.clipes.length, legendas?.textos[0]?.inicio],
    [1, 3, 8.5],
  );

  // A locked track is refused with a notice before any dialog opens, which is why the veil must be
  // hidden.
  await pagina.evaluate(() => Object.assign(window.APP.projeto.trilhas[1]!, { trancada: true }));
  await executar(pagina, 'cortar_pausas');
  await esperarTexto(pagina, '#aviso', 'trilha trancada');
  assert.equal(await pagina.isVisible('#veu'), false);
});

test('a muted camera is cut with its microphones, and its shorts are heard by them; by hand they stay', async (t) => {
  const pagina = await abrirPagina(t);
  // The stretches of speech of the recorded talk are divided between two microphones. Each is
  // silent while the other speaks, so a cut that listened to one alone would throw away the other
  // voice.
  const [ana, caio] = await Promise.all([
    nosVideos(somDeFala(12, [0.5, 1.5], [5.5, 6]), 'ana.wav'),
    nosVideos(somDeFala(12, [2.5, 4.5], [7, 11]), 'caio.wav'),
  ]);
  await porProjeto(pagina, {
    nome: 'conversa',
    trilhas: [
      { id: 'v', clipes: [{ caminho: fala, saida: 12, mudo: true }] },
      { id: 'a', tipo: 'audio', clipes: [{ caminho: ana, saida: 12 }] },
      { id: 'c', tipo: 'audio', clipes: [{ caminho: caio, saida: 12 }] },
    ],
  });
  // The film is split at 6 s in the simple mode, so that there is a beginning to take away.
  await pagina.evaluate(() => {
    window.trocarModo('simples');
    window.QTL.cursor(6);
  });
  await executar(pagina, 'cortar_clipe');
  // Takes the first picture away, expects the warning that voices and pictures have come apart,
  // and undoes it. The undo leaves the project as it was found, so the calls can follow one
  // another.
  const tirarOComeco = async (funcao: string): Promise<void> => {
    await pagina.evaluate(() => window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 }));
    await executar(pagina, funcao);
    await esperarTexto(pagina, '#aviso', 'as vozes e as suas imagens se separaram');
    await pagina.evaluate(() => window.desfazer());
  };
  await tirarOComeco('remover_clipe');
  // The speaker icon of its track silences a camera, too.
  await pagina.evaluate(() => {
    // The mute moves from the clips to their track. The result must be the same warning as before.
    const [trilha] = window.APP.projeto.trilhas;
    window.mudar('mudo', () => {
      trilha!.mudo = true;
      for (const clipe of trilha!.clipes) clipe.mudo = false;
    });
  });
  await tirarOComeco('remover_clipe');
  // The two undos take back the mute of the track and then the split at 6 s. The selection goes to
  // one microphone, to show that the search started there reaches the other tracks as well.
  await pagina.evaluate(() => {
    window.desfazer();
    window.desfazer();
    window.trocarModo('estudio');
    window.selecionar({ trilha: 'c', tipo: 'clipe', indice: 0 });
    window.redesenhar();
  });
  await pagina.click('#f-corte');
  await apertar(pagina, 'Detectar');
  await apertar(pagina, 'Cortar as pausas');
  await esperarTexto(pagina, '#aviso', 's de silêncio fora');
  // These are the same pieces as for the mixed sound. The last one now runs to 11.1, as the clip
  // goes on to 12 s and its silent end is cut.
  const pedacos = [
    [0, 0.4, 1.6],
    [1.2, 2.4, 4.6],
    [3.3, 5.4, 6.1],
    [4, 6.9, 11.1],
  ];
  // The camera and both microphones must have identical pieces, or picture and voices would no
  // longer run together.
  conferirTempos(await projetoDe(pagina), [...pedacos, ...pedacos, ...pedacos]);
  // In the studio, both close their own track alone, whatever is linked.
  for (const funcao of ['remover_clipe', 'recortar']) await tirarOComeco(funcao);

  await pagina.click('#f-virais');
  await pagina.selectOption('#vir-duracao', '3–11 s');
  await apertar(pagina, 'Analisar');
  await pagina.locator('.vir-linha').first().waitFor();
  // The listener starts together with the click, as the save may be sent before the click is
  // reported as done.
  const [salvo] = await Promise.all([
    pagina.waitForRequest((pedido) => pedido.method() === 'POST' && pedido.url().includes('/api/projeto')),
    apertar(pagina, 'Criar projetos'),
  ]);
  const curto: Projeto = salvo.postDataJSON().projeto;
  // The first track is the picture, the second is skipped, and the rest are the sounds.
  const [imagem, , ...sons] = curto.trilhas.map(({ clipes }) => clipes[0]);
  assert.equal(imagem?.mudo, true);
  // Each microphone begins with the film and has the in and out points of the picture. All three
  // recordings start at the same moment, so equal points mean that they are in step.
  assert.deepEqual(
    sons.map((som) => [som?.caminho, som?.inicio, som?.entrada, som?.saida]),
    [ana, caio].map((caminho) => [caminho, 0, imagem?.entrada, imagem?.saida]),
  );
});

test('a clip in which nobody speaks is told from a talk, and Enter leaves it whole', async (t) => {
  const pagina = await abrirFala(t);
  // The sound has speech in it, but the transcript is answered as empty, and that is what makes
  // the dialog say that nobody speaks.
  await pagina.route('**/api/transcricao?*', (rota) => rota.fulfill({ json: { palavras: [] } }));
  await pagina.click('#f-corte');
  await apertar(pagina, 'Detectar');
  await esperarTexto(pagina, '#dialogo', 'Não ouvi fala neste clipe');
  await teclar(pagina, 'Enter');
  // Enter falls on the choice that changes nothing, so the history stays empty.
  assert.deepEqual(await passos(pagina), []);
});

test('a measurement that comes after another project was opened goes nowhere', async (t) => {
  const pagina = await abrirFala(t);
  await pagina.route('**/api/cortes', async (rota) => {
    // The project is changed while the request is on its way, and for an identical copy. Its clip
    // has the same file and the same times, so comparing contents could not tell the two apart.
    // Only then is the request passed on.
    await pagina.evaluate(() =>
      window.trocarProjeto(structuredClone(window.APP.projeto), { motivo: 'novo' }),
    );
    await rota.fallback();
  });
  await pagina.click('#f-corte');
  await apertar(pagina, 'Detectar');
  await esperarTexto(pagina, '#aviso', 'outro projeto foi aberto');
  // The late measurement must not leave marks on the new project, even though they would fit its
  // clip.
  assert.equal((await projetoDe(pagina)).trilhas[0]!.clipes[0]!._silencios, undefined);
});

test('beats stand where the music plays them, however it is cut and moved, and leave with their project', async (t) => {
  const pagina = await abrirPagina(t);
  // The beats are answered in seconds of the file. The clip plays the file from 2 to 4 s and
  // starts at 5 s of the film.
  await pagina.route('**/api/batidas?*', (rota) =>
    rota.fulfill({ json: { batidas: [1, 2.5, 3], bpm: 120 } }),
  );
  const musica = { caminho: fala, inicio: 5, entrada: 2, saida: 4 };
  await porProjeto(pagina, { trilhas: [{ id: 'a', tipo: 'audio', clipes: [musica] }] });
  const batidas = () => pagina.evaluate(() => window.QTL.estado.batidas);
  await executar(pagina, 'cortar_batidas');
  await esperarTexto(pagina, '#estado', '2 batidas · 120 BPM');
  // The beat at 1 s lies before the in point and is dropped. The other two land at 5 + (2.5 − 2) =
  // 5.5 and 5 + (3 − 2) = 6.
  assert.deepEqual(await batidas(), [5.5, 6]);
  // The cut falls exactly on a beat. It is the end of one piece and the start of the next, and
  // still has to count once.
  await pagina.evaluate(() => window.QTL.cursor(6));
  await executar(pagina, 'cortar_clipe');
  assert.deepEqual(await batidas(), [5.5, 6]);
  await pagina.evaluate(() =>
    window.mudar('mover', () => {
      // The second piece starts at 3 s of the file, so moving it to 9 takes the beat at 3 s along.
      // The one at 5.5 belongs to the first piece and stays.
      window.APP.projeto.trilhas[0]!.clipes[1]!.inicio = 9;
    }),
  );
  assert.deepEqual(await batidas(), [5.5, 9]);
  await pagina.evaluate(() => window.desfazer());
  assert.deepEqual(await batidas(), [5.5, 6]);
  await porProjeto(pagina, {});
  assert.deepEqual(await batidas(), []);

  // The latest route is asked first, so this one answers from now on. Without a tempo the notice
  // has to end after the count, which the anchored pattern checks.
  await pagina.route('**/api/batidas?*', (rota) => rota.fulfill({ json: { batidas: [], bpm: null } }));
  await porProjeto(pagina, { trilhas: [{ id: 'a', tipo: 'audio', clipes: [musica] }] });
  await executar(pagina, 'cortar_batidas');
  await esperarTexto(pagina, '#aviso', /^0 batidas$/);
});

test('a decupage cuts what stays ticked, and its summary follows the latest tick', async (t) => {
  const pagina = await abrirFala(t);
  await executar(pagina, 'decupar');
  // What is left is 2.1 s of the sentence, 1.1 s of the question up to the eighth second, and the
  // second clip of 1 s, which makes 4.2 of the 9 s.
  await esperarTexto(pagina, '#dec-resumo', '9.0 s → 4.2 s (−4.8 s)');
  const recomeco = pagina.getByRole('checkbox', {
    name: /a frase recomeça em 2\.5 s.*finalmente mostraremos/,
  });
  const muleta = pagina.getByRole('checkbox', { name: /som sem palavra/ });

  // The first recount is kept waiting, and the second one goes through because the route holds
  // just one request.
  const retidas: Route[] = [];
  await pagina.route('**/api/decupar/trechos', (rota) => void retidas.push(rota), { times: 1 });
  await muleta.uncheck();
  await esperar('the first count to be held', () => retidas.length > 0);
  await recomeco.uncheck();
  // Both unticked stretches are kept now: 4.2 + 0.7 for the "hum" + 1.2 for the false start = 6.1,
  // and 9 − 6.1 = 2.9.
  await esperarTexto(pagina, '#dec-resumo', '(−2.9 s)');
  await Promise.all([
    pagina.waitForEvent('requestfinished', (r) => r.url().endsWith('/trechos')),
    retidas[0]!.continue(),
  ]);
  assert.match(await pagina.innerText('#dec-resumo'), /−2\.9 s/);

  await recomeco.check();
  await pagina.click('#dec-cortar');
  await esperarTexto(pagina, '#aviso', 's fora');
  // The false start is ticked again and goes, while the "hum" from 5.4 to 6.1 stays because its
  // box was left empty.
  conferirTempos(await projetoDe(pagina), [
    [0, 2.5, 4.6],
    [2.1, 5.4, 6.1],
    [2.8, 6.9, 8],
    [3.9, 9, 10],
  ]);
  assert.deepEqual(await passos(pagina), ['corte automático']);

  // With the pauses gone, the false start is a piece of its own, and the sentence after it another one.
  await executar(pagina, 'desfazer');
  // The first round keeps the false start and takes the pauses out. The second starts from those
  // pieces with every box as it comes, and must still recognise the false start although it is now
  // a clip by itself.
  for (const tipo of ['recomeço', null]) {
    await executar(pagina, 'decupar');
    await pagina.locator('#dec-resumo', { hasText: '→' }).waitFor();
    if (tipo) await recomeco.uncheck();
    await pagina.click('#dec-cortar');
    // The dialog has to be gone before the next round, or that round would find the old summary
    // and the old button.
    await pagina.locator('#dec-cortar').waitFor({ state: 'hidden' });
    await esperarTexto(pagina, '#aviso', 's fora');
  }
  conferirTempos(await projetoDe(pagina), [
    [0, 2.5, 4.6],
    [2.1, 6.9, 8],
    [3.2, 9, 10],
  ]);
});

test('a reference is measured and shown, and its look is three steps unless the pause cut fails', async (t) => {
  const loudness = { integrado: -13, lra: 5, erro: 1 };
  const { receita } = pacoteDe({
    ...cortadoEm(2, 4, 6, 8),
    ...faladoEm([0, 2], [2.5, 4], [4.5, 6]),
    loudness,
  });
  // This package is written straight into the folder of references, so it is listed without being
  // measured. The other reference goes through the file chooser and a real measurement.
  const pasta = join(pastaReferencias(), 'seca');
  await mkdir(pasta, { recursive: true });
  await writeFile(join(pasta, ARQUIVOS.recipe), JSON.stringify(receita));
  for (const nome of [ARQUIVOS.report, ARQUIVOS.recreation_prompt])
    await writeFile(join(pasta, nome), 'faça assim');

  const pagina = await abrirFala(t, /api\/cortes/);
  await executar(pagina, 'cara_de_video');
  const [seletor] = await Promise.all([pagina.waitForEvent('filechooser'), pagina.click('#ref-escolher')]);
  await seletor.setFiles(await video({ largura: 160, altura: 90 }));
  await esperarTexto(pagina, '#ref-pacote h2', '00:01.00 · 160×90 · 30 fps');
  // A second button in the list means that the new reference and the prepared one are both there.
  await pagina.locator('#ref-lista button').nth(1).waitFor();

  const abrirSeca = async (): Promise<void> => {
    await pagina.click('#ref-lista [data-id=seca]');
    await esperarTexto(pagina, '#ref-pacote h2', 'modelo.mp4');
  };
  await abrirSeca();
  // As in the desktop app, which denies every permission.
  await pagina.evaluate(() => Object.assign(navigator.clipboard, { writeText: () => Promise.reject() }));
  await apertar(pagina, 'Copiar o prompt');
  await esperarTexto(pagina, '#aviso', 'prompt copiado');
  // Reading is permitted only now, after the copy, so the permission can't have helped the button.
  await pagina.context().grantPermissions(['clipboard-read']);
  assert.equal(await pagina.evaluate(() => navigator.clipboard.readText()), 'faça assim');

  // One request is cut off. The look is made of several steps, and none of them may remain when
  // its pause cut fails.
  await pagina.route('**/api/cortes', (rota) => rota.abort(), { times: 1 });
  await apertar(pagina, 'Aplicar essa cara');
  await esperarTexto(pagina, '#aviso', 'o motor não respondeu');
  assert.deepEqual(await passos(pagina), []);

  await executar(pagina, 'cara_de_video');
  await abrirSeca();
  await apertar(pagina, 'Aplicar essa cara');
  await esperarTexto(pagina, '.ref-relato', /4 trechos · 2\.9\d?s de pausa fora/);
  assert.deepEqual(await passos(pagina), ['corte automático', 'cara: cadência de planos', 'cara: som']);
  const { trilhas, audio } = await projetoDe(pagina);
  // Some pieces stand still and others move closer. The sets ignore how many there are of each and
  // their order.
  assert.deepEqual(
    new Set(trilhas[0]!.clipes.map(({ movimento }) => movimento)),
    new Set(['nenhum', 'aproximar']),
  );
  assert.equal(audio.normalizar, -14);
});

test('viral cuts become captioned projects, and a second run leaves those of the first alone', async (t) => {
  const pagina = await abrirFala(t);
  // Offered first, a sound would become projects without a picture.
  const som = await nosVideos(somDeFala(2, [0, 2]), 'só som.wav');
  await pagina.evaluate((caminho) => {
    const { trilhas } = window.APP.projeto;
    const [video] = trilhas;
    // The sound goes in as the first track. It copies the clip of the talk, so it is given an id
    // of its own that does not repeat the one it was copied from.
    trilhas.unshift({
      ...video!,
      id: 'a',
      tipo: 'audio',
      clipes: [{ ...video!.clipes[0]!, _id: 'som', caminho }],
    });
  }, som);
  const criar = async (): Promise<void> => {
    await pagina.click('#f-virais');
    // The talk is two clips, and one file.
    assert.deepEqual(await pagina.locator('#vir-origem option').allTextContents(), ['fala (1).mp4']);
    await pagina.selectOption('#vir-duracao', '3–11 s');
    await apertar(pagina, 'Analisar');
    await pagina.locator('.vir-linha').first().waitFor();
    await apertar(pagina, 'Criar projetos');
  };
  await criar();
  await esperarTexto(pagina, '#lista-esq .proj', 'fala-1-corte-1');
  const primeiro: Projeto = JSON.parse(await readFile(arquivoDe('fala-1-corte-1'), 'utf8'));
  // The open film sets no loudness, and a short leaves at that of a network.
  assert.deepEqual([primeiro.formato, primeiro.destino], ['9:16', 'instagram']);
  // The added value stands for work that somebody has done on the first short. The file is
  // compared as text at the end, so even a rewrite with the same contents but other spacing would
  // fail.
  const editado = JSON.stringify({ ...primeiro, grao: 0.5 });
  await writeFile(arquivoDe('fala-1-corte-1'), editado);

  await criar();
  await esperarTexto(pagina, '#lista-esq .proj', 'fala-1-corte-1-2');
  assert.equal(await readFile(arquivoDe('fala-1-corte-1'), 'utf8'), editado);
});

test('the recipe "Aula" exports without the pauses, and not at all when the cut fails or is undone', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=rapido' });
  // Nothing of the film before comes into the new one, and its work stays in its draft.
  const antigo = { caminho: fala, inicio: 7, saida: 1, grupo: 'g' };
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ ...antigo, mudo: true }] },
      { id: 'a', tipo: 'audio', clipes: [antigo] },
      { id: 't', tipo: 'texto' },
    ],
  });
  // The caption job is answered by the test with one card, timed on the file before any cut.
  const cartelas = [{ texto: 'explicar tudo', inicio: 3.45, fim: 4.5 }];
  await pagina.route('**/api/legenda', (rota) => rota.fulfill({ json: { id: 'fala' } }));
  await pagina.route('**/api/tarefa?id=fala', (rota) =>
    rota.fulfill({ json: { estado: 'pronto', textos: cartelas } }),
  );
  // The export is answered with an error, so nothing is rendered, but the request still carries
  // the project that the test wants to read.
  await pagina.route('**/api/render', (rota) => rota.fulfill({ json: { erro: 'retido' } }));
  await pagina.route('**/api/cortes', (rota) => rota.fulfill({ json: { erro: 'sem medida' } }), { times: 1 });
  await pagina.click(`#r-grade [data-id="${fala}"]`);
  await pagina.click('#r-receitas [data-id=aula]');
  await pagina.fill('#r-gancho', 'olhe');
  await pagina.click('#r-exportar');
  await esperarTexto(pagina, '#aviso', 'sem medida');
  // The recipe failed at the pause cut, and the old film is back with both of its clips.
  conferirTempos(await projetoDe(pagina), [
    [7, 0, 1],
    [7, 0, 1],
  ]);

  // The failing answer was good for one request, so this second click gets a real measurement.
  const [pedido] = await Promise.all([pagina.waitForRequest('**/api/render'), pagina.click('#r-exportar')]);
  const projeto: Projeto = pedido.postDataJSON().projeto;
  conferirTempos(projeto, [
    [0, 0.4, 1.6],
    [1.2, 2.4, 4.6],
    [3.3, 5.4, 6.1],
    [4, 6.9, 11.1],
  ]);
  // The card at 3.45 s falls into the piece that plays the file from 2.4 on and starts at 1.2 s of
  // the film, which gives about 2.2. Its end at 4.5 becomes 3.3 in the same way. The pair from 0.2
  // to 2.6 is not from that card.
  assert.deepEqual(
    projeto.trilhas.flatMap(({ textos }) =>
      textos.map(({ inicio, fim }) => [inicio, fim].map((t) => arredondar(t, 1))),
    ),
    [
      [0.2, 2.6],
      [2.2, 3.3],
    ],
  );
  assert.deepEqual(await passos(pagina), ['receita', 'legenda automática']);
  await esperar('both drafts', async () => (await nosRascunhos(pagina)).join() === '0,7');

  // What the person takes back meanwhile is not exported, and neither is the film from before.
  await pagina.route('**/api/legenda', async (rota) => {
    await pagina.keyboard.press('Control+z');
    await rota.fallback();
  });
  await pagina.fill('#r-gancho', 'veja');
  await pagina.click('#r-exportar');
  await esperarTexto(pagina, '#aviso', 'render cancelado');
});

test('the vocabulary forgets a term at once, everything at the second click, and nothing while the engine is away', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /api\/aprendizado/ });
  await pagina.evaluate(async () => {
    // The two are sent one after the other, a correction and a single term. The term contains
    // markup, and the list must show it as plain characters.
    for (const pedido of [{ correcao: { de: 'cobrim', para: 'Quobrin' } }, { termo: '<b>Ana</b>' }])
      await fetch('/api/aprendizado', { method: 'POST', body: JSON.stringify(pedido) });
  });
  await executar(pagina, 'vocabulario');
  await esperarTexto(pagina, '#dialogo.claro .voc-correcao', 'cobrim → Quobrin');
  // One click is enough for a single term, while forgetting everything takes two.
  await apertar(pagina, 'esquecer Quobrin');
  await esperarTexto(pagina, '#dialogo', 'Nenhuma correção aprendida.');
  assert.deepEqual(await textos(pagina, '.voc-termo b'), ['<b>Ana</b>']);

  // Both clicks in one turn of the page: the button stays armed for only a few seconds.
  const esquecerTudo = () =>
    pagina.getByRole('button', { name: 'Esquecer tudo' }).evaluate((botao: HTMLElement) => {
      botao.click();
      botao.click();
    });
  // The first attempt is cut off, so the notice must report it. The second one passes, and the
  // dialog is opened again to see that the count is really 0.
  await pagina.route('**/api/aprendizado', (rota) => rota.abort(), { times: 1 });
  await esquecerTudo();
  await esperarTexto(pagina, '#aviso', 'o motor não respondeu');
  await esquecerTudo();
  await esperarTexto(pagina, '#aviso', 'memória do aprendizado zerada');
  await executar(pagina, 'vocabulario');
  await esperarTexto(pagina, '#dialogo', 'Seu vocabulário · 0');
});
