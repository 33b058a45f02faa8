/*
 * Drives the editor's preview in a real browser and checks which frame is on stage, which sounds
 * are ready, and what the person is told when a file can't be shown. A test builds a small
 * project, moves the needle, pointer or keys, and then waits for the page to reach the expected
 * state. Where frames must be told apart, the marked samples let the picture itself be read, so a
 * late or wrong seek shows up as a wrong number. The proxy tests put routes of their own between
 * page and engine, or change the files and the cache on disk, to make copies late, broken or gone.
 */
import assert from 'node:assert/strict';
import { readdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { foto, midia, pastaDeTeste, video } from '../midia.ts';
import { apontar } from './mao.ts';
import { amostrasMarcadas, instalarLeitor, montarEdicao, SEM_MINIATURAS, verQuadro } from './marcados.ts';
import { abrirPagina, bancada, nosVideos, pararRelogio, porProjeto, quadros } from './pagina.ts';
import { levarAgulha } from './previa-parada.ts';

const { a, b, musica } = await amostrasMarcadas();

/**
 * The track's id is its type, which lets `ouvir` and the meter selectors find it by 'video' or
 * 'audio'. With no `entrada` or `inicio`, a second on the timeline is the same second of the file,
 * up to 20.
 */
const umClipe = (tipo: string, caminho: string) => ({ id: tipo, tipo, clipes: [{ caminho, saida: 20 }] });

/**
 * A function, because one test replaces clips in the result and the others need them untouched.
 * The cut is at 4: the needle at 2.5 is second 3.5 of `a`, and at 6 it is second 4 of `b`. Frames
 * of `b` read 20 higher than their second, so that one is expected as 24.
 */
const doisArquivos = () => ({
  id: 'v',
  tipo: 'video',
  clipes: [
    { caminho: a, entrada: 1, saida: 5 },
    { caminho: b, inicio: 4, entrada: 2, saida: 6 },
  ],
});

/**
 * Waits until the preview's reader reports a number for this track's sound.
 */
const ouvir = (pagina: Page, trilha: string) =>
  pagina.waitForFunction((id) => typeof window.lerPrevia().sons[id] === 'number', trilha);

test('stopped, every step of the needle, every edit and every undo shows its own frame', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await montarEdicao(pagina, [doisArquivos()]);
  await verQuadro(pagina, 1);
  // The needle starts at 0, where the clip's `entrada` of 1 shows frame 30 of the file. Four
  // presses lead through 31 to 34, and each must be on show before the next press.
  for (const quadro of [31, 32, 33, 34]) {
    await pagina.keyboard.press('ArrowRight');
    await verQuadro(pagina, quadro / 30);
  }
  // Jumps to the cut at 4, where `b` begins at its second 2 and so reads 22.
  await pagina.keyboard.press('ArrowDown');
  await verQuadro(pagina, 22);

  await pagina.evaluate(() =>
    window.mudar('aparar', () => {
      // The needle stays at the cut while the material moves under it, so the picture must change
      // to 22.1 without any seek on the timeline.
      window.APP.projeto.trilhas[0]!.clipes[1]!.entrada = 2.1;
    }),
  );
  await verQuadro(pagina, 22.1);
  await pagina.keyboard.press('Control+z');
  await verQuadro(pagina, 22);

  // At the end there is no frame to show, yet the stage's message must stay hidden: an end is not
  // a failure.
  await pagina.keyboard.press('End');
  await pagina.waitForFunction(() => window.lerPrevia().imagem === null);
  assert.ok(await pagina.locator('#palco-vazio').isHidden());
});

test('skimming shows the frame under the pointer, leaves the needle, and gives way to it again', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await montarEdicao(pagina, [doisArquivos()]);
  // The extra hundredth puts the pointer inside a frame instead of on the edge between two: 2.51 s
  // is 75.3 frames. The order crosses the cut both ways, so the picture has to change file and
  // change back.
  for (const [tempo, quadro] of [
    [2.51, 3.5],
    [6.01, 24],
    [0.51, 1.5],
  ] as const) {
    await apontar(pagina, [tempo, 60]);
    await verQuadro(pagina, quadro, 1);
  }
  assert.equal(await pagina.evaluate(() => window.QTL.cursor()), 0);
  // The pointer leaves the timeline, and the needle, still at 0, gets the stage back: second 1 of
  // `a`.
  await pagina.mouse.move(700, 200);
  await verQuadro(pagina, 1);
});

test('skimming breaks off no seek, and picture and blurred fill end at the pointer', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await montarEdicao(pagina, [umClipe('video', a)]);
  await pagina.evaluate(() =>
    window.mudar('encaixe', () => Object.assign(window.APP.projeto, { encaixe: 'desfoque' })),
  );
  await verQuadro(pagina, 0);
  // Wraps the setter on the prototype, so it sees elements that the page creates later too. It is
  // installed after the first picture, which keeps the seeks of loading out of the list. The
  // handle refers to the live array in the page, read at the end.
  const interrompidas = await pagina.evaluateHandle(() => {
    const lista: number[] = [];
    const tempo = Object.getOwnPropertyDescriptor(HTMLMediaElement.prototype, 'currentTime')!;
    Object.defineProperty(HTMLMediaElement.prototype, 'currentTime', {
      ...tempo,
      // A write while `seeking` is true would break off the seek under way, so it is noted. The
      // real setter is called in either case, or the preview would stand still.
      set(this: HTMLMediaElement, segundo: number) {
        if (this.seeking) lista.push(segundo);
        tempo.set!.call(this, segundo);
      },
    });
    return lista;
  });
  // 7 and 40 share no factor, so the steps visit all forty tenths from 0.51 to 4.41 in leaps:
  // 0.51, 1.21, 1.91 and so on. The last, `i` = 40, comes back to 0.51, where both videos must
  // settle.
  for (let i = 0; i <= 40; i++) await apontar(pagina, [((i * 7) % 40) / 10 + 0.51, 60]);
  await pagina.waitForFunction(() =>
    ['#video', '#video-fundo'].every((qual) => {
      const el = document.querySelector<HTMLVideoElement>(qual);
      return el && !el.seeking && Math.abs(el.currentTime - 0.51) < 0.05;
    }),
  );
  assert.deepEqual(await interrompidas.jsonValue(), []);
});

test('picture and sound wait for a proxy that is being made, asking once in a while, and then play', async (t) => {
  let pronto = false;
  let perguntas = 0;
  // Holds back the engine's answer until the page's clock stands still. Otherwise the wait before
  // the next question could begin in real time, and the count after exactly one second would
  // depend on the machine.
  let relogioParado = false;
  const pagina = await abrirPagina(t, {
    async antes(nova) {
      await nova.route('**/api/proxy-aquecer', (rota) => rota.fulfill({ json: { erro: 'ocupado' } }));
      await nova.route('**/api/proxy-estado?*', async (rota) => {
        if (pronto) return rota.continue();
        // The music asks for its proxy as well; counting the film's questions alone keeps the
        // expected number at one.
        if (rota.request().url().endsWith('a.mp4')) perguntas++;
        await esperar("the page's clock to be stopped", () => relogioParado);
        return rota.fulfill({ json: { pronto: false } });
      });
    },
  });
  await instalarLeitor(pagina);
  await porProjeto(pagina, { versao: 2, trilhas: [umClipe('video', a), umClipe('audio', musica)] });
  await pararRelogio(pagina);
  await pagina.keyboard.press('Space');
  // The wait is set up before the answers are let go, so that this response can't slip by unseen.
  const encomenda = pagina.waitForResponse(
    (r) => r.request().method() === 'HEAD' && r.url().endsWith('a.mp4'),
  );
  relogioParado = true;
  await encomenda;
  await pagina.clock.runFor(1000);
  // A question that the page sent in that second is counted before this later request is answered.
  await pagina.evaluate(() => fetch('/').then(() => {}));
  assert.equal(perguntas, 1);
  await pagina.clock.resume();
  await esperar('the second question', () => perguntas > 1);
  // The needle runs on while there is nothing to play; the copy then has to join it where it is.
  await pagina.waitForFunction(() => window.QTL.cursor() > 1.5);
  assert.equal(await pagina.locator('#palco-vazio').innerText(), 'preparando a prévia…');
  // Meanwhile the stage shows a frame of the clip.
  await pagina.locator('#palco-vazio.com-quadro').waitFor();
  assert.deepEqual(await pagina.evaluate(() => [window.PLAYER.clipeNoAr, window.PLAYER.audios.size]), [
    null,
    0,
  ]);

  // From here the questions go through to the real engine. The picture must come in beyond 1.5, at
  // the running needle and not at the start of the clip.
  pronto = true;
  await ouvir(pagina, 'audio');
  await pagina.waitForFunction(() => (window.lerPrevia().imagem ?? 0) > 1.5);
  await pagina.locator('#palco-vazio').waitFor({ state: 'hidden' });
});

test('the footer tells how far a batch of proxies is, until the queue is idle', async (t) => {
  const pedido = (chave: string) => ({ chave, nome: chave, arquivo: a, prioridade: 1 });
  // One copy half done out of three gives 0.5 / 3, or 16.7%, which the footer rounds to 17%. The
  // one being made counts as the first, hence "1 de 3".
  const fila = {
    ativos: [{ ...pedido('1'), progresso: 0.5 }],
    naFila: [pedido('2'), pedido('3')],
    total: 3,
    ocupado: true,
  };
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await pagina.route('**/api/proxy-aquecer', (rota) =>
    rota.fulfill({ json: { ...fila, prontosLista: [], versoes: {} } }),
  );
  await pagina.route('**/api/proxies', (rota) => rota.fulfill({ json: fila }));
  await porProjeto(pagina, { versao: 2, trilhas: [umClipe('video', a)] });
  await pagina.getByText('Preparando prévias · 1 de 3 · 17%').waitFor();
  // Without the route the real engine answers, and the chip goes once its queue is idle.
  await pagina.unroute('**/api/proxies');
  await pagina.locator('#chip-proxies').waitFor({ state: 'hidden' });
});

test('with the originals chosen, only photos and what the browser refuses go through their proxies', async (t) => {
  const prores = midia('prores.mov', ['-i', b, '-t', '2', '-c:v', 'prores_ks', '-c:a', 'aac']);
  const trilha = doisArquivos();
  // The ProRes copy of `b` stands from 4 to 5 and the photo from 5 to 7, so the needle at 4 and at
  // 6 meets each of them.
  trilha.clipes[1] = { caminho: await nosVideos(prores, 'prores.mov'), inicio: 4, entrada: 1, saida: 2 };
  trilha.clipes[2] = { caminho: await nosVideos(foto(), 'foto.png'), inicio: 5, entrada: 0, saida: 2 };
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await montarEdicao(pagina, [trilha, umClipe('audio', musica)]);
  // The path without its query tells original from proxy. The video comes first, then the sounds,
  // so a change of the picture's route must leave the music's second entry alone.
  const rotas = () =>
    pagina.evaluate(() =>
      [document.querySelector('video#video')!, ...window.PLAYER.audios.values()].map(
        (el) => el.getAttribute('src')?.split('?')[0],
      ),
    );

  await pagina.locator('#e-qualidade').selectOption('original');
  await verQuadro(pagina, 1);
  assert.deepEqual(await rotas(), ['/api/video', '/api/video']);
  await pagina.evaluate(() => window.reposicionar(window.QTL.cursor(4)));
  // The ProRes clip starts at second 1 of what was cut from `b`, hence 21.
  await verQuadro(pagina, 21);
  assert.deepEqual(await rotas(), ['/api/proxy', '/api/video']);
  await levarAgulha(pagina, 6);
  assert.deepEqual(await rotas(), ['/api/proxy', '/api/video']);
  // Said while the copy was made, and over once it played.
  assert.equal(await pagina.locator('#estado').textContent(), 'pronto');
});

test('a file that fails through its proxy too is reported once and marked, which is no edit', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  let cargas = 0;
  await pagina.route(/\/api\/proxy\?.*(a\.mp4|m\.wav)/, (rota) => {
    // HEAD goes through, so the page learns that the copy exists. What then fails is the decoding,
    // not the request.
    if (rota.request().method() === 'HEAD') return rota.continue();
    cargas++;
    return rota.fulfill({ contentType: 'video/mp4', body: 'no film at all' });
  });
  await montarEdicao(pagina, [doisArquivos(), umClipe('audio', musica)]);
  await pagina.locator('#palco-vazio', { hasText: 'a.mp4: formato recusado pelo navegador' }).waitFor();
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[1]!.clipes[0]!._erroMidia);
  assert.equal(
    await pagina.locator('#aviso').textContent(),
    'áudio de m.wav: formato recusado pelo navegador',
  );
  const marca = () => pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes[0]!._erroMidia);
  assert.equal(
    await marca(),
    'formato recusado pelo navegador — o export não passa pelo navegador e sai normal',
  );
  // The mark can be read on the clip but is left out of the JSON, so it neither reaches a saved
  // project nor makes it look changed.
  assert.doesNotMatch(await pagina.evaluate(() => JSON.stringify(window.APP.projeto)), /_erroMidia/);
  await pagina.keyboard.press('ArrowRight');
  await quadros(pagina, 5);
  // The film and the music together account for the four loads. One more step of the needle must
  // not try the refused files again.
  assert.equal(cargas, 4);

  await pagina.unrouteAll();
  // Goes to the other file and comes back, which gives the first clip a new load now that the
  // routes are gone. Its success must also take the mark away.
  await pagina.keyboard.press('ArrowDown');
  await verQuadro(pagina, 22);
  await pagina.keyboard.press('Home');
  await verQuadro(pagina, 1);
  await pagina.locator('#palco-vazio').waitFor({ state: 'hidden' });
  assert.equal(await marca(), undefined);
});

test('a file that is gone, out of bounds or no media is told as a failure, and shows once it is back', async (t) => {
  // `sumido` is a copy in a folder of its own, so removing that folder leaves the shared samples
  // in place.
  const [sumido, quebrado] = [await nosVideos(a, 'cartão/sumido.mp4'), join(dirname(a), 'quebrado.mp4')];
  // Its whole folder, as when a disk is unplugged.
  await Promise.all([rm(dirname(sumido), { recursive: true }), writeFile(quebrado, 'no film at all')]);
  const casos = [
    [sumido, 'sem arquivo'],
    ['/etc/alheio.mp4', 'este arquivo não está numa pasta que o Quobrin abriu'],
    [quebrado, 'o ffmpeg não conseguiu gerar a prévia de quebrado.mp4'],
  ] as const;
  // The three cases answer with 404, 403 and 500. The page's errors for them are declared here,
  // each tied to its file name, so that others still count.
  const pagina = await abrirPagina(t, {
    ...SEM_MINIATURAS,
    errosEsperados: /404.*sumido|403.*alheio|500.*quebrado/,
  });
  await instalarLeitor(pagina);
  // The index serves as the start, so clip `i` fills the second from `i` to `i` + 1 and the loop
  // below reaches it with the needle at `i`.
  const clipes = casos.map(([caminho], inicio) => ({ caminho, inicio, saida: 1 }));
  const som = umClipe('audio', join(dirname(a), 'sumido.wav'));
  await porProjeto(pagina, { versao: 2, trilhas: [{ tipo: 'video', clipes }, som] });
  await pagina
    .locator('#aviso', { hasText: 'áudio de sumido.wav: sem arquivo' })
    .waitFor({ state: 'attached' });
  for (const [i, [, motivo]] of casos.entries()) {
    await levarAgulha(pagina, i);
    await pagina.locator('#palco-vazio', { hasText: `.mp4: ${motivo}` }).waitFor();
  }
  const marca = () => pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes[0]!._erroMidia);
  assert.equal(await marca(), 'sem arquivo');

  await levarAgulha(pagina, 0.5);
  await pagina.locator('#palco-vazio', { hasText: 'sem arquivo' }).waitFor();
  // Nothing in the page is touched after the file returns: the preview has to find it again by
  // itself, at the needle's 0.5.
  await nosVideos(a, 'cartão/sumido.mp4');
  await pagina.waitForFunction(
    () => window.lerPrevia().imagem === 0.5 && document.getElementById('palco-vazio')!.hidden,
  );
  assert.equal(await marca(), undefined);
});

test('a light copy that goes while it is on show is asked for again, and picture and music come back', async (t) => {
  const pasta = (nome: string): string => join(pastaDeTeste(), nome);
  const { motor } = await bancada();
  const configurar = (config: object) => motor.pedir('/api/config', config);
  // The order matters: the last way moves the folder that the third one put in use.
  const jeitos: Record<string, () => Promise<unknown>> = {
    cleared: () => motor.pedir('/api/cache-limpar', {}),
    async 'over the limit'() {
      const outro = encodeURIComponent(await nosVideos(video(), 'outro.mp4'));
      // A thousandth of a megabyte is less than the copies take, so making one more pushes out the
      // older ones. The limit is raised again afterwards, or the copy asked for next could be
      // dropped too.
      await configurar({ limiteCacheMB: 0.001 });
      await motor.pedir(`/api/proxy?f=${outro}`);
      await esperar('the older copies to go', async () => (await readdir(pasta('cache'))).length === 1);
      await configurar({ limiteCacheMB: 2048 });
    },
    'in another folder': () => configurar({ pastaCache: pasta('outra') }),
    async 'on a disk that is away'() {
      await rename(pasta('outra'), pasta('longe'));
      // A plain file now holds the folder's name, so the engine can't simply create the folder
      // again.
      await writeFile(pasta('outra'), '');
    },
  };
  // Each file is read in one place and then in another, too far on for the browser to have it in memory.
  const LONGE = 15;
  // Noise hardly compresses, which keeps the file large enough for second 15 to lie beyond what
  // was read at second 0.
  const ruido = 'nullsrc=s=270x152:r=30:d=16,noise=alls=100:allf=t,format=yuv420p';
  const filme = midia('ruido.mp4', ['-f', 'lavfi', '-i', ruido, '-c:v', 'libx264', '-preset', 'ultrafast']);
  const clipes = await Promise.all(
    Object.keys(jeitos).map(async (_, i) => ({
      caminho: await nosVideos(filme, `ruido-${i}.mp4`),
      inicio: 16 * i,
      saida: 16,
    })),
  );
  const chiado = midia('chiado.wav', ['-f', 'lavfi', '-i', 'anoisesrc=d=256:a=0.3:r=48000']);
  // 256 seconds at speed 4 last 64 on the timeline, exactly the four clips of 16. The same music
  // therefore plays under each way of losing the copies.
  const musica = { caminho: await nosVideos(chiado, 'chiado.wav'), saida: 256, velocidade: 4 };

  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  // Registered before the first change, so the engine gets its own cache folder and limit back
  // even if the test fails halfway.
  t.after(() => configurar({ pastaCache: '', limiteCacheMB: 2048 }));
  await configurar({ pastaCache: pasta('cache') });
  await montarEdicao(pagina, [
    { id: 'v', tipo: 'video', clipes },
    { id: 'm', tipo: 'audio', clipes: [musica] },
  ]);
  for (const [i, sumir] of Object.values(jeitos).entries()) {
    // `t` is a second within clip `i`: for the second way, 0 and 15 put the needle at 16 and 31.
    const ver = async (t: number): Promise<void> => {
      await levarAgulha(pagina, 16 * i + t);
      await pagina.waitForFunction(vendoEOuvindo, t, { timeout: PRAZO_LONGO });
    };
    await ver(0);
    await sumir();
    await ver(LONGE);
    assert.ok(await pagina.locator('#palco-vazio').isHidden());
  }
});

/** Whether the picture stands at this second of its file, and the music has data to play. */
function vendoEOuvindo(t: number): boolean {
  const pronto = (el: HTMLMediaElement): boolean => !el.error && !el.seeking && el.readyState >= 2;
  const video = document.querySelector<HTMLVideoElement>('#video')!;
  // `every` is true for an empty list, so a missing sound would pass as ready without this check.
  if (window.PLAYER.audios.size !== 1) return false;
  return (
    pronto(video) && Math.abs(video.currentTime - t) < 0.1 && [...window.PLAYER.audios.values()].every(pronto)
  );
}

test('pan, solo and the master fader shape what leaves, and a silenced sound plays on', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await montarEdicao(pagina, [
    umClipe('video', a),
    {
      ...umClipe('audio', musica),
      clipes: [{ caminho: musica, saida: 20, volume: 2 }],
      solo: true,
      pan: -1,
      volume: 2,
    },
  ]);
  // The order is master left, master right, film track, music track. A bar with no height yet
  // parses as NaN, which is not above 0 and so counts as dark.
  const barras = (acesas: boolean[]) =>
    pagina.waitForFunction(
      (certas) =>
        [
          '#mestre-vu-e',
          '#mestre-vu-d',
          '.vu-trilha[data-trilha=video]',
          '.vu-trilha[data-trilha=audio]',
        ].every(
          (barra, i) =>
            Number.parseFloat(document.querySelector<HTMLElement>(barra)!.style.height) > 0 === certas[i],
        ),
      acesas,
    );
  await pagina.keyboard.press('Space');
  // The solo silences the film's track and the pan of -1 sends the music wholly to the left, so
  // the right master bar stays dark.
  await barras([true, false, false, true]);
  // Both the clip and its track have a volume of 2, which drives this meter over its limit.
  await pagina.locator('.vu-trilha.estourando[data-trilha=audio]').waitFor({ state: 'attached' });
  assert.equal(await pagina.locator('#video').evaluate((video: HTMLVideoElement) => video.paused), false);

  await pagina.locator('#mestre-fader').fill('0');
  assert.equal(await pagina.locator('#mestre-db').textContent(), '−∞ dB');
  // The track's meter is still lit, so it measures the sound before the master fader.
  await barras([false, false, false, true]);
});

test('sound elements follow the needle and their clips, and leave nothing in the mixer', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const clipes = [0, 5, 40].map((inicio) => ({ caminho: musica, inicio, saida: 2 }));
  await montarEdicao(pagina, [{ id: 'm', tipo: 'audio', clipes }]);
  const vivos = () => pagina.evaluate(() => [window.PLAYER.audios.size, window.MIX.nos.size]);
  // With the needle at 0, the clips at 0 and 5 have an element each, while the one at 40 is too
  // far off to get one.
  await pagina.waitForFunction(() => window.PLAYER.audios.size === 2);
  // Keeps hold of the element itself, since the counts alone couldn't tell whether it was kept or
  // replaced.
  const primeiro = await pagina.evaluateHandle(() => [...window.PLAYER.audios.values()][0]!);

  await pagina.evaluate(() =>
    window.mudar('mover', () => {
      const { clipes } = window.APP.projeto.trilhas[0]!;
      clipes[0]!.inicio = 1;
      clipes.splice(1, 1);
    }),
  );
  // The clip that moved keeps its element and its source; the one that was removed leaves both the
  // player and the mixer.
  assert.deepEqual(await vivos(), [1, 1]);
  assert.ok(await primeiro.evaluate((el) => el.hasAttribute('src')));
  // At the end the clip at 40 is the one with a sound, so the count is again one, but the first
  // element has given up its source.
  await pagina.keyboard.press('End');
  assert.deepEqual(await vivos(), [1, 1]);
  assert.ok(await primeiro.evaluate((el) => !el.hasAttribute('src')));

  // The browser frees no element that was in the mixer, so the next clip gets it.
  await pagina.keyboard.press('Home');
  assert.deepEqual(await vivos(), [1, 1]);
  assert.ok(await primeiro.evaluate((el) => el.hasAttribute('src')));
});

test("the frame has the format's real shape and follows the stage", async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await porProjeto(pagina, { versao: 2, formato: '21:9', encaixe: 'cortar', trilhas: [] });
  await pagina.setViewportSize({ width: 1200, height: 1000 });
  await pagina.waitForFunction(() => {
    const [palco, quadro] = ['palco', 'quadro'].map((id) => document.getElementById(id)!);
    // 21:9 is really 2560 by 1080: a width of 1000 gives a height of 422, where 9/21 would give
    // 429. The 56 pixels are what the frame leaves free of the stage's width.
    const largura = palco!.clientWidth - 56;
    return quadro!.offsetWidth === largura && quadro!.offsetHeight === Math.round((largura * 1080) / 2560);
  });
  assert.equal(await pagina.locator('#quadro').getAttribute('class'), 'cortar');
  // An unknown fit falls back to the blurred fill.
  await porProjeto(pagina, { encaixe: 'como der' });
  assert.equal(await pagina.locator('#quadro').getAttribute('class'), 'desfoque');
});

test('a photo or a title over the film covers it only when it is opaque, with an alpha plane or without', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const fazer = (nome: string, cor: string, ...saida: string[]) =>
    nosVideos(midia(nome, ['-f', 'lavfi', '-i', `color=${cor}:s=64x64:d=2,format=rgba`, ...saida]), nome);
  // The red photo is written from RGBA like the others, so having an alpha plane can't be what
  // decides: its pixels have to be opaque.
  const fotos = await Promise.all([
    fazer('vazada.png', 'black@0', '-frames:v', '1'),
    fazer('opaca.png', 'red', '-frames:v', '1'),
    fazer('titulo.webm', 'black@0', '-pix_fmt', 'yuva420p'),
  ]);
  // The three stand at 1, 3 and 5 over the film, and at 21, 23 and 25 after its end at 20, two
  // seconds each.
  const clipes = [1, 21].flatMap((de) =>
    fotos.map((caminho, i) => ({ caminho, inicio: de + 2 * i, saida: 2 })),
  );
  await montarEdicao(pagina, [umClipe('video', a), { id: 'cima', tipo: 'video', clipes }]);
  // Behind the film's end they stand alone, and only the opaque one on its blurred copy.
  for (const [t, foto, fundo] of [
    [4, 1, '1'],
    [22, 0, '0'],
    [24, 1, '1'],
    [26, 2, '0'],
  ] as const) {
    await levarAgulha(pagina, t);
    await pagina.waitForFunction(
      ([caminho, opacidade]) =>
        window.PLAYER.clipeNoAr === caminho &&
        getComputedStyle(document.querySelector('#video-fundo')!).opacity === opacidade,
      [fotos[foto], fundo],
    );
  }
  // Under the transparent photo and the transparent title the film itself must be on show, at the
  // needle's own second.
  for (const t of [2, 6]) {
    await levarAgulha(pagina, t);
    await verQuadro(pagina, t);
  }
  const pergunta = `/api/transparencia?f=${encodeURIComponent(fotos[0])}`;
  assert.deepEqual(await pagina.evaluate(async (url) => (await fetch(url)).json(), pergunta), {
    transparente: true,
  });
});

test('a file that was written anew shows its new picture when the person comes back', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  // Writes to the same name each time, so the project's path never changes. The height stays 64,
  // and the proportion tells which recording is on show: 1 for the first, 2 for the one 128 wide.
  const gravar = (largura: number) => nosVideos(video({ largura, altura: 64 }), 'regravado.mp4');
  const verProporcao = (proporcao: number) =>
    pagina.waitForFunction(
      (esperada) => {
        const { videoWidth, videoHeight } = document.querySelector<HTMLVideoElement>('#video')!;
        return videoWidth / videoHeight === esperada;
      },
      proporcao,
      { timeout: PRAZO_LONGO },
    );
  const caminho = await gravar(64);
  await montarEdicao(pagina, [{ id: 'v', tipo: 'video', clipes: [{ caminho, saida: 1 }] }]);
  await verProporcao(1);
  await pagina.evaluate((um) => {
    window.APP.transcricoes[um] = { idioma: 'pt', palavras: [{ texto: 'bolo', de: 0, ate: 1 }] };
  }, caminho);
  await gravar(128);
  // Stands for the person coming back to the window, which is when the page looks at its files
  // again.
  await pagina.evaluate(() => window.dispatchEvent(new Event('focus')));
  await verProporcao(2);
  // What was heard is of the recording before.
  await pagina.waitForFunction((um) => !(um in window.APP.transcricoes), caminho);

  // The still frame that stands in until the light copy is there is the new file's too.
  for (const largura of [64, 192]) {
    // The width doubles as the version that both routes report. As the copy is never ready here,
    // the still frame stays on the stage, and it has to change with the version.
    const versao = String(largura);
    await pagina.route('**/api/proxy-estado?*', (rota) => rota.fulfill({ json: { pronto: false, versao } }));
    await pagina.route('**/api/proxy-aquecer', (rota) =>
      rota.fulfill({ json: { versoes: { [caminho]: versao }, prontosLista: [], ativos: [], naFila: [] } }),
    );
    await gravar(largura);
    await pagina.evaluate(() => window.dispatchEvent(new Event('focus')));
    await pagina.waitForFunction(async (esperada) => {
      const { backgroundImage } = document.getElementById('palco-vazio')!.style;
      // Cuts `url("` and `")` off the style's value. With no image set, what remains is empty and
      // fails to decode, which counts as not there yet, and the wait goes on.
      const quadro = Object.assign(new Image(), { src: backgroundImage.slice(5, -2) });
      return quadro.decode().then(
        () => quadro.width === esperada,
        () => false,
      );
    }, largura);
  }
});
