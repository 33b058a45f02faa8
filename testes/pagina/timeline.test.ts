/*
 * Checks the timeline's canvas in a real page, mainly by reading single pixels from it. Most tests
 * put tracks on it through `mostrar`, at 100 px a second, so that an x of 350 is the moment 3.5 s,
 * and then let `temCores` poll until the expected colours are there. Frames and waveforms arrive
 * from the engine some time after the first paint, which is why colours are waited for and not
 * read once. Some tests hold back or refuse those requests to see how often they are made. The
 * last few call the timeline's own functions in the page and compare what they return.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { normalizarClipe } from '../../comum/projeto.ts';
import { salvar } from '../../motor/lib/filme/projeto.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { arrastar } from './mao.ts';
import { abrirPagina, nosVideos, porProjeto, quadros } from './pagina.ts';
import { arquivoDe } from './projetos.ts';

/**
 * The change halfway tells by colour which part of the file a clip shows; the sound below goes
 * from silence to a tone at the same moment.
 */
const VERMELHO_DEPOIS_VERDE = "color=c=red:s=160x90:d=4,drawbox=c=lime:t=fill:enable='gte(t,2)'";
const SILENCIO_DEPOIS_SOM = "aevalsrc='sin(2*PI*200*t)*gte(t,2)':d=4";

/** Shows the tracks at 100 px a second. */
async function mostrar(pagina: Page, trilhas: object[]): Promise<void> {
  await porProjeto(pagina, { versao: 2, trilhas });
  await pagina.evaluate(() => window.QTL.escala(100));
}

/** Waits until the canvas has about that colour at each point. */
async function temCores(
  pagina: Page,
  pontos: Record<string, [x: number, y: number, cor: string]>,
): Promise<void> {
  // Runs inside the page, so it can use nothing from this module but the argument it is given. It
  // returns the points that are wrong, each with the colour found there.
  const errados = (esperados: typeof pontos) => {
    const pincel = document.querySelector<HTMLCanvasElement>('#tl-canvas')!.getContext('2d')!;
    return Object.entries(esperados).flatMap(([nome, [x, y, cor]]) => {
      const lida = [...pincel.getImageData(x, y, 1, 1).data.slice(0, 3)];
      // Reads the colour two digits at a time: '#d90000' gives 217, 0 and 0. Each channel must be
      // less than 12 away.
      const perto = lida.every(
        (canal, i) => Math.abs(canal - Number(`0x${cor.slice(1 + 2 * i, 3 + 2 * i)}`)) < 12,
      );
      return perto ? [] : `${nome}: ${lida} is not ${cor}`;
    });
  };
  let faltam: string[] = [];
  // A function, so that a timeout reports the points that were wrong at the last try.
  await esperar(
    () => `the timeline's colours: ${faltam.join('; ')}`,
    async () => {
      faltam = await pagina.evaluate(errados, pontos);
      return faltam.length === 0;
    },
    PRAZO_LONGO,
  );
}

test('clips show their own stretch of picture and sound, mirrored when reversed', async (t) => {
  const pagina = await abrirPagina(t);
  const filme = await nosVideos(
    midia('cores.mp4', ['-f', 'lavfi', '-i', VERMELHO_DEPOIS_VERDE, '-pix_fmt', 'yuv420p']),
    'cores.mp4',
  );
  const som = await nosVideos(midia('som.wav', ['-f', 'lavfi', '-i', SILENCIO_DEPOIS_SOM]), 'som.wav');
  const envelopes: string[] = [];
  pagina.on('request', (pedido) => pedido.url().includes('/api/envelope') && envelopes.push(pedido.url()));
  // The same file cut five ways: whole, whole in reverse, ending 0.1 s before the tone, and two
  // slivers of 0.1 s. The first sliver is taken from around 3.5 s and the second from around 0.5
  // s, so they must differ although they are 10 px wide and side by side.
  const cortes = (clipe: object) => [
    { ...clipe, inicio: 0, saida: 4 },
    { ...clipe, inicio: 4, saida: 4, reverso: true },
    { ...clipe, inicio: 8, saida: 1.9 },
    { ...clipe, inicio: 10, entrada: 3.45, saida: 3.55 },
    { ...clipe, inicio: 10.1, entrada: 0.45, saida: 0.55 },
  ];
  await mostrar(pagina, [
    { id: 'v', tipo: 'video', cor: '#000000', clipes: cortes({ caminho: filme, mudo: true }) },
    { id: 'a', tipo: 'audio', cor: '#ffffff', clipes: cortes({ caminho: som }) },
  ]);
  await temCores(pagina, {
    'first frames': [50, 80, '#d90000'],
    'last frames': [350, 80, '#00d900'],
    'reversed, first frames': [450, 80, '#00d900'],
    'reversed, last frames': [750, 80, '#d90000'],
    silence: [50, 155, '#ffffff'],
    sound: [350, 155, '#6f6f6f'],
    'reversed, sound': [450, 155, '#6f6f6f'],
    'reversed, silence': [750, 155, '#ffffff'],
    'a cut that ends before the sound, of a file never measured': [950, 155, '#ffffff'],
    'narrow, a late frame': [1005, 80, '#00d900'],
    'narrow, sound': [1005, 155, '#6f6f6f'],
    'narrow, silence': [1015, 155, '#ffffff'],
  });
  // Five clips of one sound file share a single request.
  assert.equal(envelopes.length, 1);
});

test('a waveform that the engine could not give is asked for once more a minute later, and not at each paint', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /404.*envelope/ });
  // The page's clock has to be replaced before the first request, or the minute of waiting could
  // not be skipped later.
  await pagina.clock.install();
  const amostra = midia('som.wav', ['-f', 'lavfi', '-i', 'sine=d=4']);
  const [lento, surdo] = await Promise.all(
    ['lento.wav', 'surdo.wav'].map((nome) => nosVideos(amostra, nome)),
  );
  const pedidos: string[] = [];
  await pagina.route('**/api/envelope?*', (rota) => {
    const nome = /lento|surdo/.exec(rota.request().url())?.[0] ?? '';
    const primeiro = !pedidos.includes(nome);
    pedidos.push(nome);
    // The first request for each file fails. After that 'lento' goes through to the engine, while
    // 'surdo' keeps failing.
    return primeiro || nome === 'surdo' ? rota.fulfill({ status: 404 }) : rota.fallback();
  });
  const clipes = [
    { caminho: lento, saida: 4 },
    { caminho: surdo, inicio: 4, saida: 4 },
  ];
  await mostrar(pagina, [{ id: 'a', tipo: 'audio', cor: '#ffffff', clipes }]);
  // Paints three times and returns what has been asked for so far, so a request made at each paint
  // would show up as extra names.
  const pintar = async (): Promise<string[]> => {
    for (let vez = 0; vez < 3; vez++) {
      await pagina.evaluate(() => window.QTL.desenhar());
      await quadros(pagina);
    }
    return pedidos.toSorted();
  };
  await esperar('both to be asked for', () => pedidos.length === 2);
  assert.deepEqual(await pintar(), ['lento', 'surdo']);
  await pagina.clock.fastForward(60_000);
  await temCores(pagina, { 'the sound that came late': [200, 55, '#6f6f6f'] });
  // One more request each after the minute, and no others from the paints.
  assert.deepEqual(await pintar(), ['lento', 'lento', 'surdo', 'surdo']);
  await pagina.clock.fastForward(60_000);
  // 'lento' has its waveform by now, and 'surdo' is not tried a third time.
  assert.deepEqual(await pintar(), ['lento', 'lento', 'surdo', 'surdo']);
});

test('the band of a crossfade shows on the clip that covers it, and the lines over their clips', async (t) => {
  const pagina = await abrirPagina(t);
  const caminho = await nosVideos(video({ imagem: 'color=c=black', tom: 0 }), 'preto.mp4');
  // The first clip lasts until 3 s and the second starts at 2 s, so the fade of 1 s covers x from
  // 200 to 300. The third stands apart from 6 s on and carries the speed line.
  const clipes = [
    { caminho, congelar: 3, transicao: 'fade', transicaoDuracao: 1 },
    { caminho, congelar: 3, inicio: 2 },
    { caminho, inicio: 6, saida: 1, mostrarEnvVel: true },
  ];
  await mostrar(pagina, [
    { id: 'v', tipo: 'video', cor: '#000000', clipes, mostrarEnvelope: true, envelope: '5.5:1' },
  ]);
  await temCores(pagina, {
    'before the band': [150, 55, '#000000'],
    band: [250, 55, '#0d312d'],
    'after the band': [350, 55, '#000000'],
    'volume line, before its node': [150, 73, '#137c72'],
    'volume node': [550, 71, '#137c72'],
    ramp: [650, 66, '#f2c94c'],
  });
});

test('what another clip of the track hides is faint, also while it is selected, and shows the one that is seen', async (t) => {
  const pagina = await abrirPagina(t);
  const filme = (cor: string) => nosVideos(video({ imagem: `color=c=${cor}`, tom: 0 }), `${cor}.mp4`);
  // The first clip is seen until 4 s and covers the second from 2 s on. The third is 10 px wide
  // and lies over that covered stretch.
  const clipes = [
    { caminho: await filme('black'), congelar: 4, mudo: true },
    { caminho: await filme('white'), inicio: 2, congelar: 4, mudo: true },
    { caminho: await filme('white'), inicio: 3, congelar: 0.1, mudo: true },
  ];
  const cor = '#000000';
  await mostrar(pagina, [{ id: 'v', tipo: 'video', cor, clipes }]);
  // White reads as 217 where it is seen and 75 where it is hidden, about a third, so the black of
  // the clip that is seen shows through.
  await temCores(pagina, {
    'seen first': [150, 60, '#000000'],
    hidden: [250, 60, '#4b4b4b'],
    'a narrow one': [305, 60, '#686868'],
    'seen behind it': [450, 60, '#d9d9d9'],
  });
  // A press at 4.5 s, where the second clip is the only one, selects it. Its outline then shows
  // over the covered part too, whose filling must stay as faint as before.
  await arrastar(pagina, [4.5, 60]);
  await temCores(pagina, { selected: [250, 27, '#137c72'], hidden: [250, 60, '#4b4b4b'] });
});

test('a film without sound shows its last frames, which stay while others are on their way', async (t) => {
  const pagina = await abrirPagina(t);
  const caminho = await nosVideos(video({ imagem: 'color=c=lime', tom: 0 }), 'verde.mp4');
  // 0.08 s of the file at a quarter of the speed last 0.32 s, so the clip covers x from 100 to 132
  // and needs a frame from the very end of the file.
  const clipes = [{ caminho, inicio: 1, entrada: 0.92, velocidade: 0.25, _duracaoArquivo: 1 }];
  await mostrar(pagina, [{ id: 'v', tipo: 'video', cor: '#000000', clipes }]);
  await temCores(pagina, { 'the end of the file': [115, 60, '#00d900'] });

  // Requests from here on never get an answer, so whatever is painted next comes from frames that
  // the page already has.
  await pagina.route('**/api/thumb-em?*', () => {});
  // With its start at 0 the clip lasts 1 / 0.25 = 4 s and reaches x = 500. The point at 450 was
  // outside it before, and no frame has come for its new length.
  await pagina.evaluate(() =>
    window.mudar('aparar', () => Object.assign(window.APP.projeto.trilhas[0]!.clipes[0]!, { entrada: 0 })),
  );
  await temCores(pagina, { 'a frame that has not come': [450, 60, '#00d900'] });
});

test('a clip that was written without an out point is as long as its file', async (t) => {
  const caminho = await nosVideos(video({ segundos: 2 }), 'inteiro.mp4');
  // Writes the file through the engine and leaves `saida` out on purpose.
  const gravar = (velocidade: number) =>
    salvar({ trilhas: [{ id: 'v', clipes: [{ caminho, velocidade }] }] }, arquivoDe('inteiro'));
  const pagina = await abrirPagina(t, { endereco: `projeto=${await gravar(1)}` });
  const lido = () => Promise.all(['#tl-total', '#salvo'].map((onde) => pagina.textContent(onde)));
  // The length is filled in when the project opens, and that must not count as an unsaved change.
  assert.deepEqual(await lido(), ['00:02.00', 'salvo']);
  // The file is written again while the page has it open. The page takes the new version in as one
  // undo step, and at double speed 2 s become 1 s.
  await gravar(2);
  await pagina.waitForFunction(() => window.APP.desfazer.length === 1);
  assert.deepEqual(await lido(), ['00:01.00', 'salvo']);
});

test('a hidden track dims its clips but neither their outline nor its cards; marks lie over both', async (t) => {
  const pagina = await abrirPagina(t);
  const clipes = [{ caminho: await nosVideos(video({ tom: 0 }), 'mudo.mp4'), inicio: 1, congelar: 3 }];
  await mostrar(pagina, [
    { id: 'a', tipo: 'audio', cor: '#ffffff', oculta: true, clipes },
    { id: 't', tipo: 'texto', cor: '#ffffff', oculta: true, textos: [{ texto: 'a', inicio: 1, fim: 4 }] },
  ]);
  // The selection gives the clip its outline, the playhead goes to x = 350 and the beat to x = 50.
  // All of them are set after the tracks, which are both hidden.
  await pagina.evaluate(() => {
    window.selecionar({ trilha: 'a', tipo: 'clipe', indice: 0 });
    window.QTL.cursor(3.5);
    window.QTL.definirBatidas([0.5]);
  });
  await temCores(pagina, {
    row: [50, 60, '#1a1c1a'],
    clip: [250, 60, '#6a6b6a'],
    outline: [250, 27, '#137c72'],
    card: [250, 140, '#9a999c'],
    playhead: [350, 60, '#1fd1c0'],
    beat: [50, 20, '#8b7ad6'],
  });
});

test('frames are asked for three at a time once they are in view, and a minute later where the engine gave none', async (t) => {
  const pagina = await abrirPagina(t, { errosEsperados: /404.*thumb-em/ });
  await pagina.clock.install();
  const caminho = await nosVideos(video(), 'longo.mp4');
  const tempos: number[] = [];
  // While this is a list, requests are kept in it unanswered; once it is null, they are refused at
  // once.
  let presos: Route[] | null = [];
  const recusar = (rota: Route) => rota.fulfill({ status: 404 });
  await pagina.route('**/api/thumb-em?*', async (rota) => {
    tempos.push(Number(new URL(rota.request().url()).searchParams.get('t')));
    if (presos) presos.push(rota);
    else await recusar(rota);
  });
  // The track starts out empty. The clip is added later together with the scroll position, since a
  // paint at 0 would have asked for the first frames of the clip.
  await mostrar(pagina, [{ id: 'v', tipo: 'video' }]);
  // 40 cells of 1.1 s, of which the view begins in the 21st.
  await pagina.evaluate(
    (clipe) => {
      const { estado } = window.QTL;
      estado.deslocamento = 22.5;
      estado.projeto!.trilhas[0]!.clipes.push(clipe);
      window.QTL.desenhar();
    },
    normalizarClipe({ caminho, entrada: 0.05, saida: 44.05, mudo: true }),
  );
  await esperar('the first 3 requests for frames', () => tempos.length >= 3);
  // Ten more frames of the page give a fourth request time to appear, if there were to be one.
  await quadros(pagina, 10);
  // The cell at the left edge starts at 22 s. Its frame is taken from the middle, 0.55 s on, plus
  // the 0.05 s at which the clip enters the file: 22.6. The others follow at steps of 1.1.
  assert.deepEqual(tempos.toSorted(), [22.6, 23.7, 24.8]);

  const primeiros = presos;
  // Cleared before the three are refused, because their refusal lets the next requests through and
  // these must not be held as well.
  presos = null;
  await Promise.all(primeiros.map(recusar));
  const largura = await pagina.evaluate(() => document.querySelector('#tl-canvas')!.clientWidth);
  // Waits for the expected number, paints once more and leaves time for requests too many, then
  // empties the list so that the next round counts from nothing.
  const pedidos = async (oQue: string, quantos: number): Promise<number[]> => {
    await esperar(oQue, () => tempos.length >= quantos, PRAZO_LONGO);
    await pagina.evaluate(() => window.QTL.desenhar());
    await quadros(pagina, 10);
    return tempos.splice(0).toSorted((a, b) => a - b);
  };
  const celulas = Array.from({ length: 40 }, (_, i) => 1.1 * i);
  // A cell counts if it ends after the left edge of the view and starts before the right one, so
  // those cut by an edge are included.
  const aVista = celulas.filter((inicio) => inicio + 1.1 > 22.5 && inicio < 22.5 + largura / 100);
  const esperados = aVista.map((inicio) => Number((inicio + 0.6).toFixed(1)));
  assert.deepEqual(await pedidos('the frames in view', esperados.length), esperados);
  // All were refused, so the same frames are due again after a minute, once each.
  await pagina.clock.fastForward(60_000);
  assert.deepEqual(await pedidos('the same frames', esperados.length), esperados);
  // Back at the start, cells come into view that were never asked for; the first needs the frame
  // at 0.55 + 0.05 = 0.6 s.
  await pagina.evaluate(() => {
    window.QTL.estado.deslocamento = 0;
    window.QTL.desenhar();
  });
  assert.equal((await pedidos('the first frames', 3))[0], 0.6);
});

test('a talk in a thousand pieces is a bar of its colour, and not one of outlines', async (t) => {
  const pagina = await abrirPagina(t);
  const caminho = await nosVideos(video(), 'palestra.mp4');
  // Pieces of 0.3 s without a gap between them make 300 s in all.
  const trechos = Array.from({ length: 1000 }, (_, i) => ({ inicio: i * 0.3, fim: (i + 1) * 0.3 }));
  const clipes = trechos.map(({ inicio }) => ({ caminho, mudo: true, inicio, saida: 0.3 }));
  const textos = trechos.map((trecho) => ({ ...trecho, texto: 'um' }));
  await mostrar(pagina, [
    { id: 'v', tipo: 'video', cor: '#3366ff', clipes },
    { id: 't', tipo: 'texto', cor: '#ffffff', textos },
  ]);
  // At 10 px a second a piece is 3 px wide, so an outline around each would hide the colour of the
  // track.
  await pagina.evaluate(() => window.QTL.escala(10));
  await temCores(pagina, { pieces: [300, 60, '#3366ff'], captions: [300, 150, '#979797'] });
});

test('the view keeps to its limits, and any number of changes cost one paint', async (t) => {
  const pagina = await abrirPagina(t);
  // Three tracks of 200 px are taller than the canvas, so that showing the last one has to scroll.
  await mostrar(
    pagina,
    [1, 2, 3].map((n) => ({ id: `v${n}`, tipo: 'video', altura: 200 })),
  );
  // Paints still due from setting up are let through first, or they would be counted below.
  await quadros(pagina);
  const lido = await esperar(
    'three frames of the page',
    pagina.evaluate(async () => {
      const { QTL } = window;
      const { estado } = QTL;
      const { clientWidth, clientHeight } = document.querySelector('#tl-canvas')!;
      let pinturas = 0;
      // Called on painting, which makes it a counter of paints.
      estado.aoEscala = () => pinturas++;
      const depoisDe = (mudanca: () => unknown) => {
        mudanca();
        return `${estado.escala} from ${estado.deslocamento.toFixed(2)}`;
      };
      // The values are read right after each call, before any paint. A scale of 1 is raised to 3,
      // while zooming out may go down to 0.5. Framing a stretch of no length ends at 600 and
      // leaves 0.02 s, or 12 px, to its left; zooming in further changes nothing.
      const vistas = [
        depoisDe(() => QTL.escala(1)),
        depoisDe(() => QTL.zoom(0.1)),
        depoisDe(() => QTL.enquadrar(10, 10)),
        depoisDe(() => QTL.zoom(2)),
      ];
      QTL.ajustar();
      const ajuste = [clientWidth - estado.escala, estado.deslocamento];
      // The first track is in view already and the second name does not exist, so neither scrolls.
      // The third does, and `sobra` is 0 when its lower edge meets that of the canvas.
      const rolou = ['v1', 'nenhuma', 'v3'].map(QTL.mostrarTrilha);
      const sobra = clientHeight - QTL.topoDe(3);
      // At 0.4 of their height the tracks fit again, so the scroll position must return to 0.
      QTL.zoomVertical(0.4);
      const rolagem = QTL.deslocamentoY();
      const agulha = QTL.cursor(-3);
      // The changes above were made in one go. Three frames leave room for more paints than the
      // one that is expected.
      for (let i = 0; i < 3; i++) await new Promise(requestAnimationFrame);
      return { vistas, ajuste, rolou, sobra, rolagem, agulha, pinturas };
    }),
  );
  assert.deepEqual(lido, {
    vistas: ['3 from 0.00', '0.5 from 0.00', '600 from 9.98', '600 from 9.98'],
    ajuste: [24, 0],
    rolou: [false, false, true],
    sobra: 0,
    rolagem: 0,
    agulha: 0,
    pinturas: 1,
  });
});

test('a label loses its end to fit, and is left out when a lone letter would remain', async (t) => {
  const pagina = await abrirPagina(t);
  const rotulos = await pagina.evaluate(() => {
    const pincel = document.querySelector<HTMLCanvasElement>('#tl-canvas')!.getContext('2d')!;
    // The widths are measured with the canvas's own font and match the wanted results exactly, so
    // each label has just enough room. The emoji takes two code units and must not be cut in half.
    // At the last width one letter would be left, which gives an empty label.
    const larguras = ['Saímos 🌄 cedo', 'Saímos 🌄…', 'Sa…', 'S…'].map(
      (texto) => pincel.measureText(texto).width,
    );
    return larguras.map((largura) => window.QTL.elidirTexto('Saímos 🌄 cedo', largura));
  });
  assert.deepEqual(rotulos, ['Saímos 🌄 cedo', 'Saímos 🌄…', 'Sa…', '']);
});

test('pieces slide from where they were, until the time is up or another project comes', async (t) => {
  const pagina = await abrirPagina(t);
  const caminho = await nosVideos(video(), 'fala.mp4');
  await mostrar(pagina, [{ id: 'v', tipo: 'video', clipes: [{ caminho, inicio: 1, saida: 1 }] }]);
  const lido = await esperar(
    'the gap to close',
    pagina.evaluate(async () => {
      const { QTL, APP } = window;
      const novos = APP.projeto.trilhas[0]!.clipes;
      // Tells the timeline that the clip, now at 1 s, was at 5 s before. The 900 ms asked for are
      // more than it will take: the slide is over after 400.
      const animar = () =>
        QTL.animarFechamento({ trilha: 'v', novos, de: new Map([[novos[0]!, 5]]), dur: 900 });
      const agora = performance.now();
      // The clock is fixed by hand, so the position is exact and does not depend on how fast the
      // page runs.
      performance.now = () => agora;
      animar();
      performance.now = () => agora + 200;
      // Setting the same project object again must not stop the slide.
      QTL.definirProjeto(APP.projeto);
      // Half of the 400 ms have gone by, and an eighth of the way is left, as it slows towards the
      // end: 1 + 4 / 8 = 1.50.
      const aMeio = QTL.inicioVisual(novos[0]!).toFixed(2);
      performance.now = () => agora + 401;
      // The slide ends in a paint, not when the clock is set, so the test waits for the timeline
      // to call back.
      await new Promise<void>((fechou) => {
        QTL.estado.aoFecharVaos = fechou;
      });
      const noFim = QTL.fechando();
      animar();
      // A copy is another project, even with the same contents, and ends the new slide at once.
      QTL.definirProjeto({ ...APP.projeto });
      return [aMeio, noFim, QTL.fechando()];
    }),
  );
  assert.deepEqual(lido, ['1.50', false, false]);
});
