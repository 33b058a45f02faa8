// The volume lines and speed ramps under a real pointer, the timeline's menu, and what they make of the film.

import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { pontosDeVolume } from '../../comum/envelope.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { esperar } from '../esperar.ts';
import { filmar, tom } from '../filme.ts';
import { midia } from '../midia.ts';
import { abrirAba, digitar } from './inspetor.ts';
import { apontar, arrastar, assentar, type Lugar, segurar, soltar } from './mao.ts';
import { abrirPagina, nosVideos, porProjeto } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

/**
 * The colour changes at 2 s of the file, which lets a frame of the film tell which second of the
 * file it shows.
 */
const VERMELHO_DEPOIS_VERDE = "color=c=red:s=64x64:r=30:d=4,drawbox=c=lime:t=fill:enable='gte(t,2)'";

// The rows at 100 px a second: pictures y 24–124, sound 124–208, then cards and a locked track.
const NO_CLIPE = 45;
/**
 * Heights of the pointer for a speed or a gain. Some lie outside their row, as 20 does above the
 * pictures and 230 below the sound, so a drag to them runs past the end of the scale and has to be
 * held at the limit.
 */
const RAMPA = { '4×': 20, '1×': 66.5, '0.25×': 115 };
const GANHO = { 2: 100, 1: 166, 0: 230 };

/**
 * Three clips of one file lie at 0–4, 5–6 and 7–8 s, with a second of room between them. The
 * fields in `som` are laid over the audio track, which is how a test gives it clips or a line.
 */
async function abrirMontagem(t: TestContext, som: object = {}): Promise<Page> {
  const pagina = await abrirPagina(t, { altura: 1100 });
  const filme = midia('filme.mp4', [
    '-f',
    'lavfi',
    '-i',
    VERMELHO_DEPOIS_VERDE,
    '-f',
    'lavfi',
    '-i',
    'sine=r=48000:d=4',
    '-pix_fmt',
    'yuv420p',
  ]);
  const caminho = await nosVideos(filme, 'filme.mp4');
  const clipe = (inicio: number, saida: number) => ({ caminho, inicio, saida, _duracaoArquivo: 4 });
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', nome: 'Cena', clipes: [clipe(0, 4), clipe(5, 1), clipe(7, 1)] },
      { id: 'a', tipo: 'audio', volume: 0.5, ...som },
      { id: 't', tipo: 'texto', textos: [{ texto: 'oi', inicio: 6, fim: 7 }] },
      { id: 'x', tipo: 'audio', trancada: true, mostrarEnvelope: true, envelope: '0:2' },
    ],
  });
  // Places in these tests are a second and a height, and they match the rows only at this scale.
  await pagina.evaluate(() => window.QTL.escala(100));
  return pagina;
}

/**
 * The project comes back as a copy, so changing it here leaves the page's own untouched; edits
 * have to go through the page.
 */
const projeto = (pagina: Page): Promise<Projeto> => pagina.evaluate(() => window.APP.projeto);
const passos = (pagina: Page) => pagina.evaluate(() => window.APP.desfazer.length);
/**
 * Index 1 is the audio track in the project that abrirMontagem sets up.
 */
const envelope = async (pagina: Page) => (await projeto(pagina)).trilhas[1]!.envelope;

async function abrirMenu(pagina: Page, lugar: Lugar): Promise<void> {
  await apontar(pagina, lugar);
  await pagina.mouse.down({ button: 'right' });
  await pagina.mouse.up({ button: 'right' });
}

async function escolher(pagina: Page, lugar: Lugar, id: string): Promise<void> {
  await abrirMenu(pagina, lugar);
  await pagina.click(`#menu-ctx [data-id=${id}]`);
}

async function linhasDoMenu(pagina: Page): Promise<string> {
  // Disabled rows are left out, so a test compares what can be chosen, in the order of the menu.
  const ids = await pagina.$$eval('#menu-ctx button:enabled', (linhas) =>
    linhas.map(({ dataset }) => dataset.id),
  );
  await pagina.locator('#menu-ctx').press('Escape');
  return ids.join(' ');
}

async function cliqueDuplo(pagina: Page, lugar: Lugar): Promise<void> {
  await apontar(pagina, lugar);
  // The browser makes a double click of the second press only when its count is 2.
  for (const clickCount of [1, 2]) {
    await pagina.mouse.down({ clickCount });
    await pagina.mouse.up({ clickCount });
  }
  await assentar(pagina);
}

test('the menu offers what fits the thing under the pointer, and acts on that thing', async (t) => {
  const pagina = await abrirMontagem(t, { mostrarEnvelope: true, envelope: '0:0.5,4:1' });
  const [som, alturas, novas] = ['tmudo tsolo norm ttrancar', 'altmais altmenos', 'nv na nl nt'];
  // The places are, in turn: the first clip, the node at 4 s, the text, the locked track, which
  // offers nothing but unlocking, and the strip above the rows, where only new tracks are offered.
  const casos: [Lugar, string][] = [
    [
      [1, NO_CLIPE],
      `dividir dup copiar recortar del sep legauto virais mudo rev rampa prop env ${som} tolho ${alturas} ${novas}`,
    ],
    [[4, GANHO[1]], `env ponto plano semenv tirarPonto ${som} ${alturas} ${novas}`],
    [[6.5, 240], `ttrancar tolho ${alturas} ${novas}`],
    [[1, 285], 'destrancar'],
    [[1, 10], novas],
  ];
  for (const [lugar, linhas] of casos) {
    await abrirMenu(pagina, lugar);
    assert.equal(await linhasDoMenu(pagina), linhas);
  }
  // The volume number in the head brings the rows of the line without "tirarPonto", as no node is
  // under the pointer.
  await pagina.click('.cabeca[data-trilha=a] .num', { button: 'right' });
  assert.equal(await linhasDoMenu(pagina), `env ponto plano semenv ${som} ${alturas} ${novas}`);

  // The edits build on one another. The new node at 2 s gets 0.500 although the pointer is at y
  // 140, the next removes the node at 4 s, and "env" at the end brings a flat line back after
  // "semenv" has emptied it.
  const edicoes: [Lugar, id: string, envelope: string][] = [
    [[2, 140], 'ponto', '0.00:0.500,2.00:0.500,4.00:1.000'],
    [[4, GANHO[1]], 'tirarPonto', '0.00:0.500,2.00:0.500'],
    [[2, 140], 'plano', '0.00:1.000'],
    [[2, 140], 'semenv', ''],
    [[2, 140], 'env', '0.00:1.000'],
  ];
  for (const [lugar, id, esperado] of edicoes) {
    await escolher(pagina, lugar, id);
    assert.equal(await envelope(pagina), esperado, id);
  }
  // One undo step for each edit; merely opening the menu adds none.
  assert.equal(await passos(pagina), edicoes.length);

  // The second and third clips are selected both times. At 1 s the menu is opened on the first
  // clip, outside the selection, so that one alone goes and 2 stay; at 5.5 s it is opened on a
  // selected clip, so both go and 1 stays.
  for (const [segundos, ficam] of [
    [1, 2],
    [5.5, 1],
  ] as const) {
    await pagina.evaluate(() =>
      window.selecionar(
        null,
        [1, 2].map((indice) => ({ trilha: 'v', tipo: 'clipe', indice })),
      ),
    );
    await escolher(pagina, [segundos, NO_CLIPE], 'del');
    assert.equal((await projeto(pagina)).trilhas[0]!.clipes.length, ficam);
    // An undo replaces the clips that the rows of an open menu hold.
    await abrirMenu(pagina, [1, NO_CLIPE]);
    await pagina.evaluate(() => window.desfazer());
    assert.equal(await pagina.locator('#menu-ctx').count(), 0);
  }
});

test('a volume line is shown without changing the sound, and its nodes are added, dragged and removed', async (t) => {
  const pagina = await abrirMontagem(t);
  await pagina.hover('.cabeca[data-trilha=a]');
  await pagina.click('.cabeca[data-trilha=a] .linha-vol');
  await assentar(pagina);
  // Showing the line writes a flat 1, which multiplies the sound by one.
  assert.equal(await envelope(pagina), '0.00:1.000');

  // The double click is 10 px above the line, yet the node lands on it at 1.000, so adding one
  // does not change the sound.
  await cliqueDuplo(pagina, [2, GANHO[1] - 10]);
  assert.equal(await envelope(pagina), '0.00:1.000,2.00:1.000');
  // A pull on the bare line at 4 s makes a node and takes it along. On its way to 1 s it passes
  // the node at 2 s, which has to be there still.
  await arrastar(pagina, [4, GANHO[1]], [3, GANHO[2]], [1.5, GANHO[2]], [1, GANHO[0]]);
  assert.equal(await envelope(pagina), '0.00:1.000,1.00:0.000,2.00:1.000');
  await cliqueDuplo(pagina, [2, GANHO[1]]);
  assert.equal(await envelope(pagina), '0.00:1.000,1.00:0.000');
  // Four steps: showing the line, adding a node, the whole drag, and removing a node.
  assert.equal(await passos(pagina), 4);

  await arrastar(pagina, [2, 282], [3, 290]);
  assert.match((await pagina.textContent('#aviso')) ?? '', /^trilha trancada/);
  assert.equal(await passos(pagina), 4);
});

test('a click on a line selects the clip under it, and Delete removes that one', async (t) => {
  const pagina = await abrirMontagem(t, { mostrarEnvelope: true, envelope: '0:1' });
  await pagina.evaluate(() => {
    const [v, a] = window.APP.projeto.trilhas;
    window.mudar('música', () => a!.clipes.push({ ...v!.clipes[0]!, _id: 'musica' }));
  });
  await arrastar(pagina, [0.5, NO_CLIPE]);
  // As an unsteady hand clicks.
  await arrastar(pagina, [2, GANHO[1]], [2.01, GANHO[1]]);
  assert.equal(await envelope(pagina), '0:1');
  await pagina.keyboard.press('Delete');
  assert.deepEqual(
    (await projeto(pagina)).trilhas.map(({ clipes }) => clipes.length),
    [3, 0, 0, 0],
  );
  // Over empty room nothing stays selected.
  await arrastar(pagina, [0.5, NO_CLIPE]);
  // The music clip is gone by now, so this click on the line has nothing under it and must also
  // clear the selection of the picture clip made just before.
  await arrastar(pagina, [2, GANHO[1]]);
  await pagina.keyboard.press('Delete');
  assert.equal((await projeto(pagina)).trilhas[0]!.clipes.length, 3);
});

test('pulled sideways by a line, the clip under it moves or is trimmed; up and down, the line is bent', async (t) => {
  const voz = await nosVideos(midia('voz.wav', ['-f', 'lavfi', '-i', 'sine=d=3']), 'voz.wav');
  const linha = '0.00:1.000,2.00:1.000,3.00:1.000';
  const pagina = await abrirMontagem(t, {
    clipes: [{ caminho: voz, inicio: 1, saida: 2, _duracaoArquivo: 3 }],
    mostrarEnvelope: true,
    envelope: linha,
  });
  const cena = async () => {
    const [imagem, som] = (await projeto(pagina)).trilhas;
    // The empty default keeps the destructuring from throwing if the second picture clip is gone;
    // the comparison then reports the difference.
    const [{ inicio, saida, envelopeVelocidade } = {}, voz] = [imagem!.clipes[1], som!.clipes[0]!];
    return [voz.inicio, voz.saida, som!.envelope, inicio, saida, envelopeVelocidade];
  };
  const rampa = '0.00:1.000,1.00:1.000';
  await escolher(pagina, [5.5, NO_CLIPE], 'rampa');
  const antes = [1, 2, linha, 5, 1, rampa];
  assert.deepEqual(await cena(), antes);
  const Y = GANHO[1];
  // The cursor tells beforehand what a pull will do: over a clip the line moves it, a node can be
  // grabbed, and over empty room the line is drawn.
  const formas = { move: [1.5, Y], grab: [2, Y], crosshair: [3.5, Y] } as const;
  for (const [forma, lugar] of Object.entries(formas)) {
    await apontar(pagina, lugar);
    assert.equal(await pagina.locator('#tl-canvas').evaluate((tela) => tela.style.cursor), forma);
  }
  // The first movement decides between clip and line, and later drift does not change that: the
  // sinking hand still moves the clip by 0.5 s. Sideways, a node on the clip's edge trims it, from
  // 2.96 to 2.46 s and so from 2 to 1.5, while a node within slides along the line. `esperado`
  // holds just the leading fields of `cena`, up to the last one that changes.
  const casos: [nome: string, caminho: Lugar[], esperado: unknown[]][] = [
    [
      'by the middle, with a hand that sinks',
      [
        [1.5, Y],
        [1.51, Y + 2],
        [1.56, Y + 5],
        [2, Y + 15],
      ],
      [1.5, 2],
    ],
    [
      'by the last point, on the edge',
      [
        [2.96, Y],
        [2.46, Y + 4],
      ],
      [1, 1.5],
    ],
    [
      'by a point within',
      [
        [2, Y],
        [1.5, Y],
      ],
      [1, 2, '0.00:1.000,1.50:1.000,3.00:1.000'],
    ],
    [
      'up by the line',
      [
        [1.5, Y],
        [1.52, 140],
      ],
      [1, 2, '0.00:1.000,1.52:1.684,2.00:1.000,3.00:1.000'],
    ],
    [
      'down by the last point',
      [
        [2.96, Y],
        [2.96, 185],
      ],
      [1, 2, '0.00:1.000,2.00:1.000,2.96:0.500'],
    ],
    [
      'by the middle of a ramp',
      [
        [5.5, RAMPA['1×']],
        [6.2, RAMPA['1×'] + 9],
      ],
      [1, 2, linha, 5.7],
    ],
    [
      'by the end of a ramp',
      [
        [5.96, RAMPA['1×']],
        [5.46, RAMPA['1×']],
      ],
      [1, 2, linha, 5, 0.5, ''],
    ],
  ];
  for (const [nome, [de, ...caminho], esperado] of casos) {
    await arrastar(pagina, de!, ...caminho);
    // Fields that a case does not list are taken from `antes`, so an unintended change to the
    // other clip or line fails too.
    assert.deepEqual(await cena(), [...esperado, ...antes.slice(esperado.length)], nome);
    await pagina.evaluate(() => window.desfazer());
    assert.deepEqual(await cena(), antes, `${nome}, undone`);
  }
});

test('an edit of a ramp moves the clips after it, or crosses into them with ripple off', async (t) => {
  const pagina = await abrirMontagem(t);
  const cena = async () => {
    const { clipes } = (await projeto(pagina)).trilhas[0]!;
    return `${clipes[0]!.envelopeVelocidade} ${clipes[0]!.transicao} ${clipes[1]!.inicio.toFixed(2)}`;
  };
  await escolher(pagina, [1, NO_CLIPE], 'rampa');
  assert.equal(await cena(), '0.00:1.000,4.00:1.000 corte 5.00');

  // With the speed rising from 1× to 4×, the 4 s of the file last 4 · ln 4 / 3 = 1.85 s. The clip
  // gets 2.15 s shorter, and the next one moves from 5.00 to 2.85.
  await arrastar(pagina, [3.95, RAMPA['1×']], [3.9, RAMPA['4×']]);
  assert.equal(await cena(), '0.00:1.000,4.00:4.000 corte 2.85');
  await pagina.keyboard.press('Control+z');

  // Up and down a node keeps its second of the file, though the clip's length changes under the pointer.
  await segurar(pagina, [2, RAMPA['1×']], [2, RAMPA['4×']], [2, RAMPA['0.25×']]);
  assert.equal(await cena(), '0.00:1.000,2.00:0.250,4.00:1.000 corte 5.00');
  // From 1× down to 0.25× a second of the file takes 1.85 s, so across the node goes with the pointer.
  await apontar(pagina, [2 - 1.85, RAMPA['0.25×']]);
  assert.equal(await cena(), '0.00:1.000,1.00:0.250,4.00:1.000 corte 5.00');
  await soltar(pagina);
  // The first second of the file now takes 1.85 s and the other three 5.55 s, 7.39 in all after
  // rounding. That is 3.39 more than before, so the next clip goes to 8.39.
  assert.equal(await cena(), '0.00:1.000,1.00:0.250,4.00:1.000 corte 8.39');
  // The ramp's first node cannot be removed. This double click changes nothing and leaves no step,
  // which the count of 3 below confirms.
  await cliqueDuplo(pagina, [0.05, RAMPA['1×']]);
  await cliqueDuplo(pagina, [1.85, 102]);
  assert.equal(await cena(), '0.00:1.000,4.00:1.000 corte 5.00');
  assert.equal(await passos(pagina), 3);

  await pagina.click('#t-ripple');
  await arrastar(pagina, [2, RAMPA['1×']], [2, RAMPA['0.25×']]);
  // With ripple off the longer clip runs into the next, which stays at 5.00, and the cut between
  // them becomes a fade.
  assert.equal(await cena(), '0.00:1.000,2.00:0.250,4.00:1.000 fade 5.00');
});

test('a volume line goes along with the clips that close up, and that of music with whoever speaks', async (t) => {
  const musica = await nosVideos(midia('fundo.wav', ['-f', 'lavfi', '-i', 'sine=d=9']), 'fundo.wav');
  // A second of the first clip, and all of the second one.
  const linha = '0:1,2:1,2:0.5,3:0.5,3:1,5:1,5:0.2,6:0.2,6:1';
  const pagina = await abrirMontagem(t, {
    clipes: [{ caminho: musica, saida: 9, _simplesMusica: true }],
    envelope: linha,
  });
  await pagina.evaluate((envelope) => {
    window.mudar('linha', () => Object.assign(window.APP.projeto.trilhas[0]!, { envelope }));
  }, linha);
  // Gives the stretches at level 0.5 and at 0.2 for the picture and the audio track, as "2-3 5-6"
  // at the start. A level that has gone from a line yields nothing.
  const baixas = async () =>
    (await projeto(pagina)).trilhas.slice(0, 2).map((trilha) => {
      const pontos = pontosDeVolume(trilha.envelope);
      const trechos = [0.5, 0.2].map((nivel) => pontos.filter(({ v }) => v === nivel));
      return trechos.flatMap((um) => (um.length ? `${um[0]!.t}-${um.at(-1)!.t}` : [])).join(' ');
    });
  // Each edit shifts the dips as it shifts the pictures. Deleting the first clip takes its dip
  // away and brings the other from 5 to 1 s. The trim sweeps over the dip at 2–3 s and comes back
  // to 2.98, and the dip has to return whole. At double speed 2–3 becomes 1–1.5.
  const edicoes: [string, () => Promise<unknown>, baixa: string][] = [
    [
      'Delete',
      async () => {
        await arrastar(pagina, [0.5, NO_CLIPE]);
        await pagina.keyboard.press('Delete');
      },
      '1-2',
    ],
    [
      'a trim',
      () => arrastar(pagina, [3.98, NO_CLIPE], [3.5, NO_CLIPE], [2, NO_CLIPE], [2.98, NO_CLIPE]),
      '2-3 4-5',
    ],
    [
      'speed',
      async () => {
        await abrirAba(pagina, 'Clipe');
        await digitar(pagina, 'Velocidade', '2');
      },
      '1-1.5 3-4',
    ],
    [
      'a ramp',
      async () => {
        await escolher(pagina, [1, NO_CLIPE], 'rampa');
        await arrastar(pagina, [3.95, RAMPA['1×']], [3.9, RAMPA['4×']]);
      },
      '1.22-1.57 2.85-3.85',
    ],
  ];
  for (const [nome, editar, baixa] of edicoes) {
    await editar();
    await assentar(pagina);
    assert.deepEqual(await baixas(), [baixa, baixa], nome);
    // One undo is enough even for the ramp, which took two steps: a flat ramp leaves the times as
    // they were, so only the drag has to be taken back.
    await pagina.evaluate(() => window.desfazer());
    assert.deepEqual(await baixas(), ['2-3 5-6', '2-3 5-6'], `${nome}, undone`);
  }
});

test('a ramp, a separated sound and a line drawn on it are in the film', async (t) => {
  const pagina = await abrirMontagem(t);
  await escolher(pagina, [1, NO_CLIPE], 'rampa');
  await arrastar(pagina, [0.05, RAMPA['1×']], [0.05, RAMPA['4×']]);
  // The clip has become 1.85 s long, so the place has to be near its start.
  await escolher(pagina, [0.3, 100], 'sep');
  await esperarTexto(pagina, '#aviso', 'áudio separado');
  await cliqueDuplo(pagina, [0.6, GANHO[1]]);
  // Makes a node at 1 s with gain 0, so the sound fades from 0.6 s on and is silent after 1 s.
  await arrastar(pagina, [1.2, GANHO[1]], [1, GANHO[0]]);

  const { trilhas, ...resto } = await projeto(pagina);
  // Keeping the first clip of both tracks makes the film end with the ramp, so its frames can be
  // counted: 1.85 s at 30 a second are 55.
  const [imagem, som] = trilhas.map((trilha) => ({ ...trilha, clipes: trilha.clipes.slice(0, 1) }));
  // The fallback to an empty string makes two absent groups unequal, so the check passes only if
  // the clips are really linked.
  assert.deepEqual([som!.nome, som!.clipes[0]!.grupo], ['Áudio de Cena', imagem!.clipes[0]!.grupo ?? '']);
  const filme = await filmar({ ...resto, trilhas: [imagem, som] }, { L: 64, A: 64 });
  // From 4× down to 1×, the four seconds take 1.85 s and the green half begins at 0.63 s.
  assert.equal(filme.quadros, 55);
  assert.deepEqual(
    [16, 21].map((quadro) => filme.pixel(quadro)[1]! > 128),
    [false, true],
  );
  const pico = (de: number) => Math.max(...filme.som.subarray(de * 48_000, (de + 0.2) * 48_000));
  // The sample's sine peaks at 4096; the video's own sound beside it would be heard after the line has fallen.
  assert.ok(pico(0.2) > 2500 && pico(0.2) < 5000, `${pico(0.2)}`);
  assert.equal(pico(1.2), 0);
});

test('a voice is as loud, and the music under it as low, once its sound is separated or it changes its track', async (t) => {
  const pagina = await abrirMontagem(t);
  // At 3000 Hz the music can be measured apart from the 440 Hz of the film's own sound.
  const agudo = midia('música.wav', ['-f', 'lavfi', '-i', 'sine=f=3000:r=48000:d=4']);
  const musica = await nosVideos(agudo, 'música.wav');
  const { trilhas } = await projeto(pagina);
  // The voice's track has a volume of 0.5 and a line at 0.8, and the one below it has 0.4 and no
  // line. A clip that simply took over its new track's settings would change in loudness. Ducking
  // follows track v, which the voice leaves in both gestures.
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', volume: 0.5, envelope: '0:0.8', clipes: trilhas[0]!.clipes.slice(0, 1) },
      { id: 'w', volume: 0.4 },
      { id: 'm', tipo: 'audio', clipes: [{ caminho: musica, saida: 4 }] },
    ],
    audio: { ducking: true, duckingTrilha: 'v' },
  });
  await pagina.evaluate(() => window.QTL.escala(100));
  const tons = async () => {
    const filme = await filmar(await projeto(pagina), { L: 64, A: 64 });
    return { música: tom(filme, 3000, 2), voz: tom(filme, 440, 2) };
  };
  const antes = await tons();
  const gestos = {
    separar: () => escolher(pagina, [1, NO_CLIPE], 'sep'),
    mover: () => arrastar(pagina, [1, NO_CLIPE], [1, NO_CLIPE + 100]),
  };
  for (const [nome, gesto] of Object.entries(gestos)) {
    await gesto();
    // Separating answers later, so the film is made only once the edit has become an undo step.
    await esperar(nome, async () => (await passos(pagina)) === 1);
    const depois = await tons();
    for (const qual of ['voz', 'música'] as const) {
      // A ratio of levels in decibels: 0.5 dB either way is about 6 % of the amplitude.
      const decibeis = 20 * Math.log10(depois[qual] / antes[qual]);
      assert.ok(Math.abs(decibeis) < 0.5, `${nome}, ${qual}: ${decibeis.toFixed(1)} dB`);
    }
    await pagina.evaluate(() => window.desfazer());
  }
});

test('separating reuses its track only where there is room, and both sound actions outlive an undo', async (t) => {
  const pagina = await abrirMontagem(t);
  // New tracks go in between the pictures and the three tracks from abrirMontagem, so this slice
  // holds the separated sounds alone, as the starts of their clips.
  const trilhas = async () =>
    (await projeto(pagina)).trilhas
      .slice(1, -3)
      .map(({ clipes }) => clipes.map(({ inicio }) => inicio).join(' '));
  let lufs = -20;
  // Every answer comes after an undo has replaced the project's records.
  await pagina.route(/api\/(audio|sondar)\?/, async (rota) => {
    await pagina.evaluate(() => {
      window.mudar('nome', () => Object.assign(window.APP.projeto, { nome: 'outro' }));
      window.desfazer();
    });
    await rota.fulfill({ json: { canais: 1, lufs } });
  });
  // Waiting for the step count keeps the second request from overlapping the first. The later clip
  // is separated first, and the sound at 0 s still fits before it on the same track, which gives
  // '0 5'.
  for (const [n, segundos] of [5.5, 1].entries()) {
    await escolher(pagina, [segundos, NO_CLIPE], 'sep');
    await esperar('the separated sound', async () => (await passos(pagina)) > n);
  }
  // Where the blade cuts the film, its second half is linked to nothing.
  await pagina.keyboard.press('c');
  await arrastar(pagina, [2, NO_CLIPE]);
  await pagina.keyboard.press('c');
  for (const segundos of [1, 3]) {
    await escolher(pagina, [segundos, NO_CLIPE], 'sep');
    await esperarTexto(pagina, '#aviso', 'o áudio deste clipe já está separado');
  }
  assert.deepEqual(await trilhas(), ['0 5']);
  // Separating has muted the clip; this switches its sound on again, so it can be separated once
  // more. The place at 0 s is taken by then, and the second sound gets a track of its own.
  await escolher(pagina, [1, NO_CLIPE], 'mudo');
  await escolher(pagina, [1, NO_CLIPE], 'sep');
  await esperar('the second sound', async () => (await passos(pagina)) > 4);
  assert.deepEqual(await trilhas(), ['0', '0 5']);
  // Muted for the sounds that it holds, the track takes no other one.
  await pagina.evaluate(() => {
    window.mudar('mudo', () => {
      const [filme, muda, som] = window.APP.projeto.trilhas;
      filme!.clipes.at(-1)!.mudo = false;
      muda!.mudo = true;
      // Taking the sound at 5 s away frees its place on both tracks. The separated one has to pass
      // over the muted track and return to the other.
      som!.clipes.pop();
    });
  });
  await escolher(pagina, [5.5, NO_CLIPE], 'sep');
  await esperar('the third sound', async () => (await passos(pagina)) > 6);
  assert.deepEqual(await trilhas(), ['0', '0 5']);

  // The fader makes up the distance to -14, up to a gain of 2. From -20 that is 6 dB, or 1.995;
  // from -30 it would be 16 dB, so it stops at 2.000 and reaches -24. The clip's own volume counts
  // first: 2 lifts -20 to about -14, and 0.5 with 12.02 dB of gain comes to the same.
  const casos = [
    [-20, {}, '1.995', '-20.0 → −14 (fader em 6.0 dB)'],
    [-30, {}, '2.000', '-30.0 → -24.0 (fader em 6.0 dB)'],
    [-20, { volume: 2 }, '0.998', '-14.0 → −14 (fader em 0.0 dB)'],
    [-20, { volume: 0.5, audio: { ganho: 12.02 } }, '1.000', '-14.0 → −14 (fader em 0.0 dB)'],
  ] as const;
  for (const [medido, clipe, volume, frase] of casos) {
    lufs = medido;
    // The fader still stands where the previous case left it, so the expected volumes also show
    // that the result is set outright and not multiplied onto the old one.
    await pagina.evaluate((campos) => {
      window.mudar('nível', () => {
        for (const um of window.APP.projeto.trilhas[0]!.clipes) Object.assign(um, { mudo: false }, campos);
      });
    }, clipe);
    await escolher(pagina, [1, NO_CLIPE], 'norm');
    await pagina.locator('#estado', { hasText: `Cena: volume da rede ${frase}` }).waitFor();
    assert.equal((await projeto(pagina)).trilhas[0]!.volume.toFixed(3), volume);
  }
});
