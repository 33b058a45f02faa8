/*
 * Runs the preview service against real ffmpeg: films are requested through `previa` and
 * `aquecer`, decoded again, and compared by pixel, size and file name. The ramp test alone skips
 * the encoding and reads the drawn frames from memory. All tests that make films share one folder
 * and the service's module state, so their order counts: the first expects an empty folder, the
 * second only its own film, and the gallery test that no `movimento` preview was made before it.
 */
import assert from 'node:assert/strict';
import { readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { before, test } from 'node:test';
import { esperar, PRAZO_LONGO } from '../../../testes/esperar.ts';
import { pastaDeTeste, video } from '../../../testes/midia.ts';
import { MODELOS } from '../clipe/rampas.ts';
import { exec, probe } from '../programas/ff.ts';
import { construirRampa } from './previas/rampa.ts';
import { aquecer, estado, type OpcoesDePrevia, previa } from './previas.ts';

const pasta = join(pastaDeTeste(), 'previas');
const prontas = () => readdir(pasta).catch(() => []);

// The service reads this variable whenever it needs the folder, so setting it after the imports is
// early enough.
before(() => {
  process.env.QB_PREVIAS_DIR = pasta;
});

/** Red, green and blue of one pixel on the given frames. */
async function cores(arquivo: string, x: number, y: number, ...quadros: number[]): Promise<number[][]> {
  // Frames have to be given in ascending order without repeats: ffmpeg emits them in film order,
  // and the result is matched to `quadros` by position.
  const escolha = quadros.map((quadro) => `eq(n,${quadro})`).join('+');
  // Converting to RGB before cropping lets odd coordinates such as x = 157 be hit exactly; with
  // subsampled colour, `crop` would round them.
  const filtros = `select='${escolha}',scale=in_color_matrix=bt709,format=rgb24,crop=1:1:${x}:${y}`;
  const saida = ['-fps_mode', 'passthrough', '-f', 'rawvideo', '-'];
  const bytes = await exec(['-v', 'error', '-i', arquivo, '-vf', filtros, ...saida], { encoding: 'buffer' });
  // One RGB pixel is three bytes, so frame i starts at byte 3 * i. A frame that the film lacks
  // yields an empty list.
  return quadros.map((_, i) => [...bytes.subarray(3 * i, 3 * i + 3)]);
}

/** Width, height and number of frames. */
async function medir(arquivo: string): Promise<string> {
  const campos = 'stream=width,height,nb_read_frames';
  return (await probe(arquivo, { campos, contar: 'frames', como: 'valores' })).trim();
}

/**
 * A missing channel counts as -99, too far from any expected 0 to 255 to pass, so an absent frame
 * fails. `folga` absorbs the loss of encoding.
 */
function assertCor(cor: number[] | undefined, esperada: number[], folga = 8): void {
  const perto = esperada.every((canal, i) => Math.abs(canal - (cor?.[i] ?? -99)) <= folga);
  assert.ok(perto, `${cor} should be ${esperada}`);
}

test('what can not be previewed is refused with what there is, before anything is written', async () => {
  // An empty id is answered with the first twelve options only, an unknown one with all seventeen.
  const doze =
    'corte, fade, preto, branco, dissolver, zoom, desliza, sobe, cortina, circulo, borrao, varredura';
  const transicoes = `${doze}, abrir, persiana, mosaico, barra, circuloAbre`;
  // `constructor` and `toString` are names that every plain object inherits: a bare table lookup
  // would take them for known ids.
  const casos: [
    tipo: string,
    id: string,
    opcoes: OpcoesDePrevia,
    codigo: string,
    mensagem: string | RegExp,
  ][] = [
    [
      'tudo',
      'x',
      {},
      'TIPO_INEXISTENTE',
      'tipo de prévia "tudo" não existe — opções: transicao, look, legenda, rampa, movimento',
    ],
    ['transicao', '', {}, 'ID_INEXISTENTE', `faltou o id — opções de transicao: ${doze}`],
    [
      'transicao',
      'constructor',
      {},
      'ID_INEXISTENTE',
      `transição "constructor" não existe — opções: ${transicoes}`,
    ],
    [
      'look',
      'lut:nada.cube',
      {},
      'ID_INEXISTENTE',
      /^look "lut:nada.cube" não existe — opções: nenhum, quente, .*, lut:/,
    ],
    ['look', '/etc/hosts', {}, 'ID_INEXISTENTE', /^look "\/etc\/hosts" não existe/],
    ['look', 'pb', { f: '/nada.mp4' }, 'FONTE_INEXISTENTE', 'o arquivo do clipe não existe: /nada.mp4'],
    ['look', 'pb', { f: tmpdir() }, 'FONTE_INEXISTENTE', `não é um arquivo: ${tmpdir()}`],
    [
      'legenda',
      'meu-modelo',
      {},
      'ID_INEXISTENTE',
      /^legenda "meu-modelo" não existe — opções: karaoke, .*, maquina$/,
    ],
    [
      'legenda',
      'pop',
      { animacao: 'toString' },
      'ID_INEXISTENTE',
      /^animação "toString" não existe — opções: karaoke, /,
    ],
    [
      'legenda',
      'pop',
      { sfx: 'boom' },
      'ID_INEXISTENTE',
      /^sfx "boom" não existe — opções: nenhum, tremor, /,
    ],
    ['legenda', 'pop', { corAtiva: '#fff' }, 'PARAMETRO_INVALIDO', 'cor precisa ser #RRGGBB'],
    [
      'legenda',
      'pop',
      { posicao: 'lado' },
      'PARAMETRO_INVALIDO',
      'estilo contorno/caixa/sombra e posição topo/centro/baixo',
    ],
  ];
  for (const [tipo, id, opcoes, codigo, message] of casos)
    await assert.rejects(previa(tipo, id, opcoes), { codigo, message }, `${tipo} ${id}`);
  assert.deepEqual(await prontas(), []);
});

test('a preview is 30 frames long, made once for all who ask, and leaves nothing else behind', async () => {
  // Both requests look for the file before it exists, so both report `cache` as false.
  const juntas = await Promise.all([previa('transicao', 'corte'), previa('transicao', 'corte')]);
  assert.deepEqual(
    juntas.map(({ cache }) => cache),
    [false, false],
  );
  const { arquivo, cache } = await previa('transicao', 'corte');
  assert.equal(cache, true);
  assert.equal(await medir(arquivo), '160,90,30');
  // The last frame of one picture and the first of the other, on a bright and on a dark stripe.
  const [antes, depois] = await cores(arquivo, 4, 84, 14, 15);
  // `cena` at x = 4, y = 84 on 160 by 90: red of scene a is 29 * 0.55 + 70 * 4 / 160, about 18. In
  // scene b the dark stripe makes it 249 * 0.95 * 0.8, about 189.
  assertCor(antes, [18, 80, 162]);
  assertCor(depois, [189, 87, 46]);
  // The listing would also show a leftover temporary file.
  assert.deepEqual(await prontas(), [arquivo.slice(pasta.length + 1)]);
});

test('a look is shown on the clip in focus, which fills the card, and anew when the clip changed', async () => {
  const f = await video({ imagem: 'color=c=0xC83232', tom: 0 });
  // Beyond its end there still is something to see.
  const { arquivo } = await previa('look', 'pb', { f, t: '7.04' });
  // Columns near both edges would be black if the clip were letterboxed. The wipe runs from 0.25
  // to 0.75 seconds, so frame 0 is still untouched and frame 29 fully graded.
  for (const x of [2, 157]) {
    const [antes, depois] = await cores(arquivo, x, 45, 0, 29);
    assertCor(antes, [200, 50, 50]);
    assert.ok(Math.max(...depois!) - Math.min(...depois!) < 6, `${depois} should be grey`);
  }
  // The time is rounded to a tenth of a second: 7.04 and 7 name the same preview.
  assert.equal((await previa('look', 'pb', { f, t: '7' })).cache, true);
  // Size and modification time of the clip are part of the preview's key, so overwriting it under
  // the same path leads to a new film.
  await exec(['-v', 'error', '-y', '-f', 'lavfi', '-i', 'color=c=0x3232C8:s=64x64:d=0.2', f]);
  const nova = await previa('look', 'pb', { f, t: '7', vertical: true });
  assertCor((await cores(nova.arquivo, 45, 80, 0))[0], [50, 50, 200]);
  assert.equal(await medir(nova.arquivo), '90,160,30');
});

test('captions are always wide, and models of the page name their animation themselves', async () => {
  const opcoes = { animacao: 'nenhuma', cor: '#FF0000', vertical: true };
  // The unknown id passes because `animacao` is given; without it, the first test sees the same id
  // refused.
  const [modelo, grande, exagerada, ilegivel] = await Promise.all([
    previa('legenda', 'meu-modelo', opcoes),
    ...['3', '10', 'abc'].map((tamanho) => previa('legenda', 'meu-modelo', { ...opcoes, tamanho })),
  ]);
  // Sizes are limited to 3, so 10 gives the same file as 3; an unreadable size falls back to 1, as
  // if none were given.
  assert.equal(exagerada!.arquivo, grande!.arquivo);
  assert.equal(ilegivel!.arquivo, modelo.arquivo);
  const quadro = ['-frames:v', '1', '-f', 'rawvideo', '-pix_fmt', 'rgb24', '-'];
  const bytes = await exec(['-v', 'error', '-i', modelo.arquivo, ...quadro], { encoding: 'buffer' });
  assert.equal(bytes.length, 320 * 180 * 3);
  // Red text has high red and low blue. The ground's red stays below 0x2b, and white fails on
  // blue.
  const vermelhos = Array.from(
    { length: 320 * 180 },
    (_, i) => bytes[3 * i]! > 200 && bytes[3 * i + 2]! < 60,
  );
  assert.ok(vermelhos.filter(Boolean).length > 400, 'the first frame shows the text');
});

test('the ball runs along the ramp at its speed', () => {
  const casos: [rampa: string, lugares: [quadro: number, x: number][]][] = [
    // 4× all the way: a steady pace from margin to margin.
    [
      'hyperlapse',
      [
        [0, 9.4],
        [15, 82.4],
        [29, 150.6],
      ],
    ],
    // Almost a third of the time passes in the 13 % of the clip that run at 0.3×.
    [
      'impacto',
      [
        [0, 10.4],
        [10, 74.1],
        [15, 84.6],
        [19, 92.8],
        [29, 149.6],
      ],
    ],
  ];
  for (const [rampa, lugares] of casos) {
    // Frames lie one after another in `input`, each 160 * 90 * 3 = 43,200 bytes for 14,400 pixels.
    const { input } = construirRampa(MODELOS[rampa]!.nos, [160, 90]);
    for (const [quadro, x] of lugares) {
      const bytes = input!.subarray(quadro * 43_200, (quadro + 1) * 43_200);
      const brancos = Array.from({ length: 14_400 }, (_, i) => i).filter((i) => bytes[3 * i + 2]! > 200);
      // The mean column of the bright pixels, taken at their centres, is the ball's place. Without
      // any, 0 / 0 gives NaN and the check fails.
      const centro = brancos.reduce((soma, i) => soma + (i % 160) + 0.5, 0) / brancos.length;
      assert.ok(Math.abs(centro - x) < 1, `${rampa}, frame ${quadro}: ${centro} should be ${x}`);
    }
  }
});

test('a gallery is made ready in the background, once', async () => {
  const total = 8;
  assert.equal(await aquecer('rampa'), total);
  // Nothing is queued twice: previews that are running or waiting are left out.
  assert.equal(await aquecer('rampa'), 0);
  const { gerando, tipos } = await estado();
  assert.deepEqual(
    [gerando, tipos.rampa!.total, tipos.movimento],
    [total, total, { total: 7, prontas: 0, naFila: 0 }],
  );
  await esperar('the previews to be made', async () => !(await estado()).gerando, PRAZO_LONGO);
  assert.deepEqual((await estado()).tipos.rampa, { total, prontas: total, naFila: 0 });
  assert.equal(await aquecer('rampa'), 0);
});

test('a failure is on record until the same preview works', async () => {
  const f = join(pastaDeTeste(), 'quebrado.mp4');
  // A film with sound only, so that ffmpeg finds no picture to decode.
  await exec(['-v', 'error', '-f', 'lavfi', '-i', 'anullsrc', '-t', '0.1', f]);
  await assert.rejects(previa('look', 'frio', { f }), /^Error: ffmpeg falhou: [^\n]+$/);
  const { falhas, emVoo } = await estado();
  // Refusals in earlier tests left no entry here, because they are thrown before the work starts.
  assert.deepEqual([Object.keys(falhas), emVoo], [['look/frio'], 0]);
  // Failures are kept by kind and id, not by clip, so success on the test picture clears the
  // entry.
  await previa('look', 'frio');
  assert.deepEqual((await estado()).falhas, {});
  await rm(f);
});
